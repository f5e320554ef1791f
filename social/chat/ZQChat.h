#pragma once
#include <deque>
#include <map>

#include "core/Names.h"
#include "core/ZQObject.h"
#include "models/OrderedMap.h"

namespace ZQ::Modules::Chat {

class ZQChatMessage;

/// One chat room: who is there, what is said, and a way to say something. All
/// that happens becomes a message of the room's event. What was said stays
/// known after the room was left.
class ZQChat : public ZQObject {
public:
    using User = std::shared_ptr<ZQMUser>;
    using Message = std::shared_ptr<ZQChatMessage>;
    using Messages = std::deque<Message>;

    static std::shared_ptr<ZQChat> zqChat();
    /// An open one, or none.
    static std::shared_ptr<ZQChat> chat(const std::string& name, const std::string& password);

    void onDestroy() override;
    bool open(const std::string& name, const std::string& password);
    /// The room of a table.
    bool open(std::int32_t roomId) { return open(std::to_string(roomId), ""); }
    bool isOpen() const { return !m_name.empty(); }
    bool isEnter() const { return m_enter; }
    bool isInfo() const { return m_info; }
    bool enter();
    /// Asks who is there, unless it is known. True while the question is on its
    /// way.
    bool info();
    bool leave();
    /// Says something to the room, or gives it something. A text that is too long
    /// is cut. What was said comes back as a push; the answer only tells whether it
    /// went out.
    bool send(const Message& message, std::shared_ptr<ZQCallback> answered = nullptr);
    /// Forgets the room without leaving it.
    bool close();

    std::string eventName() const;
    std::string eventName(const std::string& name) const { return eventName() + "/" + name; }
    User user(std::int32_t userId) const;
    /// The oldest message that was not taken yet.
    Message receive();
    void messageToHistory(const Message& message);
    static void historyClear() {
        s_chatHistory.clear();
        s_unheard.clear();
    }

    /// What was said in each room, the oldest first.
    static inline std::map<std::string, Messages> s_chatHistory;
    /// What reached a chat that closed before it was let in. The next one of its room tells it.
    static inline std::map<std::string, Messages> s_unheard;

    std::string m_name, m_password;
    bool m_enter = false;
    Messages m_receive, m_history;
    /// Below 0 there is no limit.
    std::int32_t m_historyLength = 50000;
    Models::OrderedMap<User, std::int32_t> m_users;
    /// It is known who is there; it has been asked.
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
    void onSaid(ZQEvent& e);
    void onRoomMessage(ZQEvent& e);
    void onUserMessage(ZQEvent& e);
    void onRoomGift(ZQEvent& e);
    void onUserGift(ZQEvent& e);
    void onRoomDel(ZQEvent& e);

    /// The wish to enter that nobody has answered, and what was said since.
    bool entering_ = false;
    Messages early_;
    bool been_ = false;  // here before: what he didn't hear is news
};

}  // namespace ZQ::Modules::Chat

using ZQ::Modules::Chat::ZQChat;
