#pragma once
#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/WeakRef.h"

namespace engine {

/// A value that travels with events, contexts and callbacks. It holds nothing, a bool, a whole number, a number, a
/// text, a plain object that it keeps alive, or a weak reference to a plain object or a view. A bare pointer becomes a
/// weak reference.
class Value {
public:
    Value() noexcept {}
    Value(std::nullptr_t) noexcept {}
    template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T> Value(T value)
    noexcept {
        if constexpr (std::is_same_v<T, bool>) {
            kind_ = Kind::truth;
            truth_ = value;
        } else if constexpr (std::is_floating_point_v<T>) {
            kind_ = Kind::number;
            number_ = static_cast<double>(value);
        } else {
            kind_ = Kind::whole;
            whole_ = static_cast<std::int64_t>(value);
        }
    }
    Value(std::string value) noexcept;
    Value(std::string_view value);
    Value(const char* value);
    template <class T>
    requires std::derived_from<T, Tracked> Value(std::shared_ptr<T> object)
    noexcept {
        if (object) keep(std::const_pointer_cast<std::remove_const_t<T>>(std::move(object)));
    }
    template <class T>
    requires std::derived_from<T, Tracked> Value(T* object) {
        if (object) know(const_cast<std::remove_const_t<T>*>(object));
    }
    template <class T>
    requires std::derived_from<T, Tracked> Value(const WeakRef<T>& object) : Value(object.get()) {}

    Value(const Value& other) { copy(other); }
    Value(Value&& other) noexcept { take(other); }
    Value& operator=(const Value& other) {
        if (this != &other) *this = Value(other);
        return *this;
    }
    Value& operator=(Value&& other) noexcept {
        if (this == &other) return *this;
        if (holdsMore()) {
            Value last(std::move(*this));  // what is destroyed with `last` may use this value, or hold `other`
            take(other);
        } else {
            take(other);
        }
        return *this;
    }
    ~Value() {
        if (holdsMore()) clear();
    }

    /// Whether it holds nothing, or a reference whose object is gone.
    bool empty() const noexcept { return kind_ == Kind::nothing || (kind_ == Kind::known && !known_.get()); }

    /// Returns the content as bool, std::int64_t, double, std::string, or any class or interface of an object; null
    /// when it holds something else.
    template <class T>
    auto as() const {
        using Plain = std::remove_const_t<T>;
        if constexpr (std::is_same_v<Plain, bool>)
            return kind_ == Kind::truth ? &truth_ : nullptr;
        else if constexpr (std::is_same_v<Plain, std::int64_t>)
            return kind_ == Kind::whole ? &whole_ : nullptr;
        else if constexpr (std::is_same_v<Plain, double>)
            return kind_ == Kind::number ? &number_ : nullptr;
        else if constexpr (std::is_same_v<Plain, std::string>)
            return kind_ == Kind::text ? &text_ : nullptr;
        else
            return dynamic_cast<T*>(object());
    }
    /// The same for numbers, bools and texts, with a value to return if it holds something else:
    /// `value.as<std::int64_t>(0)`.
    template <class T>
    T as(T otherwise) const {
        auto* held = as<T>();
        return held ? *held : otherwise;
    }

    /// Shares the plain object that it keeps alive; null if it holds anything else.
    template <class T>
    std::shared_ptr<T> share() const {
        return kind_ == Kind::kept ? std::dynamic_pointer_cast<T>(kept_) : nullptr;
    }

    /// Whether both hold equal values; objects are equal if they are the same one.
    friend bool operator==(const Value& a, const Value& b) { return a.equals(b); }

private:
    enum class Kind : std::uint8_t { nothing, truth, whole, number, text, kept, known };

    bool holdsMore() const noexcept { return kind_ >= Kind::text; }
    void copy(const Value& other) {
        if (other.holdsMore()) return copyMore(other);
        kind_ = other.kind_;
        whole_ = other.whole_;
    }
    void take(Value& other) noexcept {
        if (other.holdsMore()) return takeMore(other);
        kind_ = other.kind_;
        whole_ = other.whole_;
    }
    void copyMore(const Value& other);
    void takeMore(Value& other) noexcept;
    void clear() noexcept;
    void keep(std::shared_ptr<Tracked> object) noexcept;
    void know(Tracked* object);
    bool equals(const Value& other) const;
    Tracked* object() const noexcept {
        return kind_ == Kind::kept ? kept_.get() : kind_ == Kind::known ? known_.get() : nullptr;
    }

    // A std::variant would be compiled again in every file that copies events. This takes half the time for that, and
    // less at run time.
    Kind kind_ = Kind::nothing;
    union {
        std::int64_t whole_ = 0;
        bool truth_;
        double number_;
        std::string text_;
        std::shared_ptr<Tracked> kept_;
        WeakRef<Tracked> known_;
    };
};

}  // namespace engine
