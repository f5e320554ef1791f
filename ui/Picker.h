#pragma once
#include "engine/BoundSignal.h"
#include "engine/ScrollView.h"

namespace engine {
class LayoutGroup;
}

/// A wheel: a column of rows that is flicked, slows down and settles with one of them in its middle. A tap above or
/// below the middle goes one row on. The view is three rows high.
class Picker : public engine::ScrollView, public engine::PointerClickHandler {
public:
    using PagerEvent = engine::BoundSignal<int>;

    PagerEvent& onItemChanged() { return m_OnItemChanged; }
    PagerEvent& onItemStop() { return m_OnItemStop; }
    /// At once, or smoothly; to the nearest row there is.
    void SetElementImmediate(int pos);
    void SetElement(int pos);

    bool isFlinging() const override;
    void dragBegin(engine::PointerEvent& event) override;
    void dragEnd(engine::PointerEvent& event) override;
    void pointerClick(engine::PointerEvent& event) override;

    /// Its upper padding is the height of a row.
    engine::WeakRef<engine::LayoutGroup> Vlg;
    /// The wheel settles when it is slower.
    float maxVelocity = 10;
    /// Told the row in the middle whenever it is another one, and the one it settles on.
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

/// Of two pages side by side, shows one after a drag.
class Pager : public engine::Component {
public:
    void onBeginDrag();
    void onEndDrag();
    void onValueChange(engine::Vec2) {}

    float startPosition = 0;
};
