#pragma once
#include <cstddef>
#include <string>
#include <string_view>

namespace ZQ::Common::utf16 {

// Servers and stored data count texts in UTF-16 units: a character outside the basic plane is two of them. What is not
// valid on the way in either direction becomes U+FFFD.

std::u16string units(std::string_view text);
std::string text(std::u16string_view units);
std::size_t length(std::string_view text);
/// The first units of a text, one fewer where the cut would split a character.
std::string first(std::string_view text, std::size_t count);

}  // namespace ZQ::Common::utf16

namespace utf16 = ZQ::Common::utf16;
