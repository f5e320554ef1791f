#pragma once
#include <string>
#include <string_view>

namespace engine {

/// The characters (code points) of a UTF-8 text; what is no UTF-8 becomes U+FFFD.
std::u32string toCharacters(std::string_view text);
std::string toUtf8(std::u32string_view characters);

}  // namespace engine
