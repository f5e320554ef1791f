#pragma once
#include "core/ZQObject.h"

namespace ZQ::Common::Events {

/// A receiver and the operation to call on it: a subscription, a queued call, or the handler of a request's answer.
/// Does nothing once its receiver is gone.
class ZQCallback : public ZQObject {
public:
    /// Calls the operation. Returns false if there is no receiver or no operation.
    bool call() { return execute(m_data); }
    bool execute() { return execute(m_data); }
    bool execute(const engine::Value& data);
    /// Calls the operation with this event, which must not be null.
    bool execute(const ZQEventPtr& event);
    /// With `store`, `data` also replaces the stored data.
    bool execute(std::string_view name, const engine::Value& data, bool store);
    bool isSame(const engine::Tracked* receiver, ZQAction action) const {
        return m_action == action && m_receiver.get() == receiver;
    }

    engine::Value m_sender;
    engine::WeakRef<engine::Tracked> m_receiver;
    ZQMethod m_method = nullptr;
    ZQAction m_action = nullptr;
    engine::Value m_data;
};

std::shared_ptr<ZQCallback> zqCallback(engine::Value sender, engine::Tracked* receiver, ZQMethod method,
                                       ZQAction action, engine::Value data);

/// Makes a callback from a receiver and one of its operations, which takes an event or any value. `sender` and `data`
/// are optional.
template <class T>
std::shared_ptr<ZQCallback> zqCallback(T* receiver, void (T::*action)(ZQEvent&), engine::Value data = {}) {
    return zqCallback({}, receiver, nullptr, static_cast<ZQAction>(action), std::move(data));
}
template <class T>
std::shared_ptr<ZQCallback> zqCallback(T* receiver, void (T::*method)(const engine::Value&), engine::Value data = {}) {
    return zqCallback({}, receiver, static_cast<ZQMethod>(method), nullptr, std::move(data));
}
template <class T>
std::shared_ptr<ZQCallback> zqCallback(engine::Value sender, T* receiver, void (T::*action)(ZQEvent&),
                                       engine::Value data = {}) {
    return zqCallback(std::move(sender), receiver, nullptr, static_cast<ZQAction>(action), std::move(data));
}
template <class T>
std::shared_ptr<ZQCallback> zqCallback(engine::Value sender, T* receiver, void (T::*method)(const engine::Value&),
                                       engine::Value data = {}) {
    return zqCallback(std::move(sender), receiver, static_cast<ZQMethod>(method), nullptr, std::move(data));
}

}  // namespace ZQ::Common::Events

using ZQ::Common::Events::zqCallback;
using ZQCallbackPtr = std::shared_ptr<ZQCallback>;
