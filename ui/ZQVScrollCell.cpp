/*
 * Creates the rows of a long list on demand and switches them off while they are clipped away. The
 * holder stores its item at once, but passes it on only when a cell exists. Its graphic reports
 * clipping to onCullStateChanged(), which starts follow(); that creates the cell at the first
 * sight, and later toggles it and hands it the stored item again.
 */
#include "ui/ZQVScrollCell.h"

#include "engine/Class.h"
#include "engine/Graphic.h"

static const auto scrollCell = engine::Class<ZQVScrollCell>("ZQVScrollCell").base<ZQVObject>();
static const auto cellHolder = engine::Class<ZQVScrollCellHolder>("ZQVScrollCellHolder")
                                   .base<ZQVObject>()
                                   .inSomeTemplate("CullListner", &ZQVScrollCellHolder::CullListner)
                                   .optional("Prefab", &ZQVScrollCellHolder::Prefab);

void ZQVScrollCell::onRetire() {
    m_list = nullptr;
}

ZQVScrollCellHolder* ZQVScrollCellHolder::add(ZQVObject& holder, ZQVObject* cell, engine::Object& place,
                                              engine::Value item) {
    auto* added = holder.instantiate<ZQVScrollCellHolder>(&place);
    if (!added) return nullptr;
    added->object().setActive(true);
    // Replaces the template's own Prefab. It has to happen before the holder creates its cell,
    // since an existing cell is kept.
    if (cell) added->Prefab = cell;
    added->setItem(std::move(item));
    return added;
}

void ZQVScrollCellHolder::onAwake() {
    if (CullListner) CullListner->cullChanged.connect(this, &ZQVScrollCellHolder::onCullStateChanged);
}

void ZQVScrollCellHolder::onRetire() {
    if (CullListner) CullListner->cullChanged.clear();
}

/// Without this, a row that has left the view while its list was hidden would stay active: it wasn't notified.
void ZQVScrollCellHolder::engineEnabled() {
    if (m_cell) run(settle());
}

engine::Routine ZQVScrollCellHolder::settle() {
    co_await engine::endOfFrame();
    // The cell is tested again, since it may have gone during the wait.
    if (m_cell && CullListner && CullListner->culled()) m_cell->object().setActive(false);
}

void ZQVScrollCellHolder::setScroll(engine::Object* area) {
    m_scroll = area;
    // The area is measured once, here. If it moves or changes its size, isVisible() uses the old
    // bounds until this is called again.
    if (area) m_scrollRect = area->transform().bounds();
}

void ZQVScrollCellHolder::setItem(engine::Value item) {
    doSetItem(std::move(item));
    if (m_cell) onSetItem(m_context);
}

void ZQVScrollCellHolder::doSetItem(engine::Value item) {
    m_wasSet = true;
    m_context = std::move(item);
    // The row may show another item from now on. A press that was meant for the old one must not count for it.
    if (const auto* shown = m_context.as<engine::Tracked>())
        object().setContentId(reinterpret_cast<std::uintptr_t>(shown));
}

void ZQVScrollCellHolder::onSetItem(const engine::Value& item) {
    if (!m_cell) return;
    // The item comes before the list, so in a new row setItem() can't rely on m_list yet. The
    // holder is already known there, because createCell() sets it first.
    m_cell->setItem(item);
    m_cell->setList(m_list);
    m_cell->setHolder(this);
}

void ZQVScrollCellHolder::onCullStateChanged(bool notVisible) {
    const engine::Object* parent = object().parent();
    // Changes that come while the list or this place is hidden say nothing about scrolling, so
    // they are skipped; engineEnabled() catches up later.
    if (!parent || !parent->activeInTree() || !object().activeInTree()) return;
    if (notVisible && !m_cell) return;
    run(follow(!notVisible));
}

/// Waits for the end of the frame: the notification comes while clipping still goes through the list.
engine::Routine ZQVScrollCellHolder::follow(bool visible) {
    co_await engine::endOfFrame();
    if (!m_cell) {
        createCell();
    } else {
        m_cell->object().setActive(visible);
        if (visible && m_wasSet) onSetItem(m_context);
    }
}

ZQVScrollCell* ZQVScrollCellHolder::createCell() {
    // Safe to repeat: an existing cell is returned as it is, and without a Prefab the result is
    // null.
    if (m_cell || !Prefab) return m_cell;
    m_cell = Prefab->instantiate<ZQVScrollCell>(&object());
    if (!m_cell) return nullptr;
    m_cell->object().setActive(true);
    m_cell->setHolder(this);
    if (m_wasSet) onSetItem(m_context);
    return m_cell;
}

bool ZQVScrollCellHolder::isVisible() const {
    return m_scroll && m_scrollRect.overlaps(transform().bounds());
}
