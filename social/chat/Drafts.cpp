/*
 * Keeps the player's unsent and unanswered texts by conversation. sent() notes a text and signs up
 * for the events that settle it; an answer removes the note, and a refusal or a newly opened
 * session sends the text through putBack() into texts_. From there a view fetches it with take(),
 * prompted by eventBack(). waiting_ marks the returned texts that nobody has fetched, and
 * forgotten_ keeps conversations out of it until the next sent().
 */
#include "social/chat/Drafts.h"

#include "app/ZQApplication.h"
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

void Drafts::keep(const std::string& conversation, const std::string& text) {
    // The test also keeps operator[] from creating an empty entry.
    if (!text.empty()) texts_[conversation] = joined(texts_[conversation], text);
}

void Drafts::leave(const std::string& conversation, const std::string& text, bool cut) {
    // A cut text is the front part of one whose end is already stored, so it goes before that
    // without a space: "hel" and "lo" become "hello".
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
    // For writer 7 the beginning is "7/player/": "7/player/12" gives 12, while "7/room/a" and
    // "8/player/12" give 0.
    return conversation.starts_with(begin) ? ZQCommon::stringToInt(conversation.substr(begin.size())) : 0;
}

std::vector<std::int32_t> Drafts::waiting() const {
    std::vector<std::int32_t> players;
    for (const std::string& conversation : waiting_)
        if (const std::int32_t id = partner(conversation)) players.push_back(id);
    return players;
}

void Drafts::forget(const std::string& conversation) {
    waiting_.erase(conversation);
    forgotten_.insert(conversation);
}

void Drafts::sent(const std::string& conversation, const std::string& text) {
    forgotten_.erase(conversation);
    sent_.emplace_back(conversation, text);
    eventSign(ZQContact::eventName(), &Drafts::onContact);
    eventSign(ZQSession::eventOpen, &Drafts::onOpen);
}

void Drafts::onRoomAnswer(ZQEvent& e) {
    const auto asked = e.m_data.as<ZQSessionRequest>()->cmd();
    // Rebuilds from the request the same conversation and text that sent() stored, as answered()
    // finds only exact matches.
    answered(conversation(asked->attrInt("message.user_from_id"), room(asked->attr("message.room_id").value_or(""))),
             ZQ::Modules::Chat::line::withoutLanguage(ZQCommon::urlDecode(asked->attr("message.text").value_or(""))),
             e.isOk());
}

void Drafts::onContact(ZQEvent& e) {
    const auto* message = e.m_data.as<ZQContactMessage>();
    if (message && message->m_type == ZQContactMessage::typeSend)
        answered(conversation(message->m_sender->m_id(), player(message->m_receiver->m_id())), message->m_text,
                 e.isOk());
}

/// The session is open, maybe again, or for another player. What was sent before that is never answered.
void Drafts::onOpen(ZQEvent& e) {
    if (e.isError()) return;
    const auto lost = std::exchange(sent_, {});
    // Goes from the newest to the oldest because putBack() puts each text in front: after "a" and
    // "b" were sent, the draft reads "a b".
    for (auto text = lost.rbegin(); text != lost.rend(); ++text) putBack(text->first, text->second);
}

/// The answered text isn't always the oldest: a connection that is being restored drops what is sent meanwhile.
void Drafts::answered(const std::string& conversation, const std::string& text, bool ok) {
    const auto found = std::find(sent_.begin(), sent_.end(), std::pair(conversation, text));
    // A text that was never noted, or is settled already, changes nothing.
    if (found == sent_.end()) return;
    sent_.erase(found);
    if (!ok) putBack(conversation, text);
}

/// Puts the text in front of what was written since.
void Drafts::putBack(const std::string& conversation, const std::string& text) {
    texts_[conversation] = joined(text, texts_[conversation]);
    // Marked before the event, so that a view that takes the text in response clears the mark
    // again and eventWaits isn't raised.
    if (!forgotten_.contains(conversation)) waiting_.insert(conversation);
    eventSend(eventBack(conversation));
    if (waits(conversation)) ZQEventManager::manager()->eventSend(zqEvent(eventWaits, 0, this, {}, conversation));
}
