#pragma once
#include "game/table/ZQMGameContext.h"
#include "game/table/ZQMGamePlace.h"
#include "games/common/ChipGame.h"
#include "games/roulette/ZQMRouletteDescription.h"

namespace ZQ::Game::Roulette {
class ZQMRoulette;
}

/// The data of a roulette table when the player enters it.
class ZQMRouletteContext : public ZQMCasinoGameContext {
public:
    void doLoad(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data) override;
    ZQDataPtr m_dataRoulette;
};

/// A seat: what its player has bet and won, in units.
class ZQMRoulettePlace : public ZQMGamePlace {
public:
    using ZQMGamePlace::ZQMGamePlace;
    /// Reads the server's element of this seat.
    void updatePlaceModelByXmlData(const ZQDataPtr& data);
    void onPlayerLeave(const ZQMGameUserPtr&) override { m_bet = m_win = m_lastBet = m_lastWin = 0; }

    engine::WeakRef<ZQ::Game::Roulette::ZQMRoulette> m_roulette;
    std::int32_t m_bet = 0, m_win = 0, m_lastBet = 0, m_lastWin = 0;
};

namespace ZQ::Game::Roulette {

/// The model of a roulette table. It follows the server from the bets to the number and back. Stakes are units of the
/// table's bet, counted for each place of the felt and each seat.
///
/// The views take some seconds to show a spin and its wins, and others may bet again by then. So the stakes of a round
/// move to `shown_` when betting stops. The views read from there until they are done.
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

    // Messages of the server.
    void onChangeState(const ZQDataPtr& data);
    void onTurnOfferForActions(const ZQDataPtr& data);
    void onTurnMakeMy(const ZQDataPtr& data);
    void onTurnMakeOther(const ZQDataPtr& data);
    /// Called when the player's move was refused.
    void onTurnRefused(const ZQDataPtr& turn);
    /// Called when the player's move could not be sent yet.
    void onTurnHeld(const ZQDataPtr& turn) { m_chips.held(turn); }

    void stakesClear();
    std::vector<std::int32_t> stakes(std::int32_t posId) const;
    std::int32_t stakesMy(std::int32_t posId) const;

    // The player's actions. The table shows them at once; they are sent as soon as the server offers a move.
    void chipsAdd(std::int32_t posId, std::int32_t units);
    void chipsDel(std::int32_t posId);
    void chipsDelAll();
    void chipsRepeat();
    /// Whether the player has ended the betting, and the server hasn't asked them again.
    bool isSpun() const { return spun_; }
    void spin() {
        wantsWheel_ = true;
        done();
    }
    /// Whether to show the wheel: the player has no seat, or last pressed "Spin".
    bool wantsWheel() const { return wantsWheel_ || !seatMy(); }
    /// The player's chips on a place, with the moves that the server hasn't confirmed yet.
    std::int64_t chipsMy(std::int32_t posId) const { return m_chips.on(posId, stakesMy(posId)); }
    /// The player's chips on all places, with the moves that the server hasn't confirmed yet.
    std::int64_t chips() const override { return lying() + m_chips.cost(); }
    bool hasBet() const override { return chips() > 0; }
    std::string waitsFor() const override;
    bool isBusy() const override { return m_chips.isBusy(); }
    bool canPay(std::int64_t units) const { return m_chips.cost() + units <= purse(); }
    /// Whether bets are open. An offer opens them in any state of the round.
    bool isOpen() const;
    /// Whether the player can put chips down, also before a round's first offer.
    bool canAdd() const { return canMove("add"); }
    bool canDel(std::int32_t posId) const { return chipsMy(posId) > 0 && (m_chips.isBusy() || canMove("del")); }

    std::int32_t stakesOther(std::int32_t posId) const;
    /// Whether the last round is still being shown.
    bool isOnShow() const { return onShow_; }

    std::int32_t coinUnits(std::int32_t id) const override;
    std::int32_t priceCurrent() const { return coinUnits(coinId()); }
    std::int64_t money(std::int64_t units) const override;
    bool isPayoutShown() const override { return !onShow_; }

    // Whether the server offers an action. With `showWinEndCheck` they return false while a spin and its win are being
    // shown.
    bool isActionAdd(bool showWinEndCheck) const { return isAction("add", showWinEndCheck); }
    bool isActionDel(bool showWinEndCheck) const { return isAction("del", showWinEndCheck); }
    bool isActionDelAll(bool showWinEndCheck) const { return isAction("del_all", showWinEndCheck); }
    bool isActionSpin(bool showWinEndCheck) const { return isAction("spin", showWinEndCheck); }

    Seat seat(std::int32_t id) const { return std::dynamic_pointer_cast<ZQMRoulettePlace>(placeById(id)); }
    /// The player's own seat. Null for a player who only watches.
    Seat seatMy() const;
    std::int32_t lastBet() const { return seatMy() ? seatMy()->m_lastBet : 0; }
    std::int32_t lastWin() const { return seatMy() ? seatMy()->m_lastWin : 0; }
    static ZQRouletteState stateFromString(const std::string& text);

    ZQRouletteState m_state = ZQRouletteStateNone, m_prevState = ZQRouletteStateNone;
    std::int32_t m_numberLastOnRoulette = 0;
    /// The numbers of the last spins, the newest first, 37 for zero.
    std::vector<std::int32_t> m_history;
    std::int32_t m_timerSpin = 0;
    ZQMRouletteDescription m_desc;
    std::string m_actions;
    bool m_isWheelSpin = false;
    /// Whether no other scene covers the table.
    bool m_isInView = false;
    bool m_isStakesMadeOrShowWin = false;
    /// The bets that "repeat" places again, as places and units: "18:5,152:20".
    std::string m_lastStakes;
    std::int64_t m_lastStakesInCoins = 0;
    ChipMoves m_chips;

private:
    using Stakes = std::map<std::int32_t, std::vector<std::int32_t>>;

    Stakes emptyStakes() const;
    /// The stakes that a message belongs to. Once the ball runs, these are bets on its number.
    Stakes& stakesNow() { return m_state == ZQRouletteStateBetStop && onShow_ ? shown_ : stakes_; }
    bool isAction(std::string_view word, bool showWinEndCheck) const;
    bool canMove(std::string_view word) const;
    /// The player's units on all places, as the server knows them.
    std::int64_t lying() const;
    /// Sends the moves that can be sent. `offered` means that the server's offer is newer than its answers.
    void sendChips(bool offered);
    void touched();
    void sendDone() override;
    void tellButtons() override;
    void send(const ZQDataPtr& turn, const char* action, const std::string& stakes);
    void readNumbers(const ZQDataPtr& node);
    void noteLastStakes();
    /// Adds stakes written as "18:5,152:20" and raises an event for each.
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
