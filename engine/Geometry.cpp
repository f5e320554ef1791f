/*
 * Converts between angles and quaternions, and eases a value towards a target. The two conversions
 * rely on the same order of turns, so a change to one must be matched in the other.
 */
#include "engine/Geometry.h"

#include <cmath>

namespace engine {

Quat fromAngles(Vec3 degrees) {
    const Vec3 half = glm::radians(degrees) * 0.5f;
    const Quat x(std::cos(half.x), std::sin(half.x), 0, 0);
    const Quat y(std::cos(half.y), 0, std::sin(half.y), 0);
    const Quat z(std::cos(half.z), 0, 0, std::sin(half.z));
    return y * x * z;
}

Vec3 toAngles(const Quat& rotation) {
    const glm::mat3 m = glm::mat3_cast(rotation);
    Vec3 angles;
    // Rounding can push the sine slightly beyond 1, for which asin would return NaN.
    const float sinX = std::clamp(-m[2][1], -1.f, 1.f);
    angles.x = std::asin(sinX);
    if (std::abs(sinX) < 0.99999f) {
        angles.y = std::atan2(m[2][0], m[2][2]);
        angles.z = std::atan2(m[0][1], m[1][1]);
    } else {  // looking straight up or down, turns about y and z are the same
        angles.y = std::atan2(-m[0][2], m[0][0]);
        angles.z = 0;
    }
    angles = glm::degrees(angles);
    // -30 becomes 330, but a tiny negative left by rounding becomes 0 rather than almost 360.
    for (int i = 0; i < 3; ++i)
        if (angles[i] < 0) angles[i] = angles[i] > -1e-4f ? 0 : angles[i] + 360;
    return angles;
}

// The caller keeps `velocity` from step to step. From 0 towards 10 at rest, with smoothTime 1 and
// delta 0.1, fade is about 0.819, the result 0.17 and the velocity 3.28.
float smoothDamp(float value, float target, float& velocity, float smoothTime, float delta) {
    smoothTime = std::max(0.0001f, smoothTime);
    const float omega = 2 / smoothTime;
    const float x = omega * delta;
    // Approximates exp(-x) and stays between 0 and 1 for long steps too.
    const float fade = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float change = value - target;
    const float step = (velocity + omega * change) * delta;
    velocity = (velocity - omega * step) * fade;
    float result = target + (change + step) * fade;
    if ((target > value) == (result > target)) {  // never past the target
        result = target;
        velocity = 0;
    }
    return result;
}

}  // namespace engine
