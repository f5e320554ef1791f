#include "ui/DismissArea.h"

#include "engine/Class.h"
#include "engine/Input.h"

static const auto declaration = engine::Class<DismissArea>("DismissArea").base<engine::Button>();

/// Who presses on places no bet.
void DismissArea::press() {
    Button::press();
    engine::input().blockAfterClose();
}
