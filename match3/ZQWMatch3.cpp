/*
 * Runs the window of the stand-alone match-3 game, with its bets, start button, auto play and
 * result texts. The handlers signed in onCreate() turn events of the adapter and the model into
 * changes of m_isOpen, m_end and m_scores, from which the texts are made. A new game goes from
 * gameStart() through onScriptStartEnd() and deal() to its last move; then beforeStart() asks for
 * the finish and onServerFinishEnd() shows the result and prepares the next game. Delayed steps
 * are pending calls, which other methods test or cancel by naming the method.
 */
#include "match3/ZQWMatch3.h"

#include <fmt/format.h>
#include <cmath>

#include "app/ZQApplication.h"
#include "core/FilledText.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Toggle.h"
#include "game/table/ZQGameButton.h"
#include "game/table/ZQGameToggle.h"
#include "match3/GamePanels.h"
#include "match3/ZQAMatch3.h"
#include "match3/ZQVMatch3Field.h"
#include "match3/ZQVMatch3PayTable.h"
#include "match3/ZQVMatch3Progress.h"
#include "match3/ZQVMatch3Score.h"
#include "match3/ZQVMatch3Sounds.h"
#include "match3/ZQVMatch3Template.h"
#include "match3/ZQVMatch3Title.h"
#include "session/ZQSession.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Game::Match3 {

using W = ZQWMatch3;

// Not every template has the members registered with inSomeTemplate(), so they are tested for null
// or go through engine::setText() and engine::setActive().
static const auto declaration = engine::Class<W>("ZQ::Game::Match3::ZQWMatch3")
                                    .base<Match3Window>()
                                    .field("m_buttonStart", &W::m_buttonStart)
                                    .field("m_startOutline", &W::m_startOutline)
                                    .field("m_checkAuto", &W::m_checkAuto)
                                    .field("m_togglesBet", &W::m_togglesBet)
                                    .field("m_buttonsBet", &W::m_buttonsBet)
                                    .field("m_tfSteps", &W::m_tfSteps)
                                    .field("m_tfPoints", &W::m_tfPoints)
                                    .field("m_tfRating", &W::m_tfRating)
                                    .field("m_tfPointWin", &W::m_tfPointWin)
                                    .inSomeTemplate("m_tfOpened", &W::m_tfOpened)
                                    .inSomeTemplate("opening", &W::opening)
                                    .inSomeTemplate("m_rules", &W::m_rules)
                                    .inSomeTemplate("m_rulesText", &W::m_rulesText)
                                    .field("m_score", &W::m_score)
                                    .field("m_animTitle", &W::m_animTitle)
                                    .field("m_progress", &W::m_progress)
                                    .inSomeTemplate("m_progressWin", &W::m_progressWin)
                                    .field("m_payTable", &W::m_payTable)
                                    .field("m_animBalance", &W::m_animBalance)
                                    .field("m_progressBet", &W::m_progressBet)
                                    .field("m_popup", &W::m_popup)
                                    .operation("gameStart", &W::gameStart)
                                    .operation("autoStart", &W::autoStart)
                                    .operation("toggleBetChanged", &W::toggleBetChanged)
                                    .operation("onBtnBet", &W::onBtnBet)
                                    .operation("showRules", &W::showRules)
                                    .operation("soundSwitch", &W::soundSwitch)
                                    .operation("exit", &W::exit);

namespace {

constexpr std::int32_t side = 7, colors = 4, moves = 5;

// Bets from 1000 on are given in thousands: 2000 becomes 2 with a "k", while 999 is written out.
std::string shortBet(double bet) {
    return bet < 1000 ? Match3Window::moneyPlain(bet) : Match3Window::moneyPlain(bet / 1000) + "k";
}

/// Formats what is paid. It may have hundredths, since a point may be worth half a chip.
std::string chips(double value) {
    // Works in whole hundredths: 12.5 gives 1250, whose remainder 50 is appended as ".50", and 12
    // leaves no remainder and gets no fraction. The two digits keep the zero in ".05".
    const auto hundredths = std::llround(value * 100);
    return Match3Window::points(value, true) + (hundredths % 100 ? fmt::format(".{:02}", hundredths % 100) : "");
}

}  // namespace

void ZQWMatch3::initTemplate(ZQVMatch3Template& table) {
    // Null when the table's adapter is of another kind. onCreate() then stops early and signs no
    // events.
    m_zqaMatch3 = dynamic_cast<ZQAMatch3*>(table.m_adapterHelper());
    // The window owns the model, and the adapter only gets a plain pointer. Both steps come before
    // create(), because onCreate() needs the model's events.
    m_model = std::make_shared<ZQMMatch3Model>();
    m_model->initBaseParam(side, side, colors, moves);
    if (m_zqaMatch3) m_zqaMatch3->modelMatch3Set(m_model.get());
    create();
}

void ZQWMatch3::onCreate() {
    ZQVObject::onCreate();
    if (!m_zqaMatch3) return;
    // Panels that the template lacks, such as m_progressWin, are null and are skipped.
    for (ZQVObject* panel : std::initializer_list<ZQVObject*>{m_sounds.get(), m_score.get(), m_animTitle.get(),
                                                              m_progress.get(), m_progressWin.get(),
                                                              m_animBalance.get(), m_progressBet.get(), m_popup.get()})
        if (panel) panel->create(this);
    m_field->initField();
    m_popup->hidePopup();
    engine::setText(m_rulesText, localizable("help.text_" + m_zqaMatch3->gameHandle()));
    engine::setActive(m_rules, false);
    m_startOutline->setActive(false);
    // onFirstTurnOfferStart() makes both usable. When a running game is restored,
    // onScriptReplace() enables only the auto toggle, and the start button waits for the finish.
    m_buttonStart->enable(false);
    m_checkAuto->enable(false);
    // Until the first offer arrives, the toggles show the bet that the player chose earlier, and can't be changed. The
    // locks stay hidden, as they only speak of the rating.
    for (std::int32_t i = 0; i < std::ssize(m_togglesBet); ++i) {
        Common::ZQGameToggle& bet = *m_togglesBet[static_cast<std::size_t>(i)];
        bet.text(shortBet(m_zqaMatch3->bets(i)));
        bet.enable(false);
        // Silently, since this only shows the bet. It is taken later, by betDefault() or at the
        // end of a restored game.
        if (auto* toggle = bet.get<engine::Toggle>(); toggle && i == m_zqaMatch3->betNext())
            toggle->setOnSilently(true);
    }
    for (const auto& lock : m_buttonsBet) engine::setActive(lock, false);
    texts();

    const ZQEM& events = m_model->events();
    // Signed after the controls are set up, since the handlers write to them.
    eventSign(ZQAMatch3::eFirstTurnOfferStart, &W::onFirstTurnOfferStart);
    eventSign(ZQAMatch3::eScriptReplace, &W::onScriptReplace);
    eventSign(ZQAMatch3::eScriptStartEnd, &W::onScriptStartEnd);
    eventSign(ZQAMatch3::eScriptError, &W::onScriptError);
    eventSign(ZQAMatch3::eScriptSlow, &W::onScriptSlow);
    eventSign(ZQAMatch3::eServerStartError, &W::onServerStartError);
    eventSign(ZQAMatch3::eServerFinishEnd, &W::onServerFinishEnd);
    eventSign(events.eModelTurnEnd, &W::onModelTurnEnd);
    eventSign(events.eAnimCombStart, &W::onAnimCombStart);
    eventSign(events.eAnimTurnEnd, &W::onAnimTurnEnd);
}

void ZQWMatch3::onRetire() {
    if (m_field) m_field->clear();
    // Comes before the base class retires, so that a late answer of the server no longer reaches
    // this window.
    eventUnsignAll();
    ZQVObject::onRetire();
}

// Texts.

void ZQWMatch3::texts() {
    m_tfRating->setText(points(m_zqaMatch3->m_rating.m_rating, true));
    // m_step counts the moves that are left. Between games the full number is shown, which the
    // next game will have.
    m_tfSteps->setText(std::to_string(m_isOpen ? m_model->m_step : m_model->m_steps));
    const std::string bet = points(m_zqaMatch3->bet());
    m_tfPointWin->setText(bet);
    // This also replaces the text that onScriptError() puts on the button, so the price returns
    // with the next bet or board.
    engine::setText(m_buttonStart->object().find<engine::Text>(), filledText("match3.start", {{"#bet#", bet}}));
    m_payTable->initScores(*this);
}

void ZQWMatch3::pointsShow() {
    engine::setText(m_tfOpened, "");  // it belongs to the last game
    // While the server is slow, this notice replaces the score. onScriptSlow() calls again when
    // that changes, and the score returns.
    if (m_isSlow) return m_tfPoints->setText(localizable("match3.slow"));
    // Below pointWin the text names what can be won, and from there on what has been won so far:
    // the worth of one point times the points.
    m_tfPoints->setText(m_scores < ZQAMatch3::pointWin
                            ? filledText("match3.win_or_more", {{"#points#", points(m_zqaMatch3->bet())}})
                            : filledText("match3.points_won", {{"#points#", points(m_model->m_price * m_scores)}}));
}

/// The text after a lost game. The missing points are computed from the rounded numbers in the text, so that the sum is
/// right.
std::string ZQWMatch3::nearly() const {
    // With a price of 0.5, 75 points make 37.5, shown as 37. For a bet of 50 the text then says
    // that 13 are missing, and 37 and 13 make 50.
    const double got = std::floor(m_zqaMatch3->price() * m_scores), bet = m_zqaMatch3->bet();
    return filledText("match3.nearly",
                      {{"#points#", points(got, true)}, {"#bet#", points(bet)}, {"#short#", points(bet - got)}});
}

// Bets.

bool ZQWMatch3::isAffordable(double bet) const {
    // The balance counts hundredths of a chip, so a bet of 50 needs 5000. Exactly that much is
    // enough.
    return bet * 100 <= static_cast<double>(ZQApplication::app()->session()->m_balance);
}

/// Enables the bets that the player's best rating allows. Returns the index of the highest one.
std::int32_t ZQWMatch3::betEnabled() {
    // Stays 0 if no bet is open, so callers always get a usable index.
    std::int32_t highest = 0;
    for (std::size_t i = 0; i < m_togglesBet.size(); ++i) {
        const auto id = static_cast<std::int32_t>(i);
        const ZQMMatch3Rating& rating = m_zqaMatch3->m_rating;
        // ratingBet() counts the bets from 1, the toggles from 0. The best rating decides, so a
        // bet stays open when the current rating falls.
        const bool isOpen = rating.m_ratingMax >= rating.ratingBet(id + 1);
        m_togglesBet[i]->enable(isOpen);
        if (i < m_buttonsBet.size()) engine::setActive(m_buttonsBet[i], !isOpen);
        if (isOpen) highest = id;
    }
    return highest;
}

/// Selects the bet that the player chose earlier. Without one, selects the highest that they can pay five times.
void ZQWMatch3::betDefault() {
    const std::int32_t highest = betEnabled();
    // Steps down from the highest open bet. With 600 chips and bets of 50, 100 and 500, 500 would
    // need 2500 and is passed over, and 100 needs 500 and is taken. The lowest bet is taken even
    // if it can't be paid five times.
    std::int32_t bet = highest;
    while (bet > 0 && !isAffordable(m_zqaMatch3->bets(bet) * 5)) --bet;
    // m_coinId counts from 1. The limit keeps an earlier choice from selecting a bet that is
    // locked now.
    if (m_zqaMatch3->isBetSet()) bet = std::min(m_zqaMatch3->m_coinId - 1, highest);
    betChoose(bet);
    // Needed even after betChoose(): the toggle may already be on since onCreate(), and then
    // choosing it changes nothing.
    betTake();
}

// An index outside the toggles is ignored, and the current choice stays.
void ZQWMatch3::betChoose(std::int32_t bet) {
    if (bet >= 0 && bet < std::ssize(m_togglesBet)) m_togglesBet[static_cast<std::size_t>(bet)]->isOn(true);
}

void ZQWMatch3::betTake() {
    // The toggles hold the choice. The bet goes to the adapter first, because the price and the
    // texts below are read from there.
    for (std::size_t i = 0; i < m_togglesBet.size(); ++i)
        if (m_togglesBet[i]->isOn()) m_zqaMatch3->betSet(static_cast<std::int32_t>(i));
    m_model->m_price = m_zqaMatch3->price();
    texts();
}

void ZQWMatch3::toggleBetChanged(std::int32_t i) {
    // Only the toggle that is now on matters; the one that went off is ignored.
    if (!m_zqaMatch3 || !m_togglesBet[static_cast<std::size_t>(i)]->isOn()) return;
    const double bet = m_zqaMatch3->bets(i);
    // Otherwise the timer of an earlier change would remove the new text too soon.
    cancelCalls(&W::afterBetChange);
    if (m_isOpen) {
        // The running game keeps the bet that was paid for it. The choice is only noted, and
        // betTake() takes it when the game has finished.
        m_zqaMatch3->betNextSet(i);
        m_tfPoints->setText(filledText("match3.next_bet", {{"#bet#", points(bet)}}));
        callLater(&W::afterBetChange, 2);
    } else {
        const bool isChosen = m_zqaMatch3->isBetSet();  // the first bet is set by betDefault(), not by the player
        betTake();
        if (isChosen) m_zqaMatch3->betKeep();
        // Without this, pointsShow() could show the last game's points at the new price.
        m_scores = 0;
        m_textBeforeAuto.clear();
        pointsShow();
        if (isCallPending(&W::gameStart)) autoStart();  // the player sees the new price before it is paid
    }
    // The running game's bet is already paid, so returning to it brings no message about money.
    // Toggle 2 stands for m_coinId 3, which counts from 1.
    const bool isPaid = m_isOpen && i == m_zqaMatch3->m_coinId - 1;
    if (isPaid || isAffordable(bet))
        m_popup->hidePopup();
    else
        notMoney();
}

/// Offers the bank only to a player who can't pay even the lowest bet, and never over a running game.
void ZQWMatch3::notMoney() {
    m_popup->notMoney(!m_isOpen && !isAffordable(m_zqaMatch3->bets(0)));
}

void ZQWMatch3::afterBetChange() {
    // After the last move the state is Nogame, so a late timer doesn't overwrite the result.
    if (m_model->state().isWait()) pointsShow();
}

// Here the bets count from 1, as in ratingBet(), unlike the index that toggleBetChanged() gets.
void ZQWMatch3::onBtnBet(std::int32_t id) {
    const ZQMMatch3Rating& rating = m_zqaMatch3->m_rating;
    if (rating.m_ratingMax < rating.ratingBet(id)) m_popup->betRating(rating.ratingBet(id));
}

/// Announces the bets that the last game has opened.
void ZQWMatch3::betNextAnim() {
    const ZQMMatch3Rating& rating = m_zqaMatch3->m_rating;
    for (std::size_t i = 0; i < m_togglesBet.size(); ++i) {
        const std::int32_t needed = rating.ratingBet(static_cast<std::int32_t>(i) + 1);
        // A bet is announced once, when the best rating has just passed its limit. With a limit of
        // 1200, a best rating that rises from 1180 to 1210 announces it; after the next game the
        // previous best is already above the limit. The whole parts of the best and the current
        // rating must also agree, so the record is the one just set.
        if (rating.m_ratingMax < needed || rating.m_ratingMaxPrev >= needed ||
            static_cast<std::int64_t>(rating.m_ratingMax) != static_cast<std::int64_t>(rating.m_rating))
            continue;
        m_sounds->play(&ZQVMatch3Sounds::bet_add);
        // If one game opens several bets, each text replaces the one before, and the last bet
        // stays named.
        engine::setText(m_tfOpened, filledText("match3.bet_opened",
                                               {{"#bet#", points(m_zqaMatch3->bets(static_cast<std::int32_t>(i)))}}));
        if (auto* toggle = m_togglesBet[i]->get<ZQVObject>()) betAnim(*toggle, 0);
    }
}

// Each step sets a handler that starts the next one when the scaling ends. After the last size, 1,
// the toggle has its normal size again, and the call with step 6 only leaves it without a handler.
void ZQWMatch3::betAnim(ZQVObject& toggle, std::size_t step) {
    static constexpr float sizes[] = {1.7f, 0.8f, 1.6f, 1, 1.3f, 1};
    toggle.onScaleEnd = nullptr;
    if (step == std::size(sizes)) return;
    toggle.onScaleEnd = [this, step](ZQVObject& scaled) { betAnim(scaled, step + 1); };
    toggle.scaleTo(sizes[step], sizes[step], 0.4f, 0, ZQVTweenMethod::BounceOut);
}

// The course of a game.

bool ZQWMatch3::isUnderWay() const {
    return m_isOpen && !isOver() && m_zqaMatch3 && m_zqaMatch3->hasBegun();
}

void ZQWMatch3::startReady() {
    m_buttonStart->enable(true);
}

// No game is open at this point. The bet is settled first, because an auto start right after it
// pays that bet.
void ZQWMatch3::onFirstTurnOfferStart(ZQEvent&) {
    engine::setActive(opening, true);
    m_checkAuto->enable(true);
    betDefault();
    m_progressBet->scaleTo(m_zqaMatch3->m_rating.m_ratingMax, false);
    m_tfPoints->setText(filledText("match3.win_or_more", {{"#points#", shortBet(m_zqaMatch3->bet())}}));
    if (m_checkAuto->isOn())
        gameStart();
    else
        startReady();
}

void ZQWMatch3::gameStart() {
    // True after onScriptError(): the game is paid but has no board. Such a game may be asked for
    // again although m_isOpen is set, and the balance isn't tested a second time.
    const bool isPaid = m_zqaMatch3->isWithoutBoard();
    if (m_isOpen && !isPaid) return;
    // A start by hand must not be followed by the pending automatic one, and the button must stop
    // blinking.
    for (const auto call : {&W::gameStart, &W::animButtonStart, &W::animButtonStartStep}) cancelCalls(call);
    m_startOutline->setActive(false);
    if (!isPaid && !isAffordable(m_zqaMatch3->bet())) {
        // Auto play ends here, as it would run into the same lack of money again.
        m_checkAuto->isOn(false);
        startReady();
        return notMoney();
    }
    m_isOpen = true;
    m_textBeforeAuto.clear();
    m_popup->hidePopup();
    m_buttonStart->enable(false);
    if (m_progressWin) m_progressWin->reset();
    m_animTitle->end();
    // The last game's balance must not be shown on top of the new game.
    cancelCalls(&W::balanceFromServerShow);
    m_animBalance->end();
    // Pieces of the last game need time to fall out. While this call is pending,
    // onScriptStartEnd() only stores the new board. The test comes before fallDownAll(), which
    // clears the old pieces away.
    if (m_field->getCell(0, 0)) callLater(&W::deal, m_model->rules().fallenAfter);
    m_field->fallDownAll();
    eventSend(ZQAMatch3::eGameStartSend);
}

void ZQWMatch3::autoStart() {
    constexpr float delay = 2;  // a curious player reads what the toggle does, and can still switch it off
    // Both are read before the calls are cancelled, since the branch below depends on what was
    // waiting.
    const bool isStarting = isCallPending(&W::gameStart), isTold = isCallPending(&W::afterBetChange);
    cancelCalls(&W::gameStart);
    cancelCalls(&W::afterBetChange);
    if (!m_checkAuto->isOn()) {
        if (isStarting) startReady();
        // The exchange empties the stored text, so it returns only once.
        if (!m_textBeforeAuto.empty()) m_tfPoints->setText(std::exchange(m_textBeforeAuto, {}));
        if (isTold) afterBetChange();
        return;
    }
    // During a game the notice names the bet of the next game, otherwise the one about to be paid.
    const double bet = m_isOpen ? m_zqaMatch3->bets(m_zqaMatch3->betNext()) : m_zqaMatch3->bet();
    if (!m_isOpen && !isAffordable(bet)) return gameStart();  // tells the player so
    // Stored only if nothing is stored yet. A second call during the wait would otherwise save the
    // notice itself.
    if (!m_isOpen && m_textBeforeAuto.empty()) m_textBeforeAuto = m_tfPoints->text();
    m_tfPoints->setText(filledText("match3.auto_on", {{"#bet#", points(bet)}}));
    // During a game the delay only brings the score back; the next game is started by
    // onServerFinishEnd().
    callLater(m_isOpen ? &W::afterBetChange : &W::gameStart, delay);
}

// Serves new and restored games alike. `step` is the number of moves left, and attributes that are
// missing are read as empty texts.
void ZQWMatch3::dealt(const ZQData& info, std::int32_t step, std::int32_t score) {
    engine::setActive(opening, false);
    m_scores = score;
    m_model->initParam(m_zqaMatch3->price(), step, score,
                       ZQMMatch3Board(m_model->m_width, m_model->m_height, info.attr("board").value_or("")),
                       ZQMCachedColors::decryptFromDigits(info.attr("cached_colors").value_or("")),
                       ZQMCachedColors::decryptFromString(info.attr("variants").value_or("")));
    m_model->state().set(MState::Wait);
    // A restored game may have no moves left. It then still needs its finish, which beforeStart()
    // requests only from Untold.
    m_end = step ? End::None : End::Untold;
    texts();
    m_animBalance->showBalance();
}

void ZQWMatch3::onScriptStartEnd(ZQEvent& e) {
    m_next = e.m_data.share<ZQData>();
    // If the old pieces are still falling, the pending deal() picks the data up. If they are gone,
    // that call has already run without data, and the board is dealt here.
    if (!isCallPending(&W::deal)) deal();
}

/// Shows the new board. The pieces of the last game have fallen out by now.
void ZQWMatch3::deal() {
    // Taking the data out means that it is dealt only once. It is null when the pieces have fallen
    // before the server has answered.
    const ZQDataPtr info = std::exchange(m_next, nullptr);
    if (!info) return;
    dealt(*info, m_model->m_steps, 0);
    m_field->fallIn();
    if (!isCallPending(&W::afterBetChange)) pointsShow();  // otherwise it still shows the next bet
    m_sounds->play(&ZQVMatch3Sounds::game_start);
}

void ZQWMatch3::onScriptReplace(ZQEvent& e) {
    const auto& info = *e.m_data.as<ZQData>();
    // Set before betChoose(), so that toggleBetChanged() notes the bet for the next game and
    // leaves the running one alone.
    m_isOpen = true;
    betEnabled();
    m_progressBet->scaleTo(m_zqaMatch3->m_rating.m_ratingMax, false);
    const std::int32_t next = m_zqaMatch3->betNext();
    betChoose(next);
    m_zqaMatch3->betNextSet(next);
    m_popup->hidePopup();  // the next bet need not be affordable before this game is over
    // The server sends the moves made, the model wants those left: of 5 moves, 2 made leave 3. The
    // clamp turns a count that is too high into 0 moves left, and a negative one into a full game.
    dealt(info, m_model->m_steps - std::clamp(info.attrInt("step"), 0, m_model->m_steps), info.attrInt("score"));
    pointsShow();
    m_checkAuto->enable(true);
    if (m_progressWin) m_progressWin->pointsSet();
    // A game whose moves are all made goes on as after its last animation: it only has to be
    // finished.
    if (m_model->m_step) return;
    m_model->state().set(MState::Nogame);
    callLater(&W::beforeStart, 1.3f);
}

void ZQWMatch3::onModelTurnEnd(ZQEvent&) {
    m_tfSteps->setText(std::to_string(m_model->m_step));
    // Set before the last animations end, so that leaveWhenPaid() can already ask for the finish
    // while they run.
    if (!m_model->m_step) m_end = End::Untold;
}

void ZQWMatch3::onAnimCombStart(ZQEvent& e) {
    const auto* comb = e.m_data.as<ZQMMatch3Combination>();
    if (!comb || !comb->score()) return;
    // Points are added when the animation of their combination starts, so the shown score may lag
    // behind the model's until onServerFinishEnd() brings them together.
    m_scores += comb->score();
    pointsShow();
}

void ZQWMatch3::onAnimTurnEnd(ZQEvent&) {
    if (m_model->m_step) return;
    m_model->state().set(MState::Nogame);
    // The pause leaves the last move in view. If the player leaves meanwhile, the finish has been
    // requested already and this call does nothing.
    callLater(&W::beforeStart, 1.3f);
}

void ZQWMatch3::beforeStart() {
    // Both the timer and leaveWhenPaid() come here, and only the first sends the request. The
    // state changes before the sending, so that an immediate answer finds it settled.
    if (m_end != End::Untold) return;
    m_end = End::Told;
    eventSend(ZQAMatch3::eGameFinishSend);
}

bool ZQWMatch3::leaveWhenPaid() {
    if (!isOver()) return false;
    // Presses at 0 and 300 milliseconds both wait. One at 1200 returns false, and exit() then
    // drops the game. Further presses don't restart the second.
    if (m_end == End::Leaving) return ZQCommon::now() - m_leavesSince < 1000;
    // Does nothing if the finish has already been requested.
    beforeStart();
    m_end = End::Leaving;
    m_leavesSince = ZQCommon::now();
    return true;
}

/// Waits while a question is open, such as one that a double press of the back key has brought up: leaving would close
/// it too.
void ZQWMatch3::leavePaid() {
    const auto* scene = object().findAbove<ZQVSceneBase>();
    // Called again and again until both conditions hold. m_end is None by now, so exit() goes
    // straight to gameDrop().
    if (scene && scene->isInView() && !ZQVModalManager::manager()->modalCount()) exit();
}

void ZQWMatch3::onServerFinishEnd(ZQEvent&) {
    m_isOpen = false;
    // Reads the wish to leave and closes the payment in one step, so isOver() is false from here
    // on.
    const bool isLeaving = std::exchange(m_end, End::None) == End::Leaving;
    // The model's score is complete even if the player left before all combinations were animated.
    m_scores = static_cast<std::int32_t>(m_model->m_score);
    // betEnabled() also unlocks bets that this game has earned, which must happen before
    // betNextAnim() presents them. A result of 0 means that only the lowest bet is open.
    const bool isNew = betEnabled() == 0, isFar = m_scores * 2 < ZQAMatch3::pointWin;
    // To a new player who only matches threes, winning seems hopeless.
    if (isNew && isFar) engine::setText(m_tfOpened, localizable("match3.tip"));
    betNextAnim();
    const bool isWon = m_scores >= ZQAMatch3::pointWin;
    const std::string won = chips(m_zqaMatch3->price() * m_scores);
    m_tfPoints->setText(isWon ? filledText("match3.you_won", {{"#chips#", won}}) : nearly());
    if (isWon && !isLeaving) m_animTitle->paid("+" + won);
    // Takes the bet that was chosen during the game. It must follow the result text, which needs
    // the price of the finished game.
    betTake();
    m_zqaMatch3->betKeep();
    if (isLeaving) return callRepeatedly(&W::leavePaid, 0, 0.1f);
    if (m_checkAuto->isOn()) {
        // While the rules are open no game starts by itself; showRules() resumes auto play when
        // they close.
        if (!m_rules || !m_rules->active()) callLater(&W::gameStart, 2);
    } else {
        startReady();
        // If the player doesn't start a game, the outline begins to blink.
        callLater(&W::animButtonStart, 4);
    }
    callLater(&W::balanceFromServerShow, 0.9f);
}

void ZQWMatch3::balanceFromServerShow() {
    eventSend(ZQVMatch3Balance::eBalanceFromServerShow);
}

void ZQWMatch3::onScriptSlow(ZQEvent& e) {
    // An event without data counts as not slow.
    m_isSlow = e.m_data.as<bool>(false);
    pointsShow();
}

// No game has begun, and none was paid for.
void ZQWMatch3::onServerStartError(ZQEvent&) {
    m_isOpen = false;
    // Auto play stops, so that a failing server isn't asked again and again.
    m_checkAuto->isOn(false);
    // A bet chosen while the start was pending was only noted, as m_isOpen was set. It is taken
    // now.
    betTake();
    m_zqaMatch3->betKeep();
    startReady();
    m_popup->notStarted();
}

// The game is paid for but has no board. The start button asks for the board again, as does the next visit.
void ZQWMatch3::onScriptError(ZQEvent&) {
    // Stays open, since it is paid. gameStart() still lets the player through because
    // isWithoutBoard() tells this case apart.
    m_isOpen = true;
    m_checkAuto->isOn(false);
    m_animBalance->showBalance();
    // The board costs nothing more.
    engine::setText(m_buttonStart->object().find<engine::Text>(), localizable("match3.again"));
    startReady();
    m_popup->notStarted();
}

void ZQWMatch3::animButtonStart() {
    callRepeatedly(&W::animButtonStartStep, 0.1f, 0.4f);
}

void ZQWMatch3::animButtonStartStep() {
    // Each call flips the outline, which makes it blink. gameStart() stops the calls and hides it.
    m_startOutline->setActive(!m_startOutline->active());
}

void ZQWMatch3::soundSwitch() {
    m_sounds->soundSwitch();
}

void ZQWMatch3::exit() {
    // While a payment is awaited nothing is dropped. onServerFinishEnd() then leaves through
    // leavePaid(), or the player presses again later.
    if (m_zqaMatch3 && !leaveWhenPaid()) m_zqaMatch3->gameDrop();
}

void ZQWMatch3::showRules() {
    if (!m_rules) return;
    // Closing the rules runs autoStart() again, so the player gets the full notice and delay
    // before a game is paid.
    m_rules->setActive(!m_rules->active());
    // No game is paid for while the player reads what "Auto" does.
    if (m_rules->active())
        cancelCalls(&W::gameStart);
    else if (m_checkAuto->isOn() && !m_isOpen)
        autoStart();
}

}  // namespace ZQ::Game::Match3
