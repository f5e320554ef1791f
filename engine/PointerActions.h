#pragma once
#include "engine/Action.h"
#include "engine/Component.h"
#include "engine/Pointer.h"

namespace engine {

/// Binds the steps of a press on its object to operations of a view, which get the pointer event.
class PressActions : public Component,
                     public PointerEnterHandler,
                     public PointerExitHandler,
                     public PointerDownHandler,
                     public PointerMoveHandler,
                     public PointerUpHandler {
public:
    void pointerEnter(PointerEvent& event) override { enter.call(object(), &event); }
    void pointerExit(PointerEvent& event) override { exit.call(object(), &event); }
    void pointerDown(PointerEvent& event) override { down.call(object(), &event); }
    void pointerMove(PointerEvent& event) override { move.call(object(), &event); }
    void pointerUp(PointerEvent& event) override { (event.cancelled ? cancel : up).call(object(), &event); }

    Action enter, exit, down, move, up, cancel;
};

/// Binds the steps of a drag to operations of a view, as PressActions does for a press.
class DragActions : public Component,
                    public DragBeginHandler,
                    public DragHandler,
                    public DragEndHandler,
                    public DropHandler {
public:
    void dragBegin(PointerEvent& event) override { begin.call(object(), &event); }
    void drag(PointerEvent& event) override { moved.call(object(), &event); }
    void dragEnd(PointerEvent& event) override { end.call(object(), &event); }
    void drop(PointerEvent& event) override { dropped.call(object(), &event); }

    Action begin, moved, end, dropped;
};

}  // namespace engine
