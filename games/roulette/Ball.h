#pragma once
#include "engine/Geometry.h"

namespace ZQ::Game::Roulette::Content {

/// A ball that runs by itself, for recording new tracks: a push sends it around the bowl, the slope brings it in when
/// it is slow, and the frets between the pockets throw it about until one of them keeps it. Lengths and angles are
/// those of Spins, a step is one of the table's.
class Ball {
public:
    static constexpr float stepLength = 0.02f;

    explicit Ball(engine::Vec3 start) : m_startPosition(start) { startPositionAndRotationSet(); }
    void startPositionAndRotationSet();
    /// Pushes the ball. Its speed varies a little each time.
    void Fire(float speed);
    /// Moves the ball by one step. `yaw` is the wheel's angle, `speed` its speed in degrees a second.
    void step(float yaw, float speed);
    engine::Vec3 position() const;

private:
    void runIn(float yaw, float speed);

    engine::Vec3 m_startPosition;
    // Seen from the axis: clockwise from the far side in radians, outwards, and up.
    float angle_ = 0, radius_ = 0, height_ = 0;
    engine::Vec3 speed_{0};  // along the rim, outwards, up
};

/// Watches a pocket. When a ball has stayed in it for half a second the wheel may slow down; a little later the number
/// is sure.
class ResultDetector {
public:
    static constexpr int stays = 25, sure = 91;

    void step(int pocket, engine::Vec3 ball, float yaw);

    bool hitting = false;
    int hitTime = 0;  // in steps
};

}  // namespace ZQ::Game::Roulette::Content
