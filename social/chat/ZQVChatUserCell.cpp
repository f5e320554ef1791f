/*
 * Runs the list entry of a chat user: it hands the game id and the touch handlers to the shown
 * view, and on DestroyAnimated() shrinks the entry's height to nothing before destroying it.
 */
#include "social/chat/ZQVChatUserCell.h"

#include "engine/Class.h"
#include "engine/Graphic.h"
#include "engine/Layout.h"
#include "engine/World.h"

static const auto cell = engine::Class<ZQVChatUserCell>("ZQVChatUserCell").base<ZQVUserCell>();
static const auto holder = engine::Class<ZQVChatUserCellHolder>("ZQVChatUserCellHolder").base<ZQVScrollCellHolder>();

void ZQVChatUserCellHolder::onSetItem(const engine::Value& item) {
    auto* shown = dynamic_cast<ZQVUserCell*>(m_cell.get());
    if (shown && shown->UserView) {
        shown->UserView->m_gameId = m_gameId;
        shown->UserView->setUserButtonShortPressDelegate(onShortCellTouch);
        shown->UserView->setUserButtonLongPressDelegate(onLongCellTouch);
    }
    ZQVScrollCellHolder::onSetItem(item);
}

void ZQVChatUserCellHolder::DestroyAnimated() {
    // A second call must not start another shrink() on the same element.
    if (going_) return;
    going_ = true;
    if (CullListner) CullListner->cullChanged.clear();
    if (m_cell) m_cell->retire(true);
    // Inside an inactive tree the routine wouldn't run, so the holder goes at once.
    if (object().activeInTree())
        run(shrink());
    else
        object().destroy();
}

engine::Routine ZQVChatUserCellHolder::shrink() {
    constexpr float delay = 0.2f, duration = 0.5f;
    co_await engine::seconds(delay);
    auto* element = object().get<engine::LayoutElement>();
    const float height = element ? element->preferred.y : 0;
    // The height is measured once, as `preferred` changes with each step: after 0.25 of 0.5
    // seconds, half of it is left. Without an element the loop is skipped.
    for (float passed = 0; element && passed < duration; passed += engine::world().gameDelta()) {
        element->setPreferred({element->preferred.x, height * (1 - passed / duration)});
        co_await engine::nextFrame();
    }
    object().destroy();
}

/// Hiding the list ends every routine: a holder that was shrinking is destroyed here.
void ZQVChatUserCellHolder::engineEnabled() {
    ZQVScrollCellHolder::engineEnabled();
    if (going_) object().destroy();
}
