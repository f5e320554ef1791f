/*
 * Brings changes of the session's balance to the machine's text. onBalance serves changes while
 * the machine rests, balanceUpadate those announced by eBalanceFromServerShow; both compare with
 * m_prevBalance to choose between a plain write and a pulse. A pulse is a chain of step calls,
 * each started when the scaling before it ends, and onIncreaseEnd1 writes the number on the way.
 */
#include "slots/ZQVSlotBalance.h"

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "session/ZQSession.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQVSlotState.h"
#include "slots/ZQWSlot.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<ZQVSlotBalance>("ZQ::Slot::Slots::ZQVSlotBalance").base<ZQVObject>();

static std::int64_t balance() {
    return ZQApplication::app()->session()->balance();
}

void ZQVSlotBalance::onCreate() {
    ZQVObject::onCreate();
    m_animator = get<engine::Animator>();
    m_slot = context().as<ZQWSlot>();
    if (!m_slot || !m_slot->m_txtBalance) return;
    m_txtBalance = m_slot->m_txtBalance;
    m_txtBalanceObj = m_txtBalance->get<ZQVObject>();
    m_prevBalance = balance();
    eventSign(ZQES::eBalanceFromServerShow, &ZQVSlotBalance::onBalanceFromServerShow);
    eventSign(ZQSession::eventBalanceUpdate, &ZQVSlotBalance::onBalance);
}

void ZQVSlotBalance::onRetire() {
    eventUnsign(ZQES::eBalanceFromServerShow, &ZQVSlotBalance::onBalanceFromServerShow);
    eventUnsign(ZQSession::eventBalanceUpdate, &ZQVSlotBalance::onBalance);
    ZQVObject::onRetire();
}

/// Shows chips that were bought, given or spent elsewhere, but only while the machine rests.
void ZQVSlotBalance::onBalance(ZQEvent&) {
    const auto* state = ZQVSlotState::state();
    // In other states m_prevBalance stays untouched, so balanceUpadate can still see the growth
    // and pulse for it.
    if (!state || !(state->isNone() || state->isAnimPassive() || state->isAfterGambleOrBonus())) return;
    const std::int64_t before = std::exchange(m_prevBalance, balance());
    if (before == m_prevBalance) return;
    if (before > m_prevBalance) return write();
    if (m_animator) m_animator->play("big");
    pulse();
}

void ZQVSlotBalance::balanceUpadate() {
    const std::int64_t now = balance(), win = m_slot->m_modelSlot->win(), bet = m_slot->m_modelSlot->bet();
    // More than three bets count as big: with a bet of 100, a win of 300 plays "small" and 301
    // plays "big".
    if (m_animator && now != m_prevBalance && win > 0) m_animator->play(win > 3 * bet ? "big" : "small");
    if (now != m_prevBalance && win > 0 && m_txtBalanceObj)
        pulse();
    else
        write();
    m_prevBalance = now;
}

void ZQVSlotBalance::write() {
    // The balance is in hundredths, and the division drops the rest: 12345 gives 123 chips.
    m_txtBalance->setText(ZQMSlotUtil::points(balance() / 100, true));
}

void ZQVSlotBalance::pulse() {
    step(0.7f, 0.2f, 0.5f, 0.2f, &ZQVSlotBalance::onDecreaseEnd);
}

void ZQVSlotBalance::onDecreaseEnd() {
    step(1, 0, 0.1f, 0.2f, &ZQVSlotBalance::onIncreaseEnd1);
}

void ZQVSlotBalance::onIncreaseEnd1() {
    step(1.2f, 0, 0.6f, 0.2f, &ZQVSlotBalance::onIncreaseEnd2);
    // During a spin the text is already lower by the bet, of which the server may not know yet.
    if (!m_slot || !m_slot->isSpinOrStopping()) write();
}

void ZQVSlotBalance::onIncreaseEnd2() {
    step(1, 0, 1, 0, nullptr);
}

// Setting onScaleEnd replaces the former callback, so a new pulse drops what was left of an old
// one. The callback is held by the text's object and may outlast this view, hence the weak
// reference. A null `next` ends the chain.
void ZQVSlotBalance::step(float scale, float delay, float alpha, float alphaDelay, void (ZQVSlotBalance::*next)()) {
    if (!m_txtBalanceObj) return;
    m_txtBalanceObj->onScaleEnd = [self = engine::WeakRef(this), next](ZQVObject&) {
        if (self && next) (self->*next)();
    };
    m_txtBalanceObj->scaleTo(scale, scale, 0.2f, delay, ZQVTweenMethod::EaseInOut);
    m_txtBalanceObj->alphaTo(alpha, 0.2f, alphaDelay);
}

}  // namespace ZQ::Slot::Slots
