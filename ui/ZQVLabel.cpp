/*
 * Gives a label the surface that fits its state, and reads and writes the text and icon through
 * the enabled surface. State changes, the pointer leaving, and enabling or disabling each run the
 * base class first and then choose a look with toEnabled, toActive or toDisabled.
 */
#include "ui/ZQVLabel.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Text.h"

static const auto declaration = engine::Class<ZQVLabel>("ZQVLabel")
                                    .base<engine::Selectable>()
                                    .field("m_selectable", &ZQVLabel::m_selectable)
                                    .inSomeTemplate("m_enabled", &ZQVLabel::m_enabled)
                                    .inSomeTemplate("m_active", &ZQVLabel::m_active)
                                    .inSomeTemplate("m_disabled", &ZQVLabel::m_disabled)
                                    .field("m_useLabelColorGlobal", &ZQVLabel::m_useLabelColorGlobal)
                                    .field("m_textColorGlobal", &ZQVLabel::m_textColorGlobal)
                                    .optional("m_text", &ZQVLabel::m_text);

std::string ZQVLabel::text() const {
    return textOf(m_enabled);
}
void ZQVLabel::text(const std::string& text) {
    setTextOf(m_enabled, text);
}
engine::SpritePtr ZQVLabel::icon() const {
    return iconOf(m_enabled);
}
void ZQVLabel::icon(engine::SpritePtr icon) {
    setIconOf(m_enabled, std::move(icon));
}

void ZQVLabel::stateChanged(State state) {
    Selectable::stateChanged(state);
    // Highlighted and pressed share one look. For a label that isn't selectable, toActive does
    // nothing, so the surface shown before stays.
    if (state == State::Normal)
        toEnabled();
    else if (state == State::Highlighted || state == State::Pressed)
        toActive();
    else
        toDisabled();
}

void ZQVLabel::pointerExit(engine::PointerEvent& event) {
    Selectable::pointerExit(event);
    if (usable()) toEnabled();
}

void ZQVLabel::engineAwake() {
    // A text named by the template wins; otherwise one is searched for before the base class
    // wakes.
    if (!m_text) m_text = object().find<engine::Text>();
    Themed::engineAwake();
}

void ZQVLabel::engineEnabled() {
    Selectable::engineEnabled();
    if (usable()) toEnabled();
}

void ZQVLabel::engineDisabled() {
    Selectable::engineDisabled();
    // Disabling an interactable label leaves its surface unchanged.
    if (!interactable()) toDisabled();
}
