/*
 * Declares a label that shows one of three surfaces at a time, and tells its themed base class
 * which surfaces those are and whether to tint them.
 */
#pragma once
#include <string>

#include "engine/Selectable.h"
#include "ui/Themed.h"

/// A text on a surface that may light up when it is touched.
class ZQVLabel : public Themed<engine::Selectable> {
public:
    std::string text() const;
    void text(const std::string& text);
    engine::SpritePtr icon() const;
    void icon(engine::SpritePtr icon);

    void toEnabled() { showOnly(m_enabled); }
    // Guarded by m_selectable, so that a plain label doesn't light up: touching it leaves the
    // current surface in place.
    void toActive() {
        if (m_selectable) showOnly(m_active);
    }
    void toDisabled() { showOnly(m_disabled); }

    void pointerExit(engine::PointerEvent& event) override;

    bool m_selectable = false;
    engine::WeakRef<ZQVImageBackground> m_enabled, m_active, m_disabled;
    bool m_useLabelColorGlobal = false;
    engine::WeakRef<engine::Text> m_text;

protected:
    StateBackgrounds states() const override { return {{m_enabled, 0.7f}, {m_active, 0.8f}, {m_disabled, 0.55f}}; }
    // Answers from the flag at each call, so a change of it counts from the next time the base
    // class asks.
    bool tinted() const override { return m_useLabelColorGlobal; }
    void stateChanged(State state) override;
    void engineAwake() override;
    void engineEnabled() override;
    void engineDisabled() override;
};
