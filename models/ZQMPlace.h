#pragma once
#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

/// A seat of a table, numbered from 1, with the clocks of whoever sits there.
class ZQMPlace : public ZQMObject {
public:
    explicit ZQMPlace(std::int32_t pid = 0, std::shared_ptr<ZQMUser> user = nullptr);
    /// Copies the countdowns in whole seconds, and leaves out m_data.
    ZQMPlace(const ZQMPlace& place);

    void clear();
    void clearAllTimers();
    void clearCurrentTimers();
    /// Sets the limits in seconds, and the countdowns to them. The next function sets only the countdowns.
    void setUpTurnTimerAndGameTimer(std::int32_t turnTime, std::int32_t gameTime);
    void setUpCurrentTurnTimerAndGameTimer(std::int32_t turnTime, std::int32_t gameTime);
    void reduceCurrentTurnTimer(std::int64_t delta) { reduce(currentTurnTime_, delta); }
    void reduceCurrentGameTimer(std::int64_t delta) { reduce(currentGameTime_, delta); }
    bool isMyPlace() const;

    /// The time left, in whole seconds.
    std::int32_t m_currentTurnTime() const { return seconds(currentTurnTime_); }
    void m_currentTurnTime(std::int32_t seconds) { currentTurnTime_ = seconds * std::int64_t{1000}; }
    std::int32_t m_currentGameTime() const { return seconds(currentGameTime_); }
    void m_currentGameTime(std::int32_t seconds) { currentGameTime_ = seconds * std::int64_t{1000}; }

    std::shared_ptr<ZQMUser> m_user;
    /// Whether it is this seat's turn.
    bool m_running = false;
    std::int32_t m_turnTime = 0, m_gameTime = 0;
    /// The server's latest data about the user on this seat.
    ZQDataPtr m_data;

private:
    static std::int32_t seconds(std::int64_t milliseconds) { return static_cast<std::int32_t>(milliseconds / 1000); }
    static void reduce(std::int64_t& time, std::int64_t delta);

    std::int64_t currentTurnTime_ = 0, currentGameTime_ = 0;  // milliseconds
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMPlace;
