/*
 * Writes amounts as text for the views: points as grouped whole numbers, money with up to seven
 * significant digits and, from a thousand on, a K or M.
 */
#include "match3/Match3Window.h"

#include <fmt/format.h>
#include <cmath>

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "match3/ZQVMatch3Field.h"
#include "match3/ZQVMatch3Sounds.h"

namespace ZQ::Match3 {

static const auto declaration = engine::Class<Match3Window>("ZQ::Match3::Match3Window")
                                    .base<ZQVObject>()
                                    .field("m_field", &Match3Window::m_field)
                                    .field("m_sounds", &Match3Window::m_sounds);

std::string Match3Window::points(double value, bool showNull) {
    constexpr double rounding = 0.001;  // 0.29 * 100 is a little less than 29
    // So 28.999999 becomes 29, while 28.99 still becomes 28.
    const std::int64_t whole = ZQCommon::toLong(std::floor(value + rounding));
    return whole || showNull ? ZQCommon::moneyGrouped(whole) : "";
}

std::string Match3Window::moneyPlain(double value) {
    return fmt::format("{:.7g}", value);
}

std::string Match3Window::moneyShort(double value) const {
    // The size is tested before rounding, so 999999.99 becomes "1000K", not "1M".
    if (value >= 1000000) return moneyPlain(value / 1000000) + "M";
    return value >= 1000 ? moneyPlain(value / 1000) + "K" : moneyPlain(value);
}

}  // namespace ZQ::Match3
