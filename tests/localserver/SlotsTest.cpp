/*
 * Tests the slot machines on two levels. The first half uses the rules alone: it spins a machine
 * loaded from its model file, plays the side games that come up, and compares what is paid back
 * with a figure calculated from the reels. The second half plays through a server, where a guest
 * reads an offer, sends a turn, reads what was made of it and then the next offer. Rare results
 * are not waited for there but ordered through control, and balances are compared to the last
 * unit.
 */
#include <array>
#include <cmath>
#include <deque>
#include <numeric>
#include <pugixml.hpp>

#include "Guest.h"
#include "engine/Resources.h"
#include "localserver/Match3Rules.h"
#include "localserver/SlotGames.h"
#include "tests/support/Machines.h"

using namespace localserver;

namespace {

/// The rules of a slot machine alone, played by somebody who makes the first move that is offered.
struct SlotRulesTest : testing::TestWithParam<std::string> {
    void SetUp() override {
        const std::string& name = GetParam();
        file = engine::resources::folder() + "/xml/slots/" + name + "_model.xml";
        ASSERT_TRUE(machine.load(file));
        // The pirates' machine pays by ways, 243 being 3 to the power of 5 for three rows on five
        // reels; the others have 20 lines. The cost depends on this choice and is therefore worked
        // out after it.
        stake.lines = name == "slots_pirates" ? 243 : 20;
        cost = machine.cost(stake);
    }

    /// The share of the bet that lines or ways pay back, calculated from the file: from the share of each symbol on
    /// each reel.
    double exactly() const {
        pugi::xml_document document;
        EXPECT_TRUE(document.load_file(file.c_str()));
        const auto root = document.document_element();
        std::set<int> wild;
        // A symbol with a non-empty replace attribute is wild and counts as a match for any symbol
        // of a combination.
        for (const auto& symbol : root.child("symbols").children())
            if (*symbol.attribute("replace").value()) wild.insert(symbol.attribute("id").as_int());
        const bool ways = stake.lines == 243;
        double sum = 0;
        for (const auto& combination : root.child("combinations").children()) {
            const int pay = combination.attribute("pay").as_int();
            // A combination is written as symbol and count, so 3:4 means symbol 3 on the first
            // four reels.
            const auto symbols = wire::split(combination.attribute("symbols").value(), ':');
            const int symbol = std::stoi(symbols[0]), count = std::stoi(symbols[1]);
            double part = pay;
            int number = 0;
            for (const auto& reel : root.child("drums").children()) {
                const auto strip = wire::split(reel.attribute("symbols").value(), ',');
                const auto fits = [&](std::size_t at) {
                    // The strip is a ring, so a window that starts near its end goes on at its
                    // beginning.
                    const int there = std::stoi(strip[at % strip.size()]);
                    return there == symbol || wild.count(there);
                };
                double hits = 0, none = 0;  // on average in the window, or in one row of it; and the share without any
                for (std::size_t i = 0; i < strip.size(); ++i) {
                    // With ways, a reel counts by the three places of its window, with lines by a
                    // single row. On a strip of 30 with two matches far apart, the hits add up to
                    // 6 for ways and 2 for lines, and the starts without any match to 24 and 28.
                    const int all = fits(i) + (ways ? fits(i + 1) + fits(i + 2) : 0);
                    hits += all;
                    none += all == 0;
                }
                // Reels within the combination multiply by their average hits, and the next one by
                // its share without any, so that a longer run isn't counted as a shorter one too.
                // For three alike, reels 0 to 2 must match, reel 3 must not, and reel 4 has no
                // influence.
                if (number < count) part *= hits / static_cast<double>(strip.size());
                if (number == count) part *= none / static_cast<double>(strip.size());
                ++number;
            }
            sum += part;
        }
        // With lines, the number of lines is a factor of both the win and the cost and cancels
        // out. With ways, a combination pays once for the whole bet, so the sum is still to be
        // divided by the cost.
        return ways ? sum / cost : sum;
    }

    /// Plays a match-3 round like somebody who sees what a swap matches, but not what falls in.
    std::unique_ptr<slots::SideGame> playMatch3(int id, std::int64_t stake) {
        using namespace match3;
        // The parameter hides the member of the same name: here the stake is the number of chips
        // to be doubled, or 0 for a game won on the reels.
        auto game = slots::SideGame::make(id, {machine, rng, cost, stake, {}, machine.info(id), {}});
        pugi::xml_document document;
        pugi::xml_node bonus = document.append_child("bonus");
        game->offer(bonus.append_child("turn"));
        // A board of the player's own, filled from the offer and then moved along with the game.
        // It has to follow each swap exactly, or later moves would be chosen on a board that no
        // longer exists.
        Board board(match3::round, 7, 7);
        std::vector<int> colors, unseen(49);
        // The 49 numbers from 100 to 148 are all different and no real colours, so pieces that
        // fall in during a trial match nothing and add no points that a player couldn't foresee.
        std::iota(unseen.begin(), unseen.end(), 100);
        for (const auto& color : wire::split(bonus.child("info").attribute("cached_colors").value(), ','))
            colors.push_back(std::stoi(color));
        int place = 0;
        for (const auto& row : wire::split(bonus.child("info").attribute("board").value(), ';'))
            for (const auto& cell : wire::split(row, ',')) {
                const int value = std::stoi(cell);
                // Cells are listed row by row. A value above 100 holds the piece in its hundreds
                // and the power in its last digit: 705 is piece 7 with power 5, while a plain 4 is
                // piece 4 without power.
                board.put({place % 7, place / 7},
                          {value > 100 ? value / 100 : value, static_cast<Power>(value / 100 ? value % 10 : 0)});
                ++place;
            }
        while (!game->over) {
            // Starting below zero lets a swap without points be chosen if nothing better is
            // allowed. Among equals the first one found stays.
            int most = -1;
            Spot from, to;
            for (int x = 0; x < 7; ++x)
                for (int y = 0; y < 7; ++y)
                    for (const Spot next : {Spot{x + 1, y}, Spot{x, y + 1}}) {
                        if (!board.allows({x, y}, next)) continue;
                        // The trial is played on a copy, as playing changes the board.
                        Board tried = board;
                        if (const int points = tried.play({x, y}, next, unseen, 0); points > most)
                            most = points, from = {x, y}, to = next;
                    }
            pugi::xml_node move = document.append_child("turn"), made = document.append_child("made");
            put(move, "action", "swap", "first", fmt::format("{},{}", from.x, from.y), "second",
                fmt::format("{},{}", to.x, to.y));
            EXPECT_TRUE(game->move(move, made));
            // The game tells where in the list of colours the falling pieces begin. With the same
            // list and the same start, this board gets the same pieces.
            board.play(from, to, colors, made.attribute("index_color").as_int());
        }
        return game;
    }
    /// Plays a side game to its end, and returns it.
    std::unique_ptr<slots::SideGame> play(int id, const slots::Machine::Window& window) {
        // A match-3 game needs swaps that suit its board, which the fixed answers below can't
        // give.
        if (id == 19) return playMatch3(id, 0);
        auto game = slots::SideGame::make(id, {machine, rng, cost, 0, window, machine.info(id), {}});
        // The place runs from 1 to 12 and starts again, so a move refused because its place is
        // used up is followed by one elsewhere. The limit of 200 tries keeps a game that never
        // ends from hanging the test.
        for (int tries = 0, place = 1; !game->over && tries < 200; ++tries, place = place % 12 + 1) {
            pugi::xml_document document;
            pugi::xml_node offer = document.append_child("turn"), move = document.append_child("turn");
            game->offer(offer);
            const std::string actions = offer.attribute("actions").value();
            // One move carries the answers to several kinds of question at once, so the loop need
            // not know which game it plays. The action is the first one offered.
            put(move, "action", actions.substr(0, actions.find(',')), "pos", place, "coord", place, "colors", "1,2,3");
            game->move(move, document.append_child("made"));
        }
        EXPECT_TRUE(game->over) << "game " << id << " has no end";
        return game;
    }

    /// The average win of a symbol that fills its reels. If each spin were counted, the rarest wins would decide the
    /// test.
    double filling(int symbol) {
        // The value is worked out once for each symbol, because 20000 spins are too many to repeat
        // for each free game. A new entry starts at zero and is summed up in place.
        const auto [found, isNew] = fillings.try_emplace(symbol);
        if (!isNew) return found->second;
        constexpr int spins = 20000, reels = 5, rows = 3;
        std::array<double, reels> share{};  // of the windows in which a reel has it
        for (int i = 0; i < spins; ++i) {
            std::set<int> there;
            for (const auto& [cell, shown] : machine.spin(rng))
                if (shown == symbol) there.insert((cell - 1) % reels);
            for (const int reel : there) share.at(static_cast<std::size_t>(reel)) += 1.0 / spins;
        }
        // Goes through the 32 ways in which five reels can have the symbol or not, and weighs each
        // one's win by its chance. If each reel has it in 0.3 of the windows, all five together
        // weigh 0.3 to the fifth power, about 0.0024.
        for (int filled = 0; filled < 1 << reels; ++filled) {
            double chance = 1;
            slots::Machine::Window window;
            for (int reel = 0; reel < reels; ++reel) {
                const bool fills = filled >> reel & 1;
                const double has = share.at(static_cast<std::size_t>(reel));
                chance *= fills ? has : 1 - has;
                // A reel that has the symbol is filled with it from top to bottom; the others get
                // 0, which stands for no symbol. Reel 1 in row 2 is cell 12.
                for (int row = 0; row < rows; ++row) window[reel + 1 + reels * row] = fills ? symbol : 0;
            }
            found->second += chance * machine.expanded(window, stake, symbol);
        }
        return found->second;
    }

    std::string file;
    // Valid for one machine and one stake only, which holds because the fixture is built anew for
    // each test.
    std::map<int, double> fillings;
    slots::Machine machine;
    slots::Stake stake;
    int cost = 0;
    // The fixed seed gives the same numbers in each run, so a failure can be repeated.
    std::mt19937 rng{7};
};

/// In an evening, a player meets the side games of the machine and gets most of the bets back. The limits are wider
/// than chance varies in so many spins.
TEST_P(SlotRulesTest, GiveBackWhatTheFileSaysAndShowWhatTheyHave) {
    constexpr int spins = 50000;
    const double exact = exactly();
    double lines = 0, all = 0;
    int any = 0;
    std::map<int, int> begun;  // by side game
    for (int i = 0; i < spins; ++i) {
        int rounds = 0, mult = 1, expanding = 0;
        // The first pass is the paid spin, and the following ones use up the free rounds it
        // brought, including those won on the way.
        for (bool paid = true; paid || rounds; paid = false) {
            const auto window = machine.spin(rng);
            // The calculated average stands in for the line wins of this spin, which takes their
            // chance out of the total. The real line wins are summed separately and compared with
            // that average further down.
            double won = exact * cost * mult;
            if (!paid) --rounds;
            if (expanding) won += filling(expanding) * mult;
            int more = 0, moreMult = 1;
            const auto wins = machine.wins(window, stake);
            if (paid) any += !wins.empty();
            for (const slots::Win& win : wins) {
                if (paid) lines += win.chips;
                if (paid && win.game) ++begun[win.game];
                // Remembers the rounds and their multiplier until the wins are through. A side
                // game played later in this loop can replace both.
                if (win.rounds) more = win.rounds, moreMult = win.mult;
                if (!win.game) continue;
                const auto game = play(win.game, window);
                won += static_cast<double>(game->win);
                if (game->rounds) more = game->rounds, moreMult = game->mult;
                if (game->expanding) expanding = game->expanding;
            }
            // The multiplier is set only when a series begins; rounds added in the middle keep the
            // one in force. The current round is already taken off, so rounds won in the last one
            // begin a new series.
            if (more && !rounds) mult = moreMult;
            rounds += more;
            all += won;
        }
    }
    const double staked = static_cast<double>(spins) * cost;
    EXPECT_NEAR(lines / staked / exact, 1, 0.08) << exact;
    EXPECT_NEAR(all / staked, 0.95, 0.1);
    // Turns a count into the number of spins per event: 20000 wins in 50000 spins are one in 2.5.
    // A game that never came gives infinity and fails the check too.
    const auto oneIn = [](int times) { return static_cast<double>(spins) / times; };
    EXPECT_NEAR(oneIn(any), 2.5, 0.5);
    for (int game = 1; game < 20; ++game)
        if (machine.combinationOf(game)) {
            // The range goes from one in 80 spins to one in 144, counting only games that a paid
            // spin began.
            EXPECT_NEAR(oneIn(begun[game]), 112, 32) << "game " << game;
        }

    if (!machine.offersDouble(20)) return;
    double doubled = 0;
    constexpr int rounds = 300;
    const auto stakes = {50, 99, 150, 275, 1000, 10000};
    // Each win is divided by its stake before it is added, so that the 10000 chips weigh no more
    // than the 50. The average is over 1800 games.
    for (const int stake : stakes)
        for (int i = 0; i < rounds; ++i) doubled += static_cast<double>(playMatch3(20, stake)->win) / stake;
    doubled /= rounds * static_cast<double>(stakes.size());
    EXPECT_GT(doubled, 0.7);
    EXPECT_LT(doubled, 0.98);
}

/// A symbol that passes twice within one window makes the reels look like a strip that is too short.
TEST_P(SlotRulesTest, HaveRoomBetweenTwoAlike) {
    pugi::xml_document document;
    ASSERT_TRUE(document.load_file(file.c_str()));
    for (const auto& reel : document.document_element().child("drums").children()) {
        const std::vector<int> strip = wire::numbers(reel.attribute("symbols").value());
        // Distances 1 and 2 lie within a window of three rows, and 3 is the place that comes in
        // next. The strip is checked as a ring, across its end too. Only symbol 9 of
        // slots_snowqueen may stand closer to itself.
        for (std::size_t i = 0; i < strip.size(); ++i)
            for (const std::size_t far : {1, 2, 3}) {
                const int symbol = strip[i];
                const bool halves = GetParam() == "slots_snowqueen" && symbol == 9;
                EXPECT_TRUE(halves || symbol != strip[(i + far) % strip.size()]) << symbol;
            }
    }
}

/// A combination that a test orders comes with the next spin.
TEST_P(SlotRulesTest, LayEachCombination) {
    pugi::xml_document document;
    ASSERT_TRUE(document.load_file(file.c_str()));
    // With the smallest stake, only a combination that lies where this stake reaches counts as a
    // win; one laid on a later line would be missed.
    stake.lines = stake.lines == 243 ? 3 : 1;
    for (const auto& combination : document.document_element().child("combinations").children())
        for (int i = 0; i < 20; ++i) {
            const int id = combination.attribute("id").as_int();
            // The rest of the window is random, so each combination is laid twenty times. Others
            // may win beside it, but the ordered one must be among them.
            const auto wins = machine.wins(machine.with(id, rng), stake);
            EXPECT_TRUE(std::any_of(wins.begin(), wins.end(), [id](auto& win) { return win.combination == id; })) << id;
        }
}

/// A refused move leaves the question open.
TEST(SlotGamesTest, AskUntilTheyAreAnswered) {
    std::mt19937 rng{7};
    const slots::Machine machine;
    for (const auto& [id, info] : {std::pair{8, "12,3;2:3"}, std::pair{14, "5:4;0:3"}}) {
        const auto game = slots::SideGame::make(id, {machine, rng, 20, 0, {}, info, {}});
        const auto moves = [&](const char* action) {
            pugi::xml_document document;
            pugi::xml_node turn = document.append_child("turn");
            put(turn, "action", action, "pos", 1);
            return game->move(turn, document.append_child("made"));
        };
        EXPECT_TRUE(moves("select"));
        // The place is taken by the first selection, so the same move is refused. That it neither
        // ends the game nor changes what may follow is shown by the collect that comes next.
        EXPECT_FALSE(moves("select"));
        EXPECT_TRUE(moves("collect"));
        EXPECT_TRUE(game->over) << id;
    }
}

TEST(SlotGamesTest, HaveNoJokerWhereTheHigherCardWins) {
    std::mt19937 rng{7};
    const slots::Machine machine;
    // The last argument is the test's order for the next card. Cards run from 1 to 52, and 53, a
    // joker, has to be turned down here even though it was ordered.
    const auto game = slots::SideGame::make(1, {machine, rng, 20, 10, {}, "", [] { return 53; }});
    pugi::xml_document document;
    pugi::xml_node turn = document.append_child("turn");
    game->offer(turn);
    EXPECT_LE(turn.attribute("cards").as_int(), 52);
}

TEST(SlotGamesTest, ShowADealersCardThatOthersBeatAsOftenAsTheyLose) {
    std::mt19937 rng{7};
    const slots::Machine machine;
    constexpr int games = 4000;
    std::int64_t won = 0;
    for (int i = 0; i < games; ++i) {
        const auto game = slots::SideGame::make(1, {machine, rng, 20, 10, {}, "", {}});
        pugi::xml_document document;
        pugi::xml_node turn = document.append_child("turn"), made = document.append_child("made");
        game->offer(turn);
        const int rank = (turn.attribute("cards").as_int() - 1) % 13;  // from the two to the ace
        // The dealer shows neither a two nor an ace, so each guess can still go either way.
        ASSERT_TRUE(rank > 0 && rank < 12) << rank;
        // The choice goes round places 2 to 5, so that a card placed with a preference would show
        // in the average.
        put(turn, "action", "select", "pos", i % 4 + 2);
        ASSERT_TRUE(game->move(turn, made));
        won += made.attribute("win").as_llong();
    }
    // An average of 10 for a stake of 10 means that nobody has an advantage. If a win gives 20 and
    // a loss nothing, the average of 4000 games varies by about 0.16, and 0.5 is three times that.
    EXPECT_NEAR(static_cast<double>(won) / games, 10, 0.5);
}

TEST(SlotGamesTest, DealJokersOnlyWhenOrdered) {
    std::mt19937 rng{7};
    const slots::Machine machine;
    const auto deal = [&](slots::SideGame& game) {
        pugi::xml_document document;
        pugi::xml_node turn = document.append_child("turn"), made = document.append_child("made");
        put(turn, "action", "deal", "type", "color", "suit", 1);
        game.move(turn, made);
        return made.attribute("card").as_int();
    };
    // With one joker in a deck of 53, there would be less than one chance in 10000 that none comes
    // in 500 deals.
    for (int i = 0; i < 500; ++i) EXPECT_LE(deal(*slots::SideGame::make(2, {machine, rng, 20, 10, {}, "", {}})), 52);
    EXPECT_EQ(deal(*slots::SideGame::make(2, {machine, rng, 20, 10, {}, "", [] { return 53; }})), 53);
}

/// With a single deck, the suit that has come four times would come next in only 9 of 48 games.
TEST(SlotGamesTest, BringEachSuitAsOftenWhateverHasCome) {
    std::mt19937 rng{7};
    const slots::Machine machine;
    constexpr int games = 4000;
    int again = 0;
    for (int i = 0; i < games; ++i) {
        int card = 0;
        const auto game =
            slots::SideGame::make(2, {machine, rng, 20, 10, {}, "", [&] { return ++card < 5 ? card : 0; }});
        for (int dealt = 1; dealt <= 5; ++dealt) {
            pugi::xml_document document;
            pugi::xml_node turn = document.append_child("turn"), made = document.append_child("made");
            put(turn, "action", "deal", "type", "color", "suit", 1);
            ASSERT_TRUE(game->move(turn, made));
            if (dealt < 5) continue;
            EXPECT_GT(made.attribute("card").as_int(), 4) << "none comes twice";
            // Cards 1 to 13 are the first suit. At one in four it comes about 1000 times, and 121
            // more or less are allowed; a single deck would give about 750.
            again += made.attribute("card").as_int() <= 13;
        }
    }
    EXPECT_NEAR(again, games / 4, games / 33);
}

INSTANTIATE_TEST_SUITE_P(Slots, SlotRulesTest, testing::ValuesIn(machines::all()),
                         [](const auto& each) { return each.param.substr(6); });

}  // namespace

namespace {

/// Players at slot machines of their own.
struct SlotsTest : Visit {
    bool sit(Guest& guest, const std::string& handle) {
        return guest.create(handle) && guest.enter(1, R"(<convention places="1" chcn="1" chpr="100" bet="100"/>)");
    }
    /// The next offer to a guest: its moves, such as "bet", and the free games left and in all, as in "round 10/10". A
    /// side game's number stands before its moves.
    std::string offer(Guest& guest) {
        kept.reset();
        last = kept.append_copy(guest.pushed("turn_offer").child("users").child("user").child("place"));
        const pugi::xml_node game = last.child("game"), bonus = last.child("bonus");
        std::string text = bonus ? fmt::format("{} {}", bonus.attribute("id").value(),
                                               bonus.child("turn").attribute("actions").value())
                                 : last.child("turn").attribute("actions").value();
        if (game.attribute("allround"))
            text += fmt::format(" {}/{}", game.attribute("freeround").value(), game.attribute("allround").value());
        return text;
    }
    // The node belongs to the message just read. Its values are to be taken before the next offer
    // is asked for, and the result comes before that offer.
    pugi::xml_node made(Guest& guest) { return guest.pushed("turn_make").child("user").child("place"); }
    static std::int64_t win(pugi::xml_node place) { return place.child("game").attribute("win").as_llong(); }

    // A bet of 2 on each of 20 lines, which makes 40 chips.
    static constexpr const char* spin = R"(place="1" action="bet" coins="2,1:20")";
    pugi::xml_document kept;  // a message lives until the next one only
    pugi::xml_node last;
};

}  // namespace

TEST_F(SlotsTest, FreeRoundsOutlastABrokenLineAndAVisit) {
    Guest anna(server, "anna");
    ASSERT_TRUE(sit(anna, "slots_gusar"));
    EXPECT_EQ(offer(anna), "bet");
    // No free game has been won yet, so a round is refused. The code 9002025 stands for a move
    // that the present offer doesn't allow.
    EXPECT_EQ(anna.turn(R"(place="1" action="round")"), 9002025);
    EXPECT_EQ(anna.turn(R"(place="1" action="bet" coins="2,1:7")"), 9002025) << "no such number of lines";
    server.control(fmt::format("combination 0 user={}", anna.user));
    EXPECT_EQ(anna.turn(R"(place="1" action="bet" coins="7,1:20")"), 0);
    const std::int64_t rich = anna.person().balance;
    // The balance of 1000 is only 10 chips, too few for a bet of 40, which has a code of its own.
    // The refused spin doesn't use up the ordered free games: they come with the next one.
    server.control(fmt::format("balance 1000 user={}; bonus 0 user={}", anna.user, anna.user));
    made(anna), offer(anna);
    EXPECT_EQ(anna.turn(spin), 9001005);
    server.control(fmt::format("balance {} user={}", rich, anna.user));

    std::int64_t balance = anna.person().balance;
    ASSERT_EQ(anna.turn(spin), 0);
    const auto result = made(anna);
    EXPECT_EQ(result.child("game").attribute("bet").as_int(), 40);
    EXPECT_TRUE(result.child("turn").child("window").attribute("cells"));
    // Wins and bets are in chips, the balance is in hundredths of them.
    balance += (win(result) - 40) * 100;
    EXPECT_EQ(anna.person().balance, balance);
    const std::string rounds = offer(anna);
    EXPECT_EQ(rounds, "round 10/10");
    server.control(fmt::format("combination 2 10 user={}", anna.user));  // and no side game
    // Free games have to be played before the next bet, so the same spin is refused now.
    EXPECT_EQ(anna.turn(spin), 9002025);

    ASSERT_EQ(anna.turn(R"(place="1" action="round")"), 0);
    ASSERT_TRUE(anna.comeBack() && anna.enter(1));
    // Only the beginning is compared, as the number of games in all is not what matters here.
    EXPECT_EQ(offer(anna).substr(0, 8), "round 9/");
    anna.ask("/lobby/table_leave");
    // A day passes and the guest sits down anew: the free games belong to the player and the
    // machine, not to the visit.
    time += 86400000;
    ASSERT_TRUE(sit(anna, "slots_gusar"));
    EXPECT_EQ(offer(anna).substr(0, 8), "round 9/");

    std::int64_t won = last.child("game").attribute("winround").as_llong();
    std::string now;
    balance = anna.person().balance;
    // Three games have been played so far: two bets and one free round.
    int games = 3;
    do {
        // The counter goes up first, so game 4 is ordered without a win, game 5 with combination
        // 2, and so on in turn.
        server.control(fmt::format("combination {} user={}", ++games % 2 * 2, anna.user));  // each second game wins
        ASSERT_EQ(anna.turn(R"(place="1" action="round")"), 0);
        const std::int64_t more = win(made(anna));
        won += more, balance += more * 100;
        now = offer(anna);
    } while (now.starts_with("round"));
    EXPECT_EQ(last.child("game").attribute("winround").as_llong(), won);
    EXPECT_EQ(anna.person().balance, balance);
    EXPECT_EQ(anna.person().games.begin()->second.experience, games) << "free games count, also without a win";
    EXPECT_TRUE(server.protocolErrors().empty());
}

TEST_F(SlotsTest, AFrozenSymbolWinsAsOftenAsTheFreeGamesSay) {
    Guest anna(server, "anna");
    ASSERT_TRUE(sit(anna, "slots_snowqueen"));
    offer(anna);
    // Gives an order if there is one, makes the move and reads the messages up to the next offer.
    // The result is what the frozen symbol won, 0 if there was none, and is read before the offer
    // replaces the message.
    const auto play = [&](const std::string& order, const char* action) {
        if (!order.empty()) server.control(fmt::format("{} user={}", order, anna.user));
        EXPECT_EQ(anna.turn(fmt::format(R"(place="1" action="{}" pos="1" coins="2,1:20")", action)), 0) << action;
        const auto told = made(anna).child("turn");
        const int filled = told.child("expanding").attribute("win").as_int();
        offer(anna);
        return filled;
    };
    play("bonus 9", "bet");
    play("draws 4,0", "9");  // twenty rounds, four times the win
    play("", "select");
    play("", "select");
    play("", "end");
    play("bonus 12", "round");
    play("", "12");
    // The symbol is in the offer that is open now, and ending the side game would replace that
    // offer.
    const int frozen = last.child("bonus").child("turn").attribute("symbol_expanding").as_int();
    play("", "end");
    constexpr int pays[] = {50, 50, 100, 150, 200, 250, 500};  // what five of the symbols 1 to 7 pay
    // The win is the pay times 2 for the bet, 20 for the lines and 4 for the free games. If symbol
    // 3 is frozen, combination 9 is ordered, and 100 × 2 × 20 × 4 makes 16000.
    EXPECT_EQ(play(fmt::format("combination {}", frozen * 3), "round"), pays[frozen - 1] * 2 * 20 * 4);
}

/// The last free game of a series wins a side game that gives more of them.
TEST_F(SlotsTest, FreeRoundsOfAGameGoOnTopOfTheSeries) {
    Guest anna(server, "anna");
    ASSERT_TRUE(sit(anna, "slots_piracyattack"));
    offer(anna);
    const auto play = [&](const std::string& order, const char* action) {
        if (!order.empty()) server.control(fmt::format("{} user={}", order, anna.user));
        EXPECT_EQ(anna.turn(fmt::format(R"(place="1" action="{}" pos="1" coins="2,1:20")", action)), 0) << action;
        made(anna);
        return offer(anna);
    };
    ASSERT_EQ(play("bonus 0", "bet"), "round 10/10");
    // The order covers the nine rounds that the loop plays, so no side game comes by chance before
    // the tenth.
    server.control(fmt::format("combination 8 9 user={}", anna.user));
    for (int round = 1; round < 10; ++round) play("", "round");
    play("bonus 9", "round");
    // The win of the series is copied as text, because the following moves replace the offer that
    // holds it.
    const std::string won = last.child("game").attribute("winround").value();
    play("draws 0,0", "9");  // five rounds or more
    play("", "select");
    play("", "select");
    const std::string now = play("", "end");
    const int more = last.child("game").attribute("freeround").as_int();
    // The series had no rounds left, so the new ones are those still to play, while the total
    // grows from 10: five more give round 5/15. The chips won so far stay with it, as the last
    // check shows.
    EXPECT_EQ(now, fmt::format("round {}/{}", more, 10 + more));
    EXPECT_NE(won, "0");
    EXPECT_EQ(last.child("game").attribute("winround").value(), won);
}

TEST_F(SlotsTest, AGameThatWasLeftIsThereAgain) {
    Guest anna(server, "anna");
    ASSERT_TRUE(sit(anna, "slots_gusar"));
    offer(anna);
    server.control(fmt::format("bonus 15 user={}", anna.user));
    ASSERT_EQ(anna.turn(spin), 0);
    made(anna);
    // The side game is the only move on offer, so the player can't bet past it. Opening it is a
    // turn of its own that plays nothing yet.
    EXPECT_EQ(offer(anna), "15");
    ASSERT_EQ(anna.turn(R"(place="1" action="15")"), 0);
    EXPECT_FALSE(made(anna).child("turn").first_child());
    EXPECT_EQ(offer(anna), "15 start");
    ASSERT_EQ(anna.turn(R"(place="1" action="start")"), 0);
    const auto first = made(anna).child("turn").child("bonus").child("turn");
    // Both numbers are read before the next offer, since they are needed after that message is
    // gone.
    const int points = first.attribute("points").as_int(), multi = first.attribute("multi").as_int();
    EXPECT_EQ(offer(anna), "15 continue");

    anna.ask("/lobby/table_leave");
    ASSERT_TRUE(sit(anna, "slots_gusar"));
    EXPECT_EQ(offer(anna), "15 continue");
    // The first result is in the history of the new visit, so the game was resumed and not begun
    // again.
    EXPECT_EQ(last.child("bonus").child("turn").attribute("history").value(), fmt::format("{}:{}", points, multi));
    const std::int64_t balance = anna.person().balance;
    server.control(fmt::format("draws 11,0,3,3 user={}", anna.user));  // 50 × 1 and 5 × 1, for a bet of 40
    ASSERT_EQ(anna.turn(R"(place="1" action="continue")"), 0);
    made(anna), offer(anna);
    ASSERT_EQ(anna.turn(R"(place="1" action="continue")"), 0);
    const std::int64_t won = win(made(anna));
    // The ordered draws bring 55 points, which make 2200 at a bet of 40. The first draw was left
    // to chance and is added the same way: 10 points times 2 would be 800 more. The spin was paid
    // before the balance was noted, so the bet doesn't appear here.
    EXPECT_EQ(won, 2200 + points * multi * 40);
    EXPECT_EQ(offer(anna), "bet");
    EXPECT_EQ(anna.person().balance, balance + won * 100);
}

// With the booster, two pieces that aren't neighbours may be swapped, but no chest gets down that way.
TEST_F(SlotsTest, AChestMovesStepByStep) {
    Guest anna(server, "anna");
    ASSERT_TRUE(sit(anna, "slots_paradise"));
    offer(anna);
    server.control(fmt::format("bonus 19 user={}", anna.user));
    ASSERT_EQ(anna.turn(spin), 0);
    made(anna), offer(anna);
    ASSERT_EQ(anna.turn(R"(place="1" action="19")"), 0);
    made(anna), offer(anna);
    const std::string board = last.child("bonus").child("info").attribute("board").value();
    // The commas before the chest give its column, which is right only because it starts in the
    // top row, before a semicolon ends the row. In a row that begins with 2,705 it is column 1.
    const auto chest = std::count(board.begin(), board.begin() + static_cast<std::ptrdiff_t>(board.find("705")), ',');
    const auto swap = [&](std::ptrdiff_t x, int y) {
        return anna.turn(fmt::format(R"(place="1" action="swap" first="{},0" second="{},{}")", chest, x, y));
    };
    // Neither a place six rows down nor the chest's own place is a step. Both refusals leave the
    // board as it was, so the third swap starts from the same spot and goes one row down.
    EXPECT_EQ(swap(chest, 6), 9002025);
    EXPECT_EQ(swap(chest, 0), 9002025);
    EXPECT_EQ(swap(chest, 1), 0);
}

TEST_F(SlotsTest, AWinIsDoubledOrLost) {
    for (const bool right : {true, false}) {
        Guest anna(server, right ? "anna" : "boris");
        ASSERT_TRUE(sit(anna, "slots_gusar"));
        offer(anna);
        const std::int64_t before = anna.person().balance;
        server.control(fmt::format("combination 1 user={}", anna.user));
        ASSERT_EQ(anna.turn(spin), 0);
        // The result is read before the balance, which therefore holds the win already.
        const std::int64_t won = win(made(anna)), balance = anna.person().balance;
        EXPECT_EQ(offer(anna), "bet,2");
        ASSERT_EQ(anna.turn(R"(place="1" action="2")"), 0);
        made(anna);
        // The win is taken off the balance as the stake as soon as the game opens, before a card
        // is dealt.
        EXPECT_EQ(anna.person().balance, balance - won * 100);
        EXPECT_EQ(offer(anna), "2 deal,exit");
        // With 13 cards to a suit, card 30 is in the third, the one guessed, and card 5 in the
        // first, which has the other colour.
        server.control(fmt::format("card {} user={}", right ? 30 : 5, anna.user));
        ASSERT_EQ(anna.turn(R"(place="1" action="deal" type="color" suit="3")"), 0);
        made(anna);
        EXPECT_EQ(offer(anna), right ? "2 deal,exit" : "bet");
        if (right) {
            // Card 40 is in the fourth suit. Guessing the suit pays four times the stake, where
            // the colour paid twice.
            server.control(fmt::format("card 40 user={}", anna.user));
            ASSERT_EQ(anna.turn(R"(place="1" action="deal" type="suit" suit="4")"), 0);
            made(anna);
            EXPECT_EQ(offer(anna), "2 deal,exit");
            // The latest card comes first.
            EXPECT_STREQ(last.child("bonus").child("turn").attribute("history").value(), "40,30");
            ASSERT_EQ(anna.turn(R"(place="1" action="exit")"), 0);
            made(anna);
            EXPECT_EQ(offer(anna), "bet");
        }
        // Two times four is eight times the win, and one of these was in the noted balance
        // already, so seven are new. After a wrong guess only the stake is missing.
        EXPECT_EQ(anna.person().balance, balance + (right ? 7 * won : -won) * 100);
        // The profit is kept in chips and counts from before the spin, so the bet is part of it.
        EXPECT_EQ(anna.person().games.at(playedGames().at("slots_gusar")).profit * 100,
                  static_cast<double>(anna.person().balance - before));
    }
}

TEST_F(SlotsTest, AWinIsTakenBackBeforeTheFirstGuess) {
    Guest anna(server, "anna");
    ASSERT_TRUE(sit(anna, "slots_gusar"));
    offer(anna);
    server.control(fmt::format("combination 1 user={}", anna.user));
    ASSERT_EQ(anna.turn(spin), 0);
    made(anna), offer(anna);
    const std::int64_t balance = anna.person().balance;
    const double rounds = anna.person().games.at(playedGames().at("slots_gusar")).experience;
    // Opening the game takes the chips, and leaving it without a guess returns exactly those, with
    // no round added to the player's experience.
    ASSERT_EQ(anna.turn(R"(place="1" action="2")"), 0);
    EXPECT_LT(anna.person().balance, balance);
    ASSERT_EQ(anna.turn(R"(place="1" action="exit")"), 0);
    EXPECT_EQ(anna.person().balance, balance);
    EXPECT_EQ(anna.person().games.at(playedGames().at("slots_gusar")).experience, rounds) << "nothing was played";
}

TEST_F(SlotsTest, APoorPlayerGetsTheChipsOfTheDoubleUp) {
    server.control("still on; table_set 900 free=3 bet=1000 observe=yes room=blackjack_sixdeck.1");
    // The two passes differ in the chips left when the player gets up from the other table: 2500
    // is enough to keep the double-up waiting, 2499 is not.
    for (const bool atBank : {false, true}) {
        Guest anna(server, atBank ? "anna" : "boris");
        ASSERT_TRUE(sit(anna, "slots_gusar"));
        offer(anna);
        const std::int64_t before = anna.person().balance;
        server.control(fmt::format("combination 1 user={0}; card 30 user={0}", anna.user));
        ASSERT_EQ(anna.turn(spin), 0);
        const std::int64_t won = win(made(anna));
        offer(anna);
        ASSERT_EQ(anna.turn(R"(place="1" action="2")"), 0);
        EXPECT_EQ(offer(anna), "2 deal,exit");
        ASSERT_EQ(anna.turn(R"(place="1" action="deal" type="color" suit="3")"), 0);
        EXPECT_EQ(offer(anna), "2 deal,exit");
        const std::int64_t left = anna.person().balance;
        // Sets the balance, lets a second pass and gives the server a turn. If the same number
        // comes back, nothing was paid out in the meantime.
        const auto has = [&](std::int64_t balance) {
            server.control(fmt::format("balance {} user={}", balance, anna.user));
            time += 1000;
            server.poll();
            return anna.person().balance;
        };
        anna.ask("/lobby/lobby_return");
        EXPECT_EQ(has(left), left) << "they wait";

        // The player takes the remaining chips to another table.
        ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter());
        const std::int64_t rest = atBank ? 2500 : 2499;
        // Even 2499 brings no payment while he sits at a table, since a win there could change it.
        EXPECT_EQ(has(rest), rest) << "he may win";
        anna.ask("/lobby/lobby_return");
        if (atBank) {
            EXPECT_EQ(has(2500), 2500);
            // The payment comes when the balance falls below 2500 with the player away from a
            // table, not only at the moment he leaves one.
            has(2499);
        }
        // The stake was doubled by the one right guess, hence two times the win. It is added to
        // what the last order had set.
        EXPECT_EQ(anna.person().balance, 2499 + 2 * won * 100) << (atBank ? "soon" : "before he presses a game");
        EXPECT_EQ(has(2499), 2499) << "once";
        // The balances set by order are no part of the game, so the profit is reckoned from what
        // was left after the guess.
        EXPECT_EQ(anna.person().games.at(playedGames().at("slots_gusar")).profit * 100,
                  static_cast<double>(left + 2 * won * 100 - before));
        ASSERT_TRUE(sit(anna, "slots_gusar"));
        // The double-up was settled by the payment, so the machine starts afresh.
        EXPECT_EQ(offer(anna), "bet");
    }
}

// Whatever is pressed, every machine goes on, and the balance is what its messages said.
TEST_F(SlotsTest, EveryMachineGoesOnAndKeepsItsBooks) {
    // The test's choices have a generator and a fixed seed of their own, so the same moves are
    // tried in each run.
    std::mt19937 dice(5);
    const auto draw = [&dice](int most) { return std::uniform_int_distribution<int>(1, most)(dice); };
    for (const std::string& handle : machines::all()) {
        Guest anna(server, handle);
        server.control(fmt::format("balance 100000000 user={}", anna.user));
        ASSERT_TRUE(sit(anna, handle));
        std::string open = offer(anna);
        const int lines = handle == "slots_pirates" ? 243 : 20;
        int refused = 0;
        // Counts refusals in a row, as each accepted move sets them back to zero. Sixty without
        // success mean that the machine is stuck.
        for (int move = 0; move < 300 && refused < 60; ++move) {
            // Every twentieth move, each of these side games is ordered with a chance of one in
            // four, so that those that are rare on the reels come up too.
            if (move % 20 == 0)
                for (const int game : {0, 3, 7, 8, 9, 12, 13, 14, 15, 17, 19})
                    if (draw(4) == 1) server.control(fmt::format("bonus {} user={}", game, anna.user));
            // Notes the state before the move: whether a side game is open, the chips that could
            // be doubled, and the balance. The next offer overwrites the first two.
            const bool side = !!last.child("bonus");
            const std::int64_t staked = win(last), balance = anna.person().balance;
            const auto actions = wire::split(side ? last.child("bonus").child("turn").attribute("actions").value()
                                                  : last.child("turn").attribute("actions").value(),
                                             ',');
            // On a match-3 board any two pieces may be swapped.
            const std::string action =
                actions.empty() ? "swap"
                                : actions[static_cast<std::size_t>(draw(static_cast<int>(actions.size())) - 1)];
            // The move carries values for all the kinds of game, drawn at random, and the open one
            // takes what it needs.
            if (anna.turn(fmt::format(R"(place="1" action="{}" coins="1,1:{}" pos="{}" coord="{}" colors="3,1,2" )"
                                      R"(type="color" suit="{}" first="{},6" second="3,{}")",
                                      action, lines, draw(12), draw(12), draw(4), draw(6), draw(6)))) {
                ++refused;  // a box that is open, a ship that was sunk
                continue;
            }
            refused = 0;
            const auto told = made(anna);
            const std::int64_t won = win(told), paid = told.child("game").attribute("bet").as_llong();
            open = offer(anna);
            ASSERT_NE(open, "") << handle << " after " << action;
            std::int64_t change = 0;
            // Works out in chips what the move should have changed. A bet brings its win less its
            // price: 50 won for 20 are 30 chips, or 3000 in the balance. A free round or the end
            // of a side game brings its win. Another choice beside the bet opens a double-up and
            // takes the stake. The remaining moves change nothing. The bet must be asked first,
            // because it also stands in the offers with a double-up.
            if (action == "bet")
                change = won - paid;
            else if (action == "round" || (side && !last.child("bonus")))
                change = won;
            else if (!side && actions.size() > 1)
                change = -staked;
            ASSERT_EQ(anna.person().balance, balance + change * 100) << handle << " after " << action;
        }
        EXPECT_LT(refused, 60) << handle << " stands still at " << open;
    }
    EXPECT_TRUE(server.protocolErrors().empty());
}
