/*
 * Builds, moves, copies and takes down the tree of objects. attach() and detach() change the
 * links, and updateActivity() then brings activeInTree_ into line below the object and runs the
 * hooks of the components. Changes in the active part are reported to the world and to the
 * painter's draw order. clone() makes a silent copy first and joins it to the tree when its fields
 * are filled. destroy() marks an object, while destroyNow() ends it and leaves the memory to the
 * world's trash_.
 */
#include "engine/Object.h"

#include <cctype>

#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Painter.h"
#include "engine/Utf8.h"
#include "engine/World.h"

namespace engine {

Object::Object(std::string name) : name_(std::move(name)), transform_(*this) {
    static std::uint64_t made = 0;
    meaning_ = ++made;
}

Object* Object::make(std::string name, Object* parent) {
    auto* object = new Object(std::move(name));
    object->attach(parent ? parent : &world().scene());
    object->updateActivity();
    return object;
}

Object::~Object() {
    for (Component* component : components_) delete component;
    for (Object* child : children_) delete child;
}

// Adds the object as the last sibling. It leaves activeInTree_ alone, so callers have to run
// updateActivity() afterwards.
void Object::attach(Object* parent) {
    parent_ = parent;
    parent->children_.push_back(this);
    transform_.stale(true);
    parent->childrenChanged();
}

void Object::detach() {
    if (!parent_) return;
    parent_->childrenChanged();
    std::erase(parent_->children_, this);
    parent_ = nullptr;
}

// The first call goes through even when the id equals the object's own, since means_ still has to
// be set.
void Object::setContentId(std::uint64_t contentId) {
    if (means_ && contentId == meaning_) return;
    means_ = true;
    meaning_ = contentId;
    drawOrderChanged();
    if (activeInTree_) world().visibleChanged();
}

void Object::setActive(bool active) {
    if (active == active_) return;
    active_ = active;
    updateActivity();
    if (parent_) parent_->childrenChanged();
}

/// Requests a new layout only if this object places its children, or sizes itself by them.
void Object::childrenChanged() {
    if (!activeInTree_) return;
    mayBeSeen();
    drawOrderChanged();
    world().moved_ = true;
    world().visibleChanged();
    if (arranges()) world().layoutChanged(*this);
}

bool Object::arranges() const {
    return std::any_of(components_.begin(), components_.end(),
                       [](const Component* component) { return component->arranger() != nullptr; });
}

// Sets the flags of the whole subtree before it runs any hook, and then works from a flat list.
// Hooks may thus change the tree without disturbing the walk.
void Object::updateActivity() {
    const bool active = active_ && parent_ && parent_->activeInTree_;
    if (active == activeInTree_) return;
    std::vector<Component*> changed;
    collectActivity(changed);
    drawOrderChanged();
    world().moved_ = true;
    world().visibleChanged();
    // Parents come before their children, and all components are awake before the first one is enabled. The checks
    // notice what a hook has switched off or destroyed meanwhile.
    if (active)
        for (Component* component : changed)
            if (!component->awake_ && !component->closed_ && component->object_->activeInTree_) {
                component->awake_ = true;
                component->engineAwake();
            }
    for (Component* component : changed) component->updateRunning();
}

// The object's flag has to change before the recursion, because the children read it. A child
// whose own flag is off was inactive and stays so, and the walk stops there.
void Object::collectActivity(std::vector<Component*>& changed) {
    const bool active = active_ && parent_ && parent_->activeInTree_;
    if (active == activeInTree_) return;
    activeInTree_ = active;
    if (active) queueSize();
    changed.insert(changed.end(), components_.begin(), components_.end());
    for (Object* child : children_) child->collectActivity(changed);
}

void Object::queueSize() {
    if (sizeQueued_ || components_.empty()) return;
    sizeQueued_ = true;
    world().resized_.push_back(this);
}

void Object::setParent(Object* parent, bool keepOnScreen) {
    if (!parent) parent = &world().scene();
    if (parent == parent_ || parent == this || parent->isBelow(this)) return;
    const Vec3 position = transform_.worldPosition(), scale = transform_.worldScale();
    const Quat rotation = transform_.worldRotation();
    detach();
    attach(parent);
    if (keepOnScreen) {
        transform_.setWorldPosition(position);
        transform_.setWorldRotation(rotation);
        const Vec3 above = parent->transform_.worldScale();
        // A world scale of 2 under a parent of 0.5 needs a local scale of 4. Under a parent scaled
        // to 0 no value fits, and the world scale is taken as it is.
        for (int i = 0; i < 3; ++i) transform_.scale_[i] = above[i] != 0 ? scale[i] / above[i] : scale[i];
    }
    transform_.changed();
    updateActivity();
}

bool Object::isBelow(const Object* ancestor) const {
    for (const Object* object = parent_; object; object = object->parent_)
        if (object == ancestor) return true;
    return false;
}

int Object::siblingIndex() const {
    if (!parent_) return 0;
    return static_cast<int>(std::find(parent_->children_.begin(), parent_->children_.end(), this) -
                            parent_->children_.begin());
}

// The index means the place after the move: with A B C D, moving A to 2 erases it first and
// inserts it into B C D, giving B C A D. An index past the end means the last place.
void Object::setSiblingIndex(int index) {
    if (!parent_) return;
    auto& siblings = parent_->children_;
    const int last = static_cast<int>(siblings.size()) - 1;
    if (index < 0 || index > last) index = last;
    const int now = siblingIndex();
    if (index == now) return;
    siblings.erase(siblings.begin() + now);
    siblings.insert(siblings.begin() + index, this);
    parent_->childrenChanged();
}

Object* Object::find(std::string_view name, bool inactiveToo) const {
    if (!inactiveToo && !activeInTree_) return nullptr;
    if (sameName(name_, name)) return const_cast<Object*>(this);
    for (const Object* child : children_)
        if (Object* found = child->find(name, inactiveToo)) return found;
    return nullptr;
}

// Searches depth first for each name below the object found before, and doesn't go back: if the
// first "a" has no "b" below it, "a/b" gives null even when a later "a" has one. An empty path
// gives the object itself.
Object* Object::findPath(std::string_view path, bool inactiveToo) const {
    const auto* object = this;
    while (!path.empty()) {
        const std::size_t end = path.find('/');
        const std::string_view name = path.substr(0, end);
        Object* found = nullptr;
        for (const Object* child : object->children_)
            if ((found = child->find(name, inactiveToo))) break;
        if (!found) return nullptr;
        object = found;
        path = end == std::string_view::npos ? std::string_view() : path.substr(end + 1);
    }
    return const_cast<Object*>(object);
}

Object* Object::child(std::string_view name) const {
    for (Object* child : children_)
        if (child->name_ == name) return child;
    return nullptr;
}

Component* Object::adopt(const ClassInfo& kind) {
    Component* component = kind.make();
    if (!component) return nullptr;
    component->object_ = this;
    component->class_ = &kind;
    component->sized_ = kind.sized(*component);
    component->arranger_ = kind.arranger(*component);
    components_.push_back(component);
    return component;
}

Component* Object::add(const ClassInfo& kind) {
    Component* component = adopt(kind);
    if (component && activeInTree_) {
        queueSize();
        component->awake_ = true;
        component->engineAwake();
        component->updateRunning();
        if (component->sized_) component->sizeHintChanged();
    }
    return component;
}

// The order matters: the copies must all exist before fields are copied, so that counterpart() can
// find them whichever way a reference points, and the fields must be filled before
// updateActivity() wakes the components.
Object* Object::clone(Object* parent) const {
    Object* copy = copyTree();
    copyTreeFields();
    copy->attach(parent ? parent : &world().scene());
    copy->updateActivity();
    return copy;
}

// Leaves a link from each source object and component to its copy in copy_, until copyTreeFields()
// clears it. The copy gets a new id of its own, not the content id.
Object* Object::copyTree() const {
    copy_ = new Object(name_);
    copy_->active_ = active_;
    copy_->transform_.copy(transform_);
    copy_->components_.reserve(components_.size());
    for (const Component* component : components_) {
        component->copy_ = copy_->adopt(*component->class_);
        component->copy_->enabled_ = component->enabled_;
    }
    copy_->children_.reserve(children_.size());
    for (const Object* child : children_) {
        Object* childCopy = child->copyTree();
        childCopy->parent_ = copy_;
        copy_->children_.push_back(childCopy);
    }
    return copy_;
}

void Object::copyTreeFields() const {
    std::vector<Component*> all;
    collectComponents(all);
    for (const Component* component : all) component->class_->copyFields(*component, *component->copy_);
    // Clears the links only after the last copyFields(), because a later component may refer to an
    // earlier one.
    for (const Component* component : all) component->copy_ = nullptr;
    forgetCopies();
}

void Object::forgetCopies() const {
    copy_ = nullptr;
    for (const Object* child : children_) child->forgetCopies();
}

void Object::collectComponents(std::vector<Component*>& all) const {
    all.insert(all.end(), components_.begin(), components_.end());
    for (const Object* child : children_) child->collectComponents(all);
}

Object* counterpart(Object* object) {
    return object->copy_ ? object->copy_ : object;
}

void Object::destroy() {
    if (destroying_ || closed_) return;
    destroying_ = true;
    world().marked_.push_back(this);
}

void Object::destroyNow() {
    if (closed_) return;
    // Set first, so that a hook which destroys this object again changes nothing.
    closed_ = destroying_ = true;
    const bool lived = isBelow(&world().scene());
    std::vector<Component*> all;
    collectComponents(all);
    active_ = false;
    updateActivity();
    if (lived)
        for (Component* component : all)
            if (!component->closed_) component->engineDestroyed();
    for (Component* component : all) component->end();
    endTree();
    detach();
    world().trash_.push_back(this);
}

// Closes the objects below as well, so destroyNow() on one of them does nothing. Only the top
// object goes into trash_, and its destructor deletes the rest.
void Object::endTree() {
    closed_ = true;
    endLife();
    for (Object* child : children_) child->endTree();
}

}  // namespace engine
