/*
 * Queues incoming messages and shows them one at a time in a single view that the first successful
 * tell() creates. tell() only adds to the queue; engineLateUpdate() does the rest in each frame:
 * it drops what is no longer news, ends the shown message, picks the next one and counts down its
 * time. write() then fits the words into the label and sizes the body around them.
 */
#include "social/chat/ContactNews.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/FilledText.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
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
#include "ui/Arrival.h"

static const auto declaration = engine::Class<ContactNews>("ContactNews")
                                    .base<ZQVObject>()
                                    .field("m_body", &ContactNews::m_body)
                                    .field("m_text", &ContactNews::m_text);

/// Nothing while it isn't known who it is from.
static std::string wordsOf(const ZQContactMessage& message) {
    const auto titleOf = [](const auto& entry) { return entry ? entry->m_name : ""; };
    // Awards come before the look at the sender, so they never wait for a nick. The message's own
    // text, if it has one, replaces the award's title.
    if (message.m_type == ZQContactMessage::typeUserAward)
        return filledText("contact.newsAward",
                          {{"#award#", message.m_text.empty() ? titleOf(message.m_award->m_award) : message.m_text}});
    const std::string& name = message.m_sender->m_nick();
    if (name.empty()) return "";
    if (message.m_gift)
        return filledText("contact.newsGift", {{"#gift#", titleOf(message.m_gift->m_gift)}, {"#name#", name}});
    return name + ": " + message.m_text;
}

void ContactNews::tell(const Message& message) {
    static const engine::Template<ContactNews> sheet("ContactNews");
    static engine::Ref<ContactNews> current;
    constexpr std::size_t most = 3;
    const auto* root = ZQVRoot::current();
    if (!current && root) current = sheet->instantiate<ContactNews>(root->CallPlace);
    // Without a root to hold the view, the message is dropped, not kept for later.
    if (!current) return;
    // wordsOf() stays empty until the nick is there, so it is asked for as soon as the message is
    // queued.
    message->m_sender->queryMinimal();
    current->waiting_.push_back(message);
    // A fourth waiting message pushes out the oldest. The one on show is in shown_ and doesn't
    // count.
    if (current->waiting_.size() > most) current->waiting_.pop_front();
}

void ContactNews::giveWay(engine::Object& to) {
    // Clears out references whose objects are gone, or the static list would grow with each
    // caller.
    std::erase_if(before_, [](const auto& gone) { return !gone; });
    before_.emplace_back(&to);
}

void ContactNews::engineLateUpdate() {
    const auto* app = ZQApplication::app();
    if (!app || (!shown_ && waiting_.empty())) return;
    const auto isOld = [&](const Message& message) { return !app->contact()->isNews(message); };
    std::erase_if(waiting_, isOld);
    // The frame that clears shown_ still runs on to the end and hides m_body, so later frames may
    // return early.
    if (shown_ && (left_ <= 0 || isOld(shown_))) shown_ = nullptr;
    const bool isFree = app->session()->isActive() &&
                        std::ranges::none_of(before_, [](const auto& other) { return other && other->activeInTree(); });
    if (!shown_ && isFree) {
        // Who is still unknown holds nobody up.
        const auto next = std::ranges::find_if(waiting_, [](const auto& one) { return !wordsOf(*one).empty(); });
        if (next != waiting_.end()) {
            shown_ = *next;
            waiting_.erase(next);
            left_ = 5;
            m_body->setActive(true);
            write(wordsOf(*shown_));
            Arrival::land(*m_body, 1.1f);
        }
    }
    m_body->setActive(shown_ && isFree);
    // Time runs only while the body is active: a message covered with 3 seconds left still has 3
    // when it comes back.
    if (m_body->active()) left_ -= engine::world().realDelta();
}

void ContactNews::engineResized() {
    if (shown_) write(words_);
}

/// One line, or as much of the words as two shorter ones hold, or three in an upright window: strangers write long
/// texts, below lie titles, and beside them the bars' buttons, two at each end. Two lines would hide half of a title:
/// they hide the whole of it.
void ContactNews::write(const std::string& words) {
    constexpr float buttons = 300, beside = 24, above = 12, oneLine = 1150, twoLines = 900, title = 124;
    words_ = words;
    std::u32string all = engine::toCharacters(words);
    std::ranges::replace(all, U'\n', U' ');
    const engine::Text& label = *m_text->m_textField;
    m_text->setText(engine::toUtf8(all));
    // Measures the whole text without a limit, so the label must hold it by now. In a place 1920
    // wide, 1272 remain: a text of 800 gets 1150 and one line, one of 1500 gets 900 and two lines.
    // A place 1080 wide leaves 432, which allows three.
    const float room =
        std::min(place().width() - 2 * (buttons + beside), label.measure({}).x > oneLine ? twoLines : oneLine);
    const auto fits = [&](std::size_t length) {
        m_text->setText(engine::toUtf8(all.substr(0, length)) + (length < all.size() ? "…" : ""));
        // The half line is slack: two lines stay below 2.5 line heights and a third goes beyond.
        return label.measure(room).y < (room < twoLines ? 3.5f : 2.5f) * label.lineHeight();
    };
    if (!fits(all.size())) {
        std::size_t longest = 0, tooLong = all.size();
        // Halves the gap between a length taken to fit and one that doesn't, until they are
        // neighbours.
        while (longest + 1 < tooLong) {
            const std::size_t middle = (longest + tooLong) / 2;
            (fits(middle) ? longest : tooLong) = middle;
        }
        // Each try changes the label, and the last one may have been too long, so the result is
        // set again.
        fits(longest);
    }
    engine::Vec2 size = label.measure(room) + engine::Vec2(2 * beside, above);
    if (size.y > 2 * label.lineHeight()) size.y = std::max(size.y + 16, title);
    m_body->place().setSize(size);
}
