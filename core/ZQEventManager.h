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

/// The one event bus: events by name to their subscribers, at once or at the next update, and the schedules. Other
/// threads may use it, too: what they send at once runs on their own thread, what they delay on the main loop.
/// Receivers are known weakly; one whose life has ended is skipped and forgotten.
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

    /// The event when it was delivered or queued, null when nobody is subscribed to its name.
    ZQEventPtr eventSend(const ZQEventPtr& e);
    ZQEventPtr eventSend(engine::Tracked* sender, ZQName name, engine::Value data, std::int64_t error = 0);
    ZQEventPtr eventDelay(engine::Tracked* sender, ZQName name, engine::Value data, std::int64_t error = 0);
    std::shared_ptr<ZQCallback> callbackSend(engine::Tracked* receiver, ZQAction action, ZQEventPtr data);
    std::shared_ptr<ZQCallback> callbackDelay(engine::Tracked* receiver, ZQAction action, ZQEventPtr data);

    /// Owned by the manager itself when there is no sender. A schedule that has already fired keeps timing from its
    /// last firing when it is made again; who needs a fresh start cancels it first.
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

    /// False beside a living manager.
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
    /// Never changed once made: a send walks over it while handlers sign and unsign.
    using Subscribers = std::shared_ptr<const std::vector<std::shared_ptr<ZQCallback>>>;
    struct Queued {
        ZQEventPtr event;
        std::shared_ptr<ZQCallback> callback;
    };

    Subscribers subscribers(ZQName name) const;
    bool removeFirst(std::string_view name, const engine::Tracked* receiver, ZQAction action, bool keepName);
    /// Names that only receivers without a life are subscribed to; looked for when many names have come. `last` ends
    /// what they kept.
    void forgetTheDead(std::vector<Subscribers>& last);
    bool deliver(const ZQEventPtr& e);
    void serveQueue();
    void serveSchedules(std::int64_t now);
    /// Whether it is its time; counts the firing.
    bool fires(const std::shared_ptr<ZQEventSchedule>& schedule, std::int64_t now);
    /// `schedule` is not one of the list's own.
    void dropSchedule(const std::shared_ptr<ZQEventSchedule>& schedule);
    bool owns(const engine::Tracked* owner, const ZQEventSchedule& schedule) const;

    static std::atomic<ZQEventManager*> m_manager;
    static std::int64_t m_sheduleCount;
    /// Of all tables and lists here. No handler runs under it, and what is removed ends after it is free again: either
    /// may wait for a thread that waits for this lock.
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
