#pragma once
#include <deque>

#include "models/OrderedMap.h"
#include "social/chat/Conversation.h"
#include "ui/Waiting.h"

namespace ZQ::Modules::Chat {
class ZQChat;
class ZQChatMessage;
}  // namespace ZQ::Modules::Chat
using ZQ::Modules::Chat::ZQChat;
using ZQ::Modules::Chat::ZQChatMessage;

/// Shows a chat room: its messages, the users in it, and an input. Views of one room share its ZQChat, and the last one
/// to close leaves the room. A table's room belongs to the table: closing its view doesn't leave the room.
class ZQVChat : public Conversation {
public:
    /// The lobby's room.
    static constexpr const char* lobby = "1";

    void onAwake() override;
    void onStart() override;
    void onRetire() override;
    void chatOpen(const std::string& name, const std::string& password);
    void chatConnect(const std::shared_ptr<ZQChat>& chat);
    void chatClose();
    void chatReopen();
    void chatUpdate();

    void onUserShortPress(const User& user);
    void onUserLongPress(const User& user);

    engine::Template<MessageCell> m_chatUserMessageToAllCell, m_chatMyMessageToAllCell;
    /// Whether it is shown at a table, which stays in view.
    bool m_chatGame = false;
    std::int32_t m_gameId = 0;
    std::shared_ptr<ZQChat> m_chat;
    std::string m_chatName;
    ZQ::Models::OrderedMap<engine::WeakRef<ZQVChatUserCellHolder>, std::int32_t> m_users;
    std::deque<std::pair<std::shared_ptr<ZQChatMessage>, engine::WeakRef<MessageCell>>> m_messages;

protected:
    bool sendMessage(const std::string& text) override;
    void engineEnabled() override;

private:
    void follow();
    void wait();
    void clearUsers();
    void clearMessages();
    void addUsers();
    void addUser(const User& user);
    void delUser(const User& user);
    void addMessages();
    bool addMessage(const std::shared_ptr<ZQChatMessage>& message);
    void onChatEvent(ZQEvent& e);

    bool own_ = false;     // chatOpen() opened the room, so the last view leaves it
    std::string hurried_;  // the text that the player sent before the server let them in
    bool m_needUpdate = false;
    Waiting m_waiting{*this};
};
