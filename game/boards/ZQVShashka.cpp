#include "game/boards/ZQVShashka.h"

#include "engine/Class.h"
#include "ui/ZQVTweens.h"

static const auto declaration =
    engine::Class<ZQVShashka>("ZQ::Game::Common::Board::ZQVShashka").base<ZQVActiveObject>();

namespace ZQ::Game::Common::Board {

ZQVShashka* ZQVShashka::shashka(const engine::Template<ZQVShashka>& prefab, ZQVGame& game) {
    auto* board = game.find<ZQVBoard>();
    return board ? make(prefab, *board, game) : nullptr;
}

void ZQVShashka::onStart() {
    ZQVActiveObject::onStart();
    update();
}

void ZQVShashka::update() {
    if (m_model()) m_active = m_model()->m_active();
    onFrame();
}

void ZQVShashka::performMove(Listener onMoveEnd, engine::Object& newParent, float x, float y, float duration,
                             float delay) {
    // Draws the piece above the rest of the board. The board itself stays below what else lies on the table.
    const auto* board = object().findAbove<ZQVBoard>();
    for (engine::Object* branch = &newParent; board && branch && branch != &board->object(); branch = branch->parent())
        branch->toFront();
    object().setParent(&newParent, true);
    bringToFront();
    this->onMoveEnd = std::move(onMoveEnd);
    // Nobody sees the move, for example because another scene covers the table.
    if (!object().activeInTree()) duration = 0;
    moveTo(x, y, duration, delay, ZQVTweenMethod::EaseInOut);
    if (duration <= 0) moveEnd();
}

}  // namespace ZQ::Game::Common::Board
