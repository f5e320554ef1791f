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
/// Finds a template without regard to case, and reads it if that wasn't done. Null if there is none or its file can't
/// be read. Also null if a class in it lacks a reference that it needs and no stand-in can be made: no screen is better
/// than one that fails later.
Object* find(std::string_view name);
/// The name, with its pack, of the template that find() would return from here now (see resources::Within); empty if
/// there is none.
std::string fullName(std::string_view name);
/// The names of one kind, sorted; those of a pack as "PACK:kind".
std::vector<std::string> names(std::string_view kind);

/// Makes a template from XML, for tests. Classes in it may lack references that they need, which the test then sets.
/// Replaces a template of the same name that was read before.
Object* read(std::string_view xml, std::string_view name);

/// The mistakes in the templates read so far, a line each. They are also logged.
const std::vector<std::string>& problems();

}  // namespace engine::templates

namespace engine {

/// A field that refers to a component of another template, or of an object below the one that has the field. The other
/// template is read when the field is first used, not together with the template that has the field.
template <class T>
class Template {
public:
    Template() = default;
    Template(T* component) : found_(component) {}
    explicit Template(std::string name) : name_(std::move(name)) {}

    /// Null if there is no such template or object, or if it has no such component.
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
    /// The name of the component's object, which is known without reading the template.
    std::string name() const { return found_ ? found_->object().name() : name_.substr(name_.find(':') + 1); }
    bool empty() const { return name_.empty() && !found_; }

private:
    template <class U>
    friend void copyField(const Template<U>& from, Template<U>& to);
    std::string name_;
    mutable WeakRef<T> found_;
};

}  // namespace engine
