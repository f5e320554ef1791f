/*
 * Keeps the player's unconfirmed chip moves in one list, where a move without a turn still waits
 * and one with a turn has been sent. New moves join at the end, leave sends what next picks, and
 * confirmed, refused or held settles a lot by the turn its moves share. Balances and stakes are
 * worked out from the same list.
 */
#include "games/common/ChipMoves.h"

#include <algorithm>

#include "core/ZQData.h"

static bool waits(const ChipMoves::Move& move) {
    return !move.turn;
}

void ChipMoves::takeOff(std::int32_t place, std::int64_t units) {
    // Goes back from the newest move and stops at the first one already sent. With 3 units
    // waiting, taking off 4 cancels those 3 and adds a take of 1.
    for (auto move = moves_.rbegin(); move != moves_.rend() && waits(*move); ++move) {
        if (move->kind != put || move->place != place) continue;
        const std::int64_t back = std::min(units, move->units);
        move->units -= back;
        units -= back;
    }
    std::erase_if(moves_, [](const Move& move) { return waits(move) && move.kind == put && move.units == 0; });
    if (units > 0) moves_.push_back({take, place, -units});
}

void ChipMoves::takeAllOff(std::int64_t units) {
    std::erase_if(moves_, waits);
    // Moves under way count as if accepted: 10 units on the table and 5 being sent make a clear of
    // -15.
    units += cost();
    if (units > 0) moves_.push_back({clear, 0, -units});
}

std::int64_t ChipMoves::on(std::int32_t place, std::int64_t units) const {
    for (const Move& move : moves_) {
        if (move.kind == clear)
            units = 0;
        else if (move.place == place)
            units = std::max<std::int64_t>(0, units + move.units);
    }
    return units;
}

std::int64_t ChipMoves::cost() const {
    std::int64_t units = 0;
    for (const Move& move : moves_) units += move.units;
    return units;
}

bool ChipMoves::isBusy(std::int32_t place) const {
    return std::any_of(moves_.begin(), moves_.end(), [place](const Move& move) { return move.place == place; });
}

std::int64_t ChipMoves::underWay() const {
    std::int64_t units = 0;
    for (const Move& move : moves_) units += waits(move) ? 0 : move.units;
    return units;
}

ChipMoves::Moves ChipMoves::next(std::int64_t funds) const {
    const auto first = std::find_if(moves_.begin(), moves_.end(), waits);
    if (first == moves_.end() || used_ >> first->kind & 1) return {};
    if (std::any_of(moves_.begin(), first, [first](const Move& move) { return move.kind == first->kind; })) return {};
    // Behind a join or put under way only a clear may go; behind a take, chips follow at once.
    if (first != moves_.begin() && std::prev(first)->kind <= put && first->kind != clear) return {};
    auto end = first + 1;
    if (first->kind == put)
        for (funds -= underWay() + first->units; end != moves_.end() && end->kind == put && end->units <= funds; ++end)
            funds -= end->units;
    return {first, end};
}

void ChipMoves::leave(std::int64_t funds, bool final, const std::function<bool(Kind)>& isOffered,
                      const std::function<void(const Moves&, const ZQDataPtr&)>& send) {
    for (Moves lot = next(funds); !lot.empty(); lot = next(funds)) {
        const Kind kind = lot.front().kind;
        const auto first = std::find_if(moves_.begin(), moves_.end(), waits), end = first + std::ssize(lot);
        if (isOffered(kind)) {
            const auto turn = zqData(kind == join ? "place" : "turn");
            // Marked before sending, so that an answer finds the lot and the loop doesn't pick it
            // again.
            for (auto move = first; move != end; ++move) move->turn = turn;
            used_ |= 1u << kind;
            send(lot, turn);
        } else if (final && first == moves_.begin()) {
            moves_.erase(first, end);
        } else {
            return;
        }
    }
}

void ChipMoves::held(const ZQDataPtr& turn) {
    // The kind stays marked as used, so the move waits until offered is called.
    for (Move& move : moves_)
        if (move.turn == turn) move.turn = nullptr;
}

void ChipMoves::confirmed(Kind kind) {
    const auto found = std::find_if(moves_.begin(), moves_.end(),
                                    [kind](const Move& move) { return !waits(move) && move.kind == kind; });
    if (found == moves_.end()) return;
    std::erase_if(moves_, [turn = found->turn](const Move& move) { return move.turn == turn; });
}

bool ChipMoves::refused(const ZQDataPtr& turn, std::int64_t funds) {
    const auto found =
        std::find_if(moves_.begin(), moves_.end(), [&](const Move& move) { return turn && move.turn == turn; });
    if (found == moves_.end()) return false;
    const Kind kind = found->kind;
    // Without the place, the chips meant for it can't be laid either.
    if (kind == join) moves_.clear();
    used_ &= ~(1u << kind);
    Moves rest;
    for (const Move& move : moves_) {
        // After a refused put, later puts must fit what is left: with funds of 5, a put of 3 stays
        // and a following 4 is dropped.
        if (move.turn == turn || (kind == put && move.kind == put && move.units > funds)) continue;
        funds -= move.units;
        rest.push_back(move);
    }
    moves_ = std::move(rest);
    return true;
}
