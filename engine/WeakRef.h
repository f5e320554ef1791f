#pragma once
#include <functional>
#include <memory>
#include <type_traits>

#include "engine/Tracked.h"

namespace engine {

/// A weak reference to a plain object, a scene object or a component, also through an interface that it has. It reads
/// as null once that object is destroyed, and never keeps it alive.
template <class T>
class WeakRef {
public:
    WeakRef() = default;
    WeakRef(std::nullptr_t) {}
    WeakRef(T* object) : object_(object) {
        if (object) life_ = tracked(object)->lifeline();
    }
    template <class U>
    requires std::is_convertible_v<U*, T*> WeakRef(const WeakRef<U>& other)
        : object_(other.get()), life_(object_ ? other.life_ : Lifeline()) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> WeakRef(const std::shared_ptr<U>& object)
        : WeakRef(static_cast<T*>(object.get())) {}

    T* get() const noexcept { return life_.alive() ? object_ : nullptr; }
    T* operator->() const noexcept { return get(); }
    T& operator*() const noexcept { return *get(); }
    operator T*() const noexcept { return get(); }

private:
    template <class U>
    friend class WeakRef;

    static const Tracked* tracked(T* object) {
        if constexpr (std::is_base_of_v<Tracked, T>)
            return object;
        else
            return dynamic_cast<const Tracked*>(object);
    }

    T* object_ = nullptr;
    Lifeline life_;
};

}  // namespace engine
