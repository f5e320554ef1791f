/*
 * Moves a wheel frame by frame towards a known sector. spin() or brake() fixes the angles once,
 * then turn() advances through full speed, braking and the final jump.
 */
#include "slots/bonus/BrakingWheel.h"

#include <algorithm>
#include <cmath>

#include "core/ZQCommon.h"

namespace ZQ::Slot::Bonus {

constexpr float speed = 0.31f;  // degrees a millisecond
// Degrees before the end at which the wheel jumps there, since it would hardly move any more.
constexpr float last = 2;

void BrakingWheel::set(float angle) {
    angle_ = angle;
    if (wheel) wheel->transform().setAngles({0, 0, angle});
}

void BrakingWheel::shuffle() {
    turning_ = false;
    set(step_ * static_cast<float>(ZQCommon::getRnd(static_cast<std::int32_t>(360 / step_ + 0.5f))));
}

void BrakingWheel::spin(int sector, float from, bool free) {
    rest_ = step_ * static_cast<float>(sector);
    start_ = rest_ + from;
    way_ = 360;
    braking_ = 0;
    free_ = free;
    turning_ = true;
}

// The way is stretched to an angle that matches the sector: at rest 72 and angle 100, -28 becomes
// 332.
void BrakingWheel::brake() {
    free_ = false;
    start_ = angle_;
    way_ = std::fmod(rest_ - angle_, 360.f);
    while (way_ < 180) way_ += 360;
}

bool BrakingWheel::turn(float seconds) {
    if (!turning_) return false;
    const float time = seconds * 1000;
    if (free_ || angle_ < start_) {
        set(angle_ + time * speed);
    } else if (angle_ < start_ + way_ - last) {
        braking_ += time;
        // Speed falls evenly with time, so that it would reach 0 just at the end of `way_`: 360
        // degrees take 2 * 360 / 0.31, about 2323 ms. A tenth of the speed keeps it moving if it
        // gets there early.
        const float now = speed - braking_ * speed * speed / (2 * way_);
        set(angle_ + time * (now > 0 ? now : speed / 10));
    } else {
        set(rest_);
        turning_ = false;
        return true;
    }
    return false;
}

int sectorOf(std::span<const std::int32_t> sectors, std::int32_t prize) {
    const auto found = std::find(sectors.begin(), sectors.end(), prize);
    return found == sectors.end() ? 0 : static_cast<int>(found - sectors.begin());
}

}  // namespace ZQ::Slot::Bonus
