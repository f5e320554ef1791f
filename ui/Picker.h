#pragma once
#include "engine/BoundSignal.h"
#include "engine/ScrollView.h"

namespace engine {
class LayoutGroup;
}

/// A wheel: a column of rows that the player flicks. It slows down and settles with one row in the middle. A tap above
/// or below the middle turns it by one row. The view is three rows high.
class Picker : public engine::ScrollView, public engine::PointerClickHandler {
public:
    using PagerEvent = engine::BoundSignal<int>;

    PagerEvent& onItemChanged() { return m_OnItemChanged; }
    PagerEvent& onItemStop() { return m_OnItemStop; }
    /// Turn the wheel to a row, at once or smoothly. If there is no such row, the nearest one is taken.
    void SetElementImmediate(int pos);
    void SetElement(int pos);

    bool isFlinging() const override;
    void dragBegin(engine::PointerEvent& event) override;
    void dragEnd(engine::PointerEvent& event) override;
    void pointerClick(engine::PointerEvent& event) override;

    /// Its upper padding is the height of a row.
    engine::WeakRef<engine::LayoutGroup> Vlg;
    /// The wheel settles when it is slower than this.
    float maxVelocity = 10;
    /// Notified of the row in the middle whenever that changes, and of the row on which the wheel settles.
    PagerEvent m_OnItemChanged, m_OnItemStop;
    bool m_Dragging1 = false;
    int curSelected = 0, prevSelected = 0, gotoPos = -1;

protected:
    void engineAwake() override;
    void engineLateUpdate() override;
    void engineDisabled() override {
        ScrollView::engineDisabled();
        m_Dragging1 = false;
    }

private:
    float pitch() const;
    int rows() const;
    int fit(int row) const;
};

/// For a scroll view with two pages side by side: after a drag, shows one of them whole.
class Pager : public engine::Component {
public:
    void onBeginDrag();
    void onEndDrag();
    void onValueChange(engine::Vec2) {}

    float startPosition = 0;
};
