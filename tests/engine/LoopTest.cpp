/*
 * Runs the engine loop with a scene built around one counting component and checks when the loop
 * begins, restarts, pauses and ends. Each test puts a callback into Ticker::then, hands run() a
 * function that builds the scene, and steers the loop from inside the frames, often by frame
 * number. run() returns once that callback has asked the loop to quit or raised a signal. Ticker's
 * counters are static, so they outlive the component that a restart destroys, and the expected
 * numbers assume that they start at zero.
 */
#include "engine/Loop.h"

#include <SDL.h>

#include <csignal>

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Clock.h"
#include "engine/Http.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Screen.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "tests/support/House.h"

namespace {

/// Counts frames, also across restarts of the scene, and calls `then` in each.
class Ticker : public engine::Component {
public:
    static inline int frames, ended;
    static inline std::function<void()> then;

protected:
    void engineUpdate() override {
        ++frames;
        if (then) then();
    }
    void engineDestroyed() override { ++ended; }
};
const engine::Class<Ticker> declaration("Ticker");

struct LoopTest : testing::Test {
    LoopTest() { engine::loop().speed = 50; }
    static void begin() { engine::Object::make("ticker")->add<Ticker>(); }
    House house;
};

TEST_F(LoopTest, EndsAndBeginsAnewAfterTheFrame) {
    Ticker::then = [] {
        // Frame 5 still runs to its end after restart(), so `ended` is 0 in frames 1 to 5 and 1 in
        // frames 6 to 8; the end of run() makes it 2. A single child in each frame shows that the
        // old scene is gone before the next one is built.
        if (Ticker::frames == 5) engine::loop().restart();
        if (Ticker::frames == 8) engine::loop().quit(3);
        EXPECT_EQ(engine::world().scene().children().size(), 1u);
        EXPECT_EQ(Ticker::ended, Ticker::frames > 5);
    };
    const auto before = engine::Clock::elapsed();
    EXPECT_EQ(engine::loop().run(begin), 3);
    EXPECT_EQ(Ticker::frames, 8);
    EXPECT_EQ(Ticker::ended, 2);
    // Each of the 8 frames moves the clock by 1/60 s, whatever speed the fixture sets, and the
    // restart doesn't turn it back.
    EXPECT_NEAR(std::chrono::duration<double>(engine::Clock::elapsed() - before).count(), 8 / 60.0, 1e-6);
}

TEST_F(LoopTest, TheTerminalEndsTheClientButNotWhatItStillFinishes) {
    Ticker::then = [] { std::raise(SIGINT); };
    int finishing = 3;
    // The loop calls this until it returns false: 3 becomes 2, 1 and 0, so three calls, and the
    // hangup raised in each must not kill the process.
    engine::loop().finish = [&] {
        std::raise(SIGHUP);
        return --finishing > 0;
    };
    EXPECT_EQ(engine::loop().run(begin), 0);
    EXPECT_EQ(finishing, 0);
    std::signal(SIGHUP, SIG_IGN);  // as nohup does
    engine::loop().run(begin);
    // std::signal returns the handler it replaces, so this both checks that run() left an ignored
    // signal ignored and restores the default.
    EXPECT_EQ(std::signal(SIGHUP, SIG_DFL), SIG_IGN);
}

TEST_F(LoopTest, TheClientBeginsOnceTheOneBeforeHasFinished) {
    auto before = std::make_unique<engine::DataFolderHold>();
    int frames = 0;
    engine::world().addPoll([&] {
        // Polls already run while the loop waits for the hold. The fifth one releases it, and the
        // client must begin before a sixth.
        if (++frames == 5) before.reset();
    });
    Ticker::then = [] { engine::loop().quit(); };
    EXPECT_EQ(engine::loop().run([&] {
        EXPECT_EQ(frames, 5);
        begin();
    }),
              0);
    EXPECT_EQ(Ticker::frames, 1);
}

TEST_F(LoopTest, TheWholeClientBeginsAnew) {
    house.server();
    Ticker::then = [] {
        if (Ticker::frames == 100) engine::loop().restart();
        if (Ticker::frames == 200) engine::loop().quit();
    };
    int begun = 0;
    const auto beginClient = [&] {
        // In the second call this shows that the restart has removed the first application before
        // the next one begins.
        EXPECT_FALSE(ZQApplication::app());
        engine::templates::find("Canvas")->clone();
        begin();
        ++begun;
    };
    EXPECT_EQ(engine::loop().run(beginClient), 0);
    EXPECT_EQ(begun, 2);
    EXPECT_FALSE(ZQApplication::app());
}

/// Sends a request when the client is paused, and ends the pause when the answer comes.
struct Sleeper : engine::Tracked {
    Sleeper() { engine::loop().pauseChanged.connect(this, &Sleeper::onPause); }
    void onPause(bool paused) {
        told += paused ? "sleeps " : "wakes ";
        (paused ? before : after) = Ticker::frames;
        if (!paused) return;
        last = engine::HttpRequest::make("GET", "http://127.0.0.1:1/");  // nobody listens there
        // The failed connection also arrives in onAnswer, so waking up needs no server.
        last->send(this, &Sleeper::onAnswer);
    }
    void onAnswer(engine::HttpRequest&) { engine::loop().pause(false); }
    std::shared_ptr<engine::HttpRequest> last;
    std::string told;
    int before = 0, after = 0;
};

TEST_F(LoopTest, NoFrameRunsInTheBackgroundButRequestsLeave) {
    const Sleeper sleeper;
    Ticker::then = [&] {
        // `after` stays 0 until the pause ends, and by then at least one frame has been counted,
        // so it doubles as a flag.
        if (sleeper.after) engine::loop().quit();
    };
    engine::Steps steps("wait Ticker\nkey pause\nwait Nothing", "steps");
    EXPECT_EQ(engine::loop().run(begin, &steps), 0);
    EXPECT_EQ(sleeper.told, "sleeps wakes ");
    EXPECT_EQ(sleeper.before, sleeper.after);
}

TEST_F(LoopTest, OnlyAPhoneSleepsWhileItsWindowIsHidden) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::deviceInfo().headless = false;
    ASSERT_TRUE(engine::Screen::open({"test", 100, 100, false}));
    SDL_Window* window = SDL_GetWindowFromID(1);
    SDL_HideWindow(window);
    const Sleeper sleeper;
    Ticker::then = [&] {
        // The window is hidden from the start, yet frames 1 to 3 must run, as the device isn't a
        // phone yet. It is shown again when the kind changes, so the one pause comes from hiding
        // it in frame 6.
        if (Ticker::frames == 3) {
            SDL_ShowWindow(window);
            engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        }
        if (Ticker::frames == 6) SDL_HideWindow(window);
        if (sleeper.after) engine::loop().quit();
    };
    EXPECT_EQ(engine::loop().run(begin), 0);
    EXPECT_EQ(sleeper.told, "sleeps wakes ");
    EXPECT_EQ(sleeper.before, 6);
    engine::Screen::close();
}

TEST_F(LoopTest, MinimisingTheWindowCancelsThePress) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::deviceInfo().headless = false;
    ASSERT_TRUE(engine::Screen::open({"test", 100, 100, false}));
    Ticker::then = [&] {
        if (Ticker::frames == 1) engine::input().press(0, {5, 5});
        if (Ticker::frames == 3) {
            // The press is still held here and the test never releases it, so the empty pointer
            // after run() is due to hiding the window.
            EXPECT_TRUE(engine::input().pointer());
            SDL_HideWindow(SDL_GetWindowFromID(1));
        }
        if (Ticker::frames == 6) engine::loop().quit();
    };
    EXPECT_EQ(engine::loop().run(begin), 0);
    EXPECT_FALSE(engine::input().pointer());
    engine::Screen::close();
}

}  // namespace
