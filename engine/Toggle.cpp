/*
 * Switches toggles on and off and lets at most one of a group stay on when another is switched on.
 * Clicks, submits and both setters end in apply(), which changes the state and the mark, then the
 * rest of the group, and notifies last. A toggle belongs to the group it names, or else to one
 * found above it.
 */
#include "engine/Toggle.h"

#include "engine/Class.h"

namespace engine {

static const auto declaration = Class<Toggle>("engine::Toggle")
                                    .base<Selectable>()
                                    .field("on", &Toggle::on_)
                                    .optional("mark", &Toggle::mark)
                                    .optional("group", &Toggle::group)
                                    .field("change", &Toggle::change);
static const auto groupDescription =
    Class<ToggleGroup>("engine::ToggleGroup").field("allowNone", &ToggleGroup::allowNone);

void Toggle::setOn(bool on) {
    apply(on, true);
}
void Toggle::setOnSilently(bool on) {
    apply(on, false);
}

void Toggle::apply(bool on, bool notify) {
    if (on == on_) return;
    ToggleGroup* group = groupAround();
    if (group && !on && !group->allowNone && !group->isOnBeside(*this)) return;
    // Must come before the others are switched off: each of them asks isOnBeside(), and would
    // refuse to go off if this one didn't count as on yet.
    on_ = on;
    if (mark) mark->setEnabled(on);
    if (group && on)
        for (Toggle* other : group->toggles())
            if (other != this) other->apply(false, notify);
    if (!notify || on_ != on) return;  // a listener of another toggle has switched this one back
    change.call(object(), on);
    changed(on);
}

ToggleGroup* Toggle::groupAround() const {
    return group ? group.get() : object().findAbove<ToggleGroup>();
}

void Toggle::pointerClick(PointerEvent& event) {
    if (event.primary) submit();
}

void Toggle::submit() {
    if (usable()) setOn(!on_);
}

void Toggle::engineEnabled() {
    Selectable::engineEnabled();
    if (mark) mark->setEnabled(on_);
    // Toggles below the group are found by its search, so only those elsewhere are entered, and
    // once each.
    if (group && !object().isBelow(&group->object()) &&
        std::find(group->others_.begin(), group->others_.end(), this) == group->others_.end())
        group->others_.emplace_back(this);
}

std::vector<Toggle*> ToggleGroup::toggles() const {
    auto toggles = object().findAll<Toggle>();
    // The search also finds toggles that name another group or have one of their own in between.
    std::erase_if(toggles, [&](const Toggle* toggle) { return toggle->groupAround() != this; });
    for (Toggle* toggle : others_)
        if (toggle && toggle->group == this) toggles.push_back(toggle);
    return toggles;
}

Toggle* ToggleGroup::active() const {
    for (Toggle* toggle : toggles())
        if (toggle->on()) return toggle;
    return nullptr;
}

bool ToggleGroup::isOnBeside(const Toggle& toggle) const {
    const auto all = toggles();
    return std::any_of(all.begin(), all.end(), [&](auto* other) { return other != &toggle && other->on(); });
}

}  // namespace engine
