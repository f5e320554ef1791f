/*
 * Declares the touch handler of a piece, whose drag may end through dragEnd() or drop(). Both lead
 * to release(), each with its own least distance, and from there to swapAttempt() or putBack().
 * These private steps rely on the checks in isDragged().
 */
#pragma once
#include "engine/Component.h"
#include "engine/Pointer.h"

namespace ZQ::Match3 {

class ZQVMatch3Cell;
class ZQVMatch3Field;

/// Handles touches of a piece. A tap chooses it. A drag moves it along, and swaps it with the neighbour in that
/// direction.
class ZQVMatch3CellButton : public engine::Component,
                            public engine::PointerDownHandler,
                            public engine::PointerClickHandler,
                            public engine::DragBeginHandler,
                            public engine::DragHandler,
                            public engine::DragEndHandler,
                            public engine::DropHandler {
public:
    void pointerDown(engine::PointerEvent&) override {}
    void pointerClick(engine::PointerEvent& event) override;
    void dragBegin(engine::PointerEvent& event) override;
    void drag(engine::PointerEvent& event) override;
    void dragEnd(engine::PointerEvent& event) override { release(event, 7); }
    // A drop asks for a longer drag than dragEnd(): 8 pixels are enough for 7 but not for 10.
    void drop(engine::PointerEvent& event) override { release(event, 10); }

protected:
    void engineAwake() override;

private:
    bool isDragged() const;
    void release(engine::PointerEvent& event, float threshold);
    void swapAttempt(engine::Vec2 by);
    void putBack();

    // Both are looked up among the objects above when the component awakes, so the button must lie
    // below its piece and field.
    engine::WeakRef<ZQVMatch3Cell> m_cell;
    engine::WeakRef<ZQVMatch3Field> m_field;
    // Where the finger went down. Drag distances are measured from here, not from the previous
    // event.
    engine::Vec2 m_positionBegin{0};
};

}  // namespace ZQ::Match3
