#pragma once
#include "match3/Match3Model.h"
#include "match3/Steering.h"

namespace ZQ::Game::Match3 {

using namespace ZQ::Match3;

/// The board of the stand-alone game. The script sends it with a list of colours and a rank for each move. A move could
/// refill the board from three places in that list. The rank chooses the one that brings the player the fewest, the
/// middle or the most points.
class ZQMMatch3Model final : public Match3Model {
public:
    ZQMMatch3Model() : Match3Model(Match3Rules::game()) {}

    void initBaseParam(std::int32_t width, std::int32_t height, std::int32_t colors, std::int32_t steps);
    /// Starts a game, or continues one with `step` moves left.
    void initParam(double price, std::int32_t step, std::int32_t score, const std::optional<ZQMMatch3Board>& board,
                   std::vector<std::int32_t> cachedColors, std::vector<std::int32_t> variants);

    bool swapBalls(const Swap& swap, bool isShow, bool isCheckSwap);
    bool swapBallsWithDifficulty(const Swap& swap);
    /// Makes the best move that possibleMoves() finds. False if there is none.
    bool autoplay();

    bool playerSwap(const Swap& swap) override { return swapBallsWithDifficulty(swap); }
    bool cellDel(std::int32_t x, std::int32_t y) override;
    double pointsToWin() const override { return m_price * m_pointWin; }
    /// Opens the chests in the bottom row. Their points are random.
    void chestCheck();

    /// A board has been dealt.
    static constexpr const char* eModelFillBoard = "/event/m3/model/fill/board";

    std::int32_t m_pointWin = 100;
    /// The base of a chest's points, which chestCheck() varies at random.
    std::int32_t m_chestScore = 0;
    /// The last move: its cells, its points (`m_scoreStep`), the index in the list of colours where its refill began
    /// (`m_indexStep`), and the board before it.
    Swap m_swap;
    std::int32_t m_scoreStep = 0;
    std::int32_t m_indexStep = 0;
    ZQMMatch3Board m_boardStart;
    /// The rank for each move of the game.
    std::vector<std::int32_t> m_variants;

private:
    void scored(std::int32_t points, bool isShow) override;

    ZQMCalcIndex m_calcIndex;
};

}  // namespace ZQ::Game::Match3
