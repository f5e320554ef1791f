/*
 * Scales the board evenly by the tighter direction, at each enable and resize.
 */
#include "slots/bonus/BoardFrame.h"

#include "engine/Class.h"

namespace ZQ::Slot::Bonus {

static const auto description =
    engine::Class<BoardFrame>("ZQ::Slot::Bonus::BoardFrame").field("wide", &BoardFrame::wide);

void BoardFrame::fit() {
    if (object().children().empty()) return;
    engine::Placement& board = object().children().front()->place();
    if (wide.x > 0) {
        // The board's own size is kept before `wide` first replaces it, so that a later upright
        // fit can restore it.
        if (upright_.x <= 0) upright_ = board.size();
        board.setSize(place().width() > place().height() ? wide : upright_);
    }
    const engine::Vec2 room = place().size() / board.size();
    board.setScale(engine::Vec3(std::max(0.01f, std::min(room.x, room.y))));
}

}  // namespace ZQ::Slot::Bonus
