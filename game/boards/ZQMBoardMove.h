#pragma once
#include "game/boards/ZQMBoardCell.h"

namespace ZQ::Game::Common::Board {

/// A step that waits for its turn: a piece goes from one cell to another.
class ZQMBoardMove : public ZQMGameObject {
public:
    explicit ZQMBoardMove(ZQMShashkaPtr shashka = nullptr) : m_shashka(std::move(shashka)) {}
    virtual void execute();
    void onMoveEnd(ZQVObject& view);
    /// Whether the piece has arrived, or has lost the view that was on its way.
    bool isOver() const { return m_end || !view_ || m_shashka->m_view() != view_.get(); }

    ZQMBoardCellPtr m_cellFrom, m_cellTo;
    bool m_begin = false, m_end = false;
    /// Null stands for the top piece of the cell.
    ZQMShashkaPtr m_shashka;

private:
    engine::WeakRef<IZQVShashka> view_;
};

/// Captures the top piece of a cell. Its view stays until the game removes it.
class ZQMShashkaDel : public ZQMBoardMove {
public:
    explicit ZQMShashkaDel(ZQMBoardCellPtr cell) : m_cell(std::move(cell)) {}
    void execute() override;

    ZQMBoardCellPtr m_cell;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQMBoardMove;
using ZQ::Game::Common::Board::ZQMShashkaDel;
