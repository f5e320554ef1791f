#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "core/Names.h"

/// What a player has done with his chips and the server has not confirmed yet, in the order of touch. It shows at once,
/// and leaves as the server offers moves.
///
/// Chips that were touched one after another leave together; others follow once the server has taken or refused those,
/// and only who takes everything back need not wait for that. What is taken off leaves alone, just before the chips
/// that were put down after it. No offer is used for two moves of one kind, and none leaves before the last one of its
/// kind is answered.
class ChipMoves {
public:
    /// A free place may have to be asked for before chips can lie there.
    enum Kind { join, put, take, clear };
    struct Move {
        Kind kind = put;
        std::int32_t place = 0;
        std::int64_t units = 0;  // below 0 come off
        ZQDataPtr turn{};        // with which it has left
    };
    using Moves = std::vector<Move>;

    void ask(std::int32_t place) { moves_.push_back({join, place}); }
    void add(std::int32_t place, std::int64_t units) { moves_.push_back({put, place, units}); }
    /// Those that still wait need not leave first.
    void takeOff(std::int32_t place, std::int64_t units);
    /// Everything, where the server knows of so much.
    void takeAllOff(std::int64_t units);
    void forget() {
        moves_.clear();
        used_ = 0;
    }

    /// What lies on a place where the server knows of so much.
    std::int64_t on(std::int32_t place, std::int64_t units) const;
    /// All of it will cost so much, and what has left of it.
    std::int64_t cost() const;
    std::int64_t underWay() const;
    bool isBusy() const { return !moves_.empty(); }
    bool isBusy(std::int32_t place) const;

    /// Lets leave what the server offers, if so much can be paid; but the first chip always goes, for the server has
    /// the last word on it. What is not offered waits on, or is dropped once the offer is `final`: newer than all
    /// answers. An offer that came while something was under way knows nothing of that yet, and drops nothing.
    void leave(std::int64_t funds, bool final, const std::function<bool(Kind)>& isOffered,
               const std::function<void(const Moves&, const ZQDataPtr& turn)>& send);
    /// It could not leave: it waits for the next offer.
    void held(const ZQDataPtr& turn);
    void offered() { used_ = 0; }
    void confirmed(Kind kind);
    /// What can't be paid goes with it. False for a turn that is not from here.
    bool refused(const ZQDataPtr& turn, std::int64_t funds);

private:
    Moves next(std::int64_t funds) const;

    Moves moves_;
    unsigned used_ = 0;  // the kinds that have left since the last offer, a bit for each
};
