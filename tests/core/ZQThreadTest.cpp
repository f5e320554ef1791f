/*
 * Checks the worker thread alone and together with the event bus, which other threads may use
 * while the main loop runs its passes. The tests look for deadlocks at two points: a handler that
 * waits for the thread that sent its event, and an object whose destruction waits for a thread
 * that needs the bus.
 */
#include "core/ZQThread.h"

#include <future>
#include <semaphore>

#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"

namespace {

TEST(ZQThread, RunsItsHandlerUntilItIsStoppedAndCanBeStartedAgain) {
    std::binary_semaphore ran{0};
    ZQThread thread("worker", [&](ZQThread& self) {
        if (!self.isFinish()) ran.release();
        // One run for each start: a second release() before acquire() would exceed the semaphore's
        // maximum of one.
        self.m_run = false;
    });
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(thread.start(1));
        ran.acquire();
        thread.stop();
        thread.finish();
        EXPECT_TRUE(thread.isFinish());
    }
}

// Other threads may use the bus at the same time as the main loop, and a handler may wait for their end.
TEST(ZQThread, SendsEventsAndIsEndedByTheirHandler) {
    ZQEventManager bus;
    ASSERT_TRUE(bus.create());
    ASSERT_TRUE(bus.start(0));
    struct Receiver : ZQObject {
        void count(ZQEvent&) { ++m_count; }
        void end(ZQEvent&) {
            m_thread->stop();
            m_thread->finish();
        }
        int m_count = 0;
        ZQThread* m_thread = nullptr;
    } receiver;
    constexpr int all = 2000;
    int sent = 0;
    ZQThread thread("worker", [&](ZQThread& self) {
        for (; sent < all; ++sent) {
            // Forty characters don't fit the short string buffer of the common libraries, so heap
            // memory passes between the threads.
            self.eventDelay("/event/worked", std::string(40, 'x'));
            receiver.eventSign("/event/busy", &Receiver::count);
            receiver.eventUnsign("/event/busy", &Receiver::count);
        }
        self.eventSchedule("/event/over", 1, 0, 0);
    });
    receiver.m_thread = &thread;
    receiver.eventSign("/event/worked", &Receiver::count);
    receiver.eventSign("/event/over", &Receiver::end);
    ASSERT_TRUE(thread.start(1));
    while (!thread.isFinish()) bus.update();
    // The thread may end with events still queued, so one more pass delivers them before the count
    // is compared.
    bus.onUpdate(ZQCommon::now());
    EXPECT_EQ(receiver.m_count, all);
}

// An object that is destroyed with a subscription may wait for a thread that uses the bus.
TEST(ZQThread, UsesTheBusWhileASubscriptionEnds) {
    struct Waiter : ZQObject {
        ~Waiter() override {
            *m_thread = std::async(std::launch::async, [] { ZQEventManager::manager()->eventSignCount("x"); });
            *m_free = m_thread->wait_for(std::chrono::seconds(5)) == std::future_status::ready;
        }
        // Both results live outside the object. A future from std::async waits in its destructor,
        // so a local one would block for good if the bus were locked.
        std::future<void>* m_thread;
        bool* m_free;
    };
    struct Receiver : ZQObject {
        void on(ZQEvent&) {}
    } receiver;
    ZQEventManager bus;
    ASSERT_TRUE(bus.create());
    std::future<void> thread;
    bool free = false;
    auto waiter = std::make_shared<Waiter>();
    waiter->m_thread = &thread;
    waiter->m_free = &free;
    // The callback takes over the only share of the waiter, so removing the subscription destroys
    // it inside the bus's own call.
    bus.eventSign("x", true, zqCallback(&receiver, &Receiver::on, std::move(waiter)));
    EXPECT_TRUE(bus.eventSign("x", false, zqCallback(&receiver, &Receiver::on)));
    EXPECT_TRUE(free);
}

}  // namespace
