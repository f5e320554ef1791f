#include "core/ZQStateMachine.h"

#include <algorithm>

namespace ZQ::Common {

bool ZQStableState::doStep() {
    if (isOver()) return false;
    ++m_step;
    return true;
}

bool ZQStableState::doAction(const engine::Value& p) {
    if (m_step > 1) return false;
    if (!m_action) return true;
    const auto action = m_action;
    return p.empty() ? action->execute() : action->execute(p);
}

bool ZQUnstableState::has(const ZQStableStatePtr& state) const {
    return std::find(m_states.begin(), m_states.end(), state) != m_states.end();
}

void ZQStateMachine::clear() {
    m_stableStates.clear();
    m_unstableStates.clear();
    m_currentUnstableStates.clear();
    m_currentStates.clear();
}

ZQStableStatePtr ZQStateMachine::state(std::string_view name) const {
    const auto found = m_stableStates.find(name);
    return found == m_stableStates.end() ? nullptr : found->second;
}

ZQStableStatePtr ZQStateMachine::addStableStateToLibrary(std::string_view name, ZQCallbackPtr action,
                                                         std::int32_t steps) {
    auto& known = m_stableStates[std::string(name)];
    if (!known) known = std::make_shared<ZQStableState>(name, std::move(action), steps);
    return known;
}

std::shared_ptr<ZQUnstableState> ZQStateMachine::addUnstableStateToLibrary(std::vector<ZQStableStatePtr> states,
                                                                           ZQStableStatePtr passing) {
    return m_unstableStates.emplace_back(std::make_shared<ZQUnstableState>(std::move(states), std::move(passing)));
}

void ZQStateMachine::restartMachine() {
    for (const auto& [name, state] : m_stableStates) state->clear();
    m_currentUnstableStates.clear();
    m_currentStates.clear();
}

/// Collects the groups that contain all current states.
void ZQStateMachine::findCandidates() {
    m_currentUnstableStates.clear();
    for (const auto& group : m_unstableStates)
        if (std::all_of(m_currentStates.begin(), m_currentStates.end(), [&](const auto& s) { return group->has(s); }))
            m_currentUnstableStates.push_back(group);
}

void ZQStateMachine::enter(const ZQStableStatePtr& state) {
    m_currentStates = {state};
    findCandidates();
    state->doStep();
}

/// Returns the state to act on: the passing state if its group is current and complete, another state of the group that
/// isn't complete yet, or the given one.
ZQStableStatePtr ZQStateMachine::pass(const ZQStableStatePtr& state) {
    if (m_currentUnstableStates.size() != 1) return state;
    const auto group = m_currentUnstableStates.front();
    const auto isMember = [&](const auto& s) { return group->has(s); };
    if (m_currentStates.size() != group->m_states.size() ||
        !std::all_of(m_currentStates.begin(), m_currentStates.end(), isMember))
        return state;
    for (const auto& current : m_currentStates)
        if (!current->isOver()) return current;
    for (const auto& current : m_currentStates) current->clear();
    enter(group->m_passing);
    return group->m_passing;
}

bool ZQStateMachine::startState(std::string_view name) {
    const auto next = state(name);
    if (next) enter(next);
    return next != nullptr;
}

bool ZQStateMachine::goTo(std::string_view name, bool act, const engine::Value& p) {
    const auto next = state(name);
    if (m_currentStates.empty() || !next) return false;
    for (const auto& current : m_currentStates) current->clear();
    enter(next);
    if (act) next->doAction(p);
    return true;
}

bool ZQStateMachine::add(std::string_view name, bool act, const engine::Value& p) {
    auto added = state(name);
    if (m_currentStates.empty() || !added || added->isOver()) return false;
    const bool grouped = !m_currentUnstableStates.empty();
    m_currentStates.push_back(added);
    std::erase_if(m_currentUnstableStates, [&](const auto& group) { return !group->has(added); });
    if (grouped && m_currentUnstableStates.empty()) return false;
    added->doStep();
    if (grouped) added = pass(added);
    if (act) added->doAction(p);
    return true;
}

bool ZQStateMachine::doStepForState(std::string_view name, const engine::Value& p) {
    const auto stepped = state(name);
    if (m_currentStates.empty() || !stepped || !stepped->doStep()) return false;
    if (stepped->isOver() && !m_currentUnstableStates.empty()) pass(stepped)->doAction(p);
    return true;
}

bool ZQStateMachine::delState(std::string_view name, const engine::Value&) {
    const auto removed = state(name);
    const auto current = std::find(m_currentStates.begin(), m_currentStates.end(), removed);
    if (!removed || current == m_currentStates.end() || !removed->isOver()) return false;
    removed->clear();
    m_currentStates.erase(current);
    findCandidates();
    return true;
}

bool ZQStateMachine::checkState(std::string_view name) const {
    return !m_currentStates.empty() && m_currentStates.front()->m_name == name;
}

bool ZQStateMachine::findState(std::string_view name) const {
    return std::any_of(m_currentStates.begin(), m_currentStates.end(),
                       [&](const auto& s) { return s->m_name == name; });
}

void ZQStateMachine::print() const {
    std::string text;
    for (const auto& state : m_currentStates) {
        if (!text.empty()) text += ';';
        text += state->m_name;
        if (state->m_desiredNumberOfSteps > 1)
            text += fmt::format(":{}/{}", state->m_step, state->m_desiredNumberOfSteps);
    }
    logMsg(fmt::format("print {} = {}", m_name, text));
}

}  // namespace ZQ::Common
