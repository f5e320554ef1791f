/*
 * Shows a win's sum for a time that grows with its weight, then hides it. show() sets the length,
 * engineUpdate() counts game time against it, and draw() derives the fade and the feast's place
 * from the time passed. A length above zero is what marks the sum as shown, so end() clears it
 * before it raises `changed`.
 */
#include "slots/GreatWin.h"

#include <cmath>

#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "game/table/WinWeight.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQWSlot.h"
#include "ui/Celebration.h"
#include "ui/EntranceAnimation.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<GreatWin>("ZQ::Slot::Slots::GreatWin")
                                    .field("m_body", &GreatWin::m_body)
                                    .field("m_feast", &GreatWin::m_feast)
                                    .field("m_sum", &GreatWin::m_sum)
                                    .field("m_fade", &GreatWin::m_fade)
                                    .field("m_number", &GreatWin::m_number)
                                    .field("m_celebration", &GreatWin::m_celebration);

void GreatWin::show(std::int64_t win, float weight, float least) {
    const bool isFeast = weight >= winWeight::Feast;
    m_number->setText(ZQMSlotUtil::points(win, false));
    passed_ = 0;
    // At winWeight::Great the logarithm is 0 and the sum stays 1.5 seconds; at e times that
    // weight, 2.5. `least` must not exceed 4, or the clamp's bounds would be reversed.
    length_ = std::clamp(1.5f + std::log(weight / winWeight::Great), least, 4.f);
    m_body->setActive(true);
    m_feast->setActive(isFeast);
    m_sum->transform().setScale(engine::Vec3(isFeast ? 1.8f : 1.3f));
    EntranceAnimation::popIn(m_number->object(), isFeast ? 1.4f : 1.6f, 1);
    // Draws at once, or the first frame would show the opacity and place left by the last sum.
    draw();
    changed();
}

void GreatWin::end() {
    if (!isOn()) return;
    length_ = 0;
    m_body->setActive(false);
    changed();
}

void GreatWin::engineUpdate() {
    if (!isOn()) return;
    passed_ += engine::world().gameDelta();
    passed_ < length_ ? draw() : end();
}

void GreatWin::draw() const {
    constexpr float fading = 0.2f;
    // Starts at 0.25, is full after 0.15 seconds and falls during the last 0.2: with 0.1 seconds
    // left it is 0.5.
    m_fade->setAlpha(std::min({1.f, (passed_ + 0.05f) / fading, (length_ - passed_) / fading}));
    const auto* machine = m_feast->active() ? object().findAbove<ZQWSlot>() : nullptr;
    if (!machine) return;
    const engine::Rect all = machine->transform().boundsIn(transform());
    engine::Transform& feast = m_feast->transform();
    feast.setAnchoredPosition(all.center());
    feast.setSize({all.width, all.height});
    constexpr float before = 0.5f;  // the chips don't keep the player waiting
    // The negated centre leads from the machine's middle back to this object's origin.
    m_celebration->show(passed_ + before, -all.center());
}

}  // namespace ZQ::Slot::Slots
