#pragma once
#include "engine/Action.h"
#include "engine/Selectable.h"
#include "engine/Signal.h"

namespace engine {

class ScrollView;

/// A value between two ends, set by dragging a handle. A finger that goes up or down on it moves the page around
/// instead, if that scrolls.
class Slider : public Selectable, public DragReadyHandler, public DragBeginHandler, public DragHandler {
public:
    float value() const { return value_; }
    virtual void setValue(float value);
    float normalized() const;

    Signal<float> changed;
    Action change;

    void pointerDown(PointerEvent& event) override;
    void pointerUp(PointerEvent& event) override;
    void dragReady(PointerEvent& event) override;
    void dragBegin(PointerEvent& event) override;
    void drag(PointerEvent& event) override;

    float value_ = 0, low = 0, high = 1;
    bool whole = false, vertical = false;
    /// Each lies in a rectangle that is the value's range.
    WeakRef<Object> fillArea, handle;

protected:
    void engineEnabled() override;
    void follow(const PointerEvent& event);
    void show();

private:
    float fit(float value) const;
    float grip_ = 0;            // where the handle was taken, seen from its middle
    WeakRef<ScrollView> page_;  // that the finger may mean: until it is clear, the handle doesn't jump to it
};

}  // namespace engine
