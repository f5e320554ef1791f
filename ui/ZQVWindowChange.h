#pragma once
#include "engine/Component.h"
#include "engine/Signal.h"

/// Notifies of each new size of its object's rectangle.
class ZQVWindowChange : public engine::Component {
public:
    engine::Signal<> windowResizeEvent;
    /// The latest one that was created.
    static inline engine::WeakRef<ZQVWindowChange> instance;

protected:
    void engineAwake() override { instance = this; }
    void engineResized() override { windowResizeEvent(); }
};
