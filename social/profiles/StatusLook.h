#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Sprite.h"

/// The sprites for the status of a player, or for the one that a table asks for.
class StatusLook {
public:
    /// Null for a status that has no look.
    static const StatusLook* of(std::int32_t status);
    /// The look for a table's status text; null for tables that are open to everybody.
    static const StatusLook* ofTable(std::string_view status);

    /// From "statuses", "statusStars" (for small places) or "statusFrames" (around avatars).
    engine::SpritePtr icon(const std::string& collection = "statuses") const;
    /// The plate on tables and under names.
    engine::SpritePtr badge() const;
    /// The avatar's frame in a state, "hl" or "down"; null when it has none of its own.
    engine::SpritePtr frame(std::string_view state) const;

    /// The status in the names of sprites: `frameName` in those of frames, `name` in all others.
    const std::string_view name, frameName;
};
