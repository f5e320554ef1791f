#include "ui/BoardFrame.h"

#include "engine/Class.h"

static const auto declaration =
    engine::Class<BoardFrame>("BoardFrame").field("wide", &BoardFrame::wide).field("pad", &BoardFrame::pad);

float BoardFrame::scaleOf(engine::Vec2 size) const {
    const engine::Vec2 room = place().size() / size;
    return std::max(0.01f, std::min(room.x, room.y));
}

void BoardFrame::fit() {
    if (object().children().empty()) return;
    engine::Placement& board = object().children().front()->place();
    if (upright_.x <= 0) upright_ = board.size();
    engine::Vec2 size = upright_;
    for (const engine::Vec2 other : {wide, pad})
        if (other.x > 0 && scaleOf(other) > scaleOf(size)) size = other;
    board.setSize(size);
    board.setScale(engine::Vec3(scaleOf(size)));
}
