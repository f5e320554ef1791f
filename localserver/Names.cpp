#include "localserver/Names.h"

#include <glib.h>
#include <algorithm>
#include <iterator>
#include <memory>
#include <regex>
#include <span>

namespace localserver::names {

namespace {

/// The letters of the club's names, and those of all scripts that look like them, in lower case. Accents, and forms
/// such as "Ｃ" or "𝐜", are taken off before.
constexpr std::pair<char, std::u32string_view> lookAlikes[] = {
    {'t', U"tŧтτᴛⲧꓔ"},        {'h', U"hħнһηհʜꓧᕼ"},     {'e', U"eеєεҽᴇ℮ꓰ"}, {'c', U"cсϲᴄⲥꓚᑕ"}, {'l', U"liłıіιӏɩʟǀ∣ⲓꓲꓡᒪ"},
    {'u', U"uуүyυγսʋɣʏᴜꓴꓬᑌ"}, {'b', U"bƀвьъƅßβбƃʙꓐᗷ"}, {'k', U"kкκĸқᴋⲕꓗ"}, {'n', U"лλʌᴧᴫꓥ"},  {':', U":∶ː꞉"}};

/// Whether a word looks the same with this character in it: a soft hyphen, a very narrow space, or one that clients
/// don't draw, which are skin tones and everything from U+E0000 on.
bool isUnseen(char32_t sign) {
    constexpr std::u32string_view narrow = U"\u00AD\u2006\u2009\u200A\u202F";
    return narrow.find(sign) != narrow.npos || (sign >= 0x1F3FB && sign <= 0x1F3FF) || sign >= 0xE0000;
}

/// The name in the letters of `lookAlikes`. Another letter becomes "x", any other sign a space. Digits and "|" stay,
/// since only within a word they may stand for a letter.
std::string lookOf(std::string_view name) {
    std::string look;
    const std::unique_ptr<char, decltype(&g_free)> text(g_utf8_make_valid(name.data(), std::ssize(name)), g_free);
    for (const char* at = text.get(); *at; at = g_utf8_next_char(at)) {
        const char32_t sign = g_utf8_get_char(at);
        if (isUnseen(sign)) continue;
        gunichar parts[G_UNICHAR_MAX_DECOMPOSITION_LENGTH];
        for (const gunichar part : std::span(parts, g_unichar_fully_decompose(sign, true, parts, std::size(parts)))) {
            if (g_unichar_iszerowidth(part) || g_unichar_iscntrl(part)) continue;
            const char32_t small = g_unichar_tolower(part);
            const auto* row = std::ranges::find_if(
                lookAlikes, [small](const auto& one) { return one.second.find(small) != one.second.npos; });
            const bool stays = small == '|' || (small >= '0' && small <= '9');
            look += row != std::end(lookAlikes) ? row->first
                    : stays                     ? static_cast<char>(small)
                    : g_unichar_isalpha(small)  ? 'x'
                                                : ' ';
        }
    }
    return look;
}

}  // namespace

std::string inOneLine(std::string_view name) {
    constexpr int longest = 24;
    std::string line;
    int length = 0;
    for (const char c : name) {
        length += (c & 0xC0) != 0x80;  // the first byte of a character
        if (length > longest) break;
        line += c >= 0 && c < ' ' ? ' ' : c;
    }
    return line;
}

bool isClubs(std::string_view name) {
    // Clients write "name: text", so the club's name before a colon is enough.
    static const std::regex clubs("[ |]*(the *c[l1|]u[b68]([^a-z].*)?|(c[l1|]|kn)u[b68][ |]*(:.*)?)");
    return std::regex_match(lookOf(name), clubs);
}

}  // namespace localserver::names
