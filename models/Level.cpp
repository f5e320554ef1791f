/*
 * Finds the level by binary search, so the thresholds must be in ascending order.
 */
#include "models/Level.h"

#include <algorithm>

namespace ZQ::Models {

Level::Level(std::int32_t rating, std::span<const std::int32_t> thresholds) {
    const auto above = std::upper_bound(thresholds.begin(), thresholds.end(), rating);
    if (above == thresholds.begin()) return;
    level = static_cast<std::int32_t>(above - thresholds.begin()) - 1;
    next = above == thresholds.end() ? level : level + 1;
    // Thresholds 100 and 300 with rating 150 give 100 - 150 * 100 / 200 = 25.
    if (next > level)
        progress = static_cast<std::int32_t>(100 - (std::int64_t{*above} - rating) * 100 / (*above - above[-1]));
}

}  // namespace ZQ::Models
