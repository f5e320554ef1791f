/*
 * Turns touches on a piece into calls on the field. A tap goes straight to click(). A drag enters
 * the piece as the field's `m_cellDrag`, moves it with the finger, and ends in a swap or in
 * putting the piece back. Since that entry is shared by the buttons of a field, a button whose
 * piece no longer stands there ignores its further drag events.
 */
#include "match3/ZQVMatch3CellButton.h"

#include <cmath>

#include "engine/Class.h"
#include "match3/ZQVMatch3Field.h"

namespace ZQ::Match3 {

static const auto declaration = engine::Class<ZQVMatch3CellButton>("ZQ::Match3::ZQVMatch3CellButton");

namespace {

// The length of a drag in pixels, across and up added. Beyond `swapsAtOnce` the piece swaps without being let go; up to
// `swapsAtAll` it never swaps.
constexpr float swapsAtOnce = 50, swapsAtAll = 3;

// A drag of 30 across and 25 up counts as 55, enough to swap at once.
float distance(engine::Vec2 by) {
    return std::abs(by.x) + std::abs(by.y);
}

}  // namespace

void ZQVMatch3CellButton::engineAwake() {
    m_cell = object().findAbove<ZQVMatch3Cell>();
    m_field = object().findAbove<ZQVMatch3Field>();
}

bool ZQVMatch3CellButton::isDragged() const {
    return m_field && m_field->model() && m_field->model()->state().isWait() && m_field->m_cellDrag == m_cell;
}

void ZQVMatch3CellButton::pointerClick(engine::PointerEvent&) {
    if (m_field && m_cell) m_field->click(m_cell->m_posX, m_cell->m_posY);
}

void ZQVMatch3CellButton::dragBegin(engine::PointerEvent& event) {
    if (!m_field || !m_field->model() || !m_field->model()->state().isWait()) return;
    m_field->dropDragged();  // if a second finger begins: the piece that the first one holds
    m_positionBegin = event.press;
    m_cell->bringToFront();
    m_field->m_cellDrag = m_cell;
}

void ZQVMatch3CellButton::drag(engine::PointerEvent& event) {
    if (!isDragged()) return;
    const engine::Vec2 by = event.at - m_positionBegin;
    // `by` is measured from where the finger went down, so the piece must start from its own place
    // each time. Otherwise shifts of 10 and then 15 would add up to 25.
    putBack();
    m_cell->transform().setWorldPosition(m_cell->transform().worldPosition() + engine::Vec3(by, 0));
    if (distance(by) > swapsAtOnce) swapAttempt(by);
}

void ZQVMatch3CellButton::release(engine::PointerEvent& event, float threshold) {
    if (!isDragged()) return;
    const engine::Vec2 by = event.at - m_positionBegin;
    if (!event.cancelled && distance(by) > threshold) return swapAttempt(by);
    putBack();
}

void ZQVMatch3CellButton::putBack() {
    m_field->putCell(*m_cell, m_cell->m_posX, m_cell->m_posY);
}

void ZQVMatch3CellButton::swapAttempt(engine::Vec2 by) {
    // A drag of equal length both ways counts as up or down.
    const bool across = std::abs(by.x) > std::abs(by.y);
    const std::int32_t x = m_cell->m_posX, y = m_cell->m_posY;
    // Rows count downwards while the drag's y grows upwards: from (3, 4), a drag of (5, 20) leads
    // to (3, 3).
    const std::int32_t nextX = x + (across ? (by.x > 0 ? 1 : -1) : 0), nextY = y + (across ? 0 : (by.y > 0 ? -1 : 1));
    const ZQMMatch3Cell next = m_field->model()->get(nextX, nextY);
    if (distance(by) <= swapsAtAll || m_cell->m_content.m_feature == Freezing || next.isNotCell() ||
        next.m_feature == Freezing)
        return putBack();
    // Ends the drag before the swap begins, so that later events of the same touch do not move the
    // piece or swap again.
    m_field->m_cellDrag = nullptr;
    m_field->swapCells({x, y, nextX, nextY});
}

}  // namespace ZQ::Match3
