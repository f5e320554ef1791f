/*
 * Turns touches on a pile into lifting, sliding along, dragging and playing its pieces. The
 * table's touches come in first and are passed on to the piece under the finger, and the
 * pieceTouch functions then change the state. PieceTouch goes from Idle through Held to Lifted
 * within one touch, while PieceTaps keeps a selection between touches and plays or drops it at a
 * later tap. The game may take a piece away in its callbacks, so the code tests m_current again
 * after them.
 */
#include "game/table/PieceTouch.h"

#include "app/ZQApplication.h"
#include "ui/ZQVTweens.h"

namespace ZQ::Game::Common {

namespace {
constexpr engine::Vec2 held(1.46f, 1.47f);  // times the piece's size
constexpr float quickly = 0.35f, gently = 0.5f;

void scale(PieceView& piece, engine::Vec2 size, float duration) {
    // The qualified call goes straight to ZQVObject's version, past any override in PieceView.
    piece.ZQVObject::scaleTo(size.x, size.y, duration, 0, ZQVTweenMethod::EaseInOut);
}
}  // namespace

PieceTouch::PieceTouch(PileView& pile, Shape shape, bool dragging) : pile_(pile), shape_(shape), dragging_(dragging) {
    recognizer_.m_isRound = true;
    recognizer_.m_target = &pile;
}

// Null for objects of other piles and for views that carry no piece at present, so callers can
// pass in whatever hitTest() found.
PieceView* PieceTouch::own(const ZQVGameObject* object) const {
    for (PieceView* piece : pile_.pieces())
        if (piece && piece == object && piece->piece()) return piece;
    return nullptr;
}

void PieceTouch::grow(PieceView& piece) const {
    scale(piece, held, quickly);
}

void PieceTouch::shrink(PieceView& piece) const {
    // The scale is relative to the view's own size: a view 60 wide in a pile with pieces 90 wide
    // gets 1.5.
    scale(piece, pile_.pieceSize() / glm::max(piece.transform().size(), Point(1)), gently);
}

// Bringing each piece to the front in turn makes the drawing order equal the pile's order, with
// the last piece on top.
void PieceTouch::arrange() const {
    for (PieceView* piece : pile_.pieces())
        if (piece) piece->bringToFront();
}

// Positions such as home_ and pressed_ are in the pile's coordinates, so a touch must pass through
// here before it is compared with them.
PieceTouch::Point PieceTouch::local(Point touch) const {
    return Point(pile_.transform().localPoint({touch * ZQApplication::app()->scale(), 0}));
}

std::vector<PieceView*> PieceTouch::lane() const {
    PileView::Pieces pieces = pile_.pieces();
    // With 10 pieces and 6 in a lane, a current piece at index 2 gives the lane 0 to 5, and one at
    // index 7 gives 6 to 9. The minimum keeps the split inside a pile that is shorter than one
    // lane.
    const auto first = std::min(pieces.size(), m_inLane);
    const auto behind = pieces.begin() + static_cast<std::ptrdiff_t>(first);
    if (std::find(pieces.begin(), behind, m_current.get()) != behind)
        pieces.erase(behind, pieces.end());
    else
        pieces.erase(pieces.begin(), behind);
    return pieces;
}

/// The next piece of the lane in the finger's direction. Null if the finger isn't near it.
PieceView* PieceTouch::neighbour(Point touch) const {
    if (shape_ == Field) return nullptr;
    const auto pieces = lane();
    const auto current = std::find(pieces.begin(), pieces.end(), m_current.get()) - pieces.begin();
    const float at = along(local(touch));
    // The side of the current piece's position on which the finger lies decides the direction.
    // Beyond either end of the lane there is no neighbour.
    const auto next = current + (at < along(Point(m_current->transform().position())) ? -1 : 1);
    if (next < 0 || next >= std::ssize(pieces)) return nullptr;
    PieceView* piece = pieces[static_cast<std::size_t>(next)];
    const bool near =
        piece && std::abs(along(Point(piece->transform().position())) - at) < 2 * along(piece->transform().size());
    return near ? piece : nullptr;
}

void PieceTouch::tableTouchBegan(Point touch) {
    recognizer_.touchesBegan(touch);
    // While a piece is held, a further touch reaches only the recognizer and can't replace the
    // piece.
    if (m_current || !game().isTouchesAvailable()) return;
    if (PieceView* piece = own(game().hitTest(touch))) piece->touchesBegan(touch);
}

void PieceTouch::pieceTouchBegan(ZQVActiveObject& obj, Point touch) {
    PieceView* piece = own(&obj);
    if (!piece) return;
    m_current = piece;
    state_ = Held;
    m_willSwipe = game().setAvailablePlaces(piece->piece()->m_id());
    if (!m_willSwipe) recognizer_.touchesEnded(touch);  // this touch can't become a swipe
    m_correct = false;
    m_currentIsSelected = true;
    pressed_ = local(touch);
    // pieceTouchMoved() presses a lifted piece anew with again_ set. The piece is then away from
    // its place and already enlarged, so home_ must keep the position from the first press.
    if (again_) return;
    grow(*piece);
    home_ = Point(piece->transform().position());
}

void PieceTouch::tableTouchMoved(Point touch) {
    recognizer_.touchesMoved(touch);
    if (!m_current) return;
    // Looked up before the piece gets the move, because that may release it and clear m_current,
    // which neighbour() needs. If it was released, the neighbour is pressed and the finger slides
    // on along the lane.
    const engine::WeakRef<PieceView> next = neighbour(touch);
    m_current->touchesMoved(touch);
    if (!m_current && next) next->touchesBegan(touch);
}

bool PieceTouch::isLifted(Point way) const {
    const Point size = m_current->transform().size();
    // On a field any direction counts, from a quarter of the height on: squares are compared, so a
    // height of 80 needs more than 20. Elsewhere only the way across the lane counts, a quarter of
    // the size in a row and half of it otherwise.
    if (shape_ == Field) return glm::dot(way, way) > size.y * size.y / 16;
    return across(way) > across(size) / (shape_ == Row ? 4 : 2);
}

/// Whether the finger has gone back behind the point where it pressed the piece.
bool PieceTouch::isBack(Point way) const {
    return across(way) < 0 && std::abs(along(way)) < m_current->transform().width() / 2;
}

/// Whether the finger has left the piece for the next one. At the ends there is no next one.
bool PieceTouch::slidesOff(Point at) const {
    if (shape_ == Field) return false;
    const auto pieces = lane();
    const float half = along(m_current->transform().size()) / 2;
    const float room = along(pile_.m_view->transform().size()) - half;
    const auto first = std::min(pile_.pieces().size(), m_inLane);  // a shorter second lane has the same steps
    // The finger may move by one step between pieces, but at most by half a piece. In a view 630
    // long with pieces of 60, room is 600: 31 pieces give a step of 20, while 13 give 50, which is
    // cut to 30.
    const float free = first < 2 ? 0 : std::min(half, room / static_cast<float>(first - 1));
    if (std::abs(along(at) - along(pressed_)) <= std::floor(free)) return false;
    const float edge = along(Point(m_current->transform().position())) + half;
    // Past the far edge of the last piece, or before that of the first, the finger stays with the
    // piece.
    if (m_current.get() == pieces.back() && edge < along(at)) return false;
    return m_current.get() != pieces.front() || along(at) >= edge;
}

void PieceTouch::pieceTouchMoved(ZQVActiveObject& obj, Point touch) {
    if (!m_currentIsSelected || state_ == Idle || !m_current) return;
    const Point at = local(touch), way = at - pressed_;
    if (state_ == Held) {
        if (isLifted(way)) {
            state_ = Lifted;
            if (drags())
                drag(touch);
            else
                recognizer_.m_newSwipe = true;
        } else if (slidesOff(at)) {
            // Releases the piece, so that tableTouchMoved() finds m_current cleared and presses
            // the neighbour.
            m_current->touchesEnded(touch);
        }
    } else if (isBack(way)) {
        // The release and the new press bring the state back to Held at the present point, so the
        // piece can slide off or be lifted again. again_ keeps it from flying home in between.
        again_ = true;
        obj.touchesEnded(touch);
        obj.touchesBegan(touch);
        again_ = false;
    } else if (drags()) {
        drag(touch);
    }
}

PieceView* PieceTouch::placeAt(Point touch) const {
    const Point at = touch * ZQApplication::app()->scale();
    for (PieceView* place : pile_.places())
        if (place && isOver(*place, at)) return place;
    return nullptr;
}

bool PieceTouch::isOver(const PieceView& place, Point at) const {
    return place.transform().bounds().contains(at);
}

void PieceTouch::drag(Point touch) {
    PieceView& piece = *m_current;
    if (const PieceView* place = placeAt(touch)) {
        m_correctPlace = place->m_index;
        // The piece starts towards the middle of the place only when it comes from outside, so the
        // tween isn't begun again at every move.
        if (std::exchange(m_correct, true)) return;
        const engine::Vec3 middle = pile_.transform().localPoint({place->transform().bounds().center(), 0});
        piece.rotateTo(place->transform().angles().z, quickly, 0, ZQVTweenMethod::EaseInOut);
        scale(piece, pile_.pieceSize() / glm::max(piece.transform().size(), Point(1)), quickly);
        piece.moveTo(middle.x, middle.y, quickly, 0, ZQVTweenMethod::EaseInOut);
        return;
    }
    // Undoes the turn and the size once, when the finger leaves the places.
    if (std::exchange(m_correct, false)) {
        piece.rotateTo(0, quickly, 0, ZQVTweenMethod::EaseInOut);
        scale(piece, held, 0);
    }
    // Keeps the distance between finger and piece: with home_ at 100, a press at 110 and the
    // finger at 150, the piece goes to 140.
    const Point follows = home_ + local(touch) - pressed_;
    piece.moveTo(follows.x, follows.y);
}

void PieceTouch::tableTouchEnded(Point touch) {
    recognizer_.touchesEnded(touch);
    if (m_current) m_current->touchesEnded(touch);
}

void PieceTouch::pieceTouchEnded(ZQVActiveObject&, Point) {
    pile_.clearPlaces();
    if (!m_currentIsSelected || !m_current) return pieceTouchCancelled();
    PieceView& piece = *m_current;
    const bool dropped = m_correct && dragging_;
    if (!again_ && !m_correct) {
        shrink(piece);
        piece.moveTo(home_.x, home_.y, gently, 0, ZQVTweenMethod::EaseInOut);
    }
    // A dropped piece is left to the game's onDrag(), so the pile's order is restored only for one
    // that stays.
    if (!dropped) arrange();
    game().restoreField();
    if (dropped) game().onDrag(&piece, m_correctPlace, nullptr);
    m_currentIsSelected = false;
    m_current = nullptr;
    state_ = Idle;
}

void PieceTouch::pieceTouchCancelled() {
    pile_.clearPlaces();
    if (m_current && !again_ && !m_correct) shrink(*m_current);
    state_ = Idle;
    m_currentIsSelected = false;
    m_current = nullptr;
}

/// Lets the game react to the piece. If the game plays it, it belongs to another pile afterwards.
void PieceTouch::react(const std::function<void(PieceView&)>& play) {
    if (!m_current || !m_current->piece()) return;
    // The pile is the only sign of whether the game has played the piece. If it is the same
    // afterwards, restore() is called on the piece.
    const auto before = m_current->pile();
    play(*m_current);
    // Tested again, since the game's callback may have removed the view or its piece.
    if (!m_current || !m_current->piece()) return;
    if (m_current->pile() == before) return m_current->restore();
    // Forgotten at once, so that the end of this touch doesn't shrink or move a piece that lies in
    // another pile now.
    state_ = Idle;
    m_currentIsSelected = false;
    m_current = nullptr;
}

void PieceTouch::swipe(int direction) {
    react([&](PieceView& piece) { game().onSwipe(&piece, direction); });
}

void PieceTouch::click() {
    react([&](PieceView& piece) { game().onClick(&piece); });
}

void PieceTaps::tableTouchBegan(Point touch) {
    if (m_current || !game().isTouchesAvailable()) return;
    ZQVGameObject* object = game().hitTest(touch);
    if (PieceView* piece = own(object)) return piece->touchesBegan(touch);
    for (const PieceView* place : pile_.places())
        if (place && place == object) {
            // Only remembers the place. The drop follows in tableTouchEnded(), whose deselect()
            // hands the selected piece to the game.
            m_correct = true;
            m_correctPlace = place->m_index;
        }
}

void PieceTaps::pieceTouchBegan(ZQVActiveObject& obj, Point) {
    if (PieceView* piece = own(&obj)) m_current = piece;
}

void PieceTaps::tableTouchEnded(Point touch) {
    // The object under the finger at release counts. Anything but a piece of this pile ends the
    // selection, with a drop if a place was touched before.
    if (PieceView* piece = own(game().hitTest(touch)))
        piece->touchesEnded(touch);
    else if (m_selected)
        deselect();
    m_current = nullptr;
}

void PieceTaps::pieceTouchEnded(ZQVActiveObject& obj, Point) {
    // A release over another piece than the one pressed selects nothing.
    if (!m_current || m_current.get() != &obj) return;
    // A first tap selects the piece and lets go of the one before. A second tap on it plays it if
    // the game allowed that at the selection; if not, it stays selected.
    if (m_selected.get() != m_current.get()) {
        if (m_selected) deselect();
        select(*m_current);
    } else if (m_willSwipe) {
        (this->*plays_)();
        deselect();
    }
    m_current = nullptr;
}

void PieceTaps::mark(PieceView& piece, bool chosen) const {
    // A piece that has left the pile in the meantime isn't shrunk, as this pile's size no longer
    // applies to it.
    if (chosen)
        grow(piece);
    else if (own(&piece))
        shrink(piece);
}

void PieceTaps::select(PieceView& piece) {
    m_selected = &piece;
    m_willSwipe = game().setAvailablePlaces(piece.piece()->m_id());
    // Forgets a place touched earlier, which would otherwise count as the target for this piece.
    m_correct = false;
    m_currentIsSelected = true;
    mark(piece, true);
}

void PieceTaps::deselect() {
    // Both members are cleared before onDrag(), so code that the game runs from there finds no
    // selection and no target left to use twice.
    const engine::WeakRef<PieceView> piece = std::exchange(m_selected, nullptr);
    pile_.clearPlaces();
    const bool dropped = std::exchange(m_correct, false);
    if (piece) mark(*piece, false);
    if (piece && dropped)
        game().onDrag(piece, m_correctPlace, nullptr);
    else
        arrange();
    game().restoreField();
    m_currentIsSelected = false;
}

}  // namespace ZQ::Game::Common
