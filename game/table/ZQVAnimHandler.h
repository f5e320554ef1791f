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
    /// Who raises the event: without him nothing is waited for.
    std::optional<engine::WeakRef<engine::Tracked>> eventOwner;
    std::int32_t m_pause = 0;  // ms
};

/// A step that only takes its time. Its event, if it has one, tells of the end.
struct ZQMAnimPause : ZQMAnim {
    explicit ZQMAnimPause(std::int32_t delay = 1) { m_pause = std::max(delay, 1); }
    std::int32_t pause() const { return m_pause; }
    void minus(std::int32_t value) { m_pause = std::max(m_pause - value, 1); }
};

/// Plays a script of steps one after the other, across frames. Those that wait for nothing all run in one frame. It
/// rests while its object is inactive.
class ZQVAnimHandler : public ZQVObject {
public:
    /// With an event's name the next step waits until that is raised, which may be during this one. If somebody owns
    /// the event, it waits no longer than he lives.
    void add(std::function<void()> play, std::string eventName = {}, engine::Tracked* eventOwner = nullptr);
    void add(const ZQMAnimPause& pause) { m_listAnim.push_back(pause); }
    /// An operation of somebody who may be gone by then.
    template <class T, class... Parameters, class... Values>
    void add(T& target, void (T::*operation)(Parameters...), Values... values) {
        if (!operation) return add(nullptr);
        add([target = engine::WeakRef<T>(&target), operation, values...] {
            if (target) (target.get()->*operation)(values...);
        });
    }
    /// Kept aside until addFromEnd() puts it behind all others.
    void addToEnd(std::function<void()> play, std::string eventName = {}, engine::Tracked* eventOwner = nullptr);
    void addFromEnd();
    void pause(std::int32_t milliseconds = 1);
    /// Drops the script, and what it waits for; not what was kept aside.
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
    float m_pause = 0;  // seconds left of it
    bool m_isWait = false;
    int m_pauseId = 0;  // of the last one in the script
};

}  // namespace ZQ::Game::Common

namespace ZQ::Slot::Common {
class ZQVAnimHandler : public ZQ::Game::Common::ZQVAnimHandler {};
}  // namespace ZQ::Slot::Common
