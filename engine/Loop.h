#pragma once
#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <string>

#include "engine/Signal.h"

namespace engine {

class Steps;

/// Runs the client frame by frame, in a window or without one, until quit(). There is one.
class Loop {
public:
    /// Finds the templates and sprites, and lets every frame begin with network traffic. Calling it again does nothing.
    void prepare();
    /// Runs until quit(), and returns the program's exit status. `begin` fills the empty scene, at the start and after
    /// each restart().
    int run(const std::function<void()>& begin, Steps* steps = nullptr);

    /// Both take effect after the frame.
    void quit(int status = 0);
    void restart() { restarts_ = true; }

    /// To be called with true when a phone's client goes into the background, and with false when it returns. In
    /// between no frame runs and nothing sounds. A desktop's client isn't paused while its window is minimised: it goes
    /// on a few times a second, without drawing.
    void pause(bool paused);
    bool isPaused() const { return paused_; }
    Signal<bool> pauseChanged;

    /// How many times faster than real time frames may follow each other when time is simulated.
    double speed = 1;
    /// Set by the client: returns the number of the request whose answer it waits for next; 0 if there is none.
    std::function<std::int64_t()> unanswered;
    /// Set by the client: sends what the player did last, and returns whether that still waits for an answer. It is
    /// called again and again after the last frame; from the second call on the window is gone.
    std::function<bool()> finish;
    /// Set by the client: names what is in view, for the messages of failed steps.
    std::function<std::string()> inView;
    /// Whether an answer from outside is due, so that simulated time must not run faster than real time. Each question
    /// slows it for two seconds at most.
    bool waitsForAnswers();

private:
    void end();

    bool prepared_ = false, quits_ = false, restarts_ = false;
    std::atomic<bool> paused_ = false;  // atomic, since the sound device's thread reads it
    int status_ = 0;
    std::int64_t asked_ = 0;
    std::chrono::steady_clock::time_point askedSince_;
};

Loop& loop();

}  // namespace engine
