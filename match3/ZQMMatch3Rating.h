#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "core/Names.h"

namespace ZQ::Game::Match3 {

/// The player's rating, which the script keeps. The best one so far opens the higher bets.
class ZQMMatch3Rating {
public:
    static constexpr std::int32_t limit = 100000;

    void parse(const ZQData& data);
    /// The rating that a bet needs. `id` counts from 1.
    std::int32_t ratingBet(std::int32_t id) const;

    std::int32_t m_games = 0;
    double m_rating = 0, m_ratingMax = 0, m_ratingMaxPrev = 0;
    double m_proc10 = 1, m_proc100 = 1;
    std::vector<double> m_skills{0.3 * limit, 0, 0, 0, 0};
};

}  // namespace ZQ::Game::Match3
