#pragma once
#include <map>
#include <vector>

#include "core/ZQCallback.h"

namespace ZQ::Common {

/// A state that is complete after a number of steps. Its action runs when the state is entered.
class ZQStableState : public ZQObject {
public:
    ZQStableState(std::string_view name, ZQCallbackPtr action, std::int32_t steps)
        : m_name(name), m_action(std::move(action)), m_desiredNumberOfSteps(steps) {}

    void clear() { m_step = 0; }
    bool isOver() const { return m_step >= m_desiredNumberOfSteps; }
    bool doStep();
    /// Runs the action, only on the first step. `p` replaces the action's own data.
    bool doAction(const engine::Value& p);

    std::string m_name;
    ZQCallbackPtr m_action;
    std::int32_t m_step = 0, m_desiredNumberOfSteps;
};
using ZQStableStatePtr = std::shared_ptr<ZQStableState>;

/// A group of states. Once exactly these are current and complete, they are replaced by the passing state.
class ZQUnstableState : public ZQObject {
public:
    ZQUnstableState(std::vector<ZQStableStatePtr> states, ZQStableStatePtr passing)
        : m_states(std::move(states)), m_passing(std::move(passing)) {}
    bool has(const ZQStableStatePtr& state) const;

    std::vector<ZQStableStatePtr> m_states;
    ZQStableStatePtr m_passing;
};

/// A state machine in which several states can be current at once. Commands from a server add, step and remove them in
/// any order. Once the current states are exactly those of a group, and complete, the group's passing state replaces
/// them. Actions may do anything to the machine.
class ZQStateMachine : public ZQObject {
public:
    explicit ZQStateMachine(std::string_view name) : m_name(name) {}

    void clear();
    /// Returns the existing state if the name is taken.
    ZQStableStatePtr addStableStateToLibrary(std::string_view name, std::int32_t steps = 1) {
        return addStableStateToLibrary(name, nullptr, steps);
    }
    ZQStableStatePtr addStableStateToLibrary(std::string_view name, ZQCallbackPtr action, std::int32_t steps = 1);
    std::shared_ptr<ZQUnstableState> addUnstableStateToLibrary(std::vector<ZQStableStatePtr> states,
                                                               ZQStableStatePtr passing);
    void restartMachine();

    // These return false if the state is unknown. All but startState() also do while no state is current. A state that
    // is complete can't be added or stepped. Only a state that is current and complete can be deleted. addState() also
    // returns false if no group fits all current states any more.
    bool startState(std::string_view name);
    bool goToState(std::string_view name, const engine::Value& p = {}) { return goTo(name, true, p); }
    bool goToStateWithoutAction(std::string_view name, const engine::Value& p = {}) { return goTo(name, false, p); }
    bool addState(std::string_view name, const engine::Value& p = {}) { return add(name, true, p); }
    bool addStateWithoutAction(std::string_view name, const engine::Value& p = {}) { return add(name, false, p); }
    /// The state need not be current.
    bool doStepForState(std::string_view name, const engine::Value& p = {});
    bool delState(std::string_view name, const engine::Value& p = {});
    bool checkState(std::string_view name) const;
    bool findState(std::string_view name) const;
    void print() const;

    std::string m_name;
    std::map<std::string, ZQStableStatePtr, std::less<>> m_stableStates;
    std::vector<std::shared_ptr<ZQUnstableState>> m_unstableStates, m_currentUnstableStates;
    std::vector<ZQStableStatePtr> m_currentStates;

private:
    ZQStableStatePtr state(std::string_view name) const;
    void enter(const ZQStableStatePtr& state);
    void findCandidates();
    ZQStableStatePtr pass(const ZQStableStatePtr& state);
    bool goTo(std::string_view name, bool act, const engine::Value& p);
    bool add(std::string_view name, bool act, const engine::Value& p);
};

}  // namespace ZQ::Common

using ZQ::Common::ZQStableState;
using ZQ::Common::ZQStableStatePtr;
using ZQ::Common::ZQStateMachine;
using ZQ::Common::ZQUnstableState;
