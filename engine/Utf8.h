#pragma once
#include <string>
#include <string_view>

namespace engine {

/// takeCharacter() takes the first character (code point) off a UTF-8 text, which must not be empty, and returns it.
/// toCharacters() returns all of them. What is no UTF-8 becomes U+FFFD.
char32_t takeCharacter(std::string_view& text);
std::u32string toCharacters(std::string_view text);
std::string toUtf8(std::u32string_view characters);
/// Puts A to Z into lower case and leaves all else: for names in files and code, not for what people read.
std::string lowerCase(std::string_view text);
/// Whether two names are the same without regard to case.
bool sameName(std::string_view a, std::string_view b);

}  // namespace engine
