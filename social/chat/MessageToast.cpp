#include "social/chat/MessageToast.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/FilledText.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
#include "engine/World.h"
#include "models/ZQMAward.h"
#include "models/ZQMGift.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "screens/ZQSGame.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/chat/ZQVSmileText.h"
#include "social/profiles/KeepsakeIcon.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVNavBarBase.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<MessageToast>("MessageToast")
                                    .base<ZQVObject>()
                                    .field("m_body", &MessageToast::m_body)
                                    .field("m_text", &MessageToast::m_text)
                                    .field("m_medal", &MessageToast::m_medal)
                                    .field("m_plaque", &MessageToast::m_plaque)
                                    .field("m_words", &MessageToast::m_words)
                                    .field("m_icon", &MessageToast::m_icon);

// How long a message is shown, in seconds: `letter` for a text, `longLetter` for one in two parts, `keepsake` for a
// gift or an award. `hanging` is the part of that for which an award hangs from its words.
static constexpr double letter = 5, longLetter = 8, keepsake = 7, hanging = 3;

/// The gift or award in a message; null for a text.
static const ZQ::Models::Keepsake* keepsakeOf(const ZQContactMessage& message) {
    if (message.m_award) return message.m_award->entry();
    return message.m_gift ? message.m_gift->entry() : nullptr;
}

/// The words before a letter's text, "Anna: ". Empty for other messages.
static std::string openingOf(const ZQContactMessage& message) {
    const bool isLetter = !message.m_award && !message.m_gift && message.m_type != ZQContactMessage::typeOvertaken;
    return isLetter ? message.m_sender->m_nick() + ": " : "";
}

/// The words to show. Except for an award, they are empty while the sender's name isn't known.
static std::string wordsOf(const ZQContactMessage& message) {
    const auto* given = keepsakeOf(message);
    const std::string title = given ? given->m_name : "", &name = message.m_sender->m_nick();
    if (message.m_award) return message.m_text.empty() ? title : message.m_text;
    if (name.empty()) return "";
    if (message.m_type == ZQContactMessage::typeOvertaken)
        return filledText("contact.newsOvertaken", {{"#name#", name}, {"#tournament#", message.m_text}});
    return message.m_gift ? filledText("contact.newsGift", {{"#gift#", title}, {"#name#", name}})
                          : openingOf(message) + message.m_text;
}

void MessageToast::showMessage(const Message& message) {
    static const engine::Template<MessageToast> sheet("MessageToast");
    static engine::WeakRef<MessageToast> current;
    constexpr std::ptrdiff_t most = 3;
    const auto* root = ZQVRoot::current();
    if (!current && root) current = sheet->instantiate<MessageToast>(root->CallPlace);
    if (!current) return;
    message->m_sender->queryMinimal();
    auto& waiting = current->waiting_;
    waiting.push_back(message);
    // Awards may wait for long, and other messages must not displace them, so each kind has its own limit.
    const auto isAlike = [&](const Message& one) { return !one->m_award == !message->m_award; };
    if (std::ranges::count_if(waiting, isAlike) > most) waiting.erase(std::ranges::find_if(waiting, isAlike));
}

void MessageToast::giveWay(engine::Object& to) {
    std::erase_if(before_, [](const auto& gone) { return !gone; });
    before_.emplace_back(&to);
}

static const ZQVSceneBase* sceneOnTop() {
    auto* navigator = ZQApplication::app()->navigator();
    return navigator->sceneCount() ? navigator->LastSceneInStack() : nullptr;
}

static const ZQVNavBarBase* barOf(const ZQVSceneBase* scene) {
    const auto* layout = scene ? scene->m_layout.get() : nullptr;
    return layout ? layout->object().find<ZQVNavBarBase>(false) : nullptr;
}

/// Whether an award has to wait: at a table with a bar it would cover the table's title, or the tabs of its chat.
static bool hasToWait(const ZQContactMessage& message) {
    const auto* scene = sceneOnTop();
    return message.m_award && dynamic_cast<const ZQSGame*>(scene) && barOf(scene);
}

void MessageToast::engineLateUpdate() {
    const auto* app = ZQApplication::app();
    if (!app || (!shown_ && waiting_.empty())) return;
    const auto isOld = [&](const Message& message) { return !app->contact()->isNews(message); };
    std::erase_if(waiting_, isOld);
    if (shown_ && (left_ <= 0 || isOld(shown_))) shown_ = nullptr;
    if (shown_ && hasToWait(*shown_)) waiting_.push_front(std::exchange(shown_, nullptr));
    const bool isFree = engine::Screen::visible() && app->session()->isActive() &&
                        std::ranges::none_of(before_, [](const auto& other) { return other && other->activeInTree(); });
    if (!shown_ && isFree) {
        // A lost lead tells how the last round ended.
        const auto tellsTooMuch = [app](const ZQContactMessage& message) {
            return message.m_type == ZQContactMessage::typeOvertaken && app->session()->isRoundCounted();
        };
        // A message whose sender's name isn't known yet doesn't hold up the others.
        const auto next = std::ranges::find_if(waiting_, [&](const auto& one) {
            return !wordsOf(*one).empty() && !hasToWait(*one) && !tellsTooMuch(*one);
        });
        if (next != waiting_.end()) {
            shown_ = *next;
            waiting_.erase(next);
            left_ = keepsakeOf(*shown_) ? keepsake : letter;
            form_ = nullptr;
            read_ = 0;
        }
    }
    auto* now = shown_ && isFree ? form() : nullptr;
    for (engine::Object* one : {m_body.get(), m_plaque.get()}) one->setActive(one == now);
    if (!now) return;
    const double before = std::exchange(left_, left_ - engine::world().realDelta());
    const bool goesOn = before > half_ && left_ <= half_;
    // The area has to be the same in two frames: it changes while a scene slides in.
    const engine::Rect free = room();
    const bool isMoved = free == std::exchange(seen_, free) && free != room_;
    const bool isNew = std::exchange(form_, now) != now;
    if (isNew) half_ = left_ / 2;
    if (isNew || goesOn || isMoved) write();
    if (!isNew) return;
    if (read_ && !keepsakeOf(*shown_)) half_ = (left_ = longLetter) / 2;
    (now == m_plaque.get() ? m_icon : m_medal)->show(keepsakeOf(*shown_));
    EntranceAnimation::popIn(*now, 1.1f);
    EntranceAnimation::popIn(m_medal->object(), 0.2f, 0.5f);
}

/// In the lobby, where no game is in play, an award hangs from its words for the first seconds. Later and elsewhere it
/// lies on the plaque, as gifts do.
engine::Object* MessageToast::form() const {
    if (!keepsakeOf(*shown_)) return m_body;
    const bool hangs =
        shown_->m_award && left_ > keepsake - hanging && ZQApplication::app()->navigator()->inView() == "ZQSLobby";
    return hangs ? m_body : m_plaque;
}

/// The free area at the upper edge, between the buttons: two at each end, or one in a corner of an upright window
/// without a bar. Without a bar, where a board takes the whole height and its controls stand beside it, the free area
/// is above the controls.
engine::Rect MessageToast::room() const {
    constexpr float button = 162, barButtons = 300, distance = 12, least = 64;
    engine::Rect all = transform().rect();
    const auto* scene = sceneOnTop();
    const auto* layout = scene ? scene->m_layout.get() : nullptr;
    if (const auto* bar = barOf(scene)) {
        const engine::Rect free = bar->transform().boundsIn(transform());
        all.x = free.x;
        all.width = free.width;
    } else if (layout) {
        for (const auto* fold : layout->object().findAll<engine::FoldLayout>(false)) {
            const engine::Rect whole = fold->transform().boundsIn(transform());
            const auto& parts = fold->object().children();
            if (whole.width < whole.height || whole.height < 0.9f * all.height || parts.empty()) continue;
            const engine::Rect controls = parts.back()->transform().boundsIn(transform());
            const float height = std::max(all.top() - controls.top() - distance, least);
            return {controls.x, all.top() - height, controls.width, height};
        }
    }
    const float buttons = barOf(scene) ? barButtons : all.width > all.height ? 2 * button : button;
    return {all.x + buttons, all.y, all.width - 2 * buttons, all.height};
}

/// How wide a message has to be that lies over the bar's title: else letters would stick out at its sides.
float MessageToast::titleWidth() const {
    const auto* bar = barOf(sceneOnTop());
    const engine::Text* title = bar ? bar->caption.get() : nullptr;
    if (!title || !title->object().activeInTree() || title->text().empty()) return 0;
    const engine::Rect box = title->transform().boundsIn(transform());
    const float width = std::min(title->measure({}).x * box.width / title->transform().width(), box.width);
    return width + 2 * std::abs(box.center().x - room_.center().x);
}

/// Shows one long line, or as much of the words as fits into two shorter ones, or three in an upright window: strangers
/// write long texts, and titles lie below. If two lines would hide half of a title, the message gets high enough to
/// hide the whole of it. What doesn't fit is shown afterwards, as far as it fits then.
void MessageToast::write() {
    constexpr float beside = 24, above = 12, oneLine = 1150, twoLines = 900, title = 124;
    const bool isPlaque = form_ == m_plaque, hangs = !isPlaque && keepsakeOf(*shown_);
    room_ = room();
    m_medal->object().setActive(hangs);
    const std::string words = wordsOf(*shown_);
    std::u32string all = engine::toCharacters(hangs ? filledText("contact.newsAward", {{"#award#", words}}) : words);
    std::ranges::replace(all, U'\n', U' ');
    ZQVSmileText& text = isPlaque ? *m_words : *m_text;
    const engine::Text& label = *text.m_textField;
    const float line = label.lineHeight();
    const float lines = std::clamp(std::floor((room_.height - above) / line), 1.f, room_.width < twoLines ? 3.f : 2.f);
    const float height = isPlaque ? std::min(std::max(lines * line + 2 * above, title), room_.height) : 0;
    float picture = std::min(height, room_.width / 3);
    if (isPlaque) {  // the picture leaves room for the longest word
        constexpr float least = 64;
        for (std::size_t from = 0, to = 0; to < all.size(); from = to + 1) {
            to = std::min(all.find(U' ', from), all.size());
            text.setText(engine::toUtf8(all.substr(from, to - from)));
            const float rest = room_.width - 2 * beside - label.measure({}).x;
            if (rest > 0) picture = std::min(picture, rest);
        }
        if (picture < least) picture = 0;
        m_icon->object().setActive(picture > 0);
    }
    text.setText(engine::toUtf8(all));
    const float room =
        std::min(room_.width - picture - 2 * beside, isPlaque || label.measure({}).x <= oneLine ? oneLine : twoLines);
    if (read_ >= all.size() || left_ > half_) read_ = 0;
    const bool goesOn = !hangs && left_ <= half_ && read_;
    if (goesOn) {  // repeats the sender: else the text could go on as somebody else's letter
        const std::size_t opening = engine::toCharacters(openingOf(*shown_)).size();
        all.erase(opening, all.find_first_not_of(U' ', std::max(read_, opening)) - opening);
    }
    const auto fits = [&](std::size_t length) {
        text.setText(engine::toUtf8(all.substr(0, length)) + (length < all.size() ? "…" : ""));
        return label.measure(room).y < (lines + 0.5f) * line;
    };
    if (!fits(all.size())) {
        std::size_t longest = 0, tooLong = all.size();
        while (longest + 1 < tooLong) {
            const std::size_t middle = (longest + tooLong) / 2;
            (fits(middle) ? longest : tooLong) = middle;
        }
        if (!hangs && !goesOn) {
            // Leaves more than the last word for later.
            const std::size_t blank = all.rfind(U' ', std::min(longest, all.size() * 3 / 5));
            read_ = longest = blank == std::u32string::npos || !blank ? longest : blank;
        }
        fits(longest);
    }
    engine::Vec2 size = label.measure(room) + engine::Vec2(2 * beside, above);
    if (isPlaque) {
        size = {size.x + picture, height};
        m_icon->transform().setSize(engine::Vec2(picture));
        text.transform().setOffsets({picture + above, above}, {-beside, -above / 2});
    } else if (hangs || size.y > 2 * line) {  // beside an award's ribbon half a title would show, too
        size.y = std::min(std::max(size.y + 16, title), room_.height);
    }
    if (size.y >= title) size.x = std::max(size.x, std::min(titleWidth() + 2 * beside, room_.width));
    form_->transform().setSize(size);
    form_->transform().setAnchoredPosition({room_.center().x, form_->transform().anchoredPosition().y});
}
