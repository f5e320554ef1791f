/*
 * Maps a player's status, or the status text of a table, to the name parts from which the names of
 * sprites are built. The looks are static constants, so the pointers stay valid and callers don't
 * own them. ofTable() goes through of(), so both ways lead to the same objects.
 */
#include "social/profiles/StatusLook.h"

#include "models/ZQMUser.h"
#include "services/ZQVSpriteStorage.h"

const StatusLook* StatusLook::of(std::int32_t status) {
    static constexpr StatusLook ordinary{"ordinary", "ordinary"}, club{"club", "club"}, vip{"vip", "vip"},
        priviledge{"priviledge", ""}, gold{"vip_gold", "gold"}, platinum{"vip_platinum", "pt"};
    switch (status) {
        case ZQMUser::statusNone:
        case ZQMUser::statusOrdinary: return &ordinary;
        case ZQMUser::statusClub:
        case ZQMUser::statusClubEu: return &club;
        case ZQMUser::statusVip:
        case ZQMUser::statusVipEu: return &vip;
        case ZQMUser::statusPriveledge: return &priviledge;
        case ZQMUser::statusGold: return &gold;
        case ZQMUser::statusPlatinum: return &platinum;
        default: return nullptr;
    }
}

const StatusLook* StatusLook::ofTable(std::string_view status) {
    // Only the part before the first colon counts: "10:x" gives "10". Without a colon, find()
    // returns npos and the whole text is kept.
    const std::string_view first = status.substr(0, status.find(':'));
    for (const auto& [text, asked] : {std::pair{"3", ZQMUser::statusVip},
                                      {"5", ZQMUser::statusClub},
                                      {"9", ZQMUser::statusGold},
                                      {"10", ZQMUser::statusPlatinum}})
        if (first == text) return of(asked);
    return nullptr;
}

engine::SpritePtr StatusLook::icon(const std::string& collection) const {
    return ZQVSpriteStorage::getSprite(collection, fmt::format("ui_navbar_icon_status_{}", name));
}

engine::SpritePtr StatusLook::badge() const {
    return ZQVSpriteStorage::getSprite("statusTable", fmt::format("table_icon_status_{}", name));
}

engine::SpritePtr StatusLook::frame(std::string_view state) const {
    // The look for statusPriveledge has an empty frameName, so it has an icon and a badge but no
    // frame.
    if (frameName.empty()) return nullptr;
    return ZQVSpriteStorage::getSprite("statusFrames", fmt::format("avatar_frame_status_{}_{}", frameName, state));
}
