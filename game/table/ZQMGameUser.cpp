/*
 * Ties a ZQMUser to its view and seat, and takes those links apart in destroy().
 */
#include "game/table/ZQMGameUser.h"

#include "game/table/IZQVGamePlace.h"
#include "game/table/ZQMGamePlace.h"
#include "models/ZQMUser.h"

namespace ZQ::Game::Common {

ZQMGameUser::ZQMGameUser(std::int32_t uid) {
    setUser(zqUser(uid));
}

// The id follows the user, and is 0 without one.
void ZQMGameUser::setUser(std::shared_ptr<ZQMUser> user) {
    if (user == m_user) return;
    m_user = std::move(user);
    m_id(m_user ? m_user->m_id() : 0);
}

std::int32_t ZQMGameUser::gameId() const {
    return m_place ? m_place->gameId() : 0;
}

void ZQMGameUser::setView(IZQVGameUser* view) {
    if (view == m_view) return;
    m_view = view;
    if (view) view->setModel(shared_from_this());
}

void ZQMGameUser::destroy() {
    onDestroy();
    eventUnsignAll();
    m_id(0);
    m_user = nullptr;
    // The link is cleared before the call, so a view that calls back finds none.
    if (auto* view = m_view.get()) {
        m_view = nullptr;
        view->setModel(nullptr);
    }
    // Comes last, because clearing the seat's reference may release this object.
    if (auto* place = m_place.get()) {
        m_place = nullptr;
        place->m_user = nullptr;
    }
}

}  // namespace ZQ::Game::Common
