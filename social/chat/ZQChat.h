#pragma once
#include <deque>
#include <map>

#include "core/Names.h"
#include "core/ZQObject.h"
#include "models/OrderedMap.h"

namespace ZQ::Modules::Chat {

class ZQChatMessage;

/// One chat room: the users in it, its messages, and a way to send some. Whatever happens is raised as eventName() with
/// a ZQChatMessage. s_chatHistory keeps the messages after the room was left.
class ZQChat : public ZQObject {
public:
    using User = std::shared_ptr<ZQMUser>;
    using Message = std::shared_ptr<ZQChatMessage>;
    using Messages = std::deque<Message>;

    static std::shared_ptr<ZQChat> zqChat();
    /// Returns a chat that is open; null if it can't be opened.
    static std::shared_ptr<ZQChat> chat(const std::string& name, const std::string& password);

    void onDestroy() override;
    bool open(const std::string& name, const std::string& password);
    /// Opens the room of a table.
    bool open(std::int32_t roomId) { return open(std::to_string(roomId), ""); }
    bool isOpen() const { return !m_name.empty(); }
    bool isEnter() const { return m_enter; }
    bool isInfo() const { return m_info; }
    bool enter();
    /// Asks the server who is in the room, unless that is known. Returns true while the request is on its way.
    bool info();
    bool leave();
    /// Sends a text or a gift to the room. Cuts a text that is too long. The server repeats the message as a push; its
    /// answer only tells whether the message went out.
    bool send(const Message& message, std::shared_ptr<ZQCallback> answered = nullptr);
    /// Forgets the room without leaving it.
    bool close();

    std::string eventName() const;
    std::string eventName(const std::string& name) const { return eventName() + "/" + name; }
    User user(std::int32_t userId) const;
    /// Takes the oldest message that was not taken yet; null if there is none.
    Message receive();
    void messageToHistory(const Message& message);
    static void historyClear() {
        s_chatHistory.clear();
        s_unheard.clear();
    }

    /// The messages of each room, the oldest first.
    static inline std::map<std::string, Messages> s_chatHistory;
    /// Messages that reached a chat which closed before it was let in. The next chat of the same room raises them.
    static inline std::map<std::string, Messages> s_unheard;

    std::string m_name, m_password;
    bool m_enter = false;
    Messages m_receive, m_history;
    /// Below 0 there is no limit.
    std::int32_t m_historyLength = 50000;
    Models::OrderedMap<User, std::int32_t> m_users;
    /// m_info: whether it is known who is in the room. m_infoRun: whether a request for that is on its way.
    bool m_info = false, m_infoRun = false;

private:
    void follow(bool follows);
    bool ask(const char* path, bool own, const char* did, void (ZQChat::*answered)(ZQEvent&));
    bool isAnswer(const ZQEvent& e) const;
    void takeUsers(const ZQEvent& e);
    bool isKnown(const ZQChatMessage& message) const;
    void raise(const ZQEvent& e, const Message& message);
    ZQDataPtr pushed(const ZQEvent& e, const char* room = "message.room_id") const;
    void addPushed(const ZQEvent& e, std::int32_t type);

    void onBack(ZQEvent& e);
    void onEnd(ZQEvent& e);
    void onEnter(ZQEvent& e);
    void onInfo(ZQEvent& e);
    void onLeave(ZQEvent& e);
    void onUserAdd(ZQEvent& e);
    void onUserDel(ZQEvent& e);
    void onRoomMessage(ZQEvent& e);
    void onUserMessage(ZQEvent& e);
    void onRoomGift(ZQEvent& e);
    void onUserGift(ZQEvent& e);
    void onRoomDel(ZQEvent& e);

    /// Whether a request to enter has no answer yet.
    bool entering_ = false;
    /// Messages received before the server has let the player in.
    Messages early_;
    bool been_ = false;  // the player was here before: messages missed since are new
};

}  // namespace ZQ::Modules::Chat

using ZQ::Modules::Chat::ZQChat;
