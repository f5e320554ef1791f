/*
 * Drives the state machine along paths, each a series of steps made of conditions that its owner
 * has to report as done, failed or late. Beginning a path announces it and the conditions of its
 * first step through the owner's handler; when a step is complete the next one is announced, and
 * after the last the machine takes the path's target state. Failures and time-outs end the path
 * with an error code and leave the state alone. The owner writes down what it hears, so a test can
 * compare the whole order of events as one text.
 */
#include "core/ZQStateMachine2.h"

#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "engine/Clock.h"

namespace {

/// An owner that writes down the events it gets, and reacts to each as `answers` says.
struct Owner : ZQObject {
    void on(ZQEvent& e) {
        const std::string name = e.m_info.as<std::string>(std::string());
        heard += name + (e.isError() ? ":" + std::to_string(e.m_error) : "") + " ";
        if (const auto answer = answers.find(name); answer != answers.end()) answer->second(name);
    }
    void done(const std::string& name) {
        // A condition has to be at work before it can be done: conditionDone() alone is refused.
        machine->conditionWork(name);
        machine->conditionDone(name);
    }
    std::string take() { return std::exchange(heard, {}); }

    std::shared_ptr<ZQStateMachine2> machine;
    std::map<std::string, std::function<void(const std::string&)>> answers;
    std::string heard;
};

struct PathMachine : testing::Test {
    PathMachine() {
        engine::Clock::hold();
        manager.create();
        manager.start(1);
        machine = owner.machine = std::make_shared<ZQStateMachine2>("machine");
        machine->defaultTimeout(1000);
        machine->stateDefault("closed");
        machine->stateNew("open");
        for (const char* name : {"a", "b", "c"}) machine->conditionNew(name, &owner, &Owner::on);
        done = [this](const std::string& name) { owner.done(name); };
    }
    void path(const char* name, ZQName conditions, std::optional<std::int64_t> timeout = {}) {
        // The owner is given twice, for the path's begin and for its end, so a finished run of "p"
        // is heard as "p ... p " and a failed one as "p ... p:7 ".
        ASSERT_TRUE(machine->pathNew(name, conditions, &owner, &Owner::on, &owner, &Owner::on, timeout));
        ASSERT_TRUE(machine->pathAdd(name, "closed", "open"));
    }
    void run(int milliseconds) {
        for (int i = 0; i < milliseconds; i += 10) {
            engine::Clock::advance(std::chrono::milliseconds(10));
            manager.update();
        }
    }
    ZQEventManager manager;
    Owner owner;
    std::shared_ptr<ZQStateMachine2> machine;
    std::function<void(const std::string&)> done;
};

TEST_F(PathMachine, RunsStepAfterStepAndMovesToItsTarget) {
    // A semicolon parts steps that run one after another, a comma parts conditions of one step,
    // which may finish in any order: c is done before b here.
    path("p", "a;b,c");
    ASSERT_TRUE(machine->pathBegin("p"));
    EXPECT_FALSE(machine->pathBegin("p"));
    EXPECT_EQ(owner.take(), "p a ");
    EXPECT_FALSE(machine->conditionDone("a"));
    owner.done("a");
    EXPECT_EQ(owner.take(), "b c ");
    owner.done("c");
    EXPECT_EQ(machine->conditionCurrent(), "b");
    owner.done("b");
    EXPECT_EQ(owner.take(), "p ");
    EXPECT_EQ(machine->stateCurrent(), "open");
    EXPECT_TRUE(machine->historyPathIsDone("p"));
    // The path leads from "closed", and the machine is at "open" by now.
    EXPECT_FALSE(machine->pathBegin("p"));
    EXPECT_TRUE(machine->pathBeginToDefault());
    EXPECT_EQ(machine->stateCurrent(), "closed");
}

TEST_F(PathMachine, ReadsItsPathTexts) {
    struct Case {
        const char* conditions;
        std::int64_t timeout;  // of the path in ms; -2: the text is refused
    };
    // A condition reads name+attempts:limit.first delay*pause. "a+5:5000*500" makes 5 attempts of
    // 5000 ms with 4 pauses of 500 between them, 27000 in all; the first delay counts once, before
    // the first attempt. Steps add up, while within a step the longest condition counts:
    // "a;b+2:500,c:3000" is 1000 + max(1000, 3000) = 4000. Without a limit the default of 1000
    // applies, and +0 still means one attempt.
    for (const auto& [conditions, timeout] :
         std::initializer_list<Case>{{"a", 1000},
                                     {"a+5:5000*500", 27000},
                                     {"a*500+5:5000", 27000},
                                     {"a+6:17000.1000*2500", 17000 + 1000 + 5 * (17000 + 2500)},
                                     {"a*500", 1000},
                                     {"a+0:70", 70},
                                     {"a:50ms", 50},
                                     {"a;b+2:500,c:3000", 4000},
                                     {"a,a", 1000},
                                     {"", -2},
                                     {"a;", -2},
                                     {"a,", -2},
                                     {"x", -2},
                                     {"a;a", -2},
                                     {"a+", -2},
                                     {"a+:5", -2},
                                     {"a:5:5", -2},
                                     {"a:-5", -2},
                                     {"a:9999999999", -2}}) {
        ZQStateMachine2 fresh("fresh");
        fresh.defaultTimeout(1000);
        fresh.stateDefault("closed");
        for (const char* name : {"a", "b", "c"}) fresh.conditionNew(name);
        EXPECT_EQ(fresh.pathNew("p", conditions), timeout != -2) << conditions;
        // A refused text must leave no path behind, since one found here would be compared with -2
        // and fail.
        for (const auto& path : fresh.m_pathsLibrary) EXPECT_EQ(path->m_timeOut, timeout) << conditions;
    }
}

TEST_F(PathMachine, WithoutTimeOutsAPathWaitsForever) {
    ZQStateMachine2 patient("patient");
    patient.stateDefault("closed");
    patient.conditionNew("a");
    patient.conditionNew("b", 100);
    // b has a limit of 100 ms but a has none, so the path as a whole can't have one either. If b's
    // time alone were taken for the total, the run would end long before the 5 s.
    patient.pathNew("p", "b,a+3*500");
    patient.pathAdd("p", "closed", "closed");
    patient.pathBegin("p");
    patient.conditionWork("b");
    patient.conditionDone("b");
    run(5000);
    EXPECT_TRUE(patient.conditionIsRun("a"));
}

TEST_F(PathMachine, TriesAgainAfterItsDelaysUntilNoneIsLeft) {
    path("p", "a+3:1000.100*200");
    machine->pathBegin("p");
    EXPECT_EQ(owner.take(), "p ");
    run(100);
    // Three attempts in all: the first comes after 100 ms, and each failure is followed by 200 ms
    // of silence. Code 7 reaches the path's end event only when the last attempt has failed.
    for (int left = 2; left > 0; --left) {
        EXPECT_EQ(owner.take(), "a ");
        machine->conditionWork("a");
        EXPECT_EQ(machine->conditionAttemptsLeft("a"), left);
        machine->conditionFail("a", 7);
        EXPECT_EQ(owner.take(), "");
        run(200);
    }
    machine->conditionWork("a");
    machine->conditionFail("a", 7);
    EXPECT_EQ(owner.take(), "a p:7 ");
    EXPECT_EQ(machine->historyConditionFailed(), "a");
    EXPECT_EQ(machine->stateCurrent(), "closed");
}

TEST_F(PathMachine, ExpiresByItsConditionOrAsAWhole) {
    // The first run ends at 500 ms by a's own limit. In the second, a is done at 400, so b could
    // last until 900, but the path's 800 come first and no condition is named as late.
    path("slow", "a:500;b:500", 800);
    machine->pathBegin("slow");
    run(490);
    EXPECT_TRUE(machine->pathIsRun());
    run(10);
    EXPECT_EQ(machine->historyConditionTimeout(), "a");
    machine->pathBegin("slow");
    run(400);
    ZQStateMachine2 another("another");
    owner.done("a");
    run(390);
    EXPECT_TRUE(machine->pathIsRun());
    run(10);
    EXPECT_TRUE(machine->historyPathIsTimeout());
    EXPECT_FALSE(machine->historyConditionTimeout());
    EXPECT_EQ(owner.take(), "slow a slow:30001 slow a b slow:30001 ");
}

TEST_F(PathMachine, LeavesNoTimerOfADroppedRunBehind) {
    path("p", "a", 500);
    const std::function<void()> ways[] = {[&] { machine->clear(); }, [&] { machine->stateCurrent("closed"); },
                                          [&] { machine->current("closed", "p", "a"); }, [&] { machine->pathFail(1); }};
    for (const auto& drop : ways) {
        machine->pathBegin("p");
        run(400);
        drop();
        machine->clear();
        machine->pathBegin("p");
        // A timer left from the dropped run would fire 100 ms into this one, 500 ms after its own
        // begin.
        run(400);
        EXPECT_TRUE(machine->pathIsRun());
        machine->clear();
    }
}

TEST_F(PathMachine, HandlersReportFailAndBeginInsideItsEvents) {
    path("p", "a,b;c");
    // Each condition is done while it is being announced, so a is complete before b has been heard
    // of; c must still wait for both.
    owner.answers = {{"a", done}, {"b", done}, {"c", done}};
    machine->pathBegin("p");
    EXPECT_EQ(owner.take(), "p a b c p ");
    EXPECT_EQ(machine->stateCurrent(), "open");

    // If a path ends while its first condition is announced, the second one is never announced, even if another path
    // has begun.
    machine->stateCurrent("closed");
    path("q", "c");
    owner.answers = {{"a", [&](const std::string&) {
                          machine->pathFail(5);
                          machine->pathBegin("q");
                      }}};
    machine->pathBegin("p");
    EXPECT_EQ(owner.take(), "p a p:5 q c ");
    EXPECT_TRUE(machine->pathIsRun("q"));
}

TEST_F(PathMachine, MayBeDestroyedByItsOwnEvents) {
    path("p", "a,b");
    owner.answers = {{"a", [&](const std::string&) {
                          machine = nullptr;
                          owner.machine = nullptr;
                      }}};
    // Plain pointer on purpose: the handler drops both shared ones in the middle of pathBegin(),
    // which still has to return. Neither b nor the 1000 ms time-out may be heard afterwards.
    ZQStateMachine2* const last = machine.get();
    last->pathBegin("p");
    EXPECT_EQ(owner.take(), "p a ");
    run(2000);
    EXPECT_EQ(owner.take(), "");
}

TEST_F(PathMachine, GoesOnWithARestoredRun) {
    path("p", "a;b,c");
    // The conditions named must belong to one step, and the state must be one the path leads from.
    // Restoring at "c" counts the step before as done, and b too, which isn't named, so finishing
    // c ends the path.
    EXPECT_FALSE(machine->current("closed", "p", "a,b"));
    EXPECT_FALSE(machine->current("open", "p", "a"));
    EXPECT_TRUE(machine->current("closed", "p", "c"));
    EXPECT_TRUE(machine->conditionIsDone("a"));
    EXPECT_TRUE(machine->conditionIsWork("c"));
    machine->conditionDone("c");
    EXPECT_EQ(owner.take(), "p ");
    EXPECT_EQ(machine->stateCurrent(), "open");
}

TEST_F(PathMachine, CountsRequestsByTheActionsRule) {
    path("p", "a");
    machine->actionNew("knock", "knock", &owner, &Owner::on);
    for (const char* wrong : {">1>2", "+3", "*1.5", ">", "%0.5"})
        EXPECT_FALSE(machine->actionAdd("knock", wrong)) << wrong;
    // Requests are answered from the second (>2) up to the sixth (<6), every second one (+2):
    // numbers 2, 4 and 6 of the eight. Each answer calls the handler once.
    EXPECT_TRUE(machine->actionAddState("knock", "closed", ">2<6+2*1"));
    EXPECT_FALSE(machine->actionRequestState("knock"));
    machine->pathBegin("p");
    owner.take();
    std::string answers;
    for (int i = 0; i < 8; ++i) {
        EXPECT_TRUE(machine->actionRequestState("knock"));
        answers += machine->actionIsDoneState("knock") ? '!' : '.';
    }
    EXPECT_EQ(answers, ".!.!.!..");
    EXPECT_EQ(owner.take(), "knock knock knock ");
}

}  // namespace
