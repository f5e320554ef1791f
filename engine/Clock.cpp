/*
 * Keeps one time for the whole process in a single State. elapsed() follows the machine until
 * hold() freezes it; nothing here sets `held` back, so from then on it returns the stored `made`,
 * which advance() moves forward. share() gives advance() a file to write to and has no effect on
 * real time.
 */
#include "engine/Clock.h"

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <ctime>

namespace engine {
namespace {

Clock::Time measured() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec);
}

std::int64_t localNow() {
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    tm local{};
    localtime_r(&now.tv_sec, &local);
    return (std::int64_t{now.tv_sec} + local.tm_gmtoff) * 1000 + now.tv_nsec / 1'000'000;
}

struct State {
    Clock::Time start = measured();
    std::int64_t startedAt = localNow();
    // Read by other threads, too.
    std::atomic<bool> held = false;
    std::atomic<Clock::Time> made = Clock::Time(0);
    int shared = -1;
};

State& state() {
    static State state;
    return state;
}

// Makes the State during static initialization, so that both start times are taken then and not at
// the first call.
const State& atProcessStart = state();

}  // namespace

Clock::Time Clock::elapsed() {
    return state().held ? state().made.load() : measured() - state().start;
}

std::int64_t Clock::startedAt() {
    return state().startedAt;
}

void Clock::hold() {
    // Has to come before `held`: a thread that sees `held` set then finds the frozen time, not 0.
    state().made = elapsed();
    state().held = true;
}

void Clock::advance(Time span) {
    if (!state().held || span <= Time::zero()) return;
    state().made = state().made.load() + span;
    if (state().shared < 0) return;
    const std::int64_t now = std::chrono::duration_cast<std::chrono::milliseconds>(elapsed()).count();
    if (pwrite(state().shared, &now, sizeof now, 0) != sizeof now) state().shared = -1;
}

bool Clock::share(const std::string& file) {
    state().shared = open(file.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
    return state().shared >= 0;
}

}  // namespace engine
