#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace ZQ::Common {

/// Writes a number into a pattern like "### ##0", from the right. Without a digit for it, "#" stays empty and "0" shows
/// 0. Blanks are always written, and digits that find no place stand in front.
std::string filledDigits(std::int64_t number, std::string_view pattern);

}  // namespace ZQ::Common

using ZQ::Common::filledDigits;
