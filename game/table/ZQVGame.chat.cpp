/*
 * Ties the table to its own chat room. Once enter() has cloned the layout, onChatCreate() joins
 * the room, builds the sliding view and listens for messages; chatDestroy() undoes this when the
 * player leaves or the table goes. onChat() turns a message into a highlight, a toast and a sound,
 * and onOpenChatMenu() picks the page to show. Both use the contact's m_gameMessages, which says
 * whether messages of this table are still unread.
 */
#include "game/table/ZQVGame.h"
#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQVGameChat.h"
#include "game/table/ZQVGameChatModal.h"
#include "game/table/ZQVSlidingSubView.h"
#include "models/ZQMUser.h"
#include "social/chat/ChatTabs.h"
#include "social/chat/MessageToast.h"
#include "social/chat/ZQChat.h"
#include "social/chat/ZQChatMessage.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "ui/ISounds.h"
#include "ui/ZQVModalManager.h"

namespace ZQ::Game::Common {

void ZQVGame::onChatCreate() {
    if (!m_window || !gameChatButtonPrefab || !gameChatModalPrefab) return;
    if (!m_chat) {
        m_chat = ZQChat::zqChat();
        m_chat->open(game_->gameTable());
        m_chat->enter();
    }
    m_chatSubview = std::make_shared<ZQVSlidingSubView>(m_chat, gameChatModalPrefab);
    m_chatSubview->m_isPanel = isChatPanel;
    // A panel opens by itself and needs no button. A layout without "ChatPlace" gets none either.
    if (auto* place = isChatPanel ? nullptr : m_window->find("ChatPlace")) {
        chatButton_ = gameChatButtonPrefab.object()->clone(place)->get<engine::Button>();
        m_chatSubview->startButton(*chatButton_);
    }
    m_chatSubview->reconnect();
    eventSign(m_chat->eventName(), &ZQVGame::onChat);
    if (isChatPanel && !chatPanel()) openChatPanel();
}

void ZQVGame::openChatPanel() {
    // While the table is covered, the wish to open is only noted. showGame() takes the flag and
    // calls this again.
    chatCovered_ = !object().activeInTree();
    if (!chatCovered_ && m_chatSubview) m_chatSubview->showSubview2();
    // The text that the player was writing must reach the same contact.
    if (std::exchange(wroteToContact_, false) && chatPanel()) chatPanel()->m_tabs->switchToContacts();
}

void ZQVGame::chatDestroy() {
    if (m_chatSubview) m_chatSubview->stop();
    m_chatSubview = nullptr;
    if (chatButton_) chatButton_->object().destroy();
    chatButton_ = nullptr;
    if (!m_chat) return;
    // The event's name comes from the chat, so the handler goes before m_chat is released.
    eventUnsign(m_chat->eventName(), &ZQVGame::onChat);
    m_chat->close();
    m_chat = nullptr;
}

ZQVGameChatModal* ZQVGame::chatPanel() const {
    const auto* modals = ZQVModalManager::manager();
    return modals ? modals->modalGet<ZQVGameChatModal>() : nullptr;
}

bool ZQVGame::isChatBeside() const {
    const auto* panel = chatPanel();
    return panel && panel->isBeside();
}

void ZQVGame::onChat(ZQEvent& e) {
    const auto* message = e.m_data.as<ZQChatMessage>();
    if (!message || message->m_type != ZQChatMessage::typeRoomMessage || !message->m_sender ||
        message->m_sender->isMe() || message->m_old)
        return;
    // The player is looking at the chat page, so the message counts as read and m_gameMessages
    // stays as it is.
    if (const auto* panel = chatPanel(); panel && panel->m_tabs->isSwitchToChat()) return;
    m_chatSubview->lightenPicker();
    if (ZQVModalManager::manager()->isModal<ZQVGameChat>()) return;
    // Messages with a date were written before the player came or while the connection was lost. The chat shows them.
    const bool isOfNow = message->m_date.empty();
    // The messages from a lost connection arrive together, with one sound for all.
    const bool rang = std::exchange(ZQApplication::app()->contact()->m_gameMessages, true) && !isOfNow;
    if (isOfNow && !covered_)
        MessageToast::showMessage(ZQContactMessage::message("", ZQContactMessage::typeTableMessage, "",
                                                            message->m_sender, nullptr, message->m_text, ""));
    // With the flag down, the first of three dated messages sounds; the other two find it raised
    // and stay silent. A message without a date sounds each time.
    if (auto* sounds = ZQApplication::app()->sounds(); sounds && !rang) sounds->playMessage(0);
}

void ZQVGame::onOpenChatMenu() {
    if (!m_chatSubview) return;
    auto* contact = ZQApplication::app()->contact();
    // What is unread is noted before the view opens, so that opening it can't change the choice
    // below.
    const bool said = contact->m_gameMessages;
    const bool given = contact->hasGifts() || contact->hasAwards();  // the bar shows these first, too
    const bool wrote = given || contact->hasMessages();
    const bool opens = !chatPanel();
    if (opens) m_chatSubview->showSubview2();
    auto* tabs = chatPanel() ? chatPanel()->m_tabs.get() : nullptr;
    if (!tabs) return;
    // Gifts and awards go before table messages. With both unread and the chat opening at its chat
    // page, the first call shows the contacts and keeps the flag; the second finds the contacts
    // shown, clears the flag and switches to the chat.
    if (said && (opens || !tabs->isSwitchToChat()) && (!given || tabs->isSwitchToContacts())) {
        contact->m_gameMessages = false;
        tabs->switchToChat();
    } else if (wrote && !tabs->isSwitchToContacts()) {
        tabs->switchToContacts();
        contact->m_gameMessages = said;  // the chat page was open first, but nobody has read it
    } else if (isChatPanel) {
        tabs->switchToChat();
    } else if (!opens) {
        m_chatSubview->hideSubview();
    }
}

void ZQVGame::onOpenTopMenu() {
    if (auto* panel = isChatPanel ? chatPanel() : nullptr) panel->switchToTop();
}

}  // namespace ZQ::Game::Common
