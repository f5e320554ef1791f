/*
 * Sets the preferred width of the controls before the base class lays out both parts. Only the
 * horizontal pass does this, and only if there are at least two children.
 */
#include "game/table/BoardFold.h"

#include <algorithm>

#include "engine/Class.h"
#include "engine/Object.h"
#include "engine/Transform.h"

namespace ZQ::Game::Common {

static const auto declaration = engine::Class<BoardFold>("ZQ::Game::Common::BoardFold")
                                    .base<engine::FoldLayout>()
                                    .field("board", &BoardFold::board)
                                    .field("wide", &BoardFold::wide)
                                    .field("narrow", &BoardFold::narrow)
                                    .field("fewer", &BoardFold::fewer);

void BoardFold::arrange(int axis) {
    const auto parts = arranged();
    auto* controls = parts.size() > 1 ? parts.back()->get<engine::LayoutElement>() : nullptr;
    const engine::Vec2 room = transform().size();
    if (axis == 0 && controls) {
        // With a square board, a spacing of 20 and a room of 1700 by 1000, 680 is left. In an
        // upright room the controls get `wide`.
        float width = room.x > room.y ? std::clamp(room.x - spacing - room.y * board.x / board.y, narrow, wide) : wide;
        // If `fewer` is 700, those 680 exceed 630 and become 700.
        if (width < fewer && width > 0.9f * fewer) width = fewer;
        controls->preferred.x = width;
    }
    FoldLayout::arrange(axis);
}

}  // namespace ZQ::Game::Common
