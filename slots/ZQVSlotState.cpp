/*
 * Follows one spin from event to event and decides when the reels may stop. Two things have to
 * come together, in either order: the window's request to stop, and the result with the offer
 * after it. Their handlers record what has come and call stopWhenReady(), and the last one to
 * arrive leads to eStopping.
 */
#include "slots/ZQVSlotState.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotSpinResult.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<ZQVSlotState>("ZQ::Slot::Slots::ZQVSlotState").base<ZQVObject>();

void ZQVSlotState::onCreate() {
    ZQVObject::onCreate();
    eventSign(ZQES::eSpinStart, &ZQVSlotState::onSpinStart);
    eventSign(ZQES::eSpinResultWait, &ZQVSlotState::onResultWait);
    eventSign(ZQES::eSpinResult, &ZQVSlotState::onSpinResult);
    eventSign(ZQES::eTurnOfferEnd, &ZQVSlotState::onTurnOfferEnd);
    eventSign(ZQES::eSpinStop, &ZQVSlotState::onSpinStop);
    eventSign(ZQES::eAnimPassive, &ZQVSlotState::onAnimPassive);
    eventSign(ZQES::eGambleStart, &ZQVSlotState::onGambleStart);
    eventSign(ZQES::eGambleEnd, &ZQVSlotState::onGambleEnd);
    eventSign(ZQES::eBonusEnd, &ZQVSlotState::onGambleEnd);
    eventSign(ZQES::eMatch3GambleResult, &ZQVSlotState::onGambleEnd);
}

void ZQVSlotState::onSpinStart(ZQEvent&) {
    m_isSpinResult = m_isStopping = answered_ = false;
    m_state = Spin;
}

void ZQVSlotState::onResultWait(ZQEvent&) {
    m_isStopping = true;
    stopWhenReady();
}

/// The reels also wait for the next offer, since it decides what is shown after the stop. If the spin got no answer,
/// the last offer still holds.
void ZQVSlotState::onSpinResult(ZQEvent& e) {
    const auto* result = e.m_data.as<ZQMSlotSpinResult>();
    answered_ = true;
    m_isSpinResult = !result || !result->isAnswer();
    stopWhenReady();
}

void ZQVSlotState::onTurnOfferEnd(ZQEvent&) {
    // An offer that ends before this spin's result doesn't release the reels, and one that ends
    // after they are released changes nothing.
    if (!answered_ || m_isSpinResult) return;
    m_isSpinResult = true;
    stopWhenReady();
}

void ZQVSlotState::stopWhenReady() {
    if (m_isSpinResult && m_isStopping && isSpin()) callLater(&ZQVSlotState::stopping, 0);
}

void ZQVSlotState::stopping() {
    // stopWhenReady() may have queued this call more than once. The first one leaves Spin, so
    // eStopping goes out a single time.
    if (!isSpin()) return;
    m_state = Stopping;
    eventSend(ZQES::eStopping, true);
}

void ZQVSlotState::onSpinStop(ZQEvent& e) {
    const auto* result = e.m_data.as<ZQMSlotSpinResult>();
    m_state = result && result->win() >= 1 ? AnimActive : WinNone;
}

}  // namespace ZQ::Slot::Slots
