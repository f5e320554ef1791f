/*
 * Keeps the contact list of the player who is logged on, the talks with other players and the
 * texts, gifts and awards that wait for attention. open() sets the player and listens to the
 * session; online() signs up for the pushes and asks the server to let the player in. The answer
 * leads to info(), and its answer in onInfo() rebuilds the list. What happens is passed to
 * raise(), which may file the message in the history and then sends it as an event under
 * ownEvent(). Answers can arrive after the state has changed, so the handlers check isOpen() and
 * m_online first. close() raises a last event and drops everything again.
 */
#include "social/chat/ZQContact.h"

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "models/ZQStorage.h"
#include "session/ZQSession.h"
#include "social/chat/ChatLine.h"
#include "social/chat/Drafts.h"
#include "social/chat/MessageToast.h"
#include "social/chat/ZQContactMessage.h"
#include "ui/ISounds.h"
#include "ui/ZQVModalManager.h"

namespace ZQ::Modules::Chat {

using Type = ZQContactMessage::Type;

// The words go to the server as contact.type, and onSend() reads them back. Relations without a
// word here, such as relationSelf, are written as "nobody".
static constexpr std::pair<std::int32_t, const char*> words[] = {{ZQContact::relationNeutral, "neutral"},
                                                                 {ZQContact::relationFriend, "friend"},
                                                                 {ZQContact::relationEnemy, "enemy"},
                                                                 {ZQContact::relationIgnore, "ignore"}};

const char* ZQContact::relationStr(std::int32_t relation) {
    for (const auto& [known, word] : words)
        if (known == relation) return word;
    return "nobody";
}

// An empty or unknown word gives relationNobody. So "nobody", which is not in the table, still
// comes back as the relation it was written for.
std::int32_t ZQContact::relationInt(std::string_view word) {
    for (const auto& [relation, known] : words)
        if (known == word) return relation;
    return relationNobody;
}

// Made at the first call. s_contact keeps the ownership, so callers must not delete the pointer.
ZQContact* ZQContact::contact() {
    if (!s_contact) s_contact = std::make_shared<ZQContact>();
    return s_contact.get();
}

std::string ZQContact::eventName() {
    return fmt::format("/e/contact/{}", ZQApplication::app()->session()->m_user);
}

/// eventName() by the id of m_user: while the session closes, nobody is logged on any more.
std::string ZQContact::ownEvent() const {
    return fmt::format("/e/contact/{}", m_user->m_id());
}

bool ZQContact::onCreate() {
    logMsg("create...");
    const bool ok = ZQObjectUpdate::onCreate();
    logMsg(ok ? "create ok" : "create failed");
    return ok;
}

bool ZQContact::onStart() {
    logMsg("start...");
    const bool ok = ZQObjectUpdate::onStart();
    logMsg(ok ? "start ok" : "start failed");
    return ok;
}

void ZQContact::onStop() {
    logMsg("stop...");
    ZQObjectUpdate::onStop();
    logMsg("stop ok");
}

void ZQContact::onDestroy() {
    logMsg("destroy...");
    // Has to come before the base class is torn down, since it still raises an event and gives up
    // subscriptions.
    close();
    ZQObjectUpdate::onDestroy();
    logMsg("destroy ok");
}

// A user with the id 0 counts as nobody, so open(0) leaves this closed.
bool ZQContact::isOpen() const {
    return m_user && m_user->m_id() != 0;
}

// Tells only whether the own player is online here. For the id of a contact it is false, even if
// that contact is online.
bool ZQContact::isOnline(std::int32_t uid) const {
    return m_online && m_user && m_user->m_id() == uid;
}

// Looks at the own player first, then at the contacts and the ignored players. A stranger gives
// null, even if there is a talk with them.
ZQContact::User ZQContact::user(std::int32_t uid) const {
    if (m_user && m_user->m_id() == uid) return m_user;
    if (const User* known = m_usersContact.find(uid)) return *known;
    if (const User* ignored = m_usersIgnore.find(uid)) return *ignored;
    return nullptr;
}

std::int32_t ZQContact::hasMessagesCt() const {
    if (!isOpen() || !m_online) return 0;
    // Counts senders, not texts, as m_receiveUser holds one message for each sender. Two senders
    // with unread texts and one draft that came back give 3, however many texts the two have
    // written.
    const auto unread = std::count_if(m_receiveUser.begin(), m_receiveUser.end(),
                                      [](const auto& entry) { return entry.second->isUnread(); });
    return static_cast<std::int32_t>(unread + std::ssize(Drafts::all().waiting()));
}

/// Also resets the relations to other players: the next player to log on here has their own.
void ZQContact::clear() {
    // Has to run before the maps are emptied below, since they tell whose relation must be reset.
    for (const auto* people : {&m_usersContact, &m_usersIgnore})
        for (const auto& [id, user] : *people) {
            user->m_relation(relationNobody);
            user->m_ignore(false);
        }
    for (const auto& [id, user] : ZQApplication::app()->storage()->m_users) user->m_notify(false);  // strangers, too
    m_receiveUser.clear();
    m_receiveAward.clear();
    m_receiveGift.clear();
    m_historyUser.clear();
    m_usersContact.clear();
    adding_.clear();
    m_usersIgnore.clear();
    m_awards.clear();
    m_gifts.clear();
    caughtUp_ = leaves_ = false;
}

// Does nothing if a player is open already; reopen() closes that one first. No request is sent
// here: this is left to online().
bool ZQContact::open(std::int32_t uid) {
    if (isOpen()) return false;
    m_user = ZQMUser::zqUser(uid);
    m_userCurrent = m_userComplaint = m_lastMessageFrom = nullptr;
    m_online = m_info = m_infoRun = false;
    clear();
    eventSign(ZQSession::eventLogoutTry, &ZQContact::onLeave);
    eventSign(ZQSession::eventSleep, &ZQContact::onSleep);
    eventSign(ZQSession::eventWake, &ZQContact::onWake);
    eventSign(ZQSession::eventDisconnect, &ZQContact::onDisconnect);
    eventSign(ZQSession::eventReconnect, &ZQContact::onReconnect);
    eventSign(ZQSession::eventOpen, &ZQContact::onOpen);
    eventSign(Drafts::eventWaits, &ZQContact::onWaits);
    for (const char* end : {ZQSession::eventClose, ZQSession::eventLost, ZQSession::eventShutdown})
        eventSign(end, &ZQContact::onClose);
    return true;
}

// For the same player, only a difference between m_online and the wanted state leads to a request.
// Another player is closed before the new one is opened. True means that the request was made, not
// that the server has agreed.
bool ZQContact::reopen(std::int32_t uid, bool online1) {
    if (m_user && m_user->m_id() == uid) {
        if (m_online != online1) online1 ? online() : offline();
        return true;
    }
    if (isOpen()) close();
    const bool opened = open(uid);
    return opened && online1 ? online() : opened;
}

bool ZQContact::close() {
    // Raised while m_user is still set, as both the message and ownEvent() need its id.
    if (m_online && isOpen())
        raise(
            ZQContactMessage::message(std::to_string(m_user->m_id()), Type::typeOffline, "", m_user, nullptr, "", ""));
    if (!isOpen()) return true;
    m_user->m_relation(relationNobody);
    m_user = m_userCurrent = m_userComplaint = nullptr;
    // m_user is null from here on, so clear() must not use it. forget() does, and can't be called
    // after this point.
    m_online = m_info = m_infoRun = false;
    clear();
    // Also drops a retry that askLater() has scheduled; it would otherwise ask for a player who is
    // gone.
    eventUnscheduleAll();
    eventUnsignAll();
    return true;
}

void ZQContact::onClose(ZQEvent& e) {
    if (e.isOk()) close();
}

/// Messages and answers from the time asleep are lost, so the list is requested again.
void ZQContact::onWake(ZQEvent& e) {
    // Both have to be reset, as info() sends no request while either of them is set.
    m_info = m_infoRun = false;
    if (e.isOk()) info();
}

/// Marks the receiver of a text that came back as if they had written.
void ZQContact::markWaiting() {
    // If several texts came back, m_lastMessageFrom ends up as the receiver of the last one.
    for (const std::int32_t id : Drafts::all().waiting()) {
        m_historyUser[id];  // a stranger is listed, too
        m_lastMessageFrom = ZQMUser::zqUser(id);
        m_lastMessageFrom->m_notify(true);
    }
}

bool ZQContact::ask(const char* path, void (ZQContact::*answered)(ZQEvent&)) {
    const auto data = zqData("data");
    // Names the player whose list is meant. answerOf() compares this id, so that a late answer for
    // an earlier player is not taken for the present one.
    data->attrAdd("contact.id", m_user->m_id());
    return ZQApplication::app()->session()->sendServer(path, data, this, answered);
}

bool ZQContact::online() {
    if (!isOpen() || m_online) return false;
    // Signed before the request goes out, so that a push that follows the answer closely finds its
    // handler.
    eventSign("/contact/online", &ZQContact::onUserOnline);
    eventSign("/contact/offline", &ZQContact::onUserOffline);
    eventSign("/contact/add", &ZQContact::onUserAdd);
    eventSign("/contact/change", &ZQContact::onUserChange);
    eventSign("/contact/del", &ZQContact::onUserDel);
    eventSign("/contact/message", &ZQContact::onUserMessage);
    eventSign("/contact/message_award", &ZQContact::onUserAward2);
    eventSign("/contact/message_gift", &ZQContact::onUserGift2);
    eventSign("/contact/broadcast", &ZQContact::onUserBroadcast);
    eventSign(ZQMUser::zqMe()->eventStat(), &ZQContact::onUserStat);
    clear();
    logMsg(fmt::format("contact online: {}", m_user->m_id()));
    // m_online stays false until onOnline() has a good answer. Until then send(), info() and
    // offline() refuse to work.
    ask("/contact/online", &ZQContact::onOnline);
    return true;
}

/// Asks again in a moment. The server sends no letters, gifts or awards before it has answered both requests.
void ZQContact::askLater() {
    constexpr std::int64_t untilNextTry = 5000;
    eventSign(uniqueEvent("refused"), &ZQContact::onRefused);
    eventSchedule(uniqueEvent("refused"), 1, 0, untilNextTry);
}

void ZQContact::onRefused(ZQEvent&) {
    // Serves both refusals. If the logon was refused, online() asks again. If only the list was
    // refused, m_online is set, online() returns false and info() asks for the list.
    if (!online()) info();
}

void ZQContact::onOnline(ZQEvent& e) {
    // Drops an answer that comes after close(), and a second one if online() was called again
    // before the first answer.
    if (!isOpen() || m_online) return;
    if (e.isOk()) {
        m_online = true;
        m_info = false;
    } else {
        askLater();
    }
    raise(ZQContactMessage::message(std::to_string(m_user->m_id()), Type::typeOnline, "", m_user, nullptr, "", ""),
          e.m_error);
    // After a refusal this does nothing, because m_online is still false; the retry from
    // askLater() goes on from there.
    info();
}

bool ZQContact::offline() {
    if (!isOpen() || !m_online) return false;
    logMsg(fmt::format("contact offline: {}", m_user->m_id()));
    // The state changes only in onOffline(), so the player counts as online until the server has
    // answered.
    ask("/contact/offline", &ZQContact::onOffline);
    return true;
}

/// The answer to a request about this user's list; null if it is about somebody else's.
static ZQDataPtr answerOf(const ZQEvent& e, const ZQContact::User& user) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const auto answer = request ? request->msg() : nullptr;
    return answer && answer->attrInt("contact.id") == user->m_id() ? answer : nullptr;
}

void ZQContact::onOffline(ZQEvent& e) {
    // The checks come first, since answerOf() reads the id of m_user and needs it to be set.
    const auto answer = isOpen() && m_online ? answerOf(e, m_user) : nullptr;
    if (!answer) return;
    const auto message = ZQContactMessage::message(std::to_string(m_user->m_id()), Type::typeOffline,
                                                   answer->attr("contact.guid").value_or(""), m_user, nullptr, "", "");
    if (e.isOk()) {
        eventUnsignAll();
        m_online = m_info = false;
    }
    raise(message, e.m_error);
}

static std::string readFile(const ZQContact& contact) {
    // The id is part of the name, so players who share a device keep separate lists: player 7 has
    // "contact.user.7.read".
    return fmt::format("contact.user.{}.read", contact.m_user->m_id());
}

// True means that a request is on its way, whether sent now or before. False means that none is
// needed, as the list is known, or that none is possible while offline.
bool ZQContact::info() {
    if (!isOpen() || !m_online || m_info) return false;
    if (m_infoRun) return true;
    m_infoRun = true;
    // takeContacts() and onInfo() leave the players in here as they are, so ids from before this
    // request must not remain.
    changed_.clear();
    // Loaded before the request, so that onInfo() already knows the ignored players and can clear
    // their talks.
    ignoreLoad();
    const auto read = ZQCommon::stringToArray(ZQApplication::app()->readString(readFile(*this)).value_or(""), ",");
    read_.assign(read.begin(), read.end());
    logMsg(fmt::format("contact info: {}", m_user->m_id()));
    ask("/contact/obtain", &ZQContact::onInfo);
    return true;
}

void ZQContact::takeContacts(const ZQDataPtr& list, std::int32_t relation) {
    if (!list) return;
    for (const auto& node : list->m_nodes) {
        const auto user = ZQMUser::zqUser(node->attrInt("user"));
        // A player who changed while the request was running keeps the newer state and relation.
        // If they are no longer in m_usersContact, the older list must not bring them back, so
        // they are skipped.
        if (!changed_.contains(user->m_id())) {
            user->m_online(node->attr("state") == "online");
            user->m_relation(relation);
            m_usersContact[user->m_id()] = user;
            // Creates an empty talk, so that a contact without messages is listed, too.
            m_historyUser[user->m_id()];
        } else if (!m_usersContact.contains(user->m_id())) {
            continue;
        }
        // The first suitable player wins. onInfo() passes friends first and neutrals second, so a
        // friend who is online is preferred; enemies are left out.
        if (!m_userCurrent && user->m_online() && !user->isEnemy()) m_userCurrent = user;
    }
}

/// A message about a change that the server has sent no push for.
static ZQContact::Message about(const ZQContact::User& user, const ZQContact::User& me, std::int32_t type) {
    return ZQContactMessage::message(std::to_string(user->m_id()), type, "", user, me, "", "");
}

void ZQContact::onInfo(ZQEvent& e) {
    // Reset before the checks below, so that an answer which is then dropped doesn't keep info()
    // from asking again.
    m_infoRun = false;
    if (!isOpen() || !m_online) return;
    const auto answer = answerOf(e, m_user);
    // A refusal doesn't name the player. It changes nothing, but is raised for those who wait.
    if (!answer && e.isOk()) return;
    if (e.isOk()) {
        // This answer may have waited for that of an earlier request, while pushes don't wait. They are newer.
        const Users before = std::exchange(m_usersContact, {});
        // Only the contacts that changed since the request are carried over; the others have to be
        // in the answer to stay.
        for (const auto& [id, user] : before)
            if (changed_.contains(id)) m_usersContact[id] = user;
        // Otherwise takeContacts() would keep the earlier choice, who may be offline or gone by
        // now.
        m_userCurrent = nullptr;
        m_info = true;
        m_user->m_relation(relationSelf);
        takeContacts(answer->node("contact.friends"), relationFriend);
        takeContacts(answer->node("contact.neutrals"), relationNeutral);
        takeContacts(answer->node("contact.enemies"), relationEnemy);
        // takeContacts() has just listed a talk for each contact, ignored ones included; this
        // takes theirs away again.
        for (const auto& [id, user] : m_usersIgnore) forget(user);
        // Finds contacts who vanished without a push, perhaps while the connection was lost. The
        // loop runs over the old copy because removed() erases from m_usersContact. Players
        // without a relation are passed over: ignore() lists strangers as well.
        for (const auto& [id, user] : before)
            if (!m_usersContact.contains(id) && !user->isNobody())
                removed(about(user, m_user, Type::typeUserContactDel));
        // Has to follow the calls of forget(), which take away the talk and the mark that are set
        // here.
        markWaiting();
    } else {
        askLater();
    }
    raise(ZQContactMessage::message(std::to_string(m_user->m_id()), Type::typeInfo,
                                    answer ? answer->attr("contact.guid").value_or("") : "", m_user, nullptr, "", ""),
          e.m_error);
    // Only now, so that the latest gifts stand below earlier texts. While the list is refused again and again, one
    // answer is enough.
    if (e.isOk() || !caughtUp_) notifyRequest();
}

/// Handles that the sender is no contact any more. Nothing of theirs stays in the list: it couldn't be removed again.
void ZQContact::removed(const Message& message, std::int64_t error) {
    const User& user = message->m_sender;
    m_usersContact.erase(user->m_id());
    forget(user);
    // Set before the event is sent, so that listeners already find the player without a relation.
    user->m_relation(relationNobody);
    raise(message, error);
}

/// Removes what was exchanged with this player, and every mark: it would lead to nothing.
void ZQContact::forget(const User& user) {
    const std::int32_t id = user->m_id();
    m_historyUser.erase(id);
    m_receiveUser.erase(id);
    // Takes the messages of this player out of the map and returns their keys as text. The keys
    // are gathered before erasing, since they are gone afterwards.
    const auto his = [&](Messages& waiting) {
        std::vector<std::string> ids;
        for (const auto& [record, message] : waiting)
            if (message->m_sender == user) ids.push_back(std::to_string(record));
        std::erase_if(waiting, [&](const auto& entry) { return entry.second->m_sender == user; });
        return ids;
    };
    notifyApproveAwards(his(m_receiveAward));
    notifyApproveGifts(his(m_receiveGift));
    // Needs the id of m_user, so forget() may only be called while a player is open.
    Drafts::all().forget(Drafts::conversation(m_user->m_id(), Drafts::player(id)));
    user->m_notify(false);
    if (m_lastMessageFrom == user) m_lastMessageFrom = nullptr;
}

void ZQContact::raise(const Message& message, std::int64_t error, bool file) {
    // Filed before the event is sent, so that a listener finds the message in the history. A
    // message with an error is raised but never filed.
    if (file && !error) messageToHistory(message);
    eventSend(ownEvent(), message, error);
}

/// Announces a message by a sound and a toast. Messages that come together, as after a logon, share one sound. Those
/// that had waited for the logon get no toast.
void ZQContact::announce(const Message& message, void (ISounds::*sound)(float delay, float volume)) {
    constexpr std::int64_t together = 500;
    const std::int64_t now = ZQCommon::now();
    auto* sounds = ZQApplication::app()->sounds();
    // The time is noted even if no sound is played, so the pause counts from the last message, not
    // from the last sound. After a longer silence, messages at 1000, 1400 and 1800 ring once,
    // though the last comes 800 after the sound.
    if (sounds && now - std::exchange(rang_, now) > together) (sounds->*sound)(0, 1);
    // A text with an empty m_date gets its toast even before caughtUp_ is set; gifts and awards
    // have to wait for it.
    const bool isOfNow = message->m_type == Type::typeUserMessage && message->m_date.empty();
    if (caughtUp_ || isOfNow) MessageToast::showMessage(message);
}

bool ZQContact::isNews(const Message& message) const {
    if (message->m_sender == m_user) return !leaves_;  // an award that the player has won
    if (message->m_type == Type::typeTableMessage) {
        // An open game chat shows these messages itself, so they are no news then.
        const auto* modals = ZQVModalManager::manager();
        const bool isChatOpen = modals->isModal("ZQVGameChatModal") || modals->isModal("ZQVGameChat");
        return !leaves_ && m_gameMessages && !isChatOpen;
    }
    // A text is news while its sender is marked and it is still in their talk. After forget() both
    // are gone, so a toast for it has nothing to lead to.
    const auto talk = m_historyUser.find(message->m_sender->m_id());
    return !leaves_ && talk != m_historyUser.end() && message->m_sender->m_notify() &&
           std::find(talk->second.begin(), talk->second.end(), message) != talk->second.end();
}

void ZQContact::messageToHistory(const Message& message) {
    // The player whose talk the message belongs to: the sender, or the receiver if the own player
    // wrote it. Without either, the message is neither filed nor logged.
    User other = message->m_sender;
    bool kept = message->isSaid();  // coming and going contacts would drive the messages out
    if (other && other->isSelf()) {
        other = message->m_receiver;
        if (!other) return;
        kept = kept && message->m_type != Type::typeUserAward && message->m_type != Type::typeUserGift;
    } else if (!other) {
        return;
    } else {
        if (message->m_type == Type::typeUserGift) {
            // The key is the id of the gift, so one that is delivered twice replaces itself
            // instead of waiting twice. Awards below work the same way.
            m_receiveGift[message->m_gift->m_id()] = message;
            announce(message, &ISounds::playGift);
        } else if (message->m_type == Type::typeUserAward) {
            m_receiveAward[message->m_award->m_id()] = message;
            announce(message, &ISounds::playAchievement);
        } else if (message->m_type == Type::typeUserMessage) {
            // The server may send an unread text before others that were read.
            if (auto& last = m_receiveUser[other->m_id()]; !last || !last->isUnread() || message->isUnread())
                last = message;
            // A text that was read before is filed without sound or toast.
            if (message->isUnread()) announce(message, &ISounds::playMessage);
        }
    }
    if (kept) {
        auto& history = m_historyUser[other->m_id()];
        history.push_back(message);
        const auto most = static_cast<std::size_t>(m_historyLength);
        // Drops the oldest messages: with a length of 3, a fourth message pushes out the first. A
        // negative length becomes a huge number in the cast, so nothing is cut then.
        if (history.size() > most) history.erase(history.begin(), history.end() - m_historyLength);
    }
    // Also reached by messages that are not kept, so the log has the coming and going of contacts
    // as well.
    line::log(*this, message->toXmlHistory());
}

// Works on the message of the caller: it sets the sender and may cut the text or change the
// relation. False means that nothing was sent or changed for the receiver.
bool ZQContact::send(const Message& message) {
    if (!isOpen() || !m_online || !message || !message->m_receiver) return false;
    info();  // the server sends texts back to their writer only after it has sent the list
    message->m_sender = m_user;
    message->m_text = utf16::first(message->m_text, line::longest);
    const std::int32_t to = message->m_receiver->m_id(), from = m_user->m_id();
    const auto data = zqData("data");
    auto* session = ZQApplication::app()->session();

    const auto relation = [&](const char* path, const std::string& did) {
        data->attrAdd("contact.id", from);
        data->attrAdd("contact.user", to);
        data->attrAdd("contact.type", relationStr(message->m_relation));
        logMsg(fmt::format("{} contact: {}", did, from));
        return session->sendServer(path, data, this, &ZQContact::onSend);
    };
    // The kind names the path, the node and the attribute at once: gift 5 goes to "/gift/buy" in a
    // node "gift" whose attribute "gift" is 5.
    const auto purchase = [&](const char* kind, std::int32_t id) {
        const auto bought = data->nodeAdd(kind);
        bought->attrAdd(kind, id);
        bought->attrAdd("period", message->m_period);
        bought->attrAdd("user_from", from);
        bought->attrAdd("user_to", to);
        bought->attrAdd("info", ZQCommon::urlEncode(message->m_text));
        logMsg(fmt::format("send {} to {} contact: {}", kind, to, from));
        return session->sendProxy(fmt::format("/{}/buy", kind), data, this, &ZQContact::onSend, true);
    };
    switch (message->m_type) {
        case Type::typeUserContactAdd: {
            auto& wanted = adding_[to];
            // A relation other than neutral replaces the wanted one: neutral and then enemy goes
            // out as enemy. onSend() erases the entry after a refusal, so that a later neutral
            // request isn't sent with the refused relation.
            if (!wanted || message->m_relation != relationNeutral) wanted = message->m_relation;
            message->m_relation = wanted;  // a player added as a friend and written to at once stays a friend
            return relation("/contact/add", fmt::format("add {} to", to));
        }
        case Type::typeUserContactChange: return relation("/contact/change", fmt::format("change {} for", to));
        case Type::typeUserContactDel: return relation("/contact/del", fmt::format("del {} from", to));
        case Type::typeUserMessage:
            m_historyUser[to];  // lists a stranger, to whom the text may come back
            data->attrAdd("contact.id", from);
            data->attrAdd("contact.user", to);
            // Encoded here and decoded in onSend(); both sides have to change together.
            data->attrAdd("contact.message", ZQCommon::urlEncode(message->m_text));
            data->attrAdd("contact.context", ZQCommon::urlEncode(message->m_context));
            logMsg(fmt::format("send to {} contact: {}", to, from));
            return session->sendServer("/contact/send", data, this, &ZQContact::onSend);
        case Type::typeUserAward: return message->m_award && purchase("award", message->m_award->m_id());
        case Type::typeUserGift: return message->m_gift && purchase("gift", message->m_gift->m_id());
        // Ignoring needs no request of its own: both calls change the list and save it on this
        // device.
        case Type::typeUserIgnoreAdd: return ignore(message->m_receiver);
        case Type::typeUserIgnoreDel: return unignore(message->m_receiver);
        default: return false;
    }
}

void ZQContact::onSend(ZQEvent& e) {
    // A refusal has no fields of the request, so they are read from the request itself.
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const auto data = !isOpen() || !m_online || !request ? nullptr : e.isOk() ? request->msg() : request->cmd();
    // Becomes 0 if there is no request or if it was made for another player, and the answer is
    // dropped.
    const std::int32_t to = data && data->attrInt("contact.id") == m_user->m_id() ? data->attrInt("contact.user") : 0;
    if (!to) return;
    if (e.isError()) adding_.erase(to);
    const auto receiver = ZQMUser::zqUser(to);  // may have been a stranger until now
    const auto message =
        ZQContactMessage::message(std::to_string(receiver->m_id()), Type::typeSend, "", m_user, receiver,
                                  ZQCommon::urlDecode(data->attr("contact.message").value_or("")),
                                  ZQCommon::urlDecode(data->attr("contact.context").value_or("")));
    message->m_relation = relationInt(data->attr("contact.type").value_or(""));
    // Passes true for filing, but raise() files it only if the server took it; a refusal just
    // reaches the listeners with its error.
    raise(message, e.m_error, true);
}

bool ZQContact::ignore(const User& user) {
    if (user == m_user) return false;
    // Has to be read before the next line, which adds the player.
    const bool known = m_usersContact.contains(user->m_id());
    m_usersContact[user->m_id()] = user;
    forget(user);
    m_usersIgnore[user->m_id()] = user;
    user->m_ignore(true);
    ignoreSave();
    // A stranger enters the list by being ignored, so listeners hear of the new contact before
    // they hear that it is ignored.
    if (!known) raise(about(user, m_user, Type::typeUserContactAdd), 0, true);
    const auto message = about(user, m_user, Type::typeUserIgnoreAdd);
    message->m_ignore = true;
    raise(message, 0, true);
    return true;
}

bool ZQContact::unignore(const User& user) {
    m_usersIgnore.erase(user->m_id());
    user->m_ignore(false);
    ignoreSave();
    forget(user);
    // Without a relation, the player was listed only for being ignored and leaves the list now. A
    // friend, neutral or enemy stays a contact.
    if (user->m_relation() == relationNobody) {
        m_usersContact.erase(user->m_id());
        raise(about(user, m_user, Type::typeUserContactDel), 0, true);
    }
    raise(about(user, m_user, Type::typeUserIgnoreDel), 0, true);
    return true;
}

// Only looks: the message stays in m_receiveUser and counts as before. The overload with a user
// takes it out.
ZQContact::Message ZQContact::receive() const {
    return isOpen() && m_online && !m_receiveUser.empty() ? m_receiveUser.begin()->second : nullptr;
}

ZQContact::Message ZQContact::receive(const User& user) {
    if (!isOpen() || !m_online || !user) return nullptr;
    // Takes the entry out, so a second call gives null until the next text of this player arrives.
    const auto entry = m_receiveUser.extract(user->m_id());
    if (!entry) return nullptr;
    noteRead(user);
    return entry.mapped();
}

/// Remembers on this device which texts were read, since the server isn't told.
void ZQContact::noteRead(const User& sender) {
    constexpr std::size_t most = 2000;
    // Compared below to see whether an id was added, so that opening a talk without new texts
    // doesn't write the file.
    const std::size_t known = read_.size();
    // Goes through the whole talk, as m_receiveUser holds just one text of each sender. Own texts
    // and those without an id are left out; the latter couldn't be recognised later.
    for (const Message& message : m_historyUser[sender->m_id()])
        if (message->m_sender == sender && message->isUnread() && !message->m_guid.empty() &&
            std::find(read_.begin(), read_.end(), message->m_guid) == read_.end())
            read_.push_back(message->m_guid);
    if (read_.size() == known) return;
    while (read_.size() > most) read_.pop_front();
    // Written in the form that info() splits at the commas. Beyond 2000 ids the oldest have been
    // dropped: 2003 become 2000 without the first three.
    ZQApplication::app()->writeString(readFile(*this), fmt::format("{}", fmt::join(read_, ",")));
}

static std::string ignoreFile(const ZQContact& contact) {
    return fmt::format("contact.user.{}.ignore", contact.m_user->m_id());
}

void ZQContact::ignoreLoad() {
    // Without a saved list nobody is added. Players already in m_usersIgnore stay there, so
    // loading again does no harm to them.
    const std::string text = ZQApplication::app()->readString(ignoreFile(*this)).value_or("");
    for (const std::string& id : ZQCommon::stringToArray(text, ",")) {
        if (id.empty()) continue;
        const auto user = ZQMUser::zqUser(ZQCommon::stringToInt(id));
        user->m_ignore(true);
        m_usersIgnore[user->m_id()] = user;
    }
}

void ZQContact::ignoreSave() const {
    std::vector<std::int32_t> ids;
    for (const auto& [id, user] : m_usersIgnore) ids.push_back(id);
    // Replaces the whole saved list, so m_usersIgnore has to be up to date before the call, as in
    // ignore() and unignore().
    ZQApplication::app()->writeString(ignoreFile(*this), ZQCommon::listIntToString(ids, ","));
}

}  // namespace ZQ::Modules::Chat
