/*
 * Draws a line through points as a strip of textured quads. draw() has stroke() lay the glow
 * first, four times as wide, and then the line over it. stroke() finds an offset to the line's
 * edge at each point, then joins neighbouring points into quads.
 */
#include "slots/WinLine.h"

#include <array>

#include "engine/Class.h"
#include "engine/Painter.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<WinLine>("ZQ::Slot::Slots::WinLine").base<engine::Graphic>();

void WinLine::draw(engine::Painter& painter) {
    const auto line = engine::sprites::find("slots/line"), glow = engine::sprites::find("slots/line_glow");
    if (points.size() < 2 || !line || !glow) return;
    stroke(painter, *glow, width * 4, color());
    stroke(painter, *line, width, color());
}

/// Draws the parts of the line, with the brush's image across each. Neighbouring parts share an edge, which halves the
/// angle between them.
void WinLine::stroke(engine::Painter& painter, const engine::Sprite& brush, float width,
                     const engine::Color& color) const {
    using engine::Vec2;
    // Directions and widths are worked out in world scale, and the division by `cell` below turns
    // each offset back into cells.
    const Vec2 cell(transform().worldScale());
    const auto across = [](Vec2 along) { return glm::normalize(Vec2(-along.y, along.x)); };
    std::vector<Vec2> edge(points.size());
    for (std::size_t i = 0; i < points.size(); ++i) {
        const std::size_t before = i ? i - 1 : 0, after = std::min(i + 1, points.size() - 1);
        // An end point has one neighbour, so `in` and `out` are both its only part, and the line
        // ends square.
        const Vec2 in = (points[i ? i : 1] - points[before]) * cell,
                   out = (points[after] - points[i + 1 < points.size() ? i : i - 1]) * cell;
        const Vec2 middle = glm::normalize(across(in) + across(out));
        // At a right-angled bend the dot product is 0.71, so the offset grows to 1.41 half-widths
        // and the parts keep their width. The floor of 0.4 stops sharp bends at 2.5 half-widths.
        edge[i] = middle * (width / 2 * cell.y / std::max(0.4f, glm::dot(middle, across(in)))) / cell;
    }
    const engine::Rect f = brush.uv();
    const float x = f.center().x;
    const std::array<Vec2, 4> uv{Vec2{x, f.top()}, {x, f.y}, {x, f.y}, {x, f.top()}};
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const std::array<Vec2, 4> corners{points[i] - edge[i], points[i] + edge[i], points[i + 1] + edge[i + 1],
                                          points[i + 1] - edge[i + 1]};
        painter.quad(brush.texture->handle(), corners, uv, color);
    }
}

}  // namespace ZQ::Slot::Slots
