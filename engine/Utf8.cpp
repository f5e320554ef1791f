#include "engine/Utf8.h"

#include "engine/TextLayout.h"

namespace engine {
namespace {
constexpr char32_t unreadable = 0xFFFD;

bool isCharacter(char32_t c) {
    return c < 0x110000 && (c < 0xD800 || c > 0xDFFF);
}
}  // namespace

std::u32string toCharacters(std::string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    while (!text.empty()) characters += takeCharacter(text);
    return characters;
}

std::string toUtf8(std::u32string_view characters) {
    std::string text;
    text.reserve(characters.size());
    for (char32_t c : characters) {
        if (!isCharacter(c)) c = unreadable;
        if (c < 0x80) {
            text += static_cast<char>(c);
            continue;
        }
        const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
        constexpr int marks[] = {0, 0xC0, 0xE0, 0xF0};
        text += static_cast<char>(marks[more] | c >> 6 * more);
        for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
    }
    return text;
}

}  // namespace engine
