#pragma once
#include "game/table/ZQMGame.h"
#include "games/common/ChipMoves.h"

/// The model of a table where chips are bet. Stakes are counts of units, and a coin is worth several.
class ChipGame : public ZQMGame {
public:
    /// Units in hundredths of a chip.
    virtual std::int64_t money(std::int64_t units) const = 0;
    /// What a coin is worth; 0 for a number that no coin has.
    virtual std::int32_t coinUnits(std::int32_t id) const = 0;
    /// What the next touch puts down; 0: it takes chips off.
    virtual void coinIdSet(std::int32_t id);

    /// What a round has paid and cost, in units, from the end of its wins on until the player's balance has told it.
    struct Payout {
        std::int64_t win = 0, bet = 0;
    };
    Payout m_payout;
    /// Nothing that the server may have paid by now is still to be shown to the player.
    virtual bool isPayoutShown() const = 0;

    // Done betting: "Deal", "Spin".
    /// Waits until the server has confirmed every chip and offers the next move, and is forgotten if other chips lie
    /// there by then.
    void done();
    void forgetDone() { doneAt_.reset(); }
    bool isDone() const { return doneAt_.has_value(); }
    /// What the player has bet and can still be done with, in units.
    virtual std::int64_t chips() const = 0;
    /// Anything that the server has not confirmed yet.
    virtual bool isBusy() const = 0;
    /// Nothing is, and what the server offers is true now.
    bool isSettled() const { return !isBusy() && !offerDue_; }

    /// What the player's money pays, in units.
    std::int64_t purse() const;

    /// What he has chosen. Until then the middle one, or the lower one that he chose last at a table for the same
    /// price; and none that is more than a twentieth of what he has, as long as there is a lower one.
    std::int32_t coinId() const;
    std::int32_t m_coinIdCurrent = 0;  // 0: none yet
    /// A touch takes chips off.
    bool m_isDelPosition = false;

protected:
    /// After every answer and every offer.
    void doneSettled();
    virtual void sendDone() = 0;
    /// The buttons show what is offered, or that it isn't settled.
    virtual void tellButtons() = 0;

    /// The server has taken a move, and says next what is possible now.
    bool offerDue_ = false;

private:
    static constexpr std::int32_t middleCoin = 3;
    /// Tables of one kind have the same coins.
    std::string kind() const;

    /// How many chips lay there when the player was done, while that waits.
    std::optional<std::int64_t> doneAt_;
};
