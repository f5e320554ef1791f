#include "social/chat/TournamentWin.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Dropdown.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "engine/World.h"
#include "models/ZQMAward.h"
#include "models/ZQMUserAward.h"
#include "screens/IZQVGameWindow.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "social/chat/MessageToast.h"
#include "social/chat/ZQContact.h"
#include "ui/Celebration.h"
#include "ui/ISounds.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<TournamentWin>("TournamentWin")
                                    .base<ZQVObject>()
                                    .field("m_body", &TournamentWin::m_body)
                                    .field("m_stage", &TournamentWin::m_stage)
                                    .field("m_medal", &TournamentWin::m_medal)
                                    .field("m_celebration", &TournamentWin::m_celebration)
                                    .field("m_fade", &TournamentWin::m_fade)
                                    .field("m_disc", &TournamentWin::m_disc)
                                    .field("m_title", &TournamentWin::m_title)
                                    .field("m_sum", &TournamentWin::m_sum)
                                    .field("m_words", &TournamentWin::m_words)
                                    .operation("onPress", &TournamentWin::onPress);

// Seconds of real time, since a table may have a time of its own.
static constexpr double longLength = 5.5, shortLength = 3.5, fading = 0.35;
static constexpr double settling = 0.5;  // so long nothing may speak against a medal before it comes
static constexpr double unread = 1.5;    // a press so soon after the medal has come isn't meant to close it
static constexpr double thinking = 4;    // a player who hasn't typed anything for so long isn't about to

int TournamentWin::placeOf(const ZQ::Models::ZQMUserAward& award) {
    constexpr std::int32_t bronze = 21, gold = 23;
    const std::int32_t id = award.m_award ? award.m_award->m_id() : 0;
    return id >= bronze && id <= gold ? gold + 1 - id : 0;
}

void TournamentWin::celebrate(const Award& award) {
    static const engine::Template<TournamentWin> sheet("TournamentWin");
    constexpr std::size_t most = 3;
    auto* root = ZQVRoot::current();
    // Under the root itself: CallPlace is only as large as the scene in view, and leaves out the chat beside a table.
    if (!current_ && root) {
        current_ = sheet->instantiate<TournamentWin>(&root->object());
        if (current_) MessageToast::giveWay(*current_->m_body);
    }
    if (!current_) return;
    current_->isDue_ = true;  // unless the next update finds a reason to wait
    auto& waiting = current_->waiting_;
    waiting.push_back(award);
    if (waiting.size() <= most) return;
    ZQApplication::app()->contact()->awardShown(waiting.front());
    waiting.pop_front();
}

/// Whether the player is typing. The chat's input keeps the focus after a message was sent, so an empty input counts
/// only for a moment.
bool TournamentWin::isTyping() {
    const auto* focused = engine::input().focused();
    const auto* line = focused ? focused->get<engine::TextInput>() : nullptr;
    const bool edits = line && line->editing();
    const double now = engine::world().realTime();
    if (!edits || !line->text().empty()) emptySince_ = now;
    return edits && now - emptySince_ < thinking;
}

bool TournamentWin::disturbs() {
    auto* navigator = ZQApplication::app()->navigator();
    if (engine::input().pointer() || engine::Dropdown::opened() || !navigator->noAnimPlaying()) return true;
    for (const auto& layout : navigator->m_layouts)
        if (layout && layout->object().find<IZQVGameWindow>()) return true;
    const auto* modals = ZQVModalManager::manager();
    return !modals || modals->isModalWaitShow() || modals->modalCount() > 0;
}

void TournamentWin::engineUpdate() {
    const auto* app = ZQApplication::app();
    const bool isOpen = app && app->session()->isOpen();
    if (!isOpen) waiting_.clear();
    const bool isSeen = engine::Screen::visible(), types = isTyping();
    if (length_ > 0) {
        if (isSeen) passed_ += engine::world().realDelta();
        if (!isOpen) passed_ = length_;
        return draw();
    }
    const double now = engine::world().realTime();
    isDue_ = !waiting_.empty() && isSeen && !types && app->session()->isActive() && !disturbs();
    if (!isDue_) free_ = now;
    if (now - free_ < settling) return;
    const Award award = waiting_.front();
    waiting_.pop_front();
    begin(award);
}

void TournamentWin::begin(const Award& award) {
    static constexpr const char* discs[] = {"medal/first", "medal/second", "medal/third"};
    static constexpr const char* titles[] = {"contact.tournamentFirst", "contact.tournamentSecond",
                                             "contact.tournamentThird"};
    place_ = placeOf(*award);
    const bool isFirst = place_ == 1;
    const auto at = static_cast<std::size_t>(place_ - 1);
    prize_ = award->m_price;
    passed_ = 0;
    length_ = isFirst ? longLength : shortLength;
    m_disc->setSprite(engine::sprites::find(discs[at]));
    m_title->setText(localizable(titles[at]));
    m_sum->setText(prize_ > 0 ? "+" + ZQCommon::moneyFormatted2(prize_) : "");
    // The last sentence of the note names the tournament.
    const std::string& note = award->m_info;
    const std::size_t sentence = note.rfind(". ");
    m_words->setText(sentence == std::string::npos ? note : note.substr(sentence + 2));
    m_words->object().parent()->transform().setAnchoredPosition({0, prize_ > 0 ? -480 : -310});
    m_celebration->object().setActive(isFirst);
    m_body->setActive(true);
    object().toFront();
    engine::input().blockPresses(transform().bounds());
    auto* sounds = ZQApplication::app()->sounds();
    if (sounds) isFirst ? sounds->playFanfare(0) : sounds->playAchievement(0);
    draw();
    ZQApplication::app()->contact()->awardShown(award);
}

void TournamentWin::onPress() {
    if (passed_ > unread) length_ = std::min(length_, passed_ + fading);
}

bool TournamentWin::closeOnTop() {
    if (!current_ || current_->length_ <= 0) return false;
    current_->onPress();
    return true;
}

/// Eases from 0 to 1 between two moments, fast at first.
static float arrival(double now, double from, double to) {
    const double left = 1 - std::clamp((now - from) / (to - from), 0.0, 1.0);
    return static_cast<float>(1 - left * left * left);
}

/// Like arrival(), with a swing beyond 1.
static float landing(double now, double from, double to) {
    const float part = arrival(now, from, to);
    return part * (1 + 0.8f * (1 - part));
}

/// Places everything by the time passed and the window's size, which may change meanwhile.
void TournamentWin::draw() {
    if (passed_ >= length_) {
        length_ = 0;
        return m_body->setActive(false);
    }
    const engine::Vec2 window = transform().size(), stage = m_stage->transform().size();
    const float size = std::min(window.x / stage.x, window.y / stage.y) * (place_ == 1 ? 1 : 0.7f);
    m_stage->transform().setScale(engine::Vec3(size));
    m_fade->setAlpha(std::min(arrival(passed_, 0, fading), arrival(length_ - passed_, 0, fading)));

    // The medal falls on its ribbon from above the window.
    m_medal->transform().setAnchoredPosition({0, stage.y * (1 - landing(passed_, 0.1, 0.7))});
    const auto middle = m_medal->parent()->transform().boundsIn(transform()).center();
    if (place_ == 1) m_celebration->show(passed_, middle);

    m_title->transform().setScale(engine::Vec3(landing(passed_, 0.5, 0.9)));
    m_sum->transform().setScale(engine::Vec3(landing(passed_, 0.8, 1.2)));
    m_words->transform().setScale(engine::Vec3(landing(passed_, 1, 1.4)));
    const double part = 0.1 + 0.9 * arrival(passed_, 0.9, 3);
    const auto counted = static_cast<std::int64_t>(part * static_cast<double>(prize_));
    m_sum->drawInstead(counted < prize_ ? "+" + ZQCommon::moneyFormatted2(counted) : "");
}
