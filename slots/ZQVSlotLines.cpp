/*
 * Builds win lines as child objects in three groups, normal, active and passive, and the numbered
 * caps in a fourth. Each way of showing a line gets its group from made and hands it with its own
 * glow and thickness to showLine, which adds one shape. Deleting a group drops all its lines, and
 * the next line makes it anew. Points of a line count in cells.
 */
#include "slots/ZQVSlotLines.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "slots/WinLine.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotLines.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQSlotCommonModule.h"
#include "slots/ZQVSlotPanels.h"
#include "slots/ZQWSlot.h"

namespace ZQ::Slot::Slots {

using engine::Vec2, engine::Vec3;

static const auto declaration = engine::Class<ZQVSlotLines>("ZQ::Slot::Slots::ZQVSlotLines")
                                    .base<ZQVObject>()
                                    .field("m_capLeft", &ZQVSlotLines::m_capLeft)
                                    .field("m_capRight", &ZQVSlotLines::m_capRight)
                                    .optional("m_slot", &ZQVSlotLines::m_slot);

namespace {

constexpr float columns = 5, rows = 3, depth = 150;

}  // namespace

void ZQVSlotLines::onCreate() {
    ZQVObject::onCreate();
    if (!m_slot) m_slot = object().findAbove<ZQWSlot>();
    // Without a machine the view stays idle: m_model remains null, and the methods that draw
    // return at once.
    if (!m_slot) return;
    m_model = m_slot->m_modelSlot;
    eventSign(ZQES::eMatch3InitEnd, &ZQVSlotLines::onMatch3InitEnd);
    callLater(&ZQVSlotLines::showCaps, 0.4f);
}

void ZQVSlotLines::onRetire() {
    clear();
    deleteCaps();
    ZQVObject::onRetire();
}

// The reference has to be emptied after destroying, because made takes a set one for a usable
// group.
void ZQVSlotLines::remove(Group& group) {
    if (group) group->destroy();
    group = nullptr;
}

void ZQVSlotLines::deleteCaps() {
    remove(m_parentCaps);
}

void ZQVSlotLines::clear() {
    deleteLinesNormal();
    deleteLinesActive();
    deleteLinesPassive();
}

void ZQVSlotLines::setActiveLines(bool b) {
    for (const Group& group : {m_parentNormal, m_parentActive, m_parentPassive}) engine::setActive(group, b);
}

Vec2 ZQVSlotLines::cell() const {
    return transform().size() / Vec2(columns, rows);
}

// Moves the offsets into the anchors: in a parent 500 wide, an anchor at 0 with an offset of 100
// becomes an anchor at 0.2 with offset 0. A parent without size is left out, since the offsets are
// divided by it.
void ZQVSlotLines::AnchorsToCorners(engine::Object* rect) {
    if (!rect || !rect->parent()) return;
    const Vec2 around = rect->parent()->transform().size();
    if (around.x <= 0 || around.y <= 0) return;
    engine::Transform& place = rect->transform();
    const Vec2 min = place.anchorMin() + place.offsetMin() / around,
               max = place.anchorMax() + place.offsetMax() / around;
    place.setAnchors(min, max);
    place.setOffsets(Vec2(0), Vec2(0));
}

void ZQVSlotLines::showCaps() {
    if (!isCreate() || !m_model) return;
    deleteCaps();
    m_parentCaps = engine::Object::make("caps", &object());
    m_parentCaps->transform().setAnchors(Vec2(0), Vec2(1));
    m_parentCaps->transform().setPivot(Vec2(0));
    m_parentCaps->transform().setOffsets(Vec2(0), Vec2(0));
    const ZQMSlotLines& lines = *m_model->lines();
    float order = 0;
    for (const std::int32_t id : m_model->groupCurrentList()) {
        // Each id takes the next depth, even one that gets no cap: -1.5, -0.5, 0.5 and so on.
        const float z = depth * -0.01f + order++;
        const ZQMSlotLine* line = lines.line(id);
        if (!line || line->pointCount() < 1) continue;
        const auto at = [&](std::int32_t point, std::int32_t aside) {
            // The shift aside is in the view's units, not in cells: with cells of 100 by 100, the
            // point (0, 1) and a shift of -20 give x -20 and y 100.
            return Vec3(Vec2(line->point(point)) * cell() + Vec2(aside, 0), z);
        };
        if (!line->isRight()) addCap(m_capLeft, id, at(0, lines.capLeft()));
        if (!line->isLeft()) addCap(m_capRight, id, at(line->pointCount() - 1, lines.capRight()));
    }
}

void ZQVSlotLines::addCap(const engine::Object* cap, std::int32_t id, Vec3 place) {
    if (!cap) return;
    engine::Object* made = cap->clone(m_parentCaps);
    made->setActive(true);
    made->transform().setPosition(place);
    engine::setText(made->find<engine::Text>(), std::to_string(id));
    if (auto* over = made->find<ZQVSlotCapOver>()) over->idSet(id);
    AnchorsToCorners(made);
}

engine::Object& ZQVSlotLines::made(Group& group, const char* name) {
    if (group) return *group;
    group = engine::Object::make(name, &object());
    engine::Transform& place = group->transform();
    place.setAnchors(Vec2(0), Vec2(0));
    place.setPivot(Vec2(0));
    place.setAnchoredPosition(Vec2(0));
    place.setSize({columns, rows});
    // Scaling by one cell lets points and widths be given in cells: in a view 500 wide, x 2 lies
    // at 200. The scale is taken when the group is made, so a group that is kept while the view
    // changes its size keeps the old one.
    place.setScale(Vec3(cell(), depth));
    return *group;
}

void ZQVSlotLines::showLineNormal(std::int32_t id) {
    if (!m_model) return;
    const ZQMSlotLines& lines = *m_model->lines();
    showLine(made(m_parentNormal, "linesgroupnormal"), id, lines.glowNormal(), lines.thicknessNormal());
}

void ZQVSlotLines::showLineActive(std::int32_t id) {
    if (!m_model) return;
    const ZQMSlotLines& lines = *m_model->lines();
    showLine(made(m_parentActive, "linesgroupactive"), id, lines.glowActive(), lines.thicknessActive());
}

void ZQVSlotLines::showLinePassive(std::int32_t id) {
    if (!m_model) return;
    const ZQMSlotLines& lines = *m_model->lines();
    showLine(made(m_parentPassive, "linesgrouppassive"), id, lines.glowPassive(), lines.thicknessPassive());
}

void ZQVSlotLines::showLine(engine::Object& group, std::int32_t id, const engine::Color& glow, std::int32_t thickness) {
    const ZQMSlotLine* line = m_model->lines()->line(id);
    if (!line) return;
    // Drawing one line turns all three groups on again if setActiveLines(false) has hidden them.
    setActiveLines(true);
    engine::Object* drawn = engine::Object::make(std::to_string(id) + "_glow", &group);
    drawn->transform().setAnchors(Vec2(0), Vec2(1));
    drawn->transform().setPivot(Vec2(0));
    drawn->transform().setOffsets(Vec2(0), Vec2(0));
    auto* shape = drawn->add<WinLine>();
    shape->touchable = false;
    // The thickness is in hundredths of a cell: 8 gives 0.08, which is 8 units where a cell
    // measures 100.
    shape->width = static_cast<float>(thickness) * 0.01f;
    for (std::int32_t i = 0; i < line->pointCount(); ++i) shape->points.emplace_back(line->point(i));
    shape->setColor(glow * ZQSlotCommonModule::lineMaterial());
}

}  // namespace ZQ::Slot::Slots
