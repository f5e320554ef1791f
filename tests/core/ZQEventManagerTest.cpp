/*
 * Exercises the event bus through objects that sign up handlers by event name and then send, queue
 * or schedule events. The fixture holds the clock and moves it by hand, so delivery times are
 * exact. A direct send runs the handlers before it returns, while queued and scheduled events wait
 * for a pass of the manager's update(). The last two tests turn to a timed object, updated without
 * the manager, and to an object's creation and end.
 */
#include "core/ZQEventManager.h"

#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Clock.h"

namespace {

struct Hearer : ZQObject {
    void on(ZQEvent& e) {
        heard += e.m_name + " ";
        if (then) then(e);
    }
    void other(ZQEvent&) { heard += "other "; }
    std::string heard;
    std::function<void(ZQEvent&)> then;
};

struct EventBus : testing::Test {
    EventBus() {
        engine::Clock::hold();
        manager.create();
        manager.start(15);
    }
    void run(int milliseconds) {
        // Steps of a third of the manager's 15 ms period keep its passes close to their due times.
        for (int i = 0; i < milliseconds; i += 5) {
            engine::Clock::advance(std::chrono::milliseconds(5));
            manager.update();
        }
    }
    ZQEventManager manager;
    Hearer a, b;
};

TEST_F(EventBus, DeliversInOrderAndOnceForEachReceiverAndHandler) {
    EXPECT_TRUE(a.eventSign("x", &Hearer::on));
    // Signing the same pair again succeeds but adds no second subscription: on() is heard once,
    // and the second eventUnsign() finds nothing to remove.
    EXPECT_TRUE(a.eventSign("x", &Hearer::on));
    a.eventSign("x", &Hearer::other);
    EXPECT_TRUE(a.eventSend("x"));
    EXPECT_EQ(a.heard, "x other ");
    EXPECT_TRUE(a.eventUnsign("x", &Hearer::on));
    EXPECT_FALSE(a.eventUnsign("x", &Hearer::on));
    EXPECT_TRUE(a.eventUnsignAll());
    EXPECT_FALSE(a.eventSend("x"));
    EXPECT_FALSE(a.eventSend(std::nullopt));
}

TEST_F(EventBus, ARunningEventSkipsOnlyDestroyedReceivers) {
    a.eventSign("x", &Hearer::on);
    b.create();
    b.eventSign("x", &Hearer::on);
    // a signed first, so its reaction runs before b's turn. Unsigning b is too late for the event
    // under way, which b still hears; destroying b, further down, does cut it off.
    a.then = [&](ZQEvent&) { b.eventUnsignAll(); };
    a.eventSend("x");
    EXPECT_EQ(b.heard, "x ");
    b.eventSign("x", &Hearer::on);
    a.then = [&](ZQEvent&) { b.destroy(); };
    a.eventSend("x");
    EXPECT_EQ(b.heard, "x ");
}

TEST_F(EventBus, QueuedEventsOutliveTheirReceiversAndOwnTheirData) {
    {
        Hearer gone;
        gone.callbackDelay(&Hearer::on);
        gone.eventSign("late", &Hearer::on);
    }
    a.eventSign("late", &Hearer::on);
    a.then = [&](ZQEvent& e) {
        EXPECT_EQ(*e.m_data.as<std::string>(), "text");
        EXPECT_FALSE(e.isDelay());
        // The repeat is queued from inside a delivery and has to wait for a later pass, so the
        // first run(15) hears one event. The condition keeps it from queueing itself for ever.
        if (a.heard == "late ") a.eventDelay("late", "text");
    };
    a.eventDelay("late", "text");
    EXPECT_EQ(a.heard, "");
    run(15);
    EXPECT_EQ(a.heard, "late ");
    run(15);
    EXPECT_EQ(a.heard, "late late ");
}

TEST_F(EventBus, SchedulesFireAfterADelayThenPeriodically) {
    a.eventSign("t", &Hearer::on);
    a.eventSchedule("t", 3, 50, 100);
    // The third argument is the period and the fourth the first delay: 95 ms stay short of 100,
    // the next 10 reach 105, and the two firings left follow at the 50 ms period.
    run(95);
    EXPECT_EQ(a.heard, "");
    run(10);
    EXPECT_EQ(a.heard, "t ");
    run(500);
    EXPECT_EQ(a.heard, "t t t ");
    EXPECT_FALSE(a.eventIsSchedule("t"));
    b.eventSchedule("t", 1, 0, 0);
    EXPECT_FALSE(a.eventSchedule("t", 1, 0, 0));
    EXPECT_FALSE(a.eventUnschedule("t"));
}

TEST_F(EventBus, AReplacedScheduleDoesNotFireInTheSamePass) {
    a.eventSign("first", &Hearer::on);
    a.eventSign("timeout", &Hearer::on);
    a.eventSchedule("first", 1, 0, 10);
    a.eventSchedule("timeout", 1, 0, 20);
    a.then = [&](ZQEvent& e) {
        if (e.m_name != "first") return;
        a.eventUnschedule("timeout");
        a.eventSchedule("timeout", 1, 0, 1000);
    };
    engine::Clock::advance(std::chrono::seconds(5));  // both are overdue when the clock is looked at again
    manager.update();
    EXPECT_EQ(a.heard, "first ");
    run(1020);
    EXPECT_EQ(a.heard, "first timeout ");
}

TEST_F(EventBus, DeliversNothingWithoutReceivers) {
    {
        Hearer gone;
        gone.eventSign("x", &Hearer::on);
        EXPECT_EQ(manager.eventSignCount("x"), 1);
    }
    EXPECT_EQ(manager.eventSignCount("x"), 0);
    EXPECT_FALSE(a.eventSend("x"));
}

TEST_F(EventBus, OnlyOneManagerCounts) {
    {
        ZQEventManager second;
        EXPECT_FALSE(second.create());
        EXPECT_EQ(ZQEventManager::manager(), &manager);
    }
    a.eventSign("x", &Hearer::on);
    manager.destroy();
    EXPECT_FALSE(a.eventSend("x"));
    EXPECT_FALSE(a.eventSign("x", &Hearer::on));
}

struct Timed : ZQObjectUpdate {
    void onUpdate(std::int64_t) override { ++runs; }
    int runs = 0;
};

TEST_F(EventBus, ATimedObjectKeepsDelayPeriodAndPauses) {
    Timed timed;
    timed.start(100, 300);
    const auto pass = [&](int milliseconds) {
        engine::Clock::advance(std::chrono::milliseconds(milliseconds));
        timed.update();
    };
    pass(299);
    EXPECT_EQ(timed.runs, 0);
    pass(1);
    EXPECT_EQ(timed.runs, 1);
    pass(99);
    timed.pause();
    pass(500);
    EXPECT_EQ(timed.runs, 1);
    timed.resume();
    // The 100 ms period ran out during the pause, so an update with no further time makes a run,
    // but just one for all the 599 ms passed.
    pass(0);
    EXPECT_EQ(timed.runs, 2);
    timed.stop();
    pass(500);
    EXPECT_EQ(timed.runs, 2);
}

struct Refusing : ZQObject {
    bool onCreate() override { return accept; }
    void onDestroy() override { ++destroyed; }
    bool accept = false;
    int destroyed = 0;
};

TEST(ZQObject, IsCreatedAndDestroyedOnce) {
    Refusing object;
    EXPECT_FALSE(object.create());
    object.destroy();
    EXPECT_EQ(object.destroyed, 0);
    object.accept = true;
    EXPECT_TRUE(object.create());
    EXPECT_FALSE(object.create());
    object.destroy();
    object.destroy();
    EXPECT_EQ(object.destroyed, 1);
    // A destroyed object refuses a plain create(); the call with both flags set brings it back.
    EXPECT_FALSE(object.create());
    EXPECT_TRUE(object.create(true, true));
    EXPECT_EQ(object.uniqueName(), fmt::format("Refusing({})", object.uniqueId()));
}

}  // namespace
