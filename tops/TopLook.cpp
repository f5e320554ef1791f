#include "tops/TopLook.h"

#include <algorithm>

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
    return ZQVSpriteStorage::getSprite("gameicon", "ui_game_icon_small_" + (game < 1 ? top : std::to_string(game)));
}

std::string TopLook::digits(std::int64_t number, std::string_view pattern) {
    std::string left = std::to_string(number);
    const bool below = left.front() == '-';
    if (below) left.erase(0, 1);
    if (number == 0) left.clear();
    std::string written;  // from the right
    std::size_t end = 0;  // behind the highest digit
    for (auto sign = pattern.rbegin(); sign != pattern.rend(); ++sign) {
        if (*sign != '#' && *sign != '0') {
            written += *sign;
        } else if (!left.empty() || *sign == '0') {
            written += left.empty() ? '0' : left.back();
            if (!left.empty()) left.pop_back();
            end = written.size();
        }
    }
    if (!left.empty()) {
        written.append(left.rbegin(), left.rend());
        end = written.size();
    }
    if (below) written.insert(end, 1, '-');
    std::reverse(written.begin(), written.end());
    return written;
}

std::string TopLook::place(std::int32_t place) {
    return place ? std::to_string(place) + "." : "-";
}
