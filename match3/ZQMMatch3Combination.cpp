/*
 * Collects the cells of one combination, works out its points and ties it to the boards of its
 * cascade level. Setting a row or column drops the cells gathered before. The points depend on
 * type, id, combo flag and, for a lightning, on the number of cells, so these must be final before
 * score() is called.
 */
#include "match3/ZQMMatch3Combination.h"

#include <algorithm>

namespace ZQ::Match3 {

bool ZQMMatch3Combination::contains(std::int32_t coord) const {
    return std::find(m_coords.begin(), m_coords.end(), coord) != m_coords.end();
}

void ZQMMatch3Combination::rowSet(std::int32_t y, const ZQMMatch3Board& board) {
    m_row = y;
    m_coords.clear();
    for (std::int32_t x = 0; x < board.width(); ++x) m_coords.push_back(board.coord(x, y));
}

void ZQMMatch3Combination::columnSet(std::int32_t x, const ZQMMatch3Board& board) {
    m_column = x;
    m_coords.clear();
    for (std::int32_t y = 0; y < board.height(); ++y) m_coords.push_back(board.coord(x, y));
}

std::int32_t ZQMMatch3Combination::score() const {
    const std::int32_t points = m_rules.SCORES[static_cast<std::size_t>(m_type)] * (m_isCombo ? 2 : 1) * multi();
    // A lightning earns its points for each cell but one: 6 cells give five times the points, a
    // single cell gives 0.
    return m_type == LIGHTNING ? points * (static_cast<std::int32_t>(m_coords.size()) - 1) : points;
}

ZQMMatch3CascadeResult::ZQMMatch3CascadeResult(std::int32_t level, std::vector<ZQMMatch3CombinationPtr> combinations,
                                               BoardPtr boardStart, BoardPtr boardEmptiness, BoardPtr boardFill,
                                               std::vector<std::int32_t> insteadSteps)
    : m_level(level),
      m_combs(std::move(combinations)),
      m_boardStart(std::move(boardStart)),
      m_boardEmptiness(std::move(boardEmptiness)),
      m_boardFill(std::move(boardFill)),
      m_insteadSteps(std::move(insteadSteps)) {
    // The members are read here because the parameters have already been moved from.
    for (const auto& combination : m_combs) {
        combination->m_boardStart = m_boardStart;
        combination->m_boardEmptiness = m_boardEmptiness;
    }
}

}  // namespace ZQ::Match3
