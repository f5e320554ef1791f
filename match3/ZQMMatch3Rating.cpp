/*
 * Reads the player's rating from the script's data and turns a bet's number into the rating it
 * needs.
 */
#include "match3/ZQMMatch3Rating.h"

#include <algorithm>
#include <cmath>

#include "core/ZQCommon.h"
#include "core/ZQData.h"

namespace ZQ::Game::Match3 {

void ZQMMatch3Rating::parse(const ZQData& data) {
    m_games = data.attrInt("games");
    m_rating = data.attrDouble("rating");
    m_ratingMax = data.attrDouble("rating_max");
    m_ratingMaxPrev = data.attrDouble("rating_max_prev");
    m_proc10 = data.attrDouble("proc_10");
    m_proc100 = data.attrDouble("proc_100");
    // Drops the default or earlier skills, so that parsing again does not append to them.
    m_skills.clear();
    for (const auto& skill : ZQCommon::stringToArray(data.attr("skills").value_or(""), ","))
        m_skills.push_back(ZQCommon::stringToDouble(skill));
}

std::int32_t ZQMMatch3Rating::ratingBet(std::int32_t id) const {
    static constexpr std::array shares{0.0, 0.2, 0.3, 0.4, 0.5, 0.55, 0.6, 0.65, 0.7};
    // Numbers outside the table take its nearest end: 0 counts as 1, and 12 as 9.
    const auto at = static_cast<std::size_t>(std::clamp<std::int32_t>(id, 1, static_cast<std::int32_t>(shares.size())));
    // Bet 3 needs 0.3 * 100000 = 30000. Rounding keeps a product just below a whole number from
    // losing one.
    return static_cast<std::int32_t>(std::lround(shares[at - 1] * limit));
}

}  // namespace ZQ::Game::Match3
