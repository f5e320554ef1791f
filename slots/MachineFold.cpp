#include "slots/MachineFold.h"

#include "engine/Class.h"
#include "engine/Object.h"
#include "engine/Placement.h"

namespace ZQ::Slot::Slots {

static const auto description = engine::Class<MachineFold>("ZQ::Slot::Slots::MachineFold").base<engine::FoldLayout>();

void MachineFold::arrange(int axis) {
    const auto parts = arranged();
    auto* controls = parts.size() > 1 ? parts.back()->get<engine::LayoutElement>() : nullptr;
    if (axis == 0 && controls) {
        const float left = place().width() - spacing - place().height() * board.x / board.y;
        controls->preferred.x = left < 0.9f * wide ? narrow : wide;
    }
    FoldLayout::arrange(axis);
}

}  // namespace ZQ::Slot::Slots
