#pragma once
#include <atomic>

#include "core/ZQObject.h"

namespace ZQ::Common {

/// An object whose owner calls update() as often as it likes. That runs onUpdate() only while the object is started and
/// not paused, and only after its delay and period. All times are milliseconds of ZQCommon::now().
class ZQObjectUpdate : public ZQObject {
public:
    using ZQObject::create;
    bool create() override;
    void destroy() override;

    /// The first run comes at start + delay or start + period, whichever is later.
    bool start(std::int64_t period, std::int64_t delay = 0);
    void stop();
    void pause();
    virtual void resume();
    bool isRun() const;
    bool isPause() const;

    virtual void update();

    virtual bool onStart() { return true; }
    virtual void onStop() {}
    virtual void onPause() {}
    virtual void onResume() {}
    virtual void onUpdate(std::int64_t now) {}

    std::int64_t m_timeCreate = 0, m_timeDestroy = 0, m_timeDelay = 0, m_timePeriod = 0;
    std::int64_t m_timeStart = 0, m_timeStop = 0, m_timePause = 0;
    /// The time of the latest run. Atomic, since a ZQThread sets it on its own thread.
    std::atomic<std::int64_t> m_timeLast = 0;
    /// The time between the latest run and the one before.
    std::int64_t m_timeLastPeriod = 0;
};

/// An object that only keeps time.
class ZQTimer : public ZQObjectUpdate {};

}  // namespace ZQ::Common

using ZQ::Common::ZQObjectUpdate;
using ZQ::Common::ZQTimer;
