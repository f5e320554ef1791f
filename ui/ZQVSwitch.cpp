/*
 * Keeps an on/off state beside a slider and makes the slider, handle and lights follow it.
 * Presses, label presses and code all go through boolValue(), which notifies listeners only of a
 * real change but redraws in any case. Without a slider the switch counts as not interactable, so
 * presses don't change it, though code still can.
 */
#include "ui/ZQVSwitch.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "ui/ZQVToggle.h"

static const auto declaration = engine::Class<ZQVSwitch>("ZQVSwitch")
                                    .field("onBoolValueChanged", &ZQVSwitch::onBoolValueChanged)
                                    .field("m_slider", &ZQVSwitch::m_slider)
                                    .inSomeTemplate("m_handle", &ZQVSwitch::m_handle)
                                    .inSomeTemplate("m_lightOn", &ZQVSwitch::m_lightOn)
                                    .inSomeTemplate("m_lightOff", &ZQVSwitch::m_lightOff)
                                    .inSomeTemplate("m_highlightFrame", &ZQVSwitch::m_highlightFrame)
                                    .inSomeTemplate("m_disableBG", &ZQVSwitch::m_disableBG)
                                    .inSomeTemplate("m_disableFrame", &ZQVSwitch::m_disableFrame)
                                    .field("m_handleOn", &ZQVSwitch::m_handleOn)
                                    .field("m_handleOff", &ZQVSwitch::m_handleOff)
                                    .field("m_boolValue", &ZQVSwitch::m_boolValue)
                                    .operation("onPointerDown", &ZQVSwitch::onPointerDown)
                                    .operation("onPointerUp", &ZQVSwitch::onPointerUp)
                                    .operation("onLabelPress", &ZQVSwitch::onLabelPress);

// The state is stored before the listeners run, so they read the new value. The refresh is needed
// even without a change: a drag from off to 0.3 leaves the state off, and the slider has to go
// back to 0.
void ZQVSwitch::boolValue(bool on) {
    if (on != m_boolValue) {
        m_boolValue = on;
        onBoolValueChanged.notify(object(), on);
    }
    refresh();
}

// Reads the state from the member, so if a listener has switched again, the latest value is shown.
void ZQVSwitch::refresh() {
    value(m_boolValue ? 1.f : 0.f);
    if (m_handle) m_handle->setOverrideSprite(m_boolValue ? m_handleOn : m_handleOff);
    // At most one light is on: the one for the state if the switch is usable, and neither if it
    // isn't. The two images for the disabled look then take their place.
    const bool usable = interactable();
    engine::setActive(m_lightOn, m_boolValue && usable);
    engine::setActive(m_lightOff, !m_boolValue && usable);
    engine::setActive(m_disableBG, !usable);
    engine::setActive(m_disableFrame, !usable);
}

float ZQVSwitch::value() const {
    return m_slider ? m_slider->value() : 0;
}
void ZQVSwitch::value(float value) {
    if (m_slider) m_slider->setValue(value);
}

bool ZQVSwitch::interactable() const {
    return m_slider && m_slider->interactable();
}
// The lights depend on whether the slider is usable, so they are refreshed after it has been set.
void ZQVSwitch::interactable(bool interactable) {
    if (m_slider) m_slider->setInteractable(interactable);
    refresh();
}

void ZQVSwitch::onPointerDown(engine::PointerEvent&) {
    engine::setActive(m_highlightFrame, true);
}

// The slider's value decides only after a drag: let go at 0.7 the switch is on, at 0.4 it is off.
// A tap inverts the state. The highlight goes out even when the press doesn't count.
void ZQVSwitch::onPointerUp(engine::PointerEvent& event) {
    if (event.primary && interactable()) boolValue(ZQVToggle::released(event, m_boolValue, value()));
    engine::setActive(m_highlightFrame, false);
}

void ZQVSwitch::onLabelPress() {
    if (interactable()) boolValue(!m_boolValue);
}

// Runs on waking and on disabling. A switch hidden in the middle of a press thus comes back
// without its highlight and with the slider at its end. No listener is called.
void ZQVSwitch::settle() {
    refresh();
    engine::setActive(m_highlightFrame, false);
}
