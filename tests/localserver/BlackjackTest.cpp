/*
 * Checks blackjack on two levels: the rules alone, with a Box, a dealer's Hand and a stacked Shoe,
 * and whole rounds on a server that guests talk to in messages. The tests of the rules compare
 * what is paid back with worked-out sums. In the server tests the clock is moved by hand: a test
 * makes a move, adds to `time`, then polls, asks or reads. Guest::pushed() takes a message out of
 * the guest's line, so each can be checked once.
 */
#include "Guest.h"
#include "localserver/BlackjackRules.h"

using namespace localserver;
using namespace localserver::blackjack;

namespace {

// From two to ten, a card's number is one below its pips, so 7 is an eight. Adding 13 gives the
// same rank in the next suit: 7 and 7 + 13 are a pair of eights.
constexpr int ten = 9, ace = 13;  // of one suit, where the two is card 1

/// Plays one box with a bet of 10 and the given cards: first the player's two, then the dealer's, the hidden one first.
/// Returns what is paid back in the end.
int play(const std::vector<int>& cards, const std::vector<std::string>& actions) {
    std::mt19937 rng(1);
    Shoe shoe(rng);
    shoe.stack(cards);
    Box box;
    box.hand().bet = 10;
    // These calls must stay in this order: the box takes the first two stacked cards, the dealer
    // the next two, and the moves draw from the rest.
    box.deal(shoe);
    Hand dealer = dealTo(shoe);
    // With an open ten and a hidden ace the dealer ends the round before any move. With an open
    // ace the round goes on, so insurance can be taken.
    if (!endsAtOnce(dealer))
        for (const std::string& action : actions) {
            EXPECT_TRUE(box.allows(action, dealer)) << action;
            box.act(action, shoe);
        }
    EXPECT_TRUE(box.isOver() || endsAtOnce(dealer));
    playDealer(dealer, shoe);
    int back = 0;
    // A split leaves two hands, each settled alone. Insurance is added separately: where it was
    // needed, the bet of 10 is lost, and the 5 staked beside it bring back 15.
    for (const Hand& hand : box.hands) back += hand.backOf(dealer) + hand.insuranceBack(dealer);
    return back;
}

// Table 900 has three free seats and admits watchers. It is set up before a test creates its first
// guest.
struct BlackjackTest : Visit {
    BlackjackTest() { server.control("still on; table_set 900 free=3 bet=2000 observe=yes room=blackjack_sixdeck.1"); }
};

}  // namespace

// The sums include the bet of 10: a win gives 20, a blackjack 25. Against an open ace with a
// hidden ten, only the first bet is lost, so a double or a split returns the added 10. A hand that
// draws too many loses its added bet as well, hence 0 in the last two rows. Split aces that get
// tens make 21 twice but pay as plain wins: 40, not 50.
TEST(BlackjackRulesTest, PaysEveryHandWhatItIsWorth) {
    const struct {
        const char* what;
        std::vector<int> cards;
        std::vector<std::string> actions;
        int back;
    } cases[] = {
        {"a win", {ten, 8, ten, 7}, {"stand"}, 20},
        {"a tie", {ten, 8, ten, 8}, {"stand"}, 10},
        {"a loss", {ten, 6, ten, 7}, {"stand"}, 0},
        {"too many", {ten, 6, ten, 5, ten}, {"hit"}, 0},
        {"the dealer has too many", {ten, 2, ten, 5, ten}, {"stand"}, 20},
        {"blackjack", {ten, ace, ten, 8}, {}, 25},
        {"two blackjacks", {ten, ace, ace, ten}, {}, 10},
        {"a blackjack against three cards", {ten, ace, 5, 6, 7}, {}, 25},
        {"the dealer's ten ends the round", {ten, 8, ace, ten}, {"stand"}, 0},
        {"a double", {4, 5, ten, 8, ten}, {"double_down"}, 40},
        {"a double against a blackjack with an ace", {4, 5, ten, ace, ten}, {"double_down"}, 10},
        {"insurance that was needed", {ten, 8, ten, ace}, {"insurance", "stand"}, 15},
        {"insurance for nothing", {ten, 8, 8, ace}, {"insurance", "stand"}, 0},
        {"a split with a win and a loss", {7, 7 + 13, ten, 6, ten, 7 + 26}, {"split", "stand", "stand"}, 20},
        {"21 after a split is no blackjack", {ace, ace + 13, ten, 8, ten, ten + 13}, {"split"}, 40},
        {"a split against a blackjack with an ace", {7, 7, ten, ace, ten, ten}, {"split", "stand", "stand"}, 10},
        {"a double with too many against it", {ten, 5, ten, ace, ten}, {"double_down"}, 0},
        {"a split with too many against it", {7, 7, ten, ace, ten, ten, ten}, {"split", "stand", "hit"}, 0},
    };
    for (const auto& one : cases) EXPECT_EQ(play(one.cards, one.actions), one.back) << one.what;
}

// Follows advice() with a fixed seed, so the result can be repeated. One round swings by a bit
// more than a whole bet, which leaves a scatter of about 0.36 points in the average of 100,000;
// that is why the upper limit may lie above 100.
TEST(BlackjackRulesTest, LeavesTheHouseASmallEdge) {
    std::mt19937 rng(7);
    Shoe shoe(rng);
    std::int64_t paid = 0, back = 0;
    constexpr int rounds = 100000, bet = 100;
    for (int round = 0; round < rounds; ++round) {
        if (shoe.isLow()) shoe.shuffle();
        Box box;
        box.hand().bet = bet;
        box.deal(shoe);
        Hand dealer = dealTo(shoe);
        while (!endsAtOnce(dealer) && !box.isOver()) box.act(box.advice(dealer), shoe);
        playDealer(dealer, shoe);
        // Read after the play, when doubles and splits have raised the stake. The sum below has no
        // insuranceBack(), so it is complete only as long as advice() takes no insurance.
        paid += box.stake();
        for (const Hand& hand : box.hands) back += hand.backOf(dealer);
    }
    // Divided by the first bets, not by all stakes: 50,000 lost in 100,000 rounds of 100 gives 100
    // - 0.5 = 99.5.
    const double share = 100.0 + 100.0 * static_cast<double>(back - paid) / (double{rounds} * bet);
    EXPECT_GT(share, 98.6);
    EXPECT_LT(share, 100.8);
}

TEST_F(BlackjackTest, PlaysAStackedRound) {
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    // Asks for a seat again although she has one. She must get the table once more, and the next
    // check shows that no second seat was taken.
    EXPECT_TRUE(anna.ask("waiter_to_player", R"(<place pid="-1"/>)").child("table")) << "the first answer got lost";
    EXPECT_EQ(anna.place().places, (std::vector<int>{anna.user, 0, 0}));
    Guest boris(server, "boris");
    ASSERT_TRUE(boris.join("blackjack_sixdeck", 900, true) && boris.enter());
    // Takes the next turn_offer and shortens it, such as "1b: hit,stand" for the second hand of a
    // split on seat 1. Without an offer, the empty nodes yield ": ", so the comparison fails.
    const auto offer = [&] {
        const auto place = anna.pushed("turn_offer").child("users").child("user").child("place");
        return fmt::format("{}{}: {}", place.attribute("id").value(),
                           place.child("turn").attribute("split_hit").as_int() ? "b" : "",
                           place.child("turn").attribute("actions").value());
    };
    EXPECT_EQ(offer(), "1: bet_add");
    EXPECT_TRUE(anna.ask("place_join", R"(<place id="2"/>)"));
    EXPECT_EQ(anna.place().places, (std::vector<int>{anna.user, anna.user, 0}));
    // Code 9002025 refuses a move that isn't open to the sender: here on a seat she doesn't own,
    // below a hit during the bets, a bet after the deal and a move out of turn.
    EXPECT_EQ(anna.turn(R"(place="3" action="bet_add" coins="10")"), 9002025);
    EXPECT_EQ(anna.turn(R"(place="1" action="bet_add" coins="20")"), 0);
    EXPECT_EQ(anna.turn(R"(place="2" action="bet_add" coins="10")"), 0);
    EXPECT_EQ(anna.turn(R"(place="2" action="hit")"), 9002025);
    EXPECT_EQ(anna.ask("player_to_watcher").child("error").attribute("code").as_int(), 9001023);

    // Seat 1 gets 7,46 (two eights), seat 2 17,31 (five and six), the dealer 6,39 (a hidden seven
    // and an ace, so 18). The split adds 15 and 49, which makes 11 and 18; the hit brings 30, so
    // the first hand stands at 16. The double on seat 2 draws 8, a nine, for 20.
    server.control(fmt::format("cards 7,46,17,31,6,39,15,49,30,8 user={}", anna.user));
    // A deal closes the bets of its own seat only; the round starts when seat 2 has dealt too.
    anna.turn(R"(place="1" action="deal")");
    EXPECT_EQ(anna.turn(R"(place="1" action="bet_add" coins="10")"), 9002025);
    anna.turn(R"(place="2" action="deal")");
    const auto state = anna.pushed("change_state");
    const auto game = state.child("game").child("blackjack");
    EXPECT_STREQ(game.attribute("state").value(), "game");
    // The hidden card travels as 0, so no player can read it from the messages. The weights are
    // those of the open ace alone.
    EXPECT_STREQ(game.attribute("dealer_cards").value(), "0,39");
    EXPECT_STREQ(game.attribute("dealer_weights").value(), "11,1");
    EXPECT_EQ(game.attribute("deck").as_int(), 306);
    EXPECT_STREQ(state.child("users").child("user").child("place").child("cards").attribute("deal").value(), "7,46");

    time += 2000;
    EXPECT_EQ(offer(), "1: hit,stand,double_down,split,insurance");
    EXPECT_EQ(anna.turn(R"(place="2" action="stand")"), 9002025);
    anna.turn(R"(place="1" action="insurance")");
    // Insurance is taken once for each hand: it is gone here, yet the second hand of the split is
    // offered it below.
    EXPECT_EQ(offer(), "1: hit,stand,double_down,split");
    anna.turn(R"(place="1" action="split")");
    const auto split = anna.pushed("turn_make").child("user").child("place");
    EXPECT_STREQ(split.child("cards").attribute("deal").value(), "7,15");
    EXPECT_STREQ(split.child("cards").attribute("deal_split").value(), "46,49");
    EXPECT_EQ(split.child("game").attribute("all_bet").as_int(), 50);
    EXPECT_EQ(offer(), "1: hit,stand,double_down");
    anna.turn(R"(place="1" action="hit")");
    EXPECT_EQ(anna.pushed("turn_make").child("user").child("place").child("turn").attribute("card").as_int(), 30);
    EXPECT_EQ(offer(), "1: hit,stand");
    EXPECT_EQ(anna.turn(R"(place="1" action="double_down")"), 9002025);
    anna.turn(R"(place="1" action="stand")");
    EXPECT_EQ(offer(), "1b: hit,stand,double_down,insurance");
    time += 30000;  // a time-out is sent as a move
    EXPECT_EQ(offer(), "2: hit,stand,double_down,insurance");
    anna.turn(R"(place="2" action="double_down")");
    time += 800;  // time to see the last card

    const auto finish = anna.pushed("change_state");
    EXPECT_STREQ(finish.child("game").child("blackjack").attribute("dealer_cards").value(), "6,39");
    const auto user = finish.child("users").child("user");
    // Seat 1 staked 50: 20, 10 for insurance and 20 for the split. Its 16 loses to 18, and its
    // other hand ties and returns 20. Seat 2 wins 40 for a doubled 20. That is 10 coins less in
    // all, at 1000 of balance each: 490000.
    EXPECT_EQ(user.find_child_by_attribute("id", "1").child("game").attribute("win").as_int(), 20);
    EXPECT_EQ(user.find_child_by_attribute("id", "1").child("win").attribute("bet_split").as_int(), 20);
    EXPECT_EQ(user.find_child_by_attribute("id", "2").child("game").attribute("win").as_int(), 40);
    EXPECT_EQ(anna.person().balance, 500000 + (20 + 40 - 50 - 20) * 1000);

    // Only the owner of a seat is told which moves are open there.
    EXPECT_FALSE(
        boris.pushed("turn_offer").child("users").child("user").child("place").child("turn").attribute("actions"));
    // A player who sits down now waits for the next bets.
    EXPECT_TRUE(boris.ask("watcher_to_player", R"(<place id="3"/>)").child("table"));
    EXPECT_EQ(boris.turn(R"(place="3" action="bet_add" coins="10")"), 9002025);
    EXPECT_TRUE(server.protocolErrors().empty());
}

// The offer goes by the cards alone; the price is checked when a move arrives. With 4 coins left
// after a bet of 10, the double and the split (10 each) and the insurance (5) are refused, and the
// turn stays open for a hit, which costs nothing.
TEST_F(BlackjackTest, OffersAllMovesAndRefusesWhatCostsTooMuch) {
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    const auto have = [&](int units) { server.control(fmt::format("balance {} user={}", units * 1000, anna.user)); };
    have(10);
    EXPECT_EQ(anna.turn(R"(place="1" action="bet_add" coins="12")"), 9001005);
    EXPECT_EQ(anna.turn(R"(place="1" action="bet_add" coins="10")"), 0);
    have(4);
    server.control(fmt::format("cards 7,46,17,{} user={}", ace, anna.user));
    anna.turn(R"(place="1" action="deal")");
    time += 2000;
    std::string actions;
    while (const auto offer = anna.pushed("turn_offer"))
        actions = offer.child("users").child("user").child("place").child("turn").attribute("actions").value();
    EXPECT_EQ(actions, "hit,stand,double_down,split,insurance");
    for (const char* move : {"double_down", "split", "insurance"})
        EXPECT_EQ(anna.turn(fmt::format(R"(place="1" action="{}")", move)), 9001005) << move;
    EXPECT_EQ(anna.turn(R"(place="1" action="hit")"), 0);
}

// With a second offer, a player who presses "Hit" twice on a slow connection would draw two cards.
TEST_F(BlackjackTest, OffersTheOpenMoveOnceAfterAReturn) {
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    anna.turn(R"(place="1" action="bet_add" coins="10")");
    server.control(fmt::format("cards 7,6,17,8 user={}", anna.user));
    anna.turn(R"(place="1" action="deal")");
    time += 2000;
    server.poll();
    ASSERT_TRUE(anna.comeBack() && anna.ask("context"));
    time += 2500;
    server.poll();
    // This request shows the server that she is reading again. By then the open move has to be
    // waiting for her, and only once.
    anna.ask("/lobby/table_status", R"(<table id="900"/>)");
    EXPECT_TRUE(anna.pushed("turn_offer"));
    EXPECT_FALSE(anna.pushed("turn_offer"));
}

TEST_F(BlackjackTest, NeverPromisesMoreTimeThanThereIs) {
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    // Of 30 seconds for the bets, 24.6 are left and 24 are announced; 25 would invite a bet that
    // comes too late.
    time += 5400;
    const auto context = anna.ask("context");
    EXPECT_EQ(context.select_node("//blackjack").node().attribute("timerspin").as_int(), 24);
}

// Whatever is played, the balance follows from the bets and wins in the messages.
TEST_F(BlackjackTest, KeepsItsBooks) {
    Guest anna(server, "anna");
    server.control(fmt::format("balance 100000000 user={}", anna.user));
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    std::mt19937 dice(3);
    std::int64_t expected = anna.person().balance;
    int rounds = 0;
    // Messages drive the loop, and each branch moves the clock far enough for the next one. If the
    // game stalls, next() comes back empty and the count of rounds at the end fails.
    while (const auto message = anna.line().next()) {
        const std::string_view path = message.attribute("path").value();
        const std::string_view state = message.child("game").child("blackjack").attribute("state").value();
        if (path == anna.table + "turn_offer") {
            const auto place = message.child("users").child("user").child("place");
            std::vector<std::string> actions = wire::split(place.child("turn").attribute("actions").value(), ',');
            if (actions.empty()) continue;
            const std::string action = actions[dice() % actions.size()];
            // The coins run from 2 to 20 in steps of 2. They go along with moves other than bets
            // too, and must not get those refused.
            ASSERT_EQ(anna.turn(fmt::format(R"(place="1" action="{}" coins="{}")", action, dice() % 10 * 2 + 2)), 0);
            time += 800;  // time to see the last card of a round
        } else if (state == "game") {
            time += 2000;  // the cards are dealt
        } else if (message.child("game").child("blackjack").attribute("redeal")) {
            time += 6000;
        } else if (state == "finish") {
            const auto game = message.child("users").child("user").child("place").child("game");
            // The win includes the returned stake, so all_bet is taken off: a bet of 10, doubled
            // and won, has win 40 and all_bet 20, which adds 20000.
            expected += (game.attribute("win").as_int() - game.attribute("all_bet").as_int()) * std::int64_t{1000};
            // Prizes reach the balance from outside the rounds. The command has to give their
            // total so far, as it is added afresh each time and never kept in expected.
            ASSERT_EQ(anna.person().balance, expected + std::stoll(server.control("prizes")));
            if (++rounds == 1000) break;
            time += 12000;
        }
    }
    EXPECT_EQ(rounds, 1000);
}

// The connection breaks again and again, before a request arrives or before its answer does. The game never waits for a
// move that the player doesn't know of.
TEST_F(BlackjackTest, GoesOnWithAReturningPlayer) {
    Guest anna(server, "anna");
    server.control(fmt::format("balance 100000000 user={}", anna.user));
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    std::mt19937 dice(5);
    int rounds = 0, losses = 0, silences = 0;
    // Twenty empty reads in a row, 5 seconds each, count as a game that hangs; any message sets
    // the count back.
    while (rounds < 20 && silences < 20) {
        const auto message = anna.line().next();
        const auto place = message.child("users").child("user").child("place");
        const auto actions = wire::split(place.child("turn").attribute("actions").value(), ',');
        if (!message) {
            time += 5000;
            ++silences;
            continue;
        }
        silences = 0;
        rounds += message.child("game").child("blackjack").attribute("state").value() == std::string_view("finish");
        if (message.attribute("path").value() != anna.table + "turn_offer" || actions.empty()) continue;
        const bool breaks = dice() % 4 == 0;
        if (breaks)
            server.control(fmt::format("{} path={}turn_make times=1", dice() % 2 ? "cut 0" : "late 1", anna.table));
        anna.turn(fmt::format(R"(place="1" action="{}" coins="2")", actions.back()));
        if (!breaks) continue;
        server.control(fmt::format("drop user={}", anna.user));
        time += dice() % 5000;
        // She names no seat here: seat 1 must still be hers from before the break.
        ASSERT_TRUE(anna.comeBack() && anna.enter());
        ASSERT_EQ(anna.place().owner(1), anna.user);
        ++losses;
    }
    EXPECT_EQ(rounds, 20);
    // Guards the test itself, which would prove little if the dice had hardly ever broken the
    // connection.
    EXPECT_GT(losses, 10);
    EXPECT_TRUE(server.protocolErrors().empty());
}

// While bets are open, a leaving player's coins come back at once. After the deal the bet stays
// and the hand is finished without her: her 20 beats the dealer's 19, so 20 coins arrive later,
// from 490000 to 510000.
TEST_F(BlackjackTest, PaysALeavingPlayerAndKeepsTheSeatUntilThen) {
    Guest anna(server, "anna"), boris(server, "boris");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    ASSERT_TRUE(boris.join("blackjack_sixdeck", 900, true) && boris.enter());
    anna.turn(R"(place="1" action="bet_add" coins="10")");
    Guest vera(server, "vera");
    ASSERT_TRUE(vera.join("blackjack_sixdeck", 900) && vera.enter(2));
    vera.turn(R"(place="2" action="bet_add" coins="10")");
    anna.ask("/lobby/lobby_return");
    EXPECT_EQ(anna.person().balance, 500000);  // during the bets, the player gets them back
    EXPECT_EQ(vera.person().balance, 490000);
    vera.ask("/lobby/lobby_return");

    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    anna.turn(R"(place="1" action="bet_add" coins="10")");
    server.control(fmt::format("cards {},{},{},{} user={}", ten, ten, ten, 8, anna.user));
    anna.turn(R"(place="1" action="deal")");
    anna.ask("/lobby/lobby_return");
    EXPECT_EQ(anna.person().balance, 490000);
    EXPECT_EQ(boris.ask("watcher_to_player", R"(<place id="1"/>)").child("error").attribute("code").as_int(), 9001013);
    // One poll a second, so that each phase of the round ends at its own time.
    for (int second = 0; second < 12; ++second) {
        time += 1000;
        server.poll();
    }
    EXPECT_EQ(anna.person().balance, 510000);
    EXPECT_TRUE(boris.ask("watcher_to_player", R"(<place id="1"/>)").child("table"));
}

// A player who lets 90 seconds pass without a bet loses the seat. Here the connection breaks at
// 80. If she reads her messages after the return, the seat goes at 90; if the server can't know
// that she has read them, she keeps it beyond that and loses it by 120.
TEST_F(BlackjackTest, AnIdleSeatIsTakenBackOnceItsPlayerCanHearOfIt) {
    Guest anna(server, "anna"), boris(server, "boris");
    const auto pass = [this](int seconds) {
        time += seconds * 1000;
        server.poll();
    };
    enum { Reads, ReadsSlowly, SaysNothing };
    for (const int what : {Reads, ReadsSlowly, SaysNothing}) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
        for (const int seconds : {30, 30, 20}) pass(seconds);
        ASSERT_TRUE(anna.comeBack() && anna.ask("context"));
        const auto hasRead = [&anna] { return anna.ask("/lobby/table_status", R"(<table id="900"/>)"); };
        if (what == Reads) hasRead();
        pass(5);
        pass(5);
        EXPECT_EQ(anna.place().owner(1), what == Reads ? 0 : anna.user);
        if (what == ReadsSlowly) {
            while (anna.line().next()) {
            }
            hasRead();
            EXPECT_TRUE(anna.pushed("change_state"));
            EXPECT_TRUE(anna.pushed("turn_offer")) << "she can bet";
        }
        pass(30);
        EXPECT_EQ(anna.place().owner(1), 0);
        EXPECT_TRUE(anna.pushed("player_to_watcher").child("table"));
        anna.ask("/lobby/lobby_return");
    }

    // The idle time belongs to the player, not to the seat: Boris sits down after her 80 seconds,
    // and 10 more must not cost him the seat. He loses it through 90 seconds of his own.
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    for (const int seconds : {30, 30, 20}) pass(seconds);
    anna.ask("/lobby/lobby_return");
    ASSERT_TRUE(boris.join("blackjack_sixdeck", 900) && boris.enter(1));
    pass(10);
    EXPECT_EQ(boris.place().owner(1), boris.user) << "it was she who didn't bet";
    for (const int seconds : {30, 30, 30}) pass(seconds);
    EXPECT_EQ(boris.place().owner(1), 0);
}

TEST_F(BlackjackTest, IsPlayedByOthersToo) {
    server.control("table_set 900 free=1");
    Guest anna(server, "anna");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900, true) && anna.enter());
    std::set<std::string> seen;
    std::int64_t began = time;
    // 200 steps of half a second make 100 seconds, enough for all four kinds of move to turn up.
    for (int second = 0; second < 200; ++second) {
        time += 500;
        server.poll();
        while (const auto message = anna.line().next()) {
            if (message.attribute("path").value() == anna.table + "turn_make")
                seen.insert(message.child("user").child("place").child("turn").attribute("action").value());
            const std::string state = message.child("game").child("blackjack").attribute("state").value();
            if (state == "bet") began = time;
            if (state == "game") {
                EXPECT_GE(time - began, 9000) << "she may want to sit down";
            }
        }
    }
    for (const char* action : {"bet_add", "deal", "hit", "stand"}) EXPECT_TRUE(seen.count(action)) << action;
}
