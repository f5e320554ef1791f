#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Sprite.h"

/// How tops and competitions show their games and their numbers. A top's name is "top_100", "top_rich" or a game's
/// handle.
namespace TopLook {

std::string title(const std::string& top, std::string_view otherwise = {});
/// Null for a game without one.
engine::SpritePtr icon(const std::string& top);
/// Digits fill a pattern like "### ##0" from the right: "#" stays empty without one, "0" shows 0. Blanks are always
/// written, and digits that find no place stand in front.
std::string digits(std::int64_t number, std::string_view pattern);
/// "7.", and "-" for none.
std::string place(std::int32_t place);

}  // namespace TopLook
