#pragma once
#include <string>
#include <string_view>

namespace ZQ::Models {

/// Days are kept as the texts they travel as, "yyyy-MM-dd": their order as texts is their order in time. This is the
/// one before all others.
inline constexpr const char* firstDay = "0001-01-01";

/// Reads a day, which a time may follow after a blank. What is none changes nothing and is false.
bool readDay(std::string& day, std::string_view text);

}  // namespace ZQ::Models
