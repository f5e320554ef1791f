/*
 * Decides by the time since the press began whether the short or the long actions run.
 */
#include "ui/ZQShortLongPress.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"

static const auto declaration = engine::Class<ZQShortLongPress>("ZQShortLongPress")
                                    .field("onShortPress", &ZQShortLongPress::onShortPress)
                                    .field("onLongPress", &ZQShortLongPress::onLongPress);

constexpr std::int64_t longPress = 1000;  // ms

void ZQShortLongPress::OnPress(bool pressed) {
    if (pressed) {
        m_pressStart = ZQCommon::now();
        return;
    }
    // Zero means that the press was cancelled or has already counted as long.
    const std::int64_t start = std::exchange(m_pressStart, 0);
    if (start && ZQCommon::now() - start < longPress) call(onShortPress);
}

void ZQShortLongPress::engineUpdate() {
    if (!m_pressStart || ZQCommon::now() - m_pressStart < longPress) return;
    // Cleared first, so that neither the next update nor the release counts this press again.
    m_pressStart = 0;
    call(onLongPress);
}

void ZQShortLongPress::call(const std::vector<engine::Action>& actions) {
    // Runs over a copy, so an action may change the list.
    for (const engine::Action& action : std::vector(actions)) action.call(object());
}
