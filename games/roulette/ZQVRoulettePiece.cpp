/*
 * Drives the text, the limits and the timer of a roulette table. The text and the timer sign up
 * for table events in onCreate, and most handlers take the event only as a signal and read the
 * current figures from the shared m_model. The limits are written once, at creation. Messages also
 * depend on earlier ones: result_ and m_lasBet record what was written last, and a delayed
 * makeYourBet may be waiting, so a new message has to keep these in step.
 */
#include "games/roulette/ZQVRoulettePiece.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "games/common/TimeBar.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQMRouletteConvention.h"

namespace ZQ::Game::Roulette {

static const auto piece = engine::Class<ZQVRoulettePiece>("ZQ::Game::Roulette::ZQVRoulettePiece").base<TablePiece>();
static const auto info = engine::Class<ZQVRouletteInfo>("ZQ::Game::Roulette::ZQVRouletteInfo")
                             .base<ZQVRoulettePiece>()
                             .field("m_txt", &ZQVRouletteInfo::m_txt);
static const auto limits = engine::Class<ZQVRouletteMinMax>("ZQ::Game::Roulette::ZQVRouletteMinMax")
                               .base<ZQVRoulettePiece>()
                               .field("m_min", &ZQVRouletteMinMax::m_min)
                               .field("m_max", &ZQVRouletteMinMax::m_max)
                               .field("m_minMaxTable", &ZQVRouletteMinMax::m_minMaxTable)
                               .operation("onClick", &ZQVRouletteMinMax::onClick);
static const auto allLimits = engine::Class<ZQVRouletteMinMaxTable>("ZQ::Game::Roulette::ZQVRouletteMinMaxTable")
                                  .base<ZQVRoulettePiece>()
                                  .field("m_min", &ZQVRouletteMinMaxTable::m_min)
                                  .field("m_max", &ZQVRouletteMinMaxTable::m_max)
                                  .operation("onClick", &ZQVRouletteMinMaxTable::onClick);
static const auto timer = engine::Class<ZQVRouletteTimer>("ZQ::Game::Roulette::ZQVRouletteTimer")
                              .base<ZQVRoulettePiece>()
                              .field("m_timer", &ZQVRouletteTimer::m_timer)
                              .field("m_text1", &ZQVRouletteTimer::m_text1)
                              .field("m_text2", &ZQVRouletteTimer::m_text2)
                              .field("m_text3", &ZQVRouletteTimer::m_text3);

void ZQVRoulettePiece::onCreate() {
    TablePiece::onCreate();
    // The derived onCreate methods read m_model right after calling this one, so their call to the
    // base has to stay first.
    m_model = context().as<ZQMRoulette>();
}

// The table's messages.

void ZQVRouletteInfo::onCreate() {
    ZQVRoulettePiece::onCreate();
    write("");
    ZQEvent entered;
    // Called by hand with an empty event, which the handler doesn't read, so that a player who
    // enters during the last bets or after them sees the right message. In other states the text
    // stays empty.
    onChangeState(entered);
    eventSign(ZQER::eChangeState, &ZQVRouletteInfo::onChangeState);
    eventSign(ZQER::eWheelStop, &ZQVRouletteInfo::onWheelStop);
    eventSign(ZQER::eShowWinEnd, &ZQVRouletteInfo::onShowWinEnd);
    eventSign(ZQER::eTurnMakeSpin, &ZQVRouletteInfo::onTurnMakeSpin);
    eventSign(ZQER::eStakeAddMy, &ZQVRouletteInfo::onStakeAdd);
    eventSign(ZQER::eStakesDelAll, &ZQVRouletteInfo::onStakeDel);
    eventSign(ZQER::eStakeDel, &ZQVRouletteInfo::onStakeDel);
    eventSign(ZQER::eTooLate, &ZQVRouletteInfo::onTooLate);
    eventSign(ZQER::eTurnOfferMy, &ZQVRouletteInfo::onFirstOffer);
}

void ZQVRouletteInfo::onTooLate(ZQEvent& e) {
    const bool puts = e.m_data.as<bool>(true);
    say(localizable(puts ? "roulette.game.too_late" : "roulette.game.too_late_off"));
}

void ZQVRouletteInfo::clearAndHide() {
    // Events and delayed calls go first, since either could write a message again after the text
    // was cleared. Only onCreate signs up, so the text stays silent from here on.
    eventUnsignAll();
    cancelCalls();
    write("");
    object().setActive(false);
}

void ZQVRouletteInfo::write(const std::string& text, const char* style) {
    // The style is set with each text, so the "heading" of a win doesn't carry over to the next
    // message.
    m_txt->setStyle(style);
    m_txt->setText(text);
}

std::string ZQVRouletteInfo::yourBet(std::int64_t units) const {
    return localizable("roulette.game.log_yourbet") + ": " + ZQCommon::moneyFormatted3(m_model->money(units));
}

void ZQVRouletteInfo::onChangeState(ZQEvent&) {
    const auto my = m_model->seatMy();
    if (!m_model->isOpen()) m_lasBet = 0;  // the next round has no bet yet, so other players' moves don't write one
    // This is narrower than isOpen(): it means the state of the last bets alone. States other than
    // this one and BetStop leave the text as it is.
    const bool open = m_model->m_state == ZQMRoulette::ZQRouletteStateSpinStart;
    if (!my || (!open && m_model->m_state != ZQMRoulette::ZQRouletteStateBetStop)) return;
    // The result is gone from the text now. If no wheel stop follows for this player, onShowWinEnd
    // asks for a bet at once instead of leaving time to read.
    result_ = false;
    cancelCalls(&ZQVRouletteInfo::makeYourBet);  // it would ask for the next bets while this ball still runs
    write(localizable(open ? "roulette.game.last_bets" : "roulette.game.no_bets") + "\n" + yourBet(my->m_bet));
}

void ZQVRouletteInfo::onWheelStop(ZQEvent&) {
    const auto my = m_model->seatMy();
    if (!my) return;
    result_ = true;
    const std::string win =
        localizable("roulette.game.log_yourwin") + ": " + ZQCommon::moneyFormatted3(m_model->money(my->m_lastWin));
    // The number itself stands above in large letters.
    if (my->m_lastWin > 0)
        return write(fmt::format("{}\n<color=#FFD874>{}</color>", yourBet(my->m_lastBet), win), "heading");
    // Reached only without a win. Zero gets a text of its own, without colour or parity; 17 gives
    // its number, its colour and "odd". The win is added only if there was a bet, so a player who
    // sat the round out reads no win.
    const std::int32_t number = m_model->m_numberLastOnRoulette;
    const auto& desc = m_model->m_desc;
    std::string text =
        number == 0 ? localizable("roulette.game.log_zero")
                    : fmt::format("{} {}, {}, {}.", localizable("roulette.game.log_rol"), number,
                                  localizable(desc.isNumberRed(number) ? "roulette.game.color_red"
                                                                       : "roulette.game.color_black"),
                                  localizable(desc.isNumberEven(number) ? "roulette.game.even" : "roulette.game.odd"));
    text += "\n" + yourBet(my->m_lastBet);
    if (my->m_lastBet > 0) text += "  " + win;
    write(text);
}

/// A player who was away while the ball fell has no result to read.
void ZQVRouletteInfo::onShowWinEnd(ZQEvent&) {
    // A result stays for 15, in the same unit as the retry of 1 in makeYourBet. A new state of
    // last bets or no more bets cancels the wait.
    result_ ? callLater(&ZQVRouletteInfo::makeYourBet, 15) : makeYourBet();
}

/// The player may have read the result before the next bets begin. Then this tries again each second.
void ZQVRouletteInfo::makeYourBet() {
    const auto my = m_model->seatMy();
    if (!m_model->isOpen()) return callLater(&ZQVRouletteInfo::makeYourBet, 1);
    // A player who has bet already keeps the text that shows the bet.
    if (my && my->m_bet == 0) write(localizable("roulette.game.make_yourbet"));
}

/// A player who has just sat down is asked for a bet. One who comes back reads what they have bet.
void ZQVRouletteInfo::onFirstOffer(ZQEvent& e) {
    // Works once: later offers in the same visit must not replace the messages of the round.
    eventUnsign(ZQER::eTurnOfferMy, &ZQVRouletteInfo::onFirstOffer);
    const auto my = m_model->seatMy();
    // onStakeAdd also sets m_lasBet, without which onStakeDel would ignore a later removal of
    // these bets.
    my && my->m_bet > 0 ? onStakeAdd(e) : makeYourBet();
}

void ZQVRouletteInfo::onTurnMakeSpin(ZQEvent&) {
    const auto my = m_model->seatMy();
    // A player alone at the table has nobody to wait for, so the text stays.
    if (my && m_model->userCount() > 1) write(localizable("roulette.game.log_wait") + "\n" + yourBet(my->m_bet));
}

void ZQVRouletteInfo::onStakeAdd(ZQEvent&) {
    const auto my = m_model->seatMy();
    if (!my) return;
    m_lasBet = my->m_bet;
    write(yourBet(my->m_bet));
}

void ZQVRouletteInfo::onStakeDel(ZQEvent& e) {
    const auto my = m_model->seatMy();
    // Removals by other players arrive here too, and are told apart by the amount. If 50 was
    // written and m_bet is still 50, nothing happens; if it is 20, then 20 is written and
    // remembered. After a removal down to 0, further ones are ignored until the next bet.
    if (my && m_lasBet >= 1 && m_lasBet != my->m_bet) onStakeAdd(e);
}

// The limits.

void ZQVRouletteMinMax::onCreate() {
    ZQVRoulettePiece::onCreate();
    engine::setText(m_min, ZQCommon::moneyFormatted3(m_model->money(1)));
    engine::setText(m_max, ZQCommon::moneyFormatted3(m_model->money(100)));
}

void ZQVRouletteMinMax::onClick() {
    // The list is optional, and without it a touch does nothing.
    if (m_minMaxTable) m_minMaxTable->setActive(!m_minMaxTable->active());
}

/// Lists the limits for one to six numbers, for dozens and columns, and for even chances.
void ZQVRouletteMinMaxTable::onCreate() {
    ZQVRoulettePiece::onCreate();
    // The pointer to a member lets the same walk build both columns, so their rows match.
    const auto lines = [&](std::int32_t ZQMRoulettePosition::*limit) {
        std::string text;
        // Gives nine rows. The search takes the first position with that many cells, so both rows
        // for 12 show the same limit, as do both for 18. Positions that cover equally many numbers
        // must therefore share their limits.
        for (const std::size_t numbers : {1, 2, 3, 4, 6, 12, 12, 18, 18}) {
            const auto& places = m_model->m_desc.positions();
            const auto place = std::ranges::find_if(
                places, [numbers](const auto& entry) { return entry.second.m_cells.size() == numbers; });
            // A size that the table lacks still gets a row, with 0 units, so the rows below keep
            // their places.
            const std::int32_t units = place == places.end() ? 0 : place->second.*limit;
            text += (text.empty() ? "" : "\n") + ZQCommon::moneyFormatted3(m_model->money(units));
        }
        return text;
    };
    engine::setText(m_min, lines(&ZQMRoulettePosition::m_min));
    engine::setText(m_max, lines(&ZQMRoulettePosition::m_max));
    // Starts hidden, so the first touch on ZQVRouletteMinMax opens it.
    object().setActive(false);
}

// The timer.

void ZQVRouletteTimer::onCreate() {
    ZQVRoulettePiece::onCreate();
    const auto rules = std::dynamic_pointer_cast<ZQMRouletteConvention>(m_model->m_convention);
    // There is no bar without roulette rules, for a player alone, or without a time limit. Past
    // this line m_timeBet is at least 1.
    if (!rules || rules->m_onePlay == 1 || rules->m_timeBet < 1) return hide();
    m_timeBet = rules->m_timeBet;
    timeBar::write("roulette.game.", m_timeBet, m_text1, m_text2, m_text3);
    // Once a second of real time.
    const float second = engine::world().timeScale();
    callRepeatedly(&ZQVRouletteTimer::setTime, second, second);
    eventSign(ZQER::eChangeState, &ZQVRouletteTimer::onUpdateTimer);
    eventSign(ZQER::eUpdateTimerSpin, &ZQVRouletteTimer::onUpdateTimer);
    ZQEvent entered;
    // Sets m_end at once. Until the first event it would otherwise be 0, an end long past.
    onUpdateTimer(entered);
}

void ZQVRouletteTimer::setTime() {
    // The rest is worked out from the fixed end each time, so late or missed calls don't add up.
    // With m_end at 120, real time 105 gives 15. Past the end the value is negative and is handed
    // on as it is.
    timeBar::fill(m_timer, static_cast<float>(m_end - engine::world().realTime()), m_timeBet);
}

void ZQVRouletteTimer::onUpdateTimer(ZQEvent&) {
    // Each event replaces the end: 20 left at real time 100 makes it 120.
    m_end = engine::world().realTime() + m_model->m_timerSpin;
    setTime();
}

}  // namespace ZQ::Game::Roulette
