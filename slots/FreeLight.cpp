/*
 * Fades a layer in and out and keeps its rays centred on the reels. shine() starts change(), which
 * moves the opacity frame by frame, or calls settle() to set the final value at once if no fade
 * can run. Independently of that, each late update fits the rays to the present layout.
 */
#include "slots/FreeLight.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/World.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<FreeLight>("ZQ::Slot::Slots::FreeLight")
                                    .field("m_reels", &FreeLight::m_reels)
                                    .field("m_rays", &FreeLight::m_rays);

void FreeLight::prepare() {
    const auto* rays = m_rays->get<engine::Image>();
    if (rays && rays->sprite()) rays->sprite()->texture->prepare();
}

void FreeLight::shine(bool on) {
    if (on == std::exchange(shines_, on)) return;
    stopRoutine("change");
    // change() deactivates the object after fading out, so it has to be active again before fading
    // in.
    if (on) object().setActive(true);
    running() ? run(change(), "change") : settle();
}

engine::Routine FreeLight::change() {
    auto* group = get<engine::CanvasGroup>();
    for (float shown = shines_ ? 0 : 1; shown >= 0 && shown <= 1;) {
        group->setAlpha(shown);
        co_await engine::nextFrame();
        // Four per second, so a fade takes a quarter of a second. The last step may overshoot, and
        // settle() then sets exactly 0 or 1.
        shown += (shines_ ? 4 : -4) * engine::world().gameDelta();
    }
    settle();
    object().setActive(shines_);
}

void FreeLight::settle() {
    get<engine::CanvasGroup>()->setAlpha(shines_ ? 1 : 0);
}

/// Centres the rays on the reels, whose place depends on the window, and makes the rays reach the window's edges.
void FreeLight::engineLateUpdate() {
    const engine::Transform& sky = transform();
    const engine::Rect reels = m_reels->transform().boundsIn(sky);
    const engine::Vec2 middle(reels.x + reels.width / 2, reels.y + reels.height / 2);
    // The distance from the rays' middle to the farther edge on each axis. In a 1000 by 600 area
    // with the middle at (100, -50) it is (600, 350), so the square's side is 1200.
    const engine::Vec2 reach = sky.size() / 2.f + glm::abs(middle);
    const engine::Vec2 size(2 * std::max(reach.x, reach.y));
    engine::Transform& rays = m_rays->transform();
    if (rays.anchoredPosition() == middle && rays.size() == size) return;
    rays.setAnchoredPosition(middle);
    rays.setSize(size);
}

}  // namespace ZQ::Slot::Slots
