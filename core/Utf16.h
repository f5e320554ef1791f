#pragma once
#include <cstddef>
#include <string>
#include <string_view>

namespace ZQ::Common::utf16 {

// Servers and stored data count texts in UTF-16 units, so a character outside the basic plane counts as two. In both
// directions, invalid input becomes U+FFFD.

std::u16string units(std::string_view text);
std::string text(std::u16string_view units);
std::size_t length(std::string_view text);
/// Returns the first `count` units of a text, or one fewer if the cut would split a character.
std::string first(std::string_view text, std::size_t count);

}  // namespace ZQ::Common::utf16

namespace utf16 = ZQ::Common::utf16;
