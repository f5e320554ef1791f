#pragma once
#include "core/Names.h"
#include "ui/ZQVObject.h"

class ZQVRelation;
namespace engine {
class Button;
class Text;
}  // namespace engine

/// Shows whether a player is a friend or an enemy, or ignored, with buttons to change that, to write and to complain.
class RelationButtons : public ZQVObject {
public:
    void setUser(std::shared_ptr<ZQMUser> user);
    void onAddFriendTouch();
    void onAddEnemyTouch();
    void onRemoveTouch();
    void onMessageTouch();
    void onBanTouch();
    void onUnbanTouch();
    void onComplaintTouch();

    engine::WeakRef<ZQVRelation> m_relation;
    engine::WeakRef<engine::Text> relationLabel;
    engine::WeakRef<engine::Button> FriendButton, EnemyButton, RemoveButton, messageButton, banButton, unbanButton,
        complaintButton;
    /// The first two show whether the player is a friend, the others whether they are an enemy.
    engine::WeakRef<engine::Object> friendActive, friendInactive, enemyActive, enemyInactive;
    /// Whether a press on "friend" or "enemy" also takes that back. Otherwise only "remove" does.
    bool m_toggles = false;

private:
    void showRelation();
    void onContact(ZQEvent& e);
    void relate(std::int32_t relation);
    void send(std::int32_t type, std::int32_t relation, bool ignore = false);
    void gotoMessages(const engine::Value& about);

    std::shared_ptr<ZQMUser> m_user;
};
