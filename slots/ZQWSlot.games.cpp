#include "slots/ZQWSlot.h"
#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/ZQGameButton.h"
#include "session/ZQSession.h"
#include "slots/IMatch3Round.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace ZQ::Slot::Slots {

void ZQWSlot::sendStart(std::int32_t id) {
    const auto turn = zqData("turn");
    turn->attrAdd("place", 1);
    turn->attrAdd("action", std::to_string(id));
    eventSend(ZQ::Game::ZQGameCentralizedSlot::eventTurnSend, turn);
}

/// Locks the machine's controls while the game `id` is on.
void ZQWSlot::beginGame(std::int32_t id) {
    game_ = id;
    infoGiveUp();
    cancelCalls(static_cast<void (ZQWSlot::*)()>(&ZQWSlot::spin));
    autoplayOff();
    enable(m_btnInfo, false);
    enable(m_toggleAutospin, false);
    enable(m_btnGamble, false);
    if (isCreate()) buttonsSet();
}

IMatch3Round* ZQWSlot::match3(std::int32_t id) const {
    const auto& round = id == ZQMSlotModel::BONUS_TYPE_MATCH3 ? m_match3Bonus : m_match3Gamble;
    return dynamic_cast<IMatch3Round*>(round.get());
}

void ZQWSlot::startBonus() {
    if (!waitsForPlayer(&ZQWSlot::startBonus)) eventSend(ZQES::eBonusStart);
}

void ZQWSlot::startMatch3Bonus() {
    if (!waitsForPlayer(&ZQWSlot::startMatch3Bonus)) eventSend(ZQES::eMatch3BonusStart);
}

void ZQWSlot::startWonGame() {
    m_modelSlot->isActionBonus(ZQMSlotModel::BONUS_TYPE_MATCH3) ? startMatch3Bonus() : startBonus();
}

void ZQWSlot::onBonusStart(ZQEvent&) {
    const std::int32_t id = m_modelSlot->getFirstBonusInActions();
    if (id == 0) return engine::logError("ZQWSlot::onBonusStart bonusId = 0");
    // The spin has won two games, and match-3 comes first.
    if (id == ZQMSlotModel::BONUS_TYPE_MATCH3) return void(eventSend(ZQES::eMatch3BonusStart));
    beginGame(id);
    eventSend(ZQES::eBonusOrGambleInit, id);
    sendStart(id);
}

/// The double-up that the server offers; 0 if there is none, or if the machine can't show it.
std::int32_t ZQWSlot::offeredGamble() const {
    const std::int32_t id = m_modelSlot->getActionGamble();
    if (id == ZQMSlotModel::GAMBLE_TYPE_MATCH3) return match3(id) ? id : 0;
    const bool shown = std::any_of(m_games.begin(), m_games.end(), [&](const auto& view) {
        const auto* game = dynamic_cast<const Bonus::SideGame*>(view.get());
        return game ? game->m_id == id : dynamic_cast<const Gamble::IZQVSlotGamble*>(view.get()) != nullptr;
    });
    return shown ? id : 0;
}

void ZQWSlot::gamble() {
    const std::int32_t id = offeredGamble();
    if (id == 0) return;
    // The win leaves the balance until it is taken again.
    if (ZQApplication::app()->session()->balance() / 100 < m_modelSlot->win()) {
        eventSend(ZQES::eBalanceLessWin);
        return;
    }
    beginGame(id);
    eventSend(ZQES::eGambleStart);
    if (auto* round = id == ZQMSlotModel::GAMBLE_TYPE_MATCH3 ? match3(id) : nullptr) {
        sendStart(id);
        return round->initMatch3(id);
    }
    eventSend(ZQES::eBonusOrGambleInit, id);
    sendStart(id);
}

void ZQWSlot::onMatch3BonusStart(ZQEvent& e) {
    constexpr std::int32_t id = ZQMSlotModel::BONUS_TYPE_MATCH3;
    beginGame(id);
    sendStart(id);
    const auto* numbers = e.m_data.as<std::string>();
    if (auto* round = match3(id))
        round->initMatch3(id, ZQCommon::arrayToListInt(ZQCommon::stringToArray(numbers ? *numbers : "", ",")));
}

void ZQWSlot::onBonusOrGambleEnd(ZQEvent&) {
    game_ = 0;
    balanceFromServerShowIfRise();
    enable(m_btnInfo, true);
    enable(m_toggleAutospin, true);
    buttonsSet();
    // The last button of the game may have been at the same place.
    if (m_btnBetMax) engine::input().blockPresses(m_btnBetMax->transform().bounds());
    linesShow(true);
    // The spin may have won a second game. It begins once the player has read what the first has brought.
    if (m_modelSlot->isActionBonus(0)) return callLater(&ZQWSlot::startWonGame, 1.9f);
    nextFreespin(0);
}

/// Continues a game that the player left. The server's next offer tells how far it is.
void ZQWSlot::onContext(ZQEvent& e) {
    const auto* table = e.m_data.as<ZQData>();
    const auto slot = table ? table->node("data.game.slot") : nullptr;
    const std::int32_t id = slot ? ZQCommon::stringToInt(slot->attrStr("action").value_or("")) : 0;
    m_contextBonusId = id;
    if (id == 0) return;
    beginGame(id);
    if (id != ZQMSlotModel::BONUS_TYPE_MATCH3 && id != ZQMSlotModel::GAMBLE_TYPE_MATCH3) {
        eventSend(ZQES::eBonusOrGambleInit, id);
        return;
    }
    if (auto* round = match3(id)) round->resumeMatch3(id, slot->node("bonus.info"));
}

void ZQWSlot::onTurnSend(ZQEvent& e) {
    made_ = false;
    if (const auto* turn = e.m_data.as<ZQData>()) asked_ = turn->attrStr("action").value_or("");
}

/// While a game beside the spins is on, the server offers the machine itself nothing. A move without an answer may have
/// ended the game, unless it is the one that began it. A game that was won and has not begun waits, too.
std::int32_t ZQWSlot::waitingGame() const {
    if (!asked_.empty()) return asked_ == std::to_string(game_) ? game_ : 0;
    return m_modelSlot->actions().empty() ? game_ : m_modelSlot->getFirstBonusInActions();
}

bool ZQWSlot::hasFreeGames() const {
    return m_modelSlot->freeround() > (asked_ == "round" ? 1 : 0);
}

/// A refused spin ends by itself. After a refused move, a game beside the spins can't go on, so the player leaves. The
/// next visit continues the game.
void ZQWSlot::onTurnError(ZQEvent&) {
    asked_.clear();
    if (game_) leaves_ = true;
}

}  // namespace ZQ::Slot::Slots
