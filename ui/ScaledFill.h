#pragma once
#include "engine/Transform.h"

/// Fills the parent's height, and its width between two fractions. All inside is drawn `scale` times as large.
inline void fillScaled(engine::Transform& place, float scale, float from = 0, float to = 1) {
    const engine::Vec2 middle((from + to) / 2, 0.5f), half = engine::Vec2(to - from, 1) / (2 * scale);
    place.setAnchors(middle - half, middle + half);
    place.setScale(engine::Vec3(scale));
}
