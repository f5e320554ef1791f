#pragma once
#include <cstdint>
#include <span>

namespace ZQ::Models {

/// Where a rating stands between the thresholds of its levels; the level is the index of the highest one it reaches.
/// Below the first threshold everything is 0.
struct Level {
    Level(std::int32_t rating, std::span<const std::int32_t> thresholds);

    std::int32_t level = 0, next = 0;
    /// Percent of the way to the next level; 0 at the last one.
    std::int32_t progress = 0;
};

}  // namespace ZQ::Models
