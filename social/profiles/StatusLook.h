#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Sprite.h"

/// How the status of a player is drawn, or the one that a table asks for: its sprites by their collections.
class StatusLook {
public:
    /// None for a status that has no look.
    static const StatusLook* of(std::int32_t status);
    /// Of a table's status text; none for tables that are open to everybody.
    static const StatusLook* ofTable(std::string_view status);

    /// From "statuses", "statusStars" (for small places) or "statusFrames" (around avatars).
    engine::SpritePtr icon(const std::string& collection = "statuses") const;
    /// The plate on tables and under names.
    engine::SpritePtr badge() const;
    /// The avatar's frame in a state, "hl" or "down"; null when it has none of its own.
    engine::SpritePtr frame(std::string_view state) const;

    /// What tells it in the names of sprites, there and in the frames of states.
    const std::string_view name, frameName;
};
