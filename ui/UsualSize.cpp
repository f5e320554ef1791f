/*
 * Spreads the anchors evenly around the parent's middle: a scale of 0.5 gives 0.25 to 0.75.
 */
#include "ui/UsualSize.h"

#include "app/ZQVRoot.h"
#include "engine/Class.h"

static const engine::Class<UsualSize> declaration("UsualSize");

void UsualSize::engineUpdate() {
    const engine::Vec2 half(ZQVRoot::barSceneScale() / 2);
    transform().setAnchors(0.5f - half, 0.5f + half);
}
