#pragma once
#include <chrono>
#include <cstdint>
#include <string>

namespace engine {

/// The one clock. It never steps, counts time asleep, and can be held so that only advance() moves it (tests and
/// headless runs make their time).
class Clock {
public:
    using Time = std::chrono::nanoseconds;

    /// Time since the process started.
    static Time elapsed();
    /// Local wall-clock time in milliseconds, read once at process start.
    static std::int64_t startedAt();

    /// Stops following the machine's clock; time goes on from where it is, by advance() only.
    static void hold();
    static void advance(Time span);
    /// Time that is made is written there, too, in milliseconds: for a game server that must not run ahead of a client
    /// on a busy machine.
    static bool share(const std::string& file);
};

}  // namespace engine
