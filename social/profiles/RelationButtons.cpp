/*
 * Shows how the own player stands to another one, and changes that through contact messages.
 * setUser() has to come first; from then on showRelation() sets the labels and buttons from the
 * player's state, and runs again at contact events about this player. The friend, enemy and ban
 * presses don't write to the player here: send() hands a message to ZQContact, and the buttons
 * follow the player's state. The message and complaint presses lead to the ZQSCommunication scene.
 */
#include "social/profiles/RelationButtons.h"

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/chat/ZQSCommunication.h"
#include "social/chat/ZQVContacts.h"
#include "social/profiles/ZQVRelation.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<RelationButtons>("RelationButtons")
                                    .base<ZQVObject>()
                                    .field("m_relation", &RelationButtons::m_relation)
                                    .field("relationLabel", &RelationButtons::relationLabel)
                                    .field("FriendButton", &RelationButtons::FriendButton)
                                    .field("EnemyButton", &RelationButtons::EnemyButton)
                                    .field("RemoveButton", &RelationButtons::RemoveButton)
                                    .field("messageButton", &RelationButtons::messageButton)
                                    .field("banButton", &RelationButtons::banButton)
                                    .field("unbanButton", &RelationButtons::unbanButton)
                                    .field("complaintButton", &RelationButtons::complaintButton)
                                    .inSomeTemplate("friendActive", &RelationButtons::friendActive)
                                    .optional("friendInactive", &RelationButtons::friendInactive)
                                    .inSomeTemplate("enemyActive", &RelationButtons::enemyActive)
                                    .optional("enemyInactive", &RelationButtons::enemyInactive)
                                    .field("m_toggles", &RelationButtons::m_toggles)
                                    .operation("onAddFriendTouch", &RelationButtons::onAddFriendTouch)
                                    .operation("onAddEnemyTouch", &RelationButtons::onAddEnemyTouch)
                                    .operation("onRemoveTouch", &RelationButtons::onRemoveTouch)
                                    .operation("onMessageTouch", &RelationButtons::onMessageTouch)
                                    .operation("onBanTouch", &RelationButtons::onBanTouch)
                                    .operation("onUnbanTouch", &RelationButtons::onUnbanTouch)
                                    .operation("onComplaintTouch", &RelationButtons::onComplaintTouch);

// The player must not be null, since showRelation() reads it at once. relate() and the ban
// handlers do check for null, as a press may come before this call.
void RelationButtons::setUser(std::shared_ptr<ZQMUser> user) {
    m_user = std::move(user);
    eventSign(ZQContact::eventName(), &RelationButtons::onContact);
    showRelation();
}

void RelationButtons::onContact(ZQEvent& e) {
    const auto* message = e.m_data.as<ZQContactMessage>();
    if (message && message->isAbout(m_user)) showRelation();
}

void RelationButtons::showRelation() {
    const bool ignored = m_user->m_ignore(), me = m_user->isMe();
    const bool free = !ignored && !me;
    const auto caption = [&](engine::Button& button, bool is, const char* relation, const char* make) {
        engine::setText(button.object().find<engine::Text>(), localizable(is ? relation : make));
        // Each button has two ids: its address, and that plus 1 while the relation holds. A button
        // is larger than one byte, so the ids of two buttons never meet.
        button.object().setContentId(reinterpret_cast<std::uintptr_t>(&button) + is);  // the next press takes it back
        // With m_toggles both buttons can be pressed for anyone but oneself, even for an ignored
        // player. Without it a friend can't be made an enemy directly: both buttons stay off until
        // the relation has been removed.
        button.setInteractable(!me && (m_toggles || (free && !m_user->isFriend() && !m_user->isEnemy())));
    };
    m_relation->setRelation(m_user->m_relation(), ignored);
    m_relation->object().setActive(ignored || !m_user->isNobody());  // leaves no gap beside the label
    // Being ignored covers the relation: a player with relation 3 reads relation.r3, but
    // relation.r5 once ignored.
    relationLabel->setText(localizable(ignored ? "relation.r5" : fmt::format("relation.r{}", m_user->m_relation())));
    caption(*FriendButton, m_user->isFriend(), "relation.r3", "userinfo.relation_to_friend");
    caption(*EnemyButton, m_user->isEnemy(), "relation.r4", "userinfo.relation_to_enemy");
    engine::setActive(friendActive, m_user->isFriend());
    engine::setActive(friendInactive, !m_user->isFriend());
    engine::setActive(enemyActive, m_user->isEnemy());
    engine::setActive(enemyInactive, !m_user->isEnemy());
    RemoveButton->setInteractable(free && !m_user->isNobody());
    messageButton->setInteractable(free);
    banButton->setInteractable(free);
    // The ban and unban buttons take turns, so one of them is active at a time. For the own player
    // the ban button is off.
    banButton->object().setActive(!ignored);
    unbanButton->object().setActive(ignored);
    complaintButton->setInteractable(!me);
}

void RelationButtons::send(std::int32_t type, std::int32_t relation, bool ignore) {
    const auto message = ZQContactMessage::message(std::to_string(m_user->m_id()), type, "", m_user, "", "");
    message->m_relation = relation;
    message->m_ignore = ignore;
    ZQApplication::app()->contact()->send(message);
}

void RelationButtons::relate(std::int32_t relation) {
    if (!m_user) return;
    // With m_toggles, a press on the relation that already holds takes it back: the friend button
    // sends relationNeutral for a friend. A player for whom isNobody() holds is added as a
    // contact, any other one is changed.
    const bool back = m_toggles && m_user->m_relation() == relation;
    send(m_user->isNobody() ? ZQContactMessage::typeUserContactAdd : ZQContactMessage::typeUserContactChange,
         back ? ZQMUser::relationNeutral : relation);
}

void RelationButtons::onAddFriendTouch() {
    relate(ZQMUser::relationFriend);
}
void RelationButtons::onAddEnemyTouch() {
    relate(ZQMUser::relationEnemy);
}
void RelationButtons::onRemoveTouch() {
    if (m_user) ZQVContacts::deleteContact(m_user);
}

void RelationButtons::onBanTouch() {
    if (!m_user) return;
    // The message carries the present relation along, so that it tells of a change in the ignoring
    // alone. onUnbanTouch() does the same.
    send(ZQContactMessage::typeUserIgnoreAdd, m_user->m_relation(), true);
    showRelation();
}
void RelationButtons::onUnbanTouch() {
    if (!m_user) return;
    send(ZQContactMessage::typeUserIgnoreDel, m_user->m_relation());
    showRelation();
}

void RelationButtons::onMessageTouch() {
    if (!m_user) return;
    // Not before the contacts have come: the player may be a friend, and stays one.
    if (m_user->isNobody() && ZQApplication::app()->contact()->m_info)
        send(ZQContactMessage::typeUserContactAdd, ZQMUser::relationNeutral);
    // If the scene below shows the contacts, go back to it. Opened once more, they would look as if "Back" did nothing.
    auto& navigator = *ZQNavigatorBase::navigator();
    // Modals are not in the navigator's stack of scenes. From a modal, the last scene is therefore
    // the one below; from a scene, the last one is this scene itself, and the one before it is
    // wanted.
    const bool isScene = !object().findAbove<ZQVModal>();
    auto* below =
        dynamic_cast<ZQSCommunication*>(isScene ? navigator.PrevSceneInStack() : navigator.LastSceneInStack());
    // A new scene is also opened if the one below is a ZQSCommunication whose talkTo() returns
    // false.
    if (!below || !below->talkTo(m_user)) return gotoMessages(m_user);
    ZQVModalManager::manager()->modalHideAll();
    // If the buttons are in a modal, hiding it already uncovers the contacts; a scene has to be
    // left as well.
    if (isScene) navigator.sceneBack(false);
}

void RelationButtons::onComplaintTouch() {
    // The player is handed over here and not as the scene's argument, which stays empty. This
    // comes before the scene is opened, so that it can find the player from the start.
    ZQApplication::app()->contact()->m_userComplaint = m_user;
    gotoMessages({});
}

void RelationButtons::gotoMessages(const engine::Value& about) {
    // Opens the scene first: the table then closes the chat beside it, and opens it again when the player comes back.
    // If modalHideAll() had closed the chat before, the table wouldn't know of it.
    ZQNavigatorBase::navigator()->gotoScene("ZQSCommunication", about);
    ZQVModalManager::manager()->modalHideAll();
}
