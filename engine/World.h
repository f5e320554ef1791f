#pragma once
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"

namespace engine {

/// The scene and its frames: owns the objects, calls their components, and keeps the time that they see. There is one.
class World {
public:
    /// The scene's top: everything active stands below it.
    Object& scene() { return *scene_; }
    /// The parent of all templates, which are whole and never active.
    Object& templates() { return *templates_; }
    Object* find(std::string_view name, bool inactiveToo = true) { return scene_->find(name, inactiveToo); }

    /// Seconds since the start, and those of this frame. Game time is real time multiplied by the time scale, and a
    /// very long frame adds less to it.
    double gameTime() const { return gameTime_; }
    double realTime() const { return realTime_; }
    float gameDelta() const { return gameDelta_; }
    float realDelta() const { return realDelta_; }
    float timeScale() const { return timeScale_; }
    void setTimeScale(float scale) { timeScale_ = scale; }
    /// Frames a second that the client asks for; -1 is the platform's own rate.
    int frameRate() const { return frameRate_; }
    void setFrameRate(int rate) { frameRate_ = rate; }
    std::int64_t frameNumber() const { return frame_; }

    /// Everything of one frame up to drawing.
    void frame(float seconds);
    /// Adds a function that is called at the start of every frame, as for input and the network. They are called in the
    /// order in which they were added.
    void addPoll(std::function<void()> poll) { polls_.push_back(std::move(poll)); }

    /// To be called when an object's layout no longer fits: it is updated before the frame is drawn.
    void layoutChanged(Object& object);
    /// Updates all layouts and clipping now, and tells components the new sizes of their objects.
    void updateLayouts();
    /// Adds a function that is called after the layouts, whenever something has moved, as for clipping.
    void addAfterLayout(std::function<void()> step) { afterLayout_.push_back(std::move(step)); }

    /// To be called when something in view may have changed without a new layout: then clipping is updated.
    void placesChanged() { moved_ = true; }

    /// To be called when something visible has changed: else the next frame isn't drawn.
    void visibleChanged() {
        visibleChanged_ = true;
        ++visibleChanges_;
    }
    std::uint64_t visibleChanges() const { return visibleChanges_; }
    bool takeVisibleChange() { return std::exchange(visibleChanged_, false); }

    /// Destroys everything; for the end of the program and of tests.
    void clear();

private:
    friend World& world();
    friend class Object;
    friend class Component;
    friend class Transform;

    struct DelayedCall {
        Component* component;
        Component::Call call;
        double due;
        double period;
        bool gone = false;
    };
    struct Running {
        Component* component;
        std::string name;
        Routine routine;
        double due = 0;
        std::int64_t since = 0;
        bool gone = false;
    };

    World();
    void startFresh();
    void update(bool late);
    void callDelayed();
    void resumeRoutines(bool endOfFrame);
    void resume(Running& running);
    void stopRoutines(const Component& component, const std::string* name = nullptr);
    void destroyMarked();
    void free();
    void tellSizes();
    void arrange();

    std::unique_ptr<Object, void (*)(Object*)> scene_, templates_;
    std::deque<std::function<void()>> polls_;  // a deque, since it may grow while they run and must move none of them
    std::vector<std::function<void()>> afterLayout_;
    std::vector<Component*> fresh_, active_;
    std::vector<DelayedCall> calls_;
    std::vector<std::unique_ptr<Running>> routines_;
    std::vector<WeakRef<Object>> layouts_, resized_;
    std::vector<Object*> marked_, trash_;
    double gameTime_ = 0, realTime_ = 0;
    float gameDelta_ = 0, realDelta_ = 0, timeScale_ = 1;
    int frameRate_ = -1;
    std::int64_t frame_ = 0;
    std::uint64_t visibleChanges_ = 1;
    bool visibleChanged_ = true, moved_ = true;
};

World& world();

}  // namespace engine
