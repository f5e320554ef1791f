#include "game/boards/ZQMBoardCell.h"

#include "game/boards/ZQMBoard.h"

namespace ZQ::Game::Common::Board {

void ZQMBoardCell::destroyShashkas() {
    // Each piece removes itself from the cell.
    for (const auto& shashka : std::vector(m_shashkas)) shashka->destroy();
    m_shashkas.clear();
}

void ZQMBoardCell::destroy() {
    const auto self = shared_from_this();  // the view may hold the last reference
    destroyShashkas();
    onDestroy();
    m_view(nullptr);
}

void ZQMBoardCell::clean() {
    destroyShashkas();
    select_ = active_ = false;
    update();
}

void ZQMBoardCell::update() {
    if (view_) view_->update();
}

void ZQMBoardCell::change(bool& flag, bool value) {
    if (std::exchange(flag, value) != value) update();
}

void ZQMBoardCell::m_board(ZQMBoard* board) {
    if (board == board_.get()) return;
    board_ = board;
    update();
}

bool ZQMBoardCell::isShashka(const ZQMShashkaPtr& shashka) const {
    return std::find(m_shashkas.begin(), m_shashkas.end(), shashka) != m_shashkas.end();
}

void ZQMBoardCell::addShashka(const ZQMShashkaPtr& shashka) {
    if (!shashka || isShashka(shashka)) return;
    shashka->create();  // only what was created can be destroyed
    m_shashkas.push_back(shashka);
    shashka->m_cell(this);
    update();
}

void ZQMBoardCell::delShashka(const ZQMShashkaPtr& shashka) {
    if (!isShashka(shashka)) return;
    const auto taken = shashka;  // may be the list's own reference
    std::erase(m_shashkas, taken);
    if (taken->m_cell() == this) taken->m_cell(nullptr);
    update();
}

}  // namespace ZQ::Game::Common::Board
