#pragma once
#include "engine/TextInput.h"
#include "ui/Themed.h"

/// A text field in the interface's look.
class ZQVInput : public Themed<engine::TextInput> {
public:
    /// The text of the label on its surface, not the edited text.
    std::string inputtext() const;
    void inputtext(const std::string& text);
    /// The placeholder, shown while the field is empty.
    std::string placetext() const;
    void placetext(const std::string& text);
    engine::SpritePtr icon() const;
    void icon(engine::SpritePtr icon);

    void toEnabled() { showOnly(m_enabled); }
    void toActive() { showOnly(m_active); }
    void toEdit() { showOnly(m_edit); }
    void toDisabled() { showOnly(m_disabled); }

    void focusGained() override;
    void focusLost() override;
    void pointerExit(engine::PointerEvent& event) override;

    engine::WeakRef<ZQVImageBackground> m_enabled, m_active, m_edit, m_disabled;
    bool m_useInputColorGlobal = false;
    engine::WeakRef<engine::Text> m_text;

protected:
    StateBackgrounds states() const override {
        return {{m_enabled, 0.7f}, {m_active, 0.8f}, {m_edit, 0.35f}, {m_disabled, 0.55f}};
    }
    bool tinted() const override { return m_useInputColorGlobal; }
    void stateChanged(State state) override;
    void engineAwake() override;
    void engineStart() override;
    void engineEnabled() override;
    void engineDisabled() override;
};

/// A plain text field that knows whether it has lost the focus.
class ZQVInputField : public engine::TextInput {
public:
    void focusGained() override {
        wasDeselected = false;
        TextInput::focusGained();
    }
    void focusLost() override {
        wasDeselected = true;
        TextInput::focusLost();
    }

    bool wasDeselected = false;
};
