/*
 * Builds the messages of chat rooms and writes them as one-line log entries. The shorter factories
 * with arguments pass their values on to the longest one, which also stamps the time of creation.
 * The factory without arguments leaves the fields at their defaults, so its messages have no time.
 */
#include "social/chat/ZQChatMessage.h"

#include "core/ZQCommon.h"
#include "models/ZQMUser.h"
#include "social/chat/ChatLine.h"

namespace ZQ::Modules::Chat {

using Message = ZQChatMessage::Message;

Message ZQChatMessage::zqMessage() {
    return std::make_shared<ZQChatMessage>();
}

Message ZQChatMessage::zqMessage(std::string room, std::int32_t type, std::string guid, User sender, User receiver,
                                 std::string text, std::int32_t gift, std::optional<std::string> path) {
    auto message = zqMessage();
    message->m_room = std::move(room);
    message->m_type = type;
    message->m_guid = std::move(guid);
    message->m_sender = std::move(sender);
    message->m_receiver = std::move(receiver);
    message->m_text = std::move(text);
    message->m_gift = gift;
    message->m_path = std::move(path);
    message->m_tick = ZQCommon::nowUtc();
    message->m_time = ZQCommon::nowUtcDateTime();
    return message;
}

Message ZQChatMessage::zqMessage(std::string room, std::int32_t type, std::string guid) {
    return zqMessage(std::move(room), type, std::move(guid), nullptr, nullptr, "");
}

Message ZQChatMessage::zqMessage(std::string room, std::int32_t type, std::string guid, std::string text) {
    return zqMessage(std::move(room), type, std::move(guid), ZQMUser::zqMe(), nullptr, std::move(text));
}

std::string ZQChatMessage::typeToCode(std::int32_t type) {
    // The type is the index, so the order has to follow ZQChatMessage::Type: typeRoomMessage is 8
    // and gives "chat.user.room.message". A type added to the enum needs its word at the same
    // place here.
    constexpr const char* codes[] = {"unknown",
                                     "enter",
                                     "leave",
                                     "info",
                                     "send",
                                     "room.del",
                                     "user.add",
                                     "user.del",
                                     "user.room.message",
                                     "user.room.invite",
                                     "user.personal.message",
                                     "user.room.gift",
                                     "user.personal.gift"};
    // Values outside the table, such as -1 or 13, fall back to entry 0 and give "chat.unknown".
    return std::string("chat.") + codes[type < 0 || type >= static_cast<std::int32_t>(std::size(codes)) ? 0 : type];
}

std::string ZQChatMessage::toXmlHistory() const {
    using line::attribute;
    // The text is URL encoded, so quotes or line breaks that a player typed can't end the
    // attribute or the line.
    std::string text = "<chat_history_message " + attribute("room", m_room) + attribute("code", typeToCode(m_type)) +
                       attribute("guid", m_guid) + attribute("tick", m_tick) + attribute("time", m_time) +
                       attribute("sender", m_sender) + attribute("receiver", m_receiver) +
                       attribute("text", ZQCommon::urlEncode(m_text));
    if (m_gift > 0) text += attribute("gift", std::int64_t{m_gift});
    // Tested for presence, not for content: a path that is set but empty is still written.
    if (m_path) text += attribute("path", *m_path);
    return text + "/>";
}

}  // namespace ZQ::Modules::Chat
