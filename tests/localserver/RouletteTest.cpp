/*
 * Plays roulette against a local server through its guests and checks the money, the limits, the
 * timing and the messages that reach each guest. The clock moves only when a test adds
 * milliseconds to time; the test then reads pushed messages until the expected state turns up. A
 * round runs from bet_start through spin_start, bet_stop and spin_stop back to bet_start, and
 * chips are still taken during spin_start. Stakes travel as place:chips pairs joined by commas.
 */
#include "Guest.h"

using namespace localserver;

namespace {

struct RouletteTest : Visit {
    RouletteTest() {
        // A chip costs 1000 here (bet) and a round of betting lasts 60 seconds (timebet); the sums
        // and timers below rest on both.
        server.control("still on; table_set 900 room=roulette_europe.1 free=4 bet=1000 observe=yes timebet=60");
    }
    static std::string stateOf(pugi::xml_node command) {
        return command.child("game").child("roulette").attribute("state").value();
    }
    /// The next message in which the table goes on to this state.
    static pugi::xml_node until(Guest& guest, const char* state) {
        // Other states are read and passed over, so a test has to ask for states in the order they
        // occur. If the messages run out first, the empty node ends the loop and fails the check.
        pugi::xml_node command = guest.pushed("change_state");
        while (command && stateOf(command) != state) command = guest.pushed("change_state");
        EXPECT_TRUE(command) << state;
        return command;
    }
    /// The player's own seat in a message about all of them.
    static pugi::xml_node seatOf(pugi::xml_node users, const Guest& guest) {
        // A user who isn't listed gives an empty node, whose attributes read as empty, so callers
        // need no check of their own.
        return users.find_child_by_attribute("id", std::to_string(guest.user).c_str()).child("place");
    }
};

}  // namespace

TEST_F(RouletteTest, PaysThirtySixStakesForEveryPlaceOnTheTable) {
    pugi::xml_document file;
    ASSERT_TRUE(file.load_file((server.options().resources + "/xml/roulette/roulette_europe_model.xml").c_str()));
    Guest anna(server, "anna");
    // Enough to fill the whole table 37 times over.
    server.control(fmt::format("balance 100000000000 user={}", anna.user));
    ASSERT_TRUE(anna.join("roulette_europe", 900) && anna.enter(1));
    std::string all;
    int stake = 0, places = 0;
    for (const auto position : file.document_element().child("positions").children()) {
        // Each place gets its maximum, written as id:max.
        all += fmt::format("{}{}:{}", all.empty() ? "" : ",", position.attribute("id").value(),
                           position.attribute("max").value());
        stake += position.attribute("max").as_int();
        ++places;
    }
    EXPECT_EQ(places, 157);

    std::int64_t won = 0, balance = anna.person().balance;
    for (int number = 0; number <= 36; ++number) {
        server.control(fmt::format("number {}", number));
        ASSERT_EQ(anna.turn(fmt::format(R"(place="1" action="add" stakes="{}")", all)), 0);
        ASSERT_EQ(anna.turn(R"(place="1" action="spin")"), 0);
        ASSERT_TRUE(until(anna, "spin_start"));
        time += 3000;
        const auto stop = until(anna, "bet_stop");
        // The history starts with the latest number, and atoi stops after it. Zero is reported as
        // 37.
        EXPECT_EQ(std::atoi(stop.child("game").child("roulette").attribute("history").value()), number ? number : 37);
        time += 5000;
        const auto shown = until(anna, "spin_stop");
        const int win = seatOf(shown.child("users"), anna).child("game").attribute("win").as_int();
        won += win;
        // A win includes the stake itself, so the round changes the balance by the difference, at
        // 1000 a chip.
        balance += std::int64_t{win - stake} * 1000;
        ASSERT_EQ(anna.person().balance, balance);
        time += 11000;
        ASSERT_TRUE(until(anna, "bet_start"));
    }
    // A place covering n numbers wins in n of the 37 rounds and returns 36/n stakes each time,
    // which makes 36 stakes whatever n is. An error in any place's payout or numbers would shift
    // this sum.
    EXPECT_EQ(won, std::int64_t{stake} * 36);
}

TEST_F(RouletteTest, TakesWhatTheLimitsAllowUntilTheBallRuns) {
    Guest anna(server, "anna"), boris(server, "boris");
    ASSERT_TRUE(anna.join("roulette_europe", 900) && anna.enter(1));
    ASSERT_TRUE(boris.join("roulette_europe", 900) && boris.enter(2));
    const auto add = [&](const char* stakes) {
        return anna.turn(fmt::format(R"(place="1" action="add" stakes="{}")", stakes));
    };
    const auto offered = [&] {
        pugi::xml_node turn;
        while (!turn.attribute("actions")) turn = seatOf(anna.pushed("turn_offer").child("users"), anna).child("turn");
        return fmt::format("{} {}", turn.attribute("actions").value(), turn.attribute("timerspin").value());
    };
    EXPECT_EQ(offered(), "add 60");
    // Leaves 50.6 of the 60 seconds, which the next offer shows as 50.
    time += 9400;
    EXPECT_EQ(add("18:18"), 0);
    EXPECT_EQ(offered(), "add,del,del_all,spin 50");
    // The cases run in order on top of the 18 chips already on place 18, so 3 more are too many
    // there. Two stakes on place 152 in one request add up to its full 100. The last case needs
    // 400000 when only 382000 is left.
    const struct {
        const char *what, *stakes;
        int code;
    } cases[] = {
        {"above the limit", "18:3", 9002025},
        {"up to it", "152:95,152:5", 0},
        {"no such place", "158:5", 9002025},
        {"a part of it refused", "1:5,18:10", 9002025},
        {"less than nothing", "1:-5", 9002025},
        {"nothing at all", "", 9002025},
        {"more money than there is", "153:100,154:100,155:100,156:100", 9001005},
    };
    for (const auto& one : cases) EXPECT_EQ(add(one.stakes), one.code) << one.what;
    // 18 chips on place 18 and 100 on place 152. The refused requests cost nothing, not even for
    // the acceptable 1:5 in one of them.
    EXPECT_EQ(anna.person().balance, 500000 - 118 * 1000);
    EXPECT_EQ(anna.turn(R"(place="2" action="add" stakes="18:5")"), 9002025);  // not her seat
    EXPECT_EQ(anna.turn(R"(place="1" action="del" stakes="152:1")"), 0);       // all that lies there
    EXPECT_EQ(anna.person().balance, 500000 - 18 * 1000);
    EXPECT_EQ(anna.ask("player_to_watcher").child("error").attribute("code").as_int(), 9001023);

    // Boris is notified, and the ball waits for him until he leaves.
    const auto first = boris.pushed("turn_make").child("user").child("place");
    EXPECT_STREQ(first.child("turn").attribute("stakes").value(), "18:18");
    anna.turn(R"(place="1" action="spin")");
    // Boris has a seat and hasn't asked for the spin.
    EXPECT_FALSE(anna.pushed("change_state"));
    boris.ask("/lobby/lobby_return");
    until(anna, "spin_start");
    // The ball is already running, but bets close only at bet_stop.
    EXPECT_EQ(add("1:5"), 0);
    time += 3000;
    until(anna, "bet_stop");
    EXPECT_EQ(add("1:5"), 9002025);

    // A player who comes back finds their chips on the table, though its state has changed meanwhile.
    server.control(fmt::format("drop user={}", anna.user));
    time += 5000;
    ASSERT_TRUE(anna.comeBack() && anna.enter());
    const auto place = seatOf(anna.ask("context").child("table").child("users"), anna);
    EXPECT_STREQ(place.child("game").attribute("stakes").value(), "1:5,18:18");
    EXPECT_TRUE(server.protocolErrors().empty());
}

TEST_F(RouletteTest, WaitsForALonePlayer) {
    Guest anna(server, "anna"), boris(server, "boris");
    ASSERT_TRUE(anna.create("roulette_europe") &&
                anna.enter(-1, R"(<convention chpr="500" oneplay="1" observe="1"/>)"));
    EXPECT_FALSE(boris.join("roulette_europe", anna.number));
    EXPECT_TRUE(boris.join("roulette_europe", anna.number, true) && boris.enter());
    // Ten minutes pass before the bet and ten more after it, far beyond any betting time, and the
    // table still takes her moves.
    time += 600000;
    EXPECT_EQ(anna.turn(R"(place="1" action="add" stakes="18:5")"), 0);
    time += 600000;
    EXPECT_EQ(anna.turn(R"(place="1" action="spin")"), 0);
    until(anna, "spin_start");
    time += 3000;
    until(anna, "bet_stop");
}

/// Some clients still show the last number while the next bets are open.
TEST_F(RouletteTest, LeavesSlowClientsTheirTime) {
    Guest anna(server, "anna"), boris(server, "boris");
    ASSERT_TRUE(anna.join("roulette_europe", 900) && anna.enter(1));
    ASSERT_TRUE(boris.join("roulette_europe", 900, true) && boris.enter());
    const auto spin = [&] {
        EXPECT_EQ(anna.turn(R"(place="1" action="add" stakes="18:5")"), 0);
        EXPECT_EQ(anna.turn(R"(place="1" action="spin")"), 0);
    };
    spin();
    // The first round starts at once, even with Boris watching; the delay checked below applies to
    // the round after it.
    for (const auto& [pause, next] : {std::pair(0, "spin_start"), {3000, "bet_stop"}, {5000, "spin_stop"}}) {
        time += pause;
        until(anna, next);
    }
    time += 5000;
    // The usual 60 seconds plus the 4 for which the ball is held back.
    EXPECT_EQ(until(anna, "bet_start").select_node("game/roulette").node().attribute("timerspin").as_int(), 64);
    spin();
    time += 3900;
    // She asked for the spin at once, yet 3.9 seconds later the ball still waits; it starts at 4.
    EXPECT_FALSE(anna.pushed("change_state")) << "Boris watches";
    time += 100;
    until(anna, "spin_start");
}

TEST_F(RouletteTest, AsksForSpinAgainAfterANewBet) {
    Guest anna(server, "anna"), boris(server, "boris");
    ASSERT_TRUE(anna.join("roulette_europe", 900) && anna.enter(1));
    ASSERT_TRUE(boris.join("roulette_europe", 900) && boris.enter(2));
    // Each move is paired with the actions offered after it. Once she has asked for the spin it
    // isn't offered again while any chips remain, even if they change. Taking the last chip away
    // cancels the request, so the next bet brings the offer back.
    const std::pair<const char*, const char*> moves[] = {{R"(action="add" stakes="18:5")", "add,del,del_all,spin"},
                                                         {R"(action="spin")", "add,del,del_all"},
                                                         {R"(action="add" stakes="20:5")", "add,del,del_all"},
                                                         {R"(action="del" stakes="18:5")", "add,del,del_all"},
                                                         {R"(action="del_all")", "add"},
                                                         {R"(action="add" stakes="18:5")", "add,del,del_all,spin"}};
    for (const auto& [move, next] : moves) {
        EXPECT_EQ(anna.turn(fmt::format(R"(place="1" {})", move)), 0);
        std::string offered;
        // Reads all waiting offers and keeps the last that lists actions for her seat.
        while (const auto offer = anna.pushed("turn_offer"))
            if (const auto own = seatOf(offer.child("users"), anna).child("turn").attribute("actions"))
                offered = own.value();
        EXPECT_EQ(offered, next) << move;
    }
    // Boris never asked for the spin, so no round has started.
    EXPECT_FALSE(anna.pushed("change_state"));
}

TEST_F(RouletteTest, IsPlayedByOthersToo) {
    server.control("table_set 900 free=1");
    Guest anna(server, "anna");
    // Anna only watches, so every move counted below is made by someone else.
    ASSERT_TRUE(anna.join("roulette_europe", 900, true) && anna.enter());
    std::map<std::string, int> seen;
    // 500 seconds in half-second steps, with a poll after each so that the server acts on time as
    // it passes.
    for (int step = 0; step < 1000; ++step) {
        time += 500;
        server.poll();
    }
    // Reads the line directly, because moves and states are counted in a single pass.
    while (const auto message = anna.line().next()) {
        if (message.attribute("path").value() == anna.table + "turn_make")
            ++seen[message.child("user").child("place").child("turn").attribute("action").value()];
        if (message.attribute("path").value() == anna.table + "change_state") ++seen[stateOf(message)];
    }
    for (const char* what : {"add", "del", "spin", "bet_start", "spin_start", "bet_stop", "spin_stop"})
        EXPECT_TRUE(seen[what]) << what;
}
