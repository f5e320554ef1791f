/*
 * Turns a top's name into its title and icon, and a place into text.
 */
#include "tops/TopLook.h"

#include "app/ZQConfig.h"
#include "core/ZQLocalizator.h"
#include "services/ZQVSpriteStorage.h"

using ZQ::Modules::Prefab::ZQVSpriteStorage;

std::string TopLook::title(const std::string& top, std::string_view otherwise) {
    if (top == "top_100") return ZQLocalizator::text("top.top100", "Top 100");
    if (top == "top_rich") return ZQLocalizator::text("top.rich", "Richest");
    return ZQLocalizator::text("top." + top, otherwise);
}

engine::SpritePtr TopLook::icon(const std::string& top) {
    const std::int32_t game = ZQConfig::gameId(top);
    // A name without a positive game id completes the key itself, as in
    // "ui_game_icon_small_top_rich"; id 7 gives "ui_game_icon_small_7".
    return ZQVSpriteStorage::getSprite("gameicon", "ui_game_icon_small_" + (game < 1 ? top : std::to_string(game)));
}

std::string TopLook::place(std::int32_t place) {
    return place ? std::to_string(place) + "." : "-";
}
