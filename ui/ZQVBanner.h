#pragma once
#include "engine/Sprite.h"
#include "ui/ZQVObject.h"

namespace engine {
class Image;
}

/// Shows the build target's own banner: the last of its sprites called "banner_" and the target's name.
class ZQVBanner : public ZQVObject {
public:
    std::vector<engine::SpritePtr> m_sprites;
    engine::WeakRef<engine::Image> m_image;

protected:
    void engineAwake() override;
};
