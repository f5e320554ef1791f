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

constexpr int madeRate = 60;      // frames for a made second
constexpr double usualRate = 66;  // a little above most screens', which hold us back by themselves
constexpr double hiddenRate = 10;

/// How long a client whose window is gone waits for its last answers, and the next one for it. On a line of two seconds
/// there and back a name and a password take five.
constexpr std::chrono::seconds longestEnd(10);

volatile std::sig_atomic_t told = 0;  // to end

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
        // Until the client before this one is done, what it keeps is not yet as it will be.
        if (!begun && !(isDataFolderHeld() && frameBegan - started < longestEnd)) {
            begin();
            begun = true;
            last = Clock::elapsed();
        }
        if (!Screen::poll() || told) quit();
        const bool wasHidden = std::exchange(hidden, !made && !Screen::visible());
        // Whoever holds something lets go of it unheard.
        if (const auto* held = hidden && !wasHidden ? input().pointer() : nullptr) input().cancel(held->id);
        if (hidden != wasHidden && deviceInfo().kind == DeviceInfo::Kind::Phone) pause(hidden);
        if (made) Clock::advance(std::chrono::nanoseconds(1'000'000'000 / madeRate));
        if (paused_) {
            Network::poll();  // what was said last still has to leave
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
    input().focus(nullptr);  // who closes the window has come to the end of his line
    if (finish && finish()) {
        const DataFolderHold hold;
        Screen::hide();
        paused_ = true;  // nothing sounds any more
        setAddressOpener([](const std::string&) { return false; });
        // These end it at once. The terminal doesn't: many close the window first, and the terminal after it.
        for (const int again : {SIGINT, SIGTERM}) std::signal(again, SIG_DFL);
        for (const auto began = Life::now(); finish() && Life::now() - began < longestEnd;) {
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
