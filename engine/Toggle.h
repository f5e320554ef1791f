#pragma once
#include <vector>

#include "engine/Action.h"
#include "engine/Selectable.h"
#include "engine/Signal.h"

namespace engine {

class ToggleGroup;

/// On or off. A change by code raises the change notice too, but only a real one.
class Toggle : public Selectable, public PointerClickHandler, public SubmitHandler {
public:
    bool on() const { return on_; }
    void setOn(bool on);
    /// Without the notice.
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

/// At most one of its toggles is on; the one switched on reports last.
class ToggleGroup : public Component {
public:
    bool allowNone = false;
    /// Those below it, active or not, and others that name it.
    std::vector<Toggle*> toggles() const;
    /// The first that is on.
    Toggle* active() const;

private:
    friend class Toggle;
    bool isOnBeside(const Toggle& toggle) const;
    std::vector<WeakRef<Toggle>> others_;
};

}  // namespace engine
