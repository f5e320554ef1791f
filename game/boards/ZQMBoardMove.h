#pragma once
#include "game/boards/ZQMBoardCell.h"

namespace ZQ::Game::Common::Board {

/// A step that waits for its turn: a piece goes from one cell to another.
class ZQMBoardMove : public ZQMGameObject {
public:
    explicit ZQMBoardMove(ZQMShashkaPtr shashka = nullptr) : m_shashka(std::move(shashka)) {}
    virtual void execute();
    void onMoveEnd(ZQVObject& view);
    /// Its piece is there, or has no view any more that could arrive.
    bool isOver() const { return m_end || !view_ || m_shashka->m_view() != view_.get(); }

    ZQMBoardCellPtr m_cellFrom, m_cellTo;
    bool m_begin = false, m_end = false;
    /// None for the top one of its cell.
    ZQMShashkaPtr m_shashka;

private:
    engine::WeakRef<IZQVShashka> view_;
};

/// The top piece of a cell is captured. Its view stays until the game takes it away.
class ZQMShashkaDel : public ZQMBoardMove {
public:
    explicit ZQMShashkaDel(ZQMBoardCellPtr cell) : m_cell(std::move(cell)) {}
    void execute() override;

    ZQMBoardCellPtr m_cell;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQMBoardMove;
using ZQ::Game::Common::Board::ZQMShashkaDel;
