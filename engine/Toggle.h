#pragma once
#include <vector>

#include "engine/Action.h"
#include "engine/Selectable.h"
#include "engine/Signal.h"

namespace engine {

class ToggleGroup;

/// A control that is on or off. `changed` is sent when the player or code has changed that, but not if it stays as it
/// was.
class Toggle : public Selectable, public PointerClickHandler, public SubmitHandler {
public:
    bool on() const { return on_; }
    void setOn(bool on);
    /// Notifies nobody.
    void setOnSilently(bool on);
    /// The group it belongs to, if any.
    ToggleGroup* groupAround() const;

    Signal<bool> changed;
    Action change;

    void pointerClick(PointerEvent& event) override;
    void submit() override;

    bool on_ = false;
    /// Shown while it is on.
    WeakRef<Graphic> mark;
    /// The nearest group above when not set.
    WeakRef<ToggleGroup> group;

protected:
    void engineEnabled() override;

private:
    void apply(bool on, bool notify);
    friend class ToggleGroup;
};

/// At most one of its toggles is on. When another one is switched on, that one sends `changed` last.
class ToggleGroup : public Component {
public:
    bool allowNone = false;
    /// The toggles below it, active or not, and others that have it as their `group`.
    std::vector<Toggle*> toggles() const;
    /// The first toggle that is on; null if none is.
    Toggle* active() const;

private:
    friend class Toggle;
    bool isOnBeside(const Toggle& toggle) const;
    std::vector<WeakRef<Toggle>> others_;
};

}  // namespace engine
