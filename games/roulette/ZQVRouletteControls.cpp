#include "games/roulette/ZQVRouletteControls.h"

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "games/roulette/AudioManager.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "session/ZQSession.h"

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
    for (auto* button : {m_repeat.get(), m_clear.get(), m_spin.get()}) button->setInteractable(false);
    eventSign(ZQER::eTurnOfferMy, &ZQVRouletteButtons::onTurnOfferMy);
    eventSign(ZQER::eChangeState, &ZQVRouletteButtons::onChangeState);
    eventSign(ZQER::eShowWinEnd, &ZQVRouletteButtons::onShowWinEnd);
}

void ZQVRouletteButtons::offerRepeat(bool showWinEndCheck) {
    if (const auto my = m_model->seatMy())
        m_repeat->setInteractable(my->m_bet == 0 && m_model->isActionAdd(showWinEndCheck) &&
                                  !m_model->m_lastStakes.empty());
}

void ZQVRouletteButtons::onTurnOfferMy(ZQEvent&) {
    const auto my = m_model->seatMy();
    if (!my) return;
    offerRepeat(true);
    const bool bets = m_model->m_state == ZQMRoulette::ZQRouletteStateNone ||
                      m_model->m_state == ZQMRoulette::ZQRouletteStateBetStart;
    if (!bets || my->m_bet <= 0) {
        m_clear->setInteractable(false);
        m_spin->setInteractable(false);
        return;
    }
    if (m_model->isActionDelAll(true)) m_clear->setInteractable(true);
    if (m_model->isActionSpin(true)) m_spin->setInteractable(true);
}

void ZQVRouletteButtons::onChangeState(ZQEvent&) {
    if (!m_model->seatMy() || m_model->m_state != ZQMRoulette::ZQRouletteStateBetStop) return;
    for (auto* button : {m_repeat.get(), m_clear.get(), m_spin.get()}) button->setInteractable(false);
}

void ZQVRouletteButtons::Spin() {
    AudioManager::PlayPressButton();
    m_spin->setInteractable(false);
    send("spin");
}

void ZQVRouletteButtons::clearAllBets() {
    AudioManager::PlayPressButton();
    m_clear->setInteractable(false);
    send("del_all");
}

void ZQVRouletteButtons::repeatBets() {
    AudioManager::PlayPressButton();
    if (m_model->m_lastStakes.empty() || !m_model->seatMy()) return;
    if (ZQApplication::app()->session()->m_balance < m_model->money(m_model->m_lastStakesInCoins))
        return say(localizable("roulette.game.nomoney"));
    send("add", m_model->m_lastStakes);
    m_repeat->setInteractable(false);
}

}  // namespace ZQ::Game::Roulette
