#pragma once
#include <deque>
#include <map>

#include "slots/ZQMSlotDescription.h"
#include "slots/ZQMSlotLines.h"
#include "slots/ZQMSlotSpinResult.h"

namespace ZQ::Slot::Slots {

class ZQMSlotBonusOrGambleResult;

/// The model of an open machine: its description, the player's bet, the server's last offer, the last two spins, and
/// the latest wins and losses, which choose the music. It receives the server's messages and sends events to the
/// machine's parts. Sending to the server is left to the window.
class ZQMSlotModel : public ZQObject, public std::enable_shared_from_this<ZQMSlotModel> {
public:
    enum : std::int32_t {
        GAMBLE_TYPE_HIGH_CARD = 1,
        GAMBLE_TYPE_COLOR_SUIT = 2,
        BONUS_TYPE_TREASURE = 3,
        GAMBLE_TYPE_COLOR_UP = 4,
        BONUS_TYPE_RACEGAME = 7,
        BONUS_TYPE_TREASURYFIND = 8,
        BONUS_TYPE_FREESPIN_MULTI = 9,
        BONUS_TYPE_EXPANDING = 12,
        BONUS_TREASURY_QUEST = 13,
        BONUS_FREESPIN_QUEST = 14,
        BONUS_MULTI_ROULETTE = 15,
        BONUS_RGB = 17,
        BONUS_TYPE_MATCH3 = 19,
        GAMBLE_TYPE_MATCH3 = 20
    };
    static bool isGambleID(std::int64_t id) { return id == 1 || id == 2 || id == 4 || id == 20; }
    static bool isBonusID(std::int64_t id) { return id > 0 && !isGambleID(id); }

    explicit ZQMSlotModel(std::string handle);
    /// Reads the description; false when it is missing or broken. Then the machine cannot be played.
    bool init(const ZQDataPtr& data);
    /// Stops receiving events.
    void clear() { eventUnsignAll(); }
    bool isInit() const { return m_isInit; }

    // The description (ZQMSlotModel.description.cpp). Ids are those of the file. Null if there is no such entry.
    const std::shared_ptr<const ZQMSlotLines>& lines() const { return m_lines; }
    const std::vector<ZQMSlotPosition>& positions() const { return m_positions; }
    const ZQMSlotPosition* position(std::int32_t id) const;
    /// Whether all ways through the window pay, instead of lines.
    bool isLinesAll() const { return m_positions.size() > 242; }
    const std::vector<ZQMSlotGroup>& groups() const { return m_groups; }
    const std::vector<ZQMSlotGroup>& groupList() const { return m_groups; }
    const ZQMSlotGroup* group(std::int32_t id) const;
    std::int32_t groupCount() const { return static_cast<std::int32_t>(m_groups.size()); }
    std::int32_t reelCount() const { return static_cast<std::int32_t>(m_reels.size()); }
    const ZQMSlotReel* reel(std::int32_t id) const;
    std::int32_t windowCount() const;
    const ZQMSlotSymbolCoord* windowToPair(std::int32_t cell) const;
    std::int32_t pairToPos(std::int32_t reel, std::int32_t y) const;
    const std::map<std::int32_t, std::shared_ptr<ZQMSlotSymbol>>& symbols() const { return m_symbols; }
    std::int32_t symbolCount() const { return static_cast<std::int32_t>(m_symbols.size()); }
    const ZQMSlotSymbol* symbolObject(std::int32_t id) const;
    std::int32_t symbolBonusCount() const { return m_bonusSymbolCount; }
    std::int32_t symbolScatterCount() const { return m_scatterSymbolCount; }
    /// The id of the num-th bonus symbol, 0 when there are fewer.
    std::int32_t symbolBonus(std::int32_t num) const;
    const std::vector<ZQMSlotCoin>& coinList() const { return m_coins; }
    std::int32_t coinCount() const { return static_cast<std::int32_t>(m_coins.size()); }
    /// The coin at a place in the file, from 1.
    const ZQMSlotCoin* coin(std::int32_t place) const;
    std::int32_t combCount() const { return static_cast<std::int32_t>(m_combinations.size()); }
    const ZQMSlotCombination* comb(std::int32_t id) const;
    const std::vector<std::shared_ptr<const ZQMSlotBonusParam>>& bonusParams() const { return m_bonusParams; }

    // The bet. The device stores the lines for all machines together. For each player it stores the coin and the bet of
    // each machine, and the bet of the last spin.
    static constexpr const char* lastBet = "slots";
    static constexpr const char* groupFile = "paradise/group_current";
    static constexpr const char* coinFile = "paradise/coin_current";
    std::int32_t coinCurrent() const { return isHighest_ ? coinCount() : m_coinCurrent; }
    void coinCurrentSet(std::int32_t place);
    void coinCurrentPlus() { coinCurrentSet(std::min(m_coinCurrent + 1, coinCount())); }
    void coinCurrentMinus() { coinCurrentSet(std::max(m_coinCurrent - 1, 1)); }
    std::int32_t groupCurrent() const { return isHighest_ ? groupCount() : m_groupCurrent; }
    void groupCurrentSet(std::int32_t id);
    void groupCurrentPlus() { groupCurrentSet(m_groupCurrent + 1); }
    void groupCurrentMinus() { groupCurrentSet(m_groupCurrent - 1); }
    /// The positions that are played.
    std::vector<std::int32_t> groupCurrentList() const;
    std::int32_t linesCurrent() const { return static_cast<std::int32_t>(groupCurrentList().size()); }
    bool isLine(std::int32_t id) const;
    /// The bet of one line, in whole chips.
    std::int32_t betLineCurrent() const;
    /// The bet of a spin, in whole chips.
    std::int32_t betCurrent() const { return isHighest_ ? betHighest() : betChosen(); }
    std::int32_t betChosen() const { return betOf(m_coinCurrent, m_groupCurrent); }
    std::int32_t betHighest() const { return betOf(coinCount(), groupCount()); }
    /// Whether the highest bet replaces the chosen one, for one spin and all that it wins. The chosen bet is kept, so a
    /// player who leaves meanwhile finds it again.
    bool isHighest() const { return isHighest_; }
    void highestSet(bool b) { isHighest_ = b; }
    /// Whether a game is still to be played that was paid for with another bet than the chosen one. Lines or coin may
    /// have been changed since, at another machine or on another device. bet() is the old bet then.
    bool isOtherStake() const { return !isActionBet() && m_bet > 0 && m_bet != betCurrent(); }

    // The server's offer.
    const std::string& actions() const { return m_actions; }
    bool isActionBet() const { return contains(m_actions, "bet") && !isActionBonus(0); }
    bool isActionRound() const { return contains(m_actions, "round"); }
    bool isActionPrevRound() const { return contains(m_actionsPrev, "round"); }
    bool isActionPrevBet() const { return contains(m_actionsPrev, "bet"); }
    /// Whether the free games have just ended.
    bool isActionBetAfterRound() const { return isActionPrevRound() && isActionBet(); }
    /// Whether free games have just begun.
    bool isActionFirstRound() const { return isActionRound() && isActionPrevBet(); }
    /// Whether the game `id` is offered; for 0, whether any bonus game is.
    bool isActionBonus(std::int32_t id) const;
    std::int32_t bonusIdFromActions() const;
    std::int32_t getFirstBonusInActions() const;
    bool isActionGamble(std::int32_t id) const;
    std::int32_t getActionGamble() const;

    std::int32_t win() const { return m_win; }
    /// The win that was put on the last double-up.
    std::int32_t staked() const { return staked_; }
    /// The bet of the spin on the reels; for free games, the bet with which they were won. Wins are weighed against it,
    /// since the chosen bet may have changed.
    std::int32_t bet() const { return m_bet; }
    /// How much a win means to the player (game/table/WinWeight.h). It was won by the spin on the reels or by a game
    /// beside it, and may not be paid yet.
    float weight(std::int64_t win) const;
    /// The same for the win of all free games, once they are over.
    float freeroundWeight() const;
    std::int32_t freeround() const { return m_freeround; }
    std::int32_t freeroundAll() const { return m_allround; }
    std::int32_t freeroundWin() const { return m_winround; }
    std::int32_t multiplicator() const { return m_multiplicator; }
    std::int32_t symbolExpanding() const { return m_symbolExpanding; }
    const std::shared_ptr<ZQMSlotSpinResult>& result() const { return m_result; }
    const std::shared_ptr<ZQMSlotSpinResult>& resultPrev() const { return m_resultPrev; }
    const std::string& handle() const { return m_handle; }

    /// Ends a spin that got no window with the symbols of the last one. Does nothing if no spin waits.
    void resultWithoutAnswer(bool refused);

    std::int32_t m_coinCurrent = 1, m_groupCurrent = 1;
    std::int32_t m_freeround = 0, m_allround = 0, m_winround = 0, m_multiplicator = 1, m_symbolExpanding = 0;
    std::shared_ptr<ZQMSlotSpinResult> m_result, m_resultPrev;
    std::int32_t m_win = 0, m_bet = 0;
    std::string m_actions, m_actionsPrev;
    /// The machine's handle, and its name as players read it.
    std::string m_handle, m_name;

    // The latest spins, the newest first.
    std::deque<bool> m_isLossList{false, true, false, true, false, true, false, true, false, true};
    std::deque<bool> m_isBigWinList{true, false, false, false, false, false, false, false, false, false};
    std::deque<bool> m_isNormalWinList = std::deque<bool>(10), m_isUniqueWinList = std::deque<bool>(10);
    std::deque<std::int32_t> m_wins{0}, m_bets{1};

private:
    void read(const ZQData& data);
    void createWindowTransform();
    void restoreGroup();
    void chooseCoin();
    void chooseCoinFor(std::int32_t bet);
    void lowerCoinTo(std::int32_t bet);
    void rememberCoin() const;
    std::int32_t betOf(std::int32_t coinPlace, std::int32_t groupId) const;

    static bool contains(const std::string& actions, std::string_view word) {
        return actions.find(word) != std::string::npos;
    }
    void onContext(ZQEvent& e);
    void onTurnOffer(ZQEvent& e);
    void onTurnMake(ZQEvent& e);
    void onTurnError(ZQEvent& e);
    void onSpinStart(ZQEvent& e);
    void onMatch3GambleResult(ZQEvent& e) { onMatch3Result(GAMBLE_TYPE_MATCH3, e); }
    void onMatch3BonusResult(ZQEvent& e) { onMatch3Result(BONUS_TYPE_MATCH3, e); }
    void onMatch3Result(std::int32_t id, const ZQEvent& e);
    void endMatch3();
    void onBonusOrGambleEnd(ZQEvent& e);
    std::int32_t reelSpinSound() const;
    void statisticsUpdate();

    bool m_isInit = false, isHighest_ = false;
    bool waits_ = false;  // a spin is under way and has no result yet
    std::int32_t staked_ = 0;
    std::int64_t had_ = 0;  // the player's chips, without the bet and without what it wins
    /// The last offer of a bonus game or double-up, until a move was made or refused. A player who comes back may
    /// receive it twice.
    std::string gameOffer_;
    std::shared_ptr<ZQMSlotBonusOrGambleResult> match3_;  // of a round that is over, until the machine receives it
    std::shared_ptr<const ZQMSlotLines> m_lines;
    std::vector<ZQMSlotPosition> m_positions;
    std::vector<ZQMSlotGroup> m_groups;
    std::vector<ZQMSlotCoin> m_coins;
    std::map<std::int32_t, ZQMSlotReel> m_reels;
    std::map<std::int32_t, std::shared_ptr<ZQMSlotSymbol>> m_symbols;
    std::map<std::int32_t, ZQMSlotCombination> m_combinations;
    std::map<std::int32_t, ZQMSlotSymbolCoord> m_window;
    std::vector<std::shared_ptr<const ZQMSlotBonusParam>> m_bonusParams;
    std::int32_t m_bonusSymbolCount = 0, m_scatterSymbolCount = 0;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQMSlotModel;
