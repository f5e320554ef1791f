#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "core/Names.h"

/// The player's moves with chips that the server hasn't confirmed yet, in the order of touch. The table shows them at
/// once, and they are sent as the server offers moves.
///
/// Chips that were put down one after another are sent together. Later moves wait until the server has accepted or
/// refused those; only taking everything back doesn't wait. Chips that are taken off are sent alone, and those put down
/// after them follow at once. No offer is used for two moves of one kind, and no move is sent before the last one of
/// its kind is answered.
class ChipMoves {
public:
    /// `join` asks for a free place, where that is needed before chips can lie there.
    enum Kind { join, put, take, clear };
    struct Move {
        Kind kind = put;
        std::int32_t place = 0;
        std::int64_t units = 0;  // below 0 for chips that are taken off
        ZQDataPtr turn{};        // the element it was sent with; null while it waits
    };
    using Moves = std::vector<Move>;

    void ask(std::int32_t place) { moves_.push_back({join, place}); }
    void add(std::int32_t place, std::int64_t units) { moves_.push_back({put, place, units}); }
    /// Takes chips off a place. Those that haven't been sent yet are just dropped.
    void takeOff(std::int32_t place, std::int64_t units);
    /// Takes everything off. `units` is what lies there according to the server.
    void takeAllOff(std::int64_t units);
    void forget() {
        moves_.clear();
        used_ = 0;
    }

    /// Returns how much lies on a place if the server knows of `units` there.
    std::int64_t on(std::int32_t place, std::int64_t units) const;
    /// The cost of all moves, in units.
    std::int64_t cost() const;
    /// The cost of the moves that have been sent.
    std::int64_t underWay() const;
    bool isBusy() const { return !moves_.empty(); }
    bool isBusy(std::int32_t place) const;

    /// Sends the moves that the server offers, as far as `funds` pay for them. The first chip is always sent, since the
    /// server decides about it. Moves that aren't offered go on waiting, or are dropped once the offer is `final`:
    /// newer than all answers. If a move is still under way, the offer doesn't take it into account yet, and nothing is
    /// dropped.
    void leave(std::int64_t funds, bool final, const std::function<bool(Kind)>& isOffered,
               const std::function<void(const Moves&, const ZQDataPtr& turn)>& send);
    /// The move could not be sent and waits for the next offer.
    void held(const ZQDataPtr& turn);
    void offered() { used_ = 0; }
    void confirmed(Kind kind);
    /// Drops a refused move, and chips that can't be paid. Returns false if the turn isn't one of these moves.
    bool refused(const ZQDataPtr& turn, std::int64_t funds);

private:
    Moves next(std::int64_t funds) const;

    Moves moves_;
    unsigned used_ = 0;  // the kinds sent since the last offer, a bit for each
};
