#include "core/ZQThread.h"

#include <condition_variable>
#include <mutex>

#include "core/ZQCommon.h"

namespace ZQ::Common::Threads {

ZQThread::ZQThread(std::string name, Handler cb) : m_name(std::move(name)), m_cb(std::move(cb)) {}

ZQThread::~ZQThread() {
    finish();
}

void ZQThread::finish() {
    if (m_run || isPause()) stop();
    if (m_thread.joinable()) m_thread.join();
}

bool ZQThread::onStart() {
    if (m_thread.joinable()) {
        if (!m_thread.get_stop_token().stop_requested()) return false;
        m_thread.join();
    }
    m_run = true;
    m_finish = false;
    lifeline();  // must exist before the thread starts, since the thread sends events in this object's name
    // The times are copied here, since start() may set the members while the thread runs.
    m_thread = std::jthread([this, delay = m_timeDelay, period = m_timePeriod](std::stop_token stopped) {
        std::mutex lock;
        std::condition_variable_any wake;
        const auto sleep = [&](std::int64_t milliseconds) {
            std::unique_lock held(lock);
            if (milliseconds > 0)
                wake.wait_for(held, stopped, std::chrono::milliseconds(milliseconds), [] { return false; });
        };
        for (sleep(delay); !stopped.stop_requested(); sleep(period))
            if (m_run) update();
        m_finish = true;
    });
    return true;
}

void ZQThread::onStop() {
    m_run = false;
    m_thread.request_stop();
}

void ZQThread::update() {
    const std::int64_t now = ZQCommon::now();
    if (m_cb)
        m_cb(*this);
    else
        onUpdate(now);
    m_timeLast = now;
}

}  // namespace ZQ::Common::Threads
