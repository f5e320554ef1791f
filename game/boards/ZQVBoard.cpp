/*
 * Puts a board on the table, ties it to its model and passes touches on to one object at a time.
 * board() clones the template and registers the copy with the table. m_model() links the model and
 * calls create(), after which update() reaches the game's onFrame(). destroy() takes all these
 * links apart again.
 */
#include "game/boards/ZQVBoard.h"

#include "engine/Class.h"
#include "game/boards/ZQMBoard.h"
#include "game/boards/ZQVBoardCell.h"
#include "game/table/ZQVGame.h"

static const auto declaration = engine::Class<ZQVBoard>("ZQ::Game::Common::Board::ZQVBoard").base<ZQVGameObject>();

namespace ZQ::Game::Common::Board {

ZQVBoard* ZQVBoard::board(const engine::Template<ZQVBoard>& prefab, ZQVGame& game,
                          const engine::Object& templatePosition) {
    auto* board = prefab.object()->clone(game.m_gameLayer)->get<ZQVBoard>();
    board->m_game(&game);
    board->transform().setWorldPosition(templatePosition.transform().worldPosition());
    return board;
}

void ZQVBoard::m_game(ZQVGame* game) {
    if (game_) game_->activeDel(this);
    game_ = game;
    if (game) game->activeAdd(this);
}

void ZQVBoard::m_model(ZQMBoard* model) {
    if (model == model_.get()) return;
    // The new model isn't taken over in this case, and it isn't given this view either.
    if (model_ && game_) return destroy();
    model_ = model;
    if (!model) return;
    model->m_view(this);
    create();
}

void ZQVBoard::update() {
    if (isCreate()) onFrame();
}

void ZQVBoard::onStart() {
    ZQVGameObject::onStart();
    hideRazmetka();
    showRazmetka();
    update();
}

void ZQVBoard::destroy() {
    clear();
    onDestroy();
    // m_game(nullptr) clears game_, but the table is still needed for removeChild() at the end.
    const engine::WeakRef<ZQVGame> game = game_;
    m_game(nullptr);
    if (std::exchange(rotate_, false)) rotateTo(0);
    // The loop runs over a list taken out of m_cells, so m_cells may change while the cells are
    // destroyed.
    for (const auto& cell : std::exchange(m_cells, {}))
        if (cell) cell->destroy();
    // model_ is emptied first, so a call back to m_model(nullptr) finds nothing to do. A model
    // that already has another view keeps it.
    const auto model = std::exchange(model_, nullptr);
    if (model && model->m_view() == this) model->m_view(nullptr);
    if (game) game->removeChild(this);
}

bool ZQVBoard::isActive(const ZQVGameObject* object) const {
    return object && std::any_of(m_activeObjects.begin(), m_activeObjects.end(),
                                 [&](const auto& active) { return active.get() == object; });
}

void ZQVBoard::touchesBegan(Point point) {
    // While one object is being touched, further touches are ignored.
    if (m_touched || m_activeObjects.empty()) return;
    ZQVGameObject* object = game_->hitTest(point);
    // A hit on nothing or on an inactive object gets a second try with hitTestAux().
    if (!isActive(object)) object = game_->hitTestAux(point);
    if (!isActive(object)) return;
    m_touched = object;
    logMsg(fmt::format("Game object {} was selected", object->uniqueName()));
    object->touchesBegan(point);
}

void ZQVBoard::touchesMoved(Point point) {
    if (m_touched) m_touched->touchesMoved(point);
}

void ZQVBoard::touchesEnded(Point point) {
    // m_touched is cleared before the call, so the handler already finds the board ready for a new
    // touch.
    if (const auto touched = std::exchange(m_touched, nullptr)) touched->touchesEnded(point);
}

void ZQVBoard::touchesCancelled(Point point) {
    if (const auto touched = std::exchange(m_touched, nullptr)) touched->touchesCancelled(point);
}

}  // namespace ZQ::Game::Common::Board
