#pragma once
#include "core/Identity.h"
#include "engine/BoundSignal.h"
#include "engine/ScrollView.h"

namespace engine {
class GridLayout;
}

/// Pages side by side, each as large as the view. A swipe turns one page at most; so do the navigation bar's commands
/// "albumLeft" and "albumRight".
class ZQVPager : public engine::ScrollView {
public:
    using PagerEvent = engine::BoundSignal<int>;

    /// Notified of the page that was reached, counted from 0.
    PagerEvent& onPageChanged() { return m_OnPageChanged; }
    void next() { turn(-1); }
    void prev() { turn(1); }
    void onNavbar(ZQEvent& event);
    /// 0 without a layout.
    float pageWidth() const;

    void dragBegin(engine::PointerEvent& event) override;
    void dragEnd(engine::PointerEvent& event) override;

    engine::WeakRef<engine::GridLayout> Glg;
    /// A release faster than this, in units a second, turns the page.
    float maxVelocity = 300;
    PagerEvent m_OnPageChanged;
    float appliedVelocity = 0;
    bool m_Dragging1 = false;
    /// The page on which the drag began. Here pages count from 0 downwards, as their positions do.
    int prevPage = 0;

protected:
    void engineAwake() override;
    void engineResized() override;
    void engineLateUpdate() override;
    void engineDisabled() override {
        ScrollView::engineDisabled();
        m_Dragging1 = false;
    }
    void engineDestroyed() override;

private:
    void turn(float way);
    int pages() const { return content ? static_cast<int>(content->children().size()) : 0; }
    int page() const;
    int fit(int page) const { return std::clamp(page, std::min(0, 1 - pages()), 0); }
};
