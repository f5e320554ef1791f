#pragma once
#include <algorithm>
#include <type_traits>
#include <vector>

#include "core/ZQObject.h"

namespace ZQ::Common {

/// Runs procedures of several steps. The machine has states, conditions (single jobs, done by the machine's owner) and
/// paths that lead from state to state. A path's steps are written as text: "a;b+3:5000.100*500,c" does a, then b and c
/// together. Here b gets 3 tries of up to 5000 ms each, the first after 100 ms, the later ones after 500 ms.
///
/// The machine announces a condition by its event. The owner takes it with conditionWork() and reports it done or
/// failed, in the event's handler or later. The path's end event then reports the result of the whole path. The events
/// of conditions and paths carry the run's context as data and the name of the condition or path as info, so one
/// handler can serve all:
///
///     for (const auto& step : steps) m_state->conditionNew(step.condition, this, &ZQSession::onStep);
///
/// Handlers may do anything to the machine, also end the run and begin another one. Times are milliseconds; a negative
/// time-out means none.
class ZQStateMachine2 : public ZQObject {
public:
    static constexpr std::int64_t errorTimeout = 30001;

    enum ZQConditionStatus {
        ZQConditionStatusTimeout = -2,
        ZQConditionStatusFail = -1,
        ZQConditionStatusNone = 0,
        ZQConditionStatusRun = 1,   // announced
        ZQConditionStatusWork = 2,  // taken by the owner
        ZQConditionStatusDone = 3
    };
    /// Where a time-out was set. defaultTimeout() changes those with the default source.
    enum ZQConditionTimeoutSource {
        ZQConditionTimeoutSourceDefault,
        ZQConditionTimeoutSourceConstructor,
        ZQConditionTimeoutSourcePathString
    };
    enum ZQPathTimeoutSource { ZQPathTimeoutSourceDefault, ZQPathTimeoutSourceConstructor };

    /// Counts requests while a path runs, and sends its event for those requests that its rule allows.
    class ZQAction : public ZQObject {
    public:
        ZQAction(std::string_view name, ZQName eventName);

        std::string m_name;
        std::optional<std::string> m_event;
        std::int32_t m_left = -1, m_right = -1, m_step = -1, m_count = 0;
        std::vector<double> m_values{0, 1}, m_probabilities{0, 1}, m_cdf;
        bool m_done = false;
    };
    using Actions = std::vector<std::shared_ptr<ZQAction>>;

    class ZQState : public ZQObject {
    public:
        explicit ZQState(std::string_view name) : m_name(name) {}
        bool actionAdd(const std::shared_ptr<ZQAction>& action);
        std::shared_ptr<ZQAction> action(std::string_view name) const;

        std::string m_name;
        Actions m_actions;
        engine::Value m_context;
    };

    class ZQCondition : public ZQObject {
    public:
        ZQCondition(std::string_view name, ZQName eventName, std::int64_t timeout);

        std::string m_name;
        std::optional<std::string> m_event;
        ZQConditionStatus m_status = ZQConditionStatusNone;
        std::int32_t m_attempts = 1, m_attemptsCurrent = 0;
        std::int64_t m_timeOut;
        ZQConditionTimeoutSource m_timeOutSource = ZQConditionTimeoutSourceDefault;
        std::int64_t m_delay1 = 0, m_delay2 = 0;
        engine::Value m_context;

        struct Timer {
            std::string name;
            void (ZQStateMachine2::*handler)(ZQEvent&);
        };
        std::vector<Timer> m_timers;
    };
    using ConditionPtr = std::shared_ptr<ZQCondition>;
    /// Conditions that run at the same time.
    using Step = std::vector<ConditionPtr>;

    class ZQPath : public ZQObject {
    public:
        ZQPath(std::string_view name, ZQName eventBegin, ZQName eventEnd, std::int64_t timeout);
        bool stateAdd(const std::shared_ptr<ZQState>& stateFrom, const std::shared_ptr<ZQState>& stateTo);
        std::shared_ptr<ZQState> stateTo(const std::shared_ptr<ZQState>& stateFrom) const;
        std::vector<std::shared_ptr<ZQState>> statesFrom(const std::shared_ptr<ZQState>& stateTo) const;
        bool stateExist(std::string_view state) const;
        /// Appends a step, unless an earlier one has a condition of the same name.
        bool conditionsAdd(Step conditions);
        bool conditionExist(std::string_view condition) const;
        std::vector<std::string> conditions() const;
        bool actionAdd(const std::shared_ptr<ZQAction>& action);
        std::shared_ptr<ZQAction> action(std::string_view name) const;

        std::string m_name;
        std::vector<std::pair<std::shared_ptr<ZQState>, std::shared_ptr<ZQState>>> m_statesLibrary;
        std::optional<std::string> m_eventBegin, m_eventEnd;
        std::vector<Step> m_conditionsLibrary;
        std::int64_t m_timeOut;
        ZQPathTimeoutSource m_timeOutSource = ZQPathTimeoutSourceDefault;
        Actions m_actions;
        engine::Value m_context;
    };

    explicit ZQStateMachine2(std::string_view name);
    ~ZQStateMachine2() override;
    void onDestroy() override;

    // Declarations. For an empty event name one is generated; without an event name no event is sent. Functions that
    // return false have changed nothing.
    void reset();
    bool defaultTimeout(std::int64_t timeout);
    void print() const;

    bool stateDefault(std::string_view defaultState);
    std::optional<std::string> stateDefault() const;
    bool stateNew(std::string_view state);
    bool stateExist(std::string_view state) const;
    bool stateContext(std::string_view state, engine::Value context);
    engine::Value stateContext(std::string_view state) const;
    std::vector<std::string> statePaths(std::string_view state) const;

    bool conditionNew(std::string_view condition, ZQName eventName, std::int64_t timeout) {
        return declare(condition, eventName, timeout, nullptr, nullptr);
    }
    bool conditionNew(std::string_view condition, ZQName eventName = "") {
        return declare(condition, eventName, {}, nullptr, nullptr);
    }
    bool conditionNew(std::string_view condition, std::int64_t timeout) { return conditionNew(condition, "", timeout); }
    template <class T>
    bool conditionNew(std::string_view condition, ZQName eventName, std::type_identity_t<T>* receiver,
                      void (T::*method)(ZQEvent&), std::optional<std::int64_t> timeout = {}) {
        return declare(condition, eventName, timeout, receiver, static_cast<::ZQAction>(method));
    }
    template <class T>
    bool conditionNew(std::string_view condition, std::type_identity_t<T>* receiver, void (T::*method)(ZQEvent&),
                      std::optional<std::int64_t> timeout = {}) {
        return declare(condition, "", timeout, receiver, static_cast<::ZQAction>(method));
    }
    bool conditionExist(std::string_view condition) const;
    std::optional<std::string> conditionEvent(std::string_view condition) const;
    bool conditionContext(std::string_view condition, engine::Value context);
    engine::Value conditionContext(std::string_view condition) const;

    /// A path without a time-out gets the sum of its steps' time-outs, or none if one of its conditions has none.
    bool pathNew(std::string_view path, ZQName conditions, std::optional<std::int64_t> timeout = {}) {
        return declare(path, conditions, "", "", timeout, {}, {});
    }
    bool pathNew(std::string_view path, ZQName conditions, ZQName eventBegin, ZQName eventEnd,
                 std::optional<std::int64_t> timeout = {}) {
        return declare(path, conditions, eventBegin, eventEnd, timeout, {}, {});
    }
    template <class B, class E>
    bool pathNew(std::string_view path, ZQName conditions, ZQName eventBegin, ZQName eventEnd,
                 std::type_identity_t<B>* receiverBegin, void (B::*methodBegin)(ZQEvent&),
                 std::type_identity_t<E>* receiverEnd, void (E::*methodEnd)(ZQEvent&),
                 std::optional<std::int64_t> timeout = {}) {
        return declare(path, conditions, eventBegin, eventEnd, timeout,
                       {receiverBegin, static_cast<::ZQAction>(methodBegin)},
                       {receiverEnd, static_cast<::ZQAction>(methodEnd)});
    }
    template <class B, class E>
    bool pathNew(std::string_view path, ZQName conditions, std::type_identity_t<B>* receiverBegin,
                 void (B::*methodBegin)(ZQEvent&), std::type_identity_t<E>* receiverEnd, void (E::*methodEnd)(ZQEvent&),
                 std::optional<std::int64_t> timeout = {}) {
        return pathNew(path, conditions, "", "", receiverBegin, methodBegin, receiverEnd, methodEnd, timeout);
    }
    /// Each source state has one target.
    bool pathAdd(std::string_view path, std::string_view state1, std::string_view state2);
    bool pathExist(std::string_view path) const;
    std::optional<std::string> pathEventBegin(std::string_view path) const;
    std::optional<std::string> pathEventEnd(std::string_view path) const;
    bool pathContext(std::string_view path, engine::Value context);
    engine::Value pathContext(std::string_view path) const;
    std::vector<std::string> pathConditions(std::string_view path) const;
    std::optional<std::string> pathStateTo(std::string_view path, std::string_view stateFrom) const;
    std::vector<std::string> pathStatesFrom(std::string_view path, std::string_view stateTo) const;
    std::optional<std::string> pathName(std::string_view stateFrom, std::string_view stateTo) const;

    // Running. Only one path runs at a time: pathBegin() and pathBeginToDefault() return false if another one runs.
    // pathBegin() also does if the path doesn't start from the current state.
    bool pathBegin(std::string_view path, engine::Value context = {});
    bool pathBeginToDefault();
    bool conditionWork(std::string_view condition);
    bool conditionDone(std::string_view condition);
    /// Starts the next try, if there is one and `end` is false. Otherwise the whole path fails with this error.
    bool conditionFail(std::string_view condition, std::int64_t error, bool end = false);
    /// Goes back to an earlier condition of the running path. It and all later ones are done again, with new tries.
    bool pathBack(std::string_view condition);
    bool pathFail(std::int64_t error);
    bool pathFail(std::string_view path, std::int64_t error);
    /// Drops the run, if any, without an event. The next two functions do so too.
    void clear();
    bool stateCurrent(std::string_view state);
    /// Puts the machine into the middle of a run, with the listed conditions ("a,b") at work.
    bool current(std::string_view state, std::string_view path, std::string_view conditions);

    std::optional<std::string> stateCurrent() const;
    std::optional<std::string> stateNext() const;
    bool stateIsCurrent(std::string_view state) const;
    bool stateIsNext(std::string_view state) const;
    bool stateIsDone(std::string_view state) const;
    std::optional<std::string> pathCurrent() const;
    bool pathIsRun() const { return m_run != nullptr; }
    bool pathIsRun(std::string_view path) const;
    bool conditionIsRun() const { return conditionCurrent().has_value(); }
    bool conditionIsRun(std::string_view condition) const { return conditionIs(condition, ZQConditionStatusRun); }
    bool conditionIsWork(std::string_view condition) const { return conditionIs(condition, ZQConditionStatusWork); }
    bool conditionIsDone(std::string_view condition) const { return conditionIs(condition, ZQConditionStatusDone); }
    bool conditionIsTimeout(std::string_view condition) const {
        return conditionIs(condition, ZQConditionStatusTimeout);
    }
    std::int32_t conditionAttemptsCurrent(std::string_view condition) const;
    std::int32_t conditionAttemptsLeft(std::string_view condition) const;
    std::optional<std::string> conditionCurrent() const;
    /// Returns the machine's position and one of its events, for the owner's log.
    std::string trace(const ZQEvent& e) const;

    // The result of the last transition.
    const std::optional<std::string>& historyStateFrom() const { return m_historyStateFrom; }
    const std::optional<std::string>& historyStateTo() const { return m_historyStateTo; }
    const std::optional<std::string>& historyStatePrev() const { return m_historyStatePrev; }
    const std::optional<std::string>& historyStateFailed() const { return m_historyStateFailed; }
    const std::optional<std::string>& historyConditionFailed() const { return m_historyConditionFailed; }
    const std::optional<std::string>& historyPathPrev() const { return m_historyPathPrev; }
    const std::optional<std::string>& historyPathFailed() const { return m_historyPathFailed; }
    std::int64_t historyConditionError() const { return m_historyConditionError; }
    std::int64_t historyPathError() const { return m_historyConditionError; }
    std::optional<std::string> historyConditionTimeout() const;
    bool historyPathIsDone() const { return m_stateDefault && !m_run && !m_historyPathFailed; }
    bool historyPathIsDone(std::string_view path) const;
    bool historyPathIsFailed() const { return m_historyPathFailed.has_value(); }
    bool historyPathIsTimeout() const { return m_historyPathFailed && m_historyConditionError == errorTimeout; }

    // Actions, attached to the machine, a state or a path with a rule: ">2" from the 2nd request, "<9" up to the 9th,
    // "+3" every 3rd, "*0.5" with this chance; "%0.1" behind one of them lets it vary by a tenth.
    bool actionNew(std::string_view action, ZQName eventName) { return declare(action, eventName, nullptr, nullptr); }
    template <class T>
    bool actionNew(std::string_view action, ZQName eventName, std::type_identity_t<T>* receiver,
                   void (T::*method)(ZQEvent&)) {
        return declare(action, eventName, receiver, static_cast<::ZQAction>(method));
    }
    bool actionAdd(std::string_view action, ZQName rules);
    bool actionAddState(std::string_view action, std::string_view state, ZQName rules);
    bool actionAddPath(std::string_view action, std::string_view path, ZQName rules);
    bool actionDel(std::string_view action);
    bool actionDelState(std::string_view action, std::string_view state);
    bool actionDelPath(std::string_view action, std::string_view path);
    // These return false while no path runs.
    bool actionRequest(std::string_view action) { return request(Place::Machine, action); }
    bool actionRequestState(std::string_view action) { return request(Place::State, action); }
    bool actionRequestPath(std::string_view action) { return request(Place::Path, action); }
    bool actionIsDone(std::string_view action) const { return isDone(Place::Machine, action); }
    bool actionIsDoneState(std::string_view action) const { return isDone(Place::State, action); }
    bool actionIsDonePath(std::string_view action) const { return isDone(Place::Path, action); }
    bool actionReset(std::string_view action) { return resetCount(Place::Machine, action); }
    bool actionResetState(std::string_view action) { return resetCount(Place::State, action); }
    bool actionResetPath(std::string_view action) { return resetCount(Place::Path, action); }

    static inline std::int32_t g_stateMachineId = 0;

    std::string m_name;
    std::int64_t m_timeOut = -1;
    std::shared_ptr<ZQState> m_stateDefault, m_stateCurrent;
    std::vector<std::shared_ptr<ZQState>> m_statesLibrary;
    std::vector<ConditionPtr> m_conditionsLibrary;
    std::vector<std::shared_ptr<ZQPath>> m_pathsLibrary;
    Actions m_actionsLibrary, m_actions;
    std::optional<std::string> m_historyStateFrom, m_historyStateTo, m_historyStatePrev, m_historyStateFailed;
    std::optional<std::string> m_historyConditionFailed, m_historyPathPrev, m_historyPathFailed;
    std::int64_t m_historyConditionError = 0;

private:
    template <class T>
    static std::shared_ptr<T> named(const std::vector<std::shared_ptr<T>>& library, std::string_view name) {
        const auto found =
            std::find_if(library.begin(), library.end(), [&](const auto& e) { return e->m_name == name; });
        return found == library.end() ? nullptr : *found;
    }

    /// Adds an entry. Returns false if there is one of that name.
    template <class T>
    static bool add(std::vector<std::shared_ptr<T>>& library, const std::shared_ptr<T>& entry) {
        if (!entry || named(library, entry->m_name)) return false;
        library.push_back(entry);
        return true;
    }

    /// One run of a path. Code that sends one of its events keeps a pointer to the run, and looks at `over` before it
    /// goes on: the handler may have ended the run, begun another one, or destroyed the machine.
    struct Run {
        std::shared_ptr<ZQPath> m_pathCurrent;
        std::vector<Step> m_conditionsPathCurrent;
        std::size_t m_conditionIndexCurrent = 0;
        bool over = false;
    };
    using RunPtr = std::shared_ptr<Run>;
    struct Subscriber {
        engine::Tracked* receiver = nullptr;
        ::ZQAction method = nullptr;
    };

    bool declare(std::string_view condition, ZQName eventName, std::optional<std::int64_t> timeout,
                 engine::Tracked* receiver, ::ZQAction method);
    bool declare(std::string_view path, ZQName conditions, ZQName eventBegin, ZQName eventEnd,
                 std::optional<std::int64_t> timeout, Subscriber begin, Subscriber end);
    bool declare(std::string_view action, ZQName eventName, engine::Tracked* receiver, ::ZQAction method);
    std::string generated(std::string_view name, std::string_view what = {}) const;
    bool readSteps(ZQPath& path, std::string_view conditions) const;
    ConditionPtr readCondition(const ZQPath& path, std::string_view text, std::string_view conditions) const;

    RunPtr newRun(const std::shared_ptr<ZQPath>& path);
    void begin(const std::shared_ptr<ZQPath>& path);
    void pathStepNext(const RunPtr& run);
    void conditionRun(const Run& run, const ConditionPtr& condition);
    void doConditionRun(const ConditionPtr& condition);
    void conditionUnsign(ZQCondition& condition);
    void pathStepBack(const ZQCondition* condition, std::int64_t error);
    void pathEnd();
    void drop(std::int64_t error);
    ConditionPtr conditionInPathCurrent(std::string_view condition) const;
    bool conditionIs(std::string_view condition, ZQConditionStatus status) const;
    void arm(const ConditionPtr& condition, std::string_view what, std::int64_t delay,
             void (ZQStateMachine2::*handler)(ZQEvent&));
    void armPath(const ZQPath& path);
    void conditionRun(ZQEvent& e);
    void conditionTimeout(ZQEvent& e);
    void pathTimeout(ZQEvent& e);
    void history(const ZQState& from, const ZQState& to);
    void send(const std::optional<std::string>& event, const engine::Value& context, const std::string& about,
              std::int64_t error = 0);

    enum class Place { Machine, State, Path };
    std::shared_ptr<ZQAction> ruled(std::string_view action, ZQName rules);
    std::shared_ptr<ZQAction> attached(Place place, std::string_view action) const;
    bool request(Place place, std::string_view name);
    bool isDone(Place place, std::string_view name) const;
    bool resetCount(Place place, std::string_view name);

    RunPtr m_run;
};

}  // namespace ZQ::Common

using ZQ::Common::ZQStateMachine2;
