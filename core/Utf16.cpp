/*
 * Converts between UTF-8 and UTF-16, and measures or cuts UTF-8 text by UTF-16 units. units(),
 * length() and first() walk the text through next(), so they agree on where a character ends and
 * count an invalid sequence as one unit. text() goes the other way and joins surrogate pairs.
 */
#include "core/Utf16.h"

namespace ZQ::Common::utf16 {
namespace {

constexpr char32_t invalid = 0xFFFD;

/// Removes the first character from the text and returns it.
char32_t next(std::string_view& text) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char lead = byte(0);
    // 0xC0 and 0xC1 could only start overlong forms of ASCII, and 0xF5 and above would exceed
    // U+10FFFF, so they get size 0, like a stray continuation byte.
    const std::size_t size = lead < 0x80                   ? 1
                             : lead >= 0xC2 && lead < 0xE0 ? 2
                             : lead >= 0xE0 && lead < 0xF0 ? 3
                             : lead >= 0xF0 && lead < 0xF5 ? 4
                                                           : 0;
    char32_t character = size == 1 ? lead : size == 0 ? invalid : lead & (0x7F >> size);
    std::size_t used = 1;
    // Stops at the first byte that doesn't continue the character. That byte stays in the text and
    // is read as a new start.
    for (; used < size && used < text.size() && (byte(used) & 0xC0) == 0x80; ++used)
        character = character << 6 | (byte(used) & 0x3F);
    text.remove_prefix(used);
    const bool shortest = size < 3 || character >= (size == 3 ? 0x800u : 0x10000u);
    if (used < size || !shortest || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) return invalid;
    return character;
}

}  // namespace

std::u16string units(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    while (!text.empty()) {
        const char32_t character = next(text);
        if (character < 0x10000) {
            units += static_cast<char16_t>(character);
        } else {
            // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves a subtraction. U+1F600 gives 0xD83D
            // and 0xDE00.
            units += static_cast<char16_t>(0xD7C0 + (character >> 10));
            units += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
        }
    }
    return units;
}

std::string text(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); ++i) {
        char32_t character = units[i];
        if (character >= 0xD800 && character < 0xE000) {
            const bool pair = character < 0xDC00 && i + 1 < units.size() && (units[i + 1] & 0xFC00) == 0xDC00;
            character = pair ? ((character - 0xD7C0) << 10) + (units[++i] & 0x3FF) : invalid;
        }
        if (character < 0x80) {
            text += static_cast<char>(character);
            continue;
        }
        const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
        // The shift builds the marker of the lead byte: 0xC0, 0xE0 or 0xF0 for one, two or three
        // more bytes.
        text += static_cast<char>((0xFF00 >> (more + 1) & 0xFF) | character >> (6 * more));
        for (int k = more - 1; k >= 0; --k) text += static_cast<char>(0x80 | (character >> (6 * k) & 0x3F));
    }
    return text;
}

std::size_t length(std::string_view text) {
    std::size_t count = 0;
    while (!text.empty()) count += next(text) < 0x10000 ? 1 : 2;
    return count;
}

std::string first(std::string_view text, std::size_t count) {
    std::string_view rest = text;
    while (!rest.empty()) {
        std::string_view after = rest;
        const std::size_t units = next(after) < 0x10000 ? 1 : 2;
        // A character is taken whole or not at all: with one unit left, a two-unit character ends
        // the result.
        if (units > count) break;
        count -= units;
        rest = after;
    }
    return std::string(text.substr(0, text.size() - rest.size()));
}

}  // namespace ZQ::Common::utf16
