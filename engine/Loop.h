#pragma once
#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <string>

#include "engine/Signal.h"

namespace engine {

class Steps;

/// Runs the client frame by frame, in a window or without one, until somebody ends it. There is one.
class Loop {
public:
    /// Makes the world ready: what it is built of is known, and its frames begin with input and network.
    void prepare();
    /// `begin` puts the first things into the empty scene. Answers the program's status.
    int run(const std::function<void()>& begin, Steps* steps = nullptr);

    /// Both take effect after the frame.
    void quit(int status = 0);
    void restart() { restarts_ = true; }

    /// A phone's client goes to the background, or comes back; in between no frame runs and nothing is heard. That of a
    /// desktop goes on while its window is minimised, a few times a second and without drawing.
    void pause(bool paused);
    bool isPaused() const { return paused_; }
    Signal<bool> pauseChanged;

    /// How many times faster than life frames may follow each other when time is made.
    double speed = 1;
    /// Set by the client: the request whose answer it waits for next, by a number of its own; 0 for none.
    std::function<std::int64_t()> unanswered;
    /// Set by the client: goes on with what the player did last, and tells whether that still waits for an answer. The
    /// window is gone by then, and no frame runs.
    std::function<bool()> finish;
    /// Set by the client: what the player sees, for messages to those who cannot.
    std::function<std::string()> inView;
    /// Whether made time may not run faster than life now: somebody outside is still to answer. Each question slows it
    /// for two seconds at most.
    bool waitsForAnswers();

private:
    void end();

    bool prepared_ = false, quits_ = false, restarts_ = false;
    std::atomic<bool> paused_ = false;  // the sound device asks, too
    int status_ = 0;
    std::int64_t asked_ = 0;
    std::chrono::steady_clock::time_point askedSince_;
};

Loop& loop();

}  // namespace engine
