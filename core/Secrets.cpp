#include "core/Secrets.h"

#include <algorithm>
#include <mutex>
#include <vector>

namespace ZQ::Common::secrets {
namespace {

constexpr std::string_view names[] = {"password", "key",          "sid",       "hsh",           "sgn",
                                      "token",    "secret",       "quick",     "gcid",          "code",
                                      "device",   "external_key", "mobile_id", "mobile%5Fid",   "login",
                                      "email",    "receipt",      "jsonData",  "purchaseToken", "signature"};
/// Values of "code" up to this length are error codes, which stay readable. Longer ones are device codes, which are
/// secret.
constexpr std::size_t longestErrorCode = 15;
constexpr std::string_view hidden = "***";

bool isWord(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

/// Returns the secret attribute's name at the end of a text, or nothing if it ends with another word.
std::string_view nameAtEnd(std::string_view text) {
    for (const std::string_view name : names) {
        if (!text.ends_with(name)) continue;
        const std::string_view before = text.substr(0, text.size() - name.size());
        const bool escape = before.size() > 2 && before[before.size() - 3] == '%';
        if (before.empty() || escape || !isWord(before.back())) return name;
    }
    return {};
}

/// Returns where the value behind an equals sign begins and ends.
std::pair<std::size_t, std::size_t> findValue(std::string_view text, bool encoded) {
    // Behind a plain equals sign only a plain quotation mark opens a value, behind an encoded sign only an encoded one.
    // A mark of the other kind ends the outer value that the sign stands in, or belongs to this one.
    static constexpr std::string_view quotes[][2] = {{"\"", "'"}, {"%22", "%27"}};
    for (const std::string_view quote : quotes[encoded])
        if (text.starts_with(quote)) return {quote.size(), std::min(text.find(quote, quote.size()), text.size())};
    const auto stops = [&](std::string_view rest) {
        constexpr std::string_view stops = "& \t\r\n<>\"'";
        return stops.find(rest.front()) != stops.npos ||
               (encoded && (rest.starts_with("%26") || rest.starts_with("%20") || rest.starts_with("%3E")));
    };
    std::size_t end = 0;
    while (end < text.size() && !stops(text.substr(end))) ++end;
    return {0, end};
}

std::mutex lock;  // other threads write to the log, too
std::vector<std::string>& kept() {
    static std::vector<std::string> kept;
    return kept;
}

/// Replaces the remembered secrets. Some addresses have one in their path.
std::string hideKept(std::string text) {
    const std::lock_guard held(lock);
    for (const std::string& secret : kept())
        for (std::size_t at = 0; (at = text.find(secret, at)) != std::string::npos; at += hidden.size())
            text.replace(at, secret.size(), hidden);
    return text;
}

}  // namespace

std::string hide(std::string_view text) {
    std::string shown;
    shown.reserve(text.size());
    std::size_t done = 0;
    for (std::size_t at = 0; (at = text.find_first_of("=%", at)) != std::string_view::npos;) {
        const bool encoded = text[at] == '%';
        const std::string_view sign = text.substr(at, encoded ? 3 : 1);
        if (encoded && sign != "%3D" && sign != "%3d") {
            ++at;
            continue;
        }
        const std::string_view name = nameAtEnd(text.substr(0, at));
        at += sign.size();
        if (name.empty()) continue;
        const auto [begin, end] = findValue(text.substr(at), encoded);
        if (begin == end || (name == "code" && end - begin <= longestErrorCode)) continue;
        shown.append(text.substr(done, at + begin - done)).append(hidden);
        done = at = at + end;
    }
    return hideKept(shown.append(text.substr(done)));
}

std::string hideAddress(std::string_view url) {
    url = url.substr(0, url.find_first_of("?#"));
    const std::size_t host = url.find("://"), user = url.find('@');
    if (host == std::string_view::npos || user == std::string_view::npos || url.find('/', host + 3) < user)
        return hideKept(std::string(url));
    return hideKept(fmt::format("{}{}", url.substr(0, host + 3), url.substr(user + 1)));
}

void keep(std::string secret) {
    const std::lock_guard held(lock);
    if (!secret.empty() && std::find(kept().begin(), kept().end(), secret) == kept().end())
        kept().push_back(std::move(secret));
}

std::string hint(std::string_view secret) {
    return secret.empty() ? "" : fmt::format("{}...", secret.substr(0, 4));
}

}  // namespace ZQ::Common::secrets
