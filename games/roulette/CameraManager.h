#pragma once
#include "games/common/CameraRig.h"

namespace ZQ::Game::Roulette::Content {

/// Shows the felt while the player bets, and the wheel while it turns.
class CameraManager : public CameraRig<CameraManager> {
public:
    /// Whether wheel and felt are moving to their places in another view.
    static bool isMoving() { return getInstance() && getInstance()->moving_; }

    engine::WeakRef<engine::Object> m_wheel, m_table;

protected:
    void onShow() override { moves_ = true; }

private:
    friend class CameraView;
    bool moves_ = false;  // whether a view begins with an animation; the first one doesn't
    bool moving_ = false;
};

/// For developers who try a table out.
class DebugManager : public SceneOnly<DebugManager> {
public:
    bool forceMobile = false;
};

/// A view of the table: moves wheel and felt to their places in it, as large as they fit.
class CameraView : public engine::Component {
public:
    /// Whether the wheel matters most in this view.
    bool spins = false;

protected:
    void engineEnabled() override;
    void engineUpdate() override;
    void engineResized() override;

private:
    void show();
    struct Rooms {
        engine::Rect wheel, felt;
        /// The felt's size while the player bets. In the other view the same felt is only scaled.
        engine::Vec2 size{0};
        float wheelHeight = 0;  // relative to its width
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
