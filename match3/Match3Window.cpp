#include "match3/Match3Window.h"

#include <fmt/format.h>
#include <algorithm>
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
    // A sum of what a server has sent may be larger than any real one. Its hundredths must fit in 64 bits.
    const auto whole = static_cast<std::int64_t>(std::clamp(std::floor(value + rounding), -1e15, 1e15));
    if (!whole) return showNull ? "0" : "";
    return std::abs(whole) < 1000 ? std::to_string(whole) : ZQCommon::moneyFormatted2(whole * 100);
}

std::string Match3Window::moneyPlain(double value) {
    return fmt::format("{:.7g}", value);
}

std::string Match3Window::moneyShort(double value) const {
    if (value >= 1000000) return moneyPlain(value / 1000000) + "M";
    return value >= 1000 ? moneyPlain(value / 1000) + "K" : moneyPlain(value);
}

}  // namespace ZQ::Match3
