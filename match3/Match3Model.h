#pragma once
#include "core/ZQObject.h"
#include "match3/ZQMMatch3Combination.h"

namespace ZQ::Match3 {

/// The event that the board waits for. The player's touches count only in the state Wait.
class MState {
public:
    enum State { Nogame, Wait, Swap, Chest, InsteadSteps };

    void set(State state) {
        m_state = state;
        if (state == Swap) m_isPossibleTurn = false;
    }
    bool is(State state) const { return m_state == state; }
    bool isWait() const { return is(Wait); }
    /// Whether possibleTurnSet() has marked this board as one with a possible move. A swap clears it.
    bool isPossibleTurn() const { return m_isPossibleTurn; }
    void possibleTurnSet() { m_isPossibleTurn = m_isPossibleTurn || isWait(); }

    State m_state = Nogame;
    bool m_isPossibleTurn = false;
};

/// A move swaps two cells: (fx, fy), which the player touched first, and (sx, sy).
struct Swap {
    std::int32_t fx = 0, fy = 0, sx = 0, sy = 0;
};

/// The rules of one board. It finds the combinations that go off, lets pieces fall, fills the holes from its list of
/// colours and counts the points. It computes a whole move at once and reports each step by an event; the views show
/// the steps in their own time.
///
/// The stand-alone game and the round in slot machines derive from it. They differ in how a move begins, and in who
/// decides which colours fall in.
class Match3Model : public ZQObject {
public:
    using Combinations = std::vector<ZQMMatch3CombinationPtr>;
    static constexpr std::int32_t TRIPLET_BALLS_SIZE = 3, QUARTET_BALLS_SIZE = 4, QUINTET_BALLS_SIZE = 5;
    enum Booster { CellDel = 1, Line, BombBooster, LightningBooster, SwapFar, Steps };

    explicit Match3Model(const Match3Rules& rules) : m_rules(rules) {}

    const Match3Rules& rules() const { return m_rules; }
    const ZQEM& events() const { return m_rules.events; }
    MState& state() { return m_state; }

    /// Makes the player's move. False if it isn't allowed.
    virtual bool playerSwap(const Swap& swap) = 0;
    /// Deletes a cell. False if the player has no booster for it.
    virtual bool cellDel(std::int32_t x, std::int32_t y) = 0;
    /// The value of win() that the player has to reach to win anything; 0 if there is no such goal.
    virtual double pointsToWin() const { return 0; }

    ZQMMatch3Cell get(std::int32_t x, std::int32_t y) const { return m_board.get(x, y); }
    void setCell(std::int32_t x, std::int32_t y, ZQMMatch3Cell cell) { m_board.setCell(x, y, cell); }
    double win() const { return m_price * static_cast<double>(m_score); }
    bool isChestDown() const { return m_isChestScore; }
    static bool isNeighbours(const Swap& swap);

    // Searches for a move, which leave the board as it was.
    std::optional<Swap> possibleMoves(bool advanced = false);
    /// Finds a swap of neighbours that matches; false if there is none. `first` and `second` receive the cells of the
    /// match on each side and the one from which its missing piece comes; null for a side without a match.
    bool possibleCombinations(ZQMMatch3CombinationPtr& first, ZQMMatch3CombinationPtr& second);

    /// Turns the moves that are left over (`m_insteadSteps`) into bombs, and sets off all bombs and lines. Without such
    /// moves, nothing goes off.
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
    /// Chips per point.
    double m_price = 1;
    /// `m_step` moves are left of the game's `m_steps`.
    std::int32_t m_step = 1, m_steps = 1;
    std::int64_t m_score = 0;
    /// The multiplier that the last move has reached, rounded down.
    std::int32_t m_multi = 1;
    bool m_isChestScore = false;
    std::int64_t m_chestScoreResult = 0;
    /// How many left-over moves become bombs.
    std::int32_t m_insteadSteps = 0;
    /// Whether calcInsteadSteps() has turned them into bombs.
    bool m_isInsteadSteps = false;
    bool m_isSwapFar = false, m_isCellDel = false;
    ZQMMatch3Board m_board;
    /// The index in `m_cachedArray` of the next piece to fall in.
    std::int32_t m_currentIndex = 0;
    std::vector<std::int32_t> m_cachedArray;

protected:
    static constexpr std::size_t localColors = 150;

    void sizeSet(std::int32_t width, std::int32_t height);
    /// Sets the list of colours that fall in. An empty list is replaced by random colours.
    void fillCachedColor(std::vector<std::int32_t> cachedColors);
    /// Takes over `board`. Without one, deals a board on which nothing matches and a move is possible.
    void initBoard(const std::optional<ZQMMatch3Board>& board);
    ZQMMatch3Cell getData();

    /// Whether the swap brings at least `size` equal pieces in a row, or swaps a lightning with another piece. If so,
    /// it stays on the board. With the booster that deletes a cell, every piece is allowed and nothing is swapped.
    bool isSwapBalls(const Swap& swap, std::int32_t size);
    /// The same for a player's swap. When the board has no move left, the player may swap any neighbours.
    bool isAllowed(const Swap& swap);
    void resetMove();
    /// Removes what the swap has matched, and lets pieces fall. The swap itself is already on the board; swapContinue()
    /// fills the holes.
    void firstLevel(const Swap& swap, bool isShow);
    /// Fills the board and goes on until nothing matches.
    void swapContinue(bool isShow);
    /// Receives the points of each level. `isShow` is false while a move is only tried out.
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
