/*
 * Simulates a roulette ball in small fixed steps and detects when it rests in a chosen pocket.
 * Ball keeps its place as angle, distance from the axis and height, and position() turns that into
 * world coordinates. Each step finds the ground, applies the forces and moves the ball; once it is
 * low inside the ring, runIn() ties it to the turning wheel. ResultDetector looks only at
 * positions and the wheel's angle.
 */
#include "games/roulette/Ball.h"

#include <algorithm>
#include <cmath>

#include "core/ZQCommon.h"
#include "games/roulette/Spins.h"

namespace ZQ::Game::Roulette::Content {

// The bowl from its rim inwards: a slope, and the wheel with its ring of pockets.
static constexpr float gravity = 9.81f, slope = 0.24f, ringRadius = 2.95f, hubRadius = 2.1f, ringHeight = 0.25f,
                       pocketHeight = 0.082f;

void Ball::startPositionAndRotationSet() {
    const engine::Vec2 from = engine::Vec2(m_startPosition.x, m_startPosition.z) - Spins::axis;
    // x comes first, so the angle is 0 on the far side and grows towards positive x, as position()
    // expects.
    angle_ = std::atan2(from.x, from.y);
    radius_ = glm::length(from);
    height_ = m_startPosition.y;
    speed_ = {0, 0, 0};
}

void Ball::Fire(float speed) {
    constexpr float mass = 1.7f;
    startPositionAndRotationSet();
    // The minus sends the ball against the direction in which angles grow. A push of 17 gives a
    // speed of about 10.
    speed_.x = -speed / mass * (0.95f + 0.1f * static_cast<float>(ZQCommon::getRndFraction()));
}

engine::Vec3 Ball::position() const {
    return {Spins::axis.x + radius_ * std::sin(angle_), height_, Spins::axis.y + radius_ * std::cos(angle_)};
}

void Ball::step(float yaw, float speed) {
    const bool inRing = radius_ < ringRadius;
    const float ground = inRing ? pocketHeight : ringHeight + (radius_ - ringRadius) * slope;
    const bool lies = height_ <= ground && speed_.z <= 0;
    if (lies) {
        height_ = ground;
        // A fall at 2 bounces up at 0.8; one at 0.5 or slower ends on the ground, so the bouncing
        // stops.
        speed_.z = speed_.z < -0.5f ? -0.4f * speed_.z : 0;
    } else {
        speed_.z -= gravity * stepLength;
    }
    // On the slope this outward pull competes with 9.81 * 0.24, about 2.35: at a radius of 4 the
    // ball rolls inwards once it is slower than about 3.1.
    float outwards = speed_.x * speed_.x / radius_;
    if (inRing && height_ < ringHeight)
        outwards = -60 * (radius_ - Spins::pocketRadius) - 8 * speed_.y;  // pockets are hollow
    else if (lies)
        outwards -= gravity * slope;
    if (lies && !inRing) speed_.x -= (0.05f * speed_.x + std::copysign(0.2f, speed_.x)) * stepLength;
    speed_.y += outwards * stepLength;
    height_ += speed_.z * stepLength;
    const float before = std::exchange(radius_, radius_ + speed_.y * stepLength);
    if (radius_ > Spins::rimRadius || radius_ < hubRadius) {
        // Clamped before the division below, so that the speed fits the radius the ball really
        // has.
        radius_ = std::clamp(radius_, hubRadius, Spins::rimRadius);
        speed_.y *= -0.3f;
    }
    speed_.x *= before / radius_;  // the smaller the circle, the faster the ball
    angle_ += speed_.x / radius_ * stepLength;
    if (radius_ < ringRadius && height_ < ringHeight) runIn(yaw, speed);
}

/// Moves the ball between two frets, which turn with the wheel.
void Ball::runIn(float yaw, float speed) {
    constexpr float room = Spins::pocketAngle / 2 - 2.5f;  // degrees to each side
    const float wheel = glm::radians(speed) * radius_;
    const float pocket = (glm::degrees(angle_) - yaw - Spins::zeroAngle) / Spins::pocketAngle;
    const float aside = (pocket - std::round(pocket)) * Spins::pocketAngle;
    // Speed relative to the wheel loses 3 % a step, until the ball simply turns with its pocket.
    float own = (speed_.x - wheel) * (1 - 1.5f * stepLength);
    // The sign test lets a ball that is already moving away from the fret go, instead of bouncing
    // it again.
    if (std::abs(aside) > room && aside * own > 0) {
        speed_.z += 0.5f * std::abs(own);
        own *= -0.5f;
        angle_ -= glm::radians(aside - std::copysign(room, aside));
    }
    speed_.x = wheel + own;
}

void ResultDetector::step(int pocket, engine::Vec3 ball, float yaw) {
    const engine::Vec2 from = engine::Vec2(ball.x, ball.z) - Spins::axis;
    const float at = Spins::zeroAngle + Spins::pocketAngle * static_cast<float>(pocket) + yaw;
    const float aside = turned(glm::degrees(std::atan2(from.x, from.y)) - at + 180) - 180;
    hitting = glm::length(from) < ringRadius && ball.y < ringHeight && std::abs(aside) < Spins::pocketAngle / 2;
    // One step outside the pocket starts the count again. At 0.02 seconds a step, 25 steps are 0.5
    // seconds and 91 are 1.82.
    hitTime = hitting ? hitTime + 1 : 0;
}

}  // namespace ZQ::Game::Roulette::Content
