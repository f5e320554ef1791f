#pragma once
#include "engine/Template.h"
#include "game/boards/IZQVBoard.h"
#include "game/table/ZQVGameObject.h"

namespace ZQ::Game::Common {
class ZQVGame;
}

namespace ZQ::Game::Common::Board {

class ZQVBoardCell;

/// The board on the table. It passes touches on to the cell or piece that the player touches.
class ZQVBoard : public ZQVGameObject, public IZQVBoard {
public:
    /// Creates a board at the table from the template, at the position of `templatePosition`.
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
    /// At a table, changing the model destroys the board.
    void m_model(ZQMBoard* model) override;
    void update() override;
    void m_rotate(bool rotate) override { rotate_ = rotate; }
    bool m_rotate() const override { return rotate_; }
    /// Also destroys the cells.
    void destroy();

    ZQVGame* m_game() const { return game_; }
    /// The table that passes its touches on to the board.
    void m_game(ZQVGame* game);

    // For games. onFrame() is called when the model has changed, onDestroy() when the board is destroyed.
    // showRazmetka() and hideRazmetka() show and hide the board's lines and numbers.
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
