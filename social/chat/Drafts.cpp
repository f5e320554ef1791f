#include "social/chat/Drafts.h"

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"
#include "session/ZQSessionRequest.h"
#include "social/chat/ChatLine.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"

Drafts& Drafts::all() {
    static auto& one = *new Drafts;
    return one;
}

std::string Drafts::joined(const std::string& first, const std::string& second) {
    return first.empty() || second.empty() ? first + second : first + " " + second;
}

std::string Drafts::without(std::string text, const std::string& part) {
    for (std::size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) {
        const std::size_t end = at + part.size();
        const bool whole = (at == 0 || text[at - 1] == ' ') && (end == text.size() || text[end] == ' ');
        if (whole) return text.erase(at ? at - 1 : 0, part.size() + 1);
    }
    return text;
}

void Drafts::keep(const std::string& conversation, const std::string& text) {
    if (!text.empty()) texts_[conversation] = joined(texts_[conversation], text);
}

void Drafts::leave(const std::string& conversation, const std::string& text, bool cut) {
    cut ? void(texts_[conversation].insert(0, text)) : keep(conversation, text);
    eventSend(eventBack(conversation));
}

std::string Drafts::take(const std::string& conversation) {
    waiting_.erase(conversation);
    const auto found = texts_.extract(conversation);
    return found ? found.mapped() : std::string();
}

std::int32_t Drafts::partner(const std::string& conversation) {
    const std::string begin = Drafts::conversation(ZQApplication::app()->session()->id(), "player/");
    return conversation.starts_with(begin) ? ZQCommon::stringToInt(conversation.substr(begin.size())) : 0;
}

std::vector<std::int32_t> Drafts::partners(const std::set<std::string>& conversations) const {
    std::vector<std::int32_t> players;
    for (const std::string& conversation : conversations)
        if (const std::int32_t id = partner(conversation)) players.push_back(id);
    return players;
}

std::vector<std::int32_t> Drafts::unsaid() const {
    auto conversations = back_;
    std::erase_if(conversations, [this](const std::string& conversation) { return !texts_.contains(conversation); });
    return partners(conversations);
}

void Drafts::forget(const std::string& conversation) {
    waiting_.erase(conversation);
    back_.erase(conversation);
}

bool Drafts::Sent::is(const std::string& talk, const std::string& said) const {
    using namespace ZQ::Modules::Chat;
    return !refused && conversation == talk && utf16::first(text, line::longest) == said;
}

void Drafts::sent(const std::string& conversation, const std::string& text) {
    const auto same = [&](const Sent& other) { return other.conversation == conversation && other.text == text; };
    // A player who leaves a room never receives the repetition of their last text there. If the same words are sent
    // again, that text is forgotten, or it would take the repetition of the new one.
    const bool anew = !partner(conversation) && std::none_of(sent_.begin(), sent_.end(), same);
    // A text that had come back and is part of this one is sent again with it, and is in no input any more.
    std::erase_if(owed_, [&](const Sent& owed) {
        return (anew && same(owed)) ||
               (owed.back && owed.conversation == conversation && without(text, owed.text) != text);
    });
    sent_.push_back({conversation, text});
    listen();
}

void Drafts::listen() {
    eventSign("/chat/room_message", &Drafts::onRoomMessage);
    eventSign(ZQContact::eventName(), &Drafts::onContact);
    for (const char* end : {ZQSession::eventWake, ZQSession::eventReconnect, ZQSession::eventClose})
        eventSign(end, &Drafts::onDisconnected);
    eventSign(ZQSession::eventSleepTry, &Drafts::onSleep);
}

/// Reads a text for a room from the event of its answer or of its repetition: both have the same fields.
Drafts::Sent Drafts::roomText(const ZQEvent& e) {
    const auto message = e.m_data.as<ZQSessionRequest>()->cmd();
    return {conversation(message->attrInt("message.user_from_id"), room(message->attr("message.room_id").value_or(""))),
            ZQ::Modules::Chat::line::withoutLanguage(ZQCommon::urlDecode(message->attr("message.text").value_or("")))};
}

void Drafts::onRoomAnswer(ZQEvent& e) {
    const Sent asked = roomText(e);
    answered(asked.conversation, asked.text, e.isOk());
}

/// Drafts listens by itself, since the writer may have left the room by now. Texts of a player who was logged on here
/// before are skipped: they may be in the room on another device.
void Drafts::onRoomMessage(ZQEvent& e) {
    const Sent said = roomText(e);
    const auto message = e.m_data.as<ZQSessionRequest>()->cmd();
    if (said.conversation.starts_with(conversation(ZQApplication::app()->session()->id(), "")))
        arrived(said.conversation, said.text, message->attr("message.guid").value_or(""),
                message->isAttr("message.date"));
}

void Drafts::onContact(ZQEvent& e) {
    const auto* message = e.m_data.as<ZQContactMessage>();
    if (message && message->m_type == ZQContactMessage::typeSend && !message->m_text.empty())
        answered(conversation(message->m_sender->m_id(), player(message->m_receiver->m_id())), message->m_text,
                 e.isOk());
}

/// Texts that were on their way when the connection broke are never answered, so they come back. An error means that
/// the connection can't be restored: the session then ends, or sleeps on.
void Drafts::onDisconnected(ZQEvent& e) {
    if (e.isError()) return;
    auto lost = std::exchange(sent_, {});
    std::erase_if(lost, [](const Sent& sent) { return sent.heard; });
    for (const Sent& sent : lost)
        if (!sent.refused) owed_.push_back({sent.conversation, sent.text, false, true});
    for (auto text = lost.rbegin(); text != lost.rend(); ++text) putBack(text->conversation, text->text);
}

void Drafts::arrived(const std::string& conversation, const std::string& text, const std::string& guid, bool late) {
    if (!guid.empty() && !told_.insert(guid).second) return;
    const auto same = [&](const Sent& sent) { return !sent.heard && sent.is(conversation, text); };
    const auto found = std::find_if(owed_.begin(), owed_.end(), same);
    if (found == owed_.end()) {
        const auto sent = late ? sent_.end() : std::find_if(sent_.begin(), sent_.end(), same);
        if (sent != sent_.end()) sent->heard = true;
        return;
    }
    const Sent owed = std::move(*found);
    owed_.erase(found);
    if (!owed.back) return;
    const bool waited = waits(conversation);
    const std::string draft = take(conversation), rest = without(draft, owed.text);
    keep(conversation, rest);
    if (waited && !rest.empty()) waiting_.insert(conversation);
    if (rest == draft) eventSend(eventArrived(conversation), owed.text);
}

/// While the connection works, the session still sends what waits, so these texts count as sent. Their answers won't be
/// received, but the server may repeat them later. Texts sent over a dead connection come back when the client wakes.
void Drafts::onSleep(ZQEvent&) {
    const auto* session = ZQApplication::app()->session();
    if (!session->isActive() || !session->isConnect() || session->isSilent()) return;
    for (const Sent& sent : std::exchange(sent_, {})) {
        if (sent.refused) sent_.push_back(sent);  // comes back when the client wakes
        if (sent.refused || sent.heard) continue;
        owed_.push_back(sent);
        ZQEventManager::manager()->eventSend(zqEvent(eventSaid, 0, this, sent.text, sent.conversation));
    }
}

/// The answered text isn't always the oldest: a connection that is being restored drops what is sent meanwhile. The
/// server repeats a text before or after its answer, and never one that it refuses. A refused text comes back when
/// those sent after it are answered, too: so they keep their order.
void Drafts::answered(const std::string& conversation, const std::string& asked, bool ok) {
    const auto found = std::find_if(sent_.begin(), sent_.end(), [&](const Sent& sent) {
        return (ok || !sent.heard) && sent.is(conversation, asked);
    });
    if (found == sent_.end()) return;
    if (ok) {
        if (!found->heard) owed_.push_back(*found);
        sent_.erase(found);
    } else {
        found->refused = true;
    }
    std::string back;
    for (auto sent = sent_.end(); sent != sent_.begin();) {
        --sent;
        if (sent->conversation != conversation || sent->heard) continue;
        if (!sent->refused) break;
        back = joined(sent->text, back);
        sent = sent_.erase(sent);
    }
    if (!back.empty()) putBack(conversation, back);
}

/// Puts the text in front of what was written since. Once the session has ended, no event is sent: the views that would
/// show the text are closing, maybe with the whole client.
void Drafts::putBack(const std::string& conversation, const std::string& text) {
    texts_[conversation] = joined(text, texts_[conversation]);
    waiting_.insert(conversation);
    back_.insert(conversation);
    if (!ZQApplication::app()->session()->isValid()) return;
    eventSend(eventBack(conversation));
    if (waits(conversation)) ZQEventManager::manager()->eventSend(zqEvent(eventWaits, 0, this, {}, conversation));
}
