#pragma once
#include "engine/Button.h"

/// What lies beside something that needs no answer: a press there closes it. A drag is no press.
class DismissArea : public engine::Button, public engine::DragHandler {
public:
    void drag(engine::PointerEvent&) override {}

protected:
    void press() override;
};
