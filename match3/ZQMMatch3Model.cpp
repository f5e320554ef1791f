/*
 * Plays moves on the model's board and keeps the points and moves left. A player's swap is first
 * tried unseen from three places in the list of colours, and the rank for this move picks the one
 * to play for real. Both the trials and the real move go through swapBalls(), so the board, the
 * index and the move's flags are put back before every run.
 */
#include "match3/ZQMMatch3Model.h"

#include <fmt/format.h>
#include <algorithm>

#include "core/ZQCommon.h"

namespace ZQ::Game::Match3 {

void ZQMMatch3Model::initBaseParam(std::int32_t width, std::int32_t height, std::int32_t colors, std::int32_t steps) {
    sizeSet(width, height);
    m_colors = colors;
    m_steps = steps;
}

void ZQMMatch3Model::initParam(double price, std::int32_t step, std::int32_t score,
                               const std::optional<ZQMMatch3Board>& board, std::vector<std::int32_t> cachedColors,
                               std::vector<std::int32_t> variants) {
    m_price = price;
    m_step = step;
    m_score = score;
    m_isChestScore = m_isInsteadSteps = false;
    m_chestScoreResult = m_insteadSteps = 0;
    m_variants = std::move(variants);
    m_currentIndex = 0;
    fillCachedColor(std::move(cachedColors));
    initBoard(board);
    eventSend(eModelFillBoard);
}

void ZQMMatch3Model::scored(std::int32_t points, bool isShow) {
    m_scoreStep += points;
    // A trial counts into `m_scoreStep` alone, which lets starts be compared without touching the
    // player's score.
    if (isShow) m_score += points;
}

bool ZQMMatch3Model::swapBalls(const Swap& swap, bool isShow, bool isCheckSwap) {
    resetMove();
    m_scoreStep = 0;
    // A caller that passes false must have stored `m_boardStart` and checked the swap itself.
    if (isCheckSwap) {
        m_boardStart = m_board;
        if (!isAllowed(swap)) return false;
    }
    m_indexStep = m_currentIndex;
    m_swap = swap;
    firstLevel(swap, isShow);
    swapContinue(isShow);
    // A trial ends here, without using up a move or reporting the end of a turn.
    if (!isShow) return true;
    --m_step;
    eventSend(events().eModelTurnEnd, m_multi);
    return true;
}

bool ZQMMatch3Model::swapBallsWithDifficulty(const Swap& swap) {
    m_boardStart = m_board;
    if (!isAllowed(swap)) return false;
    const ZQMMatch3Board swapped = m_board;
    // The digits of the coordinates are joined: a swap from (3, 4) to (3, 5) gives 3435.
    const std::int32_t number = ZQCommon::stringToInt(std::to_string(swap.fx) + std::to_string(swap.fy) +
                                                      std::to_string(swap.sx) + std::to_string(swap.sy));

    // The points that each start would bring, and the start. Sorted by points, then by start.
    std::array<std::pair<std::int32_t, std::int32_t>, 3> variants;
    const bool isSwapFar = m_isSwapFar, isCellDel = m_isCellDel;
    // The second argument is the move's number from 1: with 28 of 30 moves left it is 3.
    auto starts = m_calcIndex.calcIndex(number, m_steps - m_step + 1);
    std::sort(starts.begin(), starts.end());
    const auto begin = [&](std::int32_t start) {
        m_currentIndex = start;
        m_board = swapped;
        m_isSwapFar = isSwapFar;
        m_isCellDel = isCellDel;
    };
    for (std::size_t i = 0; i < 3; ++i) {
        begin(starts[i]);
        swapBalls(swap, false, false);
        variants[i] = {m_scoreStep, starts[i]};
    }
    std::sort(variants.begin(), variants.end());

    // Counts from 0. If there are more moves left than `m_steps`, the difference is negative and
    // is held at 0.
    const auto move = static_cast<std::size_t>(std::max(0, m_steps - m_step));
    const std::int32_t rank = move < m_variants.size() ? m_variants[move] : 0;
    // A rank outside 0 to 2 falls back to 0, the start with the fewest points.
    const std::int32_t start = variants[rank >= 0 && rank <= 2 ? static_cast<std::size_t>(rank) : 0].second;
    std::string text = fmt::format("i={} variants={} index_color={}", rank, fmt::join(m_variants, ","), start);
    for (const auto& [points, index] : variants) text += fmt::format("\n{}::{}", index, points);
    logMsg(text);
    begin(start);
    return swapBalls(swap, true, false);
}

bool ZQMMatch3Model::autoplay() {
    const auto swap = possibleMoves(true);
    return swap && swapBalls(*swap, true, true);
}

bool ZQMMatch3Model::cellDel(std::int32_t x, std::int32_t y) {
    setBoosterCellDel(true);
    return m_isCellDel && swapBalls({x, y, x, y}, true, true);
}

void ZQMMatch3Model::chestCheck() {
    for (std::int32_t x = 0; x < m_width; ++x) {
        if (get(x, m_height - 1).m_feature != Chest) continue;
        m_isChestScore = true;
        // Multiplies before the whole-number division: a base of 50 and a roll of 3 give 150 / 4 =
        // 37.
        m_chestScoreResult = m_chestScore * ZQCommon::getRnd(1, 6) / 4;
        m_score += m_chestScoreResult;
    }
}

}  // namespace ZQ::Game::Match3
