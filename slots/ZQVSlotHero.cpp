/*
 * Chooses the turtle's clips from the machine's events and from calls by the clips themselves. A
 * spin starts with look, checkBack moves on to back while the reels run, and their stop plays
 * return. playAfterReturn then picks win or lost by m_result, and playDefault picks what follows.
 * Clips reach these methods by the registered names, which therefore have to match.
 */
#include "slots/ZQVSlotHero.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotSpinResult.h"
#include "slots/ZQVSlotState.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<ZQVSlotTurtle>("ZQ::Slot::Slots::ZQVSlotTurtle")
                                    .base<ZQVObject>()
                                    .operation("playHair", &ZQVSlotTurtle::playHair)
                                    .operation("playLook", &ZQVSlotTurtle::playLook)
                                    .operation("playBack", &ZQVSlotTurtle::playBack)
                                    .operation("playReturn", &ZQVSlotTurtle::playReturn)
                                    .operation("playLost", &ZQVSlotTurtle::playLost)
                                    .operation("playHi", &ZQVSlotTurtle::playHi)
                                    .operation("playWin", &ZQVSlotTurtle::playWin)
                                    .operation("playIdle", &ZQVSlotTurtle::playIdle)
                                    .operation("playDefault", &ZQVSlotTurtle::playDefault)
                                    .operation("checkBack", &ZQVSlotTurtle::checkBack)
                                    .operation("playAfterReturn", &ZQVSlotTurtle::playAfterReturn);

void ZQVSlotTurtle::onAwake() {
    m_animator = get<engine::Animator>();
}

void ZQVSlotTurtle::onCreate() {
    ZQVSlotHero::onCreate();
    eventSign(ZQES::eSpinStart, &ZQVSlotTurtle::onSpinStart);
    eventSign(ZQES::eSpinStop, &ZQVSlotTurtle::onSpinStop);
    eventSign(ZQES::eMatch3InitEnd, &ZQVSlotTurtle::onMatch3InitEnd);
    eventSign(ZQES::eBonusEnd, &ZQVSlotTurtle::onBonusOrGambleEnd);
    eventSign(ZQES::eGambleEnd, &ZQVSlotTurtle::onBonusOrGambleEnd);
    playHi();
}

// `scene` runs from 1 to 8; another number would read outside the array. m_id keeps it so that
// playDefault knows which clip came before.
void ZQVSlotTurtle::play(std::int32_t scene) {
    constexpr const char* scenes[] = {"hair", "look", "back", "return", "lost", "hi", "win", "idle"};
    m_id = scene;
    if (m_animator) m_animator->play(scenes[scene - 1]);
}

void ZQVSlotTurtle::onSpinStop(ZQEvent& e) {
    m_result = e.m_data.share<ZQMSlotSpinResult>();
    playReturn();
}

void ZQVSlotTurtle::checkBack() {
    const auto* state = ZQVSlotState::state();
    if (state && state->isSpinOrStopping()) playBack();
}

// A spin without chips still counts as won if it brought steps, but playDefault looks only at the
// win and doesn't repeat that joy. Without a result, lost is played.
void ZQVSlotTurtle::playAfterReturn() {
    m_result && (m_result->win() >= 1 || m_result->steps() >= 1) ? playWin() : playLost();
}

// After hair or look this picks idle, so it doesn't play those two back to back. Of the random
// numbers, 1 to 3 mean hair, 4 to 6 look and 8 idle; 7 falls to the last line.
void ZQVSlotTurtle::playDefault() {
    if (m_result && m_result->win() >= 1) return playWin();
    if (m_id == 1 || m_id == 2) return playIdle();
    const std::int32_t mood = ZQCommon::getRnd(1, 8);
    if (mood <= 3) return playHair();
    if (mood <= 6) return playLook();
    if (mood == 8) return playIdle();
    m_result ? playLost() : playHi();
}

}  // namespace ZQ::Slot::Slots
