#include "social/chat/ZQVProfileRightPanel.h"

#include "engine/Class.h"
#include "social/chat/ZQVContacts.h"

static const auto declaration = engine::Class<ZQVProfileRightPanel>("ZQVProfileRightPanel").base<ChatTabs>();

void ZQVProfileRightPanel::onAwake() {
    ChatTabs::onAwake();
    if (m_contacts) m_contacts->m_contactGameIsShow = true;
}

void ZQVProfileRightPanel::open(const std::shared_ptr<ZQMUser>& user) {
    object().setActive(true);
    if (!m_contacts) return;
    m_contacts->contactOpen(user);
    m_contacts->contactUpdate(false);
}

void ZQVProfileRightPanel::close() {
    if (m_contacts) m_contacts->contactClose();
    object().setActive(false);
}
