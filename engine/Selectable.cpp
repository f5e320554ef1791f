/*
 * Works out which state a control is in and shows it by tint, sprite and alpha. The pointer and
 * focus handlers only set flags and then call updateState(), which weighs them against usable()
 * and calls stateChanged() if the result differs. Changes to the control's own switch or to a
 * group above come in through groupsChanged(), which also gives up the focus when the control
 * can't be used.
 */
#include "engine/Selectable.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/World.h"

namespace engine {

static const auto declaration = Class<Selectable>("engine::Selectable")
                                    .field("interactable", &Selectable::interactable_)
                                    .field("costly", &Selectable::costly)
                                    .field("alwaysPressable", &Selectable::alwaysPressable)
                                    .optional("target", &Selectable::target)
                                    .optional("fading", &Selectable::fading)
                                    .field("normalColor", &Selectable::normalColor)
                                    .field("highlightedColor", &Selectable::highlightedColor)
                                    .field("pressedColor", &Selectable::pressedColor)
                                    .field("selectedColor", &Selectable::selectedColor)
                                    .field("disabledColor", &Selectable::disabledColor)
                                    .field("highlightedSprite", &Selectable::highlightedSprite)
                                    .field("pressedSprite", &Selectable::pressedSprite)
                                    .field("selectedSprite", &Selectable::selectedSprite)
                                    .field("disabledSprite", &Selectable::disabledSprite);

void Selectable::setInteractable(bool interactable) {
    if (interactable == interactable_) return;
    interactable_ = interactable;
    groupsChanged();
}

void Selectable::groupsChanged() {
    if (!usable() && input().focused() == &object()) input().focus(nullptr);
    updateState();
}

// One enabled group that isn't interactable is enough to block the control, however far up it is.
// The walk starts at the control's own object, so a group there counts too.
bool Selectable::usable() const {
    if (!interactable_ || !running()) return false;
    for (const Object* above = &object(); above; above = above->parent())
        if (const auto* group = above->get<CanvasGroup>(); group && group->enabled() && !group->interactable())
            return false;
    return true;
}

void Selectable::select() {
    input().focus(&object());
}

void Selectable::pointerEnter(PointerEvent&) {
    inside_ = true;
    updateState();
}

void Selectable::pointerExit(PointerEvent&) {
    inside_ = false;
    updateState();
}

void Selectable::pointerDown(PointerEvent& event) {
    // An event that isn't primary neither starts nor ends a press.
    if (!event.primary) return;
    down_ = true;
    updateState();
}

void Selectable::pointerUp(PointerEvent& event) {
    if (!event.primary) return;
    down_ = false;
    updateState();
}

void Selectable::focusGained() {
    focused_ = true;
    updateState();
}

void Selectable::focusLost() {
    focused_ = false;
    updateState();
}

void Selectable::engineEnabled() {
    focused_ = input().focused() == &object();  // an object around it may have given it the focus already
    // Set from the control's own switch alone and shown even if nothing changed, so that the look
    // fits from the start. updateState() then corrects it for groups and focus, so stateChanged()
    // can run twice here.
    state_ = interactable_ ? State::Normal : State::Disabled;
    stateChanged(state_);
    updateState();
}

void Selectable::engineDisabled() {
    // Otherwise an old press or hover would still count after the next enabling.
    inside_ = down_ = focused_ = false;
    if (input().focused() == &object()) input().focus(nullptr);
}

void Selectable::updateState() {
    if (!running()) return;
    // The first match wins. If a pressed control has the focus and the pointer slides off, it
    // becomes Selected; down_ stays set, so sliding back makes it Pressed again.
    const State state = !usable()          ? State::Disabled
                        : down_ && inside_ ? State::Pressed
                        : focused_         ? State::Selected
                        : inside_          ? State::Highlighted
                                           : State::Normal;
    if (state == state_) return;
    if (state == State::Disabled || state_ == State::Disabled) world().visibleChanged();
    // Stored before the call, so that an override sees the new state in state(), too.
    state_ = state;
    stateChanged(state);
}

void Selectable::stateChanged(State state) {
    if (fading) fading->setAlpha(state == State::Disabled ? disabledColor.a : 1);
    if (!target) return;
    // Both tables are indexed by State and must keep its order: Selected is 3, which gives
    // selectedColor and selectedSprite.
    const Color* const tints[] = {&normalColor, &highlightedColor, &pressedColor, &selectedColor, &disabledColor};
    target->setTint(*tints[static_cast<int>(state)]);
    const SpritePtr* const sprites[] = {nullptr, &highlightedSprite, &pressedSprite, &selectedSprite, &disabledSprite};
    // With no state sprites at all, an override sprite set elsewhere is left alone.
    if (!highlightedSprite && !pressedSprite && !selectedSprite && !disabledSprite) return;
    if (auto* image = dynamic_cast<Image*>(target.get()))
        image->setOverrideSprite(state == State::Normal ? nullptr : *sprites[static_cast<int>(state)]);
}

}  // namespace engine
