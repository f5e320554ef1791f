#pragma once
#include <vector>

#include "engine/Graphic.h"

namespace ZQ::Slot::Slots {

/// A line over the reels, with a glow around it. Its points are in cells of the window, from the lower left corner of
/// its object. Its width is in rows, and the same everywhere, even if a group above it scales cells unevenly.
class WinLine : public engine::Graphic {
public:
    void draw(engine::Painter& painter) override;

    std::vector<engine::Vec2> points;
    float width = 0.05f;

private:
    void stroke(engine::Painter& painter, const engine::Sprite& brush, float width, const engine::Color& color) const;
};

}  // namespace ZQ::Slot::Slots
