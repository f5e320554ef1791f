#pragma once
#include <cstdint>
#include <vector>

#include "core/Names.h"

namespace ZQ::Slot::Slots {

/// A match-3 round on a machine, as its bonus game or its double-up.
class IMatch3Round {
public:
    virtual ~IMatch3Round() = default;
    /// The server is asked for the game of that type, and says how it is played. Six or eight numbers say it without a
    /// server: width, height, colours, the worth of a point, moves left, moves in all; then the score so far, and the
    /// place in the list of colours.
    virtual void initMatch3(std::int32_t type, const std::vector<std::int32_t>& numbers = {}) = 0;
    /// One that was left, as the server tells it.
    virtual void resumeMatch3(std::int32_t type, const ZQDataPtr& info) = 0;
    /// How many boosters of a kind, 1 to 6, the player has collected.
    virtual std::int32_t boosterCount(std::int32_t id) const = 0;
};

}  // namespace ZQ::Slot::Slots
