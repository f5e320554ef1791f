#pragma once
#include <optional>
#include <string>

namespace ZQ::Common {

class Extentions {
public:
    /// Returns an absent text as an empty one.
    static std::string safe(const char* str) { return str ? str : ""; }
    static std::string safe(const std::optional<std::string>& str) { return str.value_or(std::string()); }
};

}  // namespace ZQ::Common

using ZQ::Common::Extentions;
