/*
 * Queues new messages and shows them one after the other in a single view, which the first message
 * creates. showMessage() only adds to the queue; engineLateUpdate() does the rest in each frame:
 * it drops what is no longer news, ends the shown message, starts the next one whose words are
 * ready, and fits the body to its text. The objects to give way to are kept for the class, so they
 * can be registered before the view exists.
 */
#include "social/chat/MessageToast.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/FilledText.h"
#include "engine/Class.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "models/ZQMAward.h"
#include "models/ZQMGift.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "session/ZQSession.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/chat/ZQVSmileText.h"
#include "ui/EntranceAnimation.h"

static const auto declaration = engine::Class<MessageToast>("MessageToast")
                                    .base<ZQVObject>()
                                    .field("m_body", &MessageToast::m_body)
                                    .field("m_text", &MessageToast::m_text);

/// The words to show. Empty while the sender's name isn't known.
static std::string wordsOf(const ZQContactMessage& message) {
    const auto titleOf = [](const ZQ::Models::Keepsake* entry) { return entry ? entry->m_name : ""; };
    const std::string &name = message.m_sender->m_nick(), &text = message.m_text;
    // An award's words don't contain the sender, so this comes before the test of the name: an
    // award can be shown while the name is still unknown.
    if (message.m_award)
        return filledText("contact.newsAward", {{"#award#", text.empty() ? titleOf(message.m_award->entry()) : text}});
    if (name.empty()) return "";
    if (message.m_gift)
        return filledText("contact.newsGift", {{"#gift#", titleOf(message.m_gift->entry())}, {"#name#", name}});
    return name + ": " + text;
}

void MessageToast::showMessage(const Message& message) {
    static const engine::Template<MessageToast> sheet("MessageToast");
    constexpr std::size_t most = 20;  // further messages are only seen in their conversations
    const auto* root = ZQVRoot::current();
    // Without a root there is no place for the view. This message is then dropped, and the next
    // one tries again.
    if (!current_ && root) current_ = sheet->instantiate<MessageToast>(root->CallPlace);
    if (!current_ || current_->waiting_.size() >= most) return;
    message->m_sender->queryMinimal();
    current_->waiting_.push_back(message);
}

void MessageToast::giveWay(engine::Object& to) {
    // A machine's match-3 board calls this in each round.
    std::erase_if(before_, [&to](const auto& other) { return !other || other.get() == &to; });
    // Since `to` was removed above, it stands in the list once, however often this is called.
    before_.emplace_back(&to);
}

bool MessageToast::covers(const engine::Transform& place) {
    return current_ && current_->m_body->activeInTree() &&
           current_->m_body->transform().bounds().overlaps(place.bounds());
}

void MessageToast::engineLateUpdate() {
    constexpr double length = 5;  // seconds
    constexpr std::size_t longest = 80;
    const auto* app = ZQApplication::app();
    // The frame that ends the last message still runs to the end and switches the body off, so the
    // idle frames after it can stop here.
    if (!app || (!shown_ && waiting_.empty())) return;
    const auto isOld = [&](const Message& message) { return !app->contact()->isNews(message); };
    std::erase_if(waiting_, isOld);
    if (shown_ && (left_ <= 0 || isOld(shown_))) shown_ = nullptr;
    const engine::Rect place = transform().bounds();
    const bool isFree = engine::Screen::visible() && app->session()->isActive() &&
                        std::ranges::none_of(before_, [&](const auto& other) {
                            return other && other->activeInTree() && other->transform().bounds().overlaps(place);
                        });
    // A message whose sender's name isn't known yet doesn't hold up the others.
    const auto isReady = [](const Message& message) { return !wordsOf(*message).empty(); };
    // While a message is shown or the place is taken, end() means that nothing starts. Otherwise
    // this is the oldest message that is ready, not necessarily the front one.
    const auto next = shown_ || !isFree ? waiting_.end() : std::ranges::find_if(waiting_, isReady);
    if (next != waiting_.end()) {
        // Copied before erase(), which makes `next` invalid.
        shown_ = *next;
        waiting_.erase(next);
        left_ = length;
        const std::string words = wordsOf(*shown_);
        // Without the list in a tournament's letter: "Place 3 of 9. Roulette:\n1. Anna: 700\n2. Lev: 500".
        std::string first = ZQVSmileText::first(words.substr(0, words.find(":\n1. ")), longest);
        // Replaces one character by one, so the comparison of sizes below still tells whether
        // anything was cut. The letter above becomes "Place 3 of 9. Roulette…".
        std::ranges::replace(first, '\n', ' ');
        m_text->setText(first.size() < words.size() ? first + "…" : first);
        m_body->setActive(true);
        EntranceAnimation::popIn(*m_body, 0.9f);
    }
    m_body->setActive(shown_ && isFree);
    if (!m_body->active()) return;
    left_ -= engine::world().realDelta();
    // As large as the text, and large enough to hide most titles.
    constexpr engine::Vec2 least{552, 132}, around{96, 12};
    // In a view of 720 by 300, a text of 600 by 40 gives 696 by 52, and `least` raises the height
    // to 132. A text 680 wide would give 776, which `room` limits to 720.
    const engine::Vec2 room = transform().size(), text = m_text->m_textField->measure(room.x - 24);
    m_body->transform().setSize(glm::min(glm::max(text + around, least), room));
}
