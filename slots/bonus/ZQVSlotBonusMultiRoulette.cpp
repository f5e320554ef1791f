/*
 * Spins two wheels several times and adds up bet times points times multiplier. clickSpin() asks
 * for the first spin; after that, engineUpdate() asks for the next one two seconds after the
 * wheels stop. offered() rebuilds the total from the history and shows the latest spin, while the
 * last spin arrives through made(), which also schedules the end.
 */
#include "slots/bonus/ZQVSlotBonusMultiRoulette.h"

#include "core/FilledText.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"

namespace ZQ::Slot::Bonus {

using Slots::ZQMSlotModel, Slots::ZQMSlotUtil;

static const auto declaration = engine::Class<ZQVSlotBonusMultiRoulette>("ZQ::Slot::Bonus::ZQVSlotBonusMultiRoulette")
                                    .base<SideGame>()
                                    .field("m_reel", &ZQVSlotBonusMultiRoulette::m_reel)
                                    .field("m_reelMin", &ZQVSlotBonusMultiRoulette::m_reelMin)
                                    .field("m_btnSpin", &ZQVSlotBonusMultiRoulette::m_btnSpin)
                                    .field("m_info", &ZQVSlotBonusMultiRoulette::m_info)
                                    .field("m_bet", &ZQVSlotBonusMultiRoulette::m_bet)
                                    .field("m_win", &ZQVSlotBonusMultiRoulette::m_win)
                                    .optional("m_bgBonus", &ZQVSlotBonusMultiRoulette::m_bgBonus)
                                    .field("m_attempts", &ZQVSlotBonusMultiRoulette::m_attempts)
                                    .operation("clickSpin", &ZQVSlotBonusMultiRoulette::clickSpin);

ZQVSlotBonusMultiRoulette::ZQVSlotBonusMultiRoulette() {
    m_id = ZQMSlotModel::BONUS_MULTI_ROULETTE;
}

void ZQVSlotBonusMultiRoulette::prepare() {
    outer_.wheel = m_reel;
    inner_.wheel = m_reelMin;
}

void ZQVSlotBonusMultiRoulette::begin() {
    m_winSize = 0;
    m_currentPoints = m_currentMulti = m_attemptCurrent = made_ = 0;
    outer_.shuffle();
    inner_.shuffle();
    // The button stays hidden until offered() sees "start"; a resumed game goes on without it.
    m_btnSpin->object().setActive(false);
    engine::setActive(m_bgBonus, true);
    m_bet->setText("");
    m_info->setText("");
    m_win->setText("0");
    show();
}

void ZQVSlotBonusMultiRoulette::offered(const ZQData& turn) {
    // The bet must be read before the history is added up, because add() multiplies by it.
    m_betCurrent = model().bet();
    m_bet->setText(ZQMSlotUtil::points(m_betCurrent, false));
    if (m_actions == "start") {
        m_btnSpin->object().setActive(true);
        m_info->setText(localizable("slots.slots_gusar.multir_press"));
    } else if (m_actions == "continue") {
        if (const auto history = turn.attrStr("history")) {
            // The history holds all spins so far, so the total starts again from zero. With a bet
            // of 10 and the pairs 5, 2 and 10, 3, it becomes 100 + 300 = 400 and made_ becomes 2.
            m_winSize = made_ = 0;
            for (const auto& spin : pairs(history)) add(spin[0], spin[1]);
        }
        spin();
    }
}

/// A player who comes back sees the last spin again. Its win is added when the wheels stop.
void ZQVSlotBonusMultiRoulette::first(const ZQData&) {
    // In the example of 400 with a last win of 300, this shows 100 until the wheels stop.
    m_win->setText(ZQMSlotUtil::points(m_winSize - m_betCurrent * m_currentPoints * m_currentMulti, true));
}

// The latest pair is kept apart from the total, since spin() aims the wheels at it and
// engineUpdate() writes it out.
void ZQVSlotBonusMultiRoulette::add(std::int32_t points, std::int32_t multi) {
    m_currentPoints = points;
    m_currentMulti = multi;
    m_winSize += m_betCurrent * points * multi;
    ++made_;
}

void ZQVSlotBonusMultiRoulette::made(const ZQData& turn) {
    if (turn.attrStr("game") != "end") return;
    add(turn.attrInt("points"), turn.attrInt("multi"));
    spin();
    // Seven seconds leave time for the wheels to stop and for the win to be read.
    callLater(&ZQVSlotBonusMultiRoulette::gameEnd, 7);
}

void ZQVSlotBonusMultiRoulette::clickSpin() {
    // The button is needed once per game, as later spins are started by the timer.
    m_btnSpin->object().setActive(false);
    callNextSpin();
}

void ZQVSlotBonusMultiRoulette::callNextSpin() {
    // With no spin shown yet this sends "start", after one or two it sends "continue", and after
    // three it sends nothing, leaving the end to made().
    if (m_attemptCurrent <= 2) send(m_attemptCurrent < 1 ? "start" : "continue");
}

std::string ZQVSlotBonusMultiRoulette::spinLine() const {
    return localizable("slots.slots_gusar.multir_spin") + " " + std::to_string(m_attemptCurrent) + " " +
           localizable("slots.from") + " " + std::to_string(m_attempts);
}

void ZQVSlotBonusMultiRoulette::spin() {
    m_btnSpin->object().setActive(false);
    // add() has already counted this spin, so the number shown includes it.
    m_attemptCurrent = made_;
    m_info->setText(spinLine());
    const int outer = sectorOf(m_symbols, m_currentPoints), inner = sectorOf(m_symbols_in, m_currentMulti);
    outer_.spin(outer);
    // From outer sector 7 on, the inner wheel turns half a turn further, 900 degrees instead of
    // 720.
    inner_.spin(inner, outer >= 7 ? 900 : 720);
    sounds().playRoulette();
}

void ZQVSlotBonusMultiRoulette::engineUpdate() {
    const float seconds = engine::world().gameDelta();
    outer_.turn(seconds);
    // The rest runs only when inner_.turn() returns true, so the result and the next call depend
    // on the inner wheel.
    if (!inner_.turn(seconds)) return;
    m_info->setText(
        spinLine() + "\n" +
        filledText("slots.slots_gusar.multir_win",
                   {{"#points#", std::to_string(m_currentPoints)},
                    {"#multi#", std::to_string(m_currentMulti)},
                    {"#bet#", ZQMSlotUtil::points(m_betCurrent, true)},
                    {"#win#", ZQMSlotUtil::points(m_betCurrent * m_currentMulti * m_currentPoints, true)}}));
    // The total already includes this spin, because add() runs before the wheels start; showing it
    // earlier would give the result away.
    m_win->setText(ZQMSlotUtil::points(m_winSize, false));
    callLater(&ZQVSlotBonusMultiRoulette::callNextSpin, 2);
}

void ZQVSlotBonusMultiRoulette::ended() {
    sounds().stopBonusLoop();
    engine::setActive(m_bgBonus, false);
}

}  // namespace ZQ::Slot::Bonus
