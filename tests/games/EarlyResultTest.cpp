// Pages beside a table say nothing about a round before the table has shown it.
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Text.h"
#include "games/blackjack/ZQEB.h"
#include "games/roulette/Wheel.h"
#include "games/roulette/ZQER.h"
#include "models/ZQMTable.h"
#include "models/ZQMUserStat.h"
#include "tests/support/TableHouse.h"
#include "tops/CompetitionSide.h"

namespace {

using ZQ::Game::Roulette::ZQER;

// One row per game. The strings are fed into step scripts and server orders, and `deal` is the
// bare name of a button, to which the tests add "Buttons/". `end` may be empty for a game that
// needs no further press once the round runs.
struct CountedGame {
    const char *handle, *view;
    int id;
    const char *bet, *deal, *end;  // steps of a round
    const char *won, *lost;        // the server's orders; a shoe has each card six times
    const char* shown;             // the event with which the table has shown the result
};
// The roulette bet lies on Space18, the place of number 17, since places count one above their
// number. So "number 17" wins this bet and "number 0" loses it.
constexpr CountedGame games[] = {
    {"blackjack_sixdeck", "BlackjackGame", 54, "ready Box1/Felt\ntap Box1/Felt", "deal",
     "ready Buttons/stand\ntap Buttons/stand", "cards 7,20,5,6,12", "cards 33,46,31,32,30", ZQEB::eFinishShowDealerEnd},
    {"roulette_europe", "RouletteGame", 48, "tap Space18", "spin", "", "number 17", "number 0", ZQER::eWheelStop},
};

// The table and its view come from the test parameter, so the same three tests run at both games.
struct BesideTheTable : TableHouse, testing::WithParamInterface<CountedGame> {
    BesideTheTable() : TableHouse(GetParam().handle, GetParam().view) {}
    void SetUp() override {
        // A fatal failure inside the base's SetUp only returns from that function. The macro turns
        // it into a return from here too, so that nothing goes on without a seat at the table.
        ASSERT_NO_FATAL_FAILURE(TableHouse::SetUp());
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Desktop;
        engine::deviceInfo().width = 1280;
        engine::deviceInfo().height = 800;
        // The chat window is opened here because `texts()` reads its pages and throws if the
        // window isn't found.
        ASSERT_EQ(house.steps(std::string(sit) + "\ntap GameChatButton\nwait ZQVGameChatModal"), "");
    }

    /// People who can't pay a bet leave the table.
    void makeNeighboursRich() {
        auto& people = house.server().service<localserver::People>();
        // Only bots get money. The player's own balance stays as the rounds leave it.
        for (int seat = 1; seat <= 3; ++seat)
            if (const int owner = table().owner(seat); people.isBot(owner)) people.find(owner)->balance = 100'000'00;
    }

    /// All texts beside the table, but for the time and for other players of a tournament, who play on.
    static std::string texts() {
        // Gives one line "name=text" for each text that counts, so two calls can be compared as
        // plain strings. The second test also relies on this form when it searches for "=1064\n".
        std::string all;
        for (const auto* text : engine::Steps::find("ZQVGameChatModal").at(0)->findAll<engine::Text>(false)) {
            const std::string& name = text->object().name();
            // Null for a text outside a competition's rows, and such a text counts. In the
            // player's own row the place is left out as well, because the play of others can move
            // it.
            const auto* row = text->object().findAbove<ZQVCompetitionUserCell>();
            if (name != "Timer" && (!row || (row->m_user->m_user->isMe() && name != "topPlace")))
                all += name + "=" + text->text() + "\n";
        }
        return all;
    }
};

// Notes that the table has raised its event. It must exist before the round can end, or the event
// goes unheard and a loop that waits for `isOver` doesn't see the end.
struct Show : ZQObject {
    explicit Show(const char* event) { eventSign(event, &Show::onShown); }
    void onShown(ZQEvent&) { isOver = true; }
    bool isOver = false;
};

// Plays a won and a lost round on each of six pages, twelve rounds in one sitting. The texts must
// stay the same until the table's event, and on some pages a win must change them afterwards.
TEST_P(BesideTheTable, NothingChangesBeforeTheTableHasShownTheRound) {
    house.server().control(fmt::format("competition {} win run", GetParam().id));
    const auto& game = GetParam();
    // Only the first round lays its bet by hand. After that the button that repeats the last bet
    // is enough.
    std::string bet = game.bet;
    // The first entry spells out std::pair because the list's type is deduced from it; bare braces
    // alone would give none. The flag says whether a won round must change the page's texts.
    for (const auto& [page, tellsResults] : {std::pair("Tabs/Chat", true),
                                             {"Tabs/Contacts", false},
                                             {"Tabs/Info", false},
                                             {"Rate", true},
                                             {"Wins", true},
                                             {"Contest", true}}) {
        // The list holds copies of the two pointers, so the later `result == game.won` may compare
        // addresses instead of characters.
        for (const char* result : {game.won, game.lost}) {
            makeNeighboursRich();
            // The server gets its order after the bet is laid and before the deal is pressed, so
            // it applies to the round that is about to start.
            ASSERT_EQ(house.steps(fmt::format("tap ZQVGameChatModal/{}\n{}\nserver \"{}\"\nready Buttons/{}", page, bet,
                                              result, game.deal)),
                      "");
            bet = "ready Buttons/repeat\ntap Buttons/repeat";
            house.run(1.5);  // the page loads
            // Taken after the page has loaded and the bet is laid, so that neither counts as a
            // change.
            const std::string before = texts();
            // Created before the deal is pressed, so that even a very short round can't finish
            // unheard.
            Show show(game.shown);
            ASSERT_EQ(house.steps(fmt::format("tap Buttons/{}\n{}", game.deal, game.end)), "");
            // Ends with the table's event or with the first change of a text. In the second case
            // the comparison below fails and prints both versions.
            for (bool isRepeated = false; !show.isOver && texts() == before; house.frame())
                if (!isRepeated && ZQApplication::app()->session()->isRoundCounted()) {
                    house.server().control("again");  // the table's state now has the new ratings
                    isRepeated = true;
                }
            EXPECT_EQ(texts(), before) << page << ", " << result;
            // Waits after lost rounds too, which gives late changes time to arrive before the next
            // round takes its own `before`.
            const bool isTold = house.until([&] { return texts() != before; }, 12);
            // A lost round may change less than the numbers show.
            if (result == game.won && tellsResults) {
                EXPECT_TRUE(isTold) << page;
            }
        }
    }
}

// Follows another player's rating through eight rounds. The page must keep the old number while
// the table shows the round and take the new one soon after.
TEST_P(BesideTheTable, ANeighboursRatingChangesWithTheNextBets) {
    auto& people = house.server().service<localserver::People>();
    // Seat 1, unless the player sits there. If the chosen seat is empty, user 1001 is put on it.
    const int seat = table().owner(1) == ZQMUser::zqMe()->m_id() ? 2 : 1;
    if (!table().owner(seat)) house.server().service<localserver::Lobby>().sit(table(), *people.find(1001), seat);
    house.server().control("still on");  // the neighbour stays
    // A reference to the server's own record, so `rating()` reads the current value at each call.
    auto& neighbour = *people.find(table().owner(seat));
    // The page shows whole numbers, hence the cast: 1064.7 becomes "=1064\n". The equals sign and
    // the line break make the match exact, so 106 isn't found within 1064.
    const auto rating = [&] { return fmt::format("={}\n", static_cast<int>(neighbour.games[GetParam().id].rate)); };
    for (int round = 0; round < 8; ++round) {  // the longest spins still run when the next bets begin
        makeNeighboursRich();
        const std::string before = rating();
        Show show(GetParam().shown);
        ASSERT_TRUE(house.until(
            [&] {
                // An event that comes while the rating is still the old one belongs to an earlier
                // round and is cleared again. Only an event from the frame in which the rating
                // changes, or from a later one, ends the wait below.
                const bool isCounted = rating() != before;
                show.isOver = show.isOver && isCounted;
                return isCounted;
            },
            300));
        for (; !show.isOver; house.frame()) ASSERT_THAT(texts(), testing::HasSubstr(before));
        // Blackjack pays one box after the other before the next bets.
        EXPECT_TRUE(house.until([&] { return texts().find(rating()) != std::string::npos; }, 8));
    }
}

// A menu over the table leaves the table's scene in place, so the result is still held back. Once
// another scene has replaced the table, nobody will show the round and the result is let go.
TEST_P(BesideTheTable, ResultsWaitBelowAMenuButNotBehindAnotherScene) {
    const auto& game = GetParam();
    // The server's record has no entry for this game until the first round is counted, so
    // `contains` tells when that has happened.
    const auto& games = house.server().service<localserver::People>().find(ZQMUser::zqMe()->m_id())->games;
    // A long run of the ball leaves time to open the menu and look before the number falls.
    ZQ::Game::Roulette::Content::Wheel::nextTrack = 2;  // the longest
    ASSERT_EQ(house.steps(fmt::format("{0}\nserver \"{1}\"\nready Buttons/{2}\ntap Buttons/{2}\n{3}\n"
                                      "tap infoButton\nready TableInfoButton",
                                      game.bet, game.won, game.deal, game.end)),
              "");
    ASSERT_TRUE(house.until([&] { return games.contains(game.id); }, 40));
    // Gives the server's message time to reach the session.
    house.run(0.2);
    EXPECT_TRUE(ZQApplication::app()->session()->isRoundCounted());
    // Waits until the table's scene is really gone, since both scenes may exist for a while during
    // the change.
    ASSERT_EQ(house.steps("tap TableInfoButton\nwait ZQSTableInfo\ngone ZQSGame"), "");
    house.run(0.2);
    EXPECT_FALSE(ZQApplication::app()->session()->isRoundCounted());
}

INSTANTIATE_TEST_SUITE_P(Games, BesideTheTable, testing::ValuesIn(games));

/// Like a table that never shows a round to its end.
struct EndlessShow : ZQObject {
    // Answers each question about the round with an error code, so the session is told again and
    // again that the show is still on.
    EndlessShow() { eventSign("ZQ_EVENT_ROUND_ASK", &EndlessShow::onAsked); }
    void onAsked(ZQEvent& e) { e.m_error = 1; }
};

// The session must not wait forever for a table. After `play` 19 seconds have passed and the round
// is still held back; two seconds later, at 21, it is released and the win appears in the
// statistics.
TEST_F(Player, LearnsOfARoundThatIsNeverShownToItsEnd) {
    EndlessShow show;
    const auto play = [this] {
        house.server().service<localserver::People>().played("roulette_europe", {{session().id(), {0, 3000}}});
        house.run(1);
        ZQMUser::zqMe()->gamesExpire();
        ZQMUser::zqMe()->queryStat();  // an answer now would have the round already
        house.run(18);
        EXPECT_TRUE(session().isRoundCounted());
    };
    play();
    // A table's data arrives while the round is held back. The rating of a user who is not part of
    // that round must be taken over at once.
    ZQMTable("roulette_europe", 1, 1)
        .updateTableModelByXmlData(zqDataFromString(
            R"(<table places="4"><users><user id="77" places="1" rating_game="1064"/></users></table>)"));
    EXPECT_EQ(ZQMUser::zqUser(77)->rate(48), 1064) << "a newcomer's rating doesn't tell the result";
    house.run(2);
    EXPECT_FALSE(session().isRoundCounted());
    EXPECT_EQ(ZQMUser::zqMe()->stat(48)->m_win, 1);
    play();
    // The second round is still held back when the session closes, so this checks that closing
    // drops it at once instead of after the usual wait.
    session().shutdown();
    ASSERT_TRUE(house.until([&] { return !session().isOpen(); }));
    EXPECT_FALSE(session().isRoundCounted()) << "the next player has not played it";
}

}  // namespace
