/*
 * Builds the events of the contact list and writes them out as text. The seven-argument message()
 * fills the fields and the stamp; the shorter overloads and the gift, award and competition makers
 * choose the sender or receiver and pass through it, the first two adding their record and period
 * afterwards. The code tables turn type and relation into words for toXmlHistory(), which renders
 * a finished message as one XML element.
 */
#include "social/chat/ZQContactMessage.h"

#include "core/ZQCommon.h"
#include "models/ZQMAward.h"
#include "models/ZQMGift.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "social/chat/ChatLine.h"

namespace ZQ::Modules::Chat {

using ContactMessagePtr = ZQContactMessage::Message;

ContactMessagePtr ZQContactMessage::message() {
    return std::make_shared<ZQContactMessage>();
}

// Relation, ignore flag, m_new and m_date keep their defaults here, so the result counts as unread
// until a caller sets m_new to 0.
ContactMessagePtr ZQContactMessage::message(std::string room, std::int32_t type, std::string guid, User sender,
                                            User receiver, std::string text, std::string context) {
    auto result = message();
    result->m_room = std::move(room);
    result->m_type = type;
    result->m_guid = std::move(guid);
    result->m_sender = std::move(sender);
    result->m_receiver = std::move(receiver);
    result->m_text = std::move(text);
    result->m_context = std::move(context);
    result->m_tick = ZQCommon::nowUtc();
    result->m_time = ZQCommon::nowUtcDateTime();
    return result;
}

ContactMessagePtr ZQContactMessage::message(std::string room, std::int32_t type, std::string guid, User receiver,
                                            std::string text, std::string context) {
    return message(std::move(room), type, std::move(guid), ZQMUser::zqMe(), std::move(receiver), std::move(text),
                   std::move(context));
}

// For events without people or text: both users are null, so code that reads m_sender or
// m_receiver has to allow for it.
ContactMessagePtr ZQContactMessage::message(std::string room, std::int32_t type, std::string guid) {
    return message(std::move(room), type, std::move(guid), nullptr, nullptr, "", "");
}

ContactMessagePtr ZQContactMessage::messageGift(std::string room, std::int32_t type, std::string guid, const User&,
                                                User receiver, std::string text, std::string context, std::int32_t gift,
                                                std::int32_t period) {
    // The receiver is copied, not moved, because the gift's record below needs it too.
    auto result = message(std::move(room), type, std::move(guid), receiver, std::move(text), std::move(context));
    result->m_gift = ZQMUserGift::zqGift(gift, receiver);
    result->m_period = period;
    return result;
}

ContactMessagePtr ZQContactMessage::messageAward(std::string room, std::int32_t type, std::string guid, const User&,
                                                 User receiver, std::string text, std::string context,
                                                 std::int32_t award, std::int32_t period) {
    auto result = message(std::move(room), type, std::move(guid), receiver, std::move(text), std::move(context));
    result->m_award = ZQMUserAward::zqAward(award, receiver);
    result->m_period = period;
    return result;
}

ContactMessagePtr ZQContactMessage::messageCompetition(std::string room, std::int32_t type, std::string guid,
                                                       User sender, const User&, std::string text,
                                                       std::string context) {
    return message(std::move(room), type, std::move(guid), std::move(sender), ZQMUser::zqMe(), std::move(text),
                   std::move(context));
}

// The type is the index, so the table must follow the order of the Type enum: 12 gives
// contact.message, while -1 falls back to index 0, contact.unknown. Types 1 and 10 both read
// contact.online, so a code can't be turned back into its type.
std::string ZQContactMessage::typeToCode(std::int32_t type) {
    constexpr const char* codes[] = {"unknown", "online", "offline", "info",      "send",   "add",
                                     "change",  "del",    "ignore",  "unignore",  "online", "offline",
                                     "message", "award",  "gift",    "ompetition"};  // support's tools know it so
    return std::string("contact.") + codes[type < 0 || type >= static_cast<std::int32_t>(std::size(codes)) ? 0 : type];
}

// Index 0 is a real relation, nobody, so a number outside the table gets a word of its own: 3
// gives relation.friend, 6 gives relation.unknown.
std::string ZQContactMessage::relationToCode(std::int32_t relation) {
    constexpr const char* codes[] = {"nobody", "self", "neutral", "friend", "enemy", "ignore"};
    const bool known = relation >= 0 && relation < static_cast<std::int32_t>(std::size(codes));
    return std::string("relation.") + (known ? codes[relation] : "unknown");
}

std::string ZQContactMessage::toXmlHistory() const {
    using line::attribute;
    // The free text is URL-encoded so that quotes or angle brackets in it can't break the element.
    std::string text = "<contact_history_message " + attribute("room", m_room) + attribute("code", typeToCode(m_type)) +
                       attribute("guid", m_guid) + attribute("tick", m_tick) + attribute("time", m_time) +
                       attribute("relation", relationToCode(m_relation)) + attribute("sender", m_sender) +
                       attribute("receiver", m_receiver) + attribute("text", ZQCommon::urlEncode(m_text));
    const auto keepsake = [&text](const char* name, const auto& record, const auto& entry) {
        // The value joins the entry's id and the record's id: entry 7 in record 31 gives 7.31, and
        // a record without its entry gives 0.31.
        text += attribute(name, fmt::format("{}.{}", entry ? entry->m_id() : 0, record->m_id()));
    };
    if (m_award) keepsake("award", m_award, m_award->m_award);
    if (m_gift) keepsake("gift", m_gift, m_gift->m_gift);
    return text + "/>";
}

}  // namespace ZQ::Modules::Chat
