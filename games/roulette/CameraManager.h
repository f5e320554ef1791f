#pragma once
#include "games/common/CameraRig.h"

namespace ZQ::Game::Roulette::Content {

/// The felt while one bets, the wheel while it turns.
class CameraManager : public CameraRig<CameraManager> {
public:
    /// Wheel and felt are on their way to another place.
    static bool isMoving() { return getInstance() && getInstance()->moving_; }

    engine::WeakRef<engine::Object> m_wheel, m_table;

protected:
    void onShow() override { moves_ = true; }

private:
    friend class CameraView;
    bool moves_ = false;  // at first all is where it belongs
    bool moving_ = false;
};

/// For whoever tries a table out.
class DebugManager : public SceneOnly<DebugManager> {
public:
    bool forceMobile = false;
};

/// A view of the table: puts wheel and felt where they belong in it, as large as they fit.
class CameraView : public engine::Component {
public:
    /// The wheel is what matters.
    bool spins = false;

protected:
    void engineEnabled() override;
    void engineUpdate() override;
    void engineResized() override;

private:
    void show();
    struct Rooms {
        engine::Rect wheel, felt;
        /// Of the felt while one bets; otherwise it is the same one, only smaller.
        engine::Vec2 size{0};
        float wheelHeight = 0;  // for each unit of its width
    };
    Rooms rooms() const;
    struct Pose {
        engine::Vec3 position{0};
        float scale = 1;
    };
    static Pose poseOf(const engine::Object& object);
    static Pose goal(const engine::Object& object, const engine::Rect& room);
    static void move(engine::Object& object, const Pose& from, const Pose& to, float part);

    engine::WeakRef<CameraManager> manager_;
    Pose wheelFrom_, tableFrom_;
    engine::Vec2 size_{0};
    float passed_ = 0;
};

}  // namespace ZQ::Game::Roulette::Content
