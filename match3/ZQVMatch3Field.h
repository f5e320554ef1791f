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

/// The board on screen: a view for each piece. It turns taps into moves, and shows in its own time what the model
/// reports at once: each report becomes steps of an animation queue, which wait for the events that end them.
///
/// This one has pieces of a fixed size and lets them fall out at the end.
class ZQVMatch3Field : public ZQVObject {
public:
    static constexpr float TIME_SWAP = 0.14f, TIME_FALL_CELL = 0.075f, TIME_LIGHTNING_CELL = 0.08f;

    void onRetire() override;

    // The window's.
    /// Builds the board anew from the model's.
    virtual void initField();
    void clear();
    /// All pieces fall out of the board.
    void fallDownAll();

    // The pieces'.
    Match3Model* model() const { return m_model; }
    void click(std::int32_t x, std::int32_t y);
    /// False when the model refuses, and beyond the board's edge.
    bool swapCells(const Swap& swap);
    void setCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y);
    /// Places a piece where it belongs, also when the board's size changes.
    virtual void putCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y) const;
    /// What a finger holds goes back to its place.
    void dropDragged();
    /// Null where none is.
    ZQVMatch3Cell* getCell(std::int32_t x, std::int32_t y) const;
    void nbSwapIncrement();
    /// No piece is chosen.
    void normal();
    virtual float cellWidth() const { return m_cellWidth; }
    virtual float cellHeight() const { return m_cellHeight; }
    /// Of a piece, seen from its parent's pivot.
    engine::Vec2 placeOf(std::int32_t x, std::int32_t y) const;

    // The template's: what is copied for each piece and effect, and what may lie over the board.
    engine::WeakRef<ZQVMatch3Cell> m_cell;
    engine::WeakRef<ZQVMatch3Effect> m_lineHor, m_lineVert, m_explosion, m_bullet;
    engine::WeakRef<ZQVMatch3Boosters> m_boosters;
    engine::WeakRef<ZQVObject> m_shadow;
    /// Hides what is beyond the board's edge.
    engine::WeakRef<engine::ClipRect> m_mask;
    float m_cellWidth = 131, m_cellHeight = 131;
    /// From where the bombs come that take the place of moves.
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

    // What the model and the other views say.
    void onModelSwap(ZQEvent& e);
    void onModelCascadeResultFirst(ZQEvent& e);
    void onModelCascadeResult(ZQEvent& e);
    void onModelTurnEnd(ZQEvent& e);
    void onModelInsteadStepsResult(ZQEvent& e);
    void onAnimTurnEnd(ZQEvent& e);
    void onAnimChestTitle(ZQEvent& e) { shadowShow(); }
    void onAnimChestScore(ZQEvent& e);
    void onAnimChestEnd(ZQEvent& e);

    // The queue's steps.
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

    /// An effect's copy over the board, which ends with an event of the combination's number.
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
    /// Of all combinations that were queued in this game.
    double m_points = 0;
};

/// A board that stretches with the screen: pieces are placed by fractions of what they lie on. The game by itself shows
/// each board it deals on it, and leaves the last one in the dark; a round in a slot machine ends as on the other.
class ZQVMatch3FieldCorner : public ZQVMatch3Field {
public:
    void initField() override;
    void putCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y) const override;
    float cellWidth() const override;
    float cellHeight() const override;

    /// From one piece to the next.
    float m_cellBetweenX = 1, m_cellBetweenY = 1;

protected:
    void onGameEnd() override;

private:
    void fillBoard(ZQEvent& e);
};

}  // namespace ZQ::Match3
