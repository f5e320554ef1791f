/*
 * Runs the program frame by frame: polls come first, then component starts, updates, delayed
 * calls, routines, late updates, layouts, and last the removal of destroyed objects. Components,
 * calls and routines wait in lists that the called code may extend while a pass goes over them. So
 * the passes fix their range beforehand or work on a swapped-out list, and entries are flagged
 * first and erased later. Memory is released in a step of its own at the end, when no pass is
 * still using the pointers.
 */
#include "engine/World.h"

#include "engine/Layout.h"
#include "engine/Log.h"

namespace engine {

World& world() {
    static World* world = new World;  // outlives every static that may still refer to it
    return *world;
}

World::World()
    : scene_(new Object("scene"), [](Object* o) { delete o; }),
      templates_(new Object("templates"), [](Object* o) { delete o; }) {
    // Only the scene counts as active, so layoutChanged() ignores whatever stands below the
    // templates.
    scene_->activeInTree_ = true;
    for (Object* top : {scene_.get(), templates_.get()}) top->transform_.sizeDelta_ = Vec2(0);
}

void World::frame(float seconds) {
    ++frame_;
    realDelta_ = seconds;
    // The cap comes before the scale: a frame of 2 s at time scale 2 adds 2/3 s to game time, but
    // 2 s to real time.
    gameDelta_ = std::min(seconds, 1 / 3.f) * timeScale_;  // so that nothing jumps after a long stop
    realTime_ += realDelta_;
    gameTime_ += gameDelta_;
    for (std::size_t i = 0; i < polls_.size(); ++i) polls_[i]();
    startFresh();
    update(false);
    callDelayed();
    resumeRoutines(false);
    update(true);
    updateLayouts();
    // Routines that wait for the end of the frame run after a layout pass, so they can read
    // updated sizes. What they or the late updates create is started and laid out by the next two
    // steps, still before drawing.
    resumeRoutines(true);
    startFresh();
    updateLayouts();
    destroyMarked();
    updateLayouts();  // closes the gaps that destroyed objects have left
    free();
}

// Repeats until nothing is left, since engineStart() may bring in further components. One that
// stopped running before its turn is dropped unstarted.
void World::startFresh() {
    while (!fresh_.empty()) {
        const auto fresh = std::exchange(fresh_, {});
        for (Component* component : fresh) {
            component->listed_ = false;
            if (!component->running_ || component->started_) continue;
            component->started_ = component->listed_ = true;
            active_.push_back(component);
            component->engineStart();
        }
    }
}

// Components added during the pass lie beyond `count` and wait for the next one. Those kept are
// moved to the front: with 5 entries, 3 kept and 1 added meanwhile, positions 3 and 4 are erased
// and the new one moves to position 3.
void World::update(bool late) {
    const std::size_t count = active_.size();
    std::size_t kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        Component* component = active_[i];
        if (component->running_) {
            if (late) {
                if (component->lateUpdates_) component->engineLateUpdate();
            } else if (component->updates_) {
                component->engineUpdate();
            }
        }
        // Decided after the call, which may itself have stopped the component. Either kind of
        // update keeps it listed, as both passes share the list.
        component->listed_ = component->running_ && (component->updates_ || component->lateUpdates_);
        if (component->listed_) active_[kept++] = component;
    }
    active_.erase(active_.begin() + static_cast<std::ptrdiff_t>(kept),
                  active_.begin() + static_cast<std::ptrdiff_t>(count));
}

// Due calls run in order of time, and at equal times in order of their position in the list.
// Positions are stored instead of pointers because a call may add others and make the vector
// reallocate.
void World::callDelayed() {
    std::vector<std::pair<double, std::size_t>> due;
    for (std::size_t i = 0; i < calls_.size(); ++i)
        if (!calls_[i].gone && calls_[i].due <= gameTime_) due.emplace_back(calls_[i].due, i);
    std::sort(due.begin(), due.end());
    for (const auto& [time, i] : due) {
        // A periodic call catches up: due at 1.0 with period 0.25 and game time 1.6, it runs three
        // times and is next due at 1.75. A single call is marked gone before it runs, which ends
        // the loop on the second round.
        do {
            if (calls_[i].gone) break;
            if (calls_[i].period > 0)
                calls_[i].due += calls_[i].period;
            else
                calls_[i].gone = true;
            const DelayedCall call = calls_[i];  // a copy, since the call may add others
            (static_cast<Tracked*>(call.component)->*call.call)();
        } while (calls_[i].due <= gameTime_);
    }
    std::erase_if(calls_, [](const DelayedCall& call) { return call.gone; });
}

void World::resume(Running& running) {
    auto routine = running.routine.routine_;
    routine.resume();
    if (routine.done()) running.gone = true;
    // Keeps a routine that waits for a frame from being resumed twice in one: if it began waiting
    // in frame 7, it goes on in frame 8.
    running.since = frame_;
    const Wait& wait = routine.promise().wait;
    running.due = wait.seconds + gameTime_;
}

void World::resumeRoutines(bool endOfFrame) {
    const std::size_t count = routines_.size();
    for (std::size_t i = 0; i < count; ++i) {
        Running& running = *routines_[i];
        if (running.gone) continue;
        const Wait& wait = running.routine.routine_.promise().wait;
        bool ready = false;
        switch (wait.kind) {
            case Wait::Frame: ready = !endOfFrame && running.since < frame_; break;
            case Wait::EndOfFrame: ready = endOfFrame; break;
            case Wait::GameTime: ready = !endOfFrame && running.due <= gameTime_; break;
            case Wait::Subject: ready = !endOfFrame && wait.ready(wait.subject); break;
        }
        if (ready) resume(running);
    }
    std::erase_if(routines_, [](const auto& running) { return running->gone; });
}

// Only marks the routines, since the caller may be one of them and a coroutine must not be
// destroyed while it runs. Without a name, all of the component's routines stop.
void World::stopRoutines(const Component& component, const std::string* name) {
    for (auto& running : routines_)
        if (running->component == &component && (!name || running->name == *name)) running->gone = true;
}

void World::layoutChanged(Object& object) {
    if (!object.activeInTree()) return;
    visibleChanged();
    moved_ = true;
    layouts_.emplace_back(&object);
}

void World::updateLayouts() {
    // Sizes and layouts follow from each other; a layout that hasn't settled by then goes on with the next call.
    for (int round = 0; round < 8 && !(layouts_.empty() && resized_.empty()); ++round) {
        tellSizes();
        arrange();
    }
    // The flag is cleared before the steps run, so a step that moves something again is answered
    // by the next call.
    if (std::exchange(moved_, false))
        for (const auto& step : afterLayout_) step();
}

// An object whose size went from 100 to 120 and back to 100 since it was last told hears nothing.
void World::tellSizes() {
    for (Object* object : std::exchange(resized_, {})) {
        if (!object) continue;
        object->sizeQueued_ = false;
        const Vec2 size = object->transform().size();
        if (!object->activeInTree() || size == object->toldSize_) continue;
        object->toldSize_ = size;
        // A copy, since engineResized() may add or remove components.
        const auto components = object->components_;
        for (Component* component : components)
            if (component->running_ && component->watchesSize_) component->engineResized();
    }
}

namespace {

template <class F>
void eachArranger(const Object& object, F&& visit) {
    for (Component* component : object.components())
        if (component->running() && component->arranger()) visit(*component->arranger());
}

bool arrangesChildren(const Object& object) {
    bool answer = false;
    eachArranger(object, [&](const Arranger& arranger) { answer = answer || arranger.arrangesChildren(); });
    return answer;
}

// Goes from the top down: at each object, the arrangers that don't arrange children come first,
// then those that do, and then the children's own.
void arrangeTree(const Object& object, int axis) {
    if (!object.activeInTree()) return;
    for (const bool children : {false, true})
        eachArranger(object, [&](Arranger& arranger) {
            if (arranger.arrangesChildren() == children) arranger.arrange(axis);
        });
    for (const Object* child : object.children()) arrangeTree(*child, axis);
}

}  // namespace

void World::arrange() {
    std::vector<Object*> roots;
    for (Object* root : std::exchange(layouts_, {})) {
        if (!root || !root->activeInTree()) continue;
        while (root->parent() && arrangesChildren(*root->parent())) root = root->parent();
        if (std::find(roots.begin(), roots.end(), root) == roots.end()) roots.push_back(root);
    }
    // The first axis is finished in all trees before the second begins, so sizes on the second may
    // depend on the first.
    for (const int axis : {0, 1})
        for (const Object* root : roots) arrangeTree(*root, axis);
}

void World::destroyMarked() {
    while (!marked_.empty())
        for (Object* object : std::exchange(marked_, {})) object->destroyNow();
}

// The lists hold plain pointers and the test reads `closed_` through them, so they must be purged
// before the objects are deleted.
void World::free() {
    if (trash_.empty()) return;
    const auto closed = [](const auto* what) { return what->closed_; };
    for (const Object* object : trash_) {
        std::vector<Component*> all;
        object->collectComponents(all);
        for (Component* component : all) component->end();  // also those that were added after it was destroyed
    }
    std::erase_if(marked_, closed);
    std::erase_if(fresh_, closed);
    std::erase_if(active_, closed);
    std::erase_if(calls_, [&](const DelayedCall& call) { return closed(call.component); });
    std::erase_if(routines_, [](const auto& running) { return running->gone; });
    for (Object* object : std::exchange(trash_, {})) delete object;
}

void World::clear() {
    for (Object* top : {scene_.get(), templates_.get()}) {
        // A copy, since destroy() may change the list of children. The two top objects themselves
        // stay.
        const auto children = top->children();
        for (Object* child : children) child->destroy();
    }
    destroyMarked();
    free();
}

}  // namespace engine
