/*
 * Represents a board cell on screen. ZQVBoardPart ties it to its model and takes care of creation
 * and destruction, while this class answers the calls of the cell's view interface.
 */
#pragma once
#include "game/boards/ZQMBoardCell.h"
#include "game/boards/ZQVBoardPart.h"

namespace ZQ::Game::Common::Board {

class ZQVBoardCell : public ZQVBoardPart<IZQVBoardCell, ZQMBoardCell> {
public:
    static ZQVBoardCell* cell(const engine::Template<ZQVBoardCell>& prefab, ZQVBoard& board, ZQVGame& game) {
        return make(prefab, board, game);
    }

    engine::Object& transform() const override { return object(); }
    Shashkas& m_shashkas() override { return shashkas_; }
    void update() override;
    /// Overridden by games in which pieces stand beside each other.
    engine::Vec3 shashkaRect() override { return engine::Vec3(0); }
    // The base is named in full, because a plain x() would call this method again without end.
    float x() const override { return ZQVActiveObject::x(); }
    float y() const override { return ZQVActiveObject::y(); }
    /// The top piece.
    virtual IZQVShashka* shashka() const;

private:
    Shashkas shashkas_;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQVBoardCell;
