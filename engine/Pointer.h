#pragma once
#include "engine/Geometry.h"
#include "engine/Object.h"

namespace engine {

/// A finger or a mouse button, and what it does. Places are screen pixels, counted from the bottom left.
class PointerEvent : public Tracked {
public:
    int id = 0;           // the first finger is 0, the mouse's left button -1, its others -2 and -3
    bool primary = true;  // a finger or the left button
    Vec2 press{0};        // where it went down
    Vec2 at{0};           // where it is now
    Vec2 moved{0};        // by how much it has moved since the last event
    Vec2 scrolled{0};
    bool dragging = false;
    bool cancelled = false;    // for pointerUp: it was no release, but a drag or the system took the press away
    bool dragsAtOnce = false;  // set by dragReady: the drag begins at once, without the threshold
    bool wanders = false;      // set by dragReady: nothing can be dragged, so a press may move further and still counts
    bool stops = false;        // set by dragReady: the press only stops what is scrolling, and reaches nothing
    WeakRef<Object> pressed;   // the object that took the press
    WeakRef<Object> dragged;
    WeakRef<Object> over;  // the topmost object under it now
};

// Components implement these to receive presses. Each step goes to the first object, from the touched one upwards, that
// has a component for it; entering and leaving go to all of them. A press ends with pointerUp, then pointerClick if it
// was a click, then pointerExit.
struct PointerEnterHandler {
    virtual ~PointerEnterHandler() = default;
    virtual void pointerEnter(PointerEvent& event) = 0;
};
struct PointerExitHandler {
    virtual ~PointerExitHandler() = default;
    virtual void pointerExit(PointerEvent& event) = 0;
};
struct PointerDownHandler {
    virtual ~PointerDownHandler() = default;
    virtual void pointerDown(PointerEvent& event) = 0;
};
struct PointerUpHandler {
    virtual ~PointerUpHandler() = default;
    virtual void pointerUp(PointerEvent& event) = 0;
};
struct PointerClickHandler {
    virtual ~PointerClickHandler() = default;
    virtual void pointerClick(PointerEvent& event) = 0;
};
/// Receives every move of the mouse, and of a finger that is down. During a press the moves go to the object that took
/// it, or to the nearest one above that has this.
struct PointerMoveHandler {
    virtual ~PointerMoveHandler() = default;
    virtual void pointerMove(PointerEvent& event) = 0;
};
/// Called on the object that would be dragged, just before pointerDown.
struct DragReadyHandler {
    virtual ~DragReadyHandler() = default;
    virtual void dragReady(PointerEvent& event) = 0;
};
struct DragBeginHandler {
    virtual ~DragBeginHandler() = default;
    virtual void dragBegin(PointerEvent& event) = 0;
};
struct DragHandler {
    virtual ~DragHandler() = default;
    virtual void drag(PointerEvent& event) = 0;
};
struct DragEndHandler {
    virtual ~DragEndHandler() = default;
    virtual void dragEnd(PointerEvent& event) = 0;
};
struct DropHandler {
    virtual ~DropHandler() = default;
    virtual void drop(PointerEvent& event) = 0;
};
struct ScrollHandler {
    virtual ~ScrollHandler() = default;
    virtual void scroll(PointerEvent& event) = 0;
};
struct FocusHandler {
    virtual ~FocusHandler() = default;
    virtual void focusGained() = 0;
    virtual void focusLost() = 0;
};
struct SubmitHandler {
    virtual ~SubmitHandler() = default;
    virtual void submit() = 0;
};

}  // namespace engine
