#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Object.h"

/// Objects made from the XML files below resources/templates, each named after its file; read when first asked for.
/// They stand outside the scene and are copied into it with Object::clone.
namespace engine::templates {

/// Finds what lies below the "templates" folder of the resources or of a pack: its sub-folders are the kinds (scenes,
/// modals, parts).
void scan(std::string_view pack = {});
/// Without regard to case; null when there is none, its file cannot be read, or a class in it misses what it must find
/// and nothing can stand in for it: better no screen than one that falls over later.
Object* find(std::string_view name);
/// The name under which find() would look from here now; empty when there is none.
std::string fullName(std::string_view name);
/// The names of one kind, sorted; those of a pack as "PACK:kind".
std::vector<std::string> names(std::string_view kind);

/// Makes a template from a text, for tests, also an incomplete one: a test gives a class what it needs there. Replaces
/// one of the same name that was read before.
Object* read(std::string_view xml, std::string_view name);

/// What was wrong with the templates read so far, a line each; also logged.
const std::vector<std::string>& problems();

}  // namespace engine::templates

namespace engine {

/// A component of another template's object, or of an object below: what a field of this kind names is read when it is
/// first used, not together with the template that has the field.
template <class T>
class Template {
public:
    Template() = default;
    Template(T* component) : found_(component) {}
    explicit Template(std::string name) : name_(std::move(name)) {}

    /// Null when there is none, or none with such a component.
    T* get() const {
        if (!found_ && !name_.empty())
            if (Object* object = templates::find(name_)) found_ = object->get<T>();
        return found_;
    }
    T* operator->() const { return get(); }
    operator T*() const { return get(); }
    Object* object() const {
        T* component = get();
        return component ? &component->object() : nullptr;
    }
    /// The object's, without reading the template.
    std::string name() const { return found_ ? found_->object().name() : name_.substr(name_.find(':') + 1); }
    bool empty() const { return name_.empty() && !found_; }

private:
    template <class U>
    friend void copyField(const Template<U>& from, Template<U>& to);
    std::string name_;
    mutable WeakRef<T> found_;
};

}  // namespace engine
