#include "slots/ZQWSlot.h"
#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/ZQGameButton.h"
#include "session/ZQSession.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQVSlotAnims.h"
#include "slots/ZQVSlotPanels.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/ZQVSlotState.h"

namespace ZQ::Slot::Slots {

void ZQWSlot::autoplayOff() {
    m_isAutoplay = false;
    if (m_toggleAutospin) m_toggleAutospin->setOn(false);
}

bool ZQWSlot::balanceLessBet() {
    return m_modelSlot && m_modelSlot->isInit() && balanceLess(m_modelSlot->betCurrent());
}

bool ZQWSlot::balanceLess(std::int64_t bet) {
    const std::int64_t balance = ZQApplication::app()->session()->balance() / 100;
    if (balance >= bet) return false;
    autoplayOff();
    eventSend(ZQES::eBalanceLessBet, balance);
    return true;
}

void ZQWSlot::pressSpin() {
    if (!m_anims || !m_anims->skip()) spin();
}

/// Both buttons that spin have the same id, so that quick repeated presses after "Stop" count for the next spin.
void ZQWSlot::renewSpin() {
    const std::uint64_t id = m_btnSpin->object().contentId() + (std::uint64_t{1} << 32);  // no other object has it
    for (const auto& button : {m_btnSpin, m_btnBetMax})
        if (button) button->object().setContentId(id);
}

void ZQWSlot::spin(const char* action) {
    const bool free = std::string_view(action) == "round";
    // Free games are played even if the player can't pay the bet.
    if ((isSpinOrStopping() && !isBotSpin()) || game_) return;
    if (!free && balanceLessBet()) return buttonsSet();
    if (!free && !m_modelSlot->isHighest()) wantsHighest_ = false;
    const bool stoppable = !free && !m_isAutoplay;
    m_btnSpin->setActive(!stoppable);
    m_btnSpin->enable(false);
    m_btnStop->setActive(stoppable);
    m_btnStop->enable(stoppable);
    if (m_btnStop->m_btn) m_btnStop->m_btn->alwaysPressable = true;
    enable(m_toggleAutospin, !free);
    m_reelStopCount = 0;
    ++m_spins;
    const auto turn = zqData("turn");
    turn->attrAdd("place", 1);
    turn->attrAdd("action", action);
    if (!free) turn->attrAdd("coins", fmt::format("{},1:{}", m_modelSlot->coinCurrent(), m_modelSlot->linesCurrent()));
    eventSend(ZQ::Game::ZQGameCentralizedSlot::eventTurnSend, turn);
    if (isBotSpin()) return highest(false);
    eventSend(ZQES::eSpinStart);
    eventSend(ZQES::eSpin);
    callLater(&ZQWSlot::timeOver, m_spinTime);
}

void ZQWSlot::stopping() {
    m_sounds->fadeReelSpin();
    eventSend(ZQES::eSpinResultWait);
}

/// The reels stop by themselves. A press on "Stop" no longer stops them, and mustn't count for "Spin" before the player
/// has seen that.
void ZQWSlot::timeOver() {
    if (m_btnStop->m_btn) m_btnStop->m_btn->alwaysPressable = false;
    stopping();
}

void ZQWSlot::stop() {
    m_btnStop->enable(false);
    cancelCalls(&ZQWSlot::timeOver);
    stopping();
}

void ZQWSlot::onSpinStart(ZQEvent&) {
    enable(m_btnGamble, false);
    stakeEnable(false);
    const std::int64_t stake = m_modelSlot->isActionRound() ? 0 : m_modelSlot->betCurrent(),
                       balance = ZQApplication::app()->session()->balance() - stake * 100;
    m_txtBalance->setText(ZQMSlotUtil::points(balance / 100, true));
    eventSend(ZQES::eBalanceMinusBet, balance);
    infoGiveUp();
}

void ZQWSlot::onPlayReelSpin(ZQEvent& e) {
    m_sounds->playReelSpin(static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0)), false);
}

void ZQWSlot::onSpinResult(ZQEvent& e) {
    const auto* result = e.m_data.as<ZQMSlotSpinResult>();
    if (result && !result->isAnswer()) autoplayOff();
    callLater(&ZQWSlot::betMinus, 0.5f);
}

void ZQWSlot::betMinus() {
    eventSend(ZQES::eSpinBetMinus);
    callLater(&ZQWSlot::winPlus, 0.2f);
}

void ZQWSlot::winPlus() {
    eventSend(ZQES::eSpinWinPlus);
}

void ZQWSlot::onReelStop(ZQEvent& e) {
    const auto reel = static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0));
    playReelStop(reel);
    if (++m_reelStopCount == m_modelSlot->reelCount()) eventSend(ZQES::eSpinStop, m_modelSlot->result());
}

/// Plays the sound of a stopping reel. A bonus or scatter symbol has its own, as long as it can still win.
void ZQWSlot::playReelStop(std::int32_t reel) {
    const auto& result = m_modelSlot->result();
    if (!result) return;
    const std::int32_t bonuses = m_modelSlot->symbolBonusCount(), scatters = m_modelSlot->symbolScatterCount();
    const auto plain = [&] { m_modelSlot->freeround() < 1 ? m_sounds->playReelStop() : m_sounds->playFreespinStop(); };
    if (bonuses < 2) {
        const std::int32_t bonus = result->stopSoundBonus(reel, 0), scatter = result->stopSoundScatter(reel);
        return bonus > 0     ? m_sounds->playReelBonusStop(bonus)
               : scatter > 0 ? m_sounds->playReelScatterStop(scatter)
                             : plain();
    }
    const std::int32_t first = result->stopSoundBonus(reel, m_modelSlot->symbolBonus(1)),
                       second = result->stopSoundBonus(reel, m_modelSlot->symbolBonus(2));
    if (bonuses == 2 && scatters == 2) {
        return first > second   ? m_sounds->playReelBonusStop(first)
               : second > first ? m_sounds->playReelScatterStop(second)
                                : plain();
    }
    if (m_modelSlot->freeround() > 0) return m_sounds->playFreespinStop();
    if (bonuses > 2) return;
    first > 0 || second > 0 ? m_sounds->playReelBonusStop(first > 0 ? first : second) : plain();
}

void ZQWSlot::onSpinStop(ZQEvent&) {
    buttonsSet();
    // A player who kept pressing during the free games doesn't want a spin that costs chips. So presses are ignored
    // until the player has had time to see that the free games are over.
    if (m_modelSlot->isActionBetAfterRound()) engine::input().blockPresses(m_btnSpin->transform().bounds(), false);
}

void ZQWSlot::buttonsSet() {
    const bool rests = !isSpinOrStopping() && !game_ && !m_isAutoplay && !m_modelSlot->isActionBonus(0),
               ready = rests && m_modelSlot->isActionBet();
    // The spin with the highest bet is over, and has nothing left to play.
    if (!isSpinOrStopping() && !game_ && m_modelSlot->isActionBet()) highest(false);
    m_btnSpin->setActive(true);
    m_btnSpin->enable(ready);
    m_btnStop->setActive(false);
    showStake();
    stakeEnable(ready);
    // Free games end "Auto". Where it is still on, it can be switched off until they begin.
    if (rests) enable(m_toggleAutospin, !m_modelSlot->isActionRound());
    enable(m_btnGamble, rests && offeredGamble() && m_modelSlot->win() > 0);
}

void ZQWSlot::onTurnOfferEnd(ZQEvent&) {
    if (made_) asked_.clear();  // otherwise the move was sent in reply to this offer, and is still open
    if (!std::exchange(offered_, true)) {
        if (isCreate()) onFirstTurnOfferEnd();
        return;
    }
    if (!isBotSpin() || isSpinOrStopping()) return;
    if (m_modelSlot->isActionBonus(0))
        eventSend(ZQES::eSpinStop, m_modelSlot->result());
    else
        spin(m_modelSlot->isActionRound() ? "round" : "bet");
}

/// Continues what the last visit has left to be played. The last win is shown as it is now, since a game beside the
/// spins may have changed it.
void ZQWSlot::onFirstTurnOfferEnd() {
    buttonsSet();
    if (m_modelSlot->isHighest()) onLinesChange();
    if (m_anims && m_modelSlot->isActionBet() && m_modelSlot->result()) m_anims->sayResult(m_modelSlot->win());
    if (m_freegames) m_freegames->resume();
    if (m_modelSlot->isActionBonus(0))
        startWonGame();
    else if (!nextFreespin(0.5f) && !waitsForPlayer(&ZQWSlot::autoplay))
        autoplay();  // it may have been switched on before there was an offer
}

bool ZQWSlot::nextFreespin(float pause) {
    if (!m_modelSlot->isActionRound()) return false;
    const bool told = m_modelSlot->isActionFirstRound() && m_modelSlot->handle() == "slots_pirates";
    cancelCalls(&ZQWSlot::freespin);
    callLater(&ZQWSlot::freespin, told ? 3.5f : pause);
    if (told) eventSend(ZQES::eFreespinFirst);
    return true;
}

void ZQWSlot::onAnimPassive(ZQEvent&) {
    balanceFromServerShowIfRise();
    goOn();
}

void ZQWSlot::goOn() {
    if (waitsForPlayer(&ZQWSlot::goOn) || nextFreespin(0)) return;
    if (m_isAutoplay) return spin();
    // Without an answer, the server may have counted fewer chips than the player saw.
    const auto& result = m_modelSlot->result();
    if (result && !result->isAnswer()) balanceLess(m_modelSlot->bet());
}

void ZQWSlot::freespin() {
    if (waitsForPlayer(&ZQWSlot::freespin)) return;
    autoplayOff();
    spin("round");
}

void ZQWSlot::autoplay() {
    if (!m_toggleAutospin || !isCreate()) return;
    m_isAutoplay = m_toggleAutospin->on();
    // "Spin" beside it does nothing now, so this toggle says what ends the automatic spins.
    engine::setText(m_toggleAutospin->object().find<engine::Text>(),
                    localizable(m_isAutoplay ? "slots.game_stop" : "slots.game_auto"));
    if (!m_isAutoplay) return buttonsSet();
    if (isSpinOrStopping() || !m_modelSlot->isActionBet()) return;
    waitsForPlayer(&ZQWSlot::autoplay) ? buttonsSet() : spin();
}

}  // namespace ZQ::Slot::Slots
