// The answer to a press comes within the time of its trips to the server and of the animations meanwhile.
#include "app/StartOptions.h"
#include "engine/Clock.h"
#include "engine/Platform.h"
#include "engine/Template.h"
#include "tests/support/House.h"

namespace {

// Scripts for House::steps(). Each text below begins with the one it builds on, so every way
// starts from the entry screen.
const std::string entry = R"(
wait ZQSEnter 20
tap QuickButton/Play
wait ZQSLogonQuick
gone ZQSEnter
tap AgreeToggle/Slider
)";
const std::string lobby = entry + R"(
tap logonButton
wait ZQSLobby
gone ZQSLogonQuick
server "still on; balance 1000000"
server "table_del all room=blackjack_sixdeck.1; table_set 41 room=blackjack_sixdeck.1 free=3 bet=2000"
)";
const std::string room = lobby + R"(
tap blackjack_sixdeck
wait ZQSRoom
gone ZQSLobby
wait TableCell/ButtonPlay
)";
// The cards are fixed because the "Hit" way expects a total of 13, which 4, 8 and 1 make.
const std::string chips = room + R"(
tap TableCell/ButtonPlay
wait BlackjackPlayers_3 20
gone ZQSRoom
tap Box1/Felt
wait Box1/Bet/Coin3
server "cards 4,5,8,9,1,1"
ready Buttons/deal
)";
const std::string search = lobby + R"(
tap userfind
wait ZQSCommunication
gone ZQSLobby
type Form/Nick "Blue"
)";

// The texts above must stay above this table, as globals of one file are initialised in their
// order.
const struct Way {
    const char* name;
    std::string before;
    const char *press, *answer;
    int trips;       // how many times the connection's delay counts
    double seconds;  // how long the answer takes without a delay
} ways[] = {
    {"Logon", entry, "tap logonButton", "wait ZQSLobby 30", 2, 0.15},
    {"Room", lobby, "tap blackjack_sixdeck", "wait TableCell", 1, 0.1},
    {"Table", room, "tap TableCell/ButtonPlay", "wait BlackjackPlayers_3 30", 4, 0.2},
    {"Machine", lobby + "tap slots\nwait ZQSCategory\ngone ZQSLobby", "tap slots_gusar", "ready btnSpin", 6, 0.3},
    {"Deal", chips, "tap Buttons/deal", "ready Buttons/hit", 1, 2.1},
    {"Hit", chips + "tap Buttons/deal\nready Buttons/hit", "tap Buttons/hit", "expect Box1/Total 13\nready Buttons/hit",
     1, 0.7},
    {"Search", search, "tap Form/Find", "wait ResultsPlace/touchButton", 2, 0.25},
    {"Profile", search + "tap Form/Find\nwait ResultsPlace/touchButton", "tap ResultsPlace/touchButton",
     "wait Head/Avatar/MainImage", 1, 0.15},
};

// The second parameter is the connection's delay in milliseconds.
struct Answers : testing::TestWithParam<std::tuple<Way, int>> {};

TEST_P(Answers, ComeAtOnce) {
    const auto& [way, line] = GetParam();
    House house;
    house.server();
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
    engine::templates::find("Canvas")->clone();
    ASSERT_EQ(house.steps(way.before), "");
    house.run(1);
    // The delay is set only now, so the way to this screen runs without it.
    ASSERT_EQ(house.steps(fmt::format("server \"line {}\"\n{}", line, way.press)), "");
    const auto pressed = engine::Clock::elapsed();
    // An empty text means that the steps went through; otherwise it tells what went wrong.
    EXPECT_EQ(house.steps(way.answer), "");
    const double passed = std::chrono::duration<double>(engine::Clock::elapsed() - pressed).count();
    std::printf("%.2f s\n", passed);
    // With a delay of 700 ms, "Table" has 4 * 0.7 + 0.2 = 3 s; without one, just the 0.2 s.
    EXPECT_LT(passed, way.trips * line / 1000. + way.seconds);
}

// Every way runs twice, without a delay and with 700 ms, so a trip too many shows up in the second
// run.
INSTANTIATE_TEST_SUITE_P(Ways, Answers, testing::Combine(testing::ValuesIn(ways), testing::Values(0, 700)),
                         [](const auto& one) {
                             // Gives names such as DealOn700. GoogleTest wants them unique and
                             // made of letters, digits and underscores, which binds Way::name too.
                             return fmt::format("{}On{}", std::get<0>(one.param).name, std::get<1>(one.param));
                         });

}  // namespace
