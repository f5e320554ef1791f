/*
 * Draws turning rays and falling chips as a function of the time passed. An owner can call show()
 * with a time of its own; begin() and behind() instead let engineUpdate() add up the game's time
 * and call it. No chip keeps a state between frames: its place, size and turn are computed from
 * its index and the time.
 */
#include "ui/Celebration.h"

#include <cmath>

#include "engine/Class.h"
#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "ui/ZQVTweens.h"

static const auto declaration = engine::Class<Celebration>("Celebration")
                                    .field("m_rays", &Celebration::m_rays)
                                    .field("m_raysBack", &Celebration::m_raysBack)
                                    .field("m_chip", &Celebration::m_chip);

void Celebration::behind(engine::Object& sign) {
    static const engine::Template<Celebration> part("Celebration");
    auto* made = part->object().clone(sign.parent())->get<Celebration>();
    // Takes the sign's place among its siblings, so that the sign comes after it and is drawn
    // above it.
    made->object().setSiblingIndex(sign.siblingIndex());
    // Must be set before begin(), which draws the first frame at once and needs the sign to find
    // the middle.
    made->sign_ = &sign;
    made->begin(1);
}

void Celebration::begin(float strength) {
    object().setActive(true);
    passed_ = 0.5;  // some chips fall already
    strength_ = strength;
    isMoving_ = true;
    for (const auto& rays : {m_rays, m_raysBack}) ZQVRectTransformAlphaExtension::setAlpha(*rays, strength);
    engineUpdate();
}

void Celebration::engineUpdate() {
    if (!isMoving_) return;
    if (sign_ && !sign_->active()) {
        object().setActive(false);
        return object().destroy();
    }
    passed_ += engine::world().gameDelta();
    show(passed_, sign_ ? sign_->transform().boundsIn(transform()).center() : engine::Vec2(0));
}

void Celebration::show(double passed, engine::Vec2 middle) const {
    constexpr float turn = 9;  // degrees a second
    // The distance from `middle` to the farthest edges. For a size of 800 x 600 and a middle of
    // (100, 0) it is (500, 300), about 583 long. Squares with sides of twice that length cover the
    // object at every angle.
    const engine::Vec2 reach = transform().size() / 2.f + glm::abs(middle);
    // The two layers turn in opposite directions, the back one more slowly.
    for (const auto& [rays, way] : {std::pair(&m_rays, -turn), std::pair(&m_raysBack, turn * 0.7f)}) {
        engine::Transform& place = (*rays)->transform();
        place.setAnchoredPosition(middle);
        place.setSize(engine::Vec2(2 * glm::length(reach)));
        place.setAngles({0, 0, way * static_cast<float>(passed)});
    }
    rain(passed);
}

/// Chips that turn as they fall, each on a way of its own, again and again.
void Celebration::rain(double passed) const {
    const int count = static_cast<int>(36 * strength_);
    constexpr double begins = 0.6, spread = 2.2;
    // The chips are made once and used again by later calls, the template's own chip among them.
    // Those beyond `count` are switched off below.
    engine::Object& sky = *m_chip->parent();
    while (std::ssize(sky.children()) < count) m_chip->clone(&sky);
    const engine::Rect room = sky.transform().rect();
    const float size = std::max(room.width, room.height) / 18;
    // The fractional part of i * step: scattered between 0 and 1, but the same in every frame,
    // which real random numbers would not be.
    const auto share = [](int i, double step) { return static_cast<float>(std::fmod(i * step, 1)); };
    for (int i = 0; i < std::ssize(sky.children()); ++i) {
        const float speed = 0.45f + 0.3f * share(i, 0.569840);
        // Counted in whole falls. Chip 0 has speed 0.45 and no extra delay: after 3 seconds it is
        // at 2.4 * 0.45 = 1.08, so 8% into its second fall.
        const double fallen = (passed - begins - spread * share(i, 0.618034)) * speed;
        engine::Object& chip = *sky.children()[static_cast<std::size_t>(i)];
        chip.setActive(fallen > 0 && i < count);
        const float way = share(1, fallen), own = size * (0.7f + 0.6f * share(i, 0.754878));
        engine::Transform& place = chip.transform();
        place.setSize(engine::Vec2(own));
        // A fall starts just above the upper edge and ends just below the lower one, so the jump
        // back to the top isn't seen.
        place.setAnchoredPosition(
            {room.width * (share(i, 0.754878 * 3) - 0.5f), room.height / 2 + own - way * (room.height + 2 * own)});
        const float turned = 6 * speed * static_cast<float>(passed) + static_cast<float>(i);
        // Narrowing the chip makes it look as if it turned about its upright axis. The lower limit
        // keeps it from vanishing when it is edge-on.
        place.setScale({std::max(0.15f, std::sqrt(std::abs(std::cos(turned)))), 1, 1});
        place.setAngles({0, 0, 40 * std::sin(turned / 3)});
    }
}
