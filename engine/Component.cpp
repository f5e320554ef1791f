/*
 * Works out whether a component runs from its own flags and its object's activity, and keeps the
 * world's lists in step. setEnabled() leads to updateRunning(), which calls a hook only if the
 * result differs from running_. Delayed calls and routines lie in the world's lists, marked with
 * their component, so that end() can drop them.
 */
#include "engine/Component.h"

#include "engine/Log.h"
#include "engine/Painter.h"
#include "engine/World.h"

namespace engine {

void Component::setEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    updateRunning();
    if (object_->activeInTree()) world().visibleChanged();
    if (sized_) sizeHintChanged();
}

void Component::sizeHintChanged() {
    const Object* parent = object_->parent();
    if (object_->arranges() || (parent && parent->arranges())) world().layoutChanged(*object_);
}

void Component::updateRunning() {
    const bool running = enabled_ && awake_ && !closed_ && object_->activeInTree();
    // Stands before the early return: if the component was disabled already, running_ doesn't
    // change when its object turns inactive, but its routines still have to end.
    if (!object_->activeInTree()) world().stopRoutines(*this);
    if (running == running_) return;
    running_ = running;
    drawOrderChanged();
    world().visibleChanged();
    if (!running) return engineDisabled();
    // A component that is disabled and enabled again while still listed must not get a second
    // entry.
    if (!listed_) {
        listed_ = true;
        (started_ ? world().active_ : world().fresh_).push_back(this);
    }
    engineEnabled();
}

void Component::addCall(Call call, float seconds, float period) {
    world().calls_.push_back({this, call, world().gameTime() + seconds, period});
}

void Component::removeCalls(Call call) {
    // Marks the calls instead of erasing them, so that a loop over calls_ stays valid; hasCall()
    // skips marked ones.
    for (auto& delayed : world().calls_)
        if (delayed.component == this && (!call || delayed.call == call)) delayed.gone = true;
}

bool Component::hasCall(Call call) const {
    for (const auto& delayed : world().calls_)
        if (delayed.component == this && !delayed.gone && delayed.call == call) return true;
    return false;
}

void Component::run(Routine routine, std::string_view name) {
    if (!object_->activeInTree()) {
        logError("the routine '{}' of the inactive object '{}' does not run", name, object_->name());
        return;
    }
    auto& running = world().routines_.emplace_back(
        std::make_unique<World::Running>(World::Running{this, std::string(name), std::move(routine)}));
    world().resume(*running);
}

void Component::stopRoutine(std::string_view name) {
    const std::string text(name);
    world().stopRoutines(*this, &text);
}

void Component::stopRoutines() {
    world().stopRoutines(*this);
}

void Component::end() {
    if (closed_) return;
    // From here on updateRunning() can't find the component running, so it doesn't enable it
    // again.
    closed_ = true;
    running_ = false;
    removeCalls(nullptr);
    stopRoutines();
    endLife();
}

}  // namespace engine
