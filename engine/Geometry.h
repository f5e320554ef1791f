#pragma once
#include <algorithm>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

/// A rectangle by its lower left corner and size; its left and lower edges belong to it, the others don't.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    float right() const { return x + width; }
    float top() const { return y + height; }
    Vec2 center() const { return {x + width / 2, y + height / 2}; }
    bool contains(Vec2 p) const { return p.x >= x && p.x < right() && p.y >= y && p.y < top(); }
    bool overlaps(const Rect& o) const { return x < o.right() && o.x < right() && y < o.top() && o.y < top(); }
    Rect cut(const Rect& o) const {
        const float left = std::max(x, o.x), bottom = std::max(y, o.y);
        return {left, bottom, std::max(0.f, std::min(right(), o.right()) - left),
                std::max(0.f, std::min(top(), o.top()) - bottom)};
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    friend Color operator*(const Color& p, const Color& q) { return {p.r * q.r, p.g * q.g, p.b * q.b, p.a * q.a}; }
    friend bool operator==(const Color&, const Color&) = default;
};

/// These convert between a rotation and angles in degrees about the x, y and z axes. The rotation turns about z first,
/// then x, then y. toAngles() returns 0 to 360.
Quat fromAngles(Vec3 degrees);
Vec3 toAngles(const Quat& rotation);

/// Returns `value` after one step of `delta` seconds towards `target`, and updates `velocity`. The approach is
/// critically damped and takes about `smoothTime` seconds.
float smoothDamp(float value, float target, float& velocity, float smoothTime, float delta);

}  // namespace engine
