#pragma once
#include "engine/Action.h"
#include "engine/Signal.h"

namespace engine {

/// A signal that a template can also bind to an operation. notify() calls that operation first, then the listeners
/// connected in code.
template <class... Args>
class BoundSignal : public Action, public Signal<Args...> {
public:
    void notify(Object& from, Args... args) const {
        call(from, Value(args)...);
        (*this)(args...);
    }
};
/// A clone takes over the operation, but not the listeners.
template <class... Args>
void copyField(const BoundSignal<Args...>& from, BoundSignal<Args...>& to) {
    static_cast<Action&>(to) = from;
}

}  // namespace engine
