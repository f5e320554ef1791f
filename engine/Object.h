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
/// What the engine knows of a component class; defined in engine/Class.h.
template <class T>
const ClassInfo& classOf();

/// A node of the scene or of a template: a name, an active flag, a placement, components and ordered children, which it
/// owns. One made without a parent stands at the top of the scene.
class Object final : public Tracked {
public:
    static Object* make(std::string name, Object* parent = nullptr);
    /// A copy under `parent` (or at the top of the scene): the engine's own components with their present values and
    /// the fields a template may set; all else as constructed. References inside the source point into the copy.
    Object* clone(Object* parent = nullptr) const;

    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }

    /// The own flag, and whether it and every ancestor's is set and the object stands in the scene.
    bool active() const { return active_; }
    bool activeInTree() const { return activeInTree_; }
    void setActive(bool active);

    Object* parent() const { return parent_; }
    const std::vector<Object*>& children() const { return children_; }
    /// Null puts it at the top of the scene. Keeps the local placement, or the one on screen.
    void setParent(Object* parent, bool keepOnScreen = false);
    bool isBelow(const Object* ancestor) const;
    /// Later siblings are drawn on top.
    int siblingIndex() const;
    void setSiblingIndex(int index);
    void toFront() { setSiblingIndex(-1); }
    void toBack() { setSiblingIndex(0); }

    Transform& transform() { return transform_; }
    const Transform& transform() const { return transform_; }

    const std::vector<Component*>& components() const { return components_; }
    /// Adds a component, which awakes inside the call when the object is active; null for a class that is a base only.
    template <class T>
    T* add() {
        return static_cast<T*>(add(classOf<T>()));
    }
    Component* add(const ClassInfo& kind);

    /// The first component of a class or interface on this object; here or below it, depth first; here or above it.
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
    /// Each name of "path/of/names" a descendant of the one before.
    Object* findPath(std::string_view path, bool inactiveToo = true) const;
    /// A direct child, by exact name.
    Object* child(std::string_view name) const;

    /// What a press on the controls here means, which is more than which object they are: the thing that a row shows,
    /// the box that is played. Who presses on when it changes doesn't mean the new one. Each object means itself until
    /// told.
    void setContentId(std::uint64_t contentId);
    std::uint64_t contentId() const { return meaning_; }
    /// It was told, which also holds for the controls below it.
    bool hasContentId() const { return means_; }

    /// Clipping found nothing of it in view and all of it within its own rectangle: while that stays outside, nobody
    /// needs to look at what is below. Ends with any change there.
    bool hidden() const { return hidden_; }
    void setHidden(bool hidden) { hidden_ = hidden; }
    void mayBeSeen() {
        for (Object* object = this; object; object = object->parent_) object->hidden_ = false;
    }

    /// Carried out at the end of the frame; until then the object is whole. Twice is harmless.
    void destroy();
    /// Carried out now; only the memory waits for the end of the frame.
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
    /// Its children's wishes, or its own size, concern a layout on it.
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
    mutable Object* copy_ = nullptr;  // its counterpart while a clone is being made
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
