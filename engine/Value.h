#pragma once
#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

#include "engine/Ref.h"

namespace engine {

/// Whatever travels with events, contexts and callbacks: nothing, a truth value, a whole number, a number, a text, a
/// plain object it keeps alive, or a weak reference to a plain object or a view (a bare pointer becomes that).
class Value {
public:
    Value() = default;
    Value(std::nullptr_t) {}
    template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T> Value(T value) {
        if constexpr (std::is_same_v<T, bool>)
            value_ = value;
        else if constexpr (std::is_floating_point_v<T>)
            value_ = static_cast<double>(value);
        else
            value_ = static_cast<std::int64_t>(value);
    }
    Value(std::string value) : value_(std::move(value)) {}
    Value(std::string_view value) : value_(std::string(value)) {}
    Value(const char* value) : value_(std::string(value)) {}
    template <class T>
    requires std::derived_from<T, Tracked> Value(std::shared_ptr<T> object) {
        if (object)
            value_ = std::shared_ptr<Tracked>(std::const_pointer_cast<std::remove_const_t<T>>(std::move(object)));
    }
    template <class T>
    requires std::derived_from<T, Tracked> Value(T* object) {
        if (object) value_ = Ref<Tracked>(const_cast<std::remove_const_t<T>*>(object));
    }
    template <class T>
    requires std::derived_from<T, Tracked> Value(const Ref<T>& object) : Value(object.get()) {}

    /// Nothing at all, or a reference whose object is gone.
    bool empty() const {
        if (auto* ref = std::get_if<Ref<Tracked>>(&value_)) return !ref->get();
        return std::holds_alternative<std::monostate>(value_);
    }

    /// What it holds, as bool, std::int64_t, double, std::string, or any class or interface of an object; null when it
    /// holds something else.
    template <class T>
    auto as() const {
        using Plain = std::remove_const_t<T>;
        if constexpr (std::is_same_v<Plain, bool> || std::is_same_v<Plain, std::int64_t> ||
                      std::is_same_v<Plain, double> || std::is_same_v<Plain, std::string>)
            return std::get_if<Plain>(&value_);
        else
            return dynamic_cast<T*>(object());
    }
    /// The same with a number, truth value or text in hand: `value.as<std::int64_t>(0)`.
    template <class T>
    T as(T otherwise) const {
        auto* held = as<T>();
        return held ? *held : otherwise;
    }

    /// A plain object it keeps alive, to be kept on; null for everything else.
    template <class T>
    std::shared_ptr<T> share() const {
        auto* object = std::get_if<std::shared_ptr<Tracked>>(&value_);
        return object ? std::dynamic_pointer_cast<T>(*object) : nullptr;
    }

    /// Equal values; objects are equal when they are the same one.
    friend bool operator==(const Value& a, const Value& b) {
        if (a.object() || b.object()) return a.object() == b.object();
        if (a.value_.index() != b.value_.index()) return a.empty() && b.empty();
        return std::visit(
            [&](const auto& held) {
                using Held = std::decay_t<decltype(held)>;
                if constexpr (std::is_arithmetic_v<Held> || std::is_same_v<Held, std::string>)
                    return held == std::get<Held>(b.value_);
                else
                    return true;
            },
            a.value_);
    }

private:
    Tracked* object() const {
        if (auto* object = std::get_if<std::shared_ptr<Tracked>>(&value_)) return object->get();
        if (auto* ref = std::get_if<Ref<Tracked>>(&value_)) return ref->get();
        return nullptr;
    }

    std::variant<std::monostate, bool, std::int64_t, double, std::string, std::shared_ptr<Tracked>, Ref<Tracked>>
        value_;
};

}  // namespace engine
