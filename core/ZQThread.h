#pragma once
#include <atomic>
#include <functional>
#include <thread>

#include "core/ZQObjectUpdate.h"

namespace ZQ::Common::Threads {

/// Runs its handler, or onUpdate(), at its period on a thread of its own. A class that overrides onUpdate() must call
/// finish() in its own destructor, so that the thread ends before the class's members.
class ZQThread : public ZQObjectUpdate {
public:
    using Handler = std::function<void(ZQThread&)>;
    explicit ZQThread(std::string name, Handler cb = nullptr);
    ~ZQThread() override;

    bool isFinish() const { return m_finish; }
    /// Stops and waits for the thread's end.
    void finish();

    bool onStart() override;
    void onStop() override;
    void onPause() override { m_run = false; }
    void onResume() override { m_run = true; }
    void update() override;

    std::string m_name;
    std::atomic<bool> m_run = false, m_finish = false;
    Handler m_cb;

private:
    std::jthread m_thread;
};

}  // namespace ZQ::Common::Threads

using ZQ::Common::Threads::ZQThread;
