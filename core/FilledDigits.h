#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace ZQ::Common {

/// Returns a number written into a pattern, from the right: 12345 in "### ##0" gives "12 345". Where the digits run
/// out, "#" is dropped and "0" becomes 0. Other characters always stay. Digits that are left over go in front.
std::string filledDigits(std::int64_t number, std::string_view pattern);

}  // namespace ZQ::Common

using ZQ::Common::filledDigits;
