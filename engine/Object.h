#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Transform.h"
#include "engine/WeakRef.h"

namespace engine {

class ClassInfo;
class Component;
/// The engine's description of a component class; defined in engine/Class.h.
template <class T>
const ClassInfo& classOf();

/// A node of the scene or of a template: a name, an active flag, a transform, components and ordered children, which it
/// owns. One made without a parent stands at the top of the scene.
class Object final : public Tracked {
public:
    static Object* make(std::string name, Object* parent = nullptr);
    /// Copies the object with all below it to `parent`, or to the top of the scene. The copy has the same transforms,
    /// active flags and components, with the present values of the fields that a template may set. All else is as
    /// constructed. References inside the source point into the copy.
    Object* clone(Object* parent = nullptr) const;

    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }

    /// active() is the object's own flag. activeInTree() also needs the flag of every ancestor, and that the object
    /// stands in the scene.
    bool active() const { return active_; }
    bool activeInTree() const { return activeInTree_; }
    void setActive(bool active);

    Object* parent() const { return parent_; }
    const std::vector<Object*>& children() const { return children_; }
    /// Null moves the object to the top of the scene. It keeps its transform as seen from the parent, or with
    /// `keepOnScreen` its place on the screen.
    void setParent(Object* parent, bool keepOnScreen = false);
    bool isBelow(const Object* ancestor) const;
    /// Later siblings are drawn on top. An index below 0 means the last place.
    int siblingIndex() const;
    void setSiblingIndex(int index);
    void toFront() { setSiblingIndex(-1); }
    void toBack() { setSiblingIndex(0); }

    Transform& transform() { return transform_; }
    const Transform& transform() const { return transform_; }

    const std::vector<Component*>& components() const { return components_; }
    /// Adds a component. If the object is active, engineAwake() and engineEnabled() run inside the call. Null for a
    /// class that is only a base.
    template <class T>
    T* add() {
        return static_cast<T*>(add(classOf<T>()));
    }
    Component* add(const ClassInfo& kind);

    /// These find components by their class or an interface. get() looks on this object, find() here and below, depth
    /// first, findAbove() here and above; they return the first one, or null. findAll() returns all here and below.
    template <class T>
    T* get() const;
    template <class T>
    T* find(bool inactiveToo = true) const;
    template <class T>
    T* findAbove() const;
    template <class T>
    std::vector<T*> findAll(bool inactiveToo = true) const;
    /// The first object of that name here or below, depth first, without regard to case.
    Object* find(std::string_view name, bool inactiveToo = true) const;
    /// The object that "path/of/names" leads to: each name is that of a descendant of the one before. Null if there is
    /// none.
    Object* findPath(std::string_view path, bool inactiveToo = true) const;
    /// A direct child, by exact name.
    Object* child(std::string_view name) const;

    /// Identifies what the controls here act on, such as the entry that a list row shows. When it changes, PressFilter
    /// treats the controls as new ones: a player who goes on pressing still means the old entry. Until this is called,
    /// each object has an id of its own.
    void setContentId(std::uint64_t contentId);
    std::uint64_t contentId() const { return meaning_; }
    /// Whether setContentId() was called. The id then also holds for the controls below.
    bool hasContentId() const { return means_; }

    /// Whether the object and everything below it were out of view at the last clipping, with nothing reaching beyond
    /// the object's own rectangle. Drawing skips all of it as long as that rectangle stays out of view. Any change
    /// below the object ends this.
    bool hidden() const { return hidden_; }
    void setHidden(bool hidden) { hidden_ = hidden; }
    void mayBeSeen() {
        for (Object* object = this; object; object = object->parent_) object->hidden_ = false;
    }

    /// Destroys the object at the end of the frame; until then it is whole. Calling it twice is harmless.
    void destroy();
    /// Destroys the object now; only its memory lasts until the end of the frame.
    void destroyNow();
    bool destroying() const { return destroying_; }

private:
    friend class World;
    friend class Component;
    friend class Transform;

    explicit Object(std::string name);
    ~Object() override;
    void attach(Object* parent);
    void detach();
    void childrenChanged();
    /// Whether it has an Arranger, so that changed sizes of its children or its own have to update a layout.
    bool arranges() const;
    void updateActivity();
    void collectActivity(std::vector<Component*>& changed);
    void collectComponents(std::vector<Component*>& all) const;
    void endTree();
    Component* adopt(const ClassInfo& kind);
    Object* copyTree() const;
    void copyTreeFields() const;
    void forgetCopies() const;
    void queueSize();
    friend Object* counterpart(Object* object);
    template <class T>
    void collect(std::vector<T*>& found, bool inactiveToo) const;

    std::string name_;
    Object* parent_ = nullptr;
    std::vector<Object*> children_;
    std::vector<Component*> components_;
    Transform transform_;
    bool active_ = true;
    bool activeInTree_ = false;
    bool hidden_ = false;
    bool destroying_ = false;
    bool closed_ = false;
    bool sizeQueued_ = false;
    bool means_ = false;
    std::uint64_t meaning_;
    Vec2 toldSize_{-1};
    mutable Object* copy_ = nullptr;  // its copy while a clone is being made
};

template <class T>
T* Object::get() const {
    for (Component* component : components_)
        if (auto* found = dynamic_cast<T*>(component)) return found;
    return nullptr;
}

template <class T>
T* Object::find(bool inactiveToo) const {
    if (!inactiveToo && !activeInTree_) return nullptr;
    if (T* found = get<T>()) return found;
    for (Object* child : children_)
        if (T* found = child->find<T>(inactiveToo)) return found;
    return nullptr;
}

template <class T>
T* Object::findAbove() const {
    for (const Object* object = this; object; object = object->parent_)
        if (T* found = object->get<T>()) return found;
    return nullptr;
}

template <class T>
std::vector<T*> Object::findAll(bool inactiveToo) const {
    std::vector<T*> found;
    collect(found, inactiveToo);
    return found;
}

template <class T>
void Object::collect(std::vector<T*>& found, bool inactiveToo) const {
    if (!inactiveToo && !activeInTree_) return;
    for (Component* component : components_)
        if (auto* match = dynamic_cast<T*>(component)) found.push_back(match);
    for (Object* child : children_) child->collect(found, inactiveToo);
}

}  // namespace engine
