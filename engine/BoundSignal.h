#pragma once
#include "engine/Action.h"
#include "engine/Signal.h"

namespace engine {

/// What a control has to tell: first to the operation that a template names, then to those who connected in code.
template <class... Args>
class BoundSignal : public Action, public Signal<Args...> {
public:
    void notify(Object& from, Args... args) const {
        call(from, Value(args)...);
        (*this)(args...);
    }
};
/// Listeners stay with the source.
template <class... Args>
void copyField(const BoundSignal<Args...>& from, BoundSignal<Args...>& to) {
    static_cast<Action&>(to) = from;
}

}  // namespace engine
