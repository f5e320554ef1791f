#include "games/common/TimeBar.h"

#include <algorithm>
#include <cmath>

#include "app/ZQApplication.h"
#include "core/ZQLocalizator.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "session/ZQSession.h"

namespace timeBar {

static std::string label(const std::string& texts, std::int32_t seconds) {
    const std::string sec = ZQLocalizator::text(texts + "sec");
    if (seconds < 60) return fmt::format("{} {}", seconds, sec);
    const std::string minutes = fmt::format("{} {}", seconds / 60, ZQLocalizator::text(texts + "min"));
    return seconds % 60 ? fmt::format("{} {} {}", minutes, seconds % 60, sec) : minutes;
}

void write(const std::string& texts, std::int32_t seconds, engine::Text* full, engine::Text* half,
           engine::Text* quarter) {
    engine::setText(full, label(texts, seconds));
    engine::setText(half, label(texts, seconds / 2));
    engine::setText(quarter, label(texts, seconds / 4));
}

void fill(engine::Image* strip, float left, std::int32_t full) {
    // The table's clock began before the client heard of it, and a press must reach the server before its end.
    if (const auto* session = ZQApplication::app()->session()) left -= static_cast<float>(session->m_late) / 1000;
    // In whole seconds, since every movement needs a new frame.
    const float ratio = full > 0 ? std::clamp(1 - std::ceil(left - 0.01f) / static_cast<float>(full), 0.f, 1.f) : 0;
    if (strip) strip->transform().setAnchors({0, 0.5f}, {ratio, 0.5f});
}

}  // namespace timeBar
