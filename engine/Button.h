#pragma once
#include "engine/Action.h"
#include "engine/Selectable.h"
#include "engine/Signal.h"

namespace engine {

/// Calls `click` and then the listeners of `clicked` when it is clicked, or when Return is pressed while it has the
/// focus.
class Button : public Selectable, public PointerClickHandler, public SubmitHandler {
public:
    Signal<> clicked;
    Action click;

    void pointerClick(PointerEvent& event) override;
    void submit() override;

protected:
    virtual void press();
};

}  // namespace engine
