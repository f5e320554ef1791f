#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace ZQ::Common {

/// Digits fill a pattern like "### ##0" from the right: "#" stays empty without one, "0" shows 0. Blanks are always
/// written, and digits that find no place stand in front.
std::string filledDigits(std::int64_t number, std::string_view pattern);

}  // namespace ZQ::Common

using ZQ::Common::filledDigits;
