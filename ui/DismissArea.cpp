#include "ui/DismissArea.h"

#include "engine/Class.h"
#include "engine/Input.h"

static const auto declaration = engine::Class<DismissArea>("DismissArea").base<engine::Button>();

/// Blocks further presses here for a moment: a player who goes on pressing must not place a bet.
void DismissArea::press() {
    Button::press();
    engine::input().blockAfterClose();
}
