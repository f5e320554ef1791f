/*
 * Plays the steps that the board has queued. execute() changes the cells at once, while the
 * piece's view may still be on its way, and m_end tells the board that the step is over.
 */
#include "game/boards/ZQMBoardMove.h"

namespace ZQ::Game::Common::Board {

void ZQMBoardMove::execute() {
    m_begin = true;
    if (!m_shashka && m_cellFrom) m_shashka = m_cellFrom->shashka();
    if (!m_shashka || !m_cellTo || !m_cellFrom->isShashka(m_shashka)) {
        m_end = true;
        return;
    }
    view_ = m_shashka->m_view();
    if (view_) view_->onStepBegin();
    if (auto* from = m_cellFrom->m_view())
        std::erase_if(from->m_shashkas(), [this](const auto& view) { return view.get() == view_.get(); });
    if (auto* to = m_cellTo->m_view(); to && view_) to->m_shashkas().push_back(view_);
    m_cellTo->addShashka(m_shashka);
    if (view_) view_->onStepGo();
    auto* to = m_cellTo->m_view();
    if (!view_ || !to) {
        m_end = true;
        return;
    }
    const engine::Vec3 place = to->shashkaRect();
    // The step may be gone before the view arrives, for instance after clean() on the board, so
    // the callback holds it only weakly.
    const auto arrived = [self = engine::WeakRef<ZQMBoardMove>(this)](ZQVObject& view) {
        if (self) self->onMoveEnd(view);
    };
    view_->performMove(arrived, to->transform(), place.x, place.y, 0.8f, 0);
}

void ZQMBoardMove::onMoveEnd(ZQVObject&) {
    const auto top = m_cellTo->shashka();
    if (top && top->m_view()) top->m_view()->onStepEnd();
    m_end = true;
}

void ZQMShashkaDel::execute() {
    m_begin = true;
    // On an empty cell shashka() is null, which delShashka() ignores.
    m_cell->delShashka(m_cell->shashka());
    m_end = true;
}

}  // namespace ZQ::Game::Common::Board
