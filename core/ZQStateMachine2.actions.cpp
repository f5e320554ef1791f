#include <array>
#include <charconv>

#include "core/ZQCommon.h"
#include "core/ZQEventManager.h"
#include "core/ZQStateMachine2.h"

namespace ZQ::Common {

namespace {

constexpr std::string_view ruleMarkers = "><+*";

/// Reads the value behind each marker. Returns nothing if the text is malformed.
std::optional<std::array<std::optional<double>, ruleMarkers.size()>> readRules(std::string_view rules) {
    std::array<std::optional<double>, ruleMarkers.size()> values;
    std::optional<double>* last = nullptr;
    while (!rules.empty()) {
        const char marker = rules.front();
        rules.remove_prefix(1);
        const std::size_t kind = ruleMarkers.find(marker);
        if (marker != '%' && kind == ruleMarkers.npos) {
            last = nullptr;
            continue;
        }
        double number = 0;
        const auto digits = rules.substr(0, rules.find_first_not_of("0123456789."));
        const auto end =
            std::from_chars(digits.data(), digits.data() + digits.size(), number, std::chars_format::fixed);
        if (end.ec != std::errc()) return std::nullopt;
        rules.remove_prefix(digits.size());
        if (marker == '%') {
            if (!last || number > 1) return std::nullopt;
            **last *= 1 - number + 2 * number * ZQCommon::getRndFraction();
            last = nullptr;
            continue;
        }
        const bool misplaced = (marker == '+' && !values[0] && !values[1]) || (marker == '*' && number > 1);
        if (values[kind] || misplaced) return std::nullopt;
        last = &values[kind];
        *last = number;
    }
    return values;
}

}  // namespace

bool ZQStateMachine2::declare(std::string_view action, ZQName eventName, engine::Tracked* receiver, ::ZQAction method) {
    if (!add(m_actionsLibrary, std::make_shared<ZQAction>(action, eventName))) return false;
    if (method && eventName) ZQEventManager::manager()->eventSign(receiver, eventName, method);
    return true;
}

std::shared_ptr<ZQStateMachine2::ZQAction> ZQStateMachine2::ruled(std::string_view action, ZQName rules) {
    const auto found = named(m_actionsLibrary, action);
    const auto values = readRules(rules.value_or(""));
    if (!found || !values) return nullptr;
    const auto& [left, right, step, chance] = *values;
    const auto whole = [](std::optional<double> value, std::int32_t otherwise) {
        return value ? static_cast<std::int32_t>(std::min<double>(*value, INT32_MAX)) : otherwise;
    };
    found->m_left = whole(left, found->m_left);
    found->m_right = whole(right, found->m_right);
    found->m_step = whole(step, found->m_step);
    if (chance) found->m_probabilities = {1 - std::min(*chance, 1.0), std::min(*chance, 1.0)};
    return found;
}

bool ZQStateMachine2::actionAdd(std::string_view action, ZQName rules) {
    return add(m_actions, ruled(action, rules));
}

bool ZQStateMachine2::actionAddState(std::string_view action, std::string_view state, ZQName rules) {
    const auto found = named(m_statesLibrary, state);
    return found && found->actionAdd(ruled(action, rules));
}

bool ZQStateMachine2::actionAddPath(std::string_view action, std::string_view path, ZQName rules) {
    const auto found = named(m_pathsLibrary, path);
    return found && found->actionAdd(ruled(action, rules));
}

bool ZQStateMachine2::actionDel(std::string_view action) {
    return std::erase(m_actions, named(m_actionsLibrary, action)) > 0;
}

bool ZQStateMachine2::actionDelState(std::string_view action, std::string_view state) {
    const auto found = named(m_statesLibrary, state);
    return found && std::erase(found->m_actions, named(m_actionsLibrary, action)) > 0;
}

bool ZQStateMachine2::actionDelPath(std::string_view action, std::string_view path) {
    const auto found = named(m_pathsLibrary, path);
    return found && std::erase(found->m_actions, named(m_actionsLibrary, action)) > 0;
}

/// Returns the action that is attached at this place. Null while no path runs.
std::shared_ptr<ZQStateMachine2::ZQAction> ZQStateMachine2::attached(Place place, std::string_view action) const {
    if (!m_run) return nullptr;
    switch (place) {
        case Place::Machine: return named(m_actions, action);
        case Place::State: return m_stateCurrent->action(action);
        case Place::Path: return m_run->m_pathCurrent->action(action);
    }
    return nullptr;
}

bool ZQStateMachine2::request(Place place, std::string_view name) {
    const auto action = attached(place, name);
    if (!action) return false;
    action->m_done = false;
    const std::int32_t count = ++action->m_count;
    const double chance = action->m_probabilities.back();
    if ((action->m_right >= 1 && count > action->m_right) || count < action->m_left) return true;
    if (action->m_step > 0 && (count - action->m_left) % action->m_step != 0) return true;
    if (chance < 1 && ZQCommon::pmf(action->m_values, action->m_probabilities, action->m_cdf) <= 0) return true;
    action->m_done = true;
    action->logMsg(std::to_string(count));
    send(action->m_event, {}, action->m_name);
    return true;
}

bool ZQStateMachine2::isDone(Place place, std::string_view name) const {
    const auto action = attached(place, name);
    return action && action->m_done;
}

bool ZQStateMachine2::resetCount(Place place, std::string_view name) {
    const auto action = attached(place, name);
    if (action) action->m_count = 0;
    return action != nullptr;
}

}  // namespace ZQ::Common
