/*
 * Holds the rules of a match-3 board: filling it, judging swaps, and playing cascades until
 * nothing matches. For a move, isAllowed() leaves the accepted swap on the board, firstLevel()
 * removes the first matches and lets cells fall, and swapContinue() fills the gaps and repeats.
 * New cells come from a cyclic list of colours, so the order in which cells are visited decides
 * the outcome. The steps hand their matches on in m_removedComb, and events with snapshots tell
 * the view what happened.
 */
#include "match3/Match3Model.h"

#include <algorithm>

#include "core/ZQCommon.h"

namespace ZQ::Match3 {

namespace {

/// Limits how long a cascade goes on and how often initBoard() tries. Lists with three colours or more never need so
/// many levels, but one with fewer colours may match without end.
constexpr std::int32_t mostLevels = 200;
constexpr std::int32_t usualSize = 7, largestSize = 20;

}  // namespace

void Match3Model::sizeSet(std::int32_t width, std::int32_t height) {
    // A size out of range isn't clamped but replaced: 0 and 21 both become 7, while 20 stays.
    m_width = width < 1 || width > largestSize ? usualSize : width;
    m_height = height < 1 || height > largestSize ? usualSize : height;
}

void Match3Model::fillCachedColor(std::vector<std::int32_t> cachedColors) {
    m_cachedArray = std::move(cachedColors);
    if (!m_cachedArray.empty()) return;
    // Without a given list the colours are drawn here, from 1 to m_colors - 1 but at least up to
    // 3. Six colours give 1 to 5.
    for (std::size_t i = 0; i < localColors; ++i)
        m_cachedArray.push_back(ZQCommon::getRnd(1, std::max(3, m_colors - 1)));
}

// Takes a given board as it is, or fills one that has no match yet but at least one possible move.
// A given board has to fit m_width and m_height, which the other loops go by. If all tries fail,
// the last board stays.
void Match3Model::initBoard(const std::optional<ZQMMatch3Board>& board) {
    m_removedComb.clear();
    m_countRemovedComb = 0;
    m_board = board ? *board : ZQMMatch3Board(m_width, m_height);
    // The tries are limited: with too few colours, no board is without a match.
    for (std::int32_t tries = 0; !board && tries < mostLevels; ++tries) {
        m_board.clear();
        for (std::int32_t y = 0; y < m_height; ++y)
            for (std::int32_t x = 0; x < m_width; ++x)
                for (std::int32_t draw = 0; draw < mostLevels; ++draw) {
                    // Redraws the cell until it forms no match with those placed so far. The check
                    // may collect combinations, so the list is cleared each time.
                    m_board.setCell(x, y, getData());
                    m_removedComb.clear();
                    if (!formCombinationsForCell(x, y, false)) break;
                }
        m_removedComb.clear();
        if (possibleMoves()) break;
    }
}

ZQMMatch3Cell Match3Model::getData() {
    if (m_cachedArray.empty()) return {};
    const auto size = static_cast<std::int32_t>(m_cachedArray.size());
    // Brings any index into the list, negative ones too: with 5 colours, -1 becomes 4 and the next
    // index is 0.
    const std::int32_t index = (m_currentIndex % size + size) % size;
    m_currentIndex = (index + 1) % size;
    return ZQMMatch3Cell::fromValue(m_cachedArray[static_cast<std::size_t>(index)]);
}

bool Match3Model::isNeighbours(const Swap& swap) {
    // Exactly one step along one axis. A diagonal gives 2 and the same cell 0, so both fail.
    return std::abs(swap.fx - swap.sx) + std::abs(swap.fy - swap.sy) == 1;
}

// Tries a swap and leaves it on the board if it is accepted; a refused one is taken back. So this
// is no mere question, and the caller mustn't swap again.
bool Match3Model::isSwapBalls(const Swap& swap, std::int32_t size) {
    const auto [fx, fy, sx, sy] = swap;
    if (!m_board.has(fx, fy) || !m_board.has(sx, sy) || !m_board.occupied(fx, fy) || !m_board.occupied(sx, sy))
        return false;
    // Deleting a cell moves nothing, so the board stays as it is.
    if (m_isCellDel) return true;
    if (!m_isSwapFar && !isNeighbours(swap)) return false;
    m_board.swap(fx, fy, sx, sy);
    const bool first = m_board.get(fx, fy).m_feature == Lightning, second = m_board.get(sx, sy).m_feature == Lightning;
    // One Lightning makes the swap valid without a match. Two of them do not, and the swap is
    // undone below.
    if (first != second) return true;
    if (!first && (isCombinationForCell(fx, fy, size) || isCombinationForCell(sx, sy, size))) return true;
    m_board.swap(fx, fy, sx, sy);
    return false;
}

bool Match3Model::isAllowed(const Swap& swap) {
    if (isSwapBalls(swap, TRIPLET_BALLS_SIZE)) return true;
    // A second chance for a board without possible moves: there, neighbours may be swapped even if
    // nothing matches. isSwapBalls() has restored the board by now, so the swap below starts from
    // the old state.
    if (!isNeighbours(swap) || !m_board.occupied(swap.fx, swap.fy) || !m_board.occupied(swap.sx, swap.sy) ||
        !m_board.has(swap.fx, swap.fy) || !m_board.has(swap.sx, swap.sy) || possibleMoves())
        return false;
    m_board.swap(swap.fx, swap.fy, swap.sx, swap.sy);
    return true;
}

void Match3Model::resetMove() {
    m_cascadeLevel = 0;
    m_countRemovedComb = 0;
    m_isInsteadSteps = false;
    m_chestScoreResult = 0;
    m_multi = 1;
}

// Expects the swap to be on the board already. The gaps rise to the top but stay unfilled until
// swapContinue(), which also needs the two snapshots and m_removedComb from here.
void Match3Model::firstLevel(const Swap& swap, bool isShow) {
    m_boardStartSwap = snapshot(isShow);
    level(1, swap, isShow);
    m_boardEmptinessFirst = snapshot(isShow);
    shiftEmptiness();
    if (isShow)
        eventSend(events().eModelSwap,
                  std::make_shared<ZQMMatch3CascadeResult>(1, m_removedComb, m_boardStartSwap, m_boardEmptinessFirst));
}

void Match3Model::swapContinue(bool isShow) {
    // The server's answer may come without a move made here. It then plays on the board as it is.
    if (isShow && !m_boardStartSwap) m_boardStartSwap = m_boardEmptinessFirst = snapshot(true);
    // Counting starts again, as the first pass takes over the matches that firstLevel() removed
    // and just fills the gaps. From the second pass on, level() does the work.
    m_cascadeLevel = 0;
    do {
        ++m_cascadeLevel;
        BoardPtr start = m_boardStartSwap, emptied = m_boardEmptinessFirst;
        if (m_cascadeLevel > 1) {
            start = snapshot(isShow);
            level(m_cascadeLevel, {}, isShow);
            emptied = snapshot(isShow);
            shiftEmptiness();
        }
        randomFillEmptiness();
        if (isShow)
            eventSend(m_cascadeLevel == 1 ? events().eModelCascadeResultFirst : events().eModelCascadeResult,
                      std::make_shared<ZQMMatch3CascadeResult>(m_cascadeLevel, m_removedComb, start, emptied,
                                                               snapshot(true)));
        // The deletion counts for the first level alone; later ones go by matches.
        m_isCellDel = false;
    } while (m_cascadeLevel < mostLevels && isNextCascade());
    m_isSwapFar = false;
    m_multi = m_rules.MULTI(m_countRemovedComb);
    // Cleared so that a later call without firstLevel() notices it and takes a fresh snapshot.
    m_boardStartSwap = m_boardEmptinessFirst = nullptr;
}

void Match3Model::level(std::int32_t level, const Swap& swap, bool isShow) {
    // Matches of the level before must go first, or they would be removed and scored again.
    m_removedComb.clear();
    formCombinationsForCascade(level, swap);
    sortCombinations();
    removeCombinations();
    scoreCascadeCalc(isShow);
}

bool Match3Model::isNextCascade() const {
    for (std::int32_t x = 0; x < m_width; ++x)
        for (std::int32_t y = 0; y < m_height; ++y)
            if (isCombinationForCell(x, y, TRIPLET_BALLS_SIZE)) return true;
    return false;
}

void Match3Model::randomFillEmptiness() {
    // Column by column from the top. Another order would hand the colours of the list to other
    // cells.
    for (std::int32_t x = 0; x < m_width; ++x)
        for (std::int32_t y = 0; y < m_height; ++y)
            if (!m_board.occupied(x, y)) m_board.setCell(x, y, getData());
}

void Match3Model::shiftEmptiness() {
    for (std::int32_t x = 0; x < m_width; ++x) {
        // `to` is the lowest place not yet settled in the column. Going upwards keeps the order of
        // the cells: from the top, A, gap, B, gap becomes gap, gap, A, B. A cell already in place
        // is swapped with itself.
        std::int32_t to = m_height - 1;
        for (std::int32_t y = to; y >= 0; --y)
            if (m_board.occupied(x, y)) m_board.swap(x, y, x, to--);
    }
}

// Turns unused steps into bombs and scores them along with the line and bomb cells already there.
// The board keeps its cells, so the event carries the same snapshot three times. It is sent even
// if no steps were left.
void Match3Model::calcInsteadSteps() {
    m_removedComb.clear();
    m_countRemovedComb = 0;
    std::vector<std::int32_t> bombs;
    if (m_insteadSteps > 0) {
        m_isInsteadSteps = true;
        std::vector<std::int32_t> plain;
        // The last row and the last column are left out, and so are cells that already have a
        // feature.
        for (std::int32_t y = 0; y + 1 < m_height; ++y)
            for (std::int32_t x = 0; x + 1 < m_width; ++x)
                if (!m_board.get(x, y).m_feature) plain.push_back(m_board.coord(x, y));
        for (std::int32_t i = 0; i < m_insteadSteps && !plain.empty(); ++i) {
            const auto drawn = plain.begin() + ZQCommon::getRnd(0, static_cast<std::int32_t>(plain.size()) - 1);
            // Splits the coordinate into column and row: with a width of 7, 17 is column 3 in row
            // 2.
            m_board.setFeature(*drawn % m_width, *drawn / m_width, Bomb);
            bombs.push_back(*drawn);
            // A cell can't be drawn twice. If the plain cells run out, there are fewer bombs than
            // steps.
            plain.erase(drawn);
        }
        // Two passes put all lines before the bombs in m_removedComb.
        for (const bool isBombs : {false, true})
            for (std::int32_t y = 0; y < m_height; ++y)
                for (std::int32_t x = 0; x < m_width; ++x) {
                    const ZQMMatch3Cell cell = m_board.get(x, y);
                    if (!isBombs && cell.m_feature == VertLine)
                        add(ZQMMatch3Combination::VERT_LINE).columnSet(x, m_board);
                    if (!isBombs && cell.m_feature == HorLine) add(ZQMMatch3Combination::HOR_LINE).rowSet(y, m_board);
                    if (!isBombs || cell.m_feature != Bomb) continue;
                    auto& bomb = add(ZQMMatch3Combination::BOMB);
                    bomb.coordAdd(m_board.coord(x, y));
                    for (std::int32_t ny = y - 1; ny <= y + 1; ++ny)
                        for (std::int32_t nx = x - 1; nx <= x + 1; ++nx)
                            if (m_board.has(nx, ny)) bomb.coordAdd(m_board.coord(nx, ny));
                }
        scoreCascadeCalc(true);
        m_step = 0;
    }
    const BoardPtr board = snapshot(true);
    eventSend(events().eModelInsteadStepsResult,
              std::make_shared<ZQMMatch3CascadeResult>(m_cascadeLevel, m_removedComb, board, board, board, bombs));
}

void Match3Model::setBoosterCellDel(bool on) {
    // Works only while the player has such a booster. Switching one on switches the other off, as
    // a move can use just one; a failed attempt leaves the other alone.
    m_isCellDel = on && boosterCount(CellDel) > 0;
    if (m_isCellDel) m_isSwapFar = false;
}

void Match3Model::setBoosterSwapFar(bool on) {
    m_isSwapFar = on && boosterCount(SwapFar) > 0;
    if (m_isSwapFar) m_isCellDel = false;
}

void Match3Model::stepPlus(std::int32_t count) {
    // Both counters grow by the same amount, so the difference between them stays.
    m_step += count;
    m_steps += count;
    eventSend(ZQEM::eStepPlus, count);
}

void Match3Model::printTestBoard(const std::string& title, const Swap& swap) const {
    const auto [fx, fy, sx, sy] = swap;
    // A swap without any coordinate above 0 counts as none, and no cell is marked.
    const bool isMarked = std::max({fx, fy, sx, sy}) > 0;
    std::string text = title.empty() ? "board:" : title;
    for (std::int32_t y = 0; y < m_height; ++y) {
        text += "\n";
        for (std::int32_t x = 0; x < m_width; ++x) {
            text += get(x, y).toString();
            if (isMarked && x == fx && y == fy) text += "f";
            if (isMarked && x == sx && y == sy) text += "s";
            text += "\t";
        }
    }
    logMsg(text);
}

}  // namespace ZQ::Match3
