/*
 * Turns values into the text forms of the protocol and back: percent escapes, hexadecimal digits,
 * XOR with a key, lists and signed packs. The functions keep no state and build on each other;
 * pack() relies on digits8() and sign(), and those who read queries rely on split() and
 * unescape(). Input that can't be read causes no error but gives zeros, empty strings or the
 * characters as they were.
 */
#include "localserver/Wire.h"

#include <fmt/format.h>
#include <algorithm>
#include <charconv>

namespace localserver::wire {

namespace {

int digit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    // A character that is no hexadecimal digit counts as 0, so the callers need no error path.
    return 0;
}

}  // namespace

std::string escape(std::string_view text) {
    std::string out;
    // Unsigned, because a byte such as 0xD0 would otherwise be negative and not print as two
    // digits.
    for (const unsigned char c : text) {
        if ((c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'))
            out += static_cast<char>(c);
        else
            out += fmt::format("%{:02X}", c);
    }
    return out;
}

std::string unescape(std::string_view text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Both digits must be there. A "%" too close to the end stays as it is.
        if (text[i] == '%' && i + 2 < text.size()) {
            out += static_cast<char>(digit(text[i + 1]) * 16 + digit(text[i + 2]));
            i += 2;
        } else {
            out += text[i] == '+' ? ' ' : text[i];
        }
    }
    return out;
}

std::string parameter(std::string_view query, std::string_view name) {
    // The query is split before it is unescaped, so a "%26" inside a value doesn't end it. The
    // check for "=" keeps the name "a" from matching "ab=1". The first match wins.
    for (const std::string& pair : split(query, '&'))
        if (pair.size() > name.size() && pair.starts_with(name) && pair[name.size()] == '=')
            return unescape(std::string_view(pair).substr(name.size() + 1));
    return {};
}

std::string lowerCase(std::string_view utf8) {
    std::string text(utf8);
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] >= 'A' && text[i] <= 'Z') text[i] += 'a' - 'A';
        // Only letters of two bytes go on from here; longer ones pass unchanged, byte by byte.
        if ((text[i] & 0xE0) != 0xC0 || i + 1 == text.size()) continue;
        int letter = (text[i] & 0x1F) << 6 | (text[i + 1] & 0x3F);
        if (letter >= 0x410 && letter < 0x430) letter += 0x20;  // А to Я
        if (letter >= 0x400 && letter < 0x410) letter += 0x50;  // Ё and its like
        // Both bytes are written anew, since the first may change too: U+0420 is D0 A0, and its
        // small letter U+0440 is D1 80. The length stays the same.
        text[i] = static_cast<char>(0xC0 | letter >> 6);
        text[++i] = static_cast<char>(0x80 | (letter & 0x3F));
    }
    return text;
}

std::size_t unitsOf(std::string_view utf8) {
    std::size_t units = 0;
    // Continuation bytes count nothing, and a character of four bytes needs two units. One Latin
    // letter, one Cyrillic letter and one emoji make 1 + 1 + 2 = 4.
    for (const unsigned char c : utf8) units += (c & 0xC0) == 0x80 ? 0 : c >= 0xF0 ? 2 : 1;
    return units;
}

std::string fold(std::string text, std::string_view key) {
    if (text.empty() || key.empty()) return text;
    // If the key is longer, the text's bytes are XORed several times: "1" with the key "ab" is
    // 0x31 ^ 0x61 ^ 0x62 = 0x32, which is "2".
    for (std::size_t i = 0; i < std::max(text.size(), key.size()); ++i) text[i % text.size()] ^= key[i % key.size()];
    return text;
}

std::string hex(std::string_view bytes) {
    std::string out;
    for (const unsigned char c : bytes) out += fmt::format("{:02X}", c);
    return out;
}

std::string unfoldHex(std::string_view digits, std::string_view key) {
    std::string plain(digits);
    // Dashes go first, so that they can't split a pair of digits. An odd digit at the end is
    // dropped.
    std::erase(plain, '-');
    std::string text;
    for (std::size_t i = 0; i + 1 < plain.size(); i += 2)
        text += static_cast<char>(digit(plain[i]) * 16 + digit(plain[i + 1]));
    return fold(text, key);
}

std::string balance(std::int64_t hundredths, std::string_view key) {
    // The XOR can give any byte, so the result has to be escaped before it goes into text.
    return escape(fold(std::to_string(hundredths), key));
}

std::string digits8(std::size_t number) {
    // Eight is the least width: 57 becomes "00000057", while a number of nine digits keeps them
    // all.
    return fmt::format("{:08}", number);
}

std::string sign(std::size_t length, std::size_t sequence, const Keys& keys) {
    // Without proper keys the signature is 16 zeros, as long as a real one, which is 8 bytes in
    // hexadecimal.
    if (keys.sid.size() != 8 || keys.key.size() != 128) return std::string(16, '0');
    const std::string lengthText = digits8(length);
    const std::string sequenceText = digits8(sequence);
    std::string sum = keys.sid;
    for (char& c : sum) c ^= sequenceText.back();
    // The first two folds pair eight bytes with eight. In the last one, each byte of the sum meets
    // 16 of the key's 128 bytes.
    sum = fold(fold(fold(sum, lengthText), sequenceText), keys.key);
    return hex(sum);
}

std::string pack(std::string_view elements, std::size_t sequence, const Keys& keys) {
    constexpr std::string_view form = R"(<pack len="{}" seq="{}" hsh="{}" sgn="{}">{}</pack>)";
    const std::string zeros(8, '0');
    const std::size_t length = fmt::formatted_size(form, zeros, zeros, zeros, std::string(16, '0'), elements);
    std::string text = fmt::format(form, digits8(length), digits8(sequence), keys.hsh.size() == 8 ? keys.hsh : zeros,
                                   sign(length, sequence, keys), elements);
    text += '\0';
    return text;
}

std::vector<std::string> split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    while (!text.empty()) {
        const auto end = std::min(text.find(separator), text.size());
        // Empty parts are left out, so "3,,7" gives two parts and positions may shift.
        if (end) parts.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

std::int64_t number(std::string_view text) {
    std::int64_t value = 0;
    // Reading stops at the first character that doesn't fit: "12px" gives 12. Text without a
    // leading number, or with one too large, gives 0.
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

std::vector<int> numbers(std::string_view text, char separator) {
    std::vector<int> found;
    for (const std::string& item : split(text, separator)) found.push_back(static_cast<int>(number(item)));
    return found;
}

}  // namespace localserver::wire
