// A player presses quickly at the real games, on a fast and on a slow device: no press is lost.
#include "engine/Input.h"
#include "engine/Selectable.h"
#include "engine/Text.h"
#include "engine/Transform.h"
#include "localserver/Server.h"
#include "tests/support/Finger.h"
#include "tests/support/TableHouse.h"

namespace {

/// The parameter is the frame rate, in frames per second.
struct Hands : testing::Test, testing::WithParamInterface<int> {
    // Device and logon are set before the canvas is cloned, because the client starts with it and
    // should find them in place.
    Hands() {
        house.server();
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        startOptions().logon = "guest";
        engine::templates::find("Canvas")->clone();
    }
    // Server and network are polled before the world moves, so what has arrived is seen in the
    // same frame. The clock and the world advance by the same step: 125 ms at 8 frames per second.
    void frame() {
        house.server().poll();
        engine::Network::poll();
        engine::Clock::advance(std::chrono::nanoseconds(1'000'000'000 / GetParam()));
        engine::world().frame(1.f / static_cast<float>(GetParam()));
    }
    // Runs whole frames, rounding up. The 0.001 absorbs rounding errors in the sum: 0.25 s at 8
    // frames per second gives two frames, not a third one.
    void pass(double seconds) {
        for (double passed = 0; passed < seconds - 0.001; passed += 1.0 / GetParam()) frame();
    }
    // Gives up after 60 seconds of game time, which is 480 frames at a rate of 8. A condition that
    // already holds costs no frame.
    bool until(const std::function<bool()>& condition) {
        for (int i = 0; i < 60 * GetParam() && !condition(); ++i) frame();
        return condition();
    }
    /// Waits as long as a player needs to see what is drawn now.
    void look() { pass(0.25 + (GetParam() < 60 ? 1.0 / GetParam() : 0)); }
    /// Presses at once, whether or not the press counts.
    void tap(engine::Vec2 at) {
        // The finger stays down for 0.07 s: five frames at 60 per second, but a single one at 8.
        // The release gets no frame here; the caller's next wait handles it.
        engine::input().press(0, at);
        pass(0.07);
        engine::input().release(0, at);
    }
    static engine::Vec2 place(const std::string& name) { return finger::middle(*engine::Steps::find(name).at(0)); }
    // False if nothing has this name. If something does, it must carry a Selectable.
    static bool isUsable(const char* name) {
        const auto found = engine::Steps::find(name);
        return !found.empty() && found.front()->get<engine::Selectable>()->usable();
    }

    House house;
};

}  // namespace

TEST_P(Hands, LayTenChipsInTwoSeconds) {
    ASSERT_EQ(house.steps(R"(
        wait ZQSLobby 20
        server "still on; table_del all room=roulette_europe.1; table_set 43 room=roulette_europe.1 free=4 bet=500 timebet=60"
        wait roulette_europe/iconCount
        tap roulette_europe
        wait ZQSRoom
        gone ZQSLobby
        tap TableCell/ButtonPlay
        wait RoulettePlayers_4 20
        gone ZQSRoom
        expect Info "Place your bets")"),
              "");
    look();
    // Touches Space10 to Space19 without checking in between whether a chip has landed. A tap with
    // its pause takes 13 frames at 60 per second and 3 at 8.
    for (int i = 0; i < 10; ++i) {
        tap(place("Space" + std::to_string(10 + i)));
        pass(0.13);
    }
    // The ten equal chips add up to 500.00, so one lost press would leave 450.00.
    EXPECT_EQ(house.steps(R"(expect Info "500.00")"), "");
}

TEST_P(Hands, SpinAndStopAsSoonAsTheySeeIt) {
    ASSERT_EQ(house.steps(R"(
        wait ZQSLobby 20
        tap slots
        wait ZQSCategory
        gone ZQSLobby
        tap slots_gusar
        wait SlotsGusar 20
        gone ZQSCategory
        ready btnSpin)"),
              "");
    // Read once and used for both buttons: the stop button appears where the spin button was, as
    // under a finger that doesn't move.
    const auto spin = place("btnSpin");
    for (int i = 0; i < 5; ++i) {
        house.server().control("combination 7");
        ASSERT_TRUE(until([] { return isUsable("btnSpin"); })) << i;
        look();
        tap(spin);
        ASSERT_TRUE(until([] { return isUsable("btnStop"); })) << i;
        look();
        tap(spin);
        // A short wait only. If the press had been lost, the stop button would still be usable
        // while the reels run.
        pass(0.15);
        EXPECT_FALSE(isUsable("btnStop")) << i;
    }
}

INSTANTIATE_TEST_SUITE_P(Pictures, Hands, testing::Values(60, 8), testing::PrintToStringParamName());
