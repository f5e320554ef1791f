/*
 * Keeps the chip of another player's seat: initPlace clones it and signs up for changes,
 * updateBetOnChip rewrites its text at each of them, and clearRoulettePlace undoes both.
 * m_chipForDefineColor also serves as the flag for this, since the events are signed exactly while
 * it is set.
 */
#include "games/roulette/ZQVRoulettePlace.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/ZQMGameUser.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQMRouletteConvention.h"
#include "games/roulette/ZQVRoulette.h"

namespace ZQ::Game::Roulette::Place {

static const auto declaration = engine::Class<ZQVRoulettePlace>("ZQ::Game::Roulette::Place::ZQVRoulettePlace")
                                    .base<ZQVGamePlace>()
                                    .optional("m_chipParent", &ZQVRoulettePlace::m_chipParent);

// One list for signing and unsigning, so that the two can't drift apart.
static constexpr const char* changes[] = {ZQER::eStakeAddOther, ZQER::eStakeDel,  ZQER::eStakesDelAll,
                                          ZQER::eChangeState,   ZQER::eWheelStop, ZQER::eShowWinEnd};

void ZQVRoulettePlace::onStart() {
    ZQVGamePlace::onStart();
    initPlace();
}

std::shared_ptr<ZQMRoulettePlace> ZQVRoulettePlace::seat() const {
    return std::dynamic_pointer_cast<ZQMRoulettePlace>(model());
}

void ZQVRoulettePlace::initPlace() {
    const auto seat = this->seat();
    const auto* layout = ZQVRoulettePrefabs::self();
    // Both onStart and onPlayerEnter lead here. The test of the chip keeps a second call from
    // cloning another one and signing the events twice.
    if (!seat || !seat->m_user || seat->isMyPlace() || !m_chipParent || !layout || m_chipForDefineColor) return;
    // Seats count from 1, so seat 1 takes prefab 0. An id of 0 wraps round to a huge index, which
    // the next test turns away.
    const auto at = static_cast<std::size_t>(seat->m_id() - 1);
    if (at >= layout->m_chipOtherPrefabs.size() || !layout->m_chipOtherPrefabs[at]) return;
    m_chipForDefineColor = layout->m_chipOtherPrefabs[at]->clone(m_chipParent);
    m_chipForDefineColor->setActive(true);
    m_chipForDefineColor->transform().setPosition({0, 0, 0});
    m_chipForDefineColor->transform().setSize(m_chipParent->transform().size());
    updateBetOnChip();
    for (const char* change : changes) eventSign(change, &ZQVRoulettePlace::onStakesChange);
}

void ZQVRoulettePlace::clearRoulettePlace() {
    // Two leave events lead here, and the second finds no chip and does nothing.
    if (!m_chipForDefineColor) return;
    m_chipForDefineColor->destroy();
    m_chipForDefineColor = nullptr;
    for (const char* change : changes) eventUnsign(change, &ZQVRoulettePlace::onStakesChange);
}

void ZQVRoulettePlace::updateBetOnChip() {
    const auto seat = this->seat();
    auto* text = m_chipForDefineColor ? m_chipForDefineColor->find<engine::Text>() : nullptr;
    if (!seat || !text || !seat->m_roulette) return;
    const auto rules = std::dynamic_pointer_cast<ZQMRouletteConvention>(seat->m_roulette->m_convention);
    // The next bets may begin while the last ones are still being shown.
    const std::int32_t bet = seat->m_roulette->isOnShow() ? seat->m_lastBet : seat->m_bet;
    // Without a bet, or if the rules hide bets, the chip stays but its text is empty.
    const bool told = bet >= 1 && !(rules && rules->m_hideBet > 0);
    text->setText(told ? ZQCommon::moneyFormattedPokerShort(seat->m_roulette->money(bet) / 100) : "");
}

}  // namespace ZQ::Game::Roulette::Place
