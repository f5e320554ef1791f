#pragma once
#include <cstdint>
#include <span>

#include "engine/Object.h"

namespace ZQ::Slot::Bonus {

/// A wheel of equal sectors that turns at an even speed, then brakes over a whole turn and rests on one of them. Sector
/// 0 is at the pointer when the wheel isn't turned, the next ones where growing angles bring them.
class BrakingWheel {
public:
    explicit BrakingWheel(int sectors) : step_(360.f / static_cast<float>(sectors)) {}

    engine::WeakRef<engine::Object> wheel;

    /// Rests on any sector.
    void shuffle();
    void set(float angle);
    /// Turns until it has come round `from` degrees beyond the sector, then brakes; with `free` not before brake().
    void spin(int sector, float from = 360, bool free = false);
    /// From here on, over half a turn at least.
    void brake();
    /// True in the frame in which it comes to rest.
    bool turn(float seconds);
    bool turning() const { return turning_; }
    float angle() const { return angle_; }

private:
    const float step_;
    float angle_ = 0, rest_ = 0, start_ = 0, way_ = 0, braking_ = 0;  // degrees, and milliseconds of braking
    bool turning_ = false, free_ = false;
};

/// The first sector that holds the prize; 0 when none does.
int sectorOf(std::span<const std::int32_t> sectors, std::int32_t prize);

}  // namespace ZQ::Slot::Bonus
