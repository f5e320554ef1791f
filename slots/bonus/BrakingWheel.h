#pragma once
#include <cstdint>
#include <span>

#include "engine/Object.h"

namespace ZQ::Slot::Bonus {

/// A wheel of equal sectors that turns at an even speed, then brakes over a whole turn and rests on one of them. Sector
/// 0 is at the pointer when the wheel isn't turned. Growing angles bring the next sectors there.
class BrakingWheel {
public:
    explicit BrakingWheel(int sectors) : step_(360.f / static_cast<float>(sectors)) {}

    engine::WeakRef<engine::Object> wheel;

    /// Rests on a random sector.
    void shuffle();
    void set(float angle);
    /// Turns at full speed until it is `from` degrees beyond the sector, then brakes. With `free`, it turns until
    /// brake() is called.
    void spin(int sector, float from = 360, bool free = false);
    /// Brakes from here on, over half a turn at least.
    void brake();
    /// True in the frame in which it comes to rest.
    bool turn(float seconds);
    bool turning() const { return turning_; }
    float angle() const { return angle_; }

private:
    const float step_;
    float angle_ = 0, rest_ = 0, start_ = 0, way_ = 0, braking_ = 0;  // degrees; `braking_` in milliseconds
    bool turning_ = false, free_ = false;
};

/// The first sector that holds the prize; 0 when none does.
int sectorOf(std::span<const std::int32_t> sectors, std::int32_t prize);

}  // namespace ZQ::Slot::Bonus
