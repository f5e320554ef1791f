/*
 * Finds the combinations that go off in one cascade level, with the bombs and lines they set off,
 * then empties their cells and adds up their points; it also searches the board for a possible
 * move. The first half works through m_removedComb: formCombinationsForCascade() fills it,
 * sortCombinations() reorders it, and removeCombinations() and scoreCascadeCalc() read it. Finding
 * must come before removal, because it changes features on the board and removal decides by those
 * features which pieces stay. The second half tries swaps on m_board itself and takes them back,
 * so a new search has to undo each swap too.
 */
#include <algorithm>

#include "match3/Match3Model.h"

namespace ZQ::Match3 {

using Comb = ZQMMatch3Combination;

// Combinations that go off.

ZQMMatch3Combination& Match3Model::add(Comb::TYPE type, bool isSwap) {
    m_removedComb.push_back(std::make_shared<Comb>(m_rules, ++m_countRemovedComb, type, isSwap));
    // The reference points to the object that the shared pointer owns, not into the vector.
    // Callers may therefore keep it while nested calls add more combinations and the vector
    // reallocates.
    return *m_removedComb.back();
}

template <class Test>
bool Match3Model::removedComb(Test test) const {
    return std::any_of(m_removedComb.begin(), m_removedComb.end(), [&](const auto& comb) { return test(*comb); });
}

// Walks both ways from the cell along (dx, dy) until the colour changes. In a row 1 2 2 2 3, the
// cell x = 2 gets before = 1 and after = 1, so size() is 3. The walk checks no bounds itself and
// relies on get() to return another colour beyond the edge.
Match3Model::Run Match3Model::countEqualsBalls(std::int32_t x, std::int32_t y, std::int32_t dx, std::int32_t dy) const {
    const std::int32_t color = m_board.get(x, y).m_color;
    Run run;
    const auto same = [&](std::int32_t distance) {
        return m_board.get(x + distance * dx, y + distance * dy).m_color == color;
    };
    // A walk that starts on NOT_CELL would go on for as long as get() returns NOT_CELL. Such a
    // cell counts as a run of one.
    if (color == ZQMMatch3Cell::NOT_CELL) return run;
    while (same(run.after + 1)) ++run.after;
    while (same(-run.before - 1)) ++run.before;
    return run;
}

bool Match3Model::isCombinationForCell(std::int32_t x, std::int32_t y, std::int32_t size) const {
    const std::int32_t feature = m_board.get(x, y).m_feature;
    // A lightning or a chest doesn't go off by a run. If such a run counted here, the cascade would find it again and
    // again.
    if (feature == Lightning || feature == Chest) return false;
    return countEqualsBalls(x, y, 1, 0).size() >= size || countEqualsBalls(x, y, 0, 1).size() >= size;
}

void Match3Model::formCombinationsForCascade(std::int32_t level, const Swap& swap) {
    if (m_isCellDel) {
        add(Comb::ONE_CELL).coordAdd(m_board.coord(swap.fx, swap.fy));
        return;
    }
    // From the second level on, pieces have fallen anywhere, so the whole board is scanned. On the
    // first level a new match has to contain one of the two swapped cells.
    if (level > 1) {
        for (std::int32_t x = 0; x < m_width; ++x)
            for (std::int32_t y = 0; y < m_height; ++y) formCombinationsForCell(x, y, false);
        return;
    }
    // A lightning takes the whole swap: if it goes off, the two cells aren't checked for runs as
    // well.
    if (formCombinationsForLightning(swap)) return;
    const bool first = formCombinationsForCell(swap.fx, swap.fy, true);
    // Both calls are made before the results are tested. Joined by && in one condition, a failed
    // first side would hide a match on the second.
    const bool second = formCombinationsForCell(swap.sx, swap.sy, true);
    if (!first || !second) return;
    // Bombs and lines that the two matches have set off are in the list too, but add() gave them
    // isSwap = false, so they don't become part of the combo.
    for (const auto& comb : m_removedComb)
        if (comb->m_isSwap) comb->m_isCombo = true;
}

/// Whether another cell of the run also lies on a crossing run. Then both go off as one combination, which is found
/// from that cell.
bool Match3Model::isCrossed(std::int32_t x, std::int32_t y, const Run& run, std::int32_t dx, std::int32_t dy) const {
    // The crossing direction is (dx, dy) with its parts exchanged. The cell itself, i = 0, is left
    // out because the caller already knows that it has a run in one direction only.
    for (std::int32_t i = -run.before; i <= run.after; ++i)
        if (i && countEqualsBalls(x + i * dx, y + i * dy, dy, dx).size() >= TRIPLET_BALLS_SIZE) return true;
    return false;
}

// Records the run or the crossing runs through the cell, sets off the special pieces in them, and
// may leave a new special piece. Returns false if nothing new goes off from this cell.
bool Match3Model::formCombinationsForCell(std::int32_t x, std::int32_t y, bool isSwap) {
    const ZQMMatch3Cell cell = m_board.get(x, y);
    const std::int32_t coord = m_board.coord(x, y);
    // During a scan each cell of a run would report the same run again. The search for the
    // coordinate in the list keeps it to one combination.
    if (!cell.m_color || cell.isNotCell() || cell.m_feature == Lightning || cell.m_feature == Chest ||
        removedComb([&](const Comb& comb) { return comb.isType1() && comb.contains(coord); }))
        return false;

    const Run across = countEqualsBalls(x, y, 1, 0), down = countEqualsBalls(x, y, 0, 1);
    const bool isAcross = across.size() >= TRIPLET_BALLS_SIZE, isDown = down.size() >= TRIPLET_BALLS_SIZE;
    if (!isAcross && !isDown) return false;
    // Exactly one of the two flags is true here, so they also serve as the direction: (1, 0) for a
    // row, (0, 1) for a column.
    if (isAcross != isDown && isCrossed(x, y, isAcross ? across : down, isAcross, isDown)) return false;

    const std::int32_t size = isAcross ? across.size() : down.size();
    // Crossing runs are TL whatever their lengths. A straight run of more than five pieces is a
    // QUINTET as well.
    const auto type = isAcross && isDown           ? Comb::TL
                      : size == TRIPLET_BALLS_SIZE ? Comb::TRIPLET
                      : size == QUARTET_BALLS_SIZE ? Comb::QUARTET
                                                   : Comb::QUINTET;
    auto& comb = add(type, isSwap);
    const auto visit = [&](std::int32_t vx, std::int32_t vy) {
        comb.coordAdd(m_board.coord(vx, vy));
        if (m_board.get(vx, vy).m_feature == Bomb) addNextExplosion(vx, vy);
        formLines(vx, vy);
    };
    if (isAcross) {
        for (std::int32_t i = 1; i <= across.before; ++i) visit(x - i, y);
        for (std::int32_t i = 0; i <= across.after; ++i) visit(x + i, y);
    }
    if (isDown) {
        for (std::int32_t i = 1; i <= down.before; ++i) visit(x, y - i);
        for (std::int32_t i = 0; i <= down.after; ++i) visit(x, y + i);
    }

    // A long run leaves a special piece where the player swapped, else at its end. Crossing runs leave a bomb where
    // they cross.
    const std::int32_t endX = isSwap || !isAcross ? x : x + across.after, endY = isSwap || !isDown ? y : y + down.after;
    // The new piece is placed after all visits; earlier, visit() would set it off at once. Its
    // feature is also what makes removeCombinations() spare the cell when it handles this run. A
    // blast that covers the cell still removes it.
    if (type == Comb::TL) m_board.setFeature(x, y, Bomb);
    if (type == Comb::QUARTET) m_board.setFeature(endX, endY, isAcross ? VertLine : HorLine);
    if (type == Comb::QUINTET) m_board.setCell(endX, endY, {m_rules.lightningColor, Lightning});
    return true;
}

// Handles a swap of one lightning with another piece by collecting the pieces of that piece's
// colour. With no lightning, or with two, it returns false and changes nothing.
bool Match3Model::formCombinationsForLightning(const Swap& swap) {
    auto [lx, ly, ox, oy] = swap;
    const bool first = m_board.get(lx, ly).m_feature == Lightning, second = m_board.get(ox, oy).m_feature == Lightning;
    if (first == second) return false;
    if (second) {
        std::swap(lx, ox);
        std::swap(ly, oy);
    }
    const std::int32_t color = m_board.get(ox, oy).m_color;
    // The lightning takes the other piece's colour, so from here on it would match the search
    // below. The feature test there leaves it out, along with other lightnings of that colour.
    m_board.setCell(lx, ly, {color, Lightning});
    auto& comb = add(Comb::LIGHTNING);
    comb.coordAdd(m_board.coord(lx, ly));
    comb.coordAdd(m_board.coord(ox, oy));
    for (std::int32_t x = 0; x < m_width; ++x)
        for (std::int32_t y = 0; y < m_height; ++y) {
            const ZQMMatch3Cell cell = m_board.get(x, y);
            if (cell.m_color == color && cell.m_feature != Lightning) comb.coordAdd(m_board.coord(x, y));
        }
    return true;
}

// Adds the blast of a bomb, up to 3 by 3 cells and cut at the edges, and follows it to further
// bombs. In a corner it covers 4 cells.
void Match3Model::addNextExplosion(std::int32_t x, std::int32_t y) {
    const std::int32_t coord = m_board.coord(x, y);
    // A blast is recognised by its first coordinate, the bomb's own cell. That coordinate must be
    // added before the neighbours are visited: of two bombs side by side, the second then finds
    // the first in the list and the recursion ends.
    if (removedComb([&](const Comb& comb) { return comb.m_type == Comb::BOMB && comb.m_coords.front() == coord; }))
        return;
    auto& bomb = add(Comb::BOMB);
    bomb.coordAdd(coord);
    for (std::int32_t ny = y - 1; ny <= y + 1; ++ny)
        for (std::int32_t nx = x - 1; nx <= x + 1; ++nx) {
            if (!m_board.has(nx, ny) || (nx == x && ny == y)) continue;
            bomb.coordAdd(m_board.coord(nx, ny));
            if (m_board.get(nx, ny).m_feature == Bomb) addNextExplosion(nx, ny);
        }
}

void Match3Model::formLines(std::int32_t x, std::int32_t y) {
    const std::int32_t feature = m_board.get(x, y).m_feature;
    if (feature != HorLine && feature != VertLine) return;
    const auto fire = [this](bool row, std::int32_t at) {
        // A row or column goes off once, however many line pieces point at it.
        if (removedComb([&](const Comb& comb) { return (row ? comb.m_row : comb.m_column) == at; })) return false;
        auto& line = add(row ? Comb::HOR_LINE : Comb::VERT_LINE);
        row ? line.rowSet(at, m_board) : line.columnSet(at, m_board);
        return true;
    };
    // Clearing the feature keeps this piece from firing again, and turns it into a plain piece
    // that removeCombinations() takes away with its run.
    m_board.setFeature(x, y, None);
    const bool row = feature == HorLine;
    if (!fire(row, row ? y : x)) return;
    // Other line pieces in this row or column fire too, each across it.
    for (std::int32_t i = 0; i < (row ? m_width : m_height); ++i) {
        const std::int32_t ox = row ? i : x, oy = row ? y : i;
        if (!m_board.get(ox, oy).isFeatureLine()) continue;
        m_board.setFeature(ox, oy, None);
        // The direction of the other piece doesn't matter. If a HorLine at (2, 3) fires row 3, any
        // line piece at (5, 3) fires column 5. Line pieces in column 5 aren't followed from here.
        fire(!row, i);
    }
}

void Match3Model::sortCombinations() {
    if (m_removedComb.empty()) return;
    // Must be read before the sort, while the front still holds the lowest number.
    const std::int32_t firstId = m_removedComb.front()->m_id;
    const auto rank = [this](const ZQMMatch3CombinationPtr& comb) {
        if (comb->isType1() || comb->m_type == Comb::LIGHTNING) return 0;
        return m_rules.linesFirst && comb->m_type == Comb::BOMB ? 2 : 1;
    };
    // The sort has to be stable, so that combinations of equal rank stay in the order in which
    // they were found.
    std::stable_sort(m_removedComb.begin(), m_removedComb.end(),
                     [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
    for (std::size_t i = 0; i < m_removedComb.size(); ++i)
        m_removedComb[i]->m_id = firstId + static_cast<std::int32_t>(i);
}

void Match3Model::removeCombinations() {
    for (const auto& comb : m_removedComb)
        for (const std::int32_t coord : comb->m_coords) {
            // A coordinate counts cells row by row: on a board 7 wide, 16 is x = 2, y = 2.
            const std::int32_t x = coord % m_width, y = coord / m_width;
            const std::int32_t feature = m_board.get(x, y).m_feature;
            // The first hit takes the freezing and leaves the piece. If a later combination covers
            // the same cell, it finds a plain piece there and removes it.
            if (feature == Freezing)
                m_board.setFeature(x, y, None);
            else if (feature != Chest && (!feature || comb->m_type == Comb::ONE_CELL || comb->m_type == Comb::BOMB ||
                                          comb->m_type == Comb::LIGHTNING))
                m_board.setCell(x, y, {});
        }
}

void Match3Model::scoreCascadeCalc(bool isShow) {
    std::int32_t points = 0;
    for (const auto& comb : m_removedComb) points += comb->score();
    scored(points, isShow);
}

// Finding a move.

template <class Try>
std::optional<Swap> Match3Model::firstSwap(Try tries) const {
    for (std::int32_t x = 0; x < m_width; ++x)
        for (std::int32_t y = 0; y < m_height; ++y)
            if (const auto found = tries(x, y)) return found;
    return {};
}

/// The swap with the right or the lower neighbour, if one of them matches `size` pieces.
std::optional<Swap> Match3Model::moveFor(std::int32_t x, std::int32_t y, std::int32_t size) {
    for (const Swap& swap : {Swap{x, y, x + 1, y}, Swap{x, y, x, y + 1}}) {
        if (!isSwapBalls(swap, size)) continue;
        // A successful isSwapBalls() leaves the swap on the board, and the same swap takes it
        // back. With the cell booster nothing was swapped, so swapping here would spoil the board.
        if (!m_isCellDel) m_board.swap(swap.fx, swap.fy, swap.sx, swap.sy);
        return swap;
    }
    return {};
}

/// The swap of the first lightning with the neighbour whose colour is the most frequent on the board.
std::optional<Swap> Match3Model::lightningMove() const {
    return firstSwap([this](std::int32_t x, std::int32_t y) -> std::optional<Swap> {
        if (m_board.get(x, y).m_feature != Lightning) return {};
        std::optional<Swap> best;
        std::ptrdiff_t most = 0;
        for (const auto& [sx, sy] : {std::pair(x, y + 1), {x + 1, y}, {x, y - 1}, {x - 1, y}}) {
            const std::int32_t color = m_board.get(sx, sy).m_color;
            const auto count = std::count_if(m_board.m_cells.begin(), m_board.m_cells.end(),
                                             [&](const ZQMMatch3Cell& cell) { return cell.m_color == color; });
            // On a tie the earlier neighbour wins, in the order below, right, above, left. If no
            // neighbour qualifies, the search goes on with the next lightning.
            if (count <= most || m_board.get(sx, sy).m_feature == Lightning) continue;
            most = count;
            best = Swap{x, y, sx, sy};
        }
        return best;
    });
}

// Looks within two cells of (x, y) for a bomb, or else a line piece, that lies in a run itself. It
// has to be called while the tried swap is still on the board.
bool Match3Model::nearComb(std::int32_t x, std::int32_t y, bool bombs) const {
    for (std::int32_t ny = y - 2; ny <= y + 2; ++ny)
        for (std::int32_t nx = x - 2; nx <= x + 2; ++nx) {
            const ZQMMatch3Cell cell = m_board.get(nx, ny);
            if ((nx != x || ny != y) && (bombs ? cell.m_feature == Bomb : cell.isFeatureLine()) &&
                isCombinationForCell(nx, ny, TRIPLET_BALLS_SIZE))
                return true;
        }
    return false;
}

// The advanced search goes from strong to weak: five in a row, four, three with a bomb or line
// nearby, a lightning, then any three. In a game of one move a lightning comes first.
std::optional<Swap> Match3Model::possibleMoves(bool advanced) {
    std::optional<Swap> found;
    if (advanced) {
        if (m_steps == 1) found = lightningMove();
        for (std::int32_t y = m_height - 1; y >= 0 && !found; --y)
            for (std::int32_t x = 0; x < m_width && !found; ++x) found = moveFor(x, y, QUINTET_BALLS_SIZE);
        if (!found)
            found = firstSwap([&](std::int32_t x, std::int32_t y) { return moveFor(x, y, QUARTET_BALLS_SIZE); });
        if (!found)
            found = firstSwap([&](std::int32_t x, std::int32_t y) -> std::optional<Swap> {
                for (const bool bombs : {true, false})
                    for (const bool below : {true, false}) {
                        const Swap swap{x, y, x + !below, y + below};
                        if (!isSwapBalls(swap, TRIPLET_BALLS_SIZE)) continue;
                        // Must be computed before the swap is taken back, since the run it looks
                        // for may exist only with the swap in place.
                        const bool near = nearComb(x, y, bombs);
                        if (!m_isCellDel) m_board.swap(swap.fx, swap.fy, swap.sx, swap.sy);
                        if (near) return swap;
                    }
                return {};
            });
        if (!found) found = lightningMove();
    }
    if (!found) found = firstSwap([&](std::int32_t x, std::int32_t y) { return moveFor(x, y, TRIPLET_BALLS_SIZE); });
    return found;
}

// Describes the match that (x, y) would have on the swapped board, without changing features or
// m_removedComb. For a straight run the cell itself is left out, because its piece comes from
// elsewhere; the caller adds that source.
ZQMMatch3CombinationPtr Match3Model::possibleForCell(std::int32_t x, std::int32_t y) const {
    const ZQMMatch3Cell cell = m_board.get(x, y);
    if (!cell.m_color || cell.isNotCell()) return nullptr;
    const Run across = countEqualsBalls(x, y, 1, 0), down = countEqualsBalls(x, y, 0, 1);
    const bool isAcross = across.size() >= TRIPLET_BALLS_SIZE, isDown = down.size() >= TRIPLET_BALLS_SIZE;
    if (!isAcross && !isDown) return nullptr;
    if (isAcross != isDown && isCrossed(x, y, isAcross ? across : down, isAcross, isDown)) return nullptr;
    const std::int32_t size = isAcross ? across.size() : down.size();
    const auto comb = std::make_shared<Comb>(m_rules, 1,
                                             isAcross && isDown           ? Comb::TL
                                             : size == TRIPLET_BALLS_SIZE ? Comb::TRIPLET
                                             : size == QUARTET_BALLS_SIZE ? Comb::QUARTET
                                                                          : Comb::QUINTET);
    for (std::int32_t i = 1; isAcross && i <= across.before; ++i) comb->coordAdd(m_board.coord(x - i, y));
    for (std::int32_t i = 1; isAcross && i <= across.after; ++i) comb->coordAdd(m_board.coord(x + i, y));
    for (std::int32_t i = 1; isDown && i <= down.before; ++i) comb->coordAdd(m_board.coord(x, y - i));
    if (isAcross && isDown) comb->coordAdd(m_board.coord(x, y));
    for (std::int32_t i = 1; isDown && i <= down.after; ++i) comb->coordAdd(m_board.coord(x, y + i));
    return comb;
}

// In a row 2 2 1 2, swapping x = 2 and x = 3 completes a run at x = 0 to 2. `first` then holds the
// cells 1 and 0, and 3 as the source of the missing piece.
bool Match3Model::possibleCombinations(ZQMMatch3CombinationPtr& first, ZQMMatch3CombinationPtr& second) {
    return firstSwap([&](std::int32_t x, std::int32_t y) -> std::optional<Swap> {
               for (const Swap& swap : {Swap{x, y, x + 1, y}, Swap{x, y, x, y + 1}}) {
                   if (!m_board.has(swap.sx, swap.sy)) continue;
                   m_board.swap(x, y, swap.sx, swap.sy);
                   first = possibleForCell(x, y);
                   second = possibleForCell(swap.sx, swap.sy);
                   // The swap is taken back before the results are tested, so the board is
                   // restored on success too.
                   m_board.swap(x, y, swap.sx, swap.sy);
                   // The piece that completes the match still lies in the other cell.
                   if (first) first->coordAdd(m_board.coord(swap.sx, swap.sy));
                   if (second) second->coordAdd(m_board.coord(x, y));
                   if (first || second) return swap;
               }
               return {};
           })
        .has_value();
}

}  // namespace ZQ::Match3
