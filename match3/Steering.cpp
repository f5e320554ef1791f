/*
 * Decodes lists of colours and picks three places in such a list, both from one settings resource
 * and the ids of the player and the game. The ids are static, so they are shared and must be set
 * first for the results to fit the current game. Decoding subtracts a repeated key digit by digit.
 * calcIndex() also remembers its last call, so the order of its calls matters.
 */
#include "match3/Steering.h"

#include <cmath>
#include <cstdlib>

#include "core/ZQCommon.h"
#include "core/ZQData.h"

namespace ZQ::Game::Match3 {

namespace {

const ZQData& settings() {
    static const ZQDataPtr data = zqDataFromResource("xml/match3/steering");
    return *data;
}

float number(const char* name) {
    return static_cast<float>(settings().attrDouble(name));
}

}  // namespace

std::string ZQMCachedColors::getCryptKey(std::size_t count) {
    const std::string number = settings().attr("key").value_or("");
    std::string key = number + m_logId + std::to_string(m_userId) + number;
    // Doubling leaves the earlier characters in place, so `count` changes only the length. The
    // user id gives at least one character, so the loop ends.
    do key += key;
    while (key.size() < count);
    return key;
}

std::vector<std::int32_t> ZQMCachedColors::decryptFromArray(const std::vector<std::int32_t>& list) {
    const std::string key = getCryptKey(list.size());
    std::vector<std::int32_t> plain;
    for (std::size_t i = 0; i < list.size(); ++i) {
        const std::int32_t digit = key[i] >= '0' && key[i] <= '9' ? key[i] - '0' : 0;
        // Adding 10 keeps the difference from going below 0: entry 3 with key digit 7 gives (3 - 7
        // + 10) % 10 = 6.
        plain.push_back((std::abs(list[i] % 10) - digit + 10) % 10);
    }
    return plain;
}

std::vector<std::int32_t> ZQMCachedColors::decryptFromString(std::string_view text) {
    return decryptFromArray(ZQCommon::arrayToListInt(ZQCommon::stringToArray(text, ",")));
}

std::vector<std::int32_t> ZQMCachedColors::decryptFromDigits(std::string_view text) {
    std::vector<std::int32_t> digits;
    for (const char c : text) digits.push_back(c >= '0' && c <= '9' ? c - '0' : 0);
    return decryptFromArray(digits);
}

ZQMCalcIndex::ZQMCalcIndex()
    : x1(number("x1")),
      x2(number("x2")),
      x3(number("x3")),
      x4(number("x4")),
      x5(number("x5")),
      x6(number("x6")),
      x7(number("x7")),
      x8(number("x8")),
      x9(number("x9")),
      x10(number("x10")) {
    // Negative means that no id was set yet. Ids set earlier stay.
    if (m_userIdPart < 0) m_userIdPart = settings().attrInt("userPart");
    if (m_logIdPart < 0) m_logIdPart = settings().attrInt("logPart");
}

void ZQMCalcIndex::userIdSet(std::int32_t userId) {
    const std::string digits = std::to_string(userId);
    // Keeps the last five digits of a longer id: 1234567 gives 34567.
    m_userIdPart = ZQCommon::stringToInt(digits.size() < 6 ? digits : digits.substr(digits.size() - 5));
}

void ZQMCalcIndex::logIdSet(std::string_view logId) {
    // Nine digits still fit into 32 bits.
    m_logIdPart = ZQCommon::stringToInt(logId.size() > 9 ? logId.substr(logId.size() - 9) : logId);
}

std::array<std::int32_t, 3> ZQMCalcIndex::calcIndex(std::int32_t swap, std::int32_t step) {
    const std::int32_t a = m_logIdPart + settings().attrInt("logOffset");
    const std::int32_t digits = ZQCommon::stringToInt(std::to_string(a).substr(0, 3));
    const std::int32_t mix = a % settings().attrInt("firstModulus") + digits +
                             static_cast<std::int32_t>(std::lround(x3)) * (a % settings().attrInt("secondModulus"));
    const auto t = static_cast<float>(swap * step), u = static_cast<float>(m_userIdPart), m = static_cast<float>(mix);
    const auto scales = ZQCommon::stringToArray(settings().attr("scales").value_or(""), " ");
    const double range = settings().attrDouble("range"), length = settings().attrDouble("length");

    const std::array<float, 3> weights{x1, x2, x3}, divisors{x1, x4, x3}, offsets{x6, -x6, x6};
    const bool again = x8 == static_cast<float>(step) && x10 == m;
    std::array<std::int32_t, 3> starts;
    for (std::size_t i = 0; i < 3; ++i) {
        // Each assignment rounds to float. A wider type could move a value across a whole number,
        // and floor() would then lead to another place.
        float s = weights[i] * t + x5 * (m / x1 + offsets[i]);
        s = s + u;
        s = s / divisors[i];
        s = s * static_cast<float>(ZQCommon::stringToDouble(scales[i]));
        // Floored before the sign is dropped, so -2.5 gives 3, not 2.
        double r = std::fmod(std::abs(std::floor(static_cast<double>(s))), range);
        // Another swap in the same move starts elsewhere. The first swap of the move keeps its places.
        if (again && x7 != static_cast<float>(swap)) r *= x9;
        starts[i] = static_cast<std::int32_t>(r * length / range);
    }
    // x8 is compared before it is overwritten. So x7 changes only with the move, and a third swap
    // is still compared with the first.
    if (x8 != static_cast<float>(step)) x7 = static_cast<float>(swap);
    x8 = static_cast<float>(step);
    x10 = m;
    return starts;
}

}  // namespace ZQ::Game::Match3
