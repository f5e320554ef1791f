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

std::string Drafts::without(std::string text, const std::string& part) {
    const std::size_t at = text.find(part), end = at + part.size();
    const bool whole =
        at != std::string::npos && (at == 0 || text[at - 1] == ' ') && (end == text.size() || text[end] == ' ');
    return whole ? text.erase(at, part.size() + 1) : text;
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

std::vector<std::int32_t> Drafts::waiting() const {
    std::vector<std::int32_t> players;
    for (const std::string& conversation : waiting_)
        if (const std::int32_t id = partner(conversation)) players.push_back(id);
    return players;
}

void Drafts::sent(const std::string& conversation, const std::string& text) {
    sent_.emplace_back(conversation, text);
    eventSign(ZQContact::eventName(), &Drafts::onContact);
    for (const char* end : {ZQSession::eventWake, ZQSession::eventReconnect, ZQSession::eventClose})
        eventSign(end, &Drafts::onLineBroken);
    eventSign(ZQSession::eventSleepTry, &Drafts::onSleep);
}

void Drafts::onRoomAnswer(ZQEvent& e) {
    const auto sent = e.m_data.as<ZQSessionRequest>()->cmd();
    answered(conversation(sent->attrInt("message.user_from_id"), room(sent->attr("message.room_id").value_or(""))),
             ZQ::Modules::Chat::line::withoutLanguage(ZQCommon::urlDecode(sent->attr("message.text").value_or(""))),
             e.isOk());
}

void Drafts::onContact(ZQEvent& e) {
    const auto* message = e.m_data.as<ZQContactMessage>();
    if (message && message->m_type == ZQContactMessage::typeSend && !message->m_text.empty())
        answered(conversation(message->m_sender->m_id(), player(message->m_receiver->m_id())), message->m_text,
                 e.isOk());
}

/// Whatever was on its way then is never answered.
void Drafts::onLineBroken(ZQEvent&) {
    if (sent_.empty()) return;
    lost_ = std::exchange(sent_, {});
    for (auto text = lost_.rbegin(); text != lost_.rend(); ++text) putBack(text->first, text->second);
}

void Drafts::arrived(const std::string& conversation, const std::string& text) {
    const auto found = std::find(lost_.begin(), lost_.end(), std::pair(conversation, text));
    if (found == lost_.end()) return;
    lost_.erase(found);
    const bool waited = waits(conversation);
    const std::string rest = without(take(conversation), text);
    keep(conversation, rest);
    if (waited && !rest.empty()) waiting_.insert(conversation);
    eventSend(eventArrived(conversation), text);
}

/// Over a line that holds the session still sends what waits. Nobody will hear the answer. What went into a dead line
/// comes back when the client wakes.
void Drafts::onSleep(ZQEvent&) {
    const auto* session = ZQApplication::app()->session();
    if (!session->isActive() || !session->isConnect() || session->isSilent()) return;
    for (const auto& [conversation, text] : std::exchange(sent_, {}))
        ZQEventManager::manager()->eventSend(zqEvent(eventSaid, 0, this, text, conversation));
}

/// Not always the oldest: a line on its way back drops what was sent meanwhile. What was too long went out cut.
void Drafts::answered(const std::string& conversation, const std::string& asked, bool ok) {
    const auto found = std::find_if(sent_.begin(), sent_.end(), [&](const auto& sent) {
        return sent.first == conversation && sent.second.starts_with(asked);
    });
    if (found == sent_.end()) return;
    const std::string text = std::move(found->second);
    sent_.erase(found);
    if (!ok) putBack(conversation, text);
}

/// In front of what was written since.
void Drafts::putBack(const std::string& conversation, const std::string& text) {
    texts_[conversation] = joined(text, texts_[conversation]);
    waiting_.insert(conversation);
    if (!ZQApplication::app()->session()->isLogon()) return;  // what shows it is closing
    eventSend(eventBack(conversation));
    if (waits(conversation)) ZQEventManager::manager()->eventSend(zqEvent(eventWaits, 0, this, {}, conversation));
}
