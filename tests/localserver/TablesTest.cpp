/*
 * Plays guests against an in-process game server and checks how they come to a table, sit, watch,
 * leave and return, and how tables are opened, chosen and removed. Control commands arrange
 * tables, balances and faults; a Guest then joins, which selects the table, and enters, which
 * takes a place or a watcher's role. Checks read the XML answers, the messages pushed to other
 * guests and the lobby's own tables. Time moves only where a test advances the shared clock and
 * polls the server, so waiting costs no real time.
 */
#include "Guest.h"

using namespace localserver;

namespace {

// Each test starts with blackjack table 900, which has three free places, a bet of 2000 and
// watching allowed. Tests that need other people to sit down or get up switch to "still off"
// first.
struct TablesTest : Visit {
    TablesTest() { server.control("still on; table_set 900 free=3 bet=2000 observe=yes room=blackjack_sixdeck.1"); }
    // Gives 0 when the answer has no error, because pugixml returns empty nodes and attributes for
    // missing ones. A request that wrongly succeeds therefore fails the comparison instead of
    // crashing.
    static int codeOf(pugi::xml_node answer) { return answer.child("error").attribute("code").as_int(); }
};

}  // namespace

TEST_F(TablesTest, LeadsToASeatAndNotifiesTheOthers) {
    Guest boris(server, "boris");
    // The third argument makes boris a watcher, so he holds no place but still receives the
    // table's updates.
    ASSERT_TRUE(boris.join("blackjack_sixdeck", 900, true));
    EXPECT_EQ(server.control("again"), "ok\n") << "before the first request";
    ASSERT_TRUE(boris.enter());
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(2));
    // Places are numbered from 1 in requests but stored from 0, so place 2 is the middle entry.
    // Boris is only watching and does not appear.
    EXPECT_EQ(anna.place().places, (std::vector<int>{0, anna.user, 0}));
    const auto told = [&](const char* entry) {
        return boris.pushed("table_update").child(entry).child("user").attribute("id").as_int();
    };
    EXPECT_EQ(told("waiter_add"), anna.user);
    EXPECT_EQ(told("player_add"), anna.user);

    // After a refusal, everybody is where they were.
    const std::string seat = R"(<place id="{}"/>)";
    // Place 2 is anna's. The refusals that follow each change one condition, so that each code has
    // a single cause.
    EXPECT_EQ(codeOf(boris.ask("watcher_to_player", R"(<place id="2"/>)")), 9001013);
    // One less than the table's bet of 2000, while place 1 is free, so only the balance can be the
    // reason.
    server.control(fmt::format("balance 1999 user={}", boris.user));
    EXPECT_EQ(codeOf(boris.ask("watcher_to_player", R"(<place id="1"/>)")), 9001005);
    // The balance is restored first, or it could hide the refusal for a full table. Place -1 names
    // no particular place.
    server.control(fmt::format("balance 500000 user={}; table_set 900 free=0", boris.user));
    EXPECT_EQ(codeOf(boris.ask("watcher_to_player", R"(<place id="-1"/>)")), 9001012);
    server.control("table_set 900 free=2 observe=no");
    EXPECT_EQ(codeOf(anna.ask("player_to_watcher")), 9001022);
    server.control("table_set 900 observe=yes; refuse player_to_watcher 9001023");
    EXPECT_EQ(codeOf(anna.ask("player_to_watcher")), 9001023);

    // The scripted refusal was used up by the previous request, so the same one now succeeds and
    // moves anna from the users to the watchers.
    const auto watching = anna.ask("player_to_watcher").child("table");
    EXPECT_TRUE(watching.child("watchers").find_child_by_attribute("id", std::to_string(anna.user).c_str()));
    EXPECT_FALSE(watching.child("users").find_child_by_attribute("id", std::to_string(anna.user).c_str()));
    EXPECT_TRUE(boris.ask("watcher_to_player", R"(<place id="3"/>)").child("table"));
    // Here the server moves him without being asked, so the change arrives as a push and not as an
    // answer.
    server.control(fmt::format("unseat user={}", boris.user));
    EXPECT_TRUE(boris.pushed("player_to_watcher").child("table").child("watchers").child("user"));
    EXPECT_TRUE(server.protocolErrors().empty());
}

TEST_F(TablesTest, IsOpenedByRulesAndClosedWithoutThem) {
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.create("blackjack_sixdeck"));
    Guest boris(server, "boris");
    // A created table has no rules until its owner enters with a convention. Until then nobody can
    // join it, and even its owner gets an error for the context.
    EXPECT_FALSE(boris.join("blackjack_sixdeck", anna.number));
    EXPECT_EQ(codeOf(anna.ask("context")), 9002025);
    server.control("again");                                         // there is nothing to tell yet
    EXPECT_FALSE(anna.enter(-1, R"(<convention chpr="300000"/>)"));  // more than she has
    EXPECT_TRUE(
        anna.enter(-1, R"(<convention chpr="5000" chcn="7" observe="1" timebet="60" roundtime="90" key="a%20b"/>)"));
    const auto table = anna.ask("context").child("table");
    // A chip price of 5000 comes with a bet of 10000, two chips, so the sum is 15000.
    EXPECT_EQ(table.attribute("chpr").as_int() + table.attribute("bet").as_int(), 5000 + 10000);
    EXPECT_EQ(table.attribute("rtm").as_int(), 90);
    EXPECT_TRUE(table.attribute("private").as_bool());
    // The table has its rules by now, but the key made it private and boris gives none.
    EXPECT_FALSE(boris.join("blackjack_sixdeck", anna.number));

    ASSERT_TRUE(boris.create("blackjack_sixdeck"));
    const int abandoned = boris.number;
    // He leaves before giving any rules, so his table goes, while anna's, which has them, stays.
    boris.ask("/lobby/lobby_return");
    EXPECT_TRUE(server.service<Lobby>().table(anna.number));
    EXPECT_FALSE(server.service<Lobby>().table(abandoned));
}

TEST_F(TablesTest, StrangersJoinANewTableAfterItsFirstBets) {
    server.control("still off");
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.create("blackjack_sixdeck") && anna.enter(1, R"(<convention chpr="1000" timebet="30"/>)"));
    // Steps one second at a time and polls after each, so that what falls due is handled in order
    // and not in one jump.
    const auto pass = [this](int seconds) {
        for (; seconds; --seconds) {
            time += 1000;
            server.poll();
        }
    };
    // With timebet 30, anna is still alone after 29 seconds; two more make 31, just past the
    // limit.
    pass(29);
    EXPECT_EQ(anna.place().seated(), 1);
    pass(2);
    EXPECT_GT(anna.place().seated(), 1) << "also if nobody has bet";
}

TEST_F(TablesTest, EveryTableBeginsWithAFreeSeat) {
    for (unsigned seed = 1; seed <= 9; ++seed) {
        // Each seed gets a server of its own, since the check is on the tables as they stand at
        // the start.
        Options other = options();
        other.seed = seed;
        Server house(other);
        for (const char* handle : {"blackjack_sixdeck", "roulette_europe"})
            for (const auto& [id, table] : house.service<Lobby>().room(handle, 1)->tables)
                EXPECT_LT(table.seated(), std::ssize(table.places)) << handle << ", seed " << seed;
    }
}

TEST_F(TablesTest, SomebodyGetsUpForAWatcher) {
    server.control("table_set 900 free=0; still off");
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900, true));
    // The password is set between joining and entering: a guest already let in must not be stopped
    // by it.
    server.control("table_set 900 password=1234");
    ASSERT_TRUE(anna.enter());
    // The table was full with three, so two means that one of them got up.
    EXPECT_EQ(anna.place().seated(), 2);
}

// At every step to a seat, and at a bet, the connection breaks before the request arrives or before its answer does.
TEST_F(TablesTest, KeepsTheSeatAfterALostConnection) {
    const std::string rules = R"(<convention chpr="1000" observe="1" timebet="30" roundtime="30"/>)";
    int number = 0;
    for (const char* word :
         {"client_ready", "apply_convention", "context", "waiter_to_player", "game_ready", "turn_make"}) {
        for (const char* fault : {"cut 0", "late 600000"}) {
            SCOPED_TRACE(fmt::format("{} {}", word, fault));
            // A new guest for each word and fault, so that no seat or bet from an earlier round
            // can make a later one pass.
            Guest anna(server, fmt::format("anna{}", ++number));
            ASSERT_TRUE(anna.create("blackjack_sixdeck"));
            // The fault hits one request only, so the same step goes through when she comes back.
            server.control(fmt::format("{} path={}{} times=1", fault, anna.table, word));
            const bool reached = anna.enter(2, rules);
            // The first five words are steps of entering, so a fault there stops it. Only
            // turn_make comes after she is seated.
            EXPECT_EQ(reached, std::string_view(word) == "turn_make");
            if (reached) anna.turn(R"(place="2" action="bet_add" coins="10")");
            server.control(fmt::format("drop user={}", anna.user));
            ASSERT_TRUE(anna.comeBack());
            ASSERT_TRUE(anna.enter(2, rules));
            EXPECT_EQ(anna.place().places, (std::vector<int>{0, anna.user, 0}));

            // The open moves are offered, with the seat as it is.
            const auto place = anna.pushed("turn_offer").child("users").child("user").child("place");
            // A late answer means the server had already taken the bet; a cut request never
            // reached it. Ten coins at 1000 each leave 490000 of 500000, and a lost bet leaves all
            // of it.
            const int bet = std::string_view(word) == "turn_make" && *fault == 'l' ? 10 : 0;
            EXPECT_EQ(place.child("game").attribute("all_bet").as_int(), bet);
            EXPECT_THAT(place.child("turn").attribute("actions").value(), testing::HasSubstr("bet_add"));
            EXPECT_EQ(anna.person().balance, 500000 - bet * 1000);
        }
    }
}

// The same for a player who changes between playing and watching, or leaves: they are where they were, or where they
// wanted to be.
TEST_F(TablesTest, KeepsTheRoleAfterALostConnection) {
    const struct {
        const char *path, *data;
        bool watchedBefore, watchesAfter;
    } steps[] = {{"waiter_to_watcher", "", true, true},
                 {"watcher_to_player", R"(<place id="2"/>)", true, false},
                 {"player_to_watcher", "", false, true},
                 {"/lobby/lobby_return", "", false, false}};
    int number = 0;
    for (const auto& step : steps) {
        for (const bool heard : {false, true}) {
            SCOPED_TRACE(fmt::format("{} {}", step.path, heard));
            Guest anna(server, fmt::format("anna{}", ++number));
            ASSERT_TRUE(anna.join("blackjack_sixdeck", 900, step.watchedBefore) && anna.enter(2));
            // A path with a leading slash is used as it is; the others are relative to the guest's
            // table.
            const bool leaves = *step.path == '/';
            server.control(fmt::format("{} path={}{} times=1", heard ? "late 600000" : "cut 0",
                                       leaves ? "" : anna.table, step.path));
            EXPECT_FALSE(anna.ask(step.path, step.data));
            server.control(fmt::format("drop user={}", anna.user));
            ASSERT_TRUE(anna.comeBack());
            // Entering again fails only if the server heard her leave, because then she no longer
            // belongs to the table.
            EXPECT_EQ(anna.enter(), !(leaves && heard));
            const bool watches = heard ? step.watchesAfter : step.watchedBefore;
            const auto& watchers = anna.place().watchers;
            // Comparing the count with a bool also catches a watcher listed twice.
            EXPECT_EQ(std::count(watchers.begin(), watchers.end(), anna.user), watches);
            EXPECT_EQ(anna.place().owner(2) == anna.user, !watches && !(leaves && heard));
            // All the steps share table 900 and place 2, so she must be gone before the next guest
            // comes.
            anna.ask("/lobby/lobby_return");
            EXPECT_EQ(anna.place().seated(), 0);
        }
    }
}

TEST_F(TablesTest, TheQuickSeatIsTheCheapest) {
    server.control(
        "table_del all; table_set 901 free=3 bet=5000; table_set 902 free=3 bet=2000; table_set 903 free=0 bet=1000");
    Guest anna(server, "anna");
    const auto quick = [&](const char* conditions) {
        const std::string asked = R"(<table room="1" handle="blackjack_sixdeck">)" + std::string(conditions);
        return anna.ask("/lobby/table_quick", asked + "</table>").child("table").attribute("id").as_int();
    };
    // Table 903 is cheaper but full, so 902 at 2000 wins over 901 at 5000.
    EXPECT_EQ(quick(""), 902);
    // A cheaper table opens for a player whose chips are no more than a few bets at the free ones.
    server.control("table_del 902; table_set 901 bet=50000");
    const Table* cheap = server.service<Lobby>().table(quick(""));
    ASSERT_TRUE(cheap);
    EXPECT_EQ(cheap->bet, 2000);
    // No table has this price, so one opens.
    const Table* opened = server.service<Lobby>().table(quick(R"(<conditions chpr="5000"/>)"));
    ASSERT_TRUE(opened);
    EXPECT_EQ(opened->price(), 5000);
    // A player who has lost too much for this price gets a cheaper table.
    server.control(fmt::format("balance 9000 user={}", anna.user));
    const Table* left = server.service<Lobby>().table(quick(R"(<conditions chpr="5000"/>)"));
    ASSERT_TRUE(left);
    EXPECT_EQ(left->bet, 2000);
}

TEST_F(TablesTest, KeepsASeatForEverybodyOnTheWay) {
    server.control("table_del all; table_set 901 free=3 bet=1000; still off");
    std::vector<std::unique_ptr<Guest>> guests;
    const auto comes = [&](const char* name) {
        guests.push_back(std::make_unique<Guest>(server, name));
        // The quick seat is asked for without join, so the table's path is filled in by hand for
        // the later enter.
        guests.back()->table = "/blackjack_sixdeck/1/901/";
        const auto table = guests.back()->ask("/lobby/table_quick", R"(<table room="1" handle="blackjack_sixdeck"/>)");
        return guests.back()->number = table.child("table").attribute("id").as_int();
    };
    ASSERT_EQ(comes("anna"), 901);
    for (int second = 0; second < 100; ++second) {
        time += 1000;
        server.poll();
        // Strangers may sit down for 100 seconds, but the place promised to anna must stay open
        // although she has not entered.
        ASSERT_LT(guests[0]->place().seated(), 3);
    }
    // Two free places are one for anna, still on her way, and one for boris, so clara has to be
    // sent elsewhere.
    server.control("still on; table_set 901 free=2; still off");
    ASSERT_EQ(comes("boris"), 901);
    EXPECT_NE(comes("clara"), 901);
    EXPECT_TRUE(guests[0]->enter());
    EXPECT_TRUE(guests[1]->enter());
}

TEST_F(TablesTest, ATableUnderTheNumberOfAnotherOneHasAGameOfItsOwn) {
    for (const std::string handle : {"blackjack_sixdeck", "roulette_europe"}) {
        const std::string room = " room=" + handle + ".1";
        server.control("table_set 901 bet=500 status=1:ordinary free=3" + room);
        Guest anna(server, "anna" + handle), boris(server, "boris" + handle);
        for (Guest* guest : {&anna, &boris}) ASSERT_TRUE(guest->join(handle, 901) && guest->enter());
        // Anna leaves through the lobby itself while boris is still there, and then the table is
        // replaced under the same number.
        server.service<Lobby>().leave(anna.place(), anna.person());
        server.control("table_del 901; table_set 901 bet=500 status=1:ordinary" + room);
        server.poll();
        EXPECT_TRUE(anna.join(handle, 901) && anna.enter());
        // A positive time shows that the new table runs its own game and did not inherit a stopped
        // one.
        EXPECT_GT(anna.ask("context").child("table").attribute("rtm").as_int(), 0) << "the time to bet, or to play";
        // Frees the number, since the next handle uses 901 again in another room.
        server.control("table_del 901");
    }
}
