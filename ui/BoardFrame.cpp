/*
 * Scales a board to the largest size that fits its frame, each time the frame is enabled or
 * resized. fit() tries each size of the board in the whole room, below the back button and beside
 * it, and applies a candidate as soon as it beats the best so far. taken() tells it how much room
 * the button needs.
 */
#include "ui/BoardFrame.h"

#include "engine/Class.h"
#include "engine/Object.h"

static const auto declaration = engine::Class<BoardFrame>("BoardFrame")
                                    .field("wide", &BoardFrame::wide)
                                    .field("pad", &BoardFrame::pad)
                                    .field("corner", &BoardFrame::corner);

/// How far the window's back button reaches into the frame, from the left and from above.
engine::Vec2 BoardFrame::taken() const {
    constexpr float gap = 12;
    // Without `corner` there is no window to search, so nothing is taken and the three places in
    // fit() are the same.
    const engine::Object* window = corner ? object().parent() : nullptr;
    while (window && !window->child("backButton")) window = window->parent();
    if (!window) return engine::Vec2(0);
    const engine::Rect own = transform().rect(), exit = window->child("backButton")->transform().boundsIn(transform());
    // With y pointing up, a frame that starts at x -500 and a button that ends at -420 give 80 +
    // 12 = 92. A button outside the frame would give a negative number, which becomes 0.
    return glm::max(engine::Vec2(0), engine::Vec2(exit.right() + gap - own.x, own.top() - exit.y + gap));
}

void BoardFrame::fit() {
    if (object().children().empty()) return;
    engine::Transform& board = object().children().front()->transform();
    // Remembered once, because setSize() below overwrites the board's size and a later fit() would
    // start from the wrong one.
    if (upright_.x <= 0) upright_ = board.size();
    const engine::Vec2 room = transform().size(), exit = taken();
    float scale = 0;
    for (const engine::Vec2 size : {upright_, wide, pad})
        for (const engine::Vec2 free : {engine::Vec2(0), engine::Vec2(0, exit.y), engine::Vec2(exit.x, 0)}) {
            if (size.x <= 0) continue;
            // A room of 1000 x 600 and a board of 500 x 400 give 2 and 1.5; the smaller one fits
            // both ways.
            const engine::Vec2 fits = (room - free) / size;
            const float large = std::max(0.01f, std::min(fits.x, fits.y));
            // The space left of and above the board when it stands in the middle of what `free`
            // leaves. If both are smaller than the button's reach, the board would cover the
            // button and is skipped; the 1 absorbs rounding.
            const engine::Vec2 before = (room - size * large + free) / 2.f;
            // Beside the back button the board stands off the middle: only for a clearly larger board is that worth it.
            if (large <= (free.x > 0 ? 1.1f * scale : scale) || (before.x + 1 < exit.x && before.y + 1 < exit.y))
                continue;
            scale = large;
            board.setSize(size);
            board.setScale(engine::Vec3(large));
            // Half of the kept space moves the board to the middle of the rest, to the right or
            // down.
            if (corner) board.setAnchoredPosition({free.x / 2, -free.y / 2});
        }
}
