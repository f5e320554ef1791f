#pragma once
#include "core/ZQObject.h"
#include "game/table/ZQVGameObject.h"

namespace ZQ::Game::Common {

class ZQVGame;

/// Base of everything that the player can touch at a table: cards, pieces, the table itself. It passes its touches to
/// the table that owns it, and calls onTouch() for taps.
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
    /// Whether the point, in the table's points, lies within the view.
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
    /// Whether it can be touched.
    bool m_active = false;
    std::int64_t m_now = 0;
    Point m_lastTouch{0};
};

/// Recognises swipes, one for each touch, and calls the target's operation for their direction.
class ZQVSvipeGestureRecognizer : public ZQObject {
public:
    using Point = engine::Vec2;
    enum Swipe { None, Down, Up, Left, Right };

    void touchesBegan(Point point);
    void touchesMoved(Point point);
    void touchesEnded(Point point);
    Swipe isSwipe(Point point) const;

    engine::WeakRef<ZQVActiveObject> m_target;
    /// `m_isRound`: swipes in all four directions count. Otherwise only up and down do with `m_isVertical`, else only
    /// left and right.
    bool m_isRound = false, m_isVertical = false;
    bool m_localSwipeActive = false;
    /// Whether the next movement may begin a new gesture.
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
