#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

/// How much a win means to the player, and the limits from which it is celebrated.
namespace winWeight {
inline constexpr float Good = 3, Great = 8, Feast = 30;

/// The win in bets, or half the percentage by which it makes the player richer, whichever is more. Below two bets only
/// the bets count, however little the player owns. All amounts are in the same unit; `had` is the balance before the
/// win was paid.
inline float of(std::int64_t win, std::int64_t bet, std::int64_t had) {
    const float bets = bet > 0 ? static_cast<float>(win) / static_cast<float>(bet) : 0;
    if (bets < 2) return bets;
    return std::max(bets, 50 * static_cast<float>(win) / static_cast<float>(std::max<std::int64_t>(had, 1)));
}

/// Seconds for which the sum of a great win is shown over the table: 1.5 from `Great` on, 4 from about a hundred bets
/// on.
inline float seconds(float weight) {
    return std::clamp(1.5f + std::log(weight / Great), 1.5f, 4.f);
}
}  // namespace winWeight
