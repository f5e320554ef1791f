#pragma once
#include <string>
#include <string_view>

namespace engine {

/// The first character (code point) of a UTF-8 text, taken off it, and all of them; what is no UTF-8 becomes U+FFFD.
char32_t takeCharacter(std::string_view& text);
std::u32string toCharacters(std::string_view text);
std::string toUtf8(std::u32string_view characters);
/// A to Z become small, all else stays: for names, not for what people read.
std::string lowerCase(std::string_view text);
bool sameName(std::string_view a, std::string_view b);

}  // namespace engine
