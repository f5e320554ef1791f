#pragma once
#include "engine/Component.h"

namespace ZQ::Game::Roulette::Content {

/// What the player looks at: the felt while he bets, the wheel while it turns. Each rig has a view for either.
class CameraManager : public engine::Component {
public:
    static CameraManager* getInstance() { return current_; }
    static void Spin() { show(1); }
    static void Bet() { show(0); }
    /// Wheel and felt are on their way to another place.
    static bool isMoving() { return current_ && current_->moving_; }

    engine::Ref<engine::Object> desktopCameras, mobileCameras, cameras, m_wheel, m_table;

protected:
    void engineStart() override;

private:
    friend class CameraView;
    static void show(std::size_t view);
    static inline engine::Ref<CameraManager> current_;
    bool moves_ = false;  // at first all is where it belongs
    bool moving_ = false;
};

/// A view of the table: puts wheel and felt where they belong in it, as large as they fit.
class CameraView : public engine::Component {
public:
    /// The wheel is what matters.
    bool spins = false;

protected:
    void engineEnabled() override;
    void engineUpdate() override;
    void engineResized() override { show(); }

private:
    void show();
    struct Rooms {
        engine::Rect wheel, felt;
        /// Of the felt while one bets; otherwise it is the same one, only smaller.
        engine::Vec2 size{0};
    };
    Rooms rooms() const;
    struct Pose {
        engine::Vec3 position{0};
        float scale = 1;
    };
    static Pose poseOf(const engine::Object& object);
    static Pose goal(const engine::Object& object, const engine::Rect& room);
    static void move(engine::Object& object, const Pose& from, const Pose& to, float part);

    engine::Ref<CameraManager> manager_;
    Pose wheelFrom_, tableFrom_;
    float passed_ = 0;
};

}  // namespace ZQ::Game::Roulette::Content
