#pragma once
#include "core/ZQObject.h"

namespace ZQ::Common::Events {

/// A receiver and the operation that answers for it: a subscription, a queued call, or what a request calls when it is
/// done. Does nothing once its receiver is gone.
class ZQCallback : public ZQObject {
public:
    /// Whether there was somebody and something to call.
    bool call() { return execute(m_data); }
    bool execute() { return execute(m_data); }
    bool execute(const engine::Value& data);
    /// An event in hand need not be looked for again.
    bool execute(const ZQEventPtr& event);
    /// When `store` is set, the data replaces the stored.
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

/// The receiver and one of its operations, which takes an event or any value; then data, or a sender before it all.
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
