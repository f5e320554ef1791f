/*
 * Refreshes a cell from its model: update() copies the active flag before onFrame() runs, and
 * shashka() gives the top piece's view, or null without one.
 */
#include "game/boards/ZQVBoardCell.h"

#include "engine/Class.h"

static const auto declaration =
    engine::Class<ZQVBoardCell>("ZQ::Game::Common::Board::ZQVBoardCell").base<ZQVActiveObject>();

namespace ZQ::Game::Common::Board {

void ZQVBoardCell::update() {
    if (!m_model()) return;
    m_active = m_model()->m_active();
    onFrame();
}

IZQVShashka* ZQVBoardCell::shashka() const {
    const auto top = m_model() ? m_model()->shashka() : nullptr;
    return top ? top->m_view() : nullptr;
}

}  // namespace ZQ::Game::Common::Board
