#pragma once
#include "engine/Component.h"
#include "engine/Signal.h"

/// Tells when its object's rectangle has another size.
class ZQVWindowChange : public engine::Component {
public:
    engine::Signal<> windowResizeEvent;
    /// The latest one made.
    static inline engine::WeakRef<ZQVWindowChange> instance;

protected:
    void engineAwake() override { instance = this; }
    void engineResized() override { windowResizeEvent(); }
};
