#include "ui/ZQVAnimBase.h"

#include <limits>

#include "app/ZQVRoot.h"
#include "ui/ZQVLayout.h"

namespace ZQ::Modules::Navigator {

void ZQVAnimBase::zqStart() {
    if (!(length > 0)) length = std::numeric_limits<float>::min();
    onZqStart();
}

bool ZQVAnimBase::zqUpdate(float dt) {
    curTime += dt;
    onZqUpdate(std::min(curTime / length, 1.f));
    return curTime >= length;
}

void ZQVAnimSlide::onZqUpdate(float t) {
    if (m_layout) put(*m_layout, start_ + (end_ - start_) * t);
}

void ZQVAnimSlide::put(ZQVLayout& layout, float widths) {
    if (!layout.object().parent()) return;
    engine::Placement& moved = layout.place();
    engine::Vec3 position = moved.position();
    // The felt goes on over the display's cut-outs, on both sides.
    const auto* root = ZQVRoot::current();
    const float cutout = root ? root->horizontalCutout : 0;
    const float width = layout.object().parent()->place().width() + 2 * cutout;
    position.x = width * widths;
    moved.setPosition(position);
}

}  // namespace ZQ::Modules::Navigator
