#pragma once
#include <deque>
#include <functional>

#include "ui/ZQVObject.h"

namespace ZQ::Game::Common {

/// A step of a script: what it does, and what the queue then waits for.
struct ZQMAnim {
    std::function<void()> play;
    std::string eventName;
    float pause = 0;  // seconds
};

/// Plays a script of steps one after the other, across frames. Those that wait for nothing all run in one frame. It
/// rests while its object is inactive.
class ZQVAnimHandler : public ZQVObject {
public:
    /// With an event's name the next step waits until that is raised, which may be during this one.
    void add(std::function<void()> play, std::string eventName = {});
    /// An operation of somebody who may be gone by then.
    template <class T, class... Parameters, class... Values>
    void add(T& target, void (T::*operation)(Parameters...), Values... values) {
        add([target = engine::Ref<T>(&target), operation, values...] {
            if (target) (target.get()->*operation)(values...);
        });
    }
    /// Kept aside until addFromEnd() puts it behind all others.
    void addToEnd(std::function<void()> play, std::string eventName = {});
    void addFromEnd();
    void pause(std::int32_t milliseconds = 1);
    /// Drops the script, and what it waits for; not what was kept aside.
    void clear();

protected:
    void engineUpdate() override;

private:
    void next();
    void stopWaiting();
    void onEventNext(ZQEvent& e);

    std::deque<ZQMAnim> m_listAnim, m_listAnimEnd;
    std::string m_event;  // waited for
    float m_pause = 0;    // left of it
    bool m_isWait = false;
};

}  // namespace ZQ::Game::Common

namespace ZQ::Slot::Common {
class ZQVAnimHandler : public ZQ::Game::Common::ZQVAnimHandler {};
}  // namespace ZQ::Slot::Common
