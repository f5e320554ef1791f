#pragma once
#include <algorithm>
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
}  // namespace winWeight
