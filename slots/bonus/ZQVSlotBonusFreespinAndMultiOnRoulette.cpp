/*
 * Turns two wheels to show prizes that are already settled. offered() sends the picks without the
 * player, always for position 1, and made() stores the free games and the multiplier. Then spin()
 * turns the prizes into target sectors, clickStop() brakes the wheels, and engineUpdate() moves
 * them each frame until both rest, writes the result and schedules gameEnd(). The virtual methods
 * supply the prizes, texts and loop sounds in which the machines differ.
 */
#include "slots/bonus/ZQVSlotBonusFreespinAndMultiOnRoulette.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"

namespace ZQ::Slot::Bonus {

using FreespinAndMultiOnRoulette = ZQVSlotBonusFreespinAndMultiOnRoulette;

static const auto declaration =
    engine::Class<FreespinAndMultiOnRoulette>("ZQ::Slot::Bonus::ZQVSlotBonusFreespinAndMultiOnRoulette")
        .base<SideGame>()
        .field("m_reel", &FreespinAndMultiOnRoulette::m_reel)
        .field("m_reelMin", &FreespinAndMultiOnRoulette::m_reelMin)
        .field("m_btnSpin", &FreespinAndMultiOnRoulette::m_btnSpin)
        .field("m_btnStop", &FreespinAndMultiOnRoulette::m_btnStop)
        .field("m_info", &FreespinAndMultiOnRoulette::m_info)
        .optional("m_bgBonus", &FreespinAndMultiOnRoulette::m_bgBonus)
        .operation("clickSpin", &FreespinAndMultiOnRoulette::clickSpin)
        .operation("clickStop", &FreespinAndMultiOnRoulette::clickStop);
static const auto uneven = engine::Class<ZQVSlotBonusFreespinAndMultiOnRouletteAsymmetrical>(
                               "ZQ::Slot::Bonus::ZQVSlotBonusFreespinAndMultiOnRouletteAsymmetrical")
                               .base<FreespinAndMultiOnRoulette>();

FreespinAndMultiOnRoulette::ZQVSlotBonusFreespinAndMultiOnRoulette() {
    m_id = Slots::ZQMSlotModel::BONUS_TYPE_FREESPIN_MULTI;
}

// The order of the numbers is the order of the sectors, so a change here must match the picture of
// the wheel. The table is static, which keeps the returned reference valid.
const FreespinAndMultiOnRoulette::Wheels& FreespinAndMultiOnRoulette::wheels() const {
    static constexpr Wheels all{{15, 10, 5, 20, 15, 10, 5, 20, 15, 10, 2, 20}, {4, 2, 4, 2, 4, 2}, true};
    return all;
}

// Leaning is false here, so the inner wheel is given 720 degrees whatever the outer one shows.
const FreespinAndMultiOnRoulette::Wheels& ZQVSlotBonusFreespinAndMultiOnRouletteAsymmetrical::wheels() const {
    static constexpr Wheels all{{5, 10, 5, 10, 20, 10, 5, 10, 5, 10, 20, 10}, {4, 2, 3, 2, 3, 2}, false};
    return all;
}

std::string FreespinAndMultiOnRoulette::text(const std::string& key) const {
    return localizable("slots.slots_piracyattack." + key);
}

void FreespinAndMultiOnRoulette::prepare() {
    outer_.wheel = m_reel;
    inner_.wheel = m_reelMin;
}

void FreespinAndMultiOnRoulette::begin() {
    show();  // a hidden button wouldn't change its look
    // The counter of picks must start at zero, because offered() and made() use it to tell a game
    // played from its start from one that was resumed.
    m_send_step = m_winFreespins = m_winMulty = 0;
    outer_.shuffle();
    inner_.shuffle();
    m_btnSpin->enable(false);
    m_btnStop->enable(false);
    engine::setActive(m_bgBonus, true);
    m_info->setText("");
    startLoop();
}

void FreespinAndMultiOnRoulette::offered(const ZQData& turn) {
    if (turn.attrStr("game") == "start") m_info->setText(text("multir_press_spin"));
    if (m_actions == "select") {
        // A game played from its start gets here twice and reaches 2. A resumed game sends fewer
        // picks and so takes the "end" branch below.
        ++m_send_step;
        send("select", {{"pos", "1"}});
    } else if (m_actions == "continue") {
        send("continue");
    } else if (m_actions == "end" && m_send_step != 2) {
        // The game was left in the middle. Its prizes are known, and the wheels show them without the player.
        const auto history =
            ZQCommon::arrayToListInt(ZQCommon::stringToArray(turn.attrStr("history").value_or(""), ";"));
        if (history.size() > 1) m_winFreespins = history[1];
        if (history.size() > 2) m_winMulty = history[2];
        // The order matters: spin() clears stopped_ and enables the stop button, and clickStop()
        // then sets the one and disables the other.
        spin();
        clickStop();
    }
}

void FreespinAndMultiOnRoulette::made(const ZQData& turn) {
    if (turn.attrStr("action") != "select") return;
    if (turn.attrInt("step_bonus") == 1) m_winFreespins = turn.attrInt("win_freespins");
    if (turn.attrInt("step_bonus") != 2) return;
    m_winMulty = turn.attrInt("win_multiplicator");
    // The button is enabled only when both picks were sent in this session.
    m_btnSpin->enable(m_send_step == 2);  // otherwise the wheels turn by themselves
}

// Ten seconds is the longest the wheels run without a press on stop.
void FreespinAndMultiOnRoulette::clickSpin() {
    spin();
    callLater(&FreespinAndMultiOnRoulette::clickStop, 10);
}

void FreespinAndMultiOnRoulette::spin() {
    m_info->setText(text("multir_press_stop"));
    m_btnSpin->enable(false);
    m_btnStop->enable(true);
    startSpinLoop();
    const int outer = sectorOf(wheels().freespins, m_winFreespins), inner = sectorOf(wheels().multis, m_winMulty);
    outer_.spin(outer, 360, true);
    // On a leaning wheel, outer sector 7 or above gives the inner wheel 900 degrees, half a turn
    // more than the usual 720. Sector 6 still gives 720.
    inner_.spin(inner, wheels().leaning && outer >= 7 ? 900 : 720, true);
    stopped_ = false;
    thirtieths_ = 0;
}

void FreespinAndMultiOnRoulette::clickStop() {
    // Reached by the button as well as by the timer. Cancelling the pending call keeps an early
    // press from being followed by a second stop.
    cancelCalls(&FreespinAndMultiOnRoulette::clickStop);
    outer_.brake();
    inner_.brake();
    stopped_ = true;
    untilClick_ = pause_ = 0;
    m_btnSpin->enable(false);
    m_btnStop->enable(false);
}

// Time is counted in thirtieths and the remainder is kept for the next frame: 0.1 seconds adds 3,
// which means three clicks while the wheels run freely. After the brake the first click comes at
// once, then one, two and three thirtieths are skipped, so clicks fall on 1, 3, 6 and 10.
void FreespinAndMultiOnRoulette::clicks(float seconds) {
    for (thirtieths_ += seconds * 30; thirtieths_ >= 1; --thirtieths_) {
        if (stopped_ && --untilClick_ >= 0) continue;
        sounds().playRoulette();
        if (stopped_) untilClick_ = ++pause_;
    }
}

void FreespinAndMultiOnRoulette::engineUpdate() {
    // Wheels at rest leave here, so the block that schedules gameEnd() runs only in the frame in
    // which the last wheel stops.
    if (!outer_.turning() && !inner_.turning()) return;
    const float seconds = engine::world().gameDelta();
    outer_.turn(seconds);
    inner_.turn(seconds);
    if (!outer_.turning() && !inner_.turning()) {
        m_info->setText(text("multir_spin") + " " + std::to_string(m_winFreespins) + ", " + text("multir_multy") +
                        std::to_string(m_winMulty));
        callLater(&FreespinAndMultiOnRoulette::gameEnd, 3);
    }
    clicks(seconds);
}

void FreespinAndMultiOnRoulette::gameEnd() {
    send("end");
    finish();
}

void FreespinAndMultiOnRoulette::ended() {
    stopLoop();
    engine::setActive(m_bgBonus, false);
}

}  // namespace ZQ::Slot::Bonus
