/*
 * A primary click takes the same path as a submit, so usable() guards both before press() runs the
 * action.
 */
#include "engine/Button.h"

#include "engine/Class.h"

namespace engine {

static const auto declaration = Class<Button>("engine::Button").base<Selectable>().field("click", &Button::click);

void Button::pointerClick(PointerEvent& event) {
    if (event.primary) submit();
}

void Button::submit() {
    if (usable()) press();
}

void Button::press() {
    click.call(object());
    clicked();
}

}  // namespace engine
