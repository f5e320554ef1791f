#pragma once
#include "engine/Action.h"
#include "engine/Selectable.h"
#include "engine/Signal.h"

namespace engine {

class ScrollView;

/// A value between two ends, set by dragging a handle. If there is a scroll view around a horizontal slider, a finger
/// that goes up or down on it moves that instead.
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
    /// The objects that show the value: `fillArea` reaches up to it, `handle` stands at it. The rectangle of each one's
    /// parent is the whole range.
    WeakRef<Object> fillArea, handle;

protected:
    void engineEnabled() override;
    void follow(const PointerEvent& event);
    void show();

private:
    float fit(float value) const;
    float grip_ = 0;  // where the handle was pressed, seen from its middle
    // scroll view that the finger may mean to move; until that is clear, the handle doesn't jump to the finger
    WeakRef<ScrollView> page_;
};

}  // namespace engine
