/*
 * Brings a strip of pages to rest on one page after a drag, a command or a resize. A drag notes
 * the page it began on and its release speed, while next() and prev() set a speed without a drag.
 * Each late update outside a drag picks a target from position and speed, at most one page from
 * prevPage, and steers the velocity towards it until the strip is nearly still.
 */
#include "ui/ZQVPager.h"

#include <cmath>

#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "ui/ZQNavigatorBase.h"

static const auto declaration = engine::Class<ZQVPager>("ZQVPager")
                                    .base<engine::ScrollView>()
                                    .inSomeTemplate("Glg", &ZQVPager::Glg)
                                    .field("maxVelocity", &ZQVPager::maxVelocity)
                                    .field("onPageChanged", &ZQVPager::m_OnPageChanged)
                                    .operation("next", &ZQVPager::next)
                                    .operation("prev", &ZQVPager::prev);

void ZQVPager::engineAwake() {
    ScrollView::engineAwake();
    engineResized();
    if (auto* manager = ZQEventManager::manager())
        manager->eventSign(this, ZQNavigatorBase::eventNavbar, static_cast<ZQAction>(&ZQVPager::onNavbar));
}

void ZQVPager::engineDestroyed() {
    if (auto* manager = ZQEventManager::manager()) manager->eventUnsignAll(this);
    ScrollView::engineDestroyed();
}

/// The pages get the pager's new size, and the one in view stays there. A drag ends: it began in the old size.
void ZQVPager::engineResized() {
    if (!Glg) return engine::logError("the pager '{}' has no layout Glg for its pages", object().name());
    // Read before the cell size changes, since pageWidth() is that size. If the width grows from
    // 400 to 500, a position of -800 becomes -1000, which is still page -2.
    const float before = pageWidth();
    Glg->setCellSize(transform().size());
    if (!content || before <= 0 || pageWidth() <= 0) return;
    auto& pages = content->transform();
    const engine::Vec2 at = pages.anchoredPosition();
    pages.setAnchoredPosition({at.x * pageWidth() / before, at.y});
    engineDisabled();
}

void ZQVPager::onNavbar(ZQEvent& event) {
    const std::string command = event.m_data.as<std::string>("");
    if (command == "albumRight") next();
    if (command == "albumLeft") prev();
}

void ZQVPager::turn(float way) {
    if (!content) return;
    // Just above the limit, so a late update treats it like a fast swipe: with maxVelocity 300,
    // next() gives -301.
    appliedVelocity = way * (maxVelocity + 1);
    content->transform().setAnchoredPosition(content->transform().anchoredPosition() + engine::Vec2(way, 0));
}

float ZQVPager::pageWidth() const {
    return Glg ? Glg->cellSize.x : 0;
}
// Callers first make sure of content and a positive width, as neither is checked here.
int ZQVPager::page() const {
    return static_cast<int>(std::lround(content->transform().anchoredPosition().x / pageWidth()));
}

void ZQVPager::dragBegin(engine::PointerEvent& event) {
    ScrollView::dragBegin(event);
    if (!event.primary || !running() || pageWidth() <= 0 || pages() == 0) return;
    appliedVelocity = 0;
    prevPage = fit(page());
    m_Dragging1 = true;
}

void ZQVPager::dragEnd(engine::PointerEvent& event) {
    ScrollView::dragEnd(event);
    // A drag that a resize has ended leaves no speed behind.
    if (!event.primary || !m_Dragging1) return;
    m_Dragging1 = false;
    appliedVelocity = velocity().x;
}

void ZQVPager::engineLateUpdate() {
    ScrollView::engineLateUpdate();
    const float width = pageWidth();
    if (m_Dragging1 || width <= 0 || pages() == 0) return;
    const auto sign = [](float value) { return value > 0 ? 1 : value < 0 ? -1 : 0; };
    int target = page();
    // At width 400, a release at x = -100 and speed -350 rounds to page 0, and the speed makes it
    // -1.
    if (std::abs(appliedVelocity) > maxVelocity) target += sign(appliedVelocity);
    // The speed is kept until the strip rests, so from x = -200 on the sum would be -2; measured
    // from prevPage 0, it stays -1.
    if (std::abs(target - prevPage) > 1) target = prevPage + sign(static_cast<float>(target - prevPage));
    target = fit(target);

    float speed = velocity().x;
    // Only the new speed is used; the returned position is dropped.
    engine::smoothDamp(content->transform().anchoredPosition().x, static_cast<float>(target) * width, speed, elasticity,
                       engine::world().realDelta());
    setVelocity({speed, 0});
    if (std::abs(speed) >= 1) return;
    // Compared before prevPage is overwritten below.
    const bool turned = target != prevPage;
    appliedVelocity = 0;
    prevPage = fit(page());
    if (turned) m_OnPageChanged.notify(object(), -target);
}
