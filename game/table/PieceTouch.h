#pragma once
#include "game/table/PieceView.h"
#include "game/table/ZQVGame.h"

namespace ZQ::Game::Common {

/// How the player plays a piece of a pile: a press makes it larger, and a flick of it is told to the game as a swipe.
/// Where the game rather waits for a place, the piece follows the finger and is dropped on one of the places offered.
/// Along a hand the press slides from piece to piece.
class PieceTouch {
public:
    using Point = engine::Vec2;
    /// What the pieces lie in: a field has no neighbours.
    enum Shape { Row, Column, Field };

    PieceTouch(PileView& pile, Shape shape, bool dragging);
    virtual ~PieceTouch() = default;

    // The table's touches, in its points.
    virtual void tableTouchBegan(Point touch);
    virtual void tableTouchMoved(Point touch);
    virtual void tableTouchEnded(Point touch);
    // What the touched piece hands on.
    virtual void pieceTouchBegan(ZQVActiveObject& obj, Point touch);
    virtual void pieceTouchMoved(ZQVActiveObject& obj, Point touch);
    virtual void pieceTouchEnded(ZQVActiveObject& obj, Point touch);
    virtual void pieceTouchCancelled();

    void swipe(int direction);
    void click();
    /// The pieces were laid out anew.
    void forget() { m_current = nullptr; }

    /// Those behind lie in further lanes.
    std::size_t m_inLane = 18;
    engine::WeakRef<PieceView> m_current;

protected:
    /// A piece of this pile, and no place for one.
    PieceView* own(const ZQVGameObject* object) const;
    ZQVGame& game() const { return *pile_.m_owner; }
    void grow(PieceView& piece) const;
    void shrink(PieceView& piece) const;
    /// All in their order, one over the other.
    void arrange() const;
    /// Whether a piece that is held at a point, in pixels, falls to the place.
    virtual bool isOver(const PieceView& place, Point at) const;

    PileView& pile_;
    bool m_currentIsSelected = false, m_willSwipe = false;
    /// Over a place, and its number.
    bool m_correct = false;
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
    /// The piece is pressed anew where the finger is.
    bool again_ = false;
    /// Where piece and finger were, in the pile.
    Point home_{0}, pressed_{0};
    ZQVSvipeGestureRecognizer recognizer_;
};

/// The same by taps: the first chooses a piece, a second one on it plays it, and one on a place puts it there.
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
    /// Shows that it is chosen, or no longer; it may lie in another pile by then.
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

    /// A piece can be dragged to a place.
    bool m_dragging = false;

protected:
    /// From here on the table's touches come here.
    void listen(std::unique_ptr<PieceTouch> touch) {
        touch_ = std::move(touch);
        this->m_owner->activeAdd(this);
    }
    PieceTouch& touch() const { return *touch_; }

private:
    std::unique_ptr<PieceTouch> touch_;
};

}  // namespace ZQ::Game::Common
