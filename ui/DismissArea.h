#pragma once
#include "engine/Button.h"

/// The area around a popup that needs no answer, such as a menu. A press on the area closes the popup; a drag doesn't.
class DismissArea : public engine::Button, public engine::DragHandler {
public:
    void drag(engine::PointerEvent&) override {}

protected:
    void press() override;
};
