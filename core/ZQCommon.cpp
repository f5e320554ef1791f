/*
 * Converts texts to and from web-address escapes, xor-encoded forms, numbers, lists and Base64,
 * and draws random numbers and words. Most text passes through UTF-16 units, and the decoders
 * build their whole result before turning it back into UTF-8, so that characters spread over
 * several escapes come together. Number readers return nothing on failure internally; the public
 * functions turn that into 0. The ordinary random functions share one generator, while the secure
 * word takes its bits straight from the system.
 */
#include "core/ZQCommon.h"

#include <sys/random.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <random>

#include "core/Utf16.h"

namespace ZQ::Common {
namespace {

constexpr bool isDigit(int c) {
    return c >= '0' && c <= '9';
}

// Returns 0 for anything that isn't a hexadecimal digit, so a caller that must tell a bad
// character from a real '0' asks isHex() first.
constexpr int hexValue(int c) {
    if (isDigit(c)) return c - '0';
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    return 0;
}

constexpr bool isHex(int c) {
    return hexValue(c) > 0 || c == '0';
}

void appendEscape(std::string& text, unsigned char byte, const char* digits = "0123456789ABCDEF") {
    text += '%';
    text += digits[byte >> 4];
    text += digits[byte & 15];
}

/// `zero` replaces "%00".
std::u16string decodeUrl(std::string_view str, char16_t zero) {
    const std::u16string in = utf16::units(str);
    std::u16string out;
    out.reserve(in.size());
    for (std::size_t i = 0; i < in.size();) {
        if (in[i] != '%') {
            out += in[i] == '+' ? u' ' : in[i];
            ++i;
            continue;
        }
        // An escape needs two more units. "ab%4" stops here and yields "ab": what was decoded so
        // far is kept and the rest is dropped.
        if (i + 2 >= in.size()) {
            ZQCommon::log("urlDecode", fmt::format("out of range for '{}'", str), "red");
            break;
        }
        // Finds the digits by position: those of escape k stand at i + 3k + 1 and i + 3k + 2.
        const auto byte = [&](std::size_t escape) {
            return static_cast<char32_t>(ZQCommon::urlCode(in[i + 3 * escape + 1], in[i + 3 * escape + 2]));
        };
        const char32_t lead = byte(0);
        // An invalid first byte takes three more bytes with it.
        const std::size_t escapes = lead < 0x80                   ? 1
                                    : lead >= 0xC0 && lead < 0xE0 ? 2
                                    : lead >= 0xE0 && lead < 0xF0 ? 3
                                                                  : 4;
        // A character whose escapes run past the end stops the decoding too, but without a log
        // entry. This check must come before byte(1) to byte(3) are read.
        if (i + 3 * escapes > in.size()) break;
        if (escapes == 1)
            out += lead ? static_cast<char16_t>(lead) : zero;
        else if (escapes == 2)
            out += static_cast<char16_t>((lead & 0x1F) << 6 | (byte(1) & 0x3F));
        else if (escapes == 3)
            out += static_cast<char16_t>((lead & 0x0F) << 12 | (byte(1) & 0x3F) << 6 | (byte(2) & 0x3F));
        else if (const char32_t character =
                     (lead & 0x07) << 18 | (byte(1) & 0x3F) << 12 | (byte(2) & 0x3F) << 6 | (byte(3) & 0x3F);
                 lead >= 0xF0 && lead < 0xF5 && character >= 0x10000 && character < 0x110000)
            out.append({static_cast<char16_t>(0xD7C0 + (character >> 10)),
                        static_cast<char16_t>(0xDC00 + (character & 0x3FF))});
        else
            out += u'\uFFFD';
        i += 3 * escapes;
    }
    return out;
}

/// Combines both texts with xor. The shorter one is repeated until the longer one ends, so a longer key changes a
/// character more than once.
template <class Text>
void fold(Text& text, const Text& key) {
    // Also keeps the modulo below from dividing by zero.
    if (text.empty() || key.empty()) return;
    // With text "ab" and a key of three characters, the first character is combined with key[0]
    // and key[2], the second with key[1]. A second pass with the same key and length undoes this.
    for (std::size_t i = 0; i < std::max(text.size(), key.size()); ++i) text[i % text.size()] ^= key[i % key.size()];
}

std::string_view trimmed(std::string_view text) {
    const auto blank = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
    while (!text.empty() && blank(text.front())) text.remove_prefix(1);
    while (!text.empty() && blank(text.back())) text.remove_suffix(1);
    return text;
}

// Accepts a text only if all of it, apart from blanks around it, is a whole number. Nothing is
// returned for "2.9", so stringToInt() can try it as a decimal. Numbers beyond 64 bits become the
// nearest limit.
std::optional<std::int64_t> wholeNumber(std::string_view text) {
    text = trimmed(text);
    // from_chars() takes a minus sign but no plus sign. The plus is dropped only before a digit,
    // so "+-5" stays invalid.
    if (text.size() > 1 && text[0] == '+' && isDigit(text[1])) text.remove_prefix(1);
    std::int64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (text.empty() || end != text.data() + text.size() || error == std::errc::invalid_argument) return std::nullopt;
    if (error == std::errc::result_out_of_range)
        return text[0] == '-' ? std::numeric_limits<std::int64_t>::min() : std::numeric_limits<std::int64_t>::max();
    return number;
}

/// If "." is the decimal sign, "," may separate groups of three digits.
std::optional<double> decimalNumber(std::string_view text, char point) {
    // Copies the number into `plain` in the one form that from_chars() reads, without blanks, plus
    // sign or group commas and with "." as decimal sign. "1,234.5" becomes "1234.5".
    text = trimmed(text);
    std::string plain;
    std::size_t i = 0, digits = 0;
    const auto digit = [&](std::size_t at) { return at < text.size() && isDigit(text[at]); };
    const auto takeDigits = [&] {
        for (; digit(i); ++i, ++digits) plain += text[i];
    };
    if (i < text.size() && (text[i] == '-' || text[i] == '+')) {
        if (text[i] == '-') plain += '-';
        ++i;
    }
    takeDigits();
    // A comma counts as a group sign only before exactly three digits. In "1,23" or "1,2345" the
    // scan stops at the comma, and the leftover text makes the result empty.
    while (point == '.' && digits > 0 && i < text.size() && text[i] == ',' && digit(i + 1) && digit(i + 2) &&
           digit(i + 3) && !digit(i + 4)) {
        ++i;
        takeDigits();
    }
    if (i < text.size() && text[i] == point) {
        plain += '.';
        ++i;
        takeDigits();
    }
    // Also rejects words such as "inf" and "nan", which from_chars() would accept.
    if (digits == 0) return std::nullopt;
    // The rest is copied unchecked. If it is no proper exponent, from_chars() stops early and the
    // comparison with the end of `plain` fails.
    if (i < text.size() && (text[i] == 'e' || text[i] == 'E')) {
        plain += text.substr(i);
        i = text.size();
    }
    double number = 0;
    const auto [end, error] = std::from_chars(plain.data(), plain.data() + plain.size(), number);
    if (i < text.size() || end != plain.data() + plain.size() || error != std::errc()) return std::nullopt;
    return number;
}

// The order decides ambiguous texts: "1,234" is read as 1234 by the first attempt, while "1,23"
// fails there and becomes 1.23 in the second.
std::optional<double> anyNumber(std::string_view text) {
    const auto number = decimalNumber(text, '.');
    return number ? number : decimalNumber(text, ',');
}

// Drops the fraction, so 2.9 gives 2 and -2.9 gives -2. Converting a double that is out of range
// or not a number is undefined behaviour in C++, so these cases are settled before the cast.
template <class Whole>
Whole cut(double number) {
    using Limits = std::numeric_limits<Whole>;
    if (std::isnan(number)) return 0;
    if (number <= static_cast<double>(Limits::min())) return Limits::min();
    // A double can't hold the largest 64-bit number, only the next one above it.
    if (number >= std::ldexp(1.0, Limits::digits)) return Limits::max();
    return static_cast<Whole>(number);
}

template <class Items, class Append>
std::string join(const Items& items, std::string_view separator, Append append) {
    std::string text;
    for (const auto& item : items) {
        // Looks at the text so far, not at the position: empty items at the start get no
        // separator, later ones do. "", "a", "", "b" with "," gives "a,,b".
        if (!text.empty()) text += separator;
        append(text, item);
    }
    return text;
}

// Has the members that the standard distributions expect of a generator, so draw() and word() work
// with it as with the shared one. It holds no state: each call asks the system for fresh bits.
struct Secure {
    using result_type = std::uint32_t;
    static constexpr result_type min() { return 0; }
    static constexpr result_type max() { return std::numeric_limits<result_type>::max(); }
    result_type operator()() {
        result_type bits = 0;
        // This can't fail for so few bytes. An id that can be guessed would be worse than a crash.
        if (getentropy(&bits, sizeof bits) != 0) std::abort();
        return bits;
    }
};

// Seeded once, on first use, with eight secure 32-bit values. Later numbers follow from its state,
// so ids that nobody may guess come from getRndWordSecure() instead.
std::mt19937_64& shared() {
    static std::mt19937_64 generator = [] {
        Secure secure;
        std::seed_seq seed{secure(), secure(), secure(), secure(), secure(), secure(), secure(), secure()};
        return std::mt19937_64(seed);
    }();
    return generator;
}

// Both limits can be drawn, and `min` must not exceed `max`, which the distribution requires.
template <class Number, class Generator>
Number draw(Generator& generator, Number min, Number max) {
    return std::uniform_int_distribution<Number>(min, max)(generator);
}

/// Makes a word of letters (A to Y) and digits (1 to 8), which never has more digits than letters.
template <class Generator>
std::string word(Generator& generator, std::int32_t length) {
    std::string word;
    for (int letters = 0, digits = 0; letters + digits < length;) {
        // A digit needs more letters than digits before it, so a word starts with a letter and a
        // word of five has at most two digits. A length below 1 gives an empty word.
        const bool digit = draw(generator, 0, 1) == 1 && letters > digits;
        word += static_cast<char>(digit ? draw<int>(generator, '1', '8') : draw<int>(generator, 'A', 'Y'));
        ++(digit ? digits : letters);
    }
    return word;
}

}  // namespace

std::string ZQCommon::urlEncode(std::string_view str) {
    std::string text;
    text.reserve(str.size() * 3);
    const auto escape = [&](int byte) { appendEscape(text, static_cast<unsigned char>(byte)); };
    // Unit by unit: the halves of a surrogate pair are written as if they were characters.
    for (const char16_t unit : utf16::units(str)) {
        // Everything but ASCII letters and digits is escaped, so a space becomes "%20" here and
        // "+" in urlEncodeStd().
        if (isDigit(unit) || (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z')) {
            text += static_cast<char>(unit);
        } else if (unit < 0x80) {
            escape(unit);
        } else {
            if (unit < 0x800) {
                escape(0xC0 | unit >> 6);
            } else {
                // U+20AC takes this path and becomes "%E2%82%AC". Halves of a pair do so too:
                // U+1F600 becomes "%ED%A0%BD%ED%B8%80", which decodeUrl() reads back as two units
                // and utf16::text() joins again.
                escape(0xE0 | unit >> 12);
                escape(0x80 | (unit >> 6 & 0x3F));
            }
            escape(0x80 | (unit & 0x3F));
        }
    }
    return text;
}

std::string ZQCommon::urlDecode(std::string_view str) {
    return utf16::text(decodeUrl(str, u'0'));
}

std::int32_t ZQCommon::urlCode(std::int32_t high, std::int32_t low) {
    return 16 * hexValue(high) + hexValue(low);
}

// Works on bytes, so each byte of a UTF-8 character gets its own escape. Where char is signed,
// bytes from 0x80 are negative and meet the first comparison; where it is unsigned, they meet the
// second.
std::string ZQCommon::urlEncodeStd(std::string_view str) {
    constexpr std::string_view special = "@&;:<>=?\"'/\\!#%+$,{}|^[]`";
    std::string text;
    for (const char c : str) {
        if (c == ' ')
            text += '+';
        else if (c < 0x20 || c > 0x7E || special.find(c) != std::string_view::npos)
            appendEscape(text, static_cast<unsigned char>(c), "0123456789abcdef");
        else
            text += c;
    }
    return text;
}

std::string ZQCommon::urlDecodeStd(std::string_view str) {
    std::string bytes;
    for (std::size_t i = 0; i < str.size(); ++i) {
        // An incomplete or malformed escape isn't an error here: its percent sign is copied as it
        // stands, and reading goes on with the next character.
        if (str[i] == '%' && i + 2 < str.size() && isHex(str[i + 1]) && isHex(str[i + 2])) {
            bytes += static_cast<char>(urlCode(str[i + 1], str[i + 2]));
            i += 2;
        } else {
            bytes += str[i] == '+' ? ' ' : str[i];
        }
    }
    return bytesToString(bytes);
}

// If text and key are both ASCII, every result byte stays below 0x80 and a second call restores
// the text. Other bytes may form invalid UTF-8, which becomes U+FFFD.
std::string ZQCommon::xorEncode(std::string_view decode, std::string_view key) {
    std::string bytes(decode);
    if (key.empty()) return bytes;
    fold(bytes, std::string(key));
    return bytesToString(bytes);
}

std::string ZQCommon::xorEncode2(std::string_view decode, std::string_view key) {
    if (key.empty()) return std::string(decode);
    std::u16string units = utf16::units(decode);
    fold(units, utf16::units(key));
    std::string text;
    // Two digits are the minimum, not a fixed width. xorDecode2() reads pairs, so a text comes
    // back only if each combined unit is at most 0xFF. "A" with the key "k" is 0x41 ^ 0x6B,
    // written "2A".
    for (const char16_t unit : units) text += fmt::format("{:02X}", static_cast<unsigned>(unit));
    return text;
}

std::string ZQCommon::xorDecode2(std::string_view encode, std::string_view key) {
    if (key.empty()) return std::string(encode);
    // Unlike in web addresses, lower-case digits count as 0 here.
    const auto value = [](char c) { return c >= 'a' ? 0 : hexValue(c); };
    std::u16string units;
    // A single digit left at the end is ignored.
    for (std::size_t i = 0; i + 1 < encode.size(); i += 2)
        units += static_cast<char16_t>(16 * value(encode[i]) + value(encode[i + 1]));
    fold(units, utf16::units(key));
    return utf16::text(units);
}

std::string ZQCommon::xorEncode3(std::string_view decode, std::string_view key, std::int32_t) {
    return xorEncode2(decode, key);
}

std::string ZQCommon::xorDecode3(std::string_view encode, std::string_view key) {
    std::string plain(encode);
    // The dashes must go first, because xorDecode2() finds its digit pairs by position.
    std::erase(plain, '-');
    return xorDecode2(plain, key);
}

std::int64_t ZQCommon::balanceDecode(std::string_view enc, std::string_view key) {
    // "%00" has to stay a zero character here, not become '0' as in urlDecode(), because the loop
    // below recognizes these places by it. In the plain case, "%03" with the key "7" gives 0x03 ^
    // 0x37, the digit 4.
    const std::string bytes = utf16::text(decodeUrl(enc, u'\0'));
    std::string number = bytes;
    fold(number, std::string(key));
    // Some servers write "%00" for a digit that equals the key at its place, others for the digit 0.
    for (std::size_t i = 0; i < number.size(); ++i)
        if (bytes[i] == '\0' && !isDigit(number[i])) number[i] ^= '0';
    return stringToLong(number);
}

bool ZQCommon::stringToBool(std::string_view text) {
    return text == "1" || text == "true" || text == "yes";
}

std::int32_t ZQCommon::stringToInt(std::string_view text) {
    // Whole numbers are clamped without a detour through double: "3000000000" gives 2147483647.
    // Only other texts are read as decimals and cut, so "2.9" gives 2.
    if (const auto whole = wholeNumber(text))
        return static_cast<std::int32_t>(std::clamp<std::int64_t>(*whole, std::numeric_limits<std::int32_t>::min(),
                                                                  std::numeric_limits<std::int32_t>::max()));
    return toInt(stringToDouble(text));
}

// Unlike stringToInt(), this doesn't fall back to decimals: "2.9" gives 0.
std::int64_t ZQCommon::stringToLong(std::string_view text) {
    return wholeNumber(text).value_or(0);
}

double ZQCommon::stringToDouble(std::string_view text) {
    // Within this range a double holds every whole number exactly. Unreadable text gives 0.
    return std::clamp(anyNumber(text).value_or(0), -1e15, 1e15);
}

std::int32_t ZQCommon::toInt(double number) {
    return cut<std::int32_t>(number);
}

std::int64_t ZQCommon::toLong(double number) {
    return cut<std::int64_t>(number);
}

// Values of other types add no text, though their separator remains. Booleans are written as
// "True" and "False", which differ from the lower-case words that stringToBool() reads.
std::string ZQCommon::arrayToString(const std::vector<engine::Value>& list, std::string_view separator) {
    return join(list, separator, [](std::string& text, const engine::Value& item) {
        if (const auto* held = item.as<std::string>())
            text += *held;
        else if (const auto* held = item.as<std::int64_t>())
            text += std::to_string(*held);
        else if (const auto* held = item.as<double>())
            text += fmt::format("{}", *held);
        else if (const auto* held = item.as<bool>())
            text += *held ? "True" : "False";
    });
}

std::string ZQCommon::listIntToString(const std::vector<std::int32_t>& list, std::string_view separator) {
    return join(list, separator, [](std::string& text, std::int32_t item) { text += std::to_string(item); });
}

std::string ZQCommon::listStringToString(const std::vector<std::string>& list, std::string_view separator) {
    return join(list, separator, [](std::string& text, const std::string& item) { text += item; });
}

// Each character of `separator` splits on its own, and empty pieces are kept: "a, b" split by ", "
// gives "a", "" and "b". An empty text gives no pieces at all.
std::vector<std::string> ZQCommon::stringToArray(std::string_view str, std::string_view separator) {
    std::vector<std::string> pieces;
    if (str.empty()) return pieces;
    for (std::size_t end; (end = str.find_first_of(separator)) != std::string_view::npos; str.remove_prefix(end + 1))
        pieces.emplace_back(str.substr(0, end));
    pieces.emplace_back(str);
    return pieces;
}

// Unreadable entries become 0 instead of being skipped, so positions in both lists match.
std::vector<std::int32_t> ZQCommon::arrayToListInt(const std::vector<std::string>& array) {
    std::vector<std::int32_t> numbers;
    for (const std::string& text : array) numbers.push_back(stringToInt(text));
    return numbers;
}

std::string ZQCommon::bytesToString(std::string_view bytes) {
    // The way through UTF-16 and back replaces each invalid sequence with U+FFFD, so the result is
    // valid UTF-8.
    return utf16::text(utf16::units(bytes));
}

std::string ZQCommon::bytesToString(std::string_view bytes, std::int32_t length) {
    // The check keeps a negative length from turning into a huge unsigned one. A length beyond the
    // end takes all bytes, and a cut within a character leaves U+FFFD.
    return length < 1 ? std::string() : bytesToString(bytes.substr(0, length));
}

std::string ZQCommon::stringBase64ToBytes(std::string_view text) {
    constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string bytes;
    std::uint32_t bits = 0;
    int count = 0;
    for (const char c : text) {
        const std::size_t value = alphabet.find(c);
        if (value == std::string_view::npos) continue;  // skips line breaks and the padding at the end
        // Only the lowest `count` bits are still needed, so older ones may overflow at the top.
        // "TWE=" gives 'M' after two characters with 4 bits left, then 'a' with 2 bits left, which
        // are dropped.
        bits = bits << 6 | static_cast<std::uint32_t>(value);
        count += 6;
        if (count < 8) continue;
        count -= 8;
        bytes += static_cast<char>(bits >> count);
    }
    return bytes;
}

std::string ZQCommon::ToAscii(std::string_view text) {
    std::string plain;
    // Counts by unit, so a character outside the basic plane becomes two question marks.
    for (const char16_t unit : utf16::units(text)) plain += unit < 0x80 ? static_cast<char>(unit) : '?';
    return plain;
}

std::int32_t ZQCommon::getRnd(std::int32_t seed) {
    // The upper end is excluded here, but included in the overload with two limits.
    return seed > 0 ? draw(shared(), 0, seed - 1) : 0;
}

std::int32_t ZQCommon::getRnd(std::int32_t min, std::int32_t max) {
    if (min >= max) return min < 0 ? min : max;
    return draw(shared(), min, max);
}

double ZQCommon::getRndFraction() {
    // Each multiple of 1 / 2^53 from 0 to 1 fits a double exactly. Both 0 and 1 can occur.
    constexpr std::int64_t steps = std::int64_t(1) << 53;
    return static_cast<double>(draw<std::int64_t>(shared(), 0, steps)) / steps;
}

std::string ZQCommon::getRndWord(std::int32_t length) {
    return word(shared(), length);
}

std::string ZQCommon::getRndWordSecure(std::int32_t length) {
    Secure secure;
    return word(secure, length);
}

// Writes the running sums, one entry more than there are probabilities: 0.2, 0.3 and 0.5 give 0,
// 0.2, 0.5 and 1. The last one is set to 1, not added up, so rounding leaves no gap at the top.
void ZQCommon::discrete_cdf(std::vector<double>& cdf, const std::vector<double>& probabilities) {
    cdf.assign(1, 0);
    for (std::size_t i = 0; i + 1 < probabilities.size(); ++i) cdf.push_back(cdf.back() + probabilities[i]);
    cdf.push_back(1);
}

double ZQCommon::inverse_discrete_cdf(double probability, const std::vector<double>& _cdf,
                                      const std::vector<double>& values) {
    if (values.empty()) return 0;
    // Each range excludes its lower end and includes its upper one. With the sums 0, 0.2, 0.5 and
    // 1, 0.2 picks the first value and 0.35 the second. A probability outside all ranges picks the
    // first value.
    for (std::size_t i = 0; i + 1 < _cdf.size() && i < values.size(); ++i)
        if (_cdf[i] < probability && probability <= _cdf[i + 1]) return values[i];
    return values.front();
}

double ZQCommon::pmf(const std::vector<double>& values, const std::vector<double>& probabilities,
                     std::vector<double>& cdf) {
    discrete_cdf(cdf, probabilities);
    double fraction = 0;
    while (fraction == 0) fraction = getRndFraction();
    return inverse_discrete_cdf(fraction, cdf, values);
}

double ZQCommon::pmf(const std::vector<double>& values, const std::vector<double>& probabilities) {
    std::vector<double> cdf;
    return pmf(values, probabilities, cdf);
}

}  // namespace ZQ::Common
