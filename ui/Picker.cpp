/*
 * Turns a column of rows by moving the scrolled content: row n is in the middle when the content's
 * y is n times the row height. Taps and SetElement() only store a target row, and a drag clears
 * it. The late update then moves the content, picks the nearest row and reports it. The pager
 * remembers where a drag began and picks a page from that when the drag ends.
 */
#include "ui/Picker.h"

#include <cmath>

#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/World.h"

static const auto declaration = engine::Class<Picker>("Picker")
                                    .base<engine::ScrollView>()
                                    .inSomeTemplate("Vlg", &Picker::Vlg)
                                    .field("maxVelocity", &Picker::maxVelocity)
                                    .field("onItemChanged", &Picker::m_OnItemChanged)
                                    .field("onItemStop", &Picker::m_OnItemStop);
static const auto pager = engine::Class<Pager>("Pager")
                              .operation("onBeginDrag", &Pager::onBeginDrag)
                              .operation("onEndDrag", &Pager::onEndDrag);

void Picker::engineAwake() {
    ScrollView::engineAwake();
    horizontal = false;
    vertical = inertia = true;
    movement = Movement::Elastic;
    elasticity = 0.1f;
    deceleration = 0.135f;
    sensitivity = 1;
    viewport = nullptr;
}

// Zero without a layout group; callers must check for that before they divide by it.
float Picker::pitch() const {
    return Vlg ? std::trunc(Vlg->padding.w) : 0;
}

/// Inactive rows at the end don't count: the wheel could never reach them.
int Picker::rows() const {
    if (!content) return 0;
    const auto& all = content->children();
    const auto last = std::find_if(all.rbegin(), all.rend(), [](const engine::Object* row) { return row->active(); });
    // The distance from the last active row to the reverse end is that row's index plus one. Of
    // five rows with the last two inactive, 3 count; inactive rows further up still count.
    return static_cast<int>(all.rend() - last);
}

int Picker::fit(int row) const {
    // The inner max keeps the upper bound at 0 for an empty wheel, since std::clamp needs ordered
    // bounds.
    return std::clamp(row, 0, std::max(0, rows() - 1));
}

void Picker::SetElementImmediate(int pos) {
    if (rows() == 0 || pitch() <= 0) return;
    engine::world().updateLayouts();  // otherwise a content that has no height yet would pull the wheel back
    stop();
    gotoPos = fit(pos);
    content->transform().setAnchoredPosition({0, static_cast<float>(gotoPos) * pitch()});
}

void Picker::SetElement(int pos) {
    if (rows() > 0) gotoPos = fit(pos);
}

/// Whether the wheel turns fast because of a flick. Taps don't count: each of several quick taps has to turn it by a
/// row.
bool Picker::isFlinging() const {
    return gotoPos < 0 && std::abs(velocity().y) > std::max(pitch(), 1.f);
}

void Picker::dragBegin(engine::PointerEvent& event) {
    ScrollView::dragBegin(event);
    if (!event.primary || !running()) return;
    m_Dragging1 = true;
    gotoPos = -1;
}

void Picker::dragEnd(engine::PointerEvent& event) {
    ScrollView::dragEnd(event);
    if (!event.primary) return;
    m_Dragging1 = false;
    gotoPos = -1;
}

void Picker::pointerClick(engine::PointerEvent& event) {
    if (!event.primary) return;
    const engine::Rect view = viewRect();
    // Counts from the pending target, so quick taps add up: two taps below row 2 lead to row 4
    // even if the wheel has hardly moved.
    const int from = gotoPos < 0 ? curSelected : gotoPos;
    const float below = view.top() - transform().localPoint(engine::Vec3(event.at, 0)).y;
    if (below < view.height / 3)
        SetElement(from - 1);
    else if (below > view.height * 2 / 3)
        SetElement(from + 1);
}

void Picker::engineLateUpdate() {
    ScrollView::engineLateUpdate();
    const float pitch = this->pitch();
    if (m_Dragging1 || pitch <= 0 || rows() == 0) return;
    const float y = content->transform().anchoredPosition().y;
    const int row = fit(static_cast<int>(std::lround(y / pitch)));
    if (gotoPos >= 0) {
        const float target = static_cast<float>(gotoPos) * pitch;
        // Steps at most one unit here and leaves the rest to the velocity. From y 130 to target
        // 150 the step gives 131 and the velocity 38.
        const float moved = y + std::clamp(target - y, -1.f, 1.f);
        content->transform().setAnchoredPosition({content->transform().anchoredPosition().x, moved});
        setVelocity({0, 2 * (target - moved)});
        // The target is dropped once it is the nearest row; the code below reports it and centres
        // it from the next frame on.
        if (row == gotoPos) gotoPos = -1;
        return;
    }
    if (row != curSelected) {
        curSelected = row;
        m_OnItemChanged.notify(object(), row);
    }
    if (std::abs(velocity().y) >= maxVelocity) return;
    setVelocity({0, 2 * (static_cast<float>(row) * pitch - y)});
    if (row == prevSelected) return;
    prevSelected = row;
    m_OnItemStop.notify(object(), row);
}

void Pager::onBeginDrag() {
    if (const auto* view = get<engine::ScrollView>()) startPosition = view->normalizedPosition().x;
}

void Pager::onEndDrag() {
    auto* view = get<engine::ScrollView>();
    if (!view) return;
    const engine::Vec2 now = view->normalizedPosition();
    // A page turns after less than half the way: from the left one, 0.35 is enough to go right. A
    // drag that began between 0.2 and 0.8 leaves the position alone.
    if (startPosition < 0.2f)
        view->setNormalizedPosition({now.x > 0.3f ? 1 : 0, now.y});
    else if (startPosition > 0.8f)
        view->setNormalizedPosition({now.x < 0.7f ? 0 : 1, now.y});
}
