/*
 * Holds the state of a draughts piece and keeps its links to cell, board and view in step. The
 * setters return early if nothing changes and otherwise end in update(), which passes the change
 * to the view if there is one. A change of cell also changes the piece's number and, on a new
 * cell, its board.
 */
#include "game/boards/ZQMShashka.h"

#include "game/boards/ZQMBoard.h"

namespace ZQ::Game::Common::Board {

ZQMShashka::ZQMShashka(std::int32_t, std::int32_t color) : ZQMActiveObject(0) {
    m_color(color);
}

void ZQMShashka::destroy() {
    const auto self = shared_from_this();  // the view and the cell may hold the last references
    ZQMActiveObject::destroy();
}

void ZQMShashka::onDestroy() {
    m_view(nullptr);
    m_cell(nullptr);
}

void ZQMShashka::update() {
    if (view_) view_->update();
}

void ZQMShashka::clean() {
    update();
}

void ZQMShashka::m_view(IZQVShashka* view) {
    if (view == view_.get()) return;
    const auto self = shared_from_this();
    changeView(view_, view, this);
    update();
}

void ZQMShashka::onSetCell(ZQMBoardCell* cell) {
    m_id(cell ? cell->m_id() : 0);
}

void ZQMShashka::m_cell(ZQMBoardCell* cell) {
    if (cell == cell_.get()) return;
    const auto self = shared_from_this();
    // cell_ is switched before either cell is told, so a nested m_cell() with the new cell returns
    // at once instead of recursing.
    const engine::WeakRef<ZQMBoardCell> before = std::exchange(cell_, cell);
    if (before) before->delShashka(self);
    onSetCell(cell);
    if (cell) {
        cell->addShashka(self);
        m_board(cell->m_board());
    }
    update();
}

void ZQMShashka::m_board(ZQMBoard* board) {
    if (board == board_.get()) return;
    board_ = board;
    update();
}

void ZQMShashka::m_color(std::int32_t color) {
    if (color == color_) return;
    color_ = color;
    // The values above Black are 4 and 8, the colours of the kings.
    if (color > Black) king_ = true;
    update();
}

void ZQMShashka::m_king(bool king) {
    if (king == king_ || isEmpty()) return;
    king_ = king;
    // A white piece goes from 1 to 4, a black one from 2 to 8.
    if (king && color_ == White) color_ = WhiteKing;
    if (king && color_ == Black) color_ = BlackKing;
    update();
}

void ZQMShashka::change(bool& flag, bool value) {
    if (std::exchange(flag, value) != value) update();
}

}  // namespace ZQ::Game::Common::Board
