/*
 * Decides when the repeat, clear and spin buttons can be pressed, and passes presses on to the
 * model. Two handlers share the work: while bets await confirmation, `onChips` sets the buttons
 * from the chips that lie on the table, and once all is settled, `onTurnOfferMy` sets them from
 * the actions offered. `spinOffered_` carries an offer to spin from one settled event to the next.
 * The end of betting switches all three off and forgets that offer.
 */
#include "games/roulette/ZQVRouletteControls.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "games/roulette/AudioManager.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"

namespace ZQ::Game::Roulette {

using Content::AudioManager;

static const auto buttons = engine::Class<ZQVRouletteButtons>("ZQ::Game::Roulette::ZQVRouletteButtons")
                                .base<ZQVRoulettePiece>()
                                .field("m_repeat", &ZQVRouletteButtons::m_repeat)
                                .field("m_clear", &ZQVRouletteButtons::m_clear)
                                .field("m_spin", &ZQVRouletteButtons::m_spin)
                                .operation("repeatBets", &ZQVRouletteButtons::repeatBets)
                                .operation("clearAllBets", &ZQVRouletteButtons::clearAllBets)
                                .operation("Spin", &ZQVRouletteButtons::Spin);

void ZQVRouletteButtons::onCreate() {
    ZQVRoulettePiece::onCreate();
    // Nothing can be pressed until an event has shown what the player may do.
    for (auto* button : {m_repeat.get(), m_clear.get(), m_spin.get()}) button->setInteractable(false);
    eventSign(ZQER::eTurnOfferMy, &ZQVRouletteButtons::onTurnOfferMy);
    eventSign(ZQER::eChips, &ZQVRouletteButtons::onChips);
    eventSign(ZQER::eChangeState, &ZQVRouletteButtons::onChangeState);
    eventSign(ZQER::eShowWinEnd, &ZQVRouletteButtons::onShowWinEnd);
}

void ZQVRouletteButtons::engineUpdate() {
    // The space bar taps the button's object instead of calling `Spin()` directly.
    if (engine::input().wentDown(engine::Key::Space)) engine::input().tap(m_spin->object());
}

void ZQVRouletteButtons::offerRepeat(bool showWinEndCheck) {
    // Repeating needs an empty bet, leave to add, stakes from before and no chips awaiting
    // confirmation. Without a seat the button stays as it is.
    if (const auto my = m_model->seatMy())
        m_repeat->setInteractable(my->m_bet == 0 && m_model->isActionAdd(showWinEndCheck) &&
                                  !m_model->m_lastStakes.empty() && !m_model->m_chips.isBusy());
}

bool ZQVRouletteButtons::isBetting() const {
    return m_model->seatMy() && (m_model->m_state == ZQMRoulette::ZQRouletteStateNone ||
                                 m_model->m_state == ZQMRoulette::ZQRouletteStateBetStart);
}

/// Until the server has confirmed everything and offers the next move, the player can go on betting, or press "Spin",
/// which then waits.
void ZQVRouletteButtons::onChips(ZQEvent& e) {
    if (m_model->isSettled()) return onTurnOfferMy(e);  // a chip was taken back before it left
    const bool lies = isBetting() && m_model->chips() > 0;
    m_repeat->setInteractable(false);
    // Here the chips on the table are enough; no offer to spin is needed yet.
    m_spin->setInteractable(lies && !m_model->isDone() && !m_model->isSpun());
    m_clear->setInteractable(lies);
}

void ZQVRouletteButtons::onTurnOfferMy(ZQEvent&) {
    const auto my = m_model->seatMy();
    // Before everything is settled, the buttons stay as `onChips` has set them.
    if (!my || !m_model->isSettled()) return;
    offerRepeat(true);
    const bool lies = isBetting() && my->m_bet > 0;
    // Without a bet the button goes off at once. With one, it goes on if clearing is offered, and
    // otherwise keeps its state.
    if (!lies || m_model->isActionDelAll(true)) m_clear->setInteractable(lies);
    // An offer to spin holds until no bet lies or betting ends; a later event without the offer
    // doesn't withdraw it while a bet is there.
    if (!lies || m_model->isActionSpin(true)) spinOffered_ = lies;
    m_spin->setInteractable(spinOffered_ && !m_model->isSpun());
}

void ZQVRouletteButtons::onChangeState(ZQEvent&) {
    if (!m_model->seatMy() || m_model->m_state != ZQMRoulette::ZQRouletteStateBetStop) return;
    for (auto* button : {m_repeat.get(), m_clear.get(), m_spin.get()}) button->setInteractable(false);
    spinOffered_ = false;
}

void ZQVRouletteButtons::Spin() {
    AudioManager::PlayPressButton();
    // Switched off before the model is called, so that a change which an event makes during the
    // call is not overwritten. Clearing does the same.
    m_spin->setInteractable(false);
    m_model->spin();
}

void ZQVRouletteButtons::clearAllBets() {
    AudioManager::PlayPressButton();
    m_clear->setInteractable(false);
    m_model->chipsDelAll();
}

void ZQVRouletteButtons::repeatBets() {
    if (m_model->m_lastStakes.empty() || !m_model->seatMy()) return;
    // The whole of the last stakes must be affordable; a part of them is never repeated.
    if (!m_model->canPay(m_model->m_lastStakesInCoins)) return say(localizable("roulette.game.nomoney"));
    AudioManager::PlayRepeat();
    m_model->chipsRepeat();
}

}  // namespace ZQ::Game::Roulette
