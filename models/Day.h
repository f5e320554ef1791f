#pragma once
#include <string>
#include <string_view>

namespace ZQ::Models {

/// Days are stored as the server sends them, "yyyy-MM-dd": sorted as texts, they are in the order of time. This is the
/// day before all others.
inline constexpr const char* firstDay = "0001-01-01";

/// Reads a day, which a space and a time may follow. If the text is no day, returns false and changes nothing.
bool readDay(std::string& day, std::string_view text);

}  // namespace ZQ::Models
