/*
 * Closes the plain table chat through its modal manager, and does nothing if it has none.
 */
#include "game/table/ZQVGameChat.h"

#include "engine/Class.h"
#include "ui/ZQVModalManager.h"

static const auto declaration =
    engine::Class<ZQVGameChat>("ZQVGameChat").base<ZQVModal>().operation("onCloseTouch", &ZQVGameChat::onCloseTouch);

void ZQVGameChat::onCloseTouch() {
    if (m_modalManager) m_modalManager->modalHide(this);
}
