/*
 * Picks a banner by name when the object awakes: it reads the target's name from the ZQVRoot on
 * "Canvas" and searches the sprites. Without the canvas, root or image, nothing is changed.
 */
#include "ui/ZQVBanner.h"

#include "app/ZQVRoot.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/World.h"

static const auto declaration = engine::Class<ZQVBanner>("ZQVBanner")
                                    .base<ZQVObject>()
                                    .field("m_sprites", &ZQVBanner::m_sprites)
                                    .inSomeTemplate("m_image", &ZQVBanner::m_image);

void ZQVBanner::engineAwake() {
    const engine::Object* canvas = engine::world().find("Canvas");
    const auto* root = canvas ? canvas->get<ZQVRoot>() : nullptr;
    if (!root || !m_image) return;
    // The name need only contain the text: target "a" also matches "banner_ab". The loop goes on
    // after a match, so order matters.
    for (const engine::SpritePtr& sprite : m_sprites)
        if (sprite && sprite->name.find("banner_" + root->m_targetName) != std::string::npos)
            m_image->setOverrideSprite(sprite);
}
