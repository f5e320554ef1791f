#pragma once
#include <algorithm>
#include <cstdint>

/// What a win means to who gets it, and from where on it is shown as more than a number.
namespace winWeight {
inline constexpr float Good = 3, Great = 8, Feast = 30;

/// How many bets were won, or half of how many per cent richer that makes him, whichever is more. What brings less than
/// two bets is no event, however little he owns. All in one unit; `had` is what he owned before he was paid.
inline float of(std::int64_t win, std::int64_t bet, std::int64_t had) {
    const float bets = bet > 0 ? static_cast<float>(win) / static_cast<float>(bet) : 0;
    if (bets < 2) return bets;
    return std::max(bets, 50 * static_cast<float>(win) / static_cast<float>(std::max<std::int64_t>(had, 1)));
}
}  // namespace winWeight
