#pragma once
#include <vector>

#include "engine/WeakRef.h"

namespace engine {

/// Calls its listeners in the order in which they were connected; each is an object and one of its member functions. A
/// listener may connect, disconnect or destroy anything meanwhile. Connecting and disconnecting count from the next
/// call on; objects that are gone are skipped at once.
template <class... Args>
class Signal {
public:
    template <class T>
    void connect(T* receiver, void (T::*handler)(Args...)) {
        Listener listener{receiver, static_cast<Handler>(handler)};
        if (!find(listener)) listeners_.push_back(listener);
    }
    template <class T>
    void disconnect(T* receiver, void (T::*handler)(Args...)) {
        Listener listener{receiver, static_cast<Handler>(handler)};
        std::erase_if(listeners_, [&](const Listener& l) { return l == listener || !l.receiver; });
    }
    void clear() { listeners_.clear(); }
    bool empty() const { return listeners_.empty(); }

    void operator()(Args... args) const {
        const auto listeners = listeners_;
        for (const auto& listener : listeners)
            if (Tracked* receiver = listener.receiver) (receiver->*listener.handler)(args...);
    }

private:
    using Handler = void (Tracked::*)(Args...);
    struct Listener {
        WeakRef<Tracked> receiver;
        Handler handler;
        friend bool operator==(const Listener& a, const Listener& b) {
            return a.receiver.get() == b.receiver.get() && a.handler == b.handler;
        }
    };
    bool find(const Listener& listener) const {
        for (const auto& l : listeners_)
            if (l == listener) return true;
        return false;
    }
    std::vector<Listener> listeners_;
};

}  // namespace engine
