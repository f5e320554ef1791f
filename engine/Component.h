#pragma once
#include "engine/Object.h"
#include "engine/Routine.h"

namespace engine {

class Arranger;
class Sized;

/// A piece of behaviour on an object. The engine calls its hooks, whose names begin with "engine": engineAwake once,
/// before all others, when the object is first active; engineEnabled and engineDisabled at every change of "active and
/// enabled"; engineStart once, before the first update, never inside the call that made the component; engineUpdate
/// every frame, engineLateUpdate after all updates; engineResized when the object has another size; engineDestroyed
/// last.
class Component : public Tracked {
public:
    /// The component as a Sized or an Arranger, by which it takes part in layouts; null if it is none.
    Sized* sized() const { return sized_; }
    Arranger* arranger() const { return arranger_; }

    Object& object() const { return *object_; }
    Transform& transform() const { return object_->transform(); }
    const ClassInfo& classInfo() const { return *class_; }

    bool enabled() const { return enabled_; }
    void setEnabled(bool enabled);
    /// Whether it is enabled, and its object active in the scene.
    bool running() const { return running_; }

    template <class T>
    T* get() const {
        return object_->get<T>();
    }

    // Delayed calls follow game time, run also while the object is inactive, and die with the component.
    template <class T>
    void callLater(void (T::*operation)(), float seconds) {
        addCall(static_cast<Call>(operation), seconds, 0);
    }
    template <class T>
    void callRepeatedly(void (T::*operation)(), float seconds, float period) {
        addCall(static_cast<Call>(operation), seconds, period);
    }
    template <class T>
    void cancelCalls(void (T::*operation)()) {
        removeCalls(static_cast<Call>(operation));
    }
    void cancelCalls() { removeCalls(nullptr); }
    template <class T>
    bool isCallPending(void (T::*operation)()) const {
        return hasCall(static_cast<Call>(operation));
    }

    /// Starts a routine: it runs to its first wait at once, and goes on in later frames. It ends when the object is
    /// deactivated. On an inactive object it doesn't start, which is logged.
    void run(Routine routine, std::string_view name = {});
    void stopRoutine(std::string_view name);
    void stopRoutines();

    /// To be called when sizeHint() would return something else than before: updates the layouts that depend on it.
    void sizeHintChanged();

protected:
    virtual void engineAwake() {}
    virtual void engineEnabled() {}
    virtual void engineDisabled() {}
    virtual void engineStart() {}
    // An override of these three must not call the base's version, which tells the engine never to call the hook again.
    virtual void engineUpdate() { updates_ = false; }
    virtual void engineLateUpdate() { lateUpdates_ = false; }
    virtual void engineResized() { watchesSize_ = false; }
    virtual void engineDestroyed() {}

private:
    friend class Object;
    friend class World;
    template <class T>
    friend Component* counterpart(const T* component);
    using Call = void (Tracked::*)();

    void addCall(Call call, float seconds, float period);
    void removeCalls(Call call);
    bool hasCall(Call call) const;
    void updateRunning();
    void end();

    Object* object_ = nullptr;
    const ClassInfo* class_ = nullptr;
    Sized* sized_ = nullptr;
    Arranger* arranger_ = nullptr;
    mutable Component* copy_ = nullptr;  // its copy while a clone is being made
    bool enabled_ = true;
    bool awake_ = false;
    bool running_ = false;
    bool started_ = false;
    bool listed_ = false;  // whether the world has it in its list of new or of active components
    bool closed_ = false;
    bool updates_ = true, lateUpdates_ = true, watchesSize_ = true;
};

}  // namespace engine
