/*
 * Links a row of selectable tabs to the chat and contacts views behind them. The tabs' toggles
 * hold the truth about which one is on. m_contactGameIsShow only copies it for the contacts view,
 * so each way of switching, by code or through the bound operation, has to bring that flag up to
 * date. Tabs are looked up by value at each call and no pointer to one is kept.
 */
#include "social/chat/ChatTabs.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQVChat.h"
#include "social/chat/ZQVContacts.h"
#include "ui/ZQVSelectable.h"

static const auto tabs = engine::Class<ChatTabs>("ChatTabs")
                             .base<ZQVObject>()
                             .optional("m_chat", &ChatTabs::m_chat)
                             .optional("m_contacts", &ChatTabs::m_contacts)
                             .optional("m_header1", &ChatTabs::m_header1)
                             .optional("m_header2", &ChatTabs::m_header2)
                             .optional("m_header3", &ChatTabs::m_header3)
                             .operation("switchToChatUpdate", &ChatTabs::switchToChatUpdate);

void ChatTabs::onAwake() {
    if (m_chat) m_chat->m_chatGame = true;
    if (m_contacts) {
        m_contacts->m_contactGame = true;
        m_contacts->m_contactGameIsShow = false;
    }
    engine::setText(m_header1, localizable("game.chat"));
    engine::setText(m_header2, localizable("game.info"));
    engine::setText(m_header3, localizable("game.contact"));
}

ZQVSelection* ChatTabs::tab(const std::string& value) const {
    for (ZQVSelection* entry : finds<ZQVSelection>())
        if (entry->m_value == value) return entry;
    return nullptr;
}

std::string ChatTabs::last() const {
    // Counts on values without gaps: three tabs give "2". With no tabs it gives "-1", for which
    // tab() normally finds nothing, so isOn() is false and turnOn() does nothing.
    return std::to_string(static_cast<int>(finds<ZQVSelection>().size()) - 1);
}

bool ChatTabs::isOn(const std::string& value) const {
    const auto* entry = tab(value);
    return entry && entry->m_toggle && entry->m_toggle->on();
}

void ChatTabs::turnOn(const std::string& value) {
    if (auto* entry = tab(value); entry && entry->m_toggle) entry->m_toggle->setOn(true);
}

bool ChatTabs::isSwitchToChat() const {
    return isOn("0");
}
bool ChatTabs::isSwitchToContacts() const {
    return isOn(last());
}

void ChatTabs::switchToChat() {
    if (m_contacts) m_contacts->m_contactGameIsShow = false;
    turnOn("0");
}

void ChatTabs::switchToContacts() {
    if (m_contacts) m_contacts->contactOpen();  // before the tab shows: a conversation in view counts as read
    turnOn(last());
    if (!m_contacts) return;
    // Set before contactUpdate(), so that the update already finds the contacts marked as shown.
    m_contacts->m_contactGameIsShow = true;
    m_contacts->contactUpdate(false);
}

void ChatTabs::switchToChatUpdate() {
    // Stands before the test of m_contacts, so the mark is also cleared where there is no contacts
    // view.
    if (isSwitchToChat()) ZQApplication::app()->contact()->m_gameMessages = false;
    if (!m_contacts) return;
    // A middle tab, such as "1" of three, gives false here.
    m_contacts->m_contactGameIsShow = isSwitchToContacts();
    if (m_contacts->m_contactGameIsShow) m_contacts->contactUpdate(true);
}
