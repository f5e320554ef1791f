/*
 * Cuts names to one line of at most 24 characters and recognises the club's own name.
 */
#include "localserver/Names.h"

#include "localserver/Wire.h"

namespace localserver::names {

std::string inOneLine(std::string_view name) {
    constexpr int longest = 24;
    std::string line;
    int length = 0;
    for (const char c : name) {
        length += (c & 0xC0) != 0x80;  // the first byte of a character
        if (length > longest) break;
        // Where char is signed, bytes of longer characters are negative; the first test keeps them
        // from becoming spaces.
        line += c >= 0 && c < ' ' ? ' ' : c;
    }
    return line;
}

bool isClubs(std::string_view name) {
    const std::string small = wire::lowerCase(name);
    return small == "the club" || small == "клуб";
}

}  // namespace localserver::names
