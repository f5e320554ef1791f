#pragma once
#include <memory>

#include "engine/Tracked.h"
#include "match3/Match3Rules.h"
#include "match3/ZQMMatch3Board.h"

namespace ZQ::Match3 {

using BoardPtr = std::shared_ptr<const ZQMMatch3Board>;

/// The cells that go off together during a move.
class ZQMMatch3Combination : public engine::Tracked {
public:
    enum TYPE : std::int32_t { ONE_CELL, TRIPLET, QUARTET, QUINTET, TL, HOR_LINE, VERT_LINE, BOMB, LIGHTNING };

    ZQMMatch3Combination(const Match3Rules& rules, std::int32_t id, TYPE type, bool isSwap = false)
        : m_rules(rules), m_type(type), m_id(id), m_isSwap(isSwap) {}

    void coordAdd(std::int32_t coord) {
        if (!contains(coord)) m_coords.push_back(coord);
    }
    bool contains(std::int32_t coord) const;
    /// Replaces the cells by all those of a row, or of a column.
    void rowSet(std::int32_t y, const ZQMMatch3Board& board);
    void columnSet(std::int32_t x, const ZQMMatch3Board& board);

    /// Whether it is a single cell, a run, or two runs that cross.
    bool isType1() const { return m_type <= TL; }
    bool isTypeLine() const { return m_type == HOR_LINE || m_type == VERT_LINE; }

    std::int32_t score() const;
    std::int32_t multi() const { return m_rules.MULTI(m_id); }
    float multiAsFloat() const { return m_rules.multiAsFloat(m_id); }

    const Match3Rules& m_rules;
    TYPE m_type;
    /// Its number within the whole move, from 1. It decides the multiplier.
    std::int32_t m_id;
    /// Whether it was found at one of the two swapped cells.
    bool m_isSwap;
    /// Whether the swap matched on both sides. The points then count twice.
    bool m_isCombo = false;
    std::vector<std::int32_t> m_coords;
    std::int32_t m_row = -1, m_column = -1;
    /// The board before this level of the cascade, and after the pieces that went off were removed.
    BoardPtr m_boardStart, m_boardEmptiness;
};

using ZQMMatch3CombinationPtr = std::shared_ptr<ZQMMatch3Combination>;

/// One level of a move: what went off, and the board before it, without those pieces, and filled again.
class ZQMMatch3CascadeResult : public engine::Tracked {
public:
    ZQMMatch3CascadeResult(std::int32_t level, std::vector<ZQMMatch3CombinationPtr> combinations, BoardPtr boardStart,
                           BoardPtr boardEmptiness, BoardPtr boardFill = nullptr,
                           std::vector<std::int32_t> insteadSteps = {});

    std::int32_t m_level;
    std::vector<ZQMMatch3CombinationPtr> m_combs;
    /// `m_boardFill` is null in the event eModelSwap, which comes before the board is filled.
    BoardPtr m_boardStart, m_boardEmptiness, m_boardFill;
    /// The coordinates of the pieces that become bombs, one for each left-over move.
    std::vector<std::int32_t> m_insteadSteps;
};

}  // namespace ZQ::Match3
