#include "ui/EdgeToEdge.h"

#include "app/ZQVRoot.h"
#include "engine/Class.h"

static const auto declaration =
    engine::Class<EdgeToEdge>("EdgeToEdge").field("top", &EdgeToEdge::top).field("bottom", &EdgeToEdge::bottom);

void EdgeToEdge::engineAwake() {
    low_ = transform().offsetMin();
    high_ = transform().offsetMax();
}

/// The root keeps the scenes clear of the cut-outs. So the size changes whenever these do, and this is called.
void EdgeToEdge::engineResized() {
    const auto* root = ZQVRoot::current();
    if (!root) return;
    const engine::Vec2 by(root->horizontalCutout, root->verticalCutout);
    transform().setOffsets(low_ - by * engine::Vec2(1, bottom), high_ + by * engine::Vec2(1, top));
}
