/*
 * Runs the inherited backlight only while the toggle above it is on, and makes it invisible
 * otherwise.
 */
#include "slots/ZQVSlotAutoplayAnim.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Toggle.h"

namespace ZQ::Slot::Slots {

static const auto declaration =
    engine::Class<ZQVSlotAutoplayAnim>("ZQ::Slot::Slots::ZQVSlotAutoplayAnim").base<ZQ::Slot::Common::ZQBacklight>();

void ZQVSlotAutoplayAnim::initBackLight() {
    ZQBacklight::initBackLight();
    m_toggle = object().findAbove<engine::Toggle>();
    dark();
}

void ZQVSlotAutoplayAnim::dark() {
    if (m_image) m_image->setColor({1, 1, 1, 0});
}

void ZQVSlotAutoplayAnim::engineUpdate() {
    const int steps = this->steps();
    if (m_isAnim)
        for (int i = 0; i < steps; ++i) updateBackLight();
    // Read after the updates, so that in the frame of switching off dark() comes last and the
    // image stays invisible.
    const bool on = m_toggle && m_toggle->on();
    if (on == m_isAnim) return;
    m_isAnim = on;
    if (!on) dark();
}

}  // namespace ZQ::Slot::Slots
