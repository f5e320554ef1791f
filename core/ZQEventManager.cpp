/*
 * Delivers events to the callbacks subscribed to their name, at once in eventSend() or from a
 * queue in onUpdate(), and fires timed schedules through the same delivery. Subscriber lists are
 * replaced, not edited, so a send walks its own snapshot without the lock. The queue and the
 * schedules are likewise taken out or copied under the lock and served after its release.
 * Functions that drop objects declare a holder for them before the lock guard: locals die in
 * reverse order, so the lock is released before destructors run.
 */
#include "core/ZQEventManager.h"

#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"

namespace ZQ::Common::Events {

ZQEventPtr zqEvent(std::string_view name, std::int64_t error, engine::Value sender, engine::Value data,
                   engine::Value info) {
    auto event = std::make_shared<ZQEvent>();
    event->m_name = name;
    event->m_error = error;
    event->m_sender = std::move(sender);
    event->m_data = std::move(data);
    event->m_info = std::move(info);
    return event;
}

// Gives false if the weakly held receiver is gone or no handler is set. A method takes precedence
// and gets the data as it is; an action needs an event, so other data is replaced by an empty one.
bool ZQCallback::execute(const engine::Value& data) {
    engine::Tracked* receiver = m_receiver;
    if (!receiver || (!m_method && !m_action)) return false;
    if (m_method) {
        (receiver->*m_method)(data);
    } else if (auto* event = data.as<ZQEvent>()) {
        (receiver->*m_action)(*event);
    } else {
        ZQEvent none;
        (receiver->*m_action)(none);
    }
    return true;
}

bool ZQCallback::execute(const ZQEventPtr& event) {
    engine::Tracked* receiver = m_receiver;
    if (!receiver || (!m_method && !m_action)) return false;
    if (m_method)
        (receiver->*m_method)(event);
    else
        (receiver->*m_action)(*event);
    return true;
}

// The name is ignored. The data is stored before the call, so the handler already finds it in
// m_data, and it stays there even if the receiver is gone.
bool ZQCallback::execute(std::string_view, const engine::Value& data, bool store) {
    if (store) m_data = data;
    return execute(data);
}

std::shared_ptr<ZQCallback> zqCallback(engine::Value sender, engine::Tracked* receiver, ZQMethod method,
                                       ZQAction action, engine::Value data) {
    auto callback = std::make_shared<ZQCallback>();
    callback->m_sender = std::move(sender);
    callback->m_receiver = receiver;
    callback->m_method = method;
    callback->m_action = action;
    callback->m_data = std::move(data);
    return callback;
}

std::shared_ptr<ZQEventSchedule> zqEventSchedule(ZQEventPtr event, std::int64_t count, std::int64_t period,
                                                 std::int64_t delay) {
    auto schedule = std::make_shared<ZQEventSchedule>();
    schedule->m_event = std::move(event);
    schedule->m_countAll = count;
    schedule->m_period = period;
    schedule->m_delay = delay;
    // The delay counts from here. onUpdate() must be given times of the same clock, as fires()
    // compares the two.
    schedule->m_build = ZQCommon::now();
    // The schedule owns its event; the event refers to its schedule only weakly.
    if (schedule->m_event && schedule->m_event->m_info.empty()) schedule->m_event->m_info = schedule.get();
    return schedule;
}

std::atomic<ZQEventManager*> ZQEventManager::m_manager = nullptr;
std::int64_t ZQEventManager::m_sheduleCount = 0;

ZQEventManager::ZQEventManager() {
    if (m_manager)
        logErr("there is an event manager already");
    else
        m_manager = this;
}

bool ZQEventManager::onCreate() {
    return m_manager == this;
}

ZQEventManager::~ZQEventManager() {
    if (m_manager == this) m_manager = nullptr;
}

// The contents die with the locals at the end, when this manager is already unregistered. Clearing
// m_schedule under the lock destroys nothing, because m_scheduleOrder still holds each schedule.
void ZQEventManager::onDestroy() {
    std::vector<std::shared_ptr<ZQEventSchedule>> schedules;
    std::vector<Queued> queue;
    Table<Subscribers> events;
    {
        const std::lock_guard held(m_lock);
        m_schedule.clear();
        schedules.swap(m_scheduleOrder);
        queue.swap(m_eventOrder);
        events.swap(m_event);
    }
    if (m_manager == this) m_manager = nullptr;
}

ZQEventManager::Subscribers ZQEventManager::subscribers(ZQName name) const {
    if (!name) return nullptr;
    const std::lock_guard held(m_lock);
    const auto found = m_event.find(*name);
    return found == m_event.end() ? nullptr : found->second;
}

bool ZQEventManager::eventSign(engine::Tracked* receiver, ZQName name, ZQAction action) {
    return name && eventSign(name, true, zqCallback({}, receiver, nullptr, action, {}));
}

// With s false it unsubscribes, and the result tells whether the name has a list, not whether an
// entry matched; the list stays even when empty. With s true, a receiver and action already
// subscribed give true and add nothing.
bool ZQEventManager::eventSign(ZQName name, bool s, const std::shared_ptr<ZQCallback>& cb) {
    if (!name || !cb) return false;
    if (!s) {
        if (!subscribers(name)) return false;
        removeFirst(*name, cb->m_receiver, cb->m_action, true);
        return true;
    }
    std::vector<Subscribers> last;
    const std::lock_guard held(m_lock);
    if (eventIsSign(cb->m_receiver, name, cb->m_action)) return true;
    // A running send may be walking the current list, so a new one takes its place. Dead receivers
    // are left out: three entries with one dead become two, plus the new one.
    auto grown = std::make_shared<std::vector<std::shared_ptr<ZQCallback>>>();
    if (const auto now = subscribers(name)) {
        last.push_back(now);
        grown->reserve(now->size() + 1);
        for (const auto& entry : *now)
            if (entry->m_receiver) grown->push_back(entry);
    }
    grown->push_back(cb);
    m_event.insert_or_assign(std::string(*name), std::move(grown));
    if (m_event.size() > m_eventLimit) forgetTheDead(last);
    return true;
}

void ZQEventManager::forgetTheDead(std::vector<Subscribers>& last) {
    std::erase_if(m_event, [&](const auto& entry) {
        if (eventSignCount(entry.first) > 0) return false;
        last.push_back(entry.second);
        return true;
    });
    // Lets the table grow before the next sweep, so the cost is spread over many additions: if 40
    // of 101 names remain, the limit becomes 2 * 40 + 100 = 180.
    m_eventLimit = 2 * m_event.size() + 100;
}

// Copies the entries before and after the first match, so the others keep their order. Without
// keepName, a list that becomes empty takes its name with it.
bool ZQEventManager::removeFirst(std::string_view name, const engine::Tracked* receiver, ZQAction action,
                                 bool keepName) {
    Subscribers now;
    const std::lock_guard held(m_lock);
    const auto found = m_event.find(name);
    if (found == m_event.end()) return false;
    now = found->second;
    const auto entry =
        std::find_if(now->begin(), now->end(), [&](const auto& e) { return e->isSame(receiver, action); });
    if (entry == now->end()) return false;
    auto left = std::make_shared<std::vector<std::shared_ptr<ZQCallback>>>(now->begin(), entry);
    left->insert(left->end(), entry + 1, now->end());
    if (left->empty() && !keepName)
        m_event.erase(found);
    else
        found->second = std::move(left);
    return true;
}

bool ZQEventManager::eventUnsign(engine::Tracked* receiver, ZQName name, ZQAction action) {
    return name && removeFirst(*name, receiver, action, false);
}

int ZQEventManager::eventUnsignAll(const engine::Tracked* receiver) {
    int removed = 0;
    std::vector<Subscribers> last;
    const std::lock_guard held(m_lock);
    for (auto it = m_event.begin(); it != m_event.end();) {
        const auto& now = *it->second;
        const auto own =
            std::count_if(now.begin(), now.end(), [&](const auto& e) { return e->m_receiver.get() == receiver; });
        removed += static_cast<int>(own);
        if (own > 0) last.push_back(it->second);
        // Also true for an empty list, 0 == 0, so names kept without subscribers disappear here
        // too.
        if (own == static_cast<std::ptrdiff_t>(now.size())) {
            it = m_event.erase(it);
            continue;
        }
        if (own > 0) {
            auto left = std::make_shared<std::vector<std::shared_ptr<ZQCallback>>>();
            std::copy_if(now.begin(), now.end(), std::back_inserter(*left),
                         [&](const auto& e) { return e->m_receiver.get() != receiver; });
            it->second = std::move(left);
        }
        ++it;
    }
    return removed;
}

void ZQEventManager::eventUnsignName(ZQName name) {
    if (!name) return;
    Subscribers last;
    const std::lock_guard held(m_lock);
    if (const auto found = m_event.find(*name); found != m_event.end()) {
        last = found->second;
        m_event.erase(found);
    }
}

bool ZQEventManager::eventIsSign(const engine::Tracked* receiver, ZQName name, ZQAction action) const {
    const auto now = subscribers(name);
    return now && std::any_of(now->begin(), now->end(), [&](const auto& e) { return e->isSame(receiver, action); });
}

bool ZQEventManager::eventIsSign(const engine::Tracked* receiver, ZQName name) const {
    const auto now = subscribers(name);
    return now && std::any_of(now->begin(), now->end(), [&](const auto& e) { return e->m_receiver.get() == receiver; });
}

std::int64_t ZQEventManager::eventSignCount(ZQName name) const {
    const auto now = subscribers(name);
    return now ? std::count_if(now->begin(), now->end(), [](const auto& e) { return e->m_receiver.get(); }) : 0;
}

// Calls the entries in the order of subscription, also after one has received the event. An entry
// unsubscribed during the walk is still in this snapshot and is called if its receiver lives; an
// added one isn't.
bool ZQEventManager::deliver(const ZQEventPtr& e) {
    const auto now = subscribers(e->m_name);
    if (!now) return false;
    bool received = false;
    for (const auto& entry : *now) received |= entry->execute(e);
    return received;
}

ZQEventPtr ZQEventManager::eventSend(const ZQEventPtr& e) {
    if (!e) return nullptr;
    if (e->m_delay) {
        // Cleared so that a handler which sends the same event again has it delivered at once
        // instead of queued.
        e->m_delay = false;
        const std::lock_guard held(m_lock);
        m_eventOrder.push_back({e, nullptr});
        return e;
    }
    return deliver(e) ? e : nullptr;
}

ZQEventPtr ZQEventManager::eventSend(engine::Tracked* sender, ZQName name, engine::Value data, std::int64_t error) {
    return name ? eventSend(zqEvent(*name, error, sender, std::move(data))) : nullptr;
}

ZQEventPtr ZQEventManager::eventDelay(engine::Tracked* sender, ZQName name, engine::Value data, std::int64_t error) {
    if (!name) return nullptr;
    auto event = zqEvent(*name, error, sender, std::move(data));
    event->m_delay = true;
    return eventSend(event);
}

std::shared_ptr<ZQCallback> ZQEventManager::callbackSend(engine::Tracked* receiver, ZQAction action, ZQEventPtr data) {
    if (!action) return nullptr;
    auto callback = zqCallback({}, receiver, nullptr, action, std::move(data));
    callback->call();
    return callback;
}

std::shared_ptr<ZQCallback> ZQEventManager::callbackDelay(engine::Tracked* receiver, ZQAction action, ZQEventPtr data) {
    if (!action) return nullptr;
    auto callback = zqCallback({}, receiver, nullptr, action, std::move(data));
    const std::lock_guard held(m_lock);
    // A null event marks a callback for serveQueue(). Sharing one queue keeps callbacks and events
    // in the order sent.
    m_eventOrder.push_back({nullptr, callback});
    return callback;
}

bool ZQEventManager::owns(const engine::Tracked* owner, const ZQEventSchedule& schedule) const {
    return schedule.m_event->m_sender.as<engine::Tracked>() == (owner ? owner : this);
}

std::shared_ptr<ZQEventSchedule> ZQEventManager::eventSchedule(engine::Tracked* sender, ZQName name, std::int64_t count,
                                                               std::int64_t period, std::int64_t delay,
                                                               engine::Value data) {
    std::string generated;
    const std::lock_guard held(m_lock);
    if (!name) name = generated = fmt::format("shedule{}", ++m_sheduleCount);
    engine::Tracked* owner = sender ? sender : this;
    if (auto existing = schedule(name)) {
        if (!owns(owner, *existing)) return nullptr;
        // The object is updated in place, so pointers handed out earlier stay valid. m_last is
        // kept: after a firing at 5000, a new period of 300 makes the next due at 5300.
        existing->m_countAll = count;
        existing->m_count = 0;
        existing->m_period = period;
        existing->m_build = ZQCommon::now();
        existing->m_delay = delay;
        // Swapped, not assigned: the old data moves into the parameter, which is destroyed after
        // the lock is released.
        std::swap(existing->m_event->m_data, data);
        existing->m_event->m_info = existing.get();
        return existing;
    }
    auto schedule = zqEventSchedule(zqEvent(*name, 0, owner, std::move(data)), count, period, delay);
    // The table finds a schedule by name, the list keeps the order of firing; a schedule must be
    // in both.
    m_schedule.insert_or_assign(std::string(*name), schedule);
    m_scheduleOrder.push_back(schedule);
    return schedule;
}

// The caller must hold the lock and another pointer to the schedule, which would otherwise be
// destroyed under the lock. A different schedule listed under the same name stays.
void ZQEventManager::dropSchedule(const std::shared_ptr<ZQEventSchedule>& schedule) {
    if (const auto found = m_schedule.find(schedule->m_event->m_name);
        found != m_schedule.end() && found->second == schedule)
        m_schedule.erase(found);
    std::erase(m_scheduleOrder, schedule);
}

bool ZQEventManager::eventUnschedule(engine::Tracked* sender, ZQName name) {
    if (!name) return false;
    const auto existing = schedule(name);
    if (!existing) return true;
    const std::lock_guard held(m_lock);
    if (!owns(sender, *existing)) return false;
    dropSchedule(existing);
    return true;
}

int ZQEventManager::eventUnscheduleAll(engine::Tracked* sender) {
    int cancelled = 0;
    std::vector<std::shared_ptr<ZQEventSchedule>> schedules;
    const std::lock_guard held(m_lock);
    // dropSchedule() shortens m_scheduleOrder, so the loop walks a copy, which also keeps the
    // schedules alive until the lock is released.
    schedules = m_scheduleOrder;
    for (const auto& schedule : schedules)
        if (owns(sender, *schedule)) {
            dropSchedule(schedule);
            ++cancelled;
        }
    return cancelled;
}

bool ZQEventManager::eventScheduled(ZQName name) const {
    return schedule(name) != nullptr;
}

std::shared_ptr<ZQEventSchedule> ZQEventManager::schedule(ZQName name) const {
    if (!name) return nullptr;
    const std::lock_guard held(m_lock);
    const auto found = m_schedule.find(*name);
    return found == m_schedule.end() ? nullptr : found->second;
}

// Gives the number of living subscribers of a scheduled name, not how often it has fired.
std::int64_t ZQEventManager::eventScheduleCount(ZQName name) const {
    return schedule(name) ? eventSignCount(name) : 0;
}

void ZQEventManager::onUpdate(std::int64_t now) {
    // After a long standstill, answers that have arrived are handled before the time-outs that are due.
    serveQueue();
    serveSchedules(now);
}

void ZQEventManager::serveQueue() {
    std::vector<Queued> queue;
    {
        const std::lock_guard held(m_lock);
        // Whatever the handlers queue goes into the emptied m_eventOrder and waits for the next
        // update, so an event that queues itself again can't keep the loop running.
        queue.swap(m_eventOrder);
    }
    for (const auto& [event, callback] : queue) {
        if (callback)
            callback->call();
        else
            deliver(event);
    }
}

void ZQEventManager::serveSchedules(std::int64_t now) {
    std::vector<std::shared_ptr<ZQEventSchedule>> schedules;
    {
        const std::lock_guard held(m_lock);
        // Schedules that handlers add wait for the next update; cancelled ones are still in this
        // copy, but fires() rejects them.
        schedules = m_scheduleOrder;
    }
    for (const auto& schedule : schedules)
        if (fires(schedule, now)) deliver(schedule->m_event);
}

bool ZQEventManager::fires(const std::shared_ptr<ZQEventSchedule>& schedule, std::int64_t now) {
    const std::lock_guard held(m_lock);
    // m_last is 0 until the first firing. With m_build 1000, m_delay 50 and m_period 200 the first
    // is due at 1050; if the update comes at 1060, the next is due at 1260. Missed periods aren't
    // made up.
    const std::int64_t due =
        schedule->m_last >= 1 ? schedule->m_last + schedule->m_period : schedule->m_build + schedule->m_delay;
    const auto listed = m_schedule.find(schedule->m_event->m_name);
    // A handler may have cancelled the schedule, or replaced it by another one of the same name.
    if (now < due || listed == m_schedule.end() || listed->second != schedule) return false;
    // An m_countAll below 1 means without end.
    if (schedule->m_countAll >= 1 && schedule->m_count >= schedule->m_countAll) return false;
    if (schedule->m_first == 0) schedule->m_first = now;
    schedule->m_last = now;
    ++schedule->m_count;
    // The last firing removes the schedule before its event is delivered, so a handler can make a
    // new one of that name.
    if (schedule->m_countAll >= 1 && schedule->m_count >= schedule->m_countAll) dropSchedule(schedule);
    return true;
}

}  // namespace ZQ::Common::Events
