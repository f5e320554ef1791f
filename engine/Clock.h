#pragma once
#include <chrono>
#include <cstdint>
#include <string>

namespace engine {

/// The clock of the whole client. It never jumps, and goes on while the machine sleeps. After hold() only advance()
/// moves it: tests and headless runs simulate time that way.
class Clock {
public:
    using Time = std::chrono::nanoseconds;

    /// Time since the process started.
    static Time elapsed();
    /// Local wall-clock time at process start, in milliseconds since 1970.
    static std::int64_t startedAt();

    /// hold() stops following the machine's clock: time goes on from where it is, only by advance(). Before hold(),
    /// advance() does nothing.
    static void hold();
    static void advance(Time span);
    /// Lets advance() also write the simulated time to a file, in milliseconds. The game server follows it, so that it
    /// doesn't run ahead of a client on a busy machine. False if the file can't be opened.
    static bool share(const std::string& file);
};

}  // namespace engine
