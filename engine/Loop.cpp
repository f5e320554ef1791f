#include "engine/Loop.h"

#include <csignal>
#include <cstdio>
#include <thread>

#include "engine/Clock.h"
#include "engine/Http.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Screen.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "engine/World.h"

namespace engine {
namespace {

using Life = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

constexpr int madeRate = 60;      // frames in a second of simulated time
constexpr double usualRate = 66;  // frames a second; a little above most screens, which then set the pace themselves
constexpr double hiddenRate = 10;

/// How long a client whose window is gone waits for its last answers, and how long the next client waits for it. With
/// two seconds from each request to its answer, saving a name and a password takes five.
constexpr std::chrono::seconds longestEnd(10);

volatile std::sig_atomic_t told = 0;  // whether a signal has told the client to end

}  // namespace

Loop& loop() {
    static Loop* loop = new Loop;
    return *loop;
}

void Loop::prepare() {
    if (std::exchange(prepared_, true)) return;
    templates::scan();
    sprites::scan();
    world().addPoll([] { Network::poll(); });
}

int Loop::run(const std::function<void()>& begin, Steps* steps) {
    // Ctrl+C and a closed terminal end the client, unless nohup was to prevent that.
    for (const int end : {SIGHUP, SIGINT, SIGTERM})
        if (std::signal(end, SIG_IGN) != SIG_IGN) std::signal(end, [](int) { told = 1; });
    const bool made = deviceInfo().headless;
    if (made) Clock::hold();
    prepare();
    Clock::Time last = Clock::elapsed();
    bool begun = false, hidden = false;
    const auto started = Life::now();
    for (;;) {
        const auto frameBegan = Life::now();
        // The client before this one may still be saving its data. Wait for that, but no longer than `longestEnd`.
        if (!begun && !(isDataFolderHeld() && frameBegan - started < longestEnd)) {
            begin();
            begun = true;
            last = Clock::elapsed();
        }
        if (!Screen::poll() || told) quit();
        const bool wasHidden = std::exchange(hidden, !Screen::visible());
        // Hiding the window cancels the press.
        if (const auto* held = hidden && !wasHidden ? input().pointer() : nullptr) input().cancel(held->id);
        if (hidden != wasHidden && deviceInfo().kind == DeviceInfo::Kind::Phone) pause(hidden);
        if (made) Clock::advance(std::chrono::nanoseconds(1'000'000'000 / madeRate));
        if (paused_) {
            Network::poll();  // the last requests still have to leave
        } else {
            const Clock::Time now = Clock::elapsed();
            world().frame(static_cast<float>(Seconds(now - std::exchange(last, now)).count()));
            if (!made && !hidden) Screen::draw();
        }
        if (steps) steps->update();
        if (steps && steps->failed()) {
            std::fprintf(stderr, "%s\n", steps->failure().c_str());
            quit(1);
        } else if (steps && steps->done() && (made || steps->quits())) {
            quit();
        }
        if (quits_) break;
        if (std::exchange(restarts_, false)) {
            world().clear();
            begun = false;
        }
        double rate = world().frameRate() > 0 ? world().frameRate() : usualRate;
        if (made)
            rate = madeRate * (waitsForAnswers() ? 1 : speed);
        else if (paused_ || hidden)
            rate = hiddenRate;
        std::this_thread::sleep_until(frameBegan + std::chrono::duration_cast<Life::duration>(Seconds(1 / rate)));
    }
    end();
    return status_;
}

void Loop::end() {
    input().focus(nullptr);  // closing the window also ends what the player is typing
    const auto unfinished = [this] {
        const bool waits = finish && finish();
        return waits || credentials::isBusy();
    };
    if (unfinished()) {
        const DataFolderHold hold;
        Screen::hide();
        paused_ = true;  // silences all sounds
        setAddressOpener([](const std::string&) { return false; });
        // From now on these signals end the client at once. SIGHUP doesn't: many people close the window first, and the
        // terminal after it.
        for (const int again : {SIGINT, SIGTERM}) std::signal(again, SIG_DFL);
        for (const auto began = Life::now(); unfinished() && Life::now() - began < longestEnd;) {
            constexpr std::chrono::milliseconds pause(10);
            std::this_thread::sleep_for(pause);
            if (deviceInfo().headless) Clock::advance(pause);
            Network::poll();
        }
    }
    world().clear();
}

void Loop::quit(int status) {
    quits_ = true;
    status_ = std::max(status_, status);
}

void Loop::pause(bool paused) {
    if (paused == paused_) return;
    paused_ = paused;
    pauseChanged(paused);
}

bool Loop::waitsForAnswers() {
    const std::int64_t asked = unanswered ? unanswered() : 0;
    if (asked && asked != asked_) {
        asked_ = asked;
        askedSince_ = Life::now();
    }
    return Network::waiting() || (asked && Life::now() - askedSince_ < std::chrono::seconds(2));
}

}  // namespace engine
