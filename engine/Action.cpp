/*
 * Turns the text of an action into an operation and its argument, and delivers the call by walking
 * from an object up through its parents. call() and receiver() share one search, so they agree on
 * who answers.
 */
#include "engine/Action.h"

#include <charconv>

#include "engine/Class.h"
#include "engine/Log.h"

namespace engine {
namespace {
// `operation` is set by each lookup, so it is valid only if a component is returned.
Component* findReceiver(const Object& from, const std::string& name, const OperationInfo*& operation) {
    for (const Object* object = &from; object; object = object->parent())
        for (Component* component : object->components())
            if ((operation = component->classInfo().operation(name))) return component;
    return nullptr;
}
}  // namespace

void Action::call(Object& from, const Value& value) const {
    if (empty()) return;
    const OperationInfo* found = nullptr;
    Component* component = findReceiver(from, operation, found);
    if (!component)
        logError("nothing above '{}' has the operation '{}'", from.name(), operation);
    else if (!found->call(*component, argument.empty() ? value : argument))
        logError("'{}' bound at '{}' takes another kind of argument", operation, from.name());
}

Component* Action::receiver(const Object& from) const {
    const OperationInfo* found = nullptr;
    return findReceiver(from, operation, found);
}

bool readAction(Action& action, std::string_view text) {
    const std::size_t open = text.find('(');
    // Set before the brackets are checked, so the old action is lost even if the text is refused.
    action = {std::string(text.substr(0, open)), {}};
    if (open == std::string_view::npos) return true;
    if (text.back() != ')') return false;
    // In "showTab(2)" the bracket is at 7 and the size is 10, which leaves one character from 8.
    const std::string_view argument = text.substr(open + 1, text.size() - open - 2);
    const char* const end = argument.data() + argument.size();
    std::int64_t whole = 0;
    double number = 0;
    // Whole numbers are tried before fractions, so "2" stays an integer, "2.5" becomes a double
    // and "red" remains text.
    if (argument == "true" || argument == "false")
        action.argument = argument == "true";
    else if (!argument.empty() && std::from_chars(argument.data(), end, whole).ptr == end)
        action.argument = whole;
    else if (!argument.empty() && std::from_chars(argument.data(), end, number).ptr == end)
        action.argument = number;
    else
        action.argument = argument;
    return true;
}

}  // namespace engine
