// A random player bets on whatever a roulette table offers. The table must show what follows from the rules and from
// the server's data.
#include <random>

#include "core/ZQCommon.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "engine/Selectable.h"
#include "engine/Transform.h"
#include "games/roulette/ChipStack.h"
#include "games/roulette/Wheel.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQVRoulette.h"
#include "games/roulette/ZQVRouletteBetSpace.h"
#include "tests/support/TableHouse.h"

namespace {

using namespace ZQ::Game::Roulette;
using Content::ChipStack;
using Stakes = std::map<std::int32_t, std::int32_t>;  // units by place

// Base of all roulette tests here. It seats the player and offers random presses and a fully
// checked round. The parameter seeds the random numbers, but derived fixtures may also read it as
// a pause or as the number of a track.
struct RouletteRobot : TableHouse, testing::WithParamInterface<unsigned> {
    RouletteRobot() : TableHouse("roulette_europe", "RouletteGame") {}
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(TableHouse::SetUp());
        luck.seed(GetParam());
        // The table is set up before the player sits down, so the first view of it already has
        // these limits and times.
        house.server().control("balance 1000000; table_set 41 timebet=7 free=2 bet=500; offers 400");
        ASSERT_EQ(house.steps(sit), "");
        ASSERT_TRUE(house.until([this] { return isSeen("RoulettePlayers_4") && model(); }, 30));
    }

    // Null while no roulette table is open, for instance after the connection was cut. A new
    // connection may bring a new model, so tests ask again instead of keeping the pointer.
    ZQMRoulette* model() const { return dynamic_cast<ZQMRoulette*>(game()); }
    // Both ends are included: `upTo(5)` gives 0 to 5. Callers with a list must make sure that it
    // isn't empty before they pass its size less one.
    std::size_t upTo(std::size_t most) { return luck() % (most + 1); }

    /// Presses a random place of the felt, or now and then a coin or a button.
    void press() {
        std::vector<engine::Object*> offered;
        // Of the six values 0 picks the coins, 1 the buttons and the other four the felt, so about
        // two presses in three are bets.
        const std::size_t what = upTo(5);
        for (auto* root : engine::Steps::find(what == 0 ? "Coins" : what == 1 ? "Buttons" : "Fields")) {
            for (auto* control : root->findAll<engine::Selectable>(false))
                if (control->usable()) offered.push_back(&control->object());
            for (auto* space : root->findAll<Content::ZQVRouletteBetSpace>()) offered.push_back(&space->object());
        }
        // Nothing may be on offer, for example while all buttons are locked. Then this turn passes
        // without a press.
        if (!offered.empty()) press(*offered[upTo(offered.size() - 1)]);
    }
    void press(const engine::Object& what) {
        const engine::Vec2 at = what.transform().bounds().center();
        // The frame between press and release lets the game see the finger go down. The release is
        // handled by whichever frame the caller runs next.
        engine::input().press(0, at);
        house.frame();
        engine::input().release(0, at);
    }

    // Reads a seat's bets from the server's book, in units and not in money: "20:5,18:4" becomes 5
    // units on place 20 and 4 on place 18.
    Stakes staked(int seat) {
        Stakes stakes;
        for (const auto& stake :
             ZQCommon::stringToArray(book(seat).child("place").child("game").attribute("stakes").value(), ",")) {
            const auto pair = ZQCommon::stringToArray(stake, ":");
            stakes[ZQCommon::stringToInt(pair.at(0))] = ZQCommon::stringToInt(pair.at(1));
        }
        return stakes;
    }

    /// The texts on the chips of a place.
    static std::set<std::string> sumsOn(const ChipStack& chips) {
        // A set, because two players with equal stakes on one place have the same text.
        // `playRound` builds its expected sums in the same way.
        std::set<std::string> sums;
        for (const auto* text : chips.object().findAll<engine::Text>()) sums.insert(text->text());
        return sums;
    }

    // The model is checked in each frame, since it can be missing while a connection is being
    // restored.
    bool until(ZQMRoulette::ZQRouletteState state, double pause) {
        return house.until([&] { return model() && model()->m_state == state; }, pause);
    }

    /// Bets until the ball runs. Then the chips on the felt must be those that the server has, and the wins must be
    /// paid.
    void playRound() {
        // Presses come 0.1 to 0.5 seconds apart. The limit of 400 ends the loop if the bets don't
        // close, and the assertion below then reports it.
        for (int i = 0; i < 400 && !(model() && model()->m_state == ZQMRoulette::ZQRouletteStateBetStop); ++i) {
            press();
            house.run(0.1 * static_cast<double>(1 + upTo(4)));
        }
        ASSERT_TRUE(model() && model()->m_state == ZQMRoulette::ZQRouletteStateBetStop);
        const auto my = model()->seatMy();
        ASSERT_TRUE(my);
        // Competitions can pay a prize during the round. It is taken off before and after, so only
        // the table's own payments are compared.
        const auto prizes = [this] { return std::stoll(house.server().control("prizes")); };  // from competitions
        // The stakes have already left the balance at this point, which is why only the wins are
        // added to it later.
        const std::int64_t before = money() - prizes();
        const std::int32_t number = model()->m_numberLastOnRoulette;
        std::map<int, Stakes> lies;
        // Read after the bets have closed, so no chip is on its way any more and both sides can be
        // compared exactly.
        for (int seat = 1; seat <= 4; ++seat) lies[seat] = staked(seat);
        std::int64_t wins = 0, bets = 0;
        for (const auto& [id, place] : model()->m_desc.positions()) {
            const auto shown = model()->stakes(id);
            // The model's list counts seats from 0, the server from 1.
            for (int seat = 1; seat <= 4; ++seat) EXPECT_EQ(shown[static_cast<std::size_t>(seat - 1)], lies[seat][id]);
            const auto& chips = *ZQVRoulettePrefabs::self()->space(id)->m_chipStack;
            const std::int64_t mine = chips.getValueMy();
            EXPECT_EQ(mine, lies[my->m_id()][id]) << "at place " << id;
            std::set<std::string> sums;
            for (auto& [seat, stakes] : lies)
                if (stakes[id]) sums.insert(ZQCommon::moneyFormattedPokerShort(std::int64_t{stakes[id]} * 5));
            EXPECT_EQ(sumsOn(chips), sums) << "at place " << id;
            bets += mine;
            // The return includes the stake. 10 units on one number bring 360, on two numbers 180,
            // on eighteen 20. Multiplying before dividing keeps the fraction from being lost too
            // early.
            if (place.covers(number)) wins += mine * 36 / std::ssize(place.m_cells);
        }
        ASSERT_TRUE(house.until([&] { return model()->m_state == ZQMRoulette::ZQRouletteStateSpinStop; }, 20));
        EXPECT_EQ(my->m_lastBet, bets);
        EXPECT_EQ(my->m_lastWin, wins);
        // A unit is 500 in the balance, as set by bet=500: a win of 360 units adds 180000.
        EXPECT_EQ(money() - prizes(), before + wins * 500) << "the ball fell on " << number;
        // Wins are paid before the show is over, so the ball can be compared only after this wait.
        ASSERT_TRUE(house.until([&] { return !model()->isOnShow(); }, 20));
        EXPECT_EQ(engine::Steps::find("RouletteGame").front()->find<Content::Wheel>()->numberAtBall(), number);
        won += wins > 0;
    }

    std::mt19937 luck;
    int won = 0;
};

TEST_P(RouletteRobot, IsPaidByTheRules) {
    for (int round = 0; round < 100 && !HasFailure(); ++round) playRound();
    // Without a fair number of wins the checks of the payments would prove little.
    EXPECT_GT(won, 10);
    EXPECT_EQ(ZQApplication::app()->session()->balance(), money());
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(Seeds, RouletteRobot, testing::Values(1u), testing::PrintToStringParamName());

struct RouletteTouch : RouletteRobot {};
// The parameter is the pause between presses in tenths of a second. Ten places are pressed, then
// the connection is cut, and ten others follow in the same round.
TEST_P(RouletteTouch, TenNumbersGetTenChips) {
    house.server().control("table_set 41 timebet=60; offers 700");
    // Waiting for the end of one betting time and then for the start of the next gives the test a
    // whole one, not the rest of one that is already running.
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStop, 60));
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStart, 60));
    for (const bool broken : {false, true}) {
        if (broken) {
            house.server().control("drop");
            house.run(3);
            ASSERT_TRUE(house.until([this] { return isOnline() && isSeen("RoulettePlayers_4") && model(); }, 40));
        }
        ASSERT_TRUE(house.until([this] { return model()->canAdd(); }, 20));
        for (int number = 1; number <= 10; ++number) {
            // The first pass uses places 2 to 11 and the second 12 to 21. They don't overlap, so
            // 20 places at the end show that the first ten outlived the break.
            press(ZQVRoulettePrefabs::self()->space(number + (broken ? 11 : 1))->object());
            house.run(0.1 * GetParam());
        }
        // The server's book is complete only when no chip is waiting to be sent or confirmed.
        ASSERT_TRUE(house.until([this] { return !model()->m_chips.isBusy(); }, 20));
        const Stakes stakes = staked(model()->seatMy()->m_id());
        EXPECT_EQ(stakes.size(), broken ? 20u : 10u);
        // A press that was counted twice would show as 20 units.
        for (const auto& [place, units] : stakes) EXPECT_EQ(units, 10) << place;
        EXPECT_EQ(ZQApplication::app()->session()->balance(), money());
    }
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(TenthsOfASecond, RouletteTouch, testing::Values(1u, 3u, 5u),
                         testing::PrintToStringParamName());

/// "Spin" may be pressed before a slow server has confirmed the bet: it is sent as soon as that has happened.
struct RouletteHaste : RouletteRobot {};
TEST_P(RouletteHaste, SpinsRightAfterAChipAndAfterRepeat) {
    house.server().control("table_set 41 timebet=60 free=4; offers 700");
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStop, 60));
    for (const char* bet : {"tap Space18", "ready Buttons/repeat\ntap Buttons/repeat"}) {
        ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStart, 60));
        ASSERT_TRUE(house.until([this] { return model()->canAdd(); }, 20));
        ASSERT_EQ(house.steps(bet + std::string("\ntap Buttons/spin")), "");
        // Makes sure that the case is really met: the bet must still be unconfirmed when the
        // button has been pressed.
        EXPECT_FALSE(model()->isSettled());
        // Ten seconds are far less than the 60 of the betting time, so it is the button that
        // closes the bets and not the clock.
        ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStop, 10)) << bet;
    }
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}
TEST_P(RouletteHaste, SpinsByTheSpaceBar) {
    house.server().control("table_set 41 timebet=60 free=4");
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStop, 60));
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStart, 60));
    ASSERT_TRUE(house.until([this] { return model()->canAdd(); }, 20));
    ASSERT_EQ(house.steps("tap Space18\nready Buttons/spin"), "");
    // Only the key going down is sent; the spin must not depend on its release.
    engine::input().key(engine::Key::Space, true);
    EXPECT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStop, 10));
}
INSTANTIATE_TEST_SUITE_P(Seeds, RouletteHaste, testing::Values(1u), testing::PrintToStringParamName());

/// With the shortest and the longest track of the ball.
struct RoulettePace : RouletteRobot {};
// The parameter chooses the track. It is set when the bets have closed, and one more full round is
// awaited so that the measured spin surely uses it.
TEST_P(RoulettePace, TheNextBetsOpenSoonAfterTheNumberAndLastTheirTime) {
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStop, 60));
    Content::Wheel::nextTrack = static_cast<int>(GetParam());
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStart, 60) && until(ZQMRoulette::ZQRouletteStateBetStop, 60));
    // Measures on the engine's clock, which gives game time however fast the test itself runs.
    const auto timeUntil = [this](const std::function<bool()>& happens) {
        const auto before = engine::Clock::elapsed();
        EXPECT_TRUE(house.until(happens, 60));
        return std::chrono::duration<double>(engine::Clock::elapsed() - before).count();
    };
    ASSERT_TRUE(house.until([this] { return !model()->m_isWheelSpin; }, 20));
    EXPECT_EQ(model()->waitsFor(), "") << "the number has only just fallen";
    EXPECT_LT(timeUntil([this] { return model()->canAdd(); }), 3.6);
    // SetUp gave the table a betting time of 7 seconds. Counted from the first moment a chip can
    // be laid, nearly all of it must be left.
    EXPECT_GT(timeUntil([this] { return model()->m_state == ZQMRoulette::ZQRouletteStateBetStop; }), 6.9);
}
INSTANTIATE_TEST_SUITE_P(Tracks, RoulettePace, testing::Values(3u, 2u), testing::PrintToStringParamName());

struct RouletteBreak : RouletteRobot {};
// The losing number 5 keeps the bet on Space18 from paying. After the break the chosen coin must
// still be selected, and repeating must again stake 25.
TEST_P(RouletteBreak, ChangesNeitherTheCoinNorWhatRepeatBets) {
    house.server().control("table_set 41 timebet=30; number 5");
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStop, 60));
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStart, 60));
    ASSERT_EQ(house.steps("tap Coins/Coin2\ntap Space18\nexpect Info \"25\"\nready Buttons/spin\ntap Buttons/spin"),
              "");
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateSpinStart, 30));
    sleep(7);  // the ball runs meanwhile
    ASSERT_TRUE(house.until([this] { return isOnline() && isSeen("RoulettePlayers_4") && model(); }, 40));
    EXPECT_EQ(model()->m_coinIdCurrent, 2);
    ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStart, 60));
    EXPECT_EQ(house.steps("ready Buttons/repeat\ntap Buttons/repeat\nexpect Info \"25\""), "");
}
INSTANTIATE_TEST_SUITE_P(Seeds, RouletteBreak, testing::Values(3u), testing::PrintToStringParamName());

/// Another player's bet that arrives while this player sits down must be shown once. The table in the server's answer
/// may already contain it.
struct RouletteSeat : RouletteRobot {};
// Sends the client two bets of a neighbour around its own request to sit down, and compares the
// felt with the server's book.
TEST_P(RouletteSeat, ShowsEveryBetOnce) {
    ASSERT_EQ(house.steps(leave + std::string("\nwait TableCell 30\ngone ZQSGame")), "");
    const auto& places = table().places;
    // A 0 marks a free seat, so this finds the first one taken. The player has left, so it belongs
    // to someone else.
    const auto seat = std::find_if(places.begin(), places.end(), [](int user) { return user != 0; });
    ASSERT_NE(seat, places.end());
    const int number = static_cast<int>(seat - places.begin()) + 1;
    int asked = 0;
    // The first call sends 5 units on place 20, the second 4 on place 18. Neither enters the book.
    // The table in the answer is newer than the first message and replaces it, while the second
    // comes after that table was made and must be added to it.
    house.server().watch([&](const std::string& path) {
        // Called twice: before the request is carried out, and before its answer leaves.
        if (path.ends_with("/waiter_to_player"))
            house.server().control(fmt::format(
                R"(push /roulette_europe/1/41/turn_make <user id="{}"><place id="{}"><turn action="add" stakes="{}"/></place></user>)",
                *seat, number, asked++ ? "18:4" : "20:5"));
        return true;
    });
    ASSERT_EQ(house.steps(sit), "");
    ASSERT_TRUE(house.until([this] { return isSeen("RoulettePlayers_4") && model(); }, 30));
    EXPECT_EQ(asked, 2);
    const auto lies = [&](int place) { return model()->stakes(place)[static_cast<std::size_t>(number - 1)]; };
    EXPECT_EQ(lies(20), staked(number)[20]);
    EXPECT_EQ(lies(18), staked(number)[18] + 4);
}
INSTANTIATE_TEST_SUITE_P(Seeds, RouletteSeat, testing::Values(1u), testing::PrintToStringParamName());

struct RouletteLine : RouletteRobot {};
// Cuts the line ten times at random moments, up to 20 seconds apart. After each cut the player
// must come back to the table and the next round must pass all checks of `playRound`.
TEST_P(RouletteLine, KeepsSeatAndStakes) {
    house.server().control("table_set 41 timebet=20");
    for (int cut = 0; cut < 10 && !HasFailure(); ++cut) {
        house.run(static_cast<double>(upTo(200)) / 10);
        // Pressed right before the cut, so a bet may be on its way when the line breaks.
        press();
        house.server().control("drop");
        house.run(3);
        ASSERT_TRUE(house.until([this] { return isOnline() && isSeen("RoulettePlayers_4") && model(); }, 40))
            << "cut " << cut;
        ASSERT_TRUE(until(ZQMRoulette::ZQRouletteStateBetStart, 60));
        playRound();
        EXPECT_TRUE(std::count(table().places.begin(), table().places.end(), ZQMUser::zqMe()->m_id()));
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, RouletteLine, testing::Values(2u), testing::PrintToStringParamName());

}  // namespace
