#include "core/ZQObject.h"

#include <cxxabi.h>

#include <cstdlib>
#include <typeinfo>

#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "core/ZQLocalizator.h"

namespace ZQ::Common {

std::atomic<std::int32_t> Identity::m_idNext = 0;

std::int32_t Identity::useNextId() {
    std::int32_t id = ++m_idNext;
    while (id <= 0) {
        m_idNext.compare_exchange_strong(id, 1);  // 1 is the id of the process's first object
        id = ++m_idNext;
    }
    return id;
}

std::string Identity::className() const {
    char* full = abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, nullptr);
    std::string name = full ? full : typeid(*this).name();
    std::free(full);
    const std::size_t scope = name.rfind("::");
    return scope == std::string::npos ? name : name.substr(scope + 2);
}

std::string Identity::uniqueName() const {
    return fmt::format("{}({})", className(), m_uniqueId);
}

std::string Identity::uniqueEvent(std::string_view name) const {
    return fmt::format("/event/{}/{}", uniqueName(), name);
}

std::string Identity::localizable(std::string_view name, std::string_view empty) const {
    return ZQLocalizator::text(name, empty);
}

ZQEventPtr Identity::eventSend(ZQName name, engine::Value data, std::int64_t error) {
    auto* manager = ZQEventManager::manager();
    return manager ? manager->eventSend(&tracked(), name, std::move(data), error) : nullptr;
}

ZQEventPtr Identity::eventDelay(ZQName name, engine::Value data, std::int64_t error) {
    auto* manager = ZQEventManager::manager();
    return manager ? manager->eventDelay(&tracked(), name, std::move(data), error) : nullptr;
}

bool Identity::sign(ZQName name, ZQAction action) {
    auto* manager = ZQEventManager::manager();
    return manager && manager->eventSign(&tracked(), name, action);
}

bool Identity::unsign(ZQName name, ZQAction action) {
    auto* manager = ZQEventManager::manager();
    return !manager || manager->eventUnsign(&tracked(), name, action);
}

bool Identity::eventUnsignAll() {
    auto* manager = ZQEventManager::manager();
    return !manager || manager->eventUnsignAll(&tracked()) > 0;
}

bool Identity::eventIsSign(ZQName name) {
    auto* manager = ZQEventManager::manager();
    return manager && manager->eventIsSign(&tracked(), name);
}

std::shared_ptr<ZQEventSchedule> Identity::eventSchedule(ZQName name, std::int64_t count, std::int64_t period,
                                                         std::int64_t delay, engine::Value data) {
    auto* manager = ZQEventManager::manager();
    return manager ? manager->eventSchedule(&tracked(), name, count, period, delay, std::move(data)) : nullptr;
}

bool Identity::eventUnschedule(ZQName name) {
    auto* manager = ZQEventManager::manager();
    return manager && manager->eventUnschedule(&tracked(), name);
}

bool Identity::eventUnscheduleAll() {
    auto* manager = ZQEventManager::manager();
    return manager && manager->eventUnscheduleAll(&tracked()) > 0;
}

bool Identity::eventIsSchedule(ZQName name) {
    auto* manager = ZQEventManager::manager();
    return manager && manager->eventScheduled(name);
}

std::shared_ptr<ZQEventSchedule> Identity::eventScheduleGlobal(ZQName name, std::int64_t count, std::int64_t period,
                                                               std::int64_t delay, engine::Value data) {
    auto* manager = ZQEventManager::manager();
    if (!manager) return nullptr;
    if (auto schedule = manager->schedule(name)) return schedule;
    return manager->eventSchedule(nullptr, name, count, period, delay, std::move(data));
}

bool Identity::eventUnscheduleGlobal(ZQName name) {
    auto* manager = ZQEventManager::manager();
    return manager && manager->eventUnschedule(nullptr, name);
}

std::shared_ptr<ZQCallback> Identity::callDelay(ZQAction action, ZQEventPtr data) {
    auto* manager = ZQEventManager::manager();
    return manager ? manager->callbackDelay(&tracked(), action, std::move(data)) : nullptr;
}

std::shared_ptr<ZQCallback> Identity::callSend(ZQAction action, ZQEventPtr data) {
    auto* manager = ZQEventManager::manager();
    return manager ? manager->callbackSend(&tracked(), action, std::move(data)) : nullptr;
}

void Identity::logMsg(std::string_view log, std::string_view color) const {
    ZQCommon::log(uniqueName(), log, color);
}
void Identity::logWrn(std::string_view log, std::string_view color) const {
    ZQCommon::log(uniqueName(), log, color);
}
void Identity::logErr(std::string_view log, std::string_view color) const {
    ZQCommon::log(uniqueName(), log, color);
}

ZQObject::~ZQObject() {
    // Subscriptions and queued calls end by themselves with the object's life. Schedules are found by their owner, so
    // they must be removed here.
    if (auto* manager = ZQEventManager::manager(); manager && known()) manager->eventUnscheduleAll(this);
}

bool ZQObject::create() {
    return create(true, false);
}

bool ZQObject::create(bool createEnable, bool recreateEnble) {
    if (m_create || !(m_destroy ? recreateEnble : createEnable)) return false;
    m_create = true;
    m_destroy = false;
    if (!onCreate()) m_create = false;
    return m_create;
}

void ZQObject::destroy() {
    if (!m_create || m_destroy) return;
    m_destroy = true;
    onDestroy();
    eventUnsignAll();
    eventUnscheduleAll();
    m_create = false;
    endLife();
}

}  // namespace ZQ::Common
