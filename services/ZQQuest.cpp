/*
 * Runs a quest as a walk through a state machine: stages are its states, steps its conditions, and
 * moves tie paths to pairs of stages. onCreate() loads the quest, builds the machine, passes
 * through the first stage and begins the next one with its first step. From then on the order is
 * stepBegin() and stepEnd() for each step of the path, stageEnd() once the path is over, then
 * stageBegin() again, until end() passes through the last stage but one. The machine holds the
 * position, while the objects hold their begin and end times, which are what toData() saves.
 */
#include "services/ZQQuest.h"

#include "core/ZQCommon.h"
#include "core/ZQStateMachine2.h"

namespace ZQ::Common::Quest {
namespace {

// The machine's state before the first stage. tryBegin() and onBegin() refuse to start from
// anywhere else.
constexpr const char* nowhere = "none";

template <class T>
void write(const ZQQuestDatas<std::string, T>& objects, const ZQDataPtr& list) {
    // Written in m_order, since the first stage and the last but one are picked by position after
    // loading.
    for (const T& object : objects.m_order) list->nodeAdd(object->toData());
}

/// Returns false if a name occurs twice, or if there is no list.
template <class T, class Make>
bool read(ZQQuestDatas<std::string, T>& objects, const ZQDataPtr& list, Make make) {
    // Stops at the first failure; the objects added before it stay in `objects`.
    return list && std::all_of(list->m_nodes.begin(), list->m_nodes.end(), [&](const ZQDataPtr& node) {
               const T object = make(node);
               return objects.add(object->name(), object);
           });
}

}  // namespace

bool ZQQuestObject::begin(std::int64_t time) {
    // The time is written only after onBegin() succeeds, so a failed attempt leaves the object not
    // begun and it can be tried again. An object that has already begun gives false.
    if (isBegin() || !tryBegin() || !onBegin(time)) return false;
    m_timeBegin = time;
    return true;
}

bool ZQQuestObject::end(std::int64_t time) {
    if (isEnd() || !tryEnd() || !onEnd(time)) return false;
    m_timeEnd = time;
    return true;
}

bool ZQQuestObject::contextAdd(const std::string& name, std::shared_ptr<ZQQuestContext> context) {
    // A context that is already there under this name is kept, and the result is still true. Use
    // contextSave() to replace one.
    m_contexts.try_emplace(name, std::move(context));
    return true;
}

bool ZQQuestObject::contextSave(const std::string& name, std::shared_ptr<ZQQuestContext> context) {
    const auto found = m_contexts.find(name);
    // Replaces only what contextAdd() has put there before; an unknown name gives false and adds
    // nothing.
    if (found == m_contexts.end()) return false;
    found->second = std::move(context);
    return true;
}

std::shared_ptr<ZQQuestContext> ZQQuestObject::contextLoad(const std::string& name) const {
    const auto found = m_contexts.find(name);
    return found == m_contexts.end() ? nullptr : found->second;
}

void ZQQuestObject::onDestroy() {
    // Clears the times and the name, and drops events and schedules so that they don't call an
    // object that is done with.
    m_timeBegin = m_timeEnd = 0;
    m_name.clear();
    m_contexts.clear();
    eventUnsignAll();
    eventUnscheduleAll();
}

bool ZQQuestObject::fromData(const ZQDataPtr& data) {
    // Data of another element is refused before anything is changed. The attribute names below
    // must match those in toData().
    if (!data || !data->isName(element())) return false;
    m_name = data->attr("name").value_or("");
    m_timeBegin = data->attrLong("begin");
    m_timeEnd = data->attrLong("end");
    return true;
}

ZQDataPtr ZQQuestObject::toData() const {
    auto data = zqData(element());
    data->attrAdd("name", m_name);
    data->attrAdd("begin", m_timeBegin);
    data->attrAdd("end", m_timeEnd);
    return data;
}

bool ZQQuestPath::fromData(const ZQDataPtr& data) {
    if (!ZQQuestObject::fromData(data)) return false;
    m_steps = data->attr("steps");
    return true;
}

ZQDataPtr ZQQuestPath::toData() const {
    auto data = ZQQuestObject::toData();
    // Left out if the path has no steps attribute, so that fromData() finds it absent again rather
    // than empty.
    if (m_steps) data->attrAdd("steps", *m_steps);
    return data;
}

bool ZQQuestMove::fromData(const ZQDataPtr& data) {
    if (!ZQQuestObject::fromData(data)) return false;
    m_path = data->attr("path").value_or("");
    m_from = data->attr("from").value_or("");
    m_to = data->attr("to").value_or("");
    return true;
}

ZQDataPtr ZQQuestMove::toData() const {
    auto data = ZQQuestObject::toData();
    data->attrAdd("path", m_path);
    data->attrAdd("from", m_from);
    data->attrAdd("to", m_to);
    return data;
}

ZQQuest::ZQQuest(const std::string& name) : m_machine(std::make_shared<ZQStateMachine2>(name)) {
    m_name = name;
}

ZQQuest::~ZQQuest() = default;

bool ZQQuest::onCreate() {
    // The order matters: the machine is built from what onLoad() brought, begin() needs the
    // machine, and stageBegin() needs the first stage to have ended. The first failure skips the
    // rest and gives false.
    return onLoad() && machineCreate() && begin(ZQCommon::now()) && stageBegin() && stepBegin();
}

void ZQQuest::onDestroy() {
    m_steps.clear();
    m_stages.clear();
    m_pathes.clear();
    m_moves.clear();
    if (m_machine) m_machine->destroy();
    // Set to null because the other methods test for it; machineCreate() then makes a new machine.
    m_machine = nullptr;
    ZQQuestObject::onDestroy();
}

bool ZQQuest::machineCreate() {
    if (m_machine)
        m_machine->clear();
    else
        m_machine = std::make_shared<ZQStateMachine2>(m_name);
    ZQStateMachine2& machine = *m_machine;
    machine.stateDefault(nowhere);
    const auto each = [](const auto& objects, auto declare) {
        int running = 0;
        // Allows at most one running object in each list: the sum goes from 0 to 1 for the first,
        // and a second makes it 2, which fails the whole build.
        return std::all_of(objects.m_order.begin(), objects.m_order.end(),
                           [&](const auto& object) { return (running += object->isRun()) < 2 && declare(object); });
    };
    // Stages and steps are declared before the paths, which name steps, and the moves come last
    // because they name both a path and two stages.
    return each(m_stages,
                [&](const auto& stage) {
                    return machine.stateNew(stage->name()) && machine.stateContext(stage->name(), stage);
                }) &&
           each(m_steps,
                [&](const auto& step) {
                    return machine.conditionNew(step->name()) && machine.conditionContext(step->name(), step);
                }) &&
           each(m_pathes,
                [&](const auto& path) {
                    return machine.pathNew(path->name(), path->steps()) && machine.pathContext(path->name(), path);
                }) &&
           each(m_moves, [&](const auto& move) { return machine.pathAdd(move->path(), move->from(), move->to()); });
}

std::shared_ptr<ZQQuestStage> ZQQuest::stageHere() const {
    return m_machine ? stage(m_machine->stateCurrent().value_or("")) : nullptr;
}

std::shared_ptr<ZQQuestStage> ZQQuest::stageBefore() const {
    // The stage that the machine has just left. stageEnd() ends this one, and stageBegin()
    // requires that it has ended.
    return m_machine ? stage(m_machine->historyStatePrev().value_or("")) : nullptr;
}

std::shared_ptr<ZQQuestStep> ZQQuest::stepHere() const {
    return m_machine ? step(m_machine->conditionCurrent().value_or("")) : nullptr;
}

/// Begins the first path that leads away from the current stage.
bool ZQQuest::leave() {
    const auto paths = m_machine->statePaths(m_machine->stateCurrent().value_or(""));
    // Only the first path is taken, even if several lead away. A stage without one gives false.
    return !paths.empty() && m_machine->pathBegin(paths.front());
}

/// Leaves and ends `stage`, which is the first one or the last but one. The path from there has one step at most, which
/// is completed here.
bool ZQQuest::passThrough(ZQQuestStage& stage, std::int64_t time) {
    if (!leave()) return false;
    if (const auto condition = m_machine->conditionCurrent()) {
        const auto step = stepHere();
        // A step that already has a begin or end keeps it; only what is missing is done now.
        if (!step || (!step->isBegin() && !step->begin(time)) || (!step->isEnd() && !step->end(time))) return false;
        // The condition has to be set to work before it can be done, the same order as in
        // stepBegin() and stepEnd().
        if (!m_machine->conditionWork(*condition) || !m_machine->conditionDone(*condition)) return false;
    }
    // A path with two steps would still be running after the one completed above, and gives false
    // here.
    return (stage.isEnd() || stage.end(time)) && !m_machine->pathIsRun();
}

bool ZQQuest::tryBegin() {
    return !isBegin() && m_machine && m_machine->stateIsCurrent(nowhere) && stageCount() > 0;
}

bool ZQQuest::onBegin(std::int64_t time) {
    // begin() writes the quest's own m_timeBegin only after this returns true. The first stage is
    // begun, made the current state, and left at once, so the machine then stands at the second
    // stage.
    const auto first = stage(0);
    return first && m_machine->stateIsCurrent(nowhere) && (first->isBegin() || first->begin(time)) &&
           m_machine->stateCurrent(first->name()) && passThrough(*first, time);
}

bool ZQQuest::tryEnd() {
    const auto before = stageBefore();
    // With stages A, B, C and D this holds when the machine stands at C, which is stage(4 - 2),
    // and B has ended. stageHere() is tested for null first, so that it can't equal a missing
    // stage(), and onEnd() relies on that when it uses `exit`.
    return isWork() && before && before->isEnd() && stageHere() && stageHere() == stage(stageCount() - 2) &&
           !m_machine->pathIsRun();
}

bool ZQQuest::onEnd(std::int64_t time) {
    const auto exit = stage(stageCount() - 2);
    return tryEnd() && (exit->isBegin() || exit->begin(ZQCommon::now())) && passThrough(*exit, time);
}

void ZQQuest::notify(const char* event, const char* what, const std::shared_ptr<ZQQuestObject>& object) {
    // The callers come here last, after times and machine are up to date, so listeners see the
    // finished change.
    logMsg(fmt::format("QUEST: {} {} ok", what, object->name()), "blue");
    eventSend(event, object);
}

bool ZQQuest::stageBegin() {
    const auto before = stageBefore(), here = stageHere();
    if (!isWork() || m_machine->pathIsRun() || !before || !before->isEnd() || !here) return false;
    // Tested before the stage begins, so that a stage with no way out, such as the final one,
    // doesn't get a begin time.
    if (m_machine->statePaths(here->name()).empty()) return false;
    // leave() starts the path, and stepBegin() can work only while a path is running.
    if ((!here->isBegin() && !here->begin(ZQCommon::now())) || !leave()) return false;
    notify(eventStageBegin, "stage begin", here);
    return true;
}

bool ZQQuest::stepBegin() {
    const auto here = stageHere();
    const auto step = stepHere();
    if (!isWork() || !m_machine->pathIsRun() || !here || !here->isWork() || !step) return false;
    // Takes the condition from running to in work, which is the state that stepEnd() asks for.
    if (!m_machine->conditionIsRun(step->name()) || !m_machine->conditionWork(step->name())) return false;
    if (step->isEnd() || (!step->isBegin() && !step->begin(ZQCommon::now()))) return false;
    notify(eventStepBegin, "step begin", step);
    return true;
}

bool ZQQuest::stepEnd() {
    const auto here = stageHere();
    const auto step = stepHere();
    if (!isWork() || !m_machine->pathIsRun() || !here || !here->isWork() || !step) return false;
    if (!m_machine->conditionIsWork(step->name()) || !step->isBegin()) return false;
    // The step ends before conditionDone(), which moves the machine on. `step` was fetched
    // earlier, so the event still carries the step that ended.
    if ((!step->isEnd() && !step->end(ZQCommon::now())) || !m_machine->conditionDone(step->name())) return false;
    notify(eventStepEnd, "step end", step);
    return true;
}

bool ZQQuest::stageEnd() {
    const auto before = stageBefore();
    // The last step has already moved the machine to the next stage, so the one to end is the
    // stage before. It must still be in work, which makes a second call return false.
    if (!isWork() || m_machine->pathIsRun() || !before || !before->isWork()) return false;
    if (!before->end(ZQCommon::now())) return false;
    notify(eventStageEnd, "stage end", before);
    return true;
}

bool ZQQuest::progress(const std::string& stage, const std::string& path, const std::string& step) {
    // Only hands a position to the machine; no object is begun or ended here, and no event is sent
    // from here.
    return m_machine && m_machine->current(stage, path, step);
}

std::optional<std::string> ZQQuest::stageCurrent() const {
    const auto here = isWork() ? stageHere() : nullptr;
    // Empty between stageEnd() and stageBegin(), when the machine already stands at a stage that
    // hasn't begun.
    return here && here->isWork() ? std::optional(here->name()) : std::nullopt;
}

std::optional<std::string> ZQQuest::stepCurrent() const {
    const auto step = stageIsWork() ? stepHere() : nullptr;
    return step && step->isWork() ? std::optional(step->name()) : std::nullopt;
}

std::optional<std::string> ZQQuest::pathCurrent() const {
    // Needs a step in work, so a path that has started gives nothing until stepBegin().
    return stepIsWork() ? m_machine->pathCurrent() : std::nullopt;
}

void ZQQuest::onSleep(ZQEvent&) {
    logMsg("QUEST: sleep event receved");
    // The progress is saved when the app goes to sleep; onWake() loads nothing back.
    onSave();
}

void ZQQuest::onWake(ZQEvent&) {
    logMsg("QUEST: wake event receved");
}

ZQDataPtr ZQQuest::toData() const {
    auto data = ZQQuestObject::toData();
    // The names of these four nodes must match those in fromData(), which fails if one is missing.
    write(m_steps, data->nodeAdd("machine.steps"));
    write(m_stages, data->nodeAdd("machine.stages"));
    write(m_pathes, data->nodeAdd("machine.pathes"));
    write(m_moves, data->nodeAdd("machine.moves"));
    return data;
}

bool ZQQuest::fromData(const ZQDataPtr& data) {
    // Stops at the first part that fails and keeps what was read up to then. The lists aren't
    // emptied first, so reading into a quest that already holds objects fails on the first
    // repeated name.
    return ZQQuestObject::fromData(data) &&
           read(m_steps, data->node("machine.steps"), [this](const ZQDataPtr& node) { return stepNew(node); }) &&
           read(m_stages, data->node("machine.stages"), [this](const ZQDataPtr& node) { return stageNew(node); }) &&
           read(m_pathes, data->node("machine.pathes"), [this](const ZQDataPtr& node) { return pathNew(node); }) &&
           read(m_moves, data->node("machine.moves"), [this](const ZQDataPtr& node) { return moveNew(node); });
}

}  // namespace ZQ::Common::Quest
