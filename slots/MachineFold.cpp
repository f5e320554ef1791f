/*
 * Switches a machine between its upright and its wide arrangement and, in a wide window, aligns
 * the controls with the reels' frame. engineResized() swaps parts and padding only when the
 * orientation changes, then lets the base class lay out. arrange() corrects the controls' vertical
 * place after the base class has placed everything.
 */
#include "slots/MachineFold.h"

#include <algorithm>
#include <utility>

#include "engine/Class.h"
#include "engine/Object.h"
#include "engine/Transform.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<MachineFold>("ZQ::Slot::Slots::MachineFold")
                                    .base<ZQ::Game::Common::BoardFold>()
                                    .field("m_upright", &MachineFold::m_upright)
                                    .field("m_sideways", &MachineFold::m_sideways)
                                    .field("m_frame", &MachineFold::m_frame)
                                    .field("framed", &MachineFold::framed);

void MachineFold::engineResized() {
    const bool sideways = transform().width() > transform().height();
    if (std::exchange(sideways_, sideways) != sideways) {
        for (const auto& part : m_upright) part->setActive(!sideways);
        for (const auto& part : m_sideways) part->setActive(sideways);
        // `framed` holds whichever padding is not in use, so a second swap restores the first.
        // Swapping without a change of orientation would mix them up.
        std::swap(arranged().back()->get<engine::ColumnLayout>()->padding, framed);
    }
    BoardFold::engineResized();
}

void MachineFold::arrange(int axis) {
    BoardFold::arrange(axis);
    if (axis == 0 || !sideways_) return;
    const auto parts = arranged();
    const engine::Vec2 fits = parts.front()->transform().size() / board;
    const float scale = std::min(fits.x, fits.y), room = transform().height();
    const engine::Transform& reels = m_frame->transform();
    const float height = std::max(scale * reels.height(), engine::sizeHintOf(*parts.back(), 1).min);
    // With room 600, height 400, scale 0.5 and the frame 40 above the board's middle, the top is
    // 100 - 20 = 80.
    const float top = (room - height) / 2 - scale * reels.anchoredPosition().y;
    // If the controls are higher than the room, both bounds are 0 and they begin at the top.
    put(*parts.back(), 1, std::clamp(top, 0.f, std::max(0.f, room - height)), height);
}

}  // namespace ZQ::Slot::Slots
