/*
 * Shows and hides a contacts view by switching its own object on and off, and on each engine
 * update divides the preferred width it read on waking by the bar scene scale.
 */
#include "social/chat/ZQVProfileRightPanel.h"

#include "app/ZQVRoot.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "social/chat/ZQVContacts.h"

static const auto declaration = engine::Class<ZQVProfileRightPanel>("ZQVProfileRightPanel").base<ChatTabs>();

void ZQVProfileRightPanel::onAwake() {
    ChatTabs::onAwake();
    if (m_contacts) m_contacts->m_contactGameIsShow = true;
    // Read once, because engineUpdate() overwrites preferred.x, and dividing that again would
    // compound the scale.
    if (const auto* wish = get<engine::LayoutElement>()) usualWidth_ = wish->preferred.x;
}

void ZQVProfileRightPanel::engineUpdate() {
    if (auto* wish = get<engine::LayoutElement>())
        wish->setPreferred({usualWidth_ / ZQVRoot::barSceneScale(), wish->preferred.y});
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
