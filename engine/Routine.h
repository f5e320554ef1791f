#pragma once
#include <coroutine>
#include <exception>
#include <type_traits>
#include <utility>

namespace engine {

/// Something that a routine waits for. The compiler destroys temporaries of a co_await expression twice, so everything
/// that can be awaited is trivially destructible and takes named arguments: `auto r = get(url); co_await finished(r);`.
/// Never write co_await inside ?:.
struct Wait {
    enum Kind { Frame, EndOfFrame, GameTime, Subject };
    Kind kind = Frame;
    double seconds = 0;
    const void* subject = nullptr;
    bool (*ready)(const void*) = nullptr;

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> routine) const noexcept {
        routine.promise().wait = *this;
    }
    void await_resume() const noexcept {}
};
static_assert(std::is_trivially_destructible_v<Wait>);

inline Wait nextFrame() {
    return {};
}
inline Wait endOfFrame() {
    return {.kind = Wait::EndOfFrame};
}
inline Wait seconds(double seconds) {
    return {.kind = Wait::GameTime, .seconds = seconds};
}
/// Waits until `subject.done()`. The subject is a named object that outlives the wait.
template <class T>
Wait finished(const T& subject) {
    return {.kind = Wait::Subject, .subject = &subject, .ready = [](const void* s) {
                return static_cast<const T*>(s)->done();
            }};
}

template <class T>
Wait finished(const T&&) = delete;  // a temporary would be gone before it is looked at

/// A resumable operation of a component, started by Component::run. It is a member function, not a lambda, and takes
/// its parameters by value.
class Routine {
public:
    struct promise_type {
        Wait wait;

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { std::terminate(); }
    };

    Routine(Routine&& other) noexcept : routine_(std::exchange(other.routine_, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(routine_, other.routine_);
        return *this;
    }
    ~Routine() {
        if (routine_) routine_.destroy();
    }

    bool done() const { return !routine_ || routine_.done(); }

private:
    friend class World;
    explicit Routine(std::coroutine_handle<promise_type> routine) : routine_(routine) {}
    std::coroutine_handle<promise_type> routine_;
};

}  // namespace engine
