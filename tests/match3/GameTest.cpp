// The match-3 game through the whole client, against a server in the same process.
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "game/table/LastStake.h"
#include "game/table/ZQGameToggle.h"
#include "localserver/Lobby.h"
#include "localserver/People.h"
#include "match3/ZQAMatch3.h"
#include "match3/ZQMMatch3Convention.h"
#include "match3/ZQVMatch3Cell.h"
#include "match3/ZQVMatch3Field.h"
#include "match3/ZQVMatch3Progress.h"
#include "match3/ZQVMatch3Sounds.h"
#include "match3/ZQVMatch3Title.h"
#include "match3/ZQWMatch3.h"
#include "screens/ZQVNavigator.h"
#include "tests/localserver/Guest.h"
#include "tests/support/Online.h"
#include "ui/ISounds.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

using namespace ZQ::Game::Match3;

namespace {

/// Deals a board with five swaps of lightnings, which always win.
constexpr const char* lightnings =
    "match3_deal 1,2,1,4,4,3,4/3,3,4,2,1,4,2/2,3,2,2,4,1,4/4,2,3,3,4,2,3/2,3,2,2,3,1,2/904,1,2,4,1,2,2/"
    "904,4,904,2,904,3,904";

// Seats a player at the game before each test. Scenes are replaced on leaving and after a broken
// connection, so window() and model() look the current ones up on each call; a reference kept
// across such a change is stale. house.steps() runs a script and yields an empty string if it went
// through.
struct Match3Game : Player {
    void SetUp() override {
        // A fatal assertion leaves only the function it stands in. The wrapper ends the caller as
        // well, here and around start(), swap() and move().
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        enter();
    }
    void enter() {
        // Waits for the lobby to go, so that later steps find names in the game's scene alone.
        EXPECT_EQ(house.steps("wait ZQSLobby 20\ntap slots_d3avozivo\nwait Match3Window 20\ngone ZQSLobby"), "");
    }
    void comeAnew() {
        EXPECT_EQ(house.steps("key back\nwait ZQSLobby\ngone ZQSGame"), "");
        enter();
    }
    static ZQWMatch3& window() {
        // Needs the game to be the top scene: the result of find() is used without a check.
        return *ZQApplication::app()->navigator()->LastSceneInStack()->object().find<ZQWMatch3>();
    }
    static Match3Model& model() { return *window().model(); }
    // A missing object and an empty text both give "", so a comparison with "" can't tell them
    // apart.
    std::string shown(const char* name) const {
        const engine::Object* object = window().object().find(name);
        return object ? object->find<engine::Text>()->text() : "";
    }
    static bool isReady() { return window().object().find("buttonStart")->get<engine::Button>()->interactable(); }
    void start() {
        ASSERT_EQ(house.steps("ready buttonStart\ntap buttonStart"), "");
        // The press only asks for a game. The board can be played once the model waits for a move.
        ASSERT_TRUE(house.until([] { return model().state().isWait(); }));
    }
    /// Drags a piece as a careful player would.
    void swap() {
        const auto swap = model().possibleMoves(true);
        ASSERT_TRUE(swap);
        const std::int32_t step = model().m_step;
        // A cell is 90 wide. Rows count downwards but the pointer's y grows upwards, so the second
        // difference is turned round: from row 2 to row 1 is +90.
        ASSERT_EQ(house.steps(fmt::format("drag Cell_{}_{} {} {}", swap->fx, swap->fy, (swap->sx - swap->fx) * 90,
                                          (swap->fy - swap->sy) * 90)),
                  "");
        // Returns as soon as the move is counted, while pieces may still be falling. move() also
        // waits for them.
        ASSERT_TRUE(house.until([&] { return model().m_step < step; }));
    }
    void move() {
        ASSERT_NO_FATAL_FAILURE(swap());
        // The state after Swap may be the next wait or, after the last move, the end of the game.
        ASSERT_TRUE(house.until([] { return !model().state().is(MState::Swap); }, 60));
    }
};

}  // namespace

TEST_F(Match3Game, AcceptsAMoveAsSoonAsThePiecesLie) {
    ASSERT_NO_FATAL_FAILURE(start());
    house.run(1);
    for (int i = 0; i < 3; ++i) {
        ASSERT_NO_FATAL_FAILURE(swap());
        const std::int32_t left = model().m_step;
        ASSERT_TRUE(house.until(
            [] {
                if (model().state().isWait()) return true;
                // Until the model waits again, each check tries to play the next possible move by
                // two presses. None of them may count.
                if (const auto next = model().possibleMoves(true)) {
                    auto& field = *window().object().find<ZQVMatch3Field>();
                    field.click(next->fx, next->fy);
                    field.click(next->sx, next->sy);
                }
                return false;
            },
            60));
        EXPECT_EQ(model().m_step, left) << "presses count only once they lie";
        // No frame runs between the end of the wait and this loop, so a piece that takes presses a
        // frame late is caught.
        for (const auto* cell : window().object().findAll<ZQVMatch3Cell>(false))
            EXPECT_TRUE(engine::input().acceptsPress(cell->transform().bounds().center())) << cell->object().name();
    }
}

TEST_F(Match3Game, ARobotPlaysAndBothSidesAgree) {
    // A reference to the server's own record, so `player.balance` follows each payment without
    // being fetched again.
    localserver::Person& player = *house.server().service<localserver::People>().find(session().m_user);
    house.server().control("match3_rating 50000");
    ASSERT_EQ(house.steps("ready buttonStart"), "");
    int won = 0;
    for (int game = 0; game < 20; ++game) {
        const std::int64_t before = player.balance;
        const double bet = window().game()->bet(), price = window().game()->price();
        ASSERT_NO_FATAL_FAILURE(start());
        // The bet is in chips and the balance in hundredths of one: a bet of 50 takes 5,000.
        EXPECT_EQ(player.balance, before - static_cast<std::int64_t>(bet * 100));
        while (model().m_step) {
            ASSERT_NO_FATAL_FAILURE(move());
            const ZQ::Match3::ZQVMatch3ProgressWin& way = *window().m_progressWin;
            // Checked after each move, because the cursor travels with the score and could cover
            // the goal at any point of the way.
            EXPECT_FALSE(way.m_cursor->transform().bounds().overlaps(way.m_txtGoal->transform().bounds()))
                << model().m_score;
        }
        const std::int64_t score = model().m_score;
        const char* titles[] = {"Over", "Win", "Big", "Mega"};
        // One title per full hundred points: 99 gives "Over", 250 gives "Big", and from 300 on it
        // stays "Mega".
        EXPECT_EQ(house.steps(fmt::format("wait Titles/{}", titles[std::min<std::int64_t>(score / 100, 3)])), "");
        ASSERT_TRUE(house.until(isReady, 30));
        won += score >= 100;
        // At a bet of 50 and a price of 0.5, a score of 120 pays 60 chips, so the player ends
        // 1,000 hundredths above `before`. Below 100 points the whole bet is lost.
        EXPECT_EQ(player.balance, before - static_cast<std::int64_t>(
                                               (score >= 100 ? bet - price * static_cast<double>(score) : bet) * 100));
        EXPECT_EQ(session().m_balance, player.balance);
    }
    // Without some wins among the twenty games, the payout above would hardly be tested.
    EXPECT_GT(won, 2);
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

// Whatever happens to the connection or the visit, a game that was paid for is played to its end and paid out once.
TEST_F(Match3Game, AnOpenGameIsFoundAgain) {
    localserver::Person& player = *house.server().service<localserver::People>().find(session().m_user);
    house.server().control(lightnings);
    ASSERT_NO_FATAL_FAILURE(start());
    // Taken after the start, so the stake has already gone and only a payout can change it.
    const std::int64_t paid = player.balance;
    // The report of the first move is lost, and the connection breaks before it is sent again.
    house.server().control("error 1 path=/match3.php times=1");
    // swap() and not move(), so that the connection is cut while the first move is still running.
    ASSERT_NO_FATAL_FAILURE(swap());
    // Runs steps that make the window go and come back, then checks that the game goes on exactly
    // where it was.
    const auto comesBack = [&](const char* steps) {
        const ZQMMatch3Board board = model().m_board;
        const auto [step, score] = std::pair(model().m_step, model().m_score);
        // Tells the new window from the old one. Without it the wait below could end at once, on
        // the window that is about to go.
        const engine::WeakRef<ZQWMatch3> before(&window());
        ASSERT_EQ(house.steps(steps), "");
        ASSERT_TRUE(house.until(
            [&] {
                const auto* now = ZQApplication::app()->navigator()->LastSceneInStack()->object().find<ZQWMatch3>();
                // The new model has to know all five moves and show the same board. If no move was
                // left, it needn't wait for one.
                return now && now != before && (now->model()->state().isWait() || !step) &&
                       now->model()->m_steps == 5 && now->model()->m_board == board;
            },
            60));
        EXPECT_EQ(model().m_step, step);
        EXPECT_EQ(model().m_score, score);
        EXPECT_EQ(shown("tfSteps"), std::to_string(step));
        // A point is worth half a chip at this bet, so 130 points read as "65".
        const std::string points = Match3Window::points(static_cast<double>(score) / 2);
        EXPECT_EQ(window().m_progressWin->m_txtPoints->text(), points);
        EXPECT_EQ(shown("tfPoints"), score < 100 ? "Win 50 or more points" : points + " points won");
    };
    ASSERT_NO_FATAL_FAILURE(comesBack("server \"drop\""));
    ASSERT_NO_FATAL_FAILURE(move());
    // Windows are built from this template, so the next one comes without bet buttons and has to
    // find the open game all the same.
    engine::templates::find("Match3Window")->find<ZQWMatch3>()->m_togglesBet.clear();  // it needn't offer any bets
    ASSERT_NO_FATAL_FAILURE(
        comesBack("key back\nwait ZQSLobby\ngone ZQSGame\ntap slots_d3avozivo\nwait Match3Window 20"));
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    const std::int64_t score = model().m_score;
    ASSERT_NO_FATAL_FAILURE(comesBack("server \"drop\""));
    ASSERT_TRUE(house.until(isReady, 30));
    // A score of 130 adds 6,500 hundredths, and a second payout would show here.
    EXPECT_EQ(player.balance, paid + (score < 100 ? 0 : score * 50));
    ASSERT_NO_FATAL_FAILURE(start());
    // The points of the last game don't linger in the new one.
    EXPECT_EQ(window().m_progressWin->m_txtPoints->text(), "");
}

// Whatever happens to the reports of the moves, the player is paid what the end shows.
TEST_F(Match3Game, IsPaidWhatItShows) {
    const localserver::Person& player = *house.server().service<localserver::People>().find(session().m_user);
    const struct {
        const char* fault;
        bool isHeard;
    } cases[] = {{"error 1 path=/match3.php times=10", true},  // a report is lost for ten seconds
                 {"http 500 path=/match3.php times=1", true},  // it arrives, and the answer is lost
                 {"error 1 path=/match3.php times=80", true},  // for longer than the player takes to play
                 {"error 1 path=/match3.php", false}};         // only the moves before the connection broke count
    for (const auto& [fault, isHeard] : cases) {
        SCOPED_TRACE(fault);
        house.server().control(lightnings);
        const std::int64_t before = player.balance;
        ASSERT_NO_FATAL_FAILURE(start());
        EXPECT_EQ(shown("tfPoints"), "Win 50 or more points");
        std::int64_t heard = 0;
        // Here one move is played and then the connection is cut on purpose, so the server knows
        // exactly the score kept in `heard`.
        if (!isHeard) {
            ASSERT_NO_FATAL_FAILURE(move());
            heard = model().m_score;
            // Waiting for the window to go first makes sure that the next wait finds the new one.
            // Cell_6_6 is the last piece of the board.
            ASSERT_EQ(house.steps("server \"drop\"\ngone Match3Window\nwait Match3Window 40\nwait Cell_6_6"), "");
            ASSERT_TRUE(house.until([] { return model().state().isWait(); }));
        }
        // Set after the start, whose own request must get through. Nothing in the loop clears a
        // fault, so the one without a number of times is the last case.
        house.server().control(fault);
        while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
        if (!isHeard) {
            EXPECT_EQ(house.steps("expect tfPoints \"Slow connection\""), "");
        }
        ASSERT_TRUE(house.until(isReady, 100));
        // Read after the end, when the model shows what the server has counted and not merely what
        // was played.
        const std::int64_t score = model().m_score, won = score < 100 ? 0 : score * 50;
        EXPECT_TRUE(isHeard ? won > 0 : score == heard) << score;
        EXPECT_EQ(player.balance, before - 5000 + won);
        // Chips are shown whole except for a half: 6,250 hundredths become "62" and ".50".
        const std::string half = won % 100 ? ".50" : "";
        const std::string chips = Match3Window::points(static_cast<double>(won / 100)) + half;
        // A score of 60 reads "30 of 50: 20 short", as the goal of 100 points is worth 50 chips.
        EXPECT_EQ(shown("tfPoints"),
                  won ? "You won " + chips + " chips!" : fmt::format("{} of 50: {} short", score / 2, 50 - score / 2));
        const std::string left = Match3Window::points(static_cast<double>(player.balance / 100));
        EXPECT_EQ(house.steps("expect AnimBalance \"" + left + "\""), "");
    }
}

TEST_F(Match3Game, SaysWhatHelpsToWhoFellFarShort) {
    ASSERT_NO_FATAL_FAILURE(start());
    // After the start, so the game is paid for and has its board, but ends without a counted
    // point.
    house.server().control("error 1 path=/match3.php");  // no move counts
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    ASSERT_TRUE(house.until(isReady, 100));
    EXPECT_EQ(shown("tfOpened"), "Tip: 5 in a row make a lightning bolt");
}

// The window is minimised while the player holds a piece.
TEST_F(Match3Game, APieceThatIsTakenOutOfTheHandGoesBack) {
    ASSERT_NO_FATAL_FAILURE(start());
    const auto swap = model().possibleMoves(true);
    const ZQVMatch3Cell& piece = *window().field()->getCell(swap->fx, swap->fy);
    // A copy of the position, since the piece itself is about to move.
    const engine::Vec3 place = piece.transform().worldPosition();
    // 40 of the 90 between two cells, towards a neighbour with which the piece could really be
    // swapped.
    const engine::Vec2 at(place), by((swap->sx - swap->fx) * 40, (swap->fy - swap->sy) * 40);
    engine::input().press(0, at);
    engine::input().move(0, at + by);
    house.run(0.2);
    // Shows that the piece was in the hand. Otherwise its place at the end would prove nothing.
    EXPECT_NE(piece.transform().worldPosition(), place);
    // Cancels the press and doesn't release it, so no swap may follow.
    engine::input().cancel(0);
    house.run(1);
    EXPECT_EQ(piece.transform().worldPosition(), place);
    EXPECT_EQ(model().m_step, 5);
}

// The server's script fails while the player thinks: their move is reported again before the next one.
TEST_F(Match3Game, ALongOutageCostsNoMove) {
    ASSERT_NO_FATAL_FAILURE(start());
    house.server().control("error 1 path=/match3.php");
    ASSERT_NO_FATAL_FAILURE(move());
    // Long enough for several tries to fail while the player does nothing.
    house.run(80);
    EXPECT_EQ(house.steps("expect tfPoints \"points\""), "");
    house.server().control("clear");
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    const std::int64_t score = model().m_score;
    EXPECT_GT(score, 0);
    ASSERT_TRUE(house.until(isReady, 30));
    // The score after the server's answer is the one that was played, so the first move has
    // reached it in the end.
    EXPECT_EQ(model().m_score, score);
}

TEST(Match3Points, AreNeverMoreThanThereAre) {
    EXPECT_EQ(Match3Window::points(49.5), "49");
    // In binary 0.29 * 100 comes out a little below 29, and plain cutting would give 28. The
    // function has to cut 49.5 but not this.
    EXPECT_EQ(Match3Window::points(0.29 * 100), "29");
    EXPECT_EQ(Match3Window::points(1000), "1,000");
    // Less than one chip leaves the text empty rather than showing a 0.
    EXPECT_EQ(Match3Window::points(0.5), "");
}

// Only a player who has never chosen a bet gets the usual one.
TEST_F(Match3Game, TheChosenBetOutlivesABreakAndAVisit) {
    house.server().control("match3_rating 50000");
    const std::string comesAnew =
        "key back\nwait ZQSLobby\ngone ZQSGame\ntap slots_d3avozivo\nwait Match3Window 20\nready buttonStart\n";
    // The blank after "Win 50" matters, as otherwise "Win 500" would pass too. The new choice is
    // checked after a break and again after a visit to the lobby.
    EXPECT_EQ(house.steps(comesAnew +
                          "tap toggleSound\nexpect tfPoints \"Win 1k\"\ntap Bet1\nexpect tfPoints \"Win 50 \"\n"
                          "server \"drop\"\ngone Match3Window\nwait Match3Window 40\nready buttonStart\n"
                          "expect tfPoints \"Win 50 \"\n" +
                          comesAnew + "expect tfPoints \"Win 50 \""),
              "");
    // The sound was switched off at the start of the script, and has outlived the same break and
    // visit.
    EXPECT_FALSE(window().sounds()->isOn());
    ZQApplication::app()->sounds()->soundSwitch(true);
    EXPECT_TRUE(window().sounds()->isOn());
}

/// The bet was stored by an earlier run of the client. One that the player can't pay is neither stored nor chosen.
TEST_F(Match3Game, FindsTheBetThatHePlayedBeforeItsClientWasClosed) {
    house.server().control("match3_rating 50000");
    // The stored bet and the text it leads to. 5 is too dear and 99 leads to no bet of its own;
    // both end at the bet that a new player gets.
    const std::pair<std::int32_t, const char*> cases[] = {
        {1, "Win 50 "}, {5, "Win 1k"}, {99, "Win 1k"}, {2, "Win 200 "}};
    for (const auto& [kept, found] : cases) {
        // Stored before the new visit, as the window chooses its bet when it opens.
        keepStake("slots_d3avozivo", kept);
        comeAnew();
        EXPECT_EQ(house.steps(fmt::format("ready buttonStart\nexpect tfPoints \"{}\"", found)), "") << kept;
    }
    EXPECT_EQ(house.steps("tap Bet5\nexpect Popup \"Not enough\""), "");
    // The refused press on Bet5 has left the stored 2 alone, while the press on Bet1 below
    // replaces it.
    EXPECT_EQ(keptStake("slots_d3avozivo"), 2);
    EXPECT_EQ(house.steps("tap Bet1\nexpect tfPoints \"Win 50 \""), "");
    EXPECT_EQ(keptStake("slots_d3avozivo"), 1);
}

TEST_F(Match3Game, APaidGameNeverAsksForChips) {
    house.server().control("match3_rating 50000");
    comeAnew();
    ASSERT_NO_FATAL_FAILURE(start());
    // 150 chips are left during a game at 1,000. Coming back to it, by a break or through the
    // lobby, may bring up no notice, but pressing a bet of 200 does. At 1,000 a point is worth 10
    // chips, so a match of three, 2 points, stands in the table as 20.
    EXPECT_EQ(house.steps("server \"balance 15000; drop\"\ngone Match3Window\nwait Match3Window 40\nwait Cell_6_6\n"
                          "gone Popup 0.5\ntap Bet2\nexpect Popup \"Not enough\"\n"
                          "key back\nwait ZQSLobby\ngone ZQSGame\ntap slots_d3avozivo\nwait Cell_6_6 20\n"
                          "gone Popup 0.5\n"
                          "expect tfPoints \"Win 1,000 \"\nexpect tfPointWin \"1,000\"\ntap RulesButton\n"
                          "expect PayTable/Three \"20\"\nexpect PayTable/Bomb \"80\""),
              "");
    EXPECT_TRUE(window().m_togglesBet[1]->isOn()) << "he may win enough for it, and wants no higher one";
}

// The player tries "Auto" and switches it off in time, then means it. They choose a higher bet in the first game, and
// switch "Auto" off after the second.
TEST_F(Match3Game, OneFollowsTheOtherUntilAutoIsOff) {
    const localserver::Person& player = *house.server().service<localserver::People>().find(session().m_user);
    house.server().control("match3_rating 50000");
    comeAnew();
    const std::int64_t had = player.balance;
    // Switching "Auto" on changes the text at once, and it follows the chosen bet.
    ASSERT_EQ(house.steps("ready buttonStart\ntap Bet2\ntap CheckAuto\nexpect tfPoints \"by themselves: 200 each\"\n"
                          "tap Bet1\nexpect tfPoints \"by themselves: 50 each\""),
              "");
    // Shorter than the delay after which "Auto" starts a game, so that it can still be switched
    // off.
    house.run(1.5);
    ASSERT_EQ(house.steps("tap CheckAuto\nexpect tfPoints \"Win 50 \""), "");
    house.run(3);
    EXPECT_TRUE(isReady());
    // Open rules hold the next game back, even though "Auto" stays on.
    ASSERT_EQ(house.steps("tap CheckAuto\ntap RulesButton"), "");
    house.run(3);
    EXPECT_EQ(player.balance, had) << "the rules are open";
    ASSERT_EQ(
        house.steps("key back\ngone Match3Window/Rules\ntap CheckAuto\nexpect tfPoints \"Win 50 \"\ntap CheckAuto"),
        "");
    // Nobody presses "Start" here. The first game begins at 50, and the second at the 200 chosen
    // during the first.
    for (const std::int64_t bet : {5000, 20000}) {
        const std::int64_t before = player.balance;
        ASSERT_TRUE(house.until([] { return model().state().isWait(); }));
        EXPECT_EQ(player.balance, before - bet);
        if (bet == 5000) {
            // The running game keeps its price: the text first promises the next bet, then names
            // the present goal again.
            EXPECT_EQ(house.steps("expect Bet2 \"200\"\ntap Bet2\nexpect tfPoints \"next bet will be 200\"\n"
                                  "expect tfPoints \"Win 50 \""),
                      "");
        }
        while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
        if (bet == 5000) {
            // Opened before the game ends, so that no new one can follow until they are closed.
            ASSERT_EQ(house.steps("tap RulesButton"), "");
        }
        // The moves are over, but the game counts as open until it is settled.
        ASSERT_TRUE(house.until([] { return !window().isOpen(); }));
        if (bet == 5000) {
            const std::int64_t paid = player.balance;
            house.run(5);
            EXPECT_EQ(player.balance, paid) << "the rules are open again";
            ASSERT_EQ(house.steps("key back"), "");
        }
    }
    const std::int64_t left = player.balance;
    // In time, as the second game has just ended and the third would follow by itself.
    EXPECT_EQ(house.steps("tap CheckAuto\nready buttonStart"), "");
    house.run(5);
    EXPECT_TRUE(isReady());
    EXPECT_EQ(player.balance, left);
    const double rating = window().game()->m_rating.m_rating;
    comeAnew();
    // The same game is seen again on the new visit, and mustn't change the rating a second time.
    EXPECT_EQ(window().game()->m_rating.m_rating, rating) << "each game counts once";
    // With 199 chips "Auto" at 200 is refused, with 200 it is taken. When the balance then falls
    // to 0, it goes off again by itself.
    EXPECT_EQ(house.steps("ready buttonStart\nexpect tfPoints \"Win 200 \"\nserver \"balance 19900\"\n"
                          "expect AnimBalance \"199\"\ntap CheckAuto\nexpect Popup \"Not enough\"\n"
                          "server \"balance 20000\"\nexpect AnimBalance \"200\"\ntap CheckAuto\n"
                          "expect tfPoints \"200 each\"\nserver \"balance 0\"\nexpect tfPoints \"Win 200 \""),
              "");
}

TEST_F(Match3Game, ABoardIsDealtWhenTheLastOneHasFallen) {
    house.server().control(lightnings);
    ASSERT_NO_FATAL_FAILURE(start());
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    ASSERT_TRUE(house.until(isReady, 30));
    // A weak reference, so it can be asked later whether the old piece still exists.
    const engine::WeakRef<ZQVMatch3Cell> last(window().field()->getCell(0, 0));
    EXPECT_TRUE(window().m_animTitle->m_shadow->object().active());
    ASSERT_EQ(house.steps("tap buttonStart"), "");
    // Shortly after the press the title's shadow has gone, but the old pieces are still falling.
    house.run(0.3);
    EXPECT_TRUE(last);
    EXPECT_FALSE(window().m_animTitle->m_shadow->object().active());
    // The new board has to be ready within this short time, and the old pieces are destroyed by
    // then.
    ASSERT_TRUE(house.until([] { return model().state().isWait(); }, 0.5));
    EXPECT_FALSE(last);
}

/// The sum waits for the payment. A title that has gone by then comes back with it, and so does that of a game whose
/// connection broke after the last move.
TEST_F(Match3Game, CelebratesWhatThePlayerIsPaid) {
    const auto sees = [](const char* name) { return !engine::Steps::find(name).empty(); };
    const auto flying = [] { return engine::Steps::find("Chips/Chip").size(); };
    // What goes wrong after the last move, and the steps to see before the payment. In the second
    // case the title ends by itself first, in the third the whole window is replaced.
    const std::pair<const char*, const char*> cases[] = {
        {"clear", "wait Celebration"},
        {"late 4000 path=/match3.php times=1", "wait Celebration\ngone Celebration"},
        {"drop", "gone Match3Window\nwait Match3Window 40"}};
    for (const auto& [happens, passes] : cases) {
        SCOPED_TRACE(happens);
        house.server().control(lightnings);
        ASSERT_NO_FATAL_FAILURE(start());
        while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
        // After the last move, so that it meets the end of the game and not one of its moves.
        house.server().control(happens);
        ASSERT_EQ(house.steps(passes), "");
        // The title may already be there, but it names no sum before the payment.
        EXPECT_EQ(shown("Sum"), "");
        ASSERT_TRUE(house.until(isReady, 30));
        EXPECT_TRUE(sees("Celebration"));
        // Sum has one character before the number, which is cut off for the comparison.
        EXPECT_EQ("You won " + shown("Sum").substr(1) + " chips!", shown("tfPoints"));
        // A press on "Start" without the chips for it stops nothing.
        ASSERT_EQ(house.steps("server \"balance 0\"\ntap buttonStart\nexpect Popup \"Not enough\""), "");
        // Chips still fly after the refused press, so it hasn't ended the celebration.
        ASSERT_TRUE(house.until([&] { return flying() > 0; }, 1.2));
        // Gives the player chips for the next case, which begins with a paid start.
        house.server().control("balance 500000");
    }

    // "Start" takes all of it away, and the next board can be played while it falls in. The swap leaves the first
    // column as it is.
    house.server().control(
        "match3_deal 1,2,1,4,4,3,4/3,3,4,2,1,4,2/1,3,2,2,4,1,4/4,2,3,3,4,2,3/2,3,2,2,3,1,2/3,1,2,4,1,2,2/3,4,1,2,3,3,4 "
        "123");
    ASSERT_EQ(house.steps("tap buttonStart"), "");
    // A single frame has to be enough to clear everything away.
    house.frame();
    EXPECT_FALSE(sees("Celebration") || flying());
    // The balance jumps to its final value instead of counting on under the new game.
    EXPECT_EQ(shown("AnimBalance"), Match3Window::points(static_cast<double>(session().m_balance / 100)));
    ASSERT_TRUE(house.until([] { return model().state().isWait(); }));
    const ZQVMatch3Cell& piece = *window().field()->getCell(0, 0);
    // The piece is still above its place although the model already waits for a move.
    EXPECT_GT(piece.m_body->y(), 0);
    const auto next = model().possibleMoves(true);
    // A swap is taken during the fall. The first column isn't part of it, so its top piece must
    // still land at 0.
    EXPECT_TRUE(next && window().field()->swapCells(*next));
    house.run(0.5);
    EXPECT_EQ(window().field()->getCell(0, 0)->m_body->y(), 0);
}

TEST_F(Match3Game, IsPlayedByTheHousesRulesAndNotByThePlayersFile) {
    ZQMMatch3Convention rules("slots_d3avozivo");
    // Writes a bet of 2,500 into the player's own rules. The table made afterwards has to have 100
    // all the same.
    rules.m_bet = rules.m_chipPrice = 2500;
    rules.storeConvention(rules.saveConvention());
    // A reference and not a copy: after the old table is deleted and enter() has run, it names the
    // new one, which is looked up at the end.
    const std::string& table = house.server().service<localserver::People>().find(session().m_user)->table;
    EXPECT_EQ(house.steps("server \"table_del " + table + "\"\nwait ZQSLobby\ngone ZQSGame"), "");
    enter();
    EXPECT_EQ(house.server().service<localserver::Lobby>().table(std::stoi(table))->bet, 100);
}

/// The player chooses the next bet during a game at 1,000, and leaves sooner or later.
TEST_F(Match3Game, TheNextBetIsThePromisedOne) {
    localserver::Person& player = *house.server().service<localserver::People>().find(session().m_user);
    house.server().control("match3_rating 50000; balance 90000000");
    comeAnew();
    const auto isOn = [] { return model().state().isWait(); };
    const auto playsOn = [&] {
        ASSERT_TRUE(house.until(isOn, 30));
        while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    };
    // Counts finished games of any outcome, so that it grows by one when a game is settled.
    const auto games = [&] { return player.games[72].wins + player.games[72].draws + player.games[72].losses; };
    int played = 0;
    // How the player leaves, whether they play the game out first, and what to wait for before
    // they go.
    const struct {
        const char* leaves;
        bool isPlayed;
        std::function<bool()> when;
    } cases[] = {{"before the game has its number", false, [] { return true; }},
                 {"during it", false, isOn},
                 {"as it is paid", true, [&] { return games() > played; }},
                 {"between two", true, isReady}};
    for (const auto& [leaves, isPlayed, when] : cases) {
        SCOPED_TRACE(leaves);
        played = games();
        ASSERT_EQ(house.steps("ready buttonStart\ntap Bet3"), "");
        // Only in the first case, where no game has been played: a slow line keeps the answer to
        // the start away while the player leaves.
        if (!played) house.server().control("line 500");
        // The game runs at 1,000 while the next bet is set to 50.
        ASSERT_EQ(house.steps("tap buttonStart\ntap Bet1\nexpect tfPoints \"next bet will be 50\""), "");
        house.server().control("line 0");
        if (isPlayed) {
            ASSERT_NO_FATAL_FAILURE(playsOn());
        }
        ASSERT_TRUE(house.until(when, 60));
        // While the game is open, the choice can still be changed to 200 in the next step, and
        // that is the promise. Afterwards it stays at 50.
        const std::int64_t promised = window().isOpen() ? 20000 : 5000;
        // The player chooses another bet at the last moment.
        if (window().isOpen()) window().m_togglesBet[1]->isOn(true);
        comeAnew();
        // On coming back there is either an open game or a free table. An open game is played out
        // before the next bet can be tested.
        ASSERT_TRUE(house.until([] { return isReady() || window().isOpen(); }, 30));
        if (window().isOpen()) {
            ASSERT_NO_FATAL_FAILURE(playsOn());
        }
        ASSERT_TRUE(house.until(isReady, 60));
        const std::int64_t before = player.balance;
        ASSERT_NO_FATAL_FAILURE(start());
        // The amount really taken is compared, not a text that might be right by itself.
        EXPECT_EQ(player.balance, before - promised);
        ASSERT_NO_FATAL_FAILURE(playsOn());
        ASSERT_TRUE(house.until(isReady, 60));
    }
    // The start is refused while the player has already chosen 50 for the game after it. The slow
    // line leaves time for that choice, which has to stand although no game came of the start.
    EXPECT_EQ(house.steps("tap Bet3\nserver \"line 300; refuse turn_make 9001005\"\ntap buttonStart\ntap Bet1\n"
                          "expect tfPoints \"next bet will be 50\"\nwait Popup\nready buttonStart\n"
                          "expect tfPointWin \"50\""),
              "");
}

/// The player's other device ends that game and begins one at 200.
TEST_F(Match3Game, ANextBetBelongsToTheGameInWhichItWasChosen) {
    house.server().control("match3_rating 50000; balance 90000000");
    comeAnew();
    ASSERT_EQ(house.steps("ready buttonStart\ntap Bet1"), "");
    ASSERT_NO_FATAL_FAILURE(start());
    // Leaves an open game at 50 together with a promise of 1,000 for the one after it.
    ASSERT_EQ(
        house.steps("tap Bet3\nexpect tfPoints \"next bet will be 1,000\"\nkey back\nwait ZQSLobby\ngone ZQSGame"), "");
    session().close();
    house.run(1);
    // A second player on the same client. The first one's choice mustn't show up at their table.
    ASSERT_TRUE(session().registrationVelmaro("bella", "secret", "Bella"));
    ASSERT_TRUE(house.until([] { return session().isValid(); }));
    house.server().control("match3_rating 50000; balance 90000000");
    enter();
    ASSERT_EQ(house.steps("ready buttonStart"), "");
    EXPECT_FALSE(window().m_togglesBet[2]->isOn()) << "another player's";
    ASSERT_EQ(house.steps("key back\nwait ZQSLobby\ngone ZQSGame"), "");
    session().close();
    house.run(1);
    // A second connection under the first player's name ends the old game and starts another with
    // bet 2, all without this client.
    Guest other(house.server(), "anna");
    ASSERT_TRUE(other.create("slots_d3avozivo") && other.enter(1));
    ASSERT_EQ(other.turn(R"(place="1" action="finish")"), 0);
    ASSERT_EQ(other.turn(R"(place="1" action="start" coins="2")"), 0);
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    ASSERT_EQ(house.steps("wait Match3Window 40"), "");  // the player is led back to their table
    ASSERT_TRUE(house.until([] { return model().state().isWait(); }, 30));
    EXPECT_EQ(shown("tfPointWin"), "200");
    // The promise of 1,000 belonged to a game that is over, so the bet shown is that of the
    // running one, 200.
    EXPECT_TRUE(window().m_togglesBet[1]->isOn());
}

/// The highest bets lie where the lobby has the game's tile. A press on "Start" counts as soon as the button is lit.
TEST_F(Match3Game, PressingTheTileTwiceChoosesNoBet) {
    house.server().control("match3_rating 50000; balance 900000000");
    // Starts from the lowest bet, so that an accidental press on Bet5 would change the text at the
    // end.
    keepStake("slots_d3avozivo", 1);
    // A complete press at one point, followed by enough frames for it to take effect.
    const auto press = [this](engine::Vec2 at) {
        engine::input().press(0, at);
        engine::input().release(0, at);
        house.run(0.9);
    };
    const auto bounds = [](const char* name) { return engine::Steps::find(name).front()->transform().bounds(); };
    // A fixed size, because the places of the tile and the bet depend on the screen.
    engine::deviceInfo().width = 1920;
    engine::deviceInfo().height = 1080;
    comeAnew();
    ASSERT_EQ(house.steps("ready buttonStart"), "");
    const engine::Rect bet = bounds("Bet5");
    ASSERT_EQ(house.steps("key back\nwait ZQSLobby\ngone ZQSGame"), "");
    house.run(2);
    // The part of the screen that belongs to the tile in the lobby and to Bet5 in the game. If it
    // were too small, the presses would test nothing.
    const engine::Rect both = bounds("slots_d3avozivo").cut(bet);
    ASSERT_GT(std::min(both.width, both.height), 20);
    // The first press opens the game. The others fall on the same spot while the scenes change and
    // just after.
    for (int i = 0; i < 4; ++i) press(both.center());
    ASSERT_EQ(house.steps("ready buttonStart\nexpect tfPoints \"Win 50 \""), "");

    ASSERT_NO_FATAL_FAILURE(start());
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    while (!isReady()) press(bounds("buttonStart").center());
    // One press as soon as the button is lit has to open a game.
    press(bounds("buttonStart").center());
    EXPECT_TRUE(window().isOpen());
}

/// The table comes back slowly, and the player chooses another bet too early.
TEST_F(Match3Game, BetsWaitForTheFirstOffer) {
    const localserver::Person& player = *house.server().service<localserver::People>().find(session().m_user);
    house.server().control("match3_rating 50000; balance 90000000");
    comeAnew();
    ASSERT_EQ(house.steps("ready buttonStart\ntap Bet3"), "");
    ASSERT_NO_FATAL_FAILURE(start());
    // 200 is promised, then the connection breaks and the table's first answer is held back. The
    // press on Bet1 comes before that answer and mustn't replace the promise.
    ASSERT_EQ(house.steps("tap Bet2\nexpect tfPoints \"next bet will be 200\"\n"
                          "server \"late 5000 path=/match3.php times=1; drop\"\ngone Match3Window\n"
                          "wait Match3Window 40\ngone Match3Window/Lock 0.5\ntap Bet1"),
              "");
    EXPECT_TRUE(!window().isOpen() && window().m_togglesBet[1]->isOn());
    // The late answer brings back the open game, which is played out first.
    ASSERT_TRUE(house.until([] { return model().state().isWait(); }, 30));
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    ASSERT_TRUE(house.until(isReady, 30));
    const std::int64_t before = player.balance;
    ASSERT_NO_FATAL_FAILURE(start());
    // 20,000 hundredths are the promised 200 chips, and neither the old bet nor the early press.
    EXPECT_EQ(player.balance, before - 20000);
}

/// A player who has seen "You win!" finds the chips in the lobby, however early they go back.
TEST_F(Match3Game, LeavingAFinishedGamePaysFirst) {
    localserver::Person& player = *house.server().service<localserver::People>().find(session().m_user);
    std::int64_t paid = 0;
    const auto plays = [&] {
        house.server().control(lightnings);
        ASSERT_NO_FATAL_FAILURE(start());
        paid = player.balance;
        while (model().m_step > 1) ASSERT_NO_FATAL_FAILURE(move());
        // The last move is only begun, so each case can choose how long to wait before leaving.
        ASSERT_NO_FATAL_FAILURE(swap());
        // The model knows the score of the whole move as soon as it is made. Added to the balance
        // after the stake, it gives what the player must have in the end.
        paid += model().m_score * 50;
        ASSERT_GE(model().m_score, 100);
    };
    const auto isShown = [] { return model().state().is(MState::Nogame); };
    // A negative `later` means to leave while the pieces of the last move still fall. Otherwise it
    // is the time after the end is shown.
    const struct {
        const char *goes, *when;
        double later;
    } cases[] = {{"key back", "during the last move", -1},
                 {"tap backButton", "after it", 0},
                 {"tap backButton\ntap backButton", "twice, on a slow line", 0},
                 {"key back", "told", 1.5}};
    for (const auto& [goes, when, later] : cases) {
        SCOPED_TRACE(when);
        ASSERT_NO_FATAL_FAILURE(plays());
        if (later >= 0) {
            ASSERT_TRUE(house.until(isShown, 60));
            house.run(later);
        }
        // Delays the answer, so that leaving has to wait for the payment but still fit into the
        // limit of the step below.
        house.server().control("late 300 path=/match3.php times=1");
        EXPECT_EQ(house.steps(goes + std::string("\nwait ZQSLobby 4")), "");
        // Checked while the lobby is already on screen: the client itself knows the new balance,
        // not just the server.
        EXPECT_EQ(session().m_balance, paid);
        EXPECT_EQ(house.steps("gone ZQSGame"), "");
        enter();
    }

    // The server answers nothing, or refuses: the player can leave, and is paid when they come back.
    for (const char* fault : {"silent path=/match3.php times=1", "refuse turn_make 9002025"}) {
        SCOPED_TRACE(fault);
        ASSERT_NO_FATAL_FAILURE(plays());
        // The win isn't in the balance yet, but the server already counts it among what it owes
        // the player.
        EXPECT_EQ(house.server().atStake(player.id), paid - player.balance) << "also after another start of the server";
        ASSERT_TRUE(house.until(isShown, 60));
        house.server().control(fault);
        // Without an answer the first press waits for one in vain, and a second press is needed to
        // leave. A refusal is an answer, so one press is enough.
        if (fault[0] == 's') {
            EXPECT_EQ(house.steps("tap backButton"), "");
            house.run(5);
        }
        EXPECT_EQ(house.steps("tap backButton\nwait ZQSLobby 4\ngone ZQSGame"), "");
        // The comparison gives 1 after the refusal and 0 after the silence, which is the number of
        // notices expected.
        EXPECT_EQ(engine::Steps::find("ResumeHint").size(), fault[0] == 'r') << "the win waits";
        EXPECT_LT(player.balance, paid);
        enter();
        ASSERT_TRUE(house.until(isReady, 30));
        // Coming back settles the old game, and exactly once.
        EXPECT_EQ(player.balance, paid);
    }

    // The last board is still shown as the next game begins.
    EXPECT_EQ(house.steps("tap buttonStart\ntap backButton\nwait ZQSLobby 1"), "");
}

TEST_F(Match3Game, AnOpenGameSaysHowManyChipsItNeeds) {
    ASSERT_NO_FATAL_FAILURE(start());
    // Waits until the client has heard of the new balance, as the notice is made from what the
    // client knows.
    const auto has = [&](std::int64_t balance) {
        house.server().control(fmt::format("balance {}", balance));
        EXPECT_TRUE(house.until([&] { return session().m_balance == balance; }));
    };
    const auto leaves = [&](std::int64_t balance, const char* note) {
        has(balance);
        EXPECT_EQ(house.steps("tap backButton\nwait ZQSLobby" + std::string(note) + "\ngone ZQSGame"), "");
    };
    // 25 chips are just enough for the invitation. One hundredth less brings the other text.
    leaves(2500, "\nexpect ResumeHint \"Come back\"");
    enter();
    leaves(2499, "\nexpect ResumeHint \"Three in a Row\"");
    // The balance is put right before coming back, so the game can be opened again.
    has(490000);
    enter();
    ASSERT_TRUE(house.until([] { return window().isOpen(); }));
    ZQVModalManager::manager()->modalShow("ZQVModalExit", {}, true);
    // The notice has to vanish with the player, in the lobby as well as over the logon scene.
    const char* logout = "ready yesButton\ntap yesButton\nwait ZQSLogonLast\ngone ResumeHint 0.1";
    EXPECT_EQ(house.steps(logout), "");
    // The notice doesn't stay for the next player either.
    EXPECT_EQ(house.steps("gone ZQSGame\ntap logonButton\nwait ZQSLobby 20"), "");
    // The same game is still open after logging on again, so leaving it brings the notice back.
    enter();
    leaves(490000, "\nwait ResumeHint");
    EXPECT_EQ(house.steps("key back\n" + std::string(logout)), "");
}

/// The lobby says that a game is waiting as soon as the game is paid for, even if the player leaves before they see the
/// board. It doesn't say so once the last move is made, nor if the start was never sent.
TEST_F(Match3Game, IsSaidToWaitWhileItDoes) {
    const localserver::Person& player = *house.server().service<localserver::People>().find(session().m_user);
    const std::int64_t before = player.balance;
    // The slow line keeps the answer to the start away, and the player leaves before it. The
    // notice has to be there at once all the same.
    EXPECT_EQ(house.steps("ready buttonStart\nserver \"line 700\"\ntap buttonStart\ntap backButton\nwait ZQSLobby\n"
                          "wait ResumeHint 0.1\ngone ZQSGame\nserver \"line 0\""),
              "");
    // The stake is taken although the player has already left the table.
    EXPECT_TRUE(house.until([&] { return player.balance == before - 5000; }));
    enter();
    ASSERT_TRUE(house.until([] { return model().state().isWait(); }, 30));
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    // The end of a played game gets no answer. The second press leaves, and since no move is left
    // to make, no notice may appear.
    EXPECT_EQ(house.steps("server \"silent path=/match3.php times=1\"\ntap backButton"), "");
    house.run(2);
    EXPECT_EQ(house.steps("tap backButton\nwait ZQSLobby\ngone ResumeHint 0.1\ngone ZQSGame"), "");
    enter();
    ASSERT_TRUE(house.until(isReady, 60));
    ASSERT_NO_FATAL_FAILURE(start());
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    // The server offers the next start late, so a press on "Start" is still held back in the
    // client when the player leaves.
    house.server().control("offers 5000");
    ASSERT_TRUE(house.until(isReady, 30));
    EXPECT_EQ(house.steps("tap buttonStart\ntap backButton\nwait ZQSLobby\ngone ResumeHint 0.1"), "");
    const std::int64_t left = player.balance;
    house.run(10);
    // Even long afterwards no stake has been taken: a start that was held back is dropped on
    // leaving and not sent later.
    EXPECT_EQ(player.balance, left);
}

/// The notice lies where it covers no other button. A player who is logged out for being idle can read it as long as
/// they like.
TEST_F(Match3Game, SaysThatItWaitsUntilHePressesItOrGoesElsewhere) {
    const auto leaves = [this] {
        ASSERT_EQ(house.steps("tap backButton\nwait ZQSLobby\nexpect ResumeHint \"game is waiting\"\ngone ZQSGame"),
                  "");
        // The notice has no time limit, so it must still be there after this.
        house.run(10);
    };
    ASSERT_NO_FATAL_FAILURE(start());
    // A tall, an almost square and a very wide screen, as the place of the notice depends on the
    // shape.
    for (const engine::Vec2 size : {engine::Vec2(1152, 2048), engine::Vec2(1280, 800), engine::Vec2(2340, 1080)}) {
        engine::deviceInfo().width = static_cast<int>(size.x);
        engine::deviceInfo().height = static_cast<int>(size.y);
        // Lets the scene lay itself out for the new size before anything is measured or pressed.
        house.run(0.5);
        ASSERT_NO_FATAL_FAILURE(leaves());
        const auto bounds = [](const char* name) { return engine::Steps::find(name).at(0)->transform().bounds(); };
        for (const char* other : {"blackjack_sixdeck", "slots_d3avozivo", "backButton", "infoButton"})
            EXPECT_FALSE(bounds("ResumeHint/body").overlaps(bounds(other))) << other << " " << size.x;
        // The notice follows the player into the category and back. A press on it leads to the
        // game, and it goes away.
        EXPECT_EQ(house.steps("tap slots\nwait ZQSCategory\ngone ZQSLobby\nwait ResumeHint 0.1\ntap backButton\n"
                              "wait ZQSLobby\ngone ZQSCategory\ntap ResumeHint/body\ngone ResumeHint 0.1"),
                  "");
        enter();
    }
    ASSERT_NO_FATAL_FAILURE(leaves());
    // The text changes with the balance while the notice is shown: 24 chips are too few, so it
    // names the 25 needed.
    EXPECT_EQ(house.steps("server \"balance 2400\"\nexpect ResumeHint \"25 chips\"\nserver \"balance 490000\"\n"
                          "expect ResumeHint \"Come back\"\ntap infoButton\ngone ResumeHint 1\ngone ZQSLobby\n"
                          "tap backButton"),
              "");
    enter();
    // The logout comes once in the lobby itself and once while the bank lies over it.
    for (const bool isCovered : {false, true}) {
        if (isCovered) {
            ZQApplication::app()->navigator()->gotoScene("ZQSBank");
            house.run(1);
        }
        EXPECT_EQ(
            house.steps(
                "server lobby_timeout\nwait ZQSFatal\nexpect ZQSFatal/waits \"game is waiting\"\ngone ResumeHint"),
            "");
        // The message about the waiting game has to outlast any timer of the notice.
        house.run(60);
        EXPECT_EQ(house.steps("wait ZQSFatal/waits\ntap closeButton\ngone ZQSFatal\ngone ResumeHint 0.1"), "");
        ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
        ASSERT_EQ(house.steps("wait Match3Window 40"), "") << "he is led back to his table";
    }
}

/// Frames of 0.2 s: a piece still vanishes while a beam passes the place where its arrow will be. The second board has
/// ice there.
TEST_F(Match3Game, ASlowMachineShowsTheBoardAsItIs) {
    // Each board comes with the swap that sets off the beam. The moves after it are taken from the
    // model.
    const std::pair<const char*, Swap> boards[] = {
        {"1,101,2,1,3,2,3/2,3,1,3,2,3,2/4,2,4,2,4,2,4/2,4,2,4,2,4,2/4,2,4,2,4,2,4/2,4,2,4,2,4,2/4,2,4,2,4,2,4",
         {2, 1, 2, 0}},
        {"2,4,2,4,2,4,2/4,2,4,2,4,2,4/2,4,2,4,2,4,2/4,2,1,4,2,4,2/2,3,4,2,4,2,4/4,2,3,4,2,4,2/1,1,3,106,2,4,2",
         {1, 4, 2, 4}}};
    for (int game = 0; game < 6; ++game) {
        // The two boards take turns, three games each.
        const auto& [board, first] = boards[game % 2];
        house.server().control(fmt::format("match3_deal {}", board));
        ASSERT_NO_FATAL_FAILURE(start());
        while (model().m_step) {
            const auto swap = model().m_step == 5 ? first : model().possibleMoves(true).value();
            ASSERT_TRUE(window().field()->swapCells(swap));
            ASSERT_TRUE(house.until(
                [] {
                    // Clock and world move on by the same 200 ms. The house would run its own
                    // frames, so it is driven by hand here.
                    engine::Clock::advance(std::chrono::milliseconds(200));
                    engine::world().frame(0.2f);
                    return !model().state().is(MState::Swap);
                },
                60));
            if (!model().m_step) break;  // they fall out
            const auto pieces = window().field()->object().findAll<ZQVMatch3Cell>(false);
            // Seven by seven. A piece left over from the last move, or one that was never made,
            // changes the number.
            EXPECT_EQ(pieces.size(), 49u);
            for (const auto* piece : pieces)
                EXPECT_EQ(piece->m_content.toString(), model().get(piece->m_posX, piece->m_posY).toString());
        }
        ASSERT_TRUE(house.until(isReady, 60));
    }
}

/// "Goal reached!" has its time, also if the player leaves and comes back before they reach the goal.
TEST_F(Match3Game, NothingGoesOffUnderTheGoal) {
    struct Watch : ZQObject {
        void onWin(ZQEvent&) { reached = ZQCommon::now(); }
        void onMatch(ZQEvent&) {
            // Taking the time out of `reached` makes only the first match after the goal count.
            if (const std::int64_t since = std::exchange(reached, 0)) pauses.push_back(ZQCommon::now() - since);
        }
        std::int64_t reached = 0;
        std::vector<std::int64_t> pauses;
    } watch;
    watch.eventSign(model().events().eAnimWin, &Watch::onWin);
    watch.eventSign(model().events().eAnimCombStart, &Watch::onMatch);
    for (int game = 0; game < 5; ++game) {
        house.server().control(lightnings);
        ASSERT_NO_FATAL_FAILURE(start());
        ASSERT_NO_FATAL_FAILURE(move());
        // Leaves after one move, before the goal is reached, so the pause has to work in the
        // second window too.
        comeAnew();
        ASSERT_TRUE(house.until([] { return model().state().isWait(); }, 30));
        while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
        ASSERT_TRUE(house.until(isReady, 30));
    }
    // An empty list would satisfy the check on the pauses by itself, so it is ruled out first.
    EXPECT_THAT(watch.pauses, testing::AllOf(testing::Not(testing::IsEmpty()), testing::Each(testing::Gt(1500))));
}

TEST_F(Match3Game, ChipsFromOutsideShowDuringAGameAndItsOwnWinAfterIt) {
    house.server().control(lightnings);
    ASSERT_NO_FATAL_FAILURE(start());
    ASSERT_NO_FATAL_FAILURE(move());
    // A change from outside shows at once, although a game is open.
    EXPECT_EQ(house.steps("server \"balance 700000\"\nexpect AnimBalance \"7,000\""), "");
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    ASSERT_TRUE(house.until([] { return !window().isOpen(); }));
    EXPECT_GT(session().m_balance, 700000);
    // The client has the win already, but the shown balance waits for its celebration. Only
    // afterwards does it catch up.
    EXPECT_EQ(shown("AnimBalance"), "7,000");
    EXPECT_EQ(house.steps("expect AnimBalance \"" +
                          Match3Window::points(static_cast<double>(session().m_balance / 100)) + "\""),
              "");
}

TEST_F(Match3Game, ShowsByWhatAMatchIsMultiplied) {
    ASSERT_EQ(house.steps("ready buttonStart"), "");
    // Matches are numbered from 0, so the fifth doubles, and every fifth one after it raises the
    // factor by one.
    const std::pair<std::int32_t, const char*> cases[] = {{4, "×2"}, {9, "×3"}, {14, "×4"}, {19, "×5"}};
    for (const auto& [number, sign] : cases) {
        const auto match =
            std::make_shared<ZQMMatch3Combination>(model().rules(), number, ZQMMatch3Combination::TRIPLET);
        match->m_coords = {0, 1, 2};
        // Sends the event that a real match would, so no board has to be played up to the
        // twentieth match.
        window().eventSend(model().events().eAnimCombStart, match);
        // The points are shown in chips, and at a bet of 50 a point is half a chip.
        EXPECT_EQ(house.steps(fmt::format("expect Progress \"{}\"\nexpect Score \"{}\"", sign, match->score() / 2)),
                  "");
    }
}

TEST_F(Match3Game, ALightningsBoltsEndAtTheirPieces) {
    ASSERT_NO_FATAL_FAILURE(start());
    // The model and the piece on screen are set separately. If only one were changed, they would
    // disagree about the lightning.
    model().setCell(3, 3, {4, Lightning});
    window().field()->getCell(3, 3)->setContent({4, Lightning});
    ASSERT_EQ(house.steps("tap Cell_3_3\ntap Cell_4_3"), "");
    // Overwritten in each check while a bolt flies, so in the end it holds the last place at which
    // each was seen. The pointers serve as keys alone.
    std::map<const engine::Object*, engine::Vec2> bolts;
    ASSERT_TRUE(house.until(
        [&] {
            for (const auto* effect : window().field()->object().findAll<ZQVMatch3Effect>())
                if (effect->object().name() == "Bullet" && effect->object().active())
                    bolts[&effect->object()] = engine::Vec2(effect->transform().worldPosition());
            return model().m_step == 4 && model().state().isWait();
        },
        60));
    // Without any bolt the loop below would pass without testing anything.
    EXPECT_FALSE(bolts.empty());
    const auto pieces = window().field()->object().findAll<ZQVMatch3Cell>();
    for (const auto& bolt : bolts)
        EXPECT_TRUE(std::any_of(pieces.begin(), pieces.end(), [end = bolt.second](const auto* piece) {
            return glm::distance(engine::Vec2(piece->transform().worldPosition()), end) < 60;  // a frame of its flight
        }));
}

// The server takes its time to offer the next move.
TEST_F(Match3Game, NobodyIsFasterThanTheTable) {
    ASSERT_EQ(house.steps("ready buttonStart"), "");
    // Set before the start, so it holds for each offer of this game and for the one after it.
    house.server().control("offers 40000");
    ASSERT_NO_FATAL_FAILURE(start());
    while (model().m_step) ASSERT_NO_FATAL_FAILURE(move());
    ASSERT_TRUE(house.until(isReady, 60));
    // The button is lit although the offer is still on its way. The press has to be kept and lead
    // to a board once it comes.
    ASSERT_EQ(house.steps("tap buttonStart"), "");
    ASSERT_TRUE(house.until([] { return model().state().isWait(); }, 60));
}

// A player who can pay a lower bet can choose that one.
TEST_F(Match3Game, ShowsTheWayToChipsOnlyToWhoHasTooFewForAny) {
    house.server().control("match3_rating 50000");
    comeAnew();
    // With 100 chips 200 is too much but 50 isn't, so the notice has no way to the bank. With 45
    // even the lowest bet is out of reach, and the way appears. After the visit to the bank the
    // notice is gone.
    EXPECT_EQ(
        house.steps("server \"balance 10000\"\nexpect AnimBalance \"100\"\ntap Bet2\nexpect Popup \"Not enough\"\n"
                    "gone ToBank 0\nserver \"balance 4500\"\nexpect AnimBalance \"45\"\ntap Bet1\ntap buttonStart\n"
                    "tap ToBank\nwait ZQSBank\ngone ZQSGame\ntap backButton\ngone ZQSBank\ngone Popup 0"),
        "");
}

TEST_F(Match3Game, SaysWhenNoGameBegins) {
    const std::int64_t before = session().m_balance;
    // The start itself is refused here, so nothing is paid. Further down the start succeeds and
    // the request for the board fails.
    house.server().control("refuse turn_make 9001005");
    ASSERT_EQ(house.steps("ready buttonStart\ntap CheckAuto\nwait Popup\nexpect Popup \"couldn't start\"\nready "
                          "buttonStart\nwait opening"),
              "");
    EXPECT_FALSE(model().state().isWait());
    house.server().control("http 500 path=/match3.php");
    // The balance has already fallen by the 50 chips of the stake when the failure is reported.
    ASSERT_EQ(house.steps("tap buttonStart\nexpect Popup \"couldn't start\"\nexpect AnimBalance \"4,950\""), "");
    // The game is already paid for. The next start only asks for its board, and so does the next visit.
    ASSERT_EQ(house.steps("gone Popup\nready buttonStart\ntap buttonStart\nwait Popup\nready buttonStart"), "");
    EXPECT_EQ(shown("buttonStart"), "Again") << "it names no price";
    house.server().control("clear");
    // Once the server answers, the board of the paid game arrives, and neither the notice nor the
    // sign of opening stays.
    ASSERT_EQ(house.steps("tap buttonStart\nwait Cell_6_6\ngone Popup 0.5\ngone opening"), "");
    EXPECT_EQ(shown("buttonStart"), "Start for 50");
    EXPECT_EQ(model().m_step, 5);
    EXPECT_FALSE(isReady());
    ASSERT_NO_FATAL_FAILURE(move());
    // Three presses on "Start" after the refusal have cost one stake.
    EXPECT_EQ(session().m_balance, before - 5000);
}
