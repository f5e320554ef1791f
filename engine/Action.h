#pragma once
#include <string>

#include "engine/Object.h"
#include "engine/Value.h"

namespace engine {

/// A call that a template binds to a control: the name of an operation, with one fixed argument if needed, as in
/// "onClose", "showTab(2)" or "choose(red)". The nearest component that lists the operation receives the call, from the
/// control's own object upwards.
struct Action {
    std::string operation;
    Value argument;

    bool empty() const { return operation.empty(); }
    /// Calls the operation with its `argument`, or with `value` if it has none. Does nothing if the action is empty.
    /// Logs an error if no component lists the operation, or if it takes another kind of argument.
    void call(Object& from, const Value& value = {}) const;
    /// Returns the component that call() would call; null if there is none.
    Component* receiver(const Object& from) const;
};

/// Returns false if the text is no action: it has an opening bracket, but doesn't end with a closing one.
bool readAction(Action& action, std::string_view text);
inline bool readField(Action& field, std::string_view text, Component&) {
    return readAction(field, text);
}

}  // namespace engine
