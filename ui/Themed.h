#pragma once
#include <vector>

#include "core/Identity.h"
#include "engine/Pointer.h"
#include "ui/ZQVImageBackground.h"

/// A control's background for one of its states, and how brightly it shows the theme's colour.
struct StateBackground {
    ZQVImageBackground* view;
    float grey;
};
using StateBackgrounds = std::vector<StateBackground>;

/// Updates the backgrounds, in the theme's colour if `tinted`. Those that a template left out are skipped.
void prepareStates(const StateBackgrounds& states, const engine::Color* textColor, bool tinted, float alpha = 1);
/// Shows one background and hides the others.
void showState(const StateBackgrounds& states, ZQVImageBackground* shown);
// The text and the icon of a state. Empty if the template lacks the state or such a layer.
std::string textOf(const ZQVImageBackground* state);
void setTextOf(const ZQVImageBackground* state, const std::string& text);
engine::SpritePtr iconOf(const ZQVImageBackground* state);
void setIconOf(const ZQVImageBackground* state, engine::SpritePtr icon);
/// Sets the icon and activates its object: templates keep an unused icon inactive, so that it takes no room.
void showIcon(engine::Image& image, engine::SpritePtr icon);

void followTheme(engine::Tracked& control, ZQAction onTheme);
void leaveTheme(engine::Tracked& control);

/// Adds the theme to `Kit`, a control of the engine.
template <class Kit>
class Themed : public Kit {
public:
    void onTheme(ZQEvent&) {
        if (tinted()) prepare();
    }

    engine::Color m_textColorGlobal;

protected:
    virtual StateBackgrounds states() const = 0;
    /// Whether the template asks for the theme's colour.
    virtual bool tinted() const = 0;
    virtual void prepare() { prepareStates(states(), &m_textColorGlobal, tinted()); }
    void showOnly(ZQVImageBackground* state) { showState(states(), state); }

    void engineAwake() override {
        Kit::engineAwake();
        prepare();
        if (tinted()) followTheme(*this, static_cast<ZQAction>(&Themed::onTheme));
    }
    void engineDestroyed() override {
        if (tinted()) leaveTheme(*this);
        Kit::engineDestroyed();
    }
};

/// A themed control that looks different under the pointer: a button, toggle or dropdown. The engine's state "selected"
/// looks disabled until the pointer leaves.
template <class Kit>
class ThemedByPointer : public Themed<Kit> {
public:
    void toNormal() { this->showOnly(m_normal); }
    void toHighlighted() { this->showOnly(m_highlighted); }
    virtual void toPressed() { this->showOnly(m_pressed); }
    void toDisabled() { this->showOnly(m_disabled); }

    void pointerEnter(engine::PointerEvent& event) override {
        Kit::pointerEnter(event);
        if (this->usable()) toHighlighted();
    }
    void pointerExit(engine::PointerEvent& event) override {
        Kit::pointerExit(event);
        if (this->usable()) toNormal();
    }

    /// If a drag takes the press away, the pointer is still on the control.
    void pointerUp(engine::PointerEvent& event) override {
        Kit::pointerUp(event);
        if (event.cancelled && this->usable()) toNormal();
    }

    engine::WeakRef<ZQVImageBackground> m_normal, m_highlighted, m_pressed, m_disabled;

protected:
    StateBackgrounds states() const override {
        return {{m_normal, 0.7f}, {m_highlighted, 0.8f}, {m_pressed, pressedGrey()}, {m_disabled, 0.55f}};
    }
    virtual float pressedGrey() const { return 1; }

    void engineEnabled() override {
        Kit::engineEnabled();
        if (this->usable()) toNormal();
    }
    void engineDisabled() override {
        Kit::engineDisabled();
        if (!this->interactable()) toDisabled();
    }
    void stateChanged(typename Kit::State state) override {
        Kit::stateChanged(state);
        switch (state) {
            case Kit::State::Normal: return toNormal();
            case Kit::State::Highlighted: return toHighlighted();
            case Kit::State::Pressed: return toPressed();
            default: return toDisabled();
        }
    }
};
