/*
 * Moves one outline over a game's buttons. step() is meant to be called at intervals and keeps no
 * position of its own: it finds the current button by asking which one is outlined. The outline's
 * state on the buttons is therefore the state of the whole walk.
 */
#include "slots/bonus/Highlight.h"

#include <algorithm>

#include "engine/Text.h"
#include "game/table/ZQGameButton.h"

namespace ZQ::Slot::Bonus {

using Common::ZQGameButton;

void Highlight::outline(const ZQGameButton& button, bool on) {
    if (engine::Object* frame = button.object().child("Frame"))
        frame->setActive(on);
    else if (auto* outline = button.object().find<engine::Outline>())
        outline->setEnabled(on);
}

bool Highlight::isOutlined(const ZQGameButton& button) {
    if (const engine::Object* frame = button.object().child("Frame")) return frame->active();
    const auto* outline = button.object().find<engine::Outline>();
    return outline && outline->enabled();
}

void Highlight::only(const ZQGameButton* button) {
    for (const auto& other : buttons)
        if (other) outline(*other, other.get() == button);
}

void Highlight::reset(bool first) {
    only(first && !buttons.empty() ? buttons.front().get() : nullptr);
}

void Highlight::step() {
    const auto touched = std::find_if(buttons.begin(), buttons.end(),
                                      [](const auto& button) { return button && button->isPointerEnter(); });
    // The walk pauses here. The touched button keeps whatever outline it has.
    if (touched != buttons.end()) {
        for (const auto& other : buttons)
            if (other && other.get() != touched->get()) outline(*other, false);
        return;
    }
    const auto usable = [](const auto& button) { return button && button->isEnable(); };
    // An outlined button that has been disabled isn't found. Its outline goes when only() lights
    // another.
    auto now = std::find_if(buttons.begin(), buttons.end(),
                            [&](const auto& button) { return usable(button) && isOutlined(*button); });
    if (now == buttons.end())
        now = buttons.begin();
    else
        outline(**now, false);
    if (now == buttons.end()) return;
    auto next = std::find_if(now + 1, buttons.end(), usable);
    // Wraps around: with button 2 of 0 to 3 outlined and 3 disabled, the search goes on at 0 and
    // 1. If it finds nothing it returns `now`, and nothing is lit in this step.
    if (next == buttons.end()) next = std::find_if(buttons.begin(), now, usable);
    if (next != now && usable(*next)) only(next->get());
}

}  // namespace ZQ::Slot::Bonus
