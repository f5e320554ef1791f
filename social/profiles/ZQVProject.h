#pragma once
#include "core/Names.h"
#include "engine/Sprite.h"
#include "ui/ZQVObject.h"

namespace engine {
class Image;
}

/// Where a player logged on last: a network or a device.
class ZQVProject : public ZQVObject {
public:
    virtual void setProject(std::int32_t pid);
    void setUser(const ZQMUser& user);

    engine::WeakRef<engine::Image> m_tex, m_back;

protected:
    /// Null for a project without a badge.
    static engine::SpritePtr badge(std::int32_t pid);
    /// The sprite for projects without a badge.
    static engine::SpritePtr noBadge();
};

/// The same on a larger background.
class ZQVProjectBG : public ZQVProject {
public:
    void setProject(std::int32_t pid) override;

    engine::WeakRef<engine::Object> BG;
};
