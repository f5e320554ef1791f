#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Text forms of the protocol, as the server writes and reads them.
namespace localserver::wire {

/// Every byte that is no ASCII digit or letter becomes "%" and two capital hexadecimal digits.
std::string escape(std::string_view text);
std::string unescape(std::string_view text);
/// The value of a name in a query or a form such as "a=1&b=2"; empty if it isn't there.
std::string parameter(std::string_view query, std::string_view name);

/// The text in small letters, Latin and Cyrillic ones alike.
std::string lowerCase(std::string_view utf8);

/// The length in UTF-16 units, in which the client counts its packs.
std::size_t unitsOf(std::string_view utf8);

/// XORs the text with the key. The shorter of the two is repeated. Doing it twice gives the text back.
std::string fold(std::string text, std::string_view key);
std::string hex(std::string_view bytes);
/// A text that was folded with a key and written in hexadecimal digits, dashes allowed.
std::string unfoldHex(std::string_view digits, std::string_view key);
std::string balance(std::int64_t hundredths, std::string_view key);

/// The values a session signs its packs with.
struct Keys {
    std::string hsh, sid, key;
};
std::string sign(std::size_t length, std::size_t sequence, const Keys& keys);
std::string digits8(std::size_t number);

/// One pack for the client, its closing zero byte included. Its length counts bytes.
std::string pack(std::string_view elements, std::size_t sequence, const Keys& keys);

std::vector<std::string> split(std::string_view text, char separator);
std::int64_t number(std::string_view text);
/// Reads "3,7,12".
std::vector<int> numbers(std::string_view text, char separator = ',');

}  // namespace localserver::wire
