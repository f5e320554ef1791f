#pragma once
#include "core/ZQObject.h"
#include "game/table/ZQVGameObject.h"

namespace ZQ::Game::Common {

class ZQVGame;

/// What the player can touch at a table: cards, pieces, the table itself. It hands its touches to the table that owns
/// it and finds out which were taps.
class ZQVActiveObject : public ZQVGameObject {
public:
    using ZQVGameObject::touchesBegan;
    using ZQVGameObject::touchesCancelled;
    using ZQVGameObject::touchesEnded;
    using ZQVGameObject::touchesMoved;
    void touchesBegan(Point point) override;
    void touchesMoved(Point point) override;
    void touchesEnded(Point point) override;
    void touchesCancelled(Point point) override;
    /// Within the view's own size, counted from its middle.
    bool hitTest(engine::Vec3 point) const override;
    /// The same for a point in pixels.
    bool hitTestAux(engine::Vec3 point) const override;

    virtual void restore() {}
    virtual void onTouch() {}
    virtual void swipeUp() {}
    virtual void swipeDown() {}
    virtual void swipeRight() {}
    virtual void swipeLeft() {}
    virtual void click() {}

    engine::WeakRef<ZQVGame> m_owner;
    std::int32_t m_index = 0;
    /// It can be touched.
    bool m_active = false;
    std::int64_t m_now = 0;
    Point m_lastTouch{0};
};

/// Tells swipes from other movements of a finger, one for each touch, and calls the target's operation for it.
class ZQVSvipeGestureRecognizer : public ZQObject {
public:
    using Point = engine::Vec2;
    enum Swipe { None, Down, Up, Left, Right };

    void touchesBegan(Point point);
    void touchesMoved(Point point);
    void touchesEnded(Point point);
    Swipe isSwipe(Point point) const;

    engine::WeakRef<ZQVActiveObject> m_target;
    /// Any direction counts; otherwise only up and down, or only left and right.
    bool m_isRound = false, m_isVertical = false;
    bool m_localSwipeActive = false;
    /// The next movement may begin a new gesture.
    bool m_newSwipe = false;
    Point startTouchPosition1{0};
    std::int64_t startTouchTime = 0;
    static constexpr int SWIPE_DRAG_HORIZ_MIN = 60, SWIPE_DRAG_VERT_MAX = 120;

private:
    Swipe fire(Point point);
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQVActiveObject;
using ZQ::Game::Common::ZQVSvipeGestureRecognizer;
