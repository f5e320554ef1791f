#pragma once
#include <algorithm>
#include <charconv>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Template.h"

// How the fields that a template may set are read from text and copied with a clone. Each kind of field is one overload
// of readField (false: the text is not of this kind) and, where a plain copy is not enough, of copyField.

namespace engine {

bool readField(bool& field, std::string_view text, Component& owner);
bool readField(std::string& field, std::string_view text, Component& owner);
bool readField(Color& field, std::string_view text, Component& owner);
bool readField(Vec2& field, std::string_view text, Component& owner);
bool readField(Vec3& field, std::string_view text, Component& owner);
bool readField(Vec4& field, std::string_view text, Component& owner);
bool readField(Rect& field, std::string_view text, Component& owner);

/// Reads numbers that are separated by blanks. Returns false if there is anything else, or not exactly `count` numbers.
bool readNumbers(std::string_view text, float* numbers, int count);

template <class T>
requires std::is_arithmetic_v<T>
bool readField(T& field, std::string_view text, Component&) {
    const char* end = text.data() + text.size();
    return std::from_chars(text.data(), end, field).ptr == end && !text.empty();
}

/// "#RRGGBB" or "#RRGGBBAA".
bool readColor(std::string_view text, Color& color);

/// Finds `text` among `names`, which are separated by blanks, and sets `index` to its position; false if it isn't
/// there. An enumeration lists its names in order by an overload of `constexpr const char* names(E)`.
bool readName(int& index, std::string_view text, std::string_view names);
template <class T>
requires std::is_enum_v<T>
bool readField(T& field, std::string_view text, Component&) {
    int index = 0;
    if (!readName(index, text, names(field))) return false;
    field = static_cast<T>(index);
    return true;
}

/// The object that a field's text means: "path/of/names" below the owner's object, "../path" below its parent, "." the
/// owner's object itself, "template:NAME" a template. Null if the text is empty or there is no such object.
Object* fieldObject(std::string_view text, Component& owner);
inline bool readField(WeakRef<Object>& field, std::string_view text, Component& owner) {
    field = fieldObject(text, owner);
    return text.empty() || field;
}
template <class T>
bool readField(WeakRef<T>& field, std::string_view text, Component& owner) {
    Object* object = fieldObject(text, owner);
    field = object ? object->get<T>() : nullptr;
    return text.empty() || field;
}

template <class T>
bool readField(Template<T>& field, std::string_view text, Component& owner) {
    constexpr std::string_view prefix = "template:";
    if (text.starts_with(prefix)) {
        field = Template<T>(templates::fullName(text.substr(prefix.size())));
        return !field.empty();
    }
    WeakRef<T> component;
    const bool good = readField(component, text, owner);
    field = Template<T>(component.get());
    return good;
}

template <class T>
bool readField(std::vector<T>& field, std::string_view text, Component& owner) {
    return readField(field.emplace_back(), text, owner);
}

/// The object's copy in the clone that is being made; the object itself if it stands outside of what is cloned.
Object* counterpart(Object* object);
/// The component's copy in the clone that is being made; null if it stands outside of what is cloned.
template <class T>
Component* counterpart(const T* component) {
    const auto* c = dynamic_cast<const Component*>(component);
    return c ? c->copy_ : nullptr;
}

template <class T>
void copyField(const T& from, T& to) {
    to = from;
}
inline void copyField(const WeakRef<Object>& from, WeakRef<Object>& to) {
    to = from ? counterpart(from.get()) : nullptr;
}
template <class T>
void copyField(const WeakRef<T>& from, WeakRef<T>& to) {
    Component* copy = from ? counterpart(from.get()) : nullptr;
    if (copy)
        to = dynamic_cast<T*>(copy);
    else
        to = from;
}
template <class T>
void copyField(const Template<T>& from, Template<T>& to) {
    to.name_ = from.name_;
    copyField(from.found_, to.found_);
}
template <class T>
void copyField(const std::vector<T>& from, std::vector<T>& to) {
    to.resize(from.size());
    for (std::size_t i = 0; i < from.size(); ++i) copyField(from[i], to[i]);
}

/// Sets a reference field to `object`, or to its component of the wanted class. Returns false if it has none, or if the
/// field is no reference.
template <class T>
bool bindField(T&, Object*) {
    return false;
}
inline bool bindField(WeakRef<Object>& field, Object* object) {
    field = object;
    return true;
}
template <class T>
bool bindField(WeakRef<T>& field, Object* object) {
    field = object->get<T>();
    return field;
}

template <class T>
bool bindField(Template<T>& field, Object* object) {
    field = Template<T>(object->get<T>());
    return !field.empty();
}

template <class T>
inline constexpr bool isReference = false;
template <class T>
inline constexpr bool isReference<Template<T>> = true;
template <class T>
inline constexpr bool isReference<WeakRef<T>> = true;

/// Whether a field is a reference that refers to nothing yet.
template <class T>
bool isUnbound(const T&) {
    return false;
}
template <class T>
bool isUnbound(const WeakRef<T>& field) {
    return !field;
}
template <class T>
bool isUnbound(const Template<T>& field) {
    return field.empty();
}

/// Whether a field names a template that doesn't exist or lacks the wanted component. Reads that template.
template <class T>
bool isMisled(const T&) {
    return false;
}
template <class T>
bool isMisled(const Template<T>& field) {
    return !field.empty() && !field.get();
}
template <class T>
bool isMisled(const std::vector<T>& list) {
    return std::any_of(list.begin(), list.end(), [](const T& item) { return isMisled(item); });
}

/// The class or interface that a field refers to; null if it takes any object, or if it is no reference.
inline const std::type_info* referredKind(const void*) {
    return nullptr;
}
inline const std::type_info* referredKind(const WeakRef<Object>*) {
    return nullptr;
}
template <class T>
const std::type_info* referredKind(const WeakRef<T>*) {
    return &typeid(T);
}
template <class T>
const std::type_info* referredKind(const Template<T>*) {
    return &typeid(T);
}
/// The type's name as C++ code writes it; empty for null.
std::string readableName(const std::type_info* type);

}  // namespace engine
