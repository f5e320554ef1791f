/*
 * Keeps one player's view of a chat room: who is in it and what was said. open() sets the room,
 * and enter() asks the server to let the player in; sending, receiving and info() work from its
 * answer until the player has left or the room is deleted. Answers and pushes become messages that
 * pass through raise(), which drops repeated ones, stores the others and raises an event. Pushes
 * that come before the answer wait in `early_`. s_chatHistory and s_unheard are sorted by room
 * name, and close() doesn't empty them, so the next visit can go on from them.
 */
#include "social/chat/ZQChat.h"

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "models/ZQMRoom.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"
#include "social/chat/ChatLine.h"
#include "social/chat/ZQChatMessage.h"

namespace ZQ::Modules::Chat {

std::shared_ptr<ZQChat> ZQChat::zqChat() {
    auto chat = std::make_shared<ZQChat>();
    chat->create();
    return chat;
}

std::shared_ptr<ZQChat> ZQChat::chat(const std::string& name, const std::string& password) {
    auto chat = zqChat();
    return chat->open(name, password) ? chat : nullptr;
}

void ZQChat::onDestroy() {
    close();
    ZQObject::onDestroy();
}

std::string ZQChat::eventName() const {
    return fmt::format("/event/chat/{}/{}", m_name, uniqueId());
}

bool ZQChat::open(const std::string& name, const std::string& password) {
    // A room may be opened again under its own name, which resets the state of entering. Another
    // name needs close() first.
    if (isOpen() && m_name != name) return false;
    m_name = name;
    m_password = password;
    m_enter = m_info = m_infoRun = entering_ = false;
    m_historyLength = 50000;
    eventSign(ZQSession::eventWake, &ZQChat::onBack);
    eventSign(ZQSession::eventReconnect, &ZQChat::onBack);
    eventSign(ZQSession::eventClose, &ZQChat::onEnd);
    eventSign(ZQSession::eventShutdown, &ZQChat::onEnd);
    return true;
}

bool ZQChat::close() {
    // Messages still waiting for the answer to enter() are kept for the next visit. This must come
    // before the name is cleared, as it is the key.
    if (!early_.empty()) s_unheard[m_name] = std::exchange(early_, {});
    m_enter = m_info = m_infoRun = entering_ = false;
    m_name.clear();
    m_password.clear();
    m_history.clear();
    m_receive.clear();
    m_users.clear();
    eventUnsignAll();
    eventUnscheduleAll();
    return true;
}

void ZQChat::onEnd(ZQEvent& e) {
    if (e.isOk()) close();
}

/// Requests on their way were dropped, and the server didn't tell who came and left meanwhile: asks again.
void ZQChat::onBack(ZQEvent& e) {
    // info() sends nothing while either flag is set: one stands for a request on its way, the
    // other for a list that is up to date.
    m_info = m_infoRun = false;
    // The player was in the room before the break, so addPushed() won't mark what the server
    // repeats now as old.
    been_ |= m_enter;
    if (e.isError()) return;
    // If the request to enter was lost, it is sent again from here: enter() would do nothing,
    // since `entering_` is still set.
    if (!entering_) return void(info());
    m_users.clear();
    ask("/chat/user_add", true, "enter", &ZQChat::onEnter);
}

/// Sends a request about the room; if `own`, about the own player in it.
bool ZQChat::ask(const char* path, bool own, const char* did, void (ZQChat::*answered)(ZQEvent&)) {
    const auto data = zqData("data");
    // The answer brings this data back, and isAnswer() compares the room in it with the present
    // one. So an answer that comes after a change of room is ignored.
    data->attrAdd("room.id", m_name);
    if (answered == &ZQChat::onEnter) data->attrAdd("room.password", ZQCommon::urlEncode(m_password));
    auto* session = ZQApplication::app()->session();
    if (own) data->attrAdd("room.user_id", session->id());
    logMsg(fmt::format("{} '{}'", did, m_name));
    session->sendServer(path, data, this, answered);
    return true;
}

bool ZQChat::enter() {
    if (!isOpen() || m_enter) return false;
    // The first request is still on its way, so a second call succeeds without sending another.
    if (entering_) return true;
    m_users.clear();
    m_receive.clear();
    m_history.clear();
    // Takes the messages that close() has kept out of the map, so that they are handled once.
    if (const auto unheard = s_unheard.extract(m_name)) early_ = unheard.mapped();
    been_ = !s_chatHistory[m_name].empty();
    entering_ = true;
    // Before the request goes out, so that no push is missed between the server's letting the
    // player in and its answer.
    follow(true);
    return ask("/chat/user_add", true, "enter", &ZQChat::onEnter);
}

bool ZQChat::info() {
    if (!isOpen() || !m_enter) return false;
    // Entering already brings the list of users, so a request goes out only after onBack() has
    // cleared `m_info`. If it fails, the flag stays clear and the next call asks again.
    if (m_infoRun) return true;
    if (m_info) return false;
    m_infoRun = true;
    return ask("/chat/room_info", false, "info", &ZQChat::onInfo);
}

bool ZQChat::leave() {
    // Also while the request to enter has no answer: the server may have let the player in.
    return isOpen() && (m_enter || entering_) && ask("/chat/user_del", true, "leave", &ZQChat::onLeave);
}

bool ZQChat::isAnswer(const ZQEvent& e) const {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    return isOpen() && request && request->cmd()->attr("room.id") == m_name;
}

void ZQChat::takeUsers(const ZQEvent& e) {
    // Users who came after the player asked to enter may not be in the answer yet, so they stay.
    if (m_enter) m_users.clear();
    // Set after the test above, which needs the old value. If user 7 came while the player was
    // entering and the answer lists 3 and 5, all three are kept. When info() is answered,
    // `m_enter` is already set, and just 3 and 5 remain.
    m_enter = m_info = true;
    const auto answer = e.m_data.as<ZQSessionRequest>()->msg();
    const auto list = answer ? answer->node("room.users") : nullptr;
    for (const auto& node : list ? list->m_nodes : std::vector<ZQDataPtr>()) {
        const std::int32_t id = node->attrInt("id");
        m_users[id] = ZQMUser::zqUser(id);
    }
}

/// Whether the history has this message already: the server repeats the last ones to a player who enters a room or
/// comes back to it.
bool ZQChat::isKnown(const ZQChatMessage& message) const {
    // Messages without a date are live, so the same text said twice appears twice. The date itself
    // isn't compared: the stored message may have come live, without one.
    return !message.m_date.empty() && std::any_of(m_history.begin(), m_history.end(), [&message](const Message& one) {
        return one->m_type == message.m_type && one->m_sender == message.m_sender && one->m_text == message.m_text &&
               one->m_guid == message.m_guid;
    });
}

void ZQChat::raise(const ZQEvent& e, const Message& message) {
    // A failed action is reported with its error but not stored. A successful one is stored before
    // the event, so that a listener can already fetch it with receive().
    if (isKnown(*message)) return;
    if (e.isOk()) messageToHistory(message);
    eventSend(eventName(), message, e.m_error);
}

void ZQChat::onEnter(ZQEvent& e) {
    // After onBack() has asked again, two answers may come. Once one has let the player in, the
    // other is ignored.
    if (m_enter || !isAnswer(e)) return;
    entering_ = false;
    const auto me = ZQMUser::zqUser(e.m_data.as<ZQSessionRequest>()->cmd()->attrInt("room.user_id"));
    const Messages& said = s_chatHistory[m_name];
    // The earlier visits' messages must be in the history before `early_` is handled below, or
    // isKnown() wouldn't recognize those that the server repeats.
    m_history.insert(m_history.end(), said.begin(), said.end());
    if (e.isOk()) {
        takeUsers(e);
    } else {
        // The player isn't in the room, so its pushes are no longer wanted, nor those that were
        // waiting.
        follow(false);
        early_.clear();
    }
    raise(e, ZQChatMessage::zqMessage(m_name, ZQChatMessage::typeEnter, "", me, nullptr, ""));
    // Handled after the message of entering, in the order in which they came. Each is taken out
    // before raise(), because a listener may leave or close the room: then the loop ends, and
    // close() keeps the rest for the next visit.
    while (m_enter && !early_.empty()) {
        const Message message = std::move(early_.front());
        early_.pop_front();
        raise(e, message);
    }
}

void ZQChat::onInfo(ZQEvent& e) {
    m_infoRun = false;
    if (!m_enter || !isAnswer(e)) return;
    if (e.isOk()) takeUsers(e);
    raise(e, ZQChatMessage::zqMessage(m_name, ZQChatMessage::typeInfo, ""));
}

void ZQChat::onLeave(ZQEvent& e) {
    if (!m_enter || !isAnswer(e)) return;
    const auto leaver = user(e.m_data.as<ZQSessionRequest>()->cmd()->attrInt("room.user_id"));
    if (!leaver) return;
    // If leaving failed, the player stays in the room, and the event carries the error.
    if (e.isOk()) {
        follow(false);
        // From here on receive() returns nothing, so the message of leaving reaches listeners
        // through the event.
        m_enter = m_info = false;
    }
    raise(e, ZQChatMessage::zqMessage(m_name, ZQChatMessage::typeLeave, "", leaver, nullptr, ""));
}

ZQChat::User ZQChat::user(std::int32_t userId) const {
    const User* found = m_users.find(userId);
    return found ? *found : nullptr;
}

bool ZQChat::send(const Message& message, std::shared_ptr<ZQCallback> answered) {
    if (!isOpen() || !m_enter || !message) return false;
    auto* session = ZQApplication::app()->session();
    // Changes the caller's message. The sender is looked up among the users in the room, so
    // nothing is sent if the own player isn't in that list.
    message->m_sender = user(session->id());
    if (!message->m_sender) return false;
    const bool gift = message->m_type == ZQChatMessage::typeRoomGift;
    if (!gift && message->m_type != ZQChatMessage::typeRoomMessage) return false;
    // The cut text also stays in the caller's message.
    message->m_text = utf16::first(message->m_text, line::longest);
    const auto data = zqData("data");
    data->attrAdd("message.room_id", m_name);
    data->attrAdd("message.user_from_id", session->id());
    data->attrAdd("message.personal", 0);
    if (gift) data->attrAdd("message.gift_id", message->m_gift);
    // With the language "en", "Hi" is sent as "_lang=en_Hi". addPushed() takes the mark off again,
    // and tells by it a typed text from an invitation.
    data->attrAdd("message.text",
                  fmt::format("_lang={}_{}", ZQLocalizator::language(), ZQCommon::urlEncode(message->m_text)));
    logMsg(fmt::format("send {}to room '{}'", gift ? "gift " : "", m_name));
    // The history isn't touched here: messages get into it through raise().
    return session->sendServer("cmd_cts", gift ? "/chat/room_gift" : "/chat/room_message", data, std::move(answered));
}

ZQChat::Message ZQChat::receive() {
    if (!isOpen() || !m_enter || m_receive.empty()) return nullptr;
    // Taken from the list of unfetched messages only. The history keeps it.
    auto oldest = std::move(m_receive.front());
    m_receive.pop_front();
    return oldest;
}

void ZQChat::messageToHistory(const Message& message) {
    // The new message goes to what receive() hands out, to this visit's history and to the one
    // that outlasts it. Each list is cut by itself: at a limit of 50000, message 50001 pushes out
    // the first. A negative limit means none.
    for (Messages* list : {&m_receive, &m_history, &s_chatHistory[m_name]}) {
        list->push_back(message);
        while (m_historyLength >= 0 && list->size() > static_cast<std::size_t>(m_historyLength)) list->pop_front();
    }
    line::log(*this, message->toXmlHistory());
}

// Pushes from the server about the room

void ZQChat::follow(bool follows) {
    // One table serves for both signing and unsigning, so that no handler stays behind. A new kind
    // of push belongs here.
    const std::pair<const char*, void (ZQChat::*)(ZQEvent&)> pushes[] = {
        {"/chat/user_add", &ZQChat::onUserAdd},         {"/chat/user_del", &ZQChat::onUserDel},
        {"/chat/room_message", &ZQChat::onRoomMessage}, {"/chat/user_message", &ZQChat::onUserMessage},
        {"/chat/room_gift", &ZQChat::onRoomGift},       {"/chat/user_gift", &ZQChat::onUserGift},
        {"/chat/room_del", &ZQChat::onRoomDel}};
    for (const auto& [path, handler] : pushes) follows ? eventSign(path, handler) : eventUnsign(path, handler);
}

ZQDataPtr ZQChat::pushed(const ZQEvent& e, const char* room) const {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    // Own requests use some of the same paths, such as "/chat/user_add" for entering. A request
    // that has an answer is therefore no push, and gives null like a push for another room.
    const auto data = isOpen() && request && !request->msg(true) ? request->cmd() : nullptr;
    return data && data->attr(room) == m_name ? data : nullptr;
}

void ZQChat::onUserAdd(ZQEvent& e) {
    const auto data = pushed(e, "user.room_id");
    const std::int32_t id = data ? data->attrInt("user.id") : 0;
    // A user who is already in the list isn't announced again. Before the player is let in, a
    // newcomer is noted without a message, and takeUsers() keeps them.
    if (!data || m_users.contains(id)) return;
    const auto newcomer = m_users[id] = ZQMUser::zqUser(id);
    if (m_enter) raise(e, ZQChatMessage::zqMessage(m_name, ZQChatMessage::typeUserAdd, "", newcomer, nullptr, ""));
}

void ZQChat::onUserDel(ZQEvent& e) {
    const auto data = pushed(e, "user.room_id");
    // Looked up before the erasing, since the message still needs the user. Somebody who isn't in
    // the list leaves without a message.
    const auto leaver = data ? user(data->attrInt("user.id")) : nullptr;
    if (!leaver) return;
    m_users.erase(leaver->m_id());
    if (m_enter) raise(e, ZQChatMessage::zqMessage(m_name, ZQChatMessage::typeUserDel, "", leaver, nullptr, ""));
}

/// Replaces the text of an invitation to a table by words for the player, and returns the table's path. Returns
/// nothing, and keeps the text, if it is no invitation.
static std::optional<std::string> invitation(std::string& text) {
    constexpr std::string_view begin = "<data>";
    const auto data = text.size() > begin.size() && text.starts_with(begin) ? zqDataFromString(text) : nullptr;
    if (!data) return {};
    const auto room = ZQMRoom::zqRoom();
    // For the handle "poker", the room "12" and the id "7", this is "/poker/12", and the function
    // returns "/poker/12/7". Missing attributes leave their part empty.
    const std::string path =
        fmt::format("/{}/{}", data->attr("invite.handle").value_or(""), data->attr("invite.room").value_or(""));
    // Must come before the room's name is read below. The bet is divided by 100, so 250 is shown
    // as 2.5.
    room->setPath(path);
    text = fmt::format(fmt::runtime(ZQLocalizator::text("chat.invite")), room->m_name,
                       data->attr("invite.count").value_or(""), data->attrDouble("invite.bet") / 100);
    return fmt::format("{}/{}", path, data->attr("invite.id").value_or(""));
}

void ZQChat::addPushed(const ZQEvent& e, std::int32_t type) {
    const bool personal = type == ZQChatMessage::typeUserMessage || type == ZQChatMessage::typeUserGift;
    const auto data = pushed(e);
    const std::string date = data ? data->attr("message.date").value_or("") : "";
    // The answer that lets the player in names the users in the room. Before that, whoever has sent a message is one.
    // The sender of a repeated message may have left.
    const auto person = [&](const char* id) {
        return m_enter && date.empty() ? user(data->attrInt(id)) : ZQMUser::zqUser(data->attrInt(id));
    };
    const auto sender = data ? person("message.user_from_id") : nullptr;
    const auto receiver = data && personal ? person("message.user_to_id") : nullptr;
    // There is no sender if this is no push for this room, or if a live message comes from
    // somebody who isn't in it. A personal message needs its receiver as well.
    if (!sender || sender->m_ignore() || (personal && !receiver)) return;
    const std::string sent = ZQCommon::urlDecode(data->attr("message.text").value_or(""));
    std::string text = line::withoutLanguage(sent);
    // A text that a player typed begins with a language mark. It is no invitation, whatever it looks like.
    const auto path = type == ZQChatMessage::typeRoomMessage && text == sent ? invitation(text) : std::nullopt;
    const auto message = ZQChatMessage::zqMessage(m_name, type, data->attr("message.guid").value_or(""), sender,
                                                  receiver, std::move(text), data->attrInt("message.gift"), path);
    message->m_date = date;
    // Only repeated messages have a date. On a first visit they were said before the player came,
    // so they are old. For a player who has been here, those not yet in the history are ones they
    // missed, and count as new.
    message->m_old = !date.empty() && !been_;
    if (m_enter)
        raise(e, message);
    else if (e.isOk())
        early_.push_back(message);
}

void ZQChat::onRoomMessage(ZQEvent& e) {
    addPushed(e, ZQChatMessage::typeRoomMessage);
}
void ZQChat::onUserMessage(ZQEvent& e) {
    addPushed(e, ZQChatMessage::typeUserMessage);
}
void ZQChat::onRoomGift(ZQEvent& e) {
    addPushed(e, ZQChatMessage::typeRoomGift);
}
void ZQChat::onUserGift(ZQEvent& e) {
    addPushed(e, ZQChatMessage::typeUserGift);
}

void ZQChat::onRoomDel(ZQEvent& e) {
    // Ignored before the player is let in. Afterwards the state changes as in onLeave(), but the
    // chat isn't closed: its name and history are kept.
    if (!m_enter || !pushed(e, "room.id")) return;
    if (e.isOk()) {
        follow(false);
        m_enter = m_info = false;
    }
    raise(e, ZQChatMessage::zqMessage(m_name, ZQChatMessage::typeRoomDel, ""));
}

}  // namespace ZQ::Modules::Chat
