#pragma once
#include "engine/Template.h"
#include "game/boards/IZQVBoard.h"
#include "game/table/ZQVGameObject.h"

namespace ZQ::Game::Common {
class ZQVGame;
}

namespace ZQ::Game::Common::Board {

class ZQVBoardCell;

/// The board on the table. It finds out which of its cells and pieces the player touches.
class ZQVBoard : public ZQVGameObject, public IZQVBoard {
public:
    /// A copy of the template at the table, where the given object lies.
    static ZQVBoard* board(const engine::Template<ZQVBoard>& prefab, ZQVGame& game,
                           const engine::Object& templatePosition);

    void onStart() override;
    using ZQVGameObject::touchesBegan;
    using ZQVGameObject::touchesCancelled;
    using ZQVGameObject::touchesEnded;
    using ZQVGameObject::touchesMoved;
    void touchesBegan(Point point) override;
    void touchesMoved(Point point) override;
    void touchesEnded(Point point) override;
    void touchesCancelled(Point point) override;

    ZQMBoard* m_model() const override { return model_; }
    /// At a table another model is its end.
    void m_model(ZQMBoard* model) override;
    void update() override;
    void m_rotate(bool rotate) override { rotate_ = rotate; }
    bool m_rotate() const override { return rotate_; }
    /// With its cells.
    void destroy();

    ZQVGame* m_game() const { return game_; }
    /// The table whose touches it gets.
    void m_game(ZQVGame* game);

    // For games: the model has changed; the board goes; lines and numbers on it.
    virtual void onFrame() {}
    virtual void onDestroy() {}
    virtual void showRazmetka() {}
    virtual void hideRazmetka() {}

    std::vector<engine::WeakRef<ZQVBoardCell>> m_cells;
    engine::WeakRef<ZQVGameObject> m_touched;

private:
    bool isActive(const ZQVGameObject* object) const;

    engine::WeakRef<ZQMBoard> model_;
    engine::WeakRef<ZQVGame> game_;
    bool rotate_ = false;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQVBoard;
