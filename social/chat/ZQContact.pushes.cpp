// Pushes from the server about contacts.
#include "social/chat/ZQContact.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "models/ZQMUser.h"
#include "session/ZQSessionRequest.h"
#include "social/chat/ChatLine.h"
#include "social/chat/ZQContactMessage.h"

namespace ZQ::Modules::Chat {

using Type = ZQContactMessage::Type;

// Applies the server's pushes about presence, relations and texts to the players and lists, then
// raises a message for each change. The handlers get their data through pushed(), which gives null
// unless the contacts are open and online and the event carries a ZQSessionRequest. Those that
// change the list go through noteChange(), which also records the player in changed_ and ends a
// pending entry in adding_. Private texts and broadcasts meet in text(), which drops signals and
// repeats. A player's state is updated before the message is raised, so that listeners see the new
// state.
ZQDataPtr ZQContact::pushed(const ZQEvent& e) const {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    return isOpen() && m_online && request ? request->cmd() : nullptr;
}

/// Notes whom the push is about: it is newer than a list that was asked for before.
ZQDataPtr ZQContact::noteChange(const ZQEvent& e) {
    const auto data = pushed(e);
    if (!data) return data;
    // Noted before the handler looks at the push, so it counts even if onUserAdd() then finds the
    // relation unchanged.
    changed_.insert(data->attrInt("contact.user"));
    adding_.erase(data->attrInt("contact.user"));
    return data;
}

// The room is the other player's id in both directions: if the own player is 5, a text from 5 to 9
// and one from 9 to 5 both get room "9", and so share one history. `from` must not be null; `to`
// may be.
static ZQContact::Message news(const ZQDataPtr& data, std::int32_t type, const ZQContact::User& from,
                               const ZQContact::User& to) {
    const auto& other = from->isSelf() && to ? to : from;
    return ZQContactMessage::message(std::to_string(other->m_id()), type, data->attr("contact.guid").value_or(""), from,
                                     to, "", "");
}

// Uses pushed() rather than noteChange(), because coming online doesn't alter the list of
// contacts. Players whom user() doesn't find are passed over.
void ZQContact::setPresence(ZQEvent& e, bool online) {
    const auto data = pushed(e);
    const auto about = data ? user(data->attrInt("contact.user")) : nullptr;
    if (!about) return;
    about->m_online(online);
    raise(news(data, online ? Type::typeUserOnline : Type::typeUserOffline, about, m_user), e.m_error, true);
}

void ZQContact::onUserAdd(ZQEvent& e) {
    const auto data = noteChange(e);
    if (!data) return;
    const std::int32_t relation = relationInt(data->attr("contact.type").value_or("")),
                       id = data->attrInt("contact.user");
    // A push that repeats a known relation raises nothing.
    if (const auto known = user(id); known && known->m_relation() == relation) return;
    const auto about = ZQMUser::zqUser(id);
    m_usersContact[id] = about;
    // Creates an empty history, as everybody listed has one even before the first message.
    m_historyUser[id];
    // Ignoring is a flag of its own beside the relation, so an ignored player gets relationNobody
    // and m_ignore. The message below still carries relationIgnore, which tells listeners what
    // happened.
    about->m_relation(relation == relationIgnore ? relationNobody : relation);
    if (relation == relationIgnore) about->m_ignore(true);
    about->m_online(data->attr("contact.state") == "online");
    const auto message = news(data, Type::typeUserContactAdd, about, m_user);
    message->m_relation = relation;
    if (!m_userCurrent) m_userCurrent = about;
    raise(message, e.m_error, true);
}

void ZQContact::onUserChange(ZQEvent& e) {
    const auto data = noteChange(e);
    if (!data) return;
    // A player who was removed a moment before is a contact again.
    const User* known = m_usersContact.find(data->attrInt("contact.user"));
    if (!known) return onUserAdd(e);
    // A copy, not the pointer into the list: the player stays valid even if a listener of the
    // raised event changes m_usersContact.
    const User about = *known;
    about->m_relation(relationInt(data->attr("contact.type").value_or("")));
    about->m_online(data->attr("contact.state") == "online");
    const auto message = news(data, Type::typeUserContactChange, about, m_user);
    message->m_relation = about->m_relation();
    raise(message, e.m_error, true);
}

// Leaves taking the player out of the lists to removed(). The message carries the relation that
// the push names, while the player's own isn't touched here.
void ZQContact::onUserDel(ZQEvent& e) {
    const auto data = noteChange(e);
    const auto about = data ? user(data->attrInt("contact.user")) : nullptr;
    if (!about) return;
    const auto message = news(data, Type::typeUserContactDel, about, m_user);
    message->m_relation = relationInt(data->attr("contact.type").value_or(""));
    removed(message, e.m_error);
}

/// Other clients arrange video calls with such texts.
static bool isSignal(const std::string& text) {
    // Something must follow the prefix: "camera_detect::1" is a signal, but "camera_detect::"
    // alone is shown as a text.
    for (const std::string_view begin : {"camera_detect::", "video_session::"})
        if (text.size() > begin.size() && text.starts_with(begin)) return true;
    return false;
}

// The last sender is replaced each time, whereas the current contact is set only if there is none,
// so a new text doesn't pull the player out of a talk.
void ZQContact::received(const User& sender) {
    if (sender->isSelf()) return;  // the server repeats what the own player wrote
    m_lastMessageFrom = sender;
    if (!m_userCurrent) m_userCurrent = sender;
}

// Text and context arrive URL-encoded. Without contact.message_new, m_new keeps the value that the
// message was made with.
static void readText(ZQContactMessage& message, const ZQData& data) {
    message.m_text = ZQCommon::urlDecode(data.attr("contact.message").value_or(""));
    message.m_context = ZQCommon::urlDecode(data.attr("contact.context").value_or(""));
    message.m_date = data.attr("contact.message_date").value_or("");
    if (data.isAttr("contact.message_new")) message.m_new = data.attrInt("contact.message_new");
}

/// Whether the history has this message already: after a break the server sends again what may not have arrived.
bool ZQContact::isKnown(const ZQContactMessage& message) const {
    const auto history = m_historyUser.find(ZQCommon::stringToInt(message.m_room));
    // Without a guid a message can't be recognised, so it counts as new.
    if (message.m_guid.empty() || history == m_historyUser.end()) return false;
    return std::any_of(history->second.begin(), history->second.end(), [&](const Message& one) {
        // All three must match: the same words sent twice under different guids remain two
        // messages.
        return one->m_sender == message.m_sender && one->m_text == message.m_text && one->m_guid == message.m_guid;
    });
}

void ZQContact::text(const ZQEvent& e, const ZQDataPtr& data, const User& sender, const User& receiver) {
    const auto message = news(data, Type::typeUserMessage, sender, receiver);
    readText(*message, *data);
    // Has to come before the checks below: isSignal() looks at the very start of the text, and
    // isKnown() compares with texts that were filed after this step.
    message->m_text = line::withoutLanguage(std::move(message->m_text));
    if (isSignal(message->m_text) || isKnown(*message)) return;
    // Has to precede isUnread(), or a text that was already read here would mark its sender again.
    if (std::find(read_.begin(), read_.end(), message->m_guid) != read_.end()) message->m_new = 0;
    if (message->isUnread()) sender->m_notify(true);
    // A push with an error is still raised, but doesn't change the last sender or the current
    // contact.
    if (e.isOk()) received(sender);
    raise(message, e.m_error, true);
}

void ZQContact::onUserMessage(ZQEvent& e) {
    const auto data = pushed(e);
    // While the list is on its way, the last texts may arrive before it.
    const auto person = [&](const char* id) {
        return m_infoRun ? ZQMUser::zqUser(data->attrInt(id)) : user(data->attrInt(id));
    };
    const auto sender = data ? person("contact.userFrom") : nullptr;
    const auto receiver = data ? person("contact.userTo") : nullptr;
    // Both players must be found. Once the list is there, a text from a stranger ends here,
    // because user() gives null for them.
    if (sender && receiver && !sender->m_ignore()) text(e, data, sender, receiver);
}

// The push isn't asked for a receiver; the own player stands in. Unlike in onUserMessage(), the
// sender must be known already, even while the list is on its way.
void ZQContact::onUserBroadcast(ZQEvent& e) {
    const auto data = pushed(e);
    const auto sender = data ? user(data->attrInt("contact.userFrom")) : nullptr;
    if (!sender || sender->m_ignore()) return;
    sender->m_notify(true);
    text(e, data, sender, m_user);
}

// Doesn't pass through text(): the words stay as decoded, and neither the history nor read_ is
// consulted, so m_new is what the push says.
void ZQContact::onUserMessageGroup(ZQEvent& e) {
    const auto data = pushed(e);
    const auto sender = data ? user(data->attrInt("contact.userFrom")) : nullptr;
    if (!sender || sender->m_ignore()) return;
    const auto message = news(data, Type::typeUserCompetition, sender, m_user);
    readText(*message, *data);
    if (message->isUnread()) sender->m_notify(true);
    if (e.isOk()) received(sender);
    raise(message, e.m_error, true);
}

}  // namespace ZQ::Modules::Chat
