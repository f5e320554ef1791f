#pragma once
#include <string>

#include "engine/Object.h"
#include "engine/Value.h"

namespace engine {

/// What a template binds to a control: the name of an operation of the nearest component above that lists it, with one
/// fixed argument if needed: "onClose", "showTab(2)", "choose(red)".
struct Action {
    std::string operation;
    Value argument;

    bool empty() const { return operation.empty(); }
    /// Calls it, with `value` unless it has an argument of its own; logs an error when nobody lists the operation.
    void call(Object& from, const Value& value = {}) const;
    /// The component that would be called, and null when there is none.
    Component* receiver(const Object& from) const;
};

/// False when the text is none.
bool readAction(Action& action, std::string_view text);
inline bool readField(Action& field, std::string_view text, Component&) {
    return readAction(field, text);
}

}  // namespace engine
