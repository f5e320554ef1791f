#pragma once
#include <memory>

#include "engine/Text.h"
#include "games/roulette/Spins.h"
#include "ui/ZQVObject.h"

namespace ZQ::Game::Roulette {
class ZQMRoulette;
}

namespace ZQ::Game::Roulette::Content {

class WinSequence;

/// The wheel. The server draws the number; this shows a spin that ends on it: one of the tracks, with the whole wheel
/// turned by as many pockets as lie between the track's number and the drawn one.
class Wheel : public ZQVObject {
public:
    enum class StateSpin { None, Standby, SpinStart, BetStop, Base, Stopping };

    void onStart() override;
    void spinStart();
    void betStop(std::int32_t number);
    /// Called when the player comes back. The wheel stood still meanwhile, but the round went on. As soon as the player
    /// can bet again, the old spin ends, so that they needn't wait for its number.
    void catchUp();
    bool isBaseOrStopping() const { return m_state == StateSpin::Base || m_state == StateSpin::Stopping; }
    bool rests() const { return m_state == StateSpin::None || m_state == StateSpin::Standby; }
    /// How far a track's wheel has to be turned so that it ends on a number.
    static float plusAngle(int track, std::int32_t number);
    /// The number of the pocket in which the ball lies while the wheel is at that angle.
    static std::int32_t numberAt(engine::Vec3 ball, float yaw);
    std::int32_t numberAtBall() const { return numberAt(at_, yaw_); }

    StateSpin m_state = StateSpin::None;
    engine::WeakRef<engine::Object> m_ball, m_rotor;
    std::int32_t m_number = 0;
    int m_spinIndex = 0;
    float m_plusAngle = 0;
    /// The wheel's speed until the ball runs, in degrees per second of the table's time.
    float m_speedStart = 0;
    /// The track of this spin, with a step added between every two.
    std::vector<engine::Vec3> m_ballPositions;
    std::vector<float> m_wheelAngles;
    std::size_t m_countSpinning = 0;
    /// The track that the next spin takes. All tables share this counter.
    static inline int nextTrack = 8;

    // Recording (Wheel.recording.cpp). Another wheel needs tracks of its own. With isFatal off, a ball runs by itself
    // once the bets have ended, and nobody chooses where it stops. Its track is then in the log, for code that replaces
    // Spins::make().
    static inline bool isFatal = true;
    /// The wheel's speeds, in degrees a second. `m_damping` is what it loses each second once the ball lies still.
    float m_speed = 44.5f, m_speedCurrent = 0, m_damping = 3;

protected:
    void engineUpdate() override;
    /// The higher the wheel's area is, the steeper the view from above.
    void engineResized() override;

private:
    struct Recording;
    void record();
    void recordStep();
    void recorded();
    void arraysFill();
    void idleSpeed();
    void step();
    void replay();
    void putBall(engine::Vec3 position);
    void turn(float yaw);
    WinSequence* results() const;
    void showSpin();
    void showResult();
    void showWinEnd();
    void finish();
    void onChangeState(ZQEvent& e);

    engine::WeakRef<ZQMRoulette> model_;
    float yaw_ = 0, time_ = 0;
    bool late_ = false;  // whether the player missed a part of this round
    engine::Vec3 at_{0};
    std::shared_ptr<Recording> recording_;
};

/// The number that fell, and those before it in three columns: red, black, zero.
class WinSequence : public ZQVObject {
public:
    void onStart() override;
    /// `seen`: whether the player has seen the ball fall. Only then the number appears with an animation.
    void showResult(bool seen);
    void fillHistory();
    void fillResult(std::int32_t result, bool isWin, bool seen = true);
    void clearResult();
    static bool checkRed(std::int32_t num);

    bool m_isFillHistory = false;

private:
    void onChangeState(ZQEvent& e);

    engine::WeakRef<ZQMRoulette> model_;
};

}  // namespace ZQ::Game::Roulette::Content
