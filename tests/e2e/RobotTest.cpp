/*
 * Plays the client with random input against a local server, one run for each seed from 1 to 6.
 * Each round presses one of the controls that can be reached, sometimes adds a key or a
 * disturbance, and lets time pass. After 150 rounds the player has to find the way home through
 * dialogs and back buttons, and the server must have seen no protocol error. The random choices
 * come from one generator, so an added, dropped or moved call of upTo() changes what each seed
 * plays.
 */
#include <random>

#include "app/StartOptions.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "localserver/Server.h"
#include "tests/support/Finger.h"
#include "tests/support/House.h"

namespace {

/// A player who presses anything at random, while connections break and the phone sleeps. The output lists the presses.
struct Robot : testing::TestWithParam<int> {
    Robot() : luck(static_cast<unsigned>(GetParam())) {
        house.server();
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        engine::templates::find("Canvas")->clone();
    }

    // Gives 0 to `most`, both included. So upTo(9) has ten outcomes: it counts as true in about
    // nine of ten calls, and !upTo(9) in one.
    int upTo(int most) { return static_cast<int>(luck() % static_cast<unsigned>(most + 1)); }

    void press(engine::Object& object) {
        const engine::Vec2 at = finger::middle(object);
        const int finger = upTo(9) ? 0 : 1;
        said("press {}/{}", object.parent() ? object.parent()->name() : "", object.name());
        engine::input().press(finger, at);
        // Most presses are short taps. One in ten is held for 0 to 2 seconds.
        house.run(upTo(9) ? 0.05 : upTo(20) / 10.0);
        // One press in ten becomes a drag of up to 400 units each way, in four moves with a frame
        // after each.
        if (!upTo(9)) {
            const engine::Vec2 away(upTo(800) - 400, upTo(800) - 400);
            for (int i = 1; i <= 4; ++i) {
                engine::input().move(finger, at + away * (static_cast<float>(i) / 4));
                house.frame();
            }
            engine::input().release(finger, at + away);
        } else {
            engine::input().release(finger, at);
        }
    }
    void key(engine::Key key) {
        said("key {}", static_cast<int>(key));
        engine::input().key(key, true);
        house.frame();
        engine::input().key(key, false);
    }
    void disturb() {
        static const char* const disturbances[] = {
            R"(server "drop")",           R"(server "drop")",
            "key pause\nkey resume",      R"(server "late 1500 times=3")",
            R"(server "balance 100")",    R"(server "message Good evening, everybody!")",
            R"(server "silent times=1")", R"(server "error 1 times=1")"};
        // "drop" stands in the list twice, so it comes up in two of eight cases.
        const char* what = disturbances[upTo(std::size(disturbances) - 1)];
        said("{}", what);
        EXPECT_EQ(house.steps(what), "");
    }
    template <class... Values>
    void said(fmt::format_string<Values...> text, Values&&... values) {
        fmt::print("{:.1f} {}\n", std::chrono::duration<double>(engine::Clock::elapsed()).count(),
                   fmt::format(text, std::forward<Values>(values)...));
        // If the client crashes, the presses that led there have already been written.
        std::fflush(stdout);
    }

    /// Whether the lobby or the entrance is in view, with nothing over it.
    static bool isHome() {
        return !finger::reached(engine::Steps::find("blackjack_sixdeck")).empty() ||
               !finger::reached(engine::Steps::find("QuickButton")).empty();
    }

    std::mt19937 luck;
    House house;
};

TEST_P(Robot, AlwaysFindsAWayOn) {
    startOptions().logon = "guest";
    for (int i = 0; i < 150; ++i) {
        if (const auto all = finger::controls(); !all.empty()) {
            auto& chosen = *all[static_cast<std::size_t>(upTo(static_cast<int>(all.size()) - 1))];
            // A player who goes back each time would see few scenes.
            if (chosen.name() != "backButton" || !upTo(3)) press(chosen);
        }
        // A key comes in about one round of 16, and two times in three it is Back.
        if (!upTo(15)) key(upTo(2) ? engine::Key::Back : engine::Key::Return);
        if (!upTo(30)) disturb();
        house.run(upTo(3) ? 0.1 : upTo(40) / 10.0);
        // Only rounds 0, 50 and 100 go on to the check, which may wait up to 90 seconds for a
        // control.
        if (i % 50) continue;
        ASSERT_TRUE(house.until([] { return !finger::controls().empty(); }, 90)) << "nothing can be pressed";
    }
    said("home");
    for (int i = 0; i < 40 && !house.until(isHome, 6); ++i) {
        std::vector<engine::Object*> back;
        // The order of the names is the order of preference: a dialog is refused or closed before
        // a scene is left.
        for (const char* name : {"noButton", "closeButton", "buttonOk", "backButton"})
            for (auto* button : finger::reached(engine::Steps::find(name))) back.push_back(button);
        back.empty() ? key(engine::Key::Back) : press(*back.front());
    }
    EXPECT_TRUE(house.until(isHome, 60)) << "no way home; " << house.steps("wait Home 0");
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Seeds, Robot, testing::Range(1, 7), testing::PrintToStringParamName());

}  // namespace
