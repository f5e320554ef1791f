#pragma once
#include "engine/Geometry.h"
#include "engine/Object.h"

namespace engine {

/// A finger or the mouse, as told to what it touches. Places are screen pixels, origin bottom left.
class PointerEvent : public Tracked {
public:
    int id = 0;           // the first finger is 0, the mouse's left button -1, its others -2 and -3
    bool primary = true;  // a finger or the left button
    Vec2 press{0};        // where it went down
    Vec2 at{0};           // where it is now
    Vec2 moved{0};        // since it was told last
    Vec2 scrolled{0};
    bool dragging = false;
    bool cancelled = false;    // this pointerUp is no release: a drag or the system took the press away
    bool dragsAtOnce = false;  // set by dragReady: without the threshold
    bool wanders = false;      // set by dragReady: as nothing can be moved, it stays a press for longer
    bool stops = false;        // set by dragReady: it only stops what runs, and presses nothing
    WeakRef<Object> pressed;   // what took the press
    WeakRef<Object> dragged;
    WeakRef<Object> over;  // the topmost thing under it now
};

// Each step of a press goes to the first object, from what was touched upwards, that has a component for it; entering
// and leaving are told to all of them. A press ends with pointerUp, then pointerClick when it was one, then
// pointerExit.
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
/// Told every move of the mouse, and of a finger that is down; of a press, to what took it or stands above that.
struct PointerMoveHandler {
    virtual ~PointerMoveHandler() = default;
    virtual void pointerMove(PointerEvent& event) = 0;
};
/// Told to what would be dragged, just before anything is pressed.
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
