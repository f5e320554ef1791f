/*
 * Keeps the time limits and countdowns of a seat. Setting the limits also restarts the countdowns
 * from them, so clearing all timers resets both, while clearing the current ones leaves the limits
 * alone. Either way the seat stops running.
 */
#include "models/ZQMPlace.h"

#include "core/ZQData.h"
#include "models/ZQMUser.h"

namespace ZQ::Models {

ZQMPlace::ZQMPlace(std::int32_t pid, std::shared_ptr<ZQMUser> user) : ZQMObject(pid), m_user(std::move(user)) {}

ZQMPlace::ZQMPlace(const ZQMPlace& place)
    : ZQMObject(place.m_id()),
      m_user(place.m_user),
      m_running(place.m_running),
      m_turnTime(place.m_turnTime),
      m_gameTime(place.m_gameTime) {
    setUpCurrentTurnTimerAndGameTimer(place.m_currentTurnTime(), place.m_currentGameTime());
}

void ZQMPlace::clear() {
    m_user = nullptr;
    m_data = nullptr;
    clearAllTimers();
}

void ZQMPlace::clearAllTimers() {
    m_running = false;
    setUpTurnTimerAndGameTimer(0, 0);
}

void ZQMPlace::clearCurrentTimers() {
    m_running = false;
    setUpCurrentTurnTimerAndGameTimer(0, 0);
}

void ZQMPlace::setUpTurnTimerAndGameTimer(std::int32_t turnTime, std::int32_t gameTime) {
    m_turnTime = turnTime;
    m_gameTime = gameTime;
    setUpCurrentTurnTimerAndGameTimer(turnTime, gameTime);
}

void ZQMPlace::setUpCurrentTurnTimerAndGameTimer(std::int32_t turnTime, std::int32_t gameTime) {
    m_currentTurnTime(turnTime);
    m_currentGameTime(gameTime);
}

void ZQMPlace::reduce(std::int64_t& time, std::int64_t delta) {
    time -= delta;
    // The division drops fractions: 300 ms less 800 leaves -500, which still reads as 0 seconds.
    // From -1000 on, the time is set back to 0.
    if (seconds(time) < 0) time = 0;
}

bool ZQMPlace::isMyPlace() const {
    return m_user && m_user->m_id() == ZQMUser::zqMe()->m_id();
}

}  // namespace ZQ::Models
