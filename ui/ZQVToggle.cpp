/*
 * Turns a slider into a two-state control: while it is dragged the value moves freely, and on
 * release it snaps to 0 or 1. Releases, label presses and code meet in boolValue(), which notifies
 * of changes and then settles the slider. The rule that turns a release into a state is static,
 * because ZQVSwitch uses it too.
 */
#include "ui/ZQVToggle.h"

#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/ScrollView.h"

static const auto declaration = engine::Class<ZQVToggle>("ZQVToggle")
                                    .base<engine::Slider>()
                                    .field("onBoolValueChanged", &ZQVToggle::onBoolValueChanged)
                                    .optional("m_normal", &ZQVToggle::m_normal)
                                    .optional("m_highlighted", &ZQVToggle::m_highlighted)
                                    .inSomeTemplate("m_disabled", &ZQVToggle::m_disabled)
                                    .inSomeTemplate("m_area", &ZQVToggle::m_area)
                                    .optional("m_handle", &ZQVToggle::m_handle)
                                    .field("m_useToggleColorGlobal", &ZQVToggle::m_useToggleColorGlobal)
                                    .field("m_boolValue", &ZQVToggle::m_boolValue)
                                    .operation("onLabelPress", &ZQVToggle::onLabelPress);

// A cancelled press keeps the old state. A pointer that moved no further than the touch slop is a
// tap, wherever the slider stands. With a slop of 10, a move of 4 inverts, while one of 60 that
// ends at 0.7 gives on. Exactly 0.5 gives off.
bool ZQVToggle::released(const engine::PointerEvent& event, bool on, float value) {
    if (event.cancelled) return on;
    const bool tap = glm::distance(event.press, event.at) <= engine::input().touchSlop(event.id);
    return tap ? !on : value > 0.5f;
}

void ZQVToggle::boolValue(bool on) {
    if (on != m_boolValue) {
        m_boolValue = on;
        onBoolValueChanged.notify(object(), on);
    }
    // Settles even if nothing changed, to bring a slider let go between its ends back to the right
    // one.
    settle();
}

void ZQVToggle::settle() {
    setValue(m_boolValue ? 1.f : 0.f);
    // The light of the normal state is lit only while the toggle is off.
    if (m_normal && m_normal->m_light) m_normal->m_light->object().setActive(!m_boolValue);
}

void ZQVToggle::setValue(float value) {
    Slider::setValue(value);
    // Takes the alpha from the slider's own value, not from the argument, so the fill matches what
    // the slider really holds.
    if (fillImage) fillImage->setAlpha(Slider::value());
}

void ZQVToggle::pointerUp(engine::PointerEvent& event) {
    ThemedByPointer::pointerUp(event);
    if (event.primary && usable()) boolValue(released(event, m_boolValue, Slider::value()));
}

/// A drag that begins on its label is meant for the page, and scrolls it.
void ZQVToggle::dragReady(engine::PointerEvent& event) {
    const bool words = event.over && event.over->get<engine::Button>();
    if (!words) return Slider::dragReady(event);
    // If no scroll view takes the drag, it is dropped, so a drag on the label doesn't move the
    // slider.
    if (!engine::ScrollView::take(object(), event)) event.dragged = nullptr;
}

void ZQVToggle::onLabelPress() {
    if (usable()) boolValue(!m_boolValue);
}

void ZQVToggle::prepare() {
    prepareStates(states(), nullptr, m_useToggleColorGlobal);
    prepareStates({{m_area, 0.7f}, {m_handle, 0.7f}}, nullptr, m_useToggleColorGlobal);
    // Only a tinted toggle gets the weaker lights below. Handle and normal background are both
    // optional, hence the check for null.
    if (!m_useToggleColorGlobal) return;
    for (ZQVImageBackground* lit : {m_handle.get(), m_normal.get()})
        if (lit) {
            lit->m_lightAlpha = 0.6f;
            lit->updateColors();
        }
}

void ZQVToggle::engineAwake() {
    // The fill's image has to be found before settle(), which sets the value and with it the
    // fill's alpha.
    if (fillArea) fillImage = fillArea->get<engine::Image>();
    ThemedByPointer::engineAwake();
    settle();
}

void ZQVToggle::engineDisabled() {
    // A drag cut off by disabling leaves the slider between its ends. This puts it back to the
    // stored state without notifying anyone.
    settle();
    ThemedByPointer::engineDisabled();
}
