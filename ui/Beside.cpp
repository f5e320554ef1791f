#include "ui/Beside.h"

#include "engine/Class.h"
#include "engine/Input.h"

static const auto declaration = engine::Class<Beside>("Beside").base<engine::Button>();

/// Who presses on places no bet.
void Beside::press() {
    Button::press();
    engine::input().closed();
}
