#pragma once
#include <array>
#include <vector>

#include "engine/Geometry.h"

namespace ZQ::Game::Roulette::Content {

/// The angle in the range from 0 to 360.
float turned(float angle);

/// Eighteen tracks: the positions of the ball and the angles of the wheel, 25 times a second. Each ends on a known
/// number, and the wheel is turned so that this becomes the number that was drawn. A wheel of another shape needs other
/// tracks: with Wheel::isFatal off they are recorded in the log, and code that reads them there replaces make().
///
/// Seen from above: x to the right, z to the far side, y up; the wheel turns clockwise about (0.06, -6.58).
struct Spins {
    static constexpr int count = 18, pockets = 37;
    static constexpr engine::Vec2 axis{0.06f, -6.58f};
    /// Where the zero's pocket lies while the wheel's angle is 0, clockwise from the far side.
    static constexpr float zeroAngle = 161.5f;
    static constexpr float pocketAngle = 360.f / pockets;
    static constexpr float rimRadius = 4.98f, pocketRadius = 2.52f;

    struct Track {
        std::vector<engine::Vec3> ball;
        std::vector<float> wheel;
    };
    /// Made once, when first asked for.
    static const Track& track(int index);
    static int indexOf(int number, const std::array<int, pockets>& order);

    /// The numbers clockwise around the wheel.
    static constexpr std::array<int, pockets> places{0,  32, 15, 19, 4,  21, 2,  25, 17, 34, 6, 27, 13,
                                                     36, 11, 30, 8,  23, 10, 5,  24, 16, 33, 1, 20, 14,
                                                     31, 9,  22, 18, 29, 7,  28, 12, 35, 3,  26};
    /// The numbers counter-clockwise around the wheel.
    static const std::array<int, pockets> placesReverse;
    /// The number on which each track ends.
    static constexpr std::array<int, count> numbers{20, 26, 17, 14, 23, 13, 33, 19, 23,
                                                    12, 5,  19, 35, 17, 31, 9,  5,  31};

private:
    static Track make(int index);
};

}  // namespace ZQ::Game::Roulette::Content
