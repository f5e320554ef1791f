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

    /// Nothing that the server may have paid by now is still to be shown to the player.
    virtual bool isPayoutShown() const = 0;

    /// What the player's money pays, in units.
    std::int64_t purse() const;

    /// The middle one to begin with.
    std::int32_t m_coinIdCurrent = 3;
    /// A touch takes chips off.
    bool m_isDelPosition = false;
};
