#pragma once
#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/Tracked.h"
#include "engine/Value.h"

namespace ZQ::Common::Events {
class ZQEvent;
class ZQCallback;
class ZQEventSchedule;
}  // namespace ZQ::Common::Events
using ZQ::Common::Events::ZQCallback;
using ZQ::Common::Events::ZQEvent;
using ZQ::Common::Events::ZQEventSchedule;
using ZQEventPtr = std::shared_ptr<ZQEvent>;

/// An optional name. An absent name differs from an empty one.
using ZQName = std::optional<std::string_view>;

/// A handler of events: an operation of the receiver.
using ZQAction = void (engine::Tracked::*)(ZQEvent&);
/// A handler that takes any value instead of an event.
using ZQMethod = void (engine::Tracked::*)(const engine::Value&);

namespace ZQ::Common {

/// The common part of plain objects and views: an id and a name from one process-wide count, and shortcuts to the event
/// bus, the texts and the log. On the bus the object itself is sender, receiver and owner, so its end releases
/// everything it registered. Without an event manager the shortcuts do nothing.
class Identity {
public:
    Identity() : m_uniqueId(useNextId()) {}
    Identity(const Identity&) : Identity() {}
    Identity& operator=(const Identity&) { return *this; }
    virtual ~Identity() = default;

    static std::int32_t useNextId();
    static std::atomic<std::int32_t> m_idNext;

    /// Returns the short name of the run-time class. Inside a constructor that is the constructor's own class.
    virtual std::string className() const;
    std::int32_t uniqueId() const { return m_uniqueId; }
    std::string uniqueName() const;
    /// Returns an event name that only this object uses.
    std::string uniqueEvent(std::string_view name) const;

    std::string localizable(std::string_view name, std::string_view empty = {}) const;

    ZQEventPtr eventSend(ZQName name, engine::Value data = {}, std::int64_t error = 0);
    ZQEventPtr eventDelay(ZQName name, engine::Value data = {}, std::int64_t error = 0);
    template <class T>
    bool eventSign(ZQName name, void (T::*action)(ZQEvent&)) {
        return sign(name, static_cast<ZQAction>(action));
    }
    template <class T>
    bool eventUnsign(ZQName name, void (T::*action)(ZQEvent&)) {
        return unsign(name, static_cast<ZQAction>(action));
    }
    bool eventUnsignAll();
    bool eventIsSign(ZQName name);
    std::shared_ptr<ZQEventSchedule> eventSchedule(ZQName name, std::int64_t count, std::int64_t period,
                                                   std::int64_t delay, engine::Value data = {});
    bool eventUnschedule(ZQName name);
    bool eventUnscheduleAll();
    bool eventIsSchedule(ZQName name);
    std::shared_ptr<ZQEventSchedule> eventScheduleGlobal(ZQName name, std::int64_t count, std::int64_t period,
                                                         std::int64_t delay, engine::Value data = {});
    bool eventUnscheduleGlobal(ZQName name);
    /// Calls one of this object's own operations once: callbackDelay() at the bus's next update, callbackSend() now.
    template <class T>
    std::shared_ptr<ZQCallback> callbackDelay(void (T::*action)(ZQEvent&), ZQEventPtr data = nullptr) {
        return callDelay(static_cast<ZQAction>(action), std::move(data));
    }
    template <class T>
    std::shared_ptr<ZQCallback> callbackSend(void (T::*action)(ZQEvent&), ZQEventPtr data = nullptr) {
        return callSend(static_cast<ZQAction>(action), std::move(data));
    }

    void logMsg(std::string_view log, std::string_view color = {}) const;
    void logWrn(std::string_view log, std::string_view color = "yellow") const;
    void logErr(std::string_view log, std::string_view color = "red") const;

protected:
    /// Returns this object as the event bus knows it: as sender, receiver and owner.
    virtual engine::Tracked& tracked() = 0;

private:
    bool sign(ZQName name, ZQAction action);
    bool unsign(ZQName name, ZQAction action);
    std::shared_ptr<ZQCallback> callDelay(ZQAction action, ZQEventPtr data);
    std::shared_ptr<ZQCallback> callSend(ZQAction action, ZQEventPtr data);

    const std::int32_t m_uniqueId;
};

}  // namespace ZQ::Common
