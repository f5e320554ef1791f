/*
 * Checks a machine that can hold several states at once and passes on to another when a group of
 * them is whole and each has made its steps. Here a and b lead to c, and b needs two steps.
 * Actions are callbacks that may change the machine while it runs them.
 */
#include "core/ZQStateMachine.h"

#include "core/ZQEvent.h"

namespace {

struct StepMachine : testing::Test {
    struct Actor : ZQObject {
        void act(const engine::Value& p) {
            acted += p.as<std::string>(std::string("-")) + " ";
            // Taken out before the call, so a move made by the reaction doesn't set it off again.
            if (then) std::exchange(then, nullptr)();
        }
        std::string acted;
        std::function<void()> then;
    };
    StepMachine() {
        const auto a = machine.addStableStateToLibrary("a", action("a"));
        const auto b = machine.addStableStateToLibrary("b", action("b"), 2);
        const auto c = machine.addStableStateToLibrary("c", action("c"));
        machine.addStableStateToLibrary("d", action("d"));
        machine.addUnstableStateToLibrary({a, b}, c);
    }
    ZQCallbackPtr action(const char* name) { return zqCallback(&actor, &Actor::act, name); }
    Actor actor;
    ZQStateMachine machine{"machine"};
};

TEST_F(StepMachine, PassesOnOnceTheGroupIsWholeAndComplete) {
    EXPECT_FALSE(machine.goToState("a"));
    EXPECT_TRUE(machine.startState("a"));
    EXPECT_FALSE(machine.addState("a"));
    EXPECT_TRUE(machine.addState("b"));
    EXPECT_EQ(actor.acted, "b ");
    EXPECT_FALSE(machine.delState("b"));
    // b's second step completes the group. Passing on to c this way doesn't run c's action, so
    // nothing follows "late".
    EXPECT_TRUE(machine.doStepForState("b", "late"));
    EXPECT_EQ(actor.acted, "b late ");
    EXPECT_TRUE(machine.checkState("c"));
    EXPECT_FALSE(machine.findState("a"));
}

TEST_F(StepMachine, AStateOutsideEveryGroupStaysButDoesNothing) {
    machine.startState("a");
    EXPECT_FALSE(machine.addState("d"));
    EXPECT_TRUE(machine.findState("d"));
    EXPECT_EQ(actor.acted, "");
    EXPECT_TRUE(machine.delState("a"));
    EXPECT_TRUE(machine.checkState("d"));
}

TEST_F(StepMachine, AnActionMayMoveOrEmptyTheMachine) {
    machine.startState("a");
    // The nested move wins: c's action runs, then d's, and the outer goToState() must not put c
    // back.
    actor.then = [&] { machine.goToState("d"); };
    EXPECT_TRUE(machine.goToState("c"));
    EXPECT_TRUE(machine.checkState("d"));
    actor.then = [&] { machine.clear(); };
    EXPECT_TRUE(machine.goToState("a"));
    EXPECT_FALSE(machine.goToState("a"));
    EXPECT_EQ(actor.acted, "c d a ");
}

}  // namespace
