#pragma once
#include "engine/Graphic.h"
#include "engine/Pointer.h"

namespace engine {

/// Base of every control: what state it is in, and its look in each. The hooks are there to be extended; whoever does
/// calls the base's first.
class Selectable : public Component,
                   public PointerEnterHandler,
                   public PointerExitHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public FocusHandler {
public:
    enum class State { Normal, Highlighted, Pressed, Selected, Disabled };

    /// Its own switch; the second also asks the groups above.
    bool interactable() const { return interactable_; }
    void setInteractable(bool interactable);
    bool usable() const;
    /// A group above lets it be used now, or no longer.
    void groupsChanged();
    State state() const { return state_; }
    /// Takes the focus. A press gives it to lines only: else Return would press once more what the mouse pressed last.
    void select();

    void pointerEnter(PointerEvent& event) override;
    void pointerExit(PointerEvent& event) override;
    void pointerDown(PointerEvent& event) override;
    void pointerUp(PointerEvent& event) override;
    void focusGained() override;
    void focusLost() override;

    bool interactable_ = true;
    // For presses that may have been meant for something else (engine/PressFilter.h).
    bool costly = false;           // it costs something, or can't be taken back
    bool alwaysPressable = false;  // it goes on under the same finger
    /// Tinted by state, when set.
    WeakRef<Graphic> target;
    Color normalColor, highlightedColor, pressedColor{0.78f, 0.78f, 0.78f, 1}, selectedColor,
        disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    /// What stands on it; as faint as `disabledColor` while it can't be used.
    WeakRef<CanvasGroup> fading;
    /// In place of the target's own sprite, when it is an image.
    SpritePtr highlightedSprite, pressedSprite, selectedSprite, disabledSprite;

protected:
    /// Runs at every change of state and on enabling.
    virtual void stateChanged(State state);
    void engineEnabled() override;
    void engineDisabled() override;
    void updateState();

private:
    State state_ = State::Normal;
    bool inside_ = false, down_ = false, focused_ = false;
};

}  // namespace engine
