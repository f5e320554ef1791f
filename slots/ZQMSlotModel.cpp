/*
 * Turns the server's messages and the machine's own events into the state of a spin, and passes
 * results on as events. A spin start moves the last result aside and marks the spin as waiting; an
 * answer, an error or a reply without a window ends the wait. Offers set the permitted actions,
 * the bet and the numbers of free games, and the offer before is kept so that the end of free
 * games can be noticed. Recorded wins and losses choose the sound of the next spin.
 */
#include "slots/ZQMSlotModel.h"

#include <numeric>

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "game/adapters/ZQGameCentralized.h"
#include "game/table/LastStake.h"
#include "game/table/WinWeight.h"
#include "session/ZQSession.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotBonusOrGambleResult.h"
#include "slots/ZQWSlot.h"

namespace ZQ::Slot::Slots {

using Adapter = ZQ::Game::ZQGameCentralizedSlot;

// The handlers call shared_from_this(), so a std::shared_ptr must own the model before messages
// arrive. m_name is built from m_handle, which is declared first and so is already filled.
ZQMSlotModel::ZQMSlotModel(std::string handle)
    : m_handle(std::move(handle)), m_name(localizable("games." + m_handle, "Slot Game")) {
    eventSign(Adapter::eventContext, &ZQMSlotModel::onContext);
    eventSign(Adapter::eventTurnRecv, &ZQMSlotModel::onTurnMake);
    eventSign(Adapter::eventTurnOffer, &ZQMSlotModel::onTurnOffer);
    eventSign(Adapter::eventTurnError, &ZQMSlotModel::onTurnError);
    eventSign(ZQES::eSpinStart, &ZQMSlotModel::onSpinStart);
    eventSign(ZQES::eMatch3GambleResult, &ZQMSlotModel::onMatch3GambleResult);
    eventSign(ZQES::eMatch3BonusResult, &ZQMSlotModel::onMatch3BonusResult);
    eventSign(ZQES::eGambleEnd, &ZQMSlotModel::onBonusOrGambleEnd);
    eventSign(ZQES::eBonusEnd, &ZQMSlotModel::onBonusOrGambleEnd);
}

// The actions that the server offers: words and the numbers of games, as in "bet,2".

static std::int32_t firstAction(const std::string& actions, bool (*wanted)(std::int64_t id)) {
    for (const std::string& item : ZQCommon::stringToArray(actions, ","))
        if (const std::int32_t id = ZQCommon::stringToInt(item); id != 0 && wanted(id)) return id;
    return 0;
}

bool ZQMSlotModel::isActionBonus(std::int32_t id) const {
    if (id < 1) return getFirstBonusInActions() != 0;
    // Compares whole items, so that 1 is not found in "12".
    const auto items = ZQCommon::arrayToListInt(ZQCommon::stringToArray(m_actions, ","));
    return std::find(items.begin(), items.end(), id) != items.end();
}

std::int32_t ZQMSlotModel::bonusIdFromActions() const {
    return firstAction(m_actions, isBonusID);
}

std::int32_t ZQMSlotModel::getFirstBonusInActions() const {
    return firstAction(m_actions, [](std::int64_t id) { return !isGambleID(id); });
}

bool ZQMSlotModel::isActionGamble(std::int32_t id) const {
    if (id < 1) return getActionGamble() != 0;
    return !isActionBetAfterRound() && contains(m_actions, std::to_string(id));
}

std::int32_t ZQMSlotModel::getActionGamble() const {
    return isActionBetAfterRound() ? 0 : firstAction(m_actions, isGambleID);
}

// How much a win means to the player.

static std::int64_t chips() {
    // The balance is in hundredths of a chip: 12345 gives 123 chips.
    return ZQApplication::app()->session()->balance() / 100;
}

float ZQMSlotModel::weight(std::int64_t win) const {
    return winWeight::of(win, m_bet, had_);
}

float ZQMSlotModel::freeroundWeight() const {
    return winWeight::of(m_winround, m_bet, chips() - m_winround);
}

// Messages from the server.

void ZQMSlotModel::onContext(ZQEvent& e) {
    const auto* table = e.m_data.as<ZQData>();
    const auto slot = table ? table->node("data.game.slot") : nullptr;
    if (!slot || !m_isInit) return;
    const auto result = std::make_shared<ZQMSlotSpinResult>(shared_from_this());
    if (!result->parseData(*slot)) return;
    m_symbolExpanding = result->symbolExpanding();
    m_result = result;
}

void ZQMSlotModel::onTurnOffer(ZQEvent& e) {
    const auto place = e.m_data.share<ZQData>();
    if (!place) return;
    m_actionsPrev = std::exchange(m_actions, place->attrStr("turn.actions").value_or(""));
    if (const auto game = place->node("game")) {
        m_freeround = game->attrInt("freeround");
        m_allround = game->attrInt("allround");
        m_winround = game->attrInt("winround");
        m_win = game->attrInt("win");
        m_bet = game->attrInt("bet");
        m_multiplicator = std::max(1, game->attrInt("mult"));
        // Without a plain new bet on offer, a game already paid for goes on. Its bet tells whether
        // it was the highest one; if not, a coin is looked for.
        if (m_isInit && m_bet > 0 && !isActionBet()) {
            isHighest_ = m_bet == betHighest();
            if (!isHighest_) chooseCoinFor(m_bet);
        }
        if (m_allround > 0 || game->isAttr("winround")) eventSend(ZQES::eFreespinResult);
    }
    const auto bonus = place->node("bonus");
    const std::string offer = bonus ? bonus->toString() : "";
    // An offer repeated word for word is not announced again. A move or an error clears
    // gameOffer_, so the same text counts as new afterwards.
    const bool isNew = offer != std::exchange(gameOffer_, offer);
    if (bonus) {
        staked_ = m_win;
        had_ = chips();
        m_symbolExpanding = bonus->attrInt("turn.symbol_expanding");
        if (isNew) eventSend(ZQES::eBonusTurnOffer, bonus);
    }
    eventSend(ZQES::eTurnOfferEnd, place);
    endMatch3();
}

void ZQMSlotModel::onTurnMake(ZQEvent& e) {
    gameOffer_.clear();
    const auto* place = e.m_data.as<ZQData>();
    if (!place || !m_isInit) return;
    if (const auto game = place->node("game")) {
        m_win = game->attrInt("win");
        m_bet = game->attrInt("bet");
    }
    const auto turn = place->node("turn");
    const auto result = std::make_shared<ZQMSlotSpinResult>(shared_from_this());
    if (turn && result->parseData(*turn)) {
        // The exchange stands first so that the wait ends in either case. While isBotSpin() is
        // true, a result that no spin waits for is stored, but neither counted nor sent.
        const bool shown = std::exchange(waits_, false) || !ZQWSlot::isBotSpin();
        m_symbolExpanding = result->symbolExpanding();
        m_result = result;
        if (!shown) return;
        statisticsUpdate();
        eventSend(ZQES::eSpinResult, m_result);
    }
    // Without a readable window, a spin that still waits is ended here. A move in a bonus game is
    // passed on either way.
    resultWithoutAnswer(false);
    if (const auto bonus = turn ? turn->node("bonus") : nullptr) eventSend(ZQES::eBonusTurnMake, bonus);
}

void ZQMSlotModel::onTurnError(ZQEvent&) {
    gameOffer_.clear();
    resultWithoutAnswer(true);
}

void ZQMSlotModel::resultWithoutAnswer(bool refused) {
    if (!std::exchange(waits_, false)) return;
    m_win = 0;
    m_actionsPrev = m_actions;  // what the last offer began or ended was shown already
    m_result = std::make_shared<ZQMSlotSpinResult>(shared_from_this());
    m_result->standStill(m_resultPrev.get());
    m_result->m_isRefused = refused;
    eventSend(ZQES::eSpinResult, m_result);
}

// The music of a spin depends on the results of the last ones.

void ZQMSlotModel::onSpinStart(ZQEvent&) {
    if (!isActionRound()) {
        rememberCoin();
        // Stores the chosen bet, while m_bet may be the highest one. Free games skip this block,
        // so m_bet stays the bet that won them.
        keepStake(lastBet, betChosen());
        m_bet = betCurrent();
    }
    // 500 chips and a bet of 20 leave 480; a free game leaves 500.
    had_ = chips() - (isActionRound() ? 0 : m_bet);
    waits_ = true;
    m_resultPrev = std::exchange(m_result, nullptr);
    eventSend(ZQES::ePlayReelSpin, reelSpinSound());
}

// The first rule that fits decides, so strong wins go before losing streaks. The lists of marks
// start with ten entries and do not shrink below that, so the fixed indexes exist.
std::int32_t ZQMSlotModel::reelSpinSound() const {
    const auto any = [](const std::deque<bool>& list, int from, int to) {
        return std::any_of(list.begin() + from, list.begin() + to, [](bool b) { return b; });
    };
    const auto lost = [&](int from, int to) {
        return std::all_of(m_isLossList.begin() + from, m_isLossList.begin() + to, [](bool b) { return b; });
    };
    const std::int32_t lines = linesCurrent();
    if (m_freeround >= 1) return 0;
    if (any(m_isUniqueWinList, 0, 5)) return 4;
    if (any(m_isBigWinList, 0, 2)) return 3;
    if (m_isBigWinList[2] && any(m_isNormalWinList, 0, 3)) return 3;
    if (m_isBigWinList[3] && any(m_isNormalWinList, 0, 2)) return 3;
    // The more lines, the fewer losses in a row are needed: four from 20 lines, five from 15, six
    // below.
    if ((lines >= 20 && lost(0, 4)) || (lines >= 15 && lost(0, 5)) || (lines <= 14 && lost(0, 6))) return 5;
    if (lines >= 15 && lost(0, 2) && any(m_isLossList, 2, 4)) return 1;
    if ((lines >= 5 && lost(0, 3)) || lost(0, 4)) return 1;
    if (any(m_isNormalWinList, 0, 4)) return 2;
    if (m_bets.size() < 20 || m_wins.size() < 20) return 1;
    const double bets = std::accumulate(m_bets.begin(), m_bets.begin() + 20, std::int64_t(0)),
                 wins = std::accumulate(m_wins.begin(), m_wins.begin() + 20, std::int64_t(0));
    // Wins of 300 for bets of 400 give 0.75 and sound 1. The first test also avoids a division by
    // zero. Below 0.7, random draws decide.
    if (bets < 1 || wins / bets >= 0.7) return 1;
    if (ZQCommon::getRndFraction() >= 0.4) return 5;
    return ZQCommon::getRndFraction() >= 0.5 ? 1 : 2;
}

template <class List, class Item>
static void remember(List& list, Item item) {
    list.push_front(item);
    if (list.size() > 20) list.pop_back();
}

void ZQMSlotModel::statisticsUpdate() {
    const std::int32_t bet = m_bet, lines = linesCurrent();
    // With 20 lines and a bet of 40, a win is big from 100 and normal from 28, so a big win is
    // marked in both lists.
    const double big = lines < 5 ? 15 : lines < 15 ? 4 : 2.5;
    remember(m_isLossList, m_win == 0);
    remember(m_isBigWinList, m_win >= big * bet);
    remember(m_isNormalWinList, m_win >= 0.7 * bet);
    // Wins of at least the bet add nothing here, so this list does not run in step with the
    // others.
    if (m_win < bet) remember(m_isUniqueWinList, false);
    remember(m_wins, m_win);
    remember(m_bets, bet);
}

void ZQMSlotModel::onBonusOrGambleEnd(ZQEvent& e) {
    const auto* result = e.m_data.as<ZQMSlotBonusOrGambleResult>();
    if (!result) return;
    // Corrects the entries of the latest spin: the game's win replaces the recorded one and is not
    // added to it.
    const std::int64_t win = result->win(), bet = m_bets.front();
    m_wins.front() = static_cast<std::int32_t>(std::min<std::int64_t>(win, INT32_MAX));
    if (win < bet) return;
    m_isLossList.front() = false;
    m_isBigWinList.front() = win >= 2 * bet;
    m_isNormalWinList.front() = win < 2 * bet;
    // Whole-number form of 2.5 times the bet. For a bet of 40, 60 is normal, 80 is big, and 100 is
    // also unique, which adds an entry instead of changing the newest.
    if (2 * win >= 5 * bet)
        remember(m_isUniqueWinList, true);
    else if (win >= 2 * bet)
        m_isUniqueWinList.front() = false;
}

void ZQMSlotModel::onMatch3Result(std::int32_t id, const ZQEvent& e) {
    match3_ = std::make_shared<ZQMSlotBonusOrGambleResult>(id, e.m_data.as<std::int64_t>(0), engine::Value());
    match3_->m_isShown = true;  // by the round's own window
    endMatch3();
}

/// Ends a match-3 round that is over. Waits until the server offers the machine itself something, as other side games
/// do: that offer says how the machine goes on.
void ZQMSlotModel::endMatch3() {
    if (!match3_ || m_actions.empty()) return;
    // Emptied before sending, so that a further call during the event cannot end the round twice.
    const auto result = std::exchange(match3_, nullptr);
    eventSend(isGambleID(result->id()) ? ZQES::eGambleEnd : ZQES::eBonusEnd, result);
}

}  // namespace ZQ::Slot::Slots
