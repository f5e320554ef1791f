#pragma once
#include "engine/Component.h"
#include "engine/Signal.h"

/// Tells when its object's rectangle has another size.
class ZQVWindowChange : public engine::Component {
public:
    engine::Signal<> windowResizeEvent;

protected:
    void engineResized() override { windowResizeEvent(); }
};
