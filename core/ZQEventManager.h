#pragma once
#include <mutex>
#include <unordered_map>
#include <vector>

#include "core/ZQObjectUpdate.h"

namespace ZQ::Common::Events {

/// A named event that fires again and again: first after a delay, then at a period, a number of times or without end.
class ZQEventSchedule : public ZQObject {
public:
    ZQEventPtr m_event;
    std::int64_t m_countAll = 0, m_count = 0, m_period = 0;
    std::int64_t m_first = 0, m_last = 0, m_build = 0, m_delay = 0;
};
std::shared_ptr<ZQEventSchedule> zqEventSchedule(ZQEventPtr event, std::int64_t count, std::int64_t period,
                                                 std::int64_t delay);

/// The event bus. It delivers events to the subscribers of their name, at once or at the next update, and runs
/// schedules. Other threads may use it: events that they send at once are handled on their own thread, delayed ones on
/// the main loop. Receivers are held weakly; dead ones are skipped and removed.
class ZQEventManager : public ZQObjectUpdate {
public:
    ZQEventManager();
    ~ZQEventManager() override;
    static ZQEventManager* manager() { return m_manager; }

    bool eventSign(engine::Tracked* receiver, ZQName name, ZQAction action);
    bool eventSign(ZQName name, bool s, const std::shared_ptr<ZQCallback>& cb);
    bool eventUnsign(engine::Tracked* receiver, ZQName name, ZQAction action);
    int eventUnsignAll(const engine::Tracked* receiver);
    void eventUnsignName(ZQName name);
    bool eventIsSign(const engine::Tracked* receiver, ZQName name, ZQAction action) const;
    bool eventIsSign(const engine::Tracked* receiver, ZQName name) const;
    std::int64_t eventSignCount(ZQName name) const;

    /// An event that is sent at once is returned if somebody has received it, else the result is null. A delayed event
    /// is queued and returned, also if nobody is subscribed to its name.
    ZQEventPtr eventSend(const ZQEventPtr& e);
    ZQEventPtr eventSend(engine::Tracked* sender, ZQName name, engine::Value data, std::int64_t error = 0);
    ZQEventPtr eventDelay(engine::Tracked* sender, ZQName name, engine::Value data, std::int64_t error = 0);
    std::shared_ptr<ZQCallback> callbackSend(engine::Tracked* receiver, ZQAction action, ZQEventPtr data);
    std::shared_ptr<ZQCallback> callbackDelay(engine::Tracked* receiver, ZQAction action, ZQEventPtr data);

    /// Without a sender the manager itself owns the schedule. Returns null if another sender owns a schedule of that
    /// name. Making a schedule again that has already fired keeps the time of its last firing; to start afresh, cancel
    /// it first.
    std::shared_ptr<ZQEventSchedule> eventSchedule(engine::Tracked* sender, ZQName name, std::int64_t count,
                                                   std::int64_t period, std::int64_t delay, engine::Value data = {});
    std::shared_ptr<ZQEventSchedule> eventSchedule(engine::Tracked* sender, std::int64_t count, std::int64_t period,
                                                   std::int64_t delay) {
        return eventSchedule(sender, std::nullopt, count, period, delay);
    }
    bool eventUnschedule(engine::Tracked* sender, ZQName name);
    int eventUnscheduleAll(engine::Tracked* sender);
    bool eventScheduled(ZQName name) const;
    std::shared_ptr<ZQEventSchedule> schedule(ZQName name) const;
    std::int64_t eventScheduleCount(ZQName name) const;

    virtual void rootCreate() {}
    virtual void rootUpdate() {}

    /// Fails while another manager exists.
    bool onCreate() override;
    void onDestroy() override;
    void onUpdate(std::int64_t now) override;

private:
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    template <class T>
    using Table = std::unordered_map<std::string, T, Hash, std::equal_to<>>;
    /// Never changed after its creation, so a send can walk over it while handlers subscribe and unsubscribe.
    using Subscribers = std::shared_ptr<const std::vector<std::shared_ptr<ZQCallback>>>;
    struct Queued {
        ZQEventPtr event;
        std::shared_ptr<ZQCallback> callback;
    };

    Subscribers subscribers(ZQName name) const;
    bool removeFirst(std::string_view name, const engine::Tracked* receiver, ZQAction action, bool keepName);
    /// Removes names whose subscribers are all dead. Called when many names have been added. The removed lists move to
    /// `last`, whose end frees them.
    void forgetTheDead(std::vector<Subscribers>& last);
    bool deliver(const ZQEventPtr& e);
    void serveQueue();
    void serveSchedules(std::int64_t now);
    /// Returns whether the schedule is due, and counts the firing.
    bool fires(const std::shared_ptr<ZQEventSchedule>& schedule, std::int64_t now);
    /// `schedule` must not be a reference into the list itself.
    void dropSchedule(const std::shared_ptr<ZQEventSchedule>& schedule);
    bool owns(const engine::Tracked* owner, const ZQEventSchedule& schedule) const;

    static std::atomic<ZQEventManager*> m_manager;
    static std::int64_t m_sheduleCount;
    /// Guards all tables and lists here. No handler runs while it is held, and removed objects are destroyed only after
    /// it is released: both may wait for a thread that waits for this lock.
    mutable std::recursive_mutex m_lock;
    Table<Subscribers> m_event;
    std::size_t m_eventLimit = 100;
    std::vector<Queued> m_eventOrder;
    Table<std::shared_ptr<ZQEventSchedule>> m_schedule;
    std::vector<std::shared_ptr<ZQEventSchedule>> m_scheduleOrder;
};

}  // namespace ZQ::Common::Events

using ZQ::Common::Events::ZQEventManager;
using ZQ::Common::Events::zqEventSchedule;
