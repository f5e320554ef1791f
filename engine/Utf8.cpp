/*
 * Converts between UTF-8 and code points and compares names without regard to case. Neither
 * direction fails on bad input: U+FFFD takes its place.
 */
#include "engine/Utf8.h"

namespace engine {
namespace {
constexpr char32_t unreadable = 0xFFFD;

bool isCharacter(char32_t c) {
    // Surrogates, 0xD800 to 0xDFFF, are no characters of their own, and code points end at
    // 0x10FFFF.
    return c < 0x110000 && (c < 0xD800 || c > 0xDFFF);
}
}  // namespace

char32_t takeCharacter(std::string_view& text) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned first = byte(0);
    // The first byte tells how many follow: 0xE2 gives 2. A stray 0x80 to 0xBF gives 0 and is
    // refused below, as it is not less than 0x80.
    const std::size_t more = first < 0xC0 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
    char32_t character = more == 0 ? first : first & (0x3Fu >> more);
    bool sound = more > 0 ? first < 0xF8 && more < text.size() : first < 0x80;
    for (std::size_t i = 1; sound && i <= more; ++i) {
        sound = (byte(i) & 0xC0) == 0x80;
        // Each further byte adds six bits: E2 82 AC goes from 0x2 over 0x82 to 0x20AC.
        character = character << 6 | (byte(i) & 0x3F);
    }
    // the lowest character for each number of further bytes: one that could be written shorter is no UTF-8
    constexpr char32_t lowest[] = {0, 0x80, 0x800, 0x10000};
    sound = sound && character >= lowest[more] && isCharacter(character);
    // After an error only one byte goes, so a good character right behind it is still found, and
    // the loop in toCharacters() comes to an end.
    text.remove_prefix(sound ? more + 1 : 1);
    return sound ? character : unreadable;
}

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
        // The mark and the highest bits make the first byte, then six bits follow in each further
        // one: U+20AC becomes E2 82 AC.
        text += static_cast<char>(marks[more] | c >> 6 * more);
        for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
    }
    return text;
}

std::string lowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

bool sameName(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

}  // namespace engine
