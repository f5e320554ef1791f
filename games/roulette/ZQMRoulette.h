#pragma once
#include "game/table/ZQMGameContext.h"
#include "game/table/ZQMGamePlace.h"
#include "games/common/ChipGame.h"
#include "games/roulette/ZQMRouletteDescription.h"

namespace ZQ::Game::Roulette {
class ZQMRoulette;
}

/// A roulette table as it is entered.
class ZQMRouletteContext : public ZQMCasinoGameContext {
public:
    void doLoad(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data) override;
    ZQDataPtr m_dataRoulette;
};

/// A seat: what its player has staked and won, in units.
class ZQMRoulettePlace : public ZQMGamePlace {
public:
    using ZQMGamePlace::ZQMGamePlace;
    /// From the server's element of this seat.
    void updatePlaceModelByXmlData(const ZQDataPtr& data);
    void onPlayerLeave(const ZQMGameUserPtr&) override { m_bet = m_win = m_lastBet = m_lastWin = 0; }

    engine::WeakRef<ZQ::Game::Roulette::ZQMRoulette> m_roulette;
    std::int32_t m_bet = 0, m_win = 0, m_lastBet = 0, m_lastWin = 0;
};

namespace ZQ::Game::Roulette {

/// The roulette table: follows the server from bets to the number and back. Stakes are units of the table's bet,
/// counted for each place of the felt and each seat.
///
/// The views take some seconds to show a spin and its wins, and others may bet again by then. So the stakes of a round
/// move to a table of their own when betting stops, from which the views read until they are done.
class ZQMRoulette : public ChipGame {
public:
    enum ZQRouletteState {
        ZQRouletteStateNone,
        ZQRouletteStateSpinStart,
        ZQRouletteStateBetStop,
        ZQRouletteStateSpinStop,
        ZQRouletteStateBetStart
    };
    using Seat = std::shared_ptr<ZQMRoulettePlace>;
    static constexpr std::size_t seatCount = 4;

    bool onCreate() override;
    void onDestroy() override;
    ZQMGamePlacePtr placeNew(const std::shared_ptr<ZQMPlace>& place) override;
    void onContext(const ZQMGameContextPtr& context) override;

    // What the server says.
    void onChangeState(const ZQDataPtr& data);
    void onTurnOfferForActions(const ZQDataPtr& data);
    void onTurnMakeMy(const ZQDataPtr& data);
    void onTurnMakeOther(const ZQDataPtr& data);
    /// A move of the player's was refused, or could not leave yet.
    void onTurnRefused(const ZQDataPtr& turn);
    void onTurnHeld(const ZQDataPtr& turn) { m_chips.held(turn); }

    void stakesClear();
    std::vector<std::int32_t> stakes(std::int32_t posId) const;
    std::int32_t stakesMy(std::int32_t posId) const;

    // What the player does. It shows at once; the server hears of it as soon as it offers a move.
    void chipsAdd(std::int32_t posId, std::int32_t units);
    void chipsDel(std::int32_t posId);
    void chipsDelAll();
    void chipsRepeat();
    /// He has said that he is done betting, and the server hasn't asked him again.
    bool isSpun() const { return spun_; }
    void spin() {
        wantsWheel_ = true;
        done();
    }
    /// He has no seat, or his last press was "Spin".
    bool wantsWheel() const { return wantsWheel_ || !seatMy(); }
    /// His chips as he wants them, on a place and on all.
    std::int64_t chipsMy(std::int32_t posId) const { return m_chips.on(posId, stakesMy(posId)); }
    std::int64_t chips() const override { return lying() + m_chips.cost(); }
    bool hasBet() const override { return chips() > 0; }
    bool isAtRest() const override { return isOpen() && !hasBet() && !onShow_ && !m_isWheelSpin; }
    std::string waitsFor() const override;
    bool isBusy() const override { return m_chips.isBusy(); }
    bool canPay(std::int64_t units) const { return m_chips.cost() + units <= purse(); }
    /// Whatever the round is called, an offer opens the bets.
    bool isOpen() const;
    /// Also before a round's first offer.
    bool canAdd() const { return canMove("add"); }
    bool canDel(std::int32_t posId) const { return chipsMy(posId) > 0 && (m_chips.isBusy() || canMove("del")); }

    std::int32_t stakesOther(std::int32_t posId) const;
    /// The last round is still being shown.
    bool isOnShow() const { return onShow_; }

    std::int32_t coinUnits(std::int32_t id) const override;
    std::int32_t priceCurrent() const { return coinUnits(coinId()); }
    std::int64_t money(std::int64_t units) const override;
    bool isPayoutShown() const override { return !onShow_; }

    // What the server offers; with a check only while no win is being shown.
    bool isActionAdd(bool showWinEndCheck) const { return isAction("add", showWinEndCheck); }
    bool isActionDel(bool showWinEndCheck) const { return isAction("del", showWinEndCheck); }
    bool isActionDelAll(bool showWinEndCheck) const { return isAction("del_all", showWinEndCheck); }
    bool isActionSpin(bool showWinEndCheck) const { return isAction("spin", showWinEndCheck); }

    Seat seat(std::int32_t id) const { return std::dynamic_pointer_cast<ZQMRoulettePlace>(placeById(id)); }
    /// The player's own; null for who watches.
    Seat seatMy() const;
    std::int32_t lastBet() const { return seatMy() ? seatMy()->m_lastBet : 0; }
    std::int32_t lastWin() const { return seatMy() ? seatMy()->m_lastWin : 0; }
    static ZQRouletteState stateFromString(const std::string& text);

    ZQRouletteState m_state = ZQRouletteStateNone, m_prevState = ZQRouletteStateNone;
    std::int32_t m_numberLastOnRoulette = 0;
    /// The newest first, 37 for zero.
    std::vector<std::int32_t> m_history;
    std::int32_t m_timerSpin = 0;
    ZQMRouletteDescription m_desc;
    std::string m_actions;
    bool m_isWheelSpin = false;
    bool m_isStakesMadeOrShowWin = false;
    /// What "repeat" bets again: "18:5,152:20".
    std::string m_lastStakes;
    std::int64_t m_lastStakesInCoins = 0;
    ChipMoves m_chips;

private:
    using Stakes = std::map<std::int32_t, std::vector<std::int32_t>>;

    Stakes emptyStakes() const;
    /// What is told of once the ball runs was bet on its number.
    Stakes& stakesNow() { return m_state == ZQRouletteStateBetStop && onShow_ ? shown_ : stakes_; }
    bool isAction(std::string_view word, bool showWinEndCheck) const;
    bool canMove(std::string_view word) const;
    /// The player's units on all places, as the server knows them.
    std::int64_t lying() const;
    /// Whatever can leave; `offered` when the server has nothing more to say on what left before.
    void sendChips(bool offered);
    void touched();
    void sendDone() override;
    void tellButtons() override;
    void send(const ZQDataPtr& turn, const char* action, const std::string& stakes);
    void readNumbers(const ZQDataPtr& node);
    void noteLastStakes();
    /// Adds stakes written as "18:5,152:20" and tells of each.
    void stakesAdd(std::int32_t seat, const std::string& stakes, bool mine);
    void turnMade(const ZQDataPtr& data, bool mine);
    void balance() { eventSend("ZQ_EVENT_BALANCE_GAME", std::int64_t{-1}); }
    void onWheelSpin(ZQEvent& e) { m_isWheelSpin = true; }
    void onWheelStop(ZQEvent& e) { m_isWheelSpin = false; }
    void onShowWinEnd(ZQEvent& e);

    Stakes stakes_, shown_;
    bool onShow_ = false, spun_ = false;
    bool wantsWheel_ = false;
};

}  // namespace ZQ::Game::Roulette

using ZQ::Game::Roulette::ZQMRoulette;
