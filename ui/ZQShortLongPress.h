/*
 * Turns pointer events into short and long presses by means of one time stamp, m_pressStart.
 * Pressing sets it, and the release or engineUpdate(), whichever comes first, uses it up. A long
 * press therefore fires while the pointer is still down.
 */
#pragma once
#include <cstdint>
#include <vector>

#include "engine/Action.h"
#include "engine/Component.h"
#include "engine/Pointer.h"

/// Tells short presses on its object from those held for a second. Leaving it, or coming back, cancels the press.
class ZQShortLongPress : public engine::Component,
                         public engine::PointerDownHandler,
                         public engine::PointerUpHandler,
                         public engine::PointerEnterHandler,
                         public engine::PointerExitHandler {
public:
    void OnPress(bool pressed);
    void OnDragOver(engine::Object*) { m_pressStart = 0; }
    void OnDragOut(engine::Object*) { m_pressStart = 0; }

    void pointerDown(engine::PointerEvent& event) override {
        if (event.primary) OnPress(true);
    }
    // A cancelled release counts as leaving the object, so no short press comes of it.
    void pointerUp(engine::PointerEvent& event) override { event.cancelled ? OnDragOut(event.over) : OnPress(false); }
    void pointerEnter(engine::PointerEvent& event) override { OnDragOver(event.over); }
    void pointerExit(engine::PointerEvent& event) override { OnDragOut(event.over); }

    std::vector<engine::Action> onShortPress, onLongPress;
    std::int64_t m_pressStart = 0;  // 0: no press

protected:
    void engineUpdate() override;
    // Otherwise a press begun before could count as long once the object is enabled again.
    void engineDisabled() override { m_pressStart = 0; }

private:
    void call(const std::vector<engine::Action>& actions);
};
