/*
 * Builds the views of the match-3 pieces from the model's board, keeps them in one list indexed by
 * column and row, and turns taps into swaps and booster uses. A tap goes through click() to
 * boosterUsed() or swapCells(), which take the model out of its Wait state; while it is not
 * waiting, further taps are ignored. Both views of a swap then report to nbSwapIncrement(), which
 * announces the end. initField() has to run first, since it finds the model and signs up for its
 * events. A second class places the same pieces by fractions of their parent's size.
 */
#include "match3/ZQVMatch3Field.h"

#include <fmt/format.h>

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Graphic.h"
#include "engine/Parts.h"
#include "game/table/ZQVAnimHandler.h"
#include "match3/Match3Window.h"
#include "match3/ZQVMatch3Boosters.h"
#include "match3/ZQVMatch3Sounds.h"
#include "social/chat/MessageToast.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Match3 {

// The two optional parts may be absent from a template, so code that runs without a booster in use
// has to test m_boosters and m_shadow for null.
static const auto field = engine::Class<ZQVMatch3Field>("ZQ::Match3::ZQVMatch3Field")
                              .base<ZQVObject>()
                              .field("m_cell", &ZQVMatch3Field::m_cell)
                              .field("m_lineHor", &ZQVMatch3Field::m_lineHor)
                              .field("m_lineVert", &ZQVMatch3Field::m_lineVert)
                              .field("m_explosion", &ZQVMatch3Field::m_explosion)
                              .field("m_bullet", &ZQVMatch3Field::m_bullet)
                              .optional("m_boosters", &ZQVMatch3Field::m_boosters)
                              .optional("m_shadow", &ZQVMatch3Field::m_shadow)
                              .field("m_cellWidth", &ZQVMatch3Field::m_cellWidth)
                              .field("m_cellHeight", &ZQVMatch3Field::m_cellHeight)
                              .field("m_startBombInsteadSteps", &ZQVMatch3Field::m_startBombInsteadSteps);
static const auto corner = engine::Class<ZQVMatch3FieldCorner>("ZQ::Match3::ZQVMatch3FieldCorner")
                               .base<ZQVMatch3Field>()
                               .field("m_cellBetweenX", &ZQVMatch3FieldCorner::m_cellBetweenX)
                               .field("m_cellBetweenY", &ZQVMatch3FieldCorner::m_cellBetweenY);

// The board.

void ZQVMatch3Field::initField() {
    // Unsigns the events of an earlier call too, so running initField() again does not sign up
    // twice.
    clear();
    m_match3 = object().findAbove<Match3Window>();
    m_model = m_match3->model();
    m_animHandler = get<ZQ::Game::Common::ZQVAnimHandler>();
    m_mask = object().findAbove<engine::ClipRect>();
    m_isFirst = false;
    // These parts are only sources for copyOf(), so they stay hidden. createCell() activates each
    // copy of m_cell once it is placed and filled.
    for (const auto& part : {m_lineHor, m_lineVert, m_explosion, m_bullet}) part->object().setActive(false);
    m_cell->object().setActive(false);
    buildCells();
    MessageToast::giveWay(object());  // in a wide window the board begins at the upper edge

    const ZQEM& events = m_model->events();
    eventSign(events.eModelSwap, &ZQVMatch3Field::onModelSwap);
    eventSign(events.eModelCascadeResultFirst, &ZQVMatch3Field::onModelCascadeResultFirst);
    eventSign(events.eModelCascadeResult, &ZQVMatch3Field::onModelCascadeResult);
    eventSign(events.eModelTurnEnd, &ZQVMatch3Field::onModelTurnEnd);
    eventSign(events.eModelInsteadStepsResult, &ZQVMatch3Field::onModelInsteadStepsResult);
    eventSign(events.eAnimTurnEnd, &ZQVMatch3Field::onAnimTurnEnd);
    eventSign(events.eAnimChestTitle, &ZQVMatch3Field::onAnimChestTitle);
    eventSign(events.eAnimChestScore, &ZQVMatch3Field::onAnimChestScore);
    eventSign(events.eAnimChestEnd, &ZQVMatch3Field::onAnimChestEnd);
}

void ZQVMatch3Field::buildCells() {
    eachCell([](ZQVMatch3Cell& cell) { cell.retire(true); });
    // One slot per square, row by row: on a board 8 wide, column 3 of row 2 is slot 3 + 2 * 8 =
    // 19. Squares that are empty in the model keep a null slot.
    m_cells.assign(static_cast<std::size_t>(width() * height()), {});
    for (std::int32_t y = 0; y < height(); ++y)
        for (std::int32_t x = 0; x < width(); ++x)
            if (!m_model->get(x, y).isEmpty()) createAndSetCell(m_model->get(x, y), x, y);
    m_isFirst = false;
    m_points = m_model->win();  // not 0 if a game is continued
    if (m_shadow) m_shadow->hide();
}

void ZQVMatch3Field::clear() {
    eachCell([](ZQVMatch3Cell& cell) { cell.retire(true); });
    m_cells.clear();
    m_points = 0;
    eventUnsignAll();
    cancelCalls();
    // Null on the first run, because initField() calls clear() before it looks the handler up.
    if (m_animHandler) m_animHandler->clear();
}

void ZQVMatch3Field::onRetire() {
    eventUnsignAll();
    ZQVObject::onRetire();
}

ZQVMatch3Cell* ZQVMatch3Field::getCell(std::int32_t x, std::int32_t y) const {
    const auto at = static_cast<std::size_t>(x + y * width());
    // The test against width() matters: on a board 8 wide, x = 8 in row 0 would otherwise give
    // slot 8, the first piece of row 1. A y that is too large is caught by the list's size, which
    // also covers a cleared list.
    return x >= 0 && y >= 0 && x < width() && at < m_cells.size() ? m_cells[at].get() : nullptr;
}

// Fills the new slot but does not empty the one the piece had before; that is left to the caller.
void ZQVMatch3Field::setCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y) {
    cell.setPosition(x, y);
    cell.object().setName(fmt::format("Cell_{}_{}", x, y));
    const auto at = static_cast<std::size_t>(x + y * width());
    if (at < m_cells.size()) m_cells[at] = &cell;
}

void ZQVMatch3Field::eachCell(const std::function<void(ZQVMatch3Cell&)>& step) const {
    // Walks over a copy, so a step may change m_cells without breaking the loop.
    const auto cells = m_cells;
    for (const auto& cell : cells)
        if (cell) step(*cell);
}

// Rows count downwards while the vertical coordinate grows upwards, hence the minus. With cells of
// 131 by 131, column 2 of row 1 lies 262 to the right of m_cell and 131 below it.
engine::Vec2 ZQVMatch3Field::placeOf(std::int32_t x, std::int32_t y) const {
    return engine::Vec2(m_cell->transform().position()) +
           engine::Vec2(static_cast<float>(x) * cellWidth(), -static_cast<float>(y) * cellHeight());
}

void ZQVMatch3Field::putCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y) const {
    cell.transform().setPosition({placeOf(x, y), 0});
}

// The new piece is not in m_cells yet, so getCell() cannot find it until setCell() is called.
// Placing goes through the virtual putCell(), so a derived class decides where it lands.
ZQVMatch3Cell* ZQVMatch3Field::createCell(ZQMMatch3Cell content, std::int32_t x, std::int32_t y) {
    ZQVMatch3Cell* cell = copyOf(m_cell);
    putCell(*cell, x, y);
    cell->setContent(content);
    // All pieces share one id, so that quick repeated presses count, although another piece may lie there by now.
    cell->object().setContentId(1);
    cell->object().setActive(true);
    return cell;
}

ZQVMatch3Cell* ZQVMatch3Field::createAndSetCell(ZQMMatch3Cell content, std::int32_t x, std::int32_t y) {
    ZQVMatch3Cell* cell = createCell(content, x, y);
    setCell(*cell, x, y);
    return cell;
}

void ZQVMatch3Field::shadowShow() {
    if (!m_shadow) return;
    m_shadow->show();
    m_shadow->bringToFront();
    // Starts from fully transparent, so that the next call fades the shadow in even if it was
    // visible before.
    m_shadow->alphaTo(0, 0, 0);
    m_shadow->alphaTo(1, 0.4f, 0);
}

// The player's moves.

void ZQVMatch3Field::normal() {
    m_isFirst = false;
    eachCell([](ZQVMatch3Cell& cell) { cell.normal(); });
}

/// Uses a booster on the touched piece. False for SwapFar and Steps, which work differently.
bool ZQVMatch3Field::boosterUsed(std::int32_t booster, std::int32_t x, std::int32_t y) {
    if (booster == Match3Model::SwapFar || booster == Match3Model::Steps) return false;
    normal();
    ZQVMatch3Cell* cell = getCell(x, y);
    // The state leaves Wait before the model is asked, and returns to it on refusal. A refusal
    // still gives true, so the tap does not also choose the piece, but the booster is not spent.
    if (booster == Match3Model::CellDel) {
        dropDragged();
        m_model->state().set(MState::Swap);
        m_animHandler->clear();
        if (!m_model->cellDel(x, y)) {
            m_model->state().set(MState::Wait);
            return true;
        }
    } else {
        // Any booster other than Line and BombBooster ends up as Lightning here. The piece keeps
        // its colour, and model and view get the same content.
        const std::int32_t feature = booster == Match3Model::Line          ? HorLine
                                     : booster == Match3Model::BombBooster ? Bomb
                                                                           : Lightning;
        const ZQMMatch3Cell content{cell->m_content.m_color, feature};
        m_model->setCell(x, y, content);
        cell->setContent(content);
    }
    m_boosters->boosterUse(booster);
    return true;
}

void ZQVMatch3Field::click(std::int32_t x, std::int32_t y) {
    if (!m_model || !m_model->state().isWait() || !getCell(x, y)) return;
    const std::int32_t feature = m_model->get(x, y).m_feature;
    const std::int32_t booster = m_boosters ? m_boosters->toggleOn() : 0;
    // A frozen piece ignores every tap. A chest ignores boosters only, and can still be chosen and
    // swapped.
    if (feature == Freezing || (booster && feature == Chest)) return;
    if (booster && boosterUsed(booster, x, y)) return;

    // The second tap decides: the same piece drops the choice, a neighbour is swapped, and a piece
    // farther away becomes the new first choice, unless SwapFar is on.
    if (m_isFirst) {
        const Swap swap{m_swap.fx, m_swap.fy, x, y};
        if (swap.fx == x && swap.fy == y) return normal();
        const bool isFar = booster == Match3Model::SwapFar;
        // Set before swapCells(), which asks the model within the call, and taken back if the swap
        // is refused. The booster is spent only on success.
        if (isFar) m_model->setBoosterSwapFar(true);
        if (isFar || Match3Model::isNeighbours(swap)) {
            const bool isMade = swapCells(swap);
            if (isFar) isMade ? m_boosters->boosterUse(booster) : m_model->setBoosterSwapFar(false);
            return;
        }
    }
    normal();
    m_isFirst = true;
    m_swap.fx = x;
    m_swap.fy = y;
    getCell(x, y)->select(true);
}

void ZQVMatch3Field::dropDragged() {
    if (m_cellDrag) putCell(*m_cellDrag, m_cellDrag->m_posX, m_cellDrag->m_posY);
    m_cellDrag = nullptr;
}

bool ZQVMatch3Field::swapCells(const Swap& swap) {
    // Refuses before anything is changed, so the state, the queue and the player's choice stay as
    // they were.
    if (!m_model || m_model->get(swap.fx, swap.fy).isNotCell() || m_model->get(swap.sx, swap.sy).isNotCell())
        return false;
    dropDragged();
    m_swap = swap;
    m_model->state().set(MState::Swap);
    m_animHandler->clear();
    // Reset before the model is asked, since either animation counts its two pieces from zero.
    m_nbSwaps = 0;
    normal();
    const bool isMade = m_model->playerSwap(swap);
    if (!isMade) animUnswap();
    return isMade;
}

void ZQVMatch3Field::animSwap() {
    m_match3->sounds()->play(&ZQVMatch3Sounds::swap);
    ZQVMatch3Cell *first = getCell(m_swap.fx, m_swap.fy), *second = getCell(m_swap.sx, m_swap.sy);
    // With a piece missing, nobody would call nbSwapIncrement(), so the end is sent at once for
    // whatever waits for it.
    if (!first || !second) return void(eventSend(m_model->events().eSwapEnd));
    first->swapTo(m_swap.sx, m_swap.sy);
    second->swapTo(m_swap.fx, m_swap.fy);
}

void ZQVMatch3Field::animUnswap() {
    m_match3->sounds()->play(&ZQVMatch3Sounds::unswap);
    m_isUnswap = true;
    ZQVMatch3Cell *first = getCell(m_swap.fx, m_swap.fy), *second = getCell(m_swap.sx, m_swap.sy);
    if (!first || !second) return m_model->state().set(MState::Wait);
    first->unswapTo(m_swap.sx, m_swap.sy);
    second->unswapTo(m_swap.fx, m_swap.fy);
}

// The first call only counts; the second ends the swap. After a refused swap it also puts the
// model back to Wait, which lets the player tap again.
void ZQVMatch3Field::nbSwapIncrement() {
    if (++m_nbSwaps < 2) return;
    if (std::exchange(m_isUnswap, false)) m_model->state().set(MState::Wait);
    eventSend(m_model->events().eSwapEnd);
}

// The board that stretches.

void ZQVMatch3FieldCorner::initField() {
    ZQVMatch3Field::initField();
    // Must follow the base call, whose clear() unsigns all events.
    eventSign("/event/m3/model/fill/board", &ZQVMatch3FieldCorner::fillBoard);
}

void ZQVMatch3FieldCorner::fillBoard(ZQEvent&) {
    // Replaces every piece, takes the points over from the model again and hides the shadow, but
    // keeps the event sign-ups.
    buildCells();
}

void ZQVMatch3FieldCorner::putCell(ZQVMatch3Cell& cell, std::int32_t x, std::int32_t y) const {
    const engine::Vec2 by(static_cast<float>(x) * m_cellBetweenX, -static_cast<float>(y) * m_cellBetweenY);
    // Moving both anchors by the same amount keeps the piece's share of the parent. With
    // m_cellBetweenX at 0.125, column 3 is shifted by 0.375 of the parent's width, at any screen
    // size.
    cell.transform().setAnchors(m_cell->transform().anchorMin() + by, m_cell->transform().anchorMax() + by);
    cell.transform().setAnchoredPosition({0, 0});
}

// Worked out from the parent's present width on each call, so a caller should not keep the value
// across a resize. A parent 800 wide and a fraction of 0.125 give 100.
float ZQVMatch3FieldCorner::cellWidth() const {
    return m_cell->object().parent()->transform().width() * m_cellBetweenX;
}

float ZQVMatch3FieldCorner::cellHeight() const {
    return m_cell->object().parent()->transform().height() * m_cellBetweenY;
}

void ZQVMatch3FieldCorner::onGameEnd() {
    // Compares addresses, so only the very object that Match3Rules::round() returns counts, not a
    // copy with equal values.
    if (&model()->rules() == &Match3Rules::round()) return ZQVMatch3Field::onGameEnd();
    callLater(&ZQVMatch3FieldCorner::shadowShow, 0.3f);
}

}  // namespace ZQ::Match3
