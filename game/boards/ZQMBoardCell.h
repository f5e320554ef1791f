#pragma once
#include "game/boards/ZQMShashka.h"

namespace ZQ::Game::Common::Board {

/// A numbered place on the board with the pieces that stand on it, one on the other.
class ZQMBoardCell : public ZQMActiveObject, public std::enable_shared_from_this<ZQMBoardCell> {
public:
    explicit ZQMBoardCell(std::int32_t id = 0) : ZQMActiveObject(id) {}
    using ZQMActiveObject::create;
    bool create() override { return onCreate(); }
    /// Also destroys the pieces on the cell.
    void destroy() override;
    void clean();

    /// The top piece, and the one below it.
    ZQMShashkaPtr shashka() const { return fromTop(1); }
    ZQMShashkaPtr prevShashka() const { return fromTop(2); }
    bool isShashka(const ZQMShashkaPtr& shashka) const;
    void addShashka(const ZQMShashkaPtr& shashka);
    void delShashka(const ZQMShashkaPtr& shashka);

    IZQVBoardCell* m_view() const { return view_; }
    void m_view(IZQVBoardCell* view) {
        if (view != view_.get()) changeView(view_, view, this);
    }
    ZQMBoard* m_board() const { return board_; }
    void m_board(ZQMBoard* board);
    bool m_select() const { return select_; }
    void m_select(bool select) { change(select_, select); }
    /// Whether the chosen piece may step here.
    bool m_active() const { return active_; }
    void m_active(bool active) { change(active_, active); }

    std::vector<ZQMShashkaPtr> m_shashkas;

private:
    ZQMShashkaPtr fromTop(std::size_t count) const {
        return m_shashkas.size() < count ? nullptr : m_shashkas[m_shashkas.size() - count];
    }
    void destroyShashkas();
    void change(bool& flag, bool value);
    void update();

    engine::WeakRef<IZQVBoardCell> view_;
    engine::WeakRef<ZQMBoard> board_;
    bool select_ = false, active_ = false;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQMBoardCell;
using ZQMBoardCellPtr = std::shared_ptr<ZQMBoardCell>;
