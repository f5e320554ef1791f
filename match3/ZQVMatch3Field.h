#pragma once
#include "match3/Match3Model.h"
#include "match3/ZQVMatch3Cell.h"

namespace engine {
class ClipRect;
}
namespace ZQ::Game::Common {
class ZQVAnimHandler;
}

namespace ZQ::Match3 {

class Match3Window;
class ZQVMatch3Boosters;

/// The board on screen, with a view for each piece. It turns taps into moves. The model reports a whole move at once;
/// the field turns each report into steps of an animation queue, which can wait for the event that ends them.
///
/// In this class, pieces have a fixed size and fall out at the end of a game.
class ZQVMatch3Field : public ZQVObject {
public:
    static constexpr float TIME_SWAP = 0.14f, TIME_FALL_CELL = 0.075f, TIME_LIGHTNING_CELL = 0.08f;

    void onRetire() override;

    // Called by the window.
    /// Builds the pieces from the model's board.
    virtual void initField();
    void clear();
    /// All pieces fall out of the board.
    void fallDownAll();
    /// Shows the pieces falling into the board. They can be moved at once.
    void fallIn() const;

    // Called by the pieces and by the other views.
    Match3Model* model() const { return m_model; }
    void click(std::int32_t x, std::int32_t y);
    /// False when the model refuses, and beyond the board's edge.
    bool swapCells(const Swap& swap);
    void setCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y);
    /// Puts a piece's view at its place, where it stays when the board's size changes.
    virtual void putCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y) const;
    /// Puts the piece that a finger holds back at its place.
    void dropDragged();
    /// Null where there is no piece.
    ZQVMatch3Cell* getCell(std::int32_t x, std::int32_t y) const;
    void nbSwapIncrement();
    /// Clears the player's choice of a piece.
    void normal();
    virtual float cellWidth() const { return m_cellWidth; }
    virtual float cellHeight() const { return m_cellHeight; }
    /// The position of a piece, relative to its parent's pivot.
    engine::Vec2 placeOf(std::int32_t x, std::int32_t y) const;

    // Set by the template: what is copied for each piece and effect, and what may lie over the board.
    engine::WeakRef<ZQVMatch3Cell> m_cell;
    engine::WeakRef<ZQVMatch3Effect> m_lineHor, m_lineVert, m_explosion, m_bullet;
    engine::WeakRef<ZQVMatch3Boosters> m_boosters;
    engine::WeakRef<ZQVObject> m_shadow;
    /// Hides what is beyond the board's edge.
    engine::WeakRef<engine::ClipRect> m_mask;
    float m_cellWidth = 131, m_cellHeight = 131;
    /// Where the bombs come from that replace left-over moves.
    engine::Vec2 m_startBombInsteadSteps{-280, 150};

    /// The piece under the player's finger.
    engine::WeakRef<ZQVMatch3Cell> m_cellDrag;
    std::int32_t m_nbSwaps = 0;

protected:
    using ResultPtr = std::shared_ptr<ZQMMatch3CascadeResult>;

    void buildCells();
    virtual void onGameEnd();
    void shadowShow();
    ZQVMatch3Cell* createCell(ZQMMatch3Cell content, std::int32_t x, std::int32_t y);
    ZQVMatch3Cell* createAndSetCell(ZQMMatch3Cell content, std::int32_t x, std::int32_t y);
    template <class T>
    T* copyOf(const engine::WeakRef<T>& part) const {
        auto* copy = part->object().clone(part->object().parent())->template get<T>();
        return copy;
    }

private:
    using Comb = std::shared_ptr<ZQMMatch3Combination>;

    bool boosterUsed(std::int32_t booster, std::int32_t x, std::int32_t y);
    void eachCell(const std::function<void(ZQVMatch3Cell&)>& step) const;
    std::int32_t width() const { return m_model ? m_model->m_width : 0; }
    std::int32_t height() const { return m_model ? m_model->m_height : 0; }
    ZQVMatch3Cell* cellAt(std::int32_t coord) const { return getCell(coord % width(), coord / width()); }

    // Events of the model and of the other views.
    void onModelSwap(ZQEvent& e);
    void onModelCascadeResultFirst(ZQEvent& e);
    void onModelCascadeResult(ZQEvent& e);
    void onModelTurnEnd(ZQEvent& e);
    void onModelInsteadStepsResult(ZQEvent& e);
    void onAnimTurnEnd(ZQEvent& e);
    void onAnimChestTitle(ZQEvent& e) { shadowShow(); }
    void onAnimChestScore(ZQEvent& e);
    void onAnimChestEnd(ZQEvent& e);

    // Steps of the animation queue, and what adds them.
    void animCombsAdd(const ResultPtr& result);
    void animFallsAdd(const ResultPtr& result);
    void pointsAdd(const ZQMMatch3Combination& comb);
    void animSwap();
    void animUnswap();
    void animCombType1(const Comb& comb);
    void animCombLine(const Comb& comb);
    void animCombBomb(const Comb& comb);
    void animCombLightning(const Comb& comb);
    void animFalls(const ResultPtr& result);
    void animFallsEnd(bool isNew);
    void animFallsTerminate();
    void animTurnEnd();
    void animChestDown();
    void animStepBomb(std::int32_t coord);
    void animStepBombEnd();
    void turnEndSend();
    void lightningEnd();

    /// Shows a copy of an effect over the board. When it is over, sends the event `end` with the combination's number.
    void effect(const engine::WeakRef<ZQVMatch3Effect>& part, const char* state, engine::Vec2 place, const Comb& comb,
                const std::string& end);
    void fire(ZQVMatch3Effect& bullet, const ZQVMatch3Cell& from, ZQVMatch3Cell& to, Listener arrived);
    void bulletArrived();
    void fallTo(ZQVMatch3Cell& cell, std::int32_t y, std::int32_t rows, bool isNew);

    engine::WeakRef<Match3Model> m_model;
    engine::WeakRef<Match3Window> m_match3;
    engine::WeakRef<ZQ::Game::Common::ZQVAnimHandler> m_animHandler;
    std::vector<engine::WeakRef<ZQVMatch3Cell>> m_cells;
    Swap m_swap;
    bool m_isFirst = false;
    bool m_isUnswap = false;

    std::int32_t m_countTweensFall = 0;
    ResultPtr m_lastResult;
    std::int32_t m_countTweensLightning = 0;
    /// Pieces near a lightning, which are hit by bullets that come from farther ones.
    std::vector<engine::WeakRef<ZQVMatch3Cell>> m_cellsNearLightning;
    /// The sum that all combinations queued in this game have won, in the unit of Match3Model::win().
    double m_points = 0;
};

/// A board that stretches with the screen: pieces are placed by fractions of their parent's size. In the stand-alone
/// game it shows each board that is dealt, and leaves the last one under a shadow at the end. In a slot machine's round
/// the pieces fall out, as in the base class.
class ZQVMatch3FieldCorner : public ZQVMatch3Field {
public:
    void initField() override;
    void putCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y) const override;
    float cellWidth() const override;
    float cellHeight() const override;

    /// The distance from one piece to the next, as a fraction of the parent's size.
    float m_cellBetweenX = 1, m_cellBetweenY = 1;

protected:
    void onGameEnd() override;

private:
    void fillBoard(ZQEvent& e);
};

}  // namespace ZQ::Match3
