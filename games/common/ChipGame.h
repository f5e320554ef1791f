#pragma once
#include "game/table/ZQMGame.h"
#include "games/common/ChipMoves.h"

/// The model of a table where chips are bet. Bets are counted in units, and a coin is worth several.
class ChipGame : public ZQMGame {
public:
    /// The value of units, in hundredths of a chip.
    virtual std::int64_t money(std::int64_t units) const = 0;
    /// The value of a coin in units; 0 for a number that no coin has.
    virtual std::int32_t coinUnits(std::int32_t id) const = 0;
    /// Chooses the coin that the next touch puts down. With 0 it takes chips off.
    virtual void coinIdSet(std::int32_t id);

    /// The payout and the cost of the last round, in units. Set when its wins are shown, and cleared when the player's
    /// balance is shown with them.
    struct Payout {
        std::int64_t win = 0, bet = 0;
    };
    Payout m_payout;
    /// Whether the player has been shown everything that the server may have paid by now.
    virtual bool isPayoutShown() const = 0;

    // The player is done betting: "Deal", "Spin".
    /// Ends the betting as soon as the server has confirmed every chip and offers the next move. Forgotten if the
    /// player's chips have changed by then.
    void done();
    void forgetDone() { doneAt_.reset(); }
    bool isDone() const { return doneAt_.has_value(); }
    /// The player's chips on the table that haven't been dealt or spun for yet, in units.
    virtual std::int64_t chips() const = 0;
    /// Whether there are moves that the server hasn't confirmed yet.
    virtual bool isBusy() const = 0;
    /// Whether all moves are confirmed and the server's last offer is still valid.
    bool isSettled() const { return !isBusy() && !offerDue_; }

    /// The player's balance in units.
    std::int64_t purse() const;

    /// The coin that the player has chosen. Before that it is the middle coin, or a lower one that they chose last at a
    /// table for the same price; and none that is worth more than a twentieth of their balance, as long as there is a
    /// lower one.
    std::int32_t coinId() const;
    std::int32_t m_coinIdCurrent = 0;  // 0: none yet
    /// Whether a touch takes chips off.
    bool m_isDelPosition = false;

protected:
    /// To be called after every answer and every offer.
    void doneSettled();
    virtual void sendDone() = 0;
    /// Makes the buttons show what is offered, or that the server hasn't confirmed everything.
    virtual void tellButtons() = 0;

    /// Whether the server has accepted a move but hasn't yet said what is possible next.
    bool offerDue_ = false;

private:
    static constexpr std::int32_t middleCoin = 3;
    /// The name under which the chosen coin is stored. Tables with the same coins share it.
    std::string kind() const;

    /// The player's chips when they were done betting, while that waits for the server.
    std::optional<std::int64_t> doneAt_;
};
