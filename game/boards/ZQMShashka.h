#pragma once
#include "game/boards/IZQVBoard.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common::Board {

/// A piece. Its number is that of the cell it stands on, 0 beside the board. Its cell and its view hold it: the view of
/// a captured piece stays until the game removes it.
class ZQMShashka : public ZQMActiveObject, public std::enable_shared_from_this<ZQMShashka> {
public:
    enum Color : std::int32_t { Empty = 0, White = 1, Black = 2, WhiteKing = 4, BlackKing = 8 };

    ZQMShashka(std::int32_t sid, std::int32_t color);
    void destroy() override;
    void onDestroy() override;
    virtual void onSetCell(ZQMBoardCell* cell);
    void clean();

    IZQVShashka* m_view() const { return view_; }
    void m_view(IZQVShashka* view);
    ZQMBoardCell* m_cell() const { return cell_; }
    /// Moves the piece to `cell`, and off the one it stood on.
    void m_cell(ZQMBoardCell* cell);
    ZQMBoard* m_board() const { return board_; }
    void m_board(ZQMBoard* board);
    std::int32_t m_color() const { return color_; }
    void m_color(std::int32_t color);
    /// A king has a colour of its own, which stays when `king` is set to false.
    bool m_king() const { return king_; }
    void m_king(bool king);
    /// Whether the player is choosing its path.
    bool m_select() const { return select_; }
    void m_select(bool select) { change(select_, select); }
    /// Whether the player may choose it.
    bool m_active() const { return active_; }
    void m_active(bool active) { change(active_, active); }

    bool isEmpty() const { return color_ == Empty; }
    bool isWhite() const { return color_ == White || color_ == WhiteKing; }
    bool isBlack() const { return color_ == Black || color_ == BlackKing; }
    bool isKing() const { return color_ == WhiteKing || color_ == BlackKing; }

    /// Free for use by the game.
    std::vector<std::int32_t> m_path;

private:
    void change(bool& flag, bool value);
    void update();

    engine::WeakRef<IZQVShashka> view_;
    engine::WeakRef<ZQMBoardCell> cell_;
    engine::WeakRef<ZQMBoard> board_;
    std::int32_t color_ = Empty;
    bool king_ = false, select_ = false, active_ = false;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQMShashka;
using ZQMShashkaPtr = std::shared_ptr<ZQMShashka>;
