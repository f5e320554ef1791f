#pragma once
#include "game/table/PieceView.h"
#include "game/table/ZQVGame.h"

namespace ZQ::Game::Common {

/// Lets the player play the pieces of a pile by touch. A press makes a piece larger, and a flick is passed to the game
/// as a swipe. If the game offers places instead, a piece that may be dragged follows the finger and can be dropped on
/// one of them. Along a hand the press slides from piece to piece.
class PieceTouch {
public:
    using Point = engine::Vec2;
    /// How the pieces lie. In a field a press doesn't slide to neighbours.
    enum Shape { Row, Column, Field };

    PieceTouch(PileView& pile, Shape shape, bool dragging);
    virtual ~PieceTouch() = default;

    // Touches of the table, in its points.
    virtual void tableTouchBegan(Point touch);
    virtual void tableTouchMoved(Point touch);
    virtual void tableTouchEnded(Point touch);
    // Touches that a piece passes on.
    virtual void pieceTouchBegan(ZQVActiveObject& obj, Point touch);
    virtual void pieceTouchMoved(ZQVActiveObject& obj, Point touch);
    virtual void pieceTouchEnded(ZQVActiveObject& obj, Point touch);
    virtual void pieceTouchCancelled();

    void swipe(int direction);
    void click();
    /// Called when the pieces have been laid out anew.
    void forget() { m_current = nullptr; }

    /// The number of pieces in the first lane; all others form the next one.
    std::size_t m_inLane = 18;
    engine::WeakRef<PieceView> m_current;

protected:
    /// Returns `object` if it is a piece of this pile. Null for anything else, also for a free place.
    PieceView* own(const ZQVGameObject* object) const;
    ZQVGame& game() const { return *pile_.m_owner; }
    void grow(PieceView& piece) const;
    void shrink(PieceView& piece) const;
    /// Draws the pieces in their order, each over the one before.
    void arrange() const;
    /// Whether a piece held at `at`, in pixels, would drop on the place.
    virtual bool isOver(const PieceView& place, Point at) const;

    PileView& pile_;
    bool m_currentIsSelected = false, m_willSwipe = false;
    /// Whether the piece is over a place.
    bool m_correct = false;
    /// The number of the place that the piece is over.
    std::int32_t m_correctPlace = 0;

private:
    enum State { Idle, Held, Lifted };
    Point local(Point touch) const;
    float along(Point point) const { return shape_ == Column ? point.y : point.x; }
    float across(Point point) const { return shape_ == Column ? point.x : point.y; }
    PileView::Pieces lane() const;
    PieceView* neighbour(Point touch) const;
    bool slidesOff(Point at) const;
    bool isLifted(Point way) const;
    bool isBack(Point way) const;
    bool drags() const { return dragging_ && !m_willSwipe; }
    PieceView* placeAt(Point touch) const;
    void drag(Point touch);
    void react(const std::function<void(PieceView&)>& play);

    const Shape shape_;
    const bool dragging_;
    State state_ = Idle;
    /// Set while the code itself ends a touch and begins it again at the finger's position.
    bool again_ = false;
    /// `home_`: where the piece was at the press. `pressed_`: where the finger was. Both are in the pile's coordinates.
    Point home_{0}, pressed_{0};
    ZQVSvipeGestureRecognizer recognizer_;
};

/// Plays the pieces by taps: the first one chooses a piece, a second one on it plays it, and one on a place puts it
/// there.
class PieceTaps : public PieceTouch {
public:
    PieceTaps(PileView& pile, Shape shape)
        : PieceTouch(pile, shape, false), plays_(shape == Field ? &PieceTaps::swipeUp : &PieceTouch::click) {}

    void tableTouchBegan(Point touch) override;
    void tableTouchMoved(Point) override {}
    void tableTouchEnded(Point touch) override;
    void pieceTouchBegan(ZQVActiveObject& obj, Point touch) override;
    void pieceTouchMoved(ZQVActiveObject&, Point) override {}
    void pieceTouchEnded(ZQVActiveObject& obj, Point touch) override;

protected:
    /// Shows whether the piece is chosen. It may lie in another pile by then.
    virtual void mark(PieceView& piece, bool chosen) const;

private:
    void swipeUp() { swipe(ZQVGame::ZQVSwipeUp); }
    void select(PieceView& piece);
    void deselect();

    void (PieceTaps::*const plays_)();
    engine::WeakRef<PieceView> m_selected;
};

/// A pile that is played by touch.
template <class Pile>
class TouchPile : public Pile {
public:
    using Point = engine::Vec2;

    void touchesBegan(Point point) override { touch_->tableTouchBegan(point); }
    void touchesMoved(Point point) override { touch_->tableTouchMoved(point); }
    void touchesEnded(Point point) override { touch_->tableTouchEnded(point); }
    void touchesCancelled(Point point) override { touch_->tableTouchEnded(point); }
    void touchesBegan(ZQVActiveObject& obj, Point point) override { touch_->pieceTouchBegan(obj, point); }
    void touchesMoved(ZQVActiveObject& obj, Point point) override { touch_->pieceTouchMoved(obj, point); }
    void touchesEnded(ZQVActiveObject& obj, Point point) override { touch_->pieceTouchEnded(obj, point); }
    void touchesCancelled(ZQVActiveObject&, Point) override { touch_->pieceTouchCancelled(); }
    void swipeUp() override { touch_->swipe(ZQVGame::ZQVSwipeUp); }
    void swipeDown() override { touch_->swipe(ZQVGame::ZQVSwipeDown); }
    void swipeLeft() override { touch_->swipe(ZQVGame::ZQVSwipeLeft); }
    void swipeRight() override { touch_->swipe(ZQVGame::ZQVSwipeRight); }
    void click() override { touch_->click(); }
    void destroy() override {
        if (this->m_owner) this->m_owner->activeDel(this);
        Pile::destroy();
    }

    /// Whether a piece can be dragged to a place.
    bool m_dragging = false;

protected:
    /// From now on the pile receives the table's touches.
    void listen(std::unique_ptr<PieceTouch> touch) {
        touch_ = std::move(touch);
        this->m_owner->activeAdd(this);
    }
    PieceTouch& touch() const { return *touch_; }

private:
    std::unique_ptr<PieceTouch> touch_;
};

}  // namespace ZQ::Game::Common
