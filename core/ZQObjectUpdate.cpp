#include "core/ZQObjectUpdate.h"

#include "core/ZQCommon.h"

namespace ZQ::Common {

bool ZQObjectUpdate::create() {
    if (!create(true, false)) return false;
    m_timeCreate = ZQCommon::now();
    m_timeDestroy = 0;
    return true;
}

void ZQObjectUpdate::destroy() {
    ZQObject::destroy();
    m_timeDestroy = ZQCommon::now();
}

bool ZQObjectUpdate::start(std::int64_t period, std::int64_t delay) {
    m_timeStart = m_timeLast = ZQCommon::now();
    m_timeStop = m_timePause = 0;
    m_timeDelay = delay;
    m_timePeriod = period;
    return onStart();
}

void ZQObjectUpdate::stop() {
    m_timePause = 0;
    m_timeStop = ZQCommon::now();
    onStop();
}

void ZQObjectUpdate::pause() {
    if (!isRun()) return;
    m_timePause = ZQCommon::now();
    onPause();
}

void ZQObjectUpdate::resume() {
    if (!isPause()) return;
    onResume();
    m_timePause = 0;
}

bool ZQObjectUpdate::isRun() const {
    return m_timeStart >= 1 && m_timeStop <= 0 && m_timePause <= 0;
}

bool ZQObjectUpdate::isPause() const {
    return m_timeStart >= 1 && m_timeStop <= 0 && m_timePause > 0;
}

void ZQObjectUpdate::update() {
    const std::int64_t now = ZQCommon::now();
    if (!isRun() || now < m_timeStart + m_timeDelay) return;
    if (m_timeLast >= 1 && now < m_timeLast + m_timePeriod) return;
    m_timeLastPeriod = now - m_timeLast;
    onUpdate(now);
    m_timeLast = now;
}

}  // namespace ZQ::Common
