/*
 * Drives three panels around the match-3 board: the balance, the progress bar of the rating, and a
 * notice. The first two take the window from their context in onCreate() and then react to events.
 * After a win the balance lets chips fly and changes its number in the middle of a pulse;
 * otherwise it shows the number directly. The bar remembers the rating it last showed, so that
 * only a real gain is celebrated. The notice hides itself through a delayed call.
 */
#include "match3/GamePanels.h"

#include <algorithm>
#include <cmath>

#include "app/ZQApplication.h"
#include "core/FilledText.h"
#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "match3/ZQAMatch3.h"
#include "match3/ZQVMatch3Field.h"
#include "match3/ZQVMatch3Sounds.h"
#include "match3/ZQWMatch3.h"
#include "session/ZQSession.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Game::Match3 {

// The members are bound by the names in these strings, so a renamed member needs its string looked
// at too. The code below checks m_txtBalanceObj before use, but expects m_icon and m_chip to be
// there when chips fly.
static const auto balance = engine::Class<ZQVMatch3Balance>("ZQ::Game::Match3::ZQVMatch3Balance")
                                .base<ZQVObject>()
                                .inSomeTemplate("m_tfBalance", &ZQVMatch3Balance::m_tfBalance)
                                .optional("m_txtBalanceObj", &ZQVMatch3Balance::m_txtBalanceObj)
                                .field("m_icon", &ZQVMatch3Balance::m_icon)
                                .field("m_chip", &ZQVMatch3Balance::m_chip);
static const auto progressBet = engine::Class<ZQVMatch3ProgressBet>("ZQ::Game::Match3::ZQVMatch3ProgressBet")
                                    .base<ZQVObject>()
                                    .field("m_scaler", &ZQVMatch3ProgressBet::m_scaler)
                                    .field("m_backActive", &ZQVMatch3ProgressBet::m_backActive);
static const auto popup = engine::Class<ZQVMatch3Popup>("ZQ::Game::Match3::ZQVMatch3Popup")
                              .base<ZQVObject>()
                              .field("m_txt", &ZQVMatch3Popup::m_txt)
                              .inSomeTemplate("m_toBank", &ZQVMatch3Popup::m_toBank)
                              .operation("bank", &ZQVMatch3Popup::bank);

void ZQVMatch3Balance::onCreate() {
    ZQVObject::onCreate();
    m_match3 = m_context.as<ZQWMatch3>();
    showBalance();
    eventSign(eBalanceFromServerShow, &ZQVMatch3Balance::onBalanceFromServerShow);
    eventSign(ZQSession::eventBalanceUpdate, &ZQVMatch3Balance::onBalance);
}

void ZQVMatch3Balance::showBalance() {
    const std::int64_t hundredths = ZQApplication::app()->session()->m_balance;
    // The whole division drops the hundredths: 12345 shows as 123.
    engine::setText(m_tfBalance, Match3Window::points(static_cast<double>(hundredths / 100), true));
}

/// Shows chips that were bought, given or spent. After a game's last move the balance waits: the server pays the win
/// before it reports the game as finished, and balanceFromServerShow() shows it then.
void ZQVMatch3Balance::onBalance(ZQEvent&) {
    if (m_match3 && !m_match3->isOver()) showBalance();
}

void ZQVMatch3Balance::onBalanceFromServerShow(ZQEvent&) {
    const auto* model = m_match3 ? m_match3->model() : nullptr;
    const double won = model ? model->win() / model->pointsToWin() : 0;
    // Below 1 the game wasn't won, or there is no model. From here on `won` shows that m_match3
    // exists, which fly() relies on.
    if (won < 1) return showBalance();
    if (auto* animator = get<engine::Animator>()) animator->play(won >= 2 ? "big" : "small");
    // Six chips for each time the goal was reached, 18 at most. A win of 1200 with a goal of 500
    // gives 2.4, so "big" plays and 14 chips fly.
    fly(static_cast<int>(6 * std::min(won, 3.0)));
    if (!m_txtBalanceObj) return showBalance();
    pulse(0);
}

/// Lets chips fly here from places all over the board. The first ones arrive as the balance grows.
void ZQVMatch3Balance::fly(int chips) {
    engine::Object& sky = *m_chip->object().parent();
    // Board and icon are measured in the coordinates of the chips' parent, as the clones move
    // within it.
    const engine::Rect board = m_match3->field()->transform().boundsIn(sky.transform());
    const engine::Vec2 to = m_icon->transform().boundsIn(sky.transform()).center();
    // The fractional part spreads the chips without random numbers. The first one gets 0.754878 -
    // 0.5, about 0.25, across. The factor 0.8 below keeps the starting points off the board's
    // edge.
    const auto share = [](int i, double step) { return static_cast<float>(std::fmod(i * step, 1)) - 0.5f; };
    for (int i = 1; i <= chips; ++i) {
        auto* chip = m_chip->object().clone(&sky)->get<ZQVObject>();
        const engine::Vec2 from =
            board.center() + 0.8f * engine::Vec2(board.width * share(i, 0.754878), board.height * share(i, 0.569840));
        chip->moveTo(from.x, from.y);
        chip->object().setActive(true);
        // Set after the jump to the starting point, so that it belongs to the flight: a chip that
        // lands removes itself.
        chip->onMoveEnd = [](ZQVObject& landed) { landed.object().destroy(); };
        EntranceAnimation::popIn(chip->object(), 0);
        // Each chip takes 0.03 seconds longer than the one before, so they arrive in a row, from
        // 0.53 seconds on.
        chip->moveTo(to.x, to.y, 0.5f + 0.03f * static_cast<float>(i), 0, ZQVTweenMethod::EaseInOut);
    }
}

void ZQVMatch3Balance::end() {
    // Everything beside the template is destroyed, so its parent must hold nothing but chips.
    for (engine::Object* chip : m_chip->object().parent()->children())
        if (chip != &m_chip->object()) chip->destroy();
    showBalance();
}

// Plays one stage of the pulse and starts the next when its scaling ends. The text shrinks to 0.7,
// returns to 1, grows to 1.2 and settles at 1.
void ZQVMatch3Balance::pulse(std::size_t stage) {
    static constexpr struct {
        float scale, alpha, delay;
    } stages[] = {{0.7f, 0.5f, 0.2f}, {1, 0.1f, 0.2f}, {1.2f, 0.6f, 0.2f}, {1, 1, 0}};
    if (stage == std::size(stages)) return;
    // The number changes before the text grows, about 0.6 seconds after the start: 0.4 for the
    // first stage with its delay and 0.2 for the second. The first chips land around then.
    if (stage == 2) showBalance();
    const auto& [scale, alpha, delay] = stages[stage];
    m_txtBalanceObj->onScaleEnd = [this, stage](ZQVObject&) { pulse(stage + 1); };
    m_txtBalanceObj->alphaTo(alpha, 0.2f, stage ? delay : 0);
    // The next stage waits for this scaling and not for the fade, which may have another delay.
    m_txtBalanceObj->scaleTo(scale, scale, 0.2f, stage == 1 ? 0 : delay, ZQVTweenMethod::EaseInOut);
}

void ZQVMatch3ProgressBet::onCreate() {
    ZQVObject::onCreate();
    m_match3 = m_context.as<ZQWMatch3>();
    m_backActive->setActive(false);
    scaleTo(0, false);
    eventSign(ZQAMatch3::eServerFinishEnd, &ZQVMatch3ProgressBet::onServerFinishEnd);
}

void ZQVMatch3ProgressBet::onServerFinishEnd(ZQEvent&) {
    // The bar follows the best rating, not that of the last game.
    if (m_match3 && m_match3->game()) scaleTo(m_match3->game()->m_rating.m_ratingMax, true);
}

// The bar is full at 60% of the rating's limit, so 30% fills half of it. `anim` requires m_match3,
// which supplies the sounds.
void ZQVMatch3ProgressBet::scaleTo(double rating, bool anim) {
    constexpr double full = 0.6 * ZQMMatch3Rating::limit;
    const double shown = std::min(rating, full);
    m_scaler->transform().setAnchors(m_scaler->transform().anchorMin(), {static_cast<float>(shown / full), 1});
    // Half a point of tolerance, so that an unchanged rating or a bar that was already full makes
    // no sound.
    if (anim && shown > m_rating + 0.5) {
        m_match3->sounds()->play(&ZQVMatch3Sounds::rating);
        m_backActive->setActive(true);
        // A jump to 0.95 gives the bounce its start. The background stays lit until the bounce
        // ends.
        m_scaler->scaleTo(0.95f, 1);
        m_scaler->onScaleEnd = [this](ZQVObject&) { m_backActive->setActive(false); };
        m_scaler->scaleTo(1, 1, 0.5f, 0, ZQVTweenMethod::BounceOut);
    }
    m_rating = shown;
}

void ZQVMatch3Popup::show(const std::string& text, bool needsChips) {
    object().setActive(true);
    m_txt->setText(text);
    engine::setActive(m_toBank, needsChips);
    // The timer of an earlier notice has to go. Otherwise a notice shown 3 seconds after another
    // would vanish after half a second.
    cancelCalls();
    callLater(&ZQVMatch3Popup::hidePopup, needsChips ? 10 : 3.5f);
}

void ZQVMatch3Popup::bank() {
    hidePopup();
    // The notice is hidden even if there is no navigator to open the bank.
    if (auto* navigator = ZQNavigatorBase::navigator()) navigator->gotoScene("ZQSBank");
}

void ZQVMatch3Popup::betRating(std::int32_t rating) {
    show(filledText("match3.bet_rating", {{"#rating#", Match3Window::points(rating, true)}}));
}

}  // namespace ZQ::Game::Match3
