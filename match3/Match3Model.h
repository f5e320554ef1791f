#pragma once
#include "core/ZQObject.h"
#include "match3/ZQMMatch3Combination.h"

namespace ZQ::Match3 {

/// What the board waits for. Players' touches count only while it is Wait.
class MState {
public:
    enum State { Nogame, Wait, Swap, Chest, InsteadSteps };

    void set(State state) {
        m_state = state;
        if (state == Swap) m_isPossibleTurn = false;
    }
    bool is(State state) const { return m_state == state; }
    bool isWait() const { return is(Wait); }
    /// Somebody has found a move on this board; a swap forgets it.
    bool isPossibleTurn() const { return m_isPossibleTurn; }
    void possibleTurnSet() { m_isPossibleTurn = m_isPossibleTurn || isWait(); }

    State m_state = Nogame;
    bool m_isPossibleTurn = false;
};

/// A move: the cell that the player touched first, and the second.
struct Swap {
    std::int32_t fx = 0, fy = 0, sx = 0, sy = 0;
};

/// The rules of one board: it finds what goes off, lets pieces fall, fills the holes from its list of colours, counts
/// the points, and says every step of a move by an event, all at once. Views show it in their own time.
///
/// The game by itself and the round in slot machines derive from it: they differ in how a move begins and who decides
/// about the colours that fall in.
class Match3Model : public ZQObject {
public:
    using Combinations = std::vector<ZQMMatch3CombinationPtr>;
    static constexpr std::int32_t TRIPLET_BALLS_SIZE = 3, QUARTET_BALLS_SIZE = 4, QUINTET_BALLS_SIZE = 5;
    enum Booster { CellDel = 1, Line, BombBooster, LightningBooster, SwapFar, Steps };

    explicit Match3Model(const Match3Rules& rules) : m_rules(rules) {}

    const Match3Rules& rules() const { return m_rules; }
    const ZQEM& events() const { return m_rules.events; }
    MState& state() { return m_state; }

    /// The player's move; false when it is refused.
    virtual bool playerSwap(const Swap& swap) = 0;
    /// Deletes a cell; false without a booster for it.
    virtual bool cellDel(std::int32_t x, std::int32_t y) = 0;
    /// The points from which on the player has won something; 0 for none.
    virtual double pointsToWin() const { return 0; }

    ZQMMatch3Cell get(std::int32_t x, std::int32_t y) const { return m_board.get(x, y); }
    void setCell(std::int32_t x, std::int32_t y, ZQMMatch3Cell cell) { m_board.setCell(x, y, cell); }
    double win() const { return m_price * static_cast<double>(m_score); }
    bool isChestDown() const { return m_isChestScore; }
    static bool isNeighbours(const Swap& swap);

    // Finding a move. Every search leaves the board as it was.
    std::optional<Swap> possibleMoves(bool advanced = false);
    /// What a swap of neighbours would match, as the cells that belong together.
    bool possibleCombinations(ZQMMatch3CombinationPtr& first, ZQMMatch3CombinationPtr& second);

    /// The moves that are left become bombs, and all bombs and lines go off.
    void calcInsteadSteps();

    virtual std::int32_t boosterCount(std::int32_t id) const { return 0; }
    virtual void boosterUse(std::int32_t id) {}
    void setBoosterCellDel(bool on);
    void setBoosterSwapFar(bool on);
    void stepPlus(std::int32_t count);
    /// Writes the board to the log, with the cells of a swap marked.
    void printTestBoard(const std::string& title, const Swap& swap = {}) const;

    std::int32_t m_width = 7, m_height = 7;
    std::int32_t m_colors = 4;
    /// What a point is worth.
    double m_price = 1;
    /// Moves left, and of the whole game.
    std::int32_t m_step = 1, m_steps = 1;
    std::int64_t m_score = 0;
    /// The move's whole multiplier.
    std::int32_t m_multi = 1;
    bool m_isChestScore = false;
    std::int64_t m_chestScoreResult = 0;
    /// Moves left over that become bombs, and whether they have.
    std::int32_t m_insteadSteps = 0;
    bool m_isInsteadSteps = false;
    bool m_isSwapFar = false, m_isCellDel = false;
    ZQMMatch3Board m_board;
    /// Where in the list of colours the next piece comes from.
    std::int32_t m_currentIndex = 0;
    std::vector<std::int32_t> m_cachedArray;

protected:
    static constexpr std::size_t localColors = 150;

    void sizeSet(std::int32_t width, std::int32_t height);
    /// Without a list the board makes one.
    void fillCachedColor(std::vector<std::int32_t> cachedColors);
    /// Without a board one is dealt, where nothing matches and a move is possible.
    void initBoard(const std::optional<ZQMMatch3Board>& board);
    ZQMMatch3Cell getData();

    /// The legality test; a legal swap stays on the board.
    bool isSwapBalls(const Swap& swap, std::int32_t size);
    /// The same for a player, who may swap any neighbours when no move is left.
    bool isAllowed(const Swap& swap);
    void resetMove();
    /// The first level of a move whose swap is on the board. Pieces fall, none is filled in.
    void firstLevel(const Swap& swap, bool isShow);
    /// Fills the board and goes on until nothing matches.
    void swapContinue(bool isShow);
    /// A level's points have been counted.
    virtual void scored(std::int32_t points, bool isShow) = 0;

    const Match3Rules& m_rules;
    MState m_state;
    BoardPtr m_boardStartSwap, m_boardEmptinessFirst;

private:
    struct Run {
        std::int32_t before = 0, after = 0;
        std::int32_t size() const { return before + 1 + after; }
    };
    Run countEqualsBalls(std::int32_t x, std::int32_t y, std::int32_t dx, std::int32_t dy) const;
    bool isCombinationForCell(std::int32_t x, std::int32_t y, std::int32_t size) const;
    bool isCrossed(std::int32_t x, std::int32_t y, const Run& run, std::int32_t dx, std::int32_t dy) const;
    bool isNextCascade() const;

    void formCombinationsForCascade(std::int32_t level, const Swap& swap);
    bool formCombinationsForCell(std::int32_t x, std::int32_t y, bool isSwap);
    bool formCombinationsForLightning(const Swap& swap);
    void addNextExplosion(std::int32_t x, std::int32_t y);
    void formLines(std::int32_t x, std::int32_t y);
    void sortCombinations();
    void removeCombinations();
    void scoreCascadeCalc(bool isShow);
    void level(std::int32_t level, const Swap& swap, bool isShow);
    void shiftEmptiness();
    void randomFillEmptiness();
    ZQMMatch3Combination& add(ZQMMatch3Combination::TYPE type, bool isSwap = false);
    template <class Test>
    bool removedComb(Test test) const;

    template <class Try>
    std::optional<Swap> firstSwap(Try tries) const;
    std::optional<Swap> moveFor(std::int32_t x, std::int32_t y, std::int32_t size);
    std::optional<Swap> lightningMove() const;
    bool nearComb(std::int32_t x, std::int32_t y, bool bombs) const;
    ZQMMatch3CombinationPtr possibleForCell(std::int32_t x, std::int32_t y) const;
    BoardPtr snapshot(bool isShow) const { return isShow ? std::make_shared<ZQMMatch3Board>(m_board) : nullptr; }

    Combinations m_removedComb;
    std::int32_t m_countRemovedComb = 0;
    std::int32_t m_cascadeLevel = 0;
};

}  // namespace ZQ::Match3
