/*
 * Links a table's chat button to one modal made from m_chatModalViewPrefab, and shows on the
 * button whether messages are unread. startButton starts the timer that draws the sign, a click
 * toggles the modal through showSubview2, and reconnect brings an open chat over to the current
 * m_chat. The unread flag m_gameMessages belongs to the application's contact, not to this view,
 * so it outlasts the view. m_chat has to be the new room's chat before reconnect runs.
 */
#include "game/table/ZQVSlidingSubView.h"

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Parts.h"
#include "game/adapters/ZQVGameWindow.h"
#include "game/table/ZQVGameChatModal.h"
#include "models/ZQMTable.h"
#include "screens/ZQSGame.h"
#include "screens/ZQVNavigator.h"
#include "screens/ZQVTableInfo.h"
#include "session/ZQSession.h"
#include "social/chat/ChatTabs.h"
#include "social/chat/Drafts.h"
#include "social/chat/ZQChat.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQVChat.h"
#include "social/chat/ZQVContacts.h"
#include "ui/ZQVModalManager.h"

namespace ZQ::Game::Common::Modal {

void ZQVSlidingSubView::startButton(engine::Button& button) {
    sign_ = button.object().find("NewMessage");
    engine::setActive(sign_.get(), false);
    button.clicked.connect(this, &ZQVSlidingSubView::showSubview2);
    constexpr std::int64_t period = 500;
    // Signing and scheduling use the same unique event name, so the handler runs for this view's
    // own timer.
    eventSign(uniqueEvent("blink"), &ZQVSlidingSubView::onTimer);
    eventSchedule(uniqueEvent("blink"), 0, period, period);
}

void ZQVSlidingSubView::lightenPicker() {
    constexpr int times = 6;
    engine::setActive(sign_.get(), true);
    blinks_ = times;
}

// Each tick takes one off blinks_ and flips the sign until the count is 0. Starting from 6 with
// the sign on, ticks 1, 3 and 5 turn it off, 2 and 4 turn it on, and from tick 6 it stays on. Once
// the messages are read, the next tick hides it, even in the middle of blinking.
void ZQVSlidingSubView::onTimer(ZQEvent&) {
    blinks_ = std::max(blinks_ - 1, 0);
    const bool isUnread = ZQApplication::app()->contact()->m_gameMessages;
    if (sign_) sign_->setActive(isUnread && (blinks_ == 0 || !sign_->active()));
}

/// A text of the player's own may have come back unsent while the chat was closed or the whole table gone. The button
/// then shows it as unread.
void ZQVSlidingSubView::markText() {
    // Unsent texts are kept for each player and room, so the lookup needs the player's own id as
    // well as the chat's name.
    const std::int32_t me = ZQApplication::app()->session()->id();
    if (!Drafts::all().waits(Drafts::conversation(me, Drafts::room(m_chat->m_name)))) return;
    ZQApplication::app()->contact()->m_gameMessages = true;
    lightenPicker();
}

// Works as a toggle. An open modal is closed, unless unread messages wait behind another tab; then
// the click turns to the chat and leaves the modal open.
void ZQVSlidingSubView::showSubview2() {
    auto* modals = ZQVModalManager::manager();
    if (!m_chat || !m_chatModalViewPrefab) return;
    if (auto* open = modals->modalGet(m_chatModalViewPrefab.object())) {
        auto* tabs = open->find<ChatTabs>();
        // The chat may stand beside the table on another page while others write.
        const bool isUnread = ZQApplication::app()->contact()->m_gameMessages && tabs && !tabs->isSwitchToChat();
        return isUnread ? tabs->switchToChat() : hideSubview();
    }
    auto* modal = modals->modalShow(m_chatModalViewPrefab.object(), m_chat, false);
    // A cast of null gives null, so this may stand before the check of modal.
    if (auto* large = dynamic_cast<ZQVGameChatModal*>(modal)) large->m_isPanel = m_isPanel;
    if (!modal) return;
    const auto* tabs = modal->find<ChatTabs>();
    // the messages are read now
    if (!tabs || tabs->isSwitchToChat()) ZQApplication::app()->contact()->m_gameMessages = false;
    // Without a table the modal stays open, but its chat, table info and contacts aren't filled.
    const auto table = ZQVGameWindow::table;
    if (!table) return;
    if (auto* chat = modal->find<ZQVChat>()) {
        // The chat is told that it belongs to a game, and to which, before it connects.
        chat->m_chatGame = true;
        chat->m_gameId = table->gameId();
        chat->chatConnect(m_chat);
    }
    if (auto* info = modal->find<ZQVTableInfo>()) {
        info->m_gameName = table->m_handle();
        info->createTableInfo(table, nullptr);
    }
    if (auto* contacts = modal->find<ZQVContacts>()) {
        if (auto* scene = ZQApplication::app()->navigator()->LastSceneInStack()) scene->turnOffMessageNotification();
        contacts->contactOpen();
        contacts->contactUpdate(false);
    }
}

void ZQVSlidingSubView::hideSubview() {
    if (auto* modals = ZQVModalManager::manager()) modals->modalHide(modals->modalGet(m_chatModalViewPrefab.object()));
}

// The event reports texts that come back from now on; markText finds one that was already waiting.
void ZQVSlidingSubView::reconnect() {
    eventSign(Drafts::eventWaits, &ZQVSlidingSubView::onTextWaits);
    auto* modal = ZQVModalManager::manager()->modalGet(m_chatModalViewPrefab.object());
    if (auto* chat = modal ? modal->find<ZQVChat>() : nullptr) chat->chatConnect(m_chat);
    markText();
    // somebody wrote before this view was created
    if (ZQApplication::app()->contact()->m_gameMessages) lightenPicker();
}

// Ends the blinking as well as the watch for unsent texts. reconnect signs the latter again, but
// the timer starts anew only with startButton.
void ZQVSlidingSubView::stop() {
    eventUnsignAll();
    eventUnscheduleAll();
}

}  // namespace ZQ::Game::Common::Modal
