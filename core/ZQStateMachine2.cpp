#include "core/ZQStateMachine2.h"

#include <array>
#include <charconv>

#include "core/ZQEventManager.h"

namespace ZQ::Common {

namespace {

template <class T>
std::optional<std::string> nameOf(const std::shared_ptr<T>& entry) {
    return entry ? std::optional(entry->m_name) : std::nullopt;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (std::size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

constexpr std::string_view markers = "+:.*";
/// The values behind these markers, in the same order: the number of tries, the time-out, the delay of the first try,
/// and that of later ones.
using Marked = std::array<std::optional<std::int32_t>, markers.size()>;

/// Reads the values behind a condition's name, each after its marker. Characters behind a value's digits are ignored.
std::optional<Marked> readMarked(std::string_view text) {
    Marked values;
    for (std::size_t at = text.find_first_of(markers); at != text.npos;) {
        auto& value = values[markers.find(text[at])];
        const std::size_t next = text.find_first_of(markers, at + 1);
        const auto digits = text.substr(at + 1, next == text.npos ? next : next - at - 1);
        std::int32_t number = 0;
        const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), number);
        if (value || end.ec != std::errc() || digits.front() == '-') return std::nullopt;
        value = number;
        at = next;
    }
    return values;
}

}  // namespace

ZQStateMachine2::ZQAction::ZQAction(std::string_view name, ZQName eventName) : m_name(name), m_event(eventName) {}

bool ZQStateMachine2::ZQState::actionAdd(const std::shared_ptr<ZQAction>& action) {
    return add(m_actions, action);
}

std::shared_ptr<ZQStateMachine2::ZQAction> ZQStateMachine2::ZQState::action(std::string_view name) const {
    return named(m_actions, name);
}

ZQStateMachine2::ZQCondition::ZQCondition(std::string_view name, ZQName eventName, std::int64_t timeout)
    : m_name(name), m_event(eventName), m_timeOut(timeout) {}

ZQStateMachine2::ZQPath::ZQPath(std::string_view name, ZQName eventBegin, ZQName eventEnd, std::int64_t timeout)
    : m_name(name), m_eventBegin(eventBegin), m_eventEnd(eventEnd), m_timeOut(timeout) {}

bool ZQStateMachine2::ZQPath::stateAdd(const std::shared_ptr<ZQState>& stateFrom,
                                       const std::shared_ptr<ZQState>& stateTo) {
    if (this->stateTo(stateFrom)) return false;
    m_statesLibrary.emplace_back(stateFrom, stateTo);
    return true;
}

std::shared_ptr<ZQStateMachine2::ZQState> ZQStateMachine2::ZQPath::stateTo(
    const std::shared_ptr<ZQState>& stateFrom) const {
    for (const auto& [from, to] : m_statesLibrary)
        if (from == stateFrom) return to;
    return nullptr;
}

std::vector<std::shared_ptr<ZQStateMachine2::ZQState>> ZQStateMachine2::ZQPath::statesFrom(
    const std::shared_ptr<ZQState>& stateTo) const {
    std::vector<std::shared_ptr<ZQState>> found;
    for (const auto& [from, to] : m_statesLibrary)
        if (to == stateTo) found.push_back(from);
    return found;
}

bool ZQStateMachine2::ZQPath::stateExist(std::string_view state) const {
    return std::any_of(m_statesLibrary.begin(), m_statesLibrary.end(),
                       [&](const auto& pair) { return pair.first->m_name == state; });
}

bool ZQStateMachine2::ZQPath::conditionsAdd(Step conditions) {
    for (const auto& condition : conditions)
        if (conditionExist(condition->m_name)) return false;
    m_conditionsLibrary.push_back(std::move(conditions));
    return true;
}

bool ZQStateMachine2::ZQPath::conditionExist(std::string_view condition) const {
    return std::any_of(m_conditionsLibrary.begin(), m_conditionsLibrary.end(),
                       [&](const auto& step) { return named(step, condition) != nullptr; });
}

std::vector<std::string> ZQStateMachine2::ZQPath::conditions() const {
    std::vector<std::string> names;
    for (const auto& step : m_conditionsLibrary)
        for (const auto& condition : step) names.push_back(condition->m_name);
    return names;
}

bool ZQStateMachine2::ZQPath::actionAdd(const std::shared_ptr<ZQAction>& action) {
    return add(m_actions, action);
}

std::shared_ptr<ZQStateMachine2::ZQAction> ZQStateMachine2::ZQPath::action(std::string_view name) const {
    return named(m_actions, name);
}

ZQStateMachine2::ZQStateMachine2(std::string_view name) : m_name(name) {
    ++g_stateMachineId;
}

ZQStateMachine2::~ZQStateMachine2() {
    if (m_run) m_run->over = true;
}

void ZQStateMachine2::onDestroy() {
    clear();
}

void ZQStateMachine2::reset() {
    clear();
    m_timeOut = -1;
    m_statesLibrary.clear();
    m_conditionsLibrary.clear();
    m_pathsLibrary.clear();
    m_actionsLibrary.clear();
    m_actions.clear();
    m_stateDefault = m_stateCurrent = nullptr;
    m_historyStateFrom = m_historyStateTo = m_historyStatePrev = m_historyStateFailed = m_historyConditionFailed =
        m_historyPathPrev = m_historyPathFailed = std::nullopt;
    m_historyConditionError = 0;
}

bool ZQStateMachine2::defaultTimeout(std::int64_t timeout) {
    const auto follow = [&](const Step& conditions) {
        for (const auto& condition : conditions)
            if (condition->m_timeOutSource == ZQConditionTimeoutSourceDefault) condition->m_timeOut = timeout;
    };
    follow(m_conditionsLibrary);
    for (const auto& path : m_pathsLibrary) {
        for (const auto& step : path->m_conditionsLibrary) follow(step);
        if (path->m_timeOutSource == ZQPathTimeoutSourceDefault) path->m_timeOut = timeout;
    }
    m_timeOut = timeout;
    return true;
}

void ZQStateMachine2::print() const {
    std::string text = fmt::format("machine {}: state {}, path {}, condition {}", m_name, stateCurrent().value_or("-"),
                                   pathCurrent().value_or("-"), conditionCurrent().value_or("-"));
    for (const auto& path : m_pathsLibrary) {
        text += fmt::format("\n{} ({} ms):", path->m_name, path->m_timeOut);
        for (const auto& [from, to] : path->m_statesLibrary) text += fmt::format(" {} -> {}", from->m_name, to->m_name);
        for (const auto& name : path->conditions()) text += " " + name;
    }
    logMsg(text);
}

std::string ZQStateMachine2::generated(std::string_view name, std::string_view what) const {
    return fmt::format("{}_{}_{}{}", m_name, g_stateMachineId, name, what);
}

bool ZQStateMachine2::stateDefault(std::string_view defaultState) {
    if (!add(m_statesLibrary, std::make_shared<ZQState>(defaultState))) return false;
    m_stateDefault = m_stateCurrent = m_statesLibrary.back();
    m_historyStatePrev = defaultState;
    return true;
}

std::optional<std::string> ZQStateMachine2::stateDefault() const {
    return nameOf(m_stateDefault);
}

bool ZQStateMachine2::stateNew(std::string_view state) {
    return m_stateDefault && add(m_statesLibrary, std::make_shared<ZQState>(state));
}

bool ZQStateMachine2::stateExist(std::string_view state) const {
    return named(m_statesLibrary, state) != nullptr;
}

bool ZQStateMachine2::stateContext(std::string_view state, engine::Value context) {
    const auto found = named(m_statesLibrary, state);
    if (found) found->m_context = std::move(context);
    return found != nullptr;
}

engine::Value ZQStateMachine2::stateContext(std::string_view state) const {
    const auto found = named(m_statesLibrary, state);
    return found ? found->m_context : engine::Value();
}

std::vector<std::string> ZQStateMachine2::statePaths(std::string_view state) const {
    std::vector<std::string> names;
    for (const auto& path : m_pathsLibrary)
        if (path->stateExist(state)) names.push_back(path->m_name);
    return names;
}

bool ZQStateMachine2::declare(std::string_view condition, ZQName eventName, std::optional<std::int64_t> timeout,
                              engine::Tracked* receiver, ::ZQAction method) {
    const auto made = std::make_shared<ZQCondition>(condition, eventName, timeout.value_or(m_timeOut));
    if (timeout) made->m_timeOutSource = ZQConditionTimeoutSourceConstructor;
    if (made->m_event == "") made->m_event = generated(condition);
    if (!add(m_conditionsLibrary, made)) return false;
    if (method && made->m_event) ZQEventManager::manager()->eventSign(receiver, made->m_event, method);
    return true;
}

bool ZQStateMachine2::conditionExist(std::string_view condition) const {
    return named(m_conditionsLibrary, condition) != nullptr;
}

std::optional<std::string> ZQStateMachine2::conditionEvent(std::string_view condition) const {
    const auto found = named(m_conditionsLibrary, condition);
    return found ? found->m_event : std::nullopt;
}

bool ZQStateMachine2::conditionContext(std::string_view condition, engine::Value context) {
    const auto found = named(m_conditionsLibrary, condition);
    if (found) found->m_context = std::move(context);
    return found != nullptr;
}

engine::Value ZQStateMachine2::conditionContext(std::string_view condition) const {
    const auto found = named(m_conditionsLibrary, condition);
    return found ? found->m_context : engine::Value();
}

bool ZQStateMachine2::declare(std::string_view path, ZQName conditions, ZQName eventBegin, ZQName eventEnd,
                              std::optional<std::int64_t> timeout, Subscriber begin, Subscriber end) {
    if (!m_stateDefault || pathExist(path)) return false;
    const auto made = std::make_shared<ZQPath>(path, eventBegin, eventEnd, timeout.value_or(m_timeOut));
    if (made->m_eventBegin == "") made->m_eventBegin = generated(path, "_begin");
    if (made->m_eventEnd == "") made->m_eventEnd = generated(path, "_end");
    if (conditions && !readSteps(*made, *conditions)) return false;
    if (timeout || conditions) made->m_timeOutSource = ZQPathTimeoutSourceConstructor;
    if (!timeout && conditions) {
        std::int64_t sum = 0;
        for (const auto& step : made->m_conditionsLibrary) {
            std::int64_t longest = 0;
            for (const auto& condition : step) {
                if (condition->m_timeOut < 0) sum = -1;
                longest = std::max(longest, condition->m_timeOut);
            }
            if (sum < 0) break;
            sum += longest;
        }
        made->m_timeOut = sum;
    }
    m_pathsLibrary.push_back(made);
    if (begin.method && made->m_eventBegin)
        ZQEventManager::manager()->eventSign(begin.receiver, made->m_eventBegin, begin.method);
    if (end.method && made->m_eventEnd)
        ZQEventManager::manager()->eventSign(end.receiver, made->m_eventEnd, end.method);
    return true;
}

bool ZQStateMachine2::readSteps(ZQPath& path, std::string_view conditions) const {
    for (const auto text : split(conditions, ';')) {
        if (text.empty()) {
            logErr(fmt::format("path '{}' has invalid (empty) conditions list '{}'", path.m_name, conditions));
            return false;
        }
        Step step;
        for (const auto condition : split(text, ',')) {
            step.push_back(readCondition(path, condition, conditions));
            if (!step.back()) return false;
        }
        if (!path.conditionsAdd(std::move(step))) {
            logErr(fmt::format("path '{}' can't add condition '{}'", path.m_name, text));
            return false;
        }
    }
    return true;
}

ZQStateMachine2::ConditionPtr ZQStateMachine2::readCondition(const ZQPath& path, std::string_view text,
                                                             std::string_view conditions) const {
    const auto marked = readMarked(text);
    if (!marked) {
        logErr(fmt::format("path '{}' has at least invalid (no name) condition '{}'", path.m_name, conditions));
        return nullptr;
    }
    const auto name = text.substr(0, text.find_first_of(markers));
    const auto known = named(m_conditionsLibrary, name);
    if (!known) {
        logErr(fmt::format("path '{}' has invalid (unknown) condition '{}'", path.m_name, name));
        return nullptr;
    }
    const auto& [attempts, timeout, delay1, delay2] = *marked;
    auto made = std::make_shared<ZQCondition>(name, known->m_event, timeout.value_or(known->m_timeOut));
    made->m_attempts = attempts.value_or(1);
    made->m_delay1 = delay1.value_or(0);
    if (made->m_attempts > 1) made->m_delay2 = delay2.value_or(0);
    if (made->m_attempts >= 1 && made->m_timeOut >= 0) {
        // From here on the time-out covers all tries together. Without one there is nothing to add up.
        made->m_timeOut += made->m_delay1 + (made->m_attempts - 1) * (made->m_timeOut + made->m_delay2);
        made->m_timeOutSource = ZQConditionTimeoutSourcePathString;
    } else {
        made->m_timeOutSource = timeout ? ZQConditionTimeoutSourcePathString : known->m_timeOutSource;
    }
    return made;
}

bool ZQStateMachine2::pathAdd(std::string_view path, std::string_view state1, std::string_view state2) {
    const auto found = named(m_pathsLibrary, path);
    const auto from = named(m_statesLibrary, state1), to = named(m_statesLibrary, state2);
    return found && from && to && found->stateAdd(from, to);
}

bool ZQStateMachine2::pathExist(std::string_view path) const {
    return named(m_pathsLibrary, path) != nullptr;
}

std::optional<std::string> ZQStateMachine2::pathEventBegin(std::string_view path) const {
    const auto found = named(m_pathsLibrary, path);
    return found ? found->m_eventBegin : std::nullopt;
}

std::optional<std::string> ZQStateMachine2::pathEventEnd(std::string_view path) const {
    const auto found = named(m_pathsLibrary, path);
    return found ? found->m_eventEnd : std::nullopt;
}

bool ZQStateMachine2::pathContext(std::string_view path, engine::Value context) {
    const auto found = named(m_pathsLibrary, path);
    if (found) found->m_context = std::move(context);
    return found != nullptr;
}

engine::Value ZQStateMachine2::pathContext(std::string_view path) const {
    const auto found = named(m_pathsLibrary, path);
    return found ? found->m_context : engine::Value();
}

std::vector<std::string> ZQStateMachine2::pathConditions(std::string_view path) const {
    const auto found = named(m_pathsLibrary, path);
    return found ? found->conditions() : std::vector<std::string>();
}

std::optional<std::string> ZQStateMachine2::pathStateTo(std::string_view path, std::string_view stateFrom) const {
    const auto found = named(m_pathsLibrary, path);
    return found ? nameOf(found->stateTo(named(m_statesLibrary, stateFrom))) : std::nullopt;
}

std::vector<std::string> ZQStateMachine2::pathStatesFrom(std::string_view path, std::string_view stateTo) const {
    std::vector<std::string> names;
    if (const auto found = named(m_pathsLibrary, path))
        for (const auto& state : found->statesFrom(named(m_statesLibrary, stateTo))) names.push_back(state->m_name);
    return names;
}

std::optional<std::string> ZQStateMachine2::pathName(std::string_view stateFrom, std::string_view stateTo) const {
    const auto from = named(m_statesLibrary, stateFrom), to = named(m_statesLibrary, stateTo);
    if (!from || !to) return std::nullopt;
    for (const auto& path : m_pathsLibrary)
        if (path->stateTo(from) == to) return path->m_name;
    return std::nullopt;
}

}  // namespace ZQ::Common
