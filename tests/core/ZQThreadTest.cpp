#include "core/ZQThread.h"

#include <semaphore>

namespace {

TEST(ZQThread, RunsItsHandlerUntilItIsStoppedAndCanBeStartedAgain) {
    std::binary_semaphore ran{0};
    ZQThread thread("worker", [&](ZQThread& self) {
        if (!self.isFinish()) ran.release();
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

}  // namespace
