#pragma once
#include "engine/Button.h"

/// The area around something that needs no answer. A press here closes that; a drag doesn't.
class DismissArea : public engine::Button, public engine::DragHandler {
public:
    void drag(engine::PointerEvent&) override {}

protected:
    void press() override;
};
