#pragma once
#include <deque>

#include "engine/Parts.h"
#include "models/OrderedMap.h"
#include "social/chat/Conversation.h"
#include "social/chat/MessageCell.h"
#include "social/chat/ZQVChatUserCell.h"
#include "ui/ZQVSceneBase.h"

namespace ZQ::Modules::Chat {
class ZQContact;
class ZQContactMessage;
}  // namespace ZQ::Modules::Chat
using ZQ::Modules::Chat::ZQContactMessage;
class ZQVUserAwardCell;
class ZQVUserGiftCell;

/// What somebody wrote or gave.
class ZQVContactsMessage : public MessageCell {
public:
    void setMessage(const std::shared_ptr<ZQContactMessage>& message);

    engine::WeakRef<ZQVUserGiftCell> m_gift;
    engine::WeakRef<ZQVUserAwardCell> m_award;
};

/// A contact in the list; shows whether he is the one talked with, and whether
/// something of his is unread.
class ZQVContactsUserCell : public ZQVChatUserCell {
public:
    engine::WeakRef<engine::Object> HighlightSelection, Notification;
};

/// A contact outside of the list, with the same marks.
class ZQVContactsUser : public ZQVUser {
public:
    void turnOnHighlightSelection() { engine::setActive(HighlightSelection, true); }
    void turnOffHighlightSelection() { engine::setActive(HighlightSelection, false); }
    void turnOnNotification() { engine::setActive(Notification, true); }
    void turnOffNotification() { engine::setActive(Notification, false); }

    engine::WeakRef<engine::Object> HighlightSelection, Notification;
};

class ZQVContactsUserCellHolder : public ZQVChatUserCellHolder {
public:
    void onSetItem(const engine::Value& item) override;
    void turnOnHighlightSelection() { mark(needTurnOnHighlightSelection, true); }
    void turnOffHighlightSelection() { mark(needTurnOnHighlightSelection, false); }
    void turnOnNotification() { mark(needTurnOnNotification, true); }
    void turnOffNotification() { mark(needTurnOnNotification, false); }

    bool needTurnOnHighlightSelection = false, needTurnOnNotification = false;

private:
    void mark(bool& wanted, bool on);
    void showMarks();
};

/// The own player's contacts, and what he and one of them wrote and gave each
/// other.
class ZQVContacts : public Conversation {
public:
    void onAwake() override;
    void onStart() override;
    /// With somebody in particular, or with whom there is news from.
    void contactOpen(const User& user = nullptr);
    /// The same for who has pressed "Write", or opens what was written to him: with a keyboard he types at once.
    void writeTo(const User& user = nullptr);
    /// Brings the list up to date; by force, as for who has just turned to it, nobody stays chosen before.
    void contactUpdate(bool force);
    void contactClose();
    void onDeleteContactPress();
    /// Asks first: what they wrote each other goes, too.
    static void deleteContact(const User& user);

    void onUserShortPress(const User& user);
    void onUserLongPress(const User& user);

    engine::Template<ZQVContactsMessage> m_contactsUserMessageToAllCell, m_contactsMyMessageToAllCell,
        m_contactsGiftMessageToAllCell, m_contactsAwardMessageToAllCell, m_contactsCompetitionMessageCell;
    engine::WeakRef<engine::Object> m_sendButton, m_deleteButton;
    /// In place of a list without anybody.
    engine::WeakRef<engine::Object> m_nobody;
    /// At a table, where the contacts are one tab of several: whether it is the
    /// one shown.
    bool m_contactGame = false, m_contactGameIsShow = true;
    float m_alphaOffline = 0.4f;
    /// Who is talked with.
    User m_userCurrent;
    ZQ::Models::OrderedMap<engine::WeakRef<ZQVContactsUserCellHolder>, std::int32_t> m_users;
    std::deque<std::pair<std::shared_ptr<ZQContactMessage>, engine::WeakRef<ZQVContactsMessage>>> m_messages;

protected:
    bool sendMessage(const std::string& text) override;
    bool mayWrite() const override { return m_userCurrent != nullptr; }
    void engineEnabled() override;
    void engineUpdate() override;

private:
    /// Behind another tab or scene, or below a modal: what comes now is not read.
    bool isHidden() const;
    void userCurrent(const User& user);
    void refresh();
    ZQVContactsUserCellHolder* holder(const User& user) const;
    void addUsers();
    void addUser(const User& user, float alpha);
    void delUser(const User& user);
    void addMessages();
    bool addMessage(const std::shared_ptr<ZQContactMessage>& message);
    void clearMessages();
    void tellOnce(void (ZQVContacts::*seen)());
    void awardsSeen();
    void giftsSeen();
    void mark(const User& sender);
    void onContactEvent(ZQEvent& e);
    void onText(const std::shared_ptr<ZQContactMessage>& message);
    void onWaits(ZQEvent& e);
    void onUserUpdate(ZQEvent& e) { refresh(); }

    engine::WeakRef<ZQContact> m_contact;
    User m_userShow;  // to be chosen as soon as he stands in the list
    bool m_needUpdate = false, m_missed = false;
    bool toWrite_ = false;  // who is chosen next is to be written to
};

class ZQSContacts : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void onWake() override;

    engine::Template<ZQVContacts> contactViewPrefab;
    engine::WeakRef<ZQVContacts> m_contactView;
};
