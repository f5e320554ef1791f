/*
 * Switches a text field between four surfaces for its enabled, active, edit and disabled looks.
 * The engine's state, focus, pointer and enabling events each run the base class first and then
 * pick a surface. While the field is being edited, the edit look takes precedence over state
 * changes and over the pointer leaving.
 */
#include "ui/ZQVInput.h"

#include "engine/Class.h"
#include "engine/Image.h"

static const auto declaration = engine::Class<ZQVInput>("ZQVInput")
                                    .base<engine::TextInput>()
                                    .optional("m_enabled", &ZQVInput::m_enabled)
                                    .optional("m_active", &ZQVInput::m_active)
                                    .optional("m_edit", &ZQVInput::m_edit)
                                    .optional("m_disabled", &ZQVInput::m_disabled)
                                    .field("m_useInputColorGlobal", &ZQVInput::m_useInputColorGlobal)
                                    .field("m_textColorGlobal", &ZQVInput::m_textColorGlobal)
                                    .inSomeTemplate("m_text", &ZQVInput::m_text);
static const auto field = engine::Class<ZQVInputField>("ZQVInputField").base<engine::TextInput>();

std::string ZQVInput::inputtext() const {
    return textOf(m_enabled);
}
void ZQVInput::inputtext(const std::string& text) {
    setTextOf(m_enabled, text);
}
engine::SpritePtr ZQVInput::icon() const {
    return iconOf(m_enabled);
}
void ZQVInput::icon(engine::SpritePtr icon) {
    setIconOf(m_enabled, std::move(icon));
}

std::string ZQVInput::placetext() const {
    // The placeholder may be missing or be a graphic other than a text; the cast then gives null
    // and the result is an empty string.
    const auto* text = dynamic_cast<engine::Text*>(placeholder.get());
    return text ? text->text() : std::string();
}

void ZQVInput::placetext(const std::string& text) {
    if (auto* shown = dynamic_cast<engine::Text*>(placeholder.get())) shown->setText(text);
}

void ZQVInput::stateChanged(State state) {
    TextInput::stateChanged(state);
    // The caret is a child found by its name, which is built from the field's own. It is moved to
    // the front so that the surfaces don't cover it.
    if (engine::Object* caret = object().child(object().name() + " Input Caret")) caret->toFront();
    // Without this, a pointer moving over the field would replace the edit look by the active one.
    if (editing()) return;
    if (state == State::Normal)
        toEnabled();
    else if (state == State::Highlighted)
        toActive();
    else if (state == State::Pressed)
        toEdit();
    else
        toDisabled();
}

void ZQVInput::focusGained() {
    TextInput::focusGained();
    if (usable()) toEdit();
}

void ZQVInput::focusLost() {
    TextInput::focusLost();
    if (usable()) toEnabled();
}

void ZQVInput::pointerExit(engine::PointerEvent& event) {
    TextInput::pointerExit(event);
    if (usable() && !editing()) toEnabled();
}

void ZQVInput::engineAwake() {
    // Set before the base class wakes, so that it already finds the text if the template names
    // none.
    if (!m_text) m_text = object().find<engine::Text>();
    Themed::engineAwake();
}

void ZQVInput::engineStart() {
    TextInput::engineStart();
    ownCaretColor = true;
    // Takes the colour that the text has at this moment; later changes of the text's colour don't
    // reach the caret from here.
    if (m_text) caretColor = m_text->color();
    caretWidth = 2;
    selectionColor = {1, 1, 1, 0.2f};
}

void ZQVInput::engineEnabled() {
    TextInput::engineEnabled();
    if (usable()) toEnabled();
}

void ZQVInput::engineDisabled() {
    TextInput::engineDisabled();
    // A field that is switched off but still interactable keeps its look, and engineEnabled resets
    // it if it is usable.
    if (!interactable()) toDisabled();
}
