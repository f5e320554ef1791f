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

/// Something that a player wrote or gave.
class ZQVContactsMessage : public MessageCell {
public:
    void setMessage(const std::shared_ptr<ZQContactMessage>& message);

    engine::WeakRef<ZQVUserGiftCell> m_gift;
    engine::WeakRef<ZQVUserAwardCell> m_award;
};

/// A contact in the list. Its marks show whether the player talks with them, and whether something of theirs is unread.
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

/// The own player's contacts, and the conversation with one of them.
class ZQVContacts : public Conversation {
public:
    void onAwake() override;
    void onStart() override;
    /// Chooses the contact to talk with: `user`, or else a player who has sent something, or else the last one chosen.
    void contactOpen(const User& user = nullptr);
    /// Like contactOpen(), for a player who has pressed "Write" or opens a message: with a keyboard they can type at
    /// once.
    void writeTo(const User& user = nullptr);
    /// Updates the list. `force`, for a player who has just turned to it: whoever has written last is chosen, or else
    /// the one chosen before.
    void contactUpdate(bool force);
    void contactClose();
    void onDeleteContactPress();
    /// Deletes the contact if the player confirms it. What the two wrote each other is deleted, too.
    static void deleteContact(const User& user);

    void onUserShortPress(const User& user);
    void onUserLongPress(const User& user);

    engine::Template<ZQVContactsMessage> m_contactsUserMessageToAllCell, m_contactsMyMessageToAllCell,
        m_contactsGiftMessageToAllCell, m_contactsAwardMessageToAllCell, m_contactsCompetitionMessageCell;
    engine::WeakRef<engine::Object> m_sendButton, m_deleteButton;
    /// Shown in place of an empty list.
    engine::WeakRef<engine::Object> m_nobody;
    /// m_contactGame: whether the contacts are one of several tabs, at a table or beside a profile.
    /// m_contactGameIsShow: whether that tab is shown.
    bool m_contactGame = false, m_contactGameIsShow = true;
    float m_alphaOffline = 0.4f;
    /// The contact whom the player talks with.
    User m_userCurrent;
    ZQ::Models::OrderedMap<engine::WeakRef<ZQVContactsUserCellHolder>, std::int32_t> m_users;
    std::deque<std::pair<std::shared_ptr<ZQContactMessage>, engine::WeakRef<ZQVContactsMessage>>> m_messages;

protected:
    bool sendMessage(const std::string& text) override;
    bool mayWrite() const override { return m_userCurrent != nullptr; }
    void engineEnabled() override;
    void engineUpdate() override;

private:
    /// Whether it is behind another tab or scene, or below a modal, or the player is logging out. Then what comes isn't
    /// read.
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
    User m_userShow;  // to be chosen as soon as they stand in the list
    bool m_needUpdate = false, m_missed = false;
    bool toWrite_ = false;  // whoever is chosen next is to be written to
};

class ZQSContacts : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void onWake() override;

    engine::Template<ZQVContacts> contactViewPrefab;
    engine::WeakRef<ZQVContacts> m_contactView;
};
