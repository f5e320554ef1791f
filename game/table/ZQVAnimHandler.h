#pragma once
#include <deque>
#include <functional>
#include <optional>

#include "ui/ZQVObject.h"

namespace ZQ::Game::Common {

/// A step of a script: what it does, and what the queue then waits for.
struct ZQMAnim {
    std::function<void()> play;
    std::string eventName;
    /// The object that raises the event. Once it is gone, the queue no longer waits. Without an owner it always waits.
    std::optional<engine::WeakRef<engine::Tracked>> eventOwner;
    std::int32_t m_pause = 0;  // ms
};

/// A step that only takes time. Its event, if it has one, is raised at the end.
struct ZQMAnimPause : ZQMAnim {
    explicit ZQMAnimPause(std::int32_t delay = 1) { m_pause = std::max(delay, 1); }
    std::int32_t pause() const { return m_pause; }
    void minus(std::int32_t value) { m_pause = std::max(m_pause - value, 1); }
};

/// Plays a script of steps one after the other, across frames. Steps that wait for nothing run in one frame. The script
/// stands still while its object is inactive.
class ZQVAnimHandler : public ZQVObject {
public:
    /// With `eventName` the next step waits until that event is raised, which may happen during this step. With
    /// `eventOwner` it waits no longer than that object lives.
    void add(std::function<void()> play, std::string eventName = {}, engine::Tracked* eventOwner = nullptr);
    void add(const ZQMAnimPause& pause) { m_listAnim.push_back(pause); }
    /// Adds a call of the target's operation. It is skipped if the target is gone by then.
    template <class T, class... Parameters, class... Values>
    void add(T& target, void (T::*operation)(Parameters...), Values... values) {
        if (!operation) return add(nullptr);
        add([target = engine::WeakRef<T>(&target), operation, values...] {
            if (target) (target.get()->*operation)(values...);
        });
    }
    /// Keeps the step aside until addFromEnd() puts it behind all others.
    void addToEnd(std::function<void()> play, std::string eventName = {}, engine::Tracked* eventOwner = nullptr);
    void addFromEnd();
    /// Drops the rest of the script, and begins with the steps kept aside at once. False if there are none.
    bool skipToEnd();
    void pause(std::int32_t milliseconds = 1);
    /// Drops the script and what it waits for, but not the steps kept aside.
    void clear();

protected:
    void engineUpdate() override;

private:
    void queue(std::deque<ZQMAnim>& steps, std::function<void()> play, std::string eventName,
               engine::Tracked* eventOwner);
    void next();
    void stopWaiting();
    void onEventNext(ZQEvent& e);

    std::deque<ZQMAnim> m_listAnim, m_listAnimEnd;
    ZQMAnim m_current;
    float m_pause = 0;  // seconds left of the current pause
    bool m_isWait = false;
    int m_pauseId = 0;  // number of the last pause in the script
};

}  // namespace ZQ::Game::Common

namespace ZQ::Slot::Common {
class ZQVAnimHandler : public ZQ::Game::Common::ZQVAnimHandler {};
}  // namespace ZQ::Slot::Common
