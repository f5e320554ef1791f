/*
 * Links the parts of a blackjack table to the shared model and to their box, and draws the timer,
 * the bet limits, the dealer's total and the player's text from it. The base onCreate fetches the
 * model and settles the box number, so the derived ones call it before they read either. The
 * timer, the dealer's total and the player's text then sign for events and read the model again
 * when one arrives; an event supplies a box number at most. What they keep themselves is little:
 * the running time and the totals of the last round.
 */
#include "games/blackjack/ZQVBlackjackPiece.h"

#include "core/FilledText.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQMBlackjackConvention.h"
#include "games/blackjack/ZQVBlackjack.h"
#include "games/common/TimeBar.h"

using namespace ZQ::Game::Blackjack;

static const auto piece = engine::Class<ZQVBlackjackPiece>("ZQ::Game::Blackjack::ZQVBlackjackPiece")
                              .base<TablePiece>()
                              .field("m_placeId", &ZQVBlackjackPiece::m_placeId);
static const auto timer = engine::Class<ZQVBlackjackTimer>("ZQ::Game::Blackjack::ZQVBlackjackTimer")
                              .base<ZQVBlackjackPiece>()
                              .field("m_strip", &ZQVBlackjackTimer::m_strip)
                              .field("m_text1", &ZQVBlackjackTimer::m_text1)
                              .field("m_text2", &ZQVBlackjackTimer::m_text2)
                              .field("m_text3", &ZQVBlackjackTimer::m_text3);
static const auto limits = engine::Class<ZQVBlackjackMinMax>("ZQ::Game::Blackjack::ZQVBlackjackMinMax")
                               .base<ZQVBlackjackPiece>()
                               .field("m_min", &ZQVBlackjackMinMax::m_min)
                               .field("m_max", &ZQVBlackjackMinMax::m_max);
static const auto prefabs = engine::Class<ZQVBlackjackPrefabs>("ZQ::Game::Blackjack::ZQVBlackjackPrefabs")
                                .base<ZQVBlackjackPiece>()
                                .field("m_chipPrefabs", &ZQVBlackjackPrefabs::m_chipPrefabs)
                                .field("m_chipOtherPrefabs", &ZQVBlackjackPrefabs::m_chipOtherPrefabs)
                                .field("m_hands", &ZQVBlackjackPrefabs::m_hands)
                                .field("m_handsSplit", &ZQVBlackjackPrefabs::m_handsSplit)
                                .field("m_handDealer", &ZQVBlackjackPrefabs::m_handDealer);
static const auto dealer = engine::Class<ZQVBlackjackDealerInfo>("ZQ::Game::Blackjack::ZQVBlackjackDealerInfo")
                               .base<ZQVBlackjackPiece>()
                               .field("m_txt", &ZQVBlackjackDealerInfo::m_txt)
                               .field("m_txtObj", &ZQVBlackjackDealerInfo::m_txtObj)
                               .field("m_image", &ZQVBlackjackDealerInfo::m_image);
static const auto info = engine::Class<ZQVBlackjackInfo>("ZQ::Game::Blackjack::ZQVBlackjackInfo")
                             .base<ZQVBlackjackPiece>()
                             .field("m_txt", &ZQVBlackjackInfo::m_txt);

namespace ZQ::Game::Blackjack {

void ZQVBlackjackPiece::onCreate() {
    TablePiece::onCreate();
    m_model = context().as<ZQMBlackjack>();
    // A part without a number takes that of the nearest piece around it, so one inside box 3 gets
    // 3. It is copied once: if the outer piece still has 0 at this moment, this part keeps 0 too.
    const auto* around = object().parent() ? object().parent()->findAbove<ZQVBlackjackPiece>() : nullptr;
    if (!m_placeId && around) m_placeId = around->m_placeId;
}

ZQVBlackjack* ZQVBlackjackPiece::table() const {
    return object().findAbove<ZQVBlackjack>();
}

std::shared_ptr<ZQMBlackjackPlace> ZQVBlackjackPiece::box() const {
    return m_model ? m_model->box(m_placeId) : nullptr;
}
std::shared_ptr<ZQMBlackjackPlace> ZQVBlackjackPiece::boxOf(const ZQEvent& e) const {
    return e.m_data.as<std::int64_t>(0) == m_placeId ? box() : nullptr;
}
std::shared_ptr<ZQMBlackjackPlace> ZQVBlackjackPiece::boxIn(const ZQEvent& e) const {
    return m_model->box(static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0)));
}

void ZQVBlackjackPiece::appear(float delay) {
    // Makes the part invisible at once, so that it doesn't show during the delay. The fade itself
    // then takes 0.3 seconds.
    alphaTo(0, 0, 0);
    alphaTo(1, 0.3f, delay);
}

// The timer.

void ZQVBlackjackTimer::onCreate() {
    ZQVBlackjackPiece::onCreate();
    const auto rules = std::dynamic_pointer_cast<ZQMBlackjackConvention>(m_model->m_convention);
    // Returning here means that no event is signed and no repeated call starts. That is why
    // setup() can use the rules without testing them.
    if (!rules || rules->m_onePlay == 1) return hide();
    setup();
    if (m_model->m_state == ZQMBlackjack::ZQBlackjackStateGame) {
        const auto turn = m_model->box(m_model->placeTurnGameId());
        // Replaces the time from setup() with what the box at turn has left. If it is no box's
        // turn, the bar starts full.
        m_timeCurrent = static_cast<float>(turn ? turn->gameTime() : m_timeFull);
    }
    setValue(m_timeCurrent);
    callRepeatedly(&ZQVBlackjackTimer::setTime, 0.2f, 0.2f);
    eventSign(ZQEB::eChangeState, &ZQVBlackjackTimer::onChangeState);
    eventSign(ZQEB::eTurnOfferGame, &ZQVBlackjackTimer::onTurnOfferGame);
}

void ZQVBlackjackTimer::setup() {
    const auto rules = std::dynamic_pointer_cast<ZQMBlackjackConvention>(m_model->m_convention);
    if (m_model->m_state == ZQMBlackjack::ZQBlackjackStateBet) {
        m_timeFull = rules->m_timeBet;
        m_timeCurrent = static_cast<float>(m_model->m_timerSpin);
    } else if (m_model->m_state != ZQMBlackjack::ZQBlackjackStateNone) {
        m_timeFull = rules->m_timeGame;
        // In the finish state the bar is set to full, and setTime() leaves it so. During play the
        // running time is kept but cut to the new length: 20 seconds left over from the bets
        // become 15 if a hand has 15.
        if (m_model->m_state == ZQMBlackjack::ZQBlackjackStateFinish || m_timeCurrent > static_cast<float>(m_timeFull))
            m_timeCurrent = static_cast<float>(m_timeFull);
    }
    timeBar::write("blackjack.game.", m_timeFull, m_text1, m_text2, m_text3);
}

void ZQVBlackjackTimer::setValue(float seconds) {
    // Keeps the moment when the time runs out instead of counting down, so late or missed calls of
    // setTime() don't add up to an error.
    m_end = engine::world().realTime() + seconds;
    timeBar::fill(m_strip, seconds, m_timeFull);
}

void ZQVBlackjackTimer::setTime() {
    if (m_model->m_state == ZQMBlackjack::ZQBlackjackStateFinish) return;
    m_timeCurrent = static_cast<float>(m_end - engine::world().realTime());
    timeBar::fill(m_strip, m_timeCurrent, m_timeFull);
}

void ZQVBlackjackTimer::onChangeState(ZQEvent&) {
    setup();
    setValue(m_timeCurrent);
}

void ZQVBlackjackTimer::onTurnOfferGame(ZQEvent& e) {
    // The box's time must be read before setup(), which cuts it to the full length. If the event
    // names no known box, the running time goes on.
    if (const auto turn = boxIn(e)) m_timeCurrent = static_cast<float>(turn->gameTime());
    setup();
    setValue(m_timeCurrent);
}

// The texts on the table.

void ZQVBlackjackMinMax::onCreate() {
    ZQVBlackjackPiece::onCreate();
    // front() and back() need at least one coin. They are the smallest and the largest only
    // because m_coins is in ascending order.
    if (m_model->m_coins.empty()) return;
    engine::setText(m_min, money(m_model->m_coins.front()));
    engine::setText(m_max, money(m_model->m_coins.back()));
}

static std::string firstTotal(const std::string& totals) {
    // "7/17" gives "7". Without a slash find() returns npos, and the whole text is kept.
    return totals.substr(0, totals.find('/'));
}

void ZQVBlackjackDealerInfo::onCreate() {
    ZQVBlackjackPiece::onCreate();
    setState();
    // A player who enters while the boxes are paid finds the dealer's cards turned over.
    if (m_model->m_state == ZQMBlackjack::ZQBlackjackStateFinish) showTotal(0);
    eventSign(ZQEB::eChangeState, &ZQVBlackjackDealerInfo::onChangeState);
    eventSign(ZQEB::eFinishShowDealerEnd, &ZQVBlackjackDealerInfo::onFinishShowDealerEnd);
}

void ZQVBlackjackDealerInfo::onChangeState(ZQEvent&) {
    // Must be read before setState(), which fills in the text. An empty text during play means
    // that the round has just begun, so the total fades in then and not at later changes.
    const bool dealt = m_model->m_state == ZQMBlackjack::ZQBlackjackStateGame && m_txt->text().empty();
    setState();
    if (dealt) appear(0.9f);
}

void ZQVBlackjackDealerInfo::setState() {
    const auto state = m_model->m_state;
    if (state == ZQMBlackjack::ZQBlackjackStateNone) return;
    if (m_image) m_image->setAlpha(state == ZQMBlackjack::ZQBlackjackStateBet ? 0 : 1);
    if (state == ZQMBlackjack::ZQBlackjackStateFinish) {
        // Only fades the total of the open cards out. The text itself stays until showTotal()
        // writes the final one and fades it in.
        if (m_txtObj) m_txtObj->alphaTo(0, 0.5f, 0);
        return;
    }
    // Undoes the fade-out of the finish state at once, or the next round's total would stay
    // invisible.
    if (m_txtObj) m_txtObj->alphaTo(1, 0, 0);
    engine::setText(m_txt, state == ZQMBlackjack::ZQBlackjackStateGame ? m_model->m_dealerWeights : "");
}

void ZQVBlackjackDealerInfo::showTotal(float duration) {
    engine::setText(m_txt, m_model->m_weightBlackjack == 1 ? "BLACKJACK" : firstTotal(m_model->m_dealerWeights));
    if (m_txtObj) m_txtObj->alphaTo(1, duration, 0);
}

void ZQVBlackjackDealerInfo::onFinishShowDealerEnd(ZQEvent&) {
    // If the next bets have already begun, setState() has emptied the text, and a late event must
    // not bring the old total back.
    if (m_model->m_state != ZQMBlackjack::ZQBlackjackStateBet) showTotal(0.5f);
}

void ZQVBlackjackInfo::onCreate() {
    ZQVBlackjackPiece::onCreate();
    // Has an effect only in the finish state. A player who enters then still gets the totals to
    // read when the next bets begin.
    noteResult();
    m_model->m_state == ZQMBlackjack::ZQBlackjackStateFinish ? writeWin() : writeBets();
    eventSign(ZQEB::eChangeState, &ZQVBlackjackInfo::onChangeState);
    for (const char* bets : {ZQEB::eBetAdd, ZQEB::eBetDel, ZQEB::eBetClear})
        eventSign(bets, &ZQVBlackjackInfo::onBetChange);
    eventSign(ZQEB::eChips, &ZQVBlackjackInfo::onChips);
    eventSign(ZQEB::eTurnOfferGame, &ZQVBlackjackInfo::onTurnOfferGame);
    eventSign(ZQEB::eShowWinForPlacesStart, &ZQVBlackjackInfo::onShowWinForPlacesStart);
}

void ZQVBlackjackInfo::write(const std::string& more) {
    engine::setText(m_txt, fmt::format("{}: {}\n{}", localizable("blackjack.game.log_yourbet"),
                                       ZQCommon::moneyFormatted3(m_model->money(m_model->allBet())), more));
}

/// Writes the totals of the last round while they stand there. Otherwise writes what the player has bet, and asks for a
/// bet if they have none yet.
void ZQVBlackjackInfo::writeBets() {
    const bool bets = m_model->m_state == ZQMBlackjack::ZQBlackjackStateBet;
    const std::string asked = bets ? m_model->waitsFor() : "";
    // Nothing asked for means that the player has bet. The old totals are dropped for good here,
    // so they don't come back if the chips are taken off again. This has to precede the next test,
    // which would write them.
    if (bets && asked.empty()) result_.clear();
    if (bets && !result_.empty()) return engine::setText(m_txt, result_);  // alone, since there are up to six hands
    write(asked.empty() ? "" : localizable(asked));
}

void ZQVBlackjackInfo::noteResult() {
    // In other states the earlier note is left alone, since it has to outlast the change to the
    // bets, where writeBets() shows it.
    if (m_model->m_state != ZQMBlackjack::ZQBlackjackStateFinish) return;
    const auto total = [this](const std::string& totals, bool isBlackjack) {
        // Blackjack is tested first, then bust: "24" gives the bust text, while "20" is written as
        // it is.
        return isBlackjack                          ? localizable("blackjack.game.result_blackjack")
               : ZQCommon::stringToInt(totals) > 21 ? localizable("blackjack.game.result_bust")
                                                    : firstTotal(totals);
    };
    std::string hands;
    bool isLost = true;  // before the dealer drew
    for (const auto& box : m_model->boxes())
        for (const auto* totals : {&box->m_weights, &box->m_weightsSplit}) {
            // An own box adds up to two entries, its first hand and its split hand. An empty total
            // means that there is no such hand.
            if (!box->isMyPlace() || totals->empty()) continue;
            hands += (hands.empty() ? "" : ", ") + total(*totals, box->isBlackjack());
            // One hand of 21 or less makes this false: 24 and 18 bring in the dealer's total, 24
            // and 25 leave it out. Without any hand it stays true, so result_ stays empty.
            isLost = isLost && ZQCommon::stringToInt(*totals) > 21;
        }
    result_ = hands.empty() ? "" : filledText("blackjack.game.result", {{"#hands#", hands}});
    if (isLost) return;  // "You: bust. Dealer: bust." would sound like a draw
    const std::string dealer = total(m_model->m_dealerWeights, m_model->m_weightBlackjack == 1);
    result_ += " " + filledText("blackjack.game.result_dealer", {{"#dealer#", dealer}});
}

void ZQVBlackjackInfo::forgetResult() {
    result_.clear();
    // Writes at once, so that the request for a bet replaces the totals without waiting for
    // another event.
    writeBets();
}

/// A chip that lies there is a bet, also before the server has confirmed it.
void ZQVBlackjackInfo::onChips(ZQEvent&) {
    // In other states the line about the turn or the win must stay.
    if (m_model->m_state == ZQMBlackjack::ZQBlackjackStateBet) writeBets();
}

/// Writes the bets unless it is a box's turn. It is no box's turn while the cards are dealt and after all have played;
/// by then the bets include the last double.
void ZQVBlackjackInfo::onChangeState(ZQEvent&) {
    noteResult();
    // Each change of state drops the pending call, so one left from an earlier round can't clear
    // the totals of a later one too soon. At the start of the bets a new wait of 15 seconds
    // begins.
    cancelCalls(&ZQVBlackjackInfo::forgetResult);
    if (m_model->m_state == ZQMBlackjack::ZQBlackjackStateBet) callLater(&ZQVBlackjackInfo::forgetResult, 15);
    if (m_model->m_state != ZQMBlackjack::ZQBlackjackStateGame || m_model->placeTurnGameId() < 0) writeBets();
}

void ZQVBlackjackInfo::onTurnOfferGame(ZQEvent& e) {
    const auto turn = boxIn(e);
    // For another player's turn, or an unknown box, the second line is written empty, which
    // removes an earlier note about the player's own turn.
    if (m_model->m_state == ZQMBlackjack::ZQBlackjackStateGame)
        write(turn && turn->isMyPlace() ? localizable("blackjack.game.log_yourturn") : "");
}

void ZQVBlackjackInfo::writeWin() {
    write(fmt::format("{}: {}", localizable("blackjack.game.log_yourwin"),
                      ZQCommon::moneyFormatted3(m_model->money(m_model->allWin()))));
}

}  // namespace ZQ::Game::Blackjack
