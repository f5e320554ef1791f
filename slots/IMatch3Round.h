#pragma once
#include <cstdint>
#include <vector>

#include "core/Names.h"

namespace ZQ::Slot::Slots {

/// A match-3 round on a machine, as its bonus game or its double-up.
class IMatch3Round {
public:
    virtual ~IMatch3Round() = default;
    /// Begins a round of this type. Usually the server says how it is played. `numbers` set a round up without a
    /// server: width, height, colours, chips per point, moves left, moves in all. The score so far and the index in the
    /// list of colours may follow.
    virtual void initMatch3(std::int32_t type, const std::vector<std::int32_t>& numbers = {}) = 0;
    /// Continues a round that the player left. `info` is the server's description of it.
    virtual void resumeMatch3(std::int32_t type, const ZQDataPtr& info) = 0;
    /// How many boosters of a kind, 1 to 6, the player has collected.
    virtual std::int32_t boosterCount(std::int32_t id) const = 0;
};

}  // namespace ZQ::Slot::Slots
