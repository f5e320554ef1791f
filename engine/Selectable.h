#pragma once
#include "engine/Graphic.h"
#include "engine/Pointer.h"

namespace engine {

/// Base of every control: knows the control's state, and shows it. The virtual functions are there to be extended; an
/// override calls the base's version, too.
class Selectable : public Component,
                   public PointerEnterHandler,
                   public PointerExitHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public FocusHandler {
public:
    enum class State { Normal, Highlighted, Pressed, Selected, Disabled };

    /// interactable() is the control's own switch. usable() also asks whether it is running and the groups above let it
    /// be used.
    bool interactable() const { return interactable_; }
    void setInteractable(bool interactable);
    bool usable() const;
    /// To be called when a CanvasGroup above lets it be used now, or no longer.
    void groupsChanged();
    State state() const { return state_; }
    /// Takes the focus. Presses give the focus to text inputs only: else Return would press again what the mouse has
    /// pressed last.
    void select();

    void pointerEnter(PointerEvent& event) override;
    void pointerExit(PointerEvent& event) override;
    void pointerDown(PointerEvent& event) override;
    void pointerUp(PointerEvent& event) override;
    void focusGained() override;
    void focusLost() override;

    bool interactable_ = true;
    // For PressFilter, which finds out whether a press was meant for something else:
    bool costly = false;           // whether a press costs something, or can't be taken back
    bool alwaysPressable = false;  // whether presses count at once, since players go on pressing at the same place
    /// The graphic that is tinted by state, if set.
    WeakRef<Graphic> target;
    Color normalColor, highlightedColor, pressedColor{0.78f, 0.78f, 0.78f, 1}, selectedColor,
        disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    /// The group of the objects on the control, if set. While the control can't be used, the group has the alpha of
    /// `disabledColor`.
    WeakRef<CanvasGroup> fading;
    /// Shown in these states instead of the target's own sprite, if the target is an Image.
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
