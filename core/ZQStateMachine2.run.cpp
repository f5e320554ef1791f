/*
 * Takes a state machine along a path. A run holds fresh copies of the path's conditions, grouped
 * in steps, and a path moves the current state only once its last step is done. Starting a
 * condition sends its event, and outside code reports through conditionWork(), then
 * conditionDone() or conditionFail(), which lead back to pathStepNext(). Success ends in
 * pathEnd(), and failure or timeout in pathStepBack(). Both drop the run before the end event goes
 * out. An event's handler may call the machine again during the send, so a run is held by its own
 * pointer and marked `over`.
 */
#include "core/ZQStateMachine2.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"

namespace ZQ::Common {

// Also wipes the record of the last failure, so pathStepBack() must call this before it fills in
// the failed state, condition and path.
void ZQStateMachine2::history(const ZQState& from, const ZQState& to) {
    m_historyStateFrom = from.m_name;
    m_historyStateTo = to.m_name;
    m_historyStateFailed = m_historyConditionFailed = m_historyPathFailed = std::nullopt;
    m_historyConditionError = 0;
}

void ZQStateMachine2::send(const std::optional<std::string>& event, const engine::Value& context,
                           const std::string& about, std::int64_t error) {
    auto* manager = ZQEventManager::manager();
    if (manager && event) manager->eventSend(zqEvent(*event, error, this, context, about));
}

// The conditions are copied, so statuses, attempts and timers of a run never reach the library.
// The path itself is shared, and so is its context.
ZQStateMachine2::RunPtr ZQStateMachine2::newRun(const std::shared_ptr<ZQPath>& path) {
    auto run = std::make_shared<Run>();
    run->m_pathCurrent = path;
    for (const auto& step : path->m_conditionsLibrary) {
        auto& copy = run->m_conditionsPathCurrent.emplace_back();
        for (const auto& condition : step) copy.push_back(std::make_shared<ZQCondition>(*condition));
    }
    return run;
}

bool ZQStateMachine2::pathBegin(std::string_view path, engine::Value context) {
    if (m_run || !m_stateCurrent) return false;
    const auto found = named(m_pathsLibrary, path);
    // The later calls use the result of stateTo() without a check, so a path that doesn't lead on
    // from the current state must be refused here.
    if (!found || !found->stateTo(m_stateCurrent)) return false;
    found->m_context = std::move(context);
    begin(found);
    return true;
}

bool ZQStateMachine2::pathBeginToDefault() {
    if (m_run || !m_stateCurrent) return false;
    const std::string name = "toDefault";
    // The path is made for this call alone. The run's shared pointer keeps it alive after the
    // function returns.
    const auto path = std::make_shared<ZQPath>(name, generated(name, "_begin"), generated(name, "_end"), -1);
    path->stateAdd(m_stateCurrent, m_stateDefault);
    begin(path);
    return true;
}

void ZQStateMachine2::begin(const std::shared_ptr<ZQPath>& path) {
    history(*m_stateCurrent, *path->stateTo(m_stateCurrent));
    // The local copy outlives m_run, which is null again if the handler of the begin event ends
    // the path. pathStepNext() then finds the run over and does nothing.
    const auto run = m_run = newRun(path);
    // The timeout is armed before the begin event. If a handler ended the run first, a timer armed
    // afterwards would outlive it and could strike the next run.
    armPath(*path);
    send(path->m_eventBegin, path->m_context, path->m_name);
    pathStepNext(run);
}

/// Starts the current step's conditions that haven't started yet, and goes on to the next step once all are done.
void ZQStateMachine2::pathStepNext(const RunPtr& run) {
    while (!run->over) {
        // A path without steps gets here at once and ends as done.
        if (run->m_conditionIndexCurrent >= run->m_conditionsPathCurrent.size()) {
            pathEnd();
            return;
        }
        bool done = true;
        for (const auto& condition : run->m_conditionsPathCurrent[run->m_conditionIndexCurrent]) {
            if (condition->m_status == ZQConditionStatusDone) continue;
            // The condition may be done when conditionRun() returns. Its report has then already called pathStepNext(),
            // so this call must not go on to the next step.
            done = false;
            if (condition->m_status == ZQConditionStatusNone) conditionRun(*run, condition);
            // The flag is read from this run, not from m_run, which may already be null or hold a
            // newer run that a handler began.
            if (run->over) return;
        }
        // Suppose a lone condition at index 0 is done within its own event. The nested call raises
        // the index to 1, and raising it here again would skip a step.
        if (!done) return;
        ++run->m_conditionIndexCurrent;
    }
}

void ZQStateMachine2::conditionRun(const Run& run, const ConditionPtr& condition) {
    condition->m_context = run.m_pathCurrent->m_context;
    // Set before the event goes out, since pathStepNext() starts whatever has no status yet and a
    // nested call would start this condition twice.
    condition->m_status = ZQConditionStatusRun;
    // Zero attempts means a fresh start. The timeout is armed only then, so it spans all the
    // retries together. A negative one means no limit.
    if (condition->m_attemptsCurrent == 0) {
        condition->m_attemptsCurrent = 1;
        if (condition->m_timeOut >= 0)
            arm(condition, "_condition_timeout", condition->m_timeOut, &ZQStateMachine2::conditionTimeout);
    }
    // Without an event the condition just waits for outside code to report on it.
    if (!condition->m_event) return;
    const bool first = condition->m_attemptsCurrent == 1;
    const std::int64_t delay = first ? condition->m_delay1 : condition->m_delay2;
    if (delay < 1)
        doConditionRun(condition);
    else
        arm(condition, first ? "_condition_delay1" : "_condition_delay2", delay, &ZQStateMachine2::conditionRun);
}

void ZQStateMachine2::doConditionRun(const ConditionPtr& condition) {
    send(condition->m_event, condition->m_context, condition->m_name);
}

void ZQStateMachine2::arm(const ConditionPtr& condition, std::string_view what, std::int64_t delay,
                          void (ZQStateMachine2::*handler)(ZQEvent&)) {
    const std::string name = generated(condition->m_name, what);
    // Noted so that conditionUnsign() can later undo both the handler and the schedule under the
    // same name.
    condition->m_timers.push_back({name, handler});
    eventSign(name, handler);
    eventSchedule(name, 1, 0, delay, condition);
}

// This timer belongs to no condition, so conditionUnsign() never touches it. It goes when clear()
// removes everything.
void ZQStateMachine2::armPath(const ZQPath& path) {
    if (path.m_timeOut < 0) return;
    const std::string name = generated(path.m_name, "_path_timeout");
    eventSign(name, &ZQStateMachine2::pathTimeout);
    eventSchedule(name, 1, 0, path.m_timeOut);
}

void ZQStateMachine2::conditionUnsign(ZQCondition& condition) {
    for (const auto& timer : condition.m_timers) {
        eventUnsign(timer.name, timer.handler);
        eventUnschedule(timer.name);
    }
    condition.m_timers.clear();
}

void ZQStateMachine2::conditionRun(ZQEvent& e) {
    if (const auto condition = e.m_data.share<ZQCondition>()) doConditionRun(condition);
}

// A timeout fails the whole path, even if the condition has attempts left.
void ZQStateMachine2::conditionTimeout(ZQEvent& e) {
    const auto condition = e.m_data.share<ZQCondition>();
    if (!condition) return;
    condition->m_status = ZQConditionStatusTimeout;
    pathStepBack(condition.get(), errorTimeout);
}

void ZQStateMachine2::pathTimeout(ZQEvent&) {
    pathStepBack(nullptr, errorTimeout);
}

// The new state is set before drop() sends the end event, so a handler of that event already sees
// the machine there.
void ZQStateMachine2::pathEnd() {
    const auto path = m_run->m_pathCurrent;
    const auto from = m_stateCurrent;
    m_stateCurrent = path->stateTo(from);
    history(*from, *m_stateCurrent);
    m_historyStatePrev = from->m_name;
    m_historyPathPrev = path->m_name;
    drop(0);
}

// The current state stays as it was, and only the run ends. `condition` is null if the path failed
// as a whole. The caller must keep the condition alive, since the run that holds it goes away
// here.
void ZQStateMachine2::pathStepBack(const ZQCondition* condition, std::int64_t error) {
    if (!m_run) return;
    const auto path = m_run->m_pathCurrent;
    history(*m_stateCurrent, *path->stateTo(m_stateCurrent));
    m_historyStateFailed = m_stateCurrent->m_name;
    if (condition) m_historyConditionFailed = condition->m_name;
    m_historyConditionError = error;
    m_historyPathPrev = m_historyPathFailed = path->m_name;
    drop(error);
}

/// The end event comes last, so its handler finds the machine idle.
void ZQStateMachine2::drop(std::int64_t error) {
    const auto path = m_run->m_pathCurrent;
    // Copied first, because clear() empties the context in the path and the end event still needs
    // it.
    const auto context = path->m_context;
    clear();
    send(path->m_eventEnd, context, path->m_name, error);
}

void ZQStateMachine2::clear() {
    if (!m_run) return;
    // Tells any pathStepNext() further up the call stack, which still holds this run, to stop.
    m_run->over = true;
    m_run->m_pathCurrent->m_context = {};
    m_run = nullptr;
    eventUnsignAll();
    eventUnscheduleAll();
}

// Looks through all the steps, not just the current one. If a name occurs twice, the earlier one
// is found.
ZQStateMachine2::ConditionPtr ZQStateMachine2::conditionInPathCurrent(std::string_view condition) const {
    if (m_run)
        for (const auto& step : m_run->m_conditionsPathCurrent)
            for (const auto& held : step)
                if (held->m_name == condition) return held;
    return nullptr;
}

bool ZQStateMachine2::conditionIs(std::string_view condition, ZQConditionStatus status) const {
    const auto held = conditionInPathCurrent(condition);
    return held && held->m_status == status;
}

bool ZQStateMachine2::conditionWork(std::string_view condition) {
    if (!conditionIsRun(condition)) return false;
    conditionInPathCurrent(condition)->m_status = ZQConditionStatusWork;
    return true;
}

bool ZQStateMachine2::conditionDone(std::string_view condition) {
    if (!conditionIsWork(condition)) return false;
    const auto held = conditionInPathCurrent(condition);
    // Without this, the timeout of a finished condition could still fail the path during a later
    // step.
    conditionUnsign(*held);
    held->m_status = ZQConditionStatusDone;
    // pathStepNext() takes a reference. It needs a copy here, because clear() sets m_run to null
    // while that function is still using its argument.
    pathStepNext(RunPtr(m_run));
    return true;
}

bool ZQStateMachine2::conditionFail(std::string_view condition, std::int64_t error, bool end) {
    if (!conditionIsWork(condition)) return false;
    const auto held = conditionInPathCurrent(condition);
    // With m_attempts at 3, failures raise the count from 1 to 2, 3 and 4. The first two lead to a
    // retry and the third ends the path. `end` goes straight to 4.
    held->m_attemptsCurrent = end ? held->m_attempts + 1 : held->m_attemptsCurrent + 1;
    if (held->m_attemptsCurrent <= held->m_attempts) {
        held->m_status = ZQConditionStatusNone;
        pathStepNext(RunPtr(m_run));
    } else {
        held->m_status = ZQConditionStatusFail;
        pathStepBack(held.get(), error);
    }
    return true;
}

// Goes back to the step that holds the condition and starts it afresh. With step 3 current and the
// condition in step 1, all conditions of steps 1 to 3 are reset, not just the named one. A step
// not yet reached is refused.
bool ZQStateMachine2::pathBack(std::string_view condition) {
    if (!conditionInPathCurrent(condition)) return false;
    const auto run = m_run;
    auto& steps = run->m_conditionsPathCurrent;
    std::size_t to = 0;
    while (!named(steps[to], condition)) ++to;
    if (to > run->m_conditionIndexCurrent) return false;
    for (std::size_t i = to; i <= run->m_conditionIndexCurrent; ++i) {
        for (const auto& held : steps[i]) {
            conditionUnsign(*held);
            held->m_status = ZQConditionStatusNone;
            // Zero makes conditionRun() arm the timeout again and use the first delay.
            held->m_attemptsCurrent = 0;
        }
    }
    run->m_conditionIndexCurrent = to;
    pathStepNext(run);
    return true;
}

bool ZQStateMachine2::pathFail(std::int64_t error) {
    if (!m_run) return false;
    pathStepBack(nullptr, error);
    return true;
}

bool ZQStateMachine2::pathFail(std::string_view path, std::int64_t error) {
    return pathIsRun(path) && pathFail(error);
}

// Jumps to a state without a path. A run in progress is dropped without its end event. An unknown
// state changes nothing.
bool ZQStateMachine2::stateCurrent(std::string_view state) {
    const auto to = named(m_statesLibrary, state);
    if (!to) return false;
    clear();
    history(*m_stateCurrent, *to);
    m_historyStatePrev = m_stateCurrent->m_name;
    m_historyPathPrev = std::nullopt;
    m_stateCurrent = to;
    return true;
}

// Restores a position inside a path without sending the path's begin event. The new run is built
// and checked first, so a false result leaves the machine untouched. With the steps {A} and {B, C,
// D}, the list "B,C" makes step 1 current, puts B and C at work, and marks A and D as done.
bool ZQStateMachine2::current(std::string_view state, std::string_view path, std::string_view conditions) {
    const auto restored = named(m_pathsLibrary, path);
    if (!restored || !restored->stateExist(state)) return false;
    const auto run = newRun(restored);
    if (!conditions.empty()) {
        // The listed conditions stand in one step and are at work. All earlier steps are done.
        Step* step = nullptr;
        for (std::size_t from = 0, to; from <= conditions.size(); from = to + 1) {
            to = std::min(conditions.find(',', from), conditions.size());
            const auto name = conditions.substr(from, to - from);
            // The first name picks the step. A later name that isn't in that step makes the call
            // fail.
            for (auto& candidate : run->m_conditionsPathCurrent)
                if (!step && named(candidate, name)) step = &candidate;
            const auto listed = step ? named(*step, name) : nullptr;
            if (!listed) return false;
            listed->m_status = ZQConditionStatusWork;
        }
        run->m_conditionIndexCurrent = static_cast<std::size_t>(step - run->m_conditionsPathCurrent.data());
        for (std::size_t i = 0; i <= run->m_conditionIndexCurrent; ++i)
            for (const auto& condition : run->m_conditionsPathCurrent[i])
                if (condition->m_status == ZQConditionStatusNone) condition->m_status = ZQConditionStatusDone;
    }
    // stateCurrent() clears any run in progress, and with it the context of its path, which may be
    // this same path.
    const auto context = restored->m_context;
    stateCurrent(state);
    restored->m_context = context;
    m_run = run;
    armPath(*restored);
    pathStepNext(run);
    return true;
}

std::optional<std::string> ZQStateMachine2::stateCurrent() const {
    return m_stateCurrent ? std::optional(m_stateCurrent->m_name) : std::nullopt;
}

std::optional<std::string> ZQStateMachine2::stateNext() const {
    return m_run ? std::optional(m_run->m_pathCurrent->stateTo(m_stateCurrent)->m_name) : std::nullopt;
}

bool ZQStateMachine2::stateIsCurrent(std::string_view state) const {
    return stateCurrent() == state;
}

bool ZQStateMachine2::stateIsNext(std::string_view state) const {
    return stateNext() == state;
}

// Without a run there is no next state, so this holds only while a path leads back to the state it
// started from.
bool ZQStateMachine2::stateIsDone(std::string_view state) const {
    return stateIsCurrent(state) && stateIsNext(state);
}

std::optional<std::string> ZQStateMachine2::pathCurrent() const {
    return m_run ? std::optional(m_run->m_pathCurrent->m_name) : std::nullopt;
}

bool ZQStateMachine2::pathIsRun(std::string_view path) const {
    return pathCurrent() == path;
}

std::int32_t ZQStateMachine2::conditionAttemptsCurrent(std::string_view condition) const {
    const auto held = conditionInPathCurrent(condition);
    return held ? held->m_attemptsCurrent : 0;
}

// The attempt under way counts as used: with 3 allowed, 2 are left during the first.
std::int32_t ZQStateMachine2::conditionAttemptsLeft(std::string_view condition) const {
    const auto held = conditionInPathCurrent(condition);
    return held ? held->m_attempts - held->m_attemptsCurrent : 0;
}

// Several conditions of a step may be active at once, and this names the first of them.
std::optional<std::string> ZQStateMachine2::conditionCurrent() const {
    if (m_run && m_run->m_conditionIndexCurrent < m_run->m_conditionsPathCurrent.size())
        for (const auto& condition : m_run->m_conditionsPathCurrent[m_run->m_conditionIndexCurrent])
            if (condition->m_status == ZQConditionStatusRun || condition->m_status == ZQConditionStatusWork)
                return condition->m_name;
    return std::nullopt;
}

std::string ZQStateMachine2::trace(const ZQEvent& e) const {
    return fmt::format("STATEMACHINE({})--({})--({})-> {}", stateCurrent().value_or(""), pathCurrent().value_or(""),
                       stateNext().value_or(""), e.m_name);
}

// A timeout of the whole path gives nullopt too, since no condition is recorded for it.
std::optional<std::string> ZQStateMachine2::historyConditionTimeout() const {
    return m_historyConditionError == errorTimeout ? m_historyConditionFailed : std::nullopt;
}

bool ZQStateMachine2::historyPathIsDone(std::string_view path) const {
    // pathStepBack() writes the name into both fields, so a path that has just failed doesn't
    // count as done.
    return m_historyPathPrev == path && m_historyPathFailed != path && pathExist(path);
}

}  // namespace ZQ::Common
