/*
 * Runs a transition by the time elapsed, and slides layouts sideways. Positions are counted in
 * widths of the layout's place, 0 being its centred position, and are turned into coordinates at
 * each step.
 */
#include "ui/ZQVAnimBase.h"

#include <limits>

#include "app/ZQVRoot.h"
#include "ui/ZQVLayout.h"

namespace ZQ::Modules::Navigator {

void ZQVAnimBase::zqStart() {
    // Keeps the division in zqUpdate() valid for a length of zero, a negative one or NaN.
    if (!(length > 0)) length = std::numeric_limits<float>::min();
    onZqStart();
}

bool ZQVAnimBase::zqUpdate(float dt) {
    curTime += dt;
    onZqUpdate(std::min(curTime / length, 1.f));
    return curTime >= length;
}

void ZQVAnimSlide::onZqStart() {
    // Without a given start, the slide begins where the layout stands.
    if (!start_) start_ = m_layout ? beside(*m_layout) : 0;
    onZqUpdate(0);
}

void ZQVAnimSlide::onZqUpdate(float t) {
    const float start = start_.value_or(0);
    // From 1 to 0, a quarter of the time gives 0.75 widths.
    if (m_layout) put(*m_layout, start + (end_ - start) * t);
}

/// The width of a layout's place and of the cut-outs on both sides of it, since the background covers these, too.
static float widthOf(const ZQVLayout& layout) {
    const engine::Object* place = layout.object().parent();
    const auto* root = ZQVRoot::current();
    return place ? place->transform().width() + 2 * (root ? root->horizontalCutout : 0) : 0;
}

void ZQVAnimSlide::put(ZQVLayout& layout, float widths) {
    if (!layout.object().parent()) return;
    engine::Transform& moved = layout.transform();
    engine::Vec3 position = moved.position();
    position.x = widthOf(layout) * widths;
    moved.setPosition(position);
}

float ZQVAnimSlide::beside(const ZQVLayout& layout) {
    const float width = widthOf(layout);
    // The reverse of put().
    return width > 0 ? layout.transform().position().x / width : 0;
}

}  // namespace ZQ::Modules::Navigator
