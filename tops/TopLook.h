#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Sprite.h"

/// How tops and competitions show their games and places. A top's name is "top_100", "top_rich" or a game's
/// handle.
namespace TopLook {

std::string title(const std::string& top, std::string_view otherwise = {});
/// Null for a game without one.
engine::SpritePtr icon(const std::string& top);
/// "7.", and "-" for none.
std::string place(std::int32_t place);

}  // namespace TopLook
