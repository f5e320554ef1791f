// Players keep their seats when the connection is lost. It breaks, or the client goes to sleep, at each message in turn
// of sitting down, of a round and of leaving.
#include "engine/Text.h"
#include "engine/World.h"
#include "game/table/ZQMGameUser.h"
#include "screens/ZQSTableInfo.h"
#include "screens/ZQVNavigator.h"
#include "social/chat/ZQContact.h"
#include "tests/support/Machines.h"
#include "tests/support/TableHouse.h"
#include "ui/ZQVSceneBase.h"

namespace {

// Cut breaks the connection at the chosen message. Sleep lets the message through, and the client
// goes to sleep soon after it.
enum Fault { Cut, Sleep };

// Runs an action again and again with one fault, each time at a later message. The watcher set in
// SetUp counts the messages and strikes at number `breaksAt`. goOn() plays the patient player who
// tries again, and difference() compares what the client shows with what the server knows.
struct Seat : BlackjackHouse, testing::WithParamInterface<Fault> {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(BlackjackHouse::SetUp());
        house.server().watch([this](const std::string& path) {
            // Only the messages of the lobby about tables and those of this table count. Others,
            // which may come at any time, would shift the numbering between runs.
            if (!path.starts_with("/lobby/table_") && !path.starts_with("/blackjack_sixdeck/1/41/")) return true;
            // Counts from zero: with breaksAt = 2 two messages pass and the third is struck. The
            // count goes on afterwards, so a repeated message isn't struck again. With -1 none is.
            if (passed++ != breaksAt) return true;
            broken = path;
            return GetParam() == Sleep;
        });
    }

    void sleepOnce() {
        // The flag is exchanged last, so it is set only when the fault has struck and the client
        // really sleeps. Later calls in the same run then do nothing, and this can be called from
        // a loop.
        if (!broken.empty() && GetParam() == Sleep && !std::exchange(slept, true)) sleep(10);
    }

    /// Does the steps of `press` until `reached` holds, up to three times, and closes errors like a player who has read
    /// them. Returns false if it never holds.
    bool goOn(const char* press, const std::function<bool()>& reached) {
        for (int tries = 0; tries < 3; ++tries) {
            std::string failure = house.steps(press);
            // The condition also puts the client to sleep. The watcher only notes the message, and
            // the next look at this condition acts on it, while the client is still waiting for
            // its answer.
            house.until(
                [&] {
                    sleepOnce();
                    return reached() || isSeen("ZQSError");
                },
                90);
            // The goal is checked before the error: the wait ends on either, and a goal that was
            // reached counts even if a message is on view. Otherwise the error is closed and the
            // steps are pressed again.
            if (reached()) return true;
            if (isSeen("ZQSError")) failure = house.steps("tap closeButton\ngone ZQSError");
            // Keeps a trace of each failed try, with the struck message and what went wrong. It is
            // printed if the test fails in the end.
            says += fmt::format(" [{}: {}]", broken, failure);
        }
        return false;
    }

    /// Returns where the client's table differs from the server's; empty if they agree.
    std::string difference() {
        const auto* game = model();
        // This table has three boxes. Before the client has built its table there is nothing to
        // compare, which counts as a difference, so a caller that waits for agreement keeps
        // waiting.
        if (!game || game->boxes().size() != 3) return "no table";
        for (const auto& box : game->boxes()) {
            const auto place = book(box->m_id());
            // Zero stands for nobody on both sides, so a free box agrees with a free box.
            const int owner = table().owner(box->m_id()), seen = box->m_user ? box->m_user->m_id() : 0;
            if (owner != seen) return fmt::format("box {} belongs to {}, not {}", box->m_id(), owner, seen);
            const auto node = place.child("place");
            const int bet = node.child("game").attribute("all_bet").as_int();
            const std::string cards = node.child("cards").attribute("deal").value();
            // Bets and cards are compared just for boxes with an owner. Whatever a free box still
            // holds is no difference.
            if (owner && (bet != box->m_allBet || cards != box->m_hand->toString()))
                return fmt::format("box {} has {} and {}, not {} and {}", box->m_id(), bet, cards, box->m_allBet,
                                   box->m_hand->toString());
        }
        return "";
    }
    // Needs all sides at once: the connection, the scene for players, the seat on the server, and
    // equal bets and cards. The screen alone could still show a seat that the server has already
    // given away.
    bool isSeated() { return isOnline() && isSeen("BlackjackPlayers_3") && table().seated() && difference().empty(); }
    // The room must be there and the table's scene gone, and the server must have freed the seat.
    // A scene that still slides out isn't enough.
    bool isInRoom() { return isOnline() && isSeen("TableCell") && !isSeen("ZQSGame") && !table().seated(); }

    /// Repeats `act`, with the fault one message later each time, until `act` sends no message that late.
    void atEachMessage(const std::function<void()>& before, const std::function<bool()>& act) {
        // If `act` sends five messages, the faults strike numbers 0 to 4. In the sixth run nothing
        // is struck, `broken` stays empty, and the loop ends. So the number of messages needn't be
        // known beforehand.
        for (int at = 0;; ++at) {
            // Prepares without a fault, as `breaksAt` is still -1 here. The counters are set back
            // only afterwards, so the messages of the preparation don't count.
            ASSERT_NO_FATAL_FAILURE(before());
            passed = 0;
            slept = false;
            broken.clear();
            breaksAt = at;
            const bool well = act();
            // Switched off before the result is looked at, so that neither the report nor the next
            // preparation meets a fault.
            breaksAt = -1;
            // The last part is a step that cannot succeed, as nothing has that name. It is run for
            // the sake of the text it returns.
            ASSERT_TRUE(well) << "message " << at << ", " << broken << ": " << difference() << says
                              << house.steps("wait Nothing 0");
            if (broken.empty()) return;
        }
    }

    int passed = 0, breaksAt = -1;
    bool slept = false;
    std::string broken, says;
};

TEST_P(Seat, IsTakenDespiteALostConnection) {
    atEachMessage(
        [&] {
            // The first run begins in the room. Later ones begin at the table and have to leave it
            // first, which goOn() does like any other action.
            ASSERT_TRUE(isSeen("ZQSRoom") || goOn(leave, [&] { return isInRoom(); })) << says;
            ASSERT_TRUE(house.until([&] { return isInRoom(); }, 30));
        },
        [&] { return goOn(sit, [&] { return isSeated(); }); });
}

TEST_P(Seat, IsLeftDespiteALostConnection) {
    // The mirror image of the test before: sitting down is the preparation, without faults, and
    // leaving is what the faults strike.
    atEachMessage([&] { ASSERT_TRUE(goOn(sit, [&] { return isSeated(); })) << says; },
                  [&] { return goOn(leave, [&] { return isInRoom(); }); });
}

TEST_P(Seat, IsKeptThroughARound) {
    ASSERT_TRUE(goOn(sit, [&] { return isSeated(); })) << says;
    // Presses again if the message of a press was lost with the connection.
    const auto play = [&](const char* press, const std::function<bool()>& done) {
        // Asks before each press whether the goal has been reached. The message may have arrived
        // although its answer was lost, and a second press would then bet or act twice.
        for (int tries = 0; tries < 3 && !done(); ++tries) {
            house.steps(press);
            // Sleeps at either moment: right after the press, or after the two seconds in which a
            // delayed message may have gone out. What the steps return is ignored, because after a
            // fault the button may be absent for a while.
            sleepOnce();
            house.run(2);
            sleepOnce();
            if (!house.until([&] { return isSeated(); }, 50)) return false;
            house.until(done, 3);
        }
        return done();
    };
    atEachMessage(
        [&] { ASSERT_TRUE(house.until([&] { return isSeated() && model()->isAction("bet_add"); }, 90)); },
        [&] {
            // Both limits are relative to this sum: it drops when the bet is booked, and rises
            // above it when the win is paid.
            const std::int64_t before = money();
            // The player gets two tens, the dealer 18. The suits change, as the shoe has only six of each card.
            const int suit = breaksAt % 4 * 13;
            house.server().control(fmt::format("cards {},{},{},{}", 9 + suit, 10 + suit, 7 + suit, 11 + suit));
            // Goes through the round in three stages, each judged by the server's books: the bet
            // has cost money, the cards are dealt, the win is paid. Nobody presses a button for
            // the player's turn, so the round has to come to its end by itself within the 90 s.
            return play("tap Box1/Felt", [&] { return money() < before; }) &&
                   play("tap Buttons/deal", [&] { return !book(1).child("place").child("cards").empty(); }) &&
                   house.until([&] { return money() > before && isSeated(); }, 90);
        });
}

using Refusals = BlackjackHouse;

TEST_F(Refusals, LeavingAndLockingThePhoneLeaves) {
    // The phone is locked at different moments after leaving, from 0.1 to 0.6 s. The server must
    // have heard of it by then, as a sleeping client sends nothing more.
    for (const double slides : {0.1, 0.2, 0.3, 0.6}) {
        ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nwait Buttons/deal"), "");
        ASSERT_EQ(house.steps(leave), "");
        house.run(slides);
        sleep(3);
        EXPECT_FALSE(table().seated()) << slides;
        ASSERT_EQ(house.steps("wait TableCell 30\ngone ZQSGame"), "");
    }
}

/// The room asks the server for its tables while the table's scene still slides out.
TEST_F(Refusals, LeavingCountsWhileTheTableIsInView) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nready Box1/Felt\ntap Box1/Felt\n"
                                             "wait Box1/Bet/Coin3"),
              "");
    // Waits until the server has taken the chip from the balance. Only then does the full balance
    // at the end show that the bet was given back.
    ASSERT_TRUE(house.until([this] { return money() < 500000; }));
    ASSERT_EQ(house.steps(leave), "");
    // After 0.15 s the table is still in view with the chip on it, and the room is there too. The
    // seat must already be free on the server, not only when the scene is gone.
    house.run(0.15);
    EXPECT_FALSE(table().seated());
    EXPECT_TRUE(isSeen("BlackjackPlayers_3/Box1/Bet/Coin3"));
    EXPECT_TRUE(isSeen("ZQSRoom"));
    ASSERT_EQ(house.steps("gone ZQSGame"), "");
    // The balance is kept in hundredths: 500000 is shown as 5,000. Sitting down again at once has
    // to work as well.
    EXPECT_EQ(house.steps("expect ToolBarLobby/Money \"5,000\"\ntap TableCell/ButtonPlay\nwait BlackjackPlayers_3"),
              "");
}

/// The server decides whether a player who returns to their hand needs the password. The client sends what was typed,
/// here nothing.
TEST_F(Refusals, OfAPrivateTableSpareARunningHand) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nserver \"cards 9,10,7,11\"\n"
                                             "tap Box1/Felt\nready Buttons/deal\ntap Buttons/deal\n"
                                             "wait Buttons/hit 20"),
              "");
    // The password is set while the hand is running, so the player got the seat without one. The
    // dialog for it then appears on the return, and is confirmed empty.
    house.server().control("table_set 41 password=ace");
    ASSERT_EQ(house.steps(leave), "");
    EXPECT_EQ(house.steps("gone ZQSGame\ntap TableCell/ButtonPlayPass\nwait ZQVModalTablePassword\ntap joinButton\n"
                          "wait BlackjackPlayers_3\ngone ZQSRoom"),
              "");
    EXPECT_TRUE(table().gone.empty());
}

/// The refusal arrives while the table's scene slides out.
TEST_F(Refusals, AreHiddenAfterLeaving) {
    // The error for joining counts once and is used up in the first pass. In the second, joining
    // works, and the refusal comes one stage later, when the player asks for a seat.
    house.server().control("line 100; error 1 path=/lobby/table_join times=1; refuse waiter_to_player 9001012");
    for (const char* request : {"/table_join", "/waiter_to_player"}) {
        bool asked = false;
        // Notes whether the request was sent and lets each message pass: the comma drops the first
        // value and returns true.
        house.server().watch([&](const std::string& path) { return asked |= path.ends_with(request), true; });
        ASSERT_EQ(house.steps(sit), "");
        ASSERT_TRUE(house.until([&] { return asked; }));
        // Goes back as soon as the request is out. The line is slow, so the refusal comes to a
        // scene that is already leaving. The player must see no error, and the room must be ready
        // for another try.
        ZQApplication::app()->navigator()->sceneBack(false);
        house.run(1);
        EXPECT_EQ(house.steps("gone ZQSGame\nready TableCell/ButtonPlay"), "") << request;
        EXPECT_FALSE(isSeen("ZQSError")) << request;
    }
}

TEST_F(Refusals, AreShownWhenJoiningSittingAndWatching) {
    // Sets up one refusal, does the steps that run into it, expects its text in the error, and
    // closes the error. Each call therefore ends where the next can begin.
    const auto refused = [&](const std::string& word, int code, const std::string& press, const char* text) {
        house.server().control(fmt::format("refuse {} {}", word, code));
        EXPECT_EQ(house.steps(fmt::format("{}\nwait ZQSError\nexpect ZQSError/errorText \"{}\"\ntap closeButton\n"
                                          "gone ZQSError",
                                          press, text)),
                  "")
            << word << code;
    };
    // The same press is refused at stages of the way to the seat: on asking for the seat, then on
    // reporting the client as ready, then the game. Each time the player is back in the room
    // afterwards.
    refused("waiter_to_player", 9001012, sit, "All seats");
    refused("waiter_to_player", 9001005, sit, "enough chips");
    refused("client_ready", 9001013, sit, "already taken");
    refused("game_ready", 9001013, sit, "already taken");
    refused("waiter_to_watcher", 9001022, "tap TableCell/Chip\ntap WatchButton", "watch this game");
    EXPECT_EQ(house.steps("wait ZQSRoom"), "");

    // A refusal to switch to watching leaves the player in the seat, and they go on playing.
    EXPECT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nwait Buttons/deal"), "");
    refused("player_to_watcher", 9001023, "tap infoButton\ntap TableMenu/WatchButton", "switch to watching");
    EXPECT_EQ(house.steps("tap Box1/Felt\nwait Box1/Bet/Coin3"), "");
    EXPECT_TRUE(table().seated());
    // The refusal now takes its time, and the player bets while it is on the way.
    house.server().control("refuse player_to_watcher 9001023; late 500 path=/blackjack_sixdeck/1/41/player_to_watcher");
    EXPECT_EQ(house.steps("ready Buttons/deal\ntap infoButton\ntap TableMenu/WatchButton\ntap Box1/Felt\n"
                          "wait ZQSError\nexpect ZQSError/errorText \"Your bet\"\ntap closeButton\ngone ZQSError"),
              "");
    ASSERT_TRUE(house.until([&] { return !model()->isBusy(); }));
    // Each tap on the felt bets 20. One was made before and one while the request was open, so
    // both have to be on the server.
    EXPECT_EQ(book(1).child("place").child("game").attribute("bet").as_int(), 40) << "also while he was refused";
    // Here the answer is so late that the cards are dealt and the turn begins in the meantime.
    // When the refusal has been read, the player must still be able to stand and win.
    house.server().control(
        "cards 9,10,7,11; refuse player_to_watcher 9001023; "
        "late 5000 path=/blackjack_sixdeck/1/41/player_to_watcher");
    EXPECT_EQ(house.steps("tap Buttons/deal\ntap infoButton\ntap TableMenu/WatchButton\nwait ZQSError\n"
                          "tap closeButton\ngone ZQSError\ntap Buttons/stand\nexpect Box1/Tip/Text \"Win\""),
              "")
        << "their turn came meanwhile";
    // A seat that another player gives back isn't taken from this player, even if it has the same number.
    house.server().control(R"(push /blackjack_sixdeck/1/41/place_leave <user id="1001"><place id="1"/></user>)");
    house.run(1);
    // The message named place 1 and user 1001. The box stays taken, because the user has to match
    // as well as the number of the place.
    EXPECT_TRUE(model()->boxes().front()->m_user);
}

TEST_F(Refusals, AreReadWhereARoundBeginsMeanwhile) {
    house.server().control("refuse waiter_to_player 9001012");
    // The refusal takes 1500, while the watcher below lets a round begin 500 after the request. So
    // the client hears of the round first and of the refusal later, and must still show the error
    // rather than lose it.
    house.server().control("late 1500 path=/blackjack_sixdeck/1/41/waiter_to_player");
    house.server().watch([this](const std::string& path) {
        if (path.ends_with("/waiter_to_player"))
            house.server().after(500, [this] {
                house.server().control(R"(push /blackjack_sixdeck/1/41/change_state <game state="round_run">)"
                                       R"(<blackjack state="game" deck="200"/></game>)");
            });
        return true;
    });
    EXPECT_EQ(house.steps(std::string(sit) + "\nwait ZQSError\nexpect ZQSError/errorText \"All seats\""), "");
}

TEST_F(Refusals, ABoxShowsItsLatestPlayer) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nwait Buttons/deal"), "");
    const auto& people = house.server().service<localserver::People>().all();
    // Tells the client about a player directly, without seating anybody on the server. The test
    // thereby decides the exact order of coming and going.
    const auto notify = [&](const char* word, int user) {
        house.server().control(
            fmt::format(R"(push /blackjack_sixdeck/1/41/{} <user id="{}"><place id="3"/></user>)", word, user));
    };
    // Two people take the same box one after the other. The second has to appear under their own
    // name, with nothing left over from the first.
    for (auto person = people.begin(); person != std::next(people.begin(), 2); ++person) {
        notify("place_join", person->first);
        EXPECT_EQ(house.steps(fmt::format("expect Box3/Place2 \"{}\"", person->second.nick)), "");
        notify("place_leave", person->first);
    }
    house.server().control(
        R"(push /blackjack_sixdeck/1/41/table_update <player_add><user id="1001" places="9"/></player_add>)");
    house.run(1);
    EXPECT_TRUE(isSeen("ZQSGame")) << "after a player on a seat that isn't there";
}

TEST_F(Refusals, ALostSeatSaysHowToPlayOn) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nwait Buttons/deal"), "");
    // Takes the seat away on the server, without a press by the player. The scene changes to the
    // one for watchers, which tells what to do, and a tap on another box leads back to playing.
    house.server().control("unseat");
    EXPECT_EQ(house.steps("wait BlackjackWatchers_3\nexpect Watching \"tap a free box\"\ntap Box2/Felt\n"
                          "wait BlackjackPlayers_3"),
              "");
}

TEST_F(Refusals, ALostSeatMovesThePlayerToTheWatchers) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nwait Buttons/deal"), "");
    auto* navigator = ZQApplication::app()->navigator();
    // The details of the same table are opened above the running game, so two scenes hear of the
    // lost seat at once.
    navigator->gotoScene("ZQSTableInfo", std::make_shared<ZQMTable>("/blackjack_sixdeck/1/41"));
    const auto* details = dynamic_cast<ZQSTableInfo*>(navigator->LastSceneInStack());
    // The cast gives null if another scene is on top, which is checked first. The second part
    // waits until the scene is signed in for news of the table, as the loss has to reach it by
    // message.
    ASSERT_TRUE(details && house.until([&] { return details->m_isInTableInfo; }));
    const auto me = ZQMUser::zqMe()->m_id();
    EXPECT_TRUE(details->m_table->playerById(me));
    house.server().control("unseat");
    // The player has to change lists in the details: out of the players and into the watchers.
    // Both are checked together, so a moment in which they are in neither doesn't count.
    EXPECT_TRUE(house.until([&] { return !details->m_table->playerById(me) && details->m_table->watcherById(me); }));
    // Far too little for a bet here. The button must still offer a seat instead of more chips.
    house.server().control("balance 100");
    house.run(1);
    EXPECT_TRUE(details->JoinLockButton->active());
    EXPECT_EQ(details->JoinLockButtonLabel->text(), "Sit down") << "it is closed whatever he has: he is at a table";
    // The table closes below the details. They stay on top, and going back has to skip the scene
    // of the closed table and end in the room.
    house.server().control("table_del 41");
    house.run(1);
    EXPECT_EQ(navigator->LastSceneInStack(), details);
    EXPECT_EQ(house.steps("key back\nwait ZQSRoom\ngone ZQSTableInfo"), "") << "past the closed table";
}

TEST_F(Refusals, TheFirstPlayerPlaysWithoutARoundMessage) {
    using namespace localserver;
    Server& server = house.server();
    // Replaces the server's answer to the request for a seat. The player is seated and gets the
    // table with its users and game in the answer, but no separate message follows that a round is
    // open. The client has to take this from the answer alone.
    server.on("/blackjack_sixdeck/1/41/waiter_to_player", [&](Call& call) {
        server.service<Lobby>().sit(table(), *server.service<People>().find(call.session->user), 1);
        pugi::xml_node seated = call.answer.append_child("table");
        put(seated, "places", 3, "players", 1);
        put(seated.append_child("users").append_child("user"), "id", call.session->user, "places", 1);
        server.service<Tables>().game(table()).fillGame(seated.append_child("game"), table());
    });
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nready Box1/Felt\ntap Box1/Felt"), "");
    // The bet on the server shows that the client let the player bet.
    EXPECT_TRUE(house.until([&] { return book(1).child("place").child("game").attribute("bet").as_int() == 20; }));
}

/// A laptop's lid is closed while the cards are dealt.
struct Standstill : BlackjackHouse {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(BlackjackHouse::SetUp());
        // A turn of 60 s outlasts the standstills below, which add up to at most 33 s in one test.
        // With a short turn the hand would be over before the client is back.
        house.server().control("table_set 41 roundtime=60");
        ASSERT_EQ(house.steps(std::string(sit) + R"(
            wait BlackjackPlayers_3 20
            ready Box1/Felt
            tap Box1/Felt
            server "cards 9,10,7,11")"),
                  "");
        house.run(2);  // the chip is confirmed
        ASSERT_EQ(house.steps("tap Buttons/deal"), "");
        house.run(0.6);
    }
    /// Whether the player may move, and the client has the same time left as the server, give or take two seconds.
    bool isOnTurn() {
        const auto left = book(1).child("place").child("timer").attribute("roundtime").as_int();
        // The button, the model and the remaining time have to agree. A client that merely stopped
        // its clock would show the button but with some 10 s too many.
        return isSeen("Buttons/stand") && model()->isAction("stand") &&
               std::abs(model()->box(1)->gameTime() - left) < 2;
    }
};

TEST_F(Standstill, TellsHowMuchTimeIsLeft) {
    standStill(15);
    EXPECT_TRUE(house.until([this] { return isOnTurn(); }, 5));
    EXPECT_EQ(house.steps("ready Buttons/stand\ntap Buttons/stand\nexpect Box1/Tip/Text \"Win\""), "");
}

TEST_F(Standstill, UnderAnotherScene) {
    auto* navigator = ZQApplication::app()->navigator();
    // Both kinds of rest use the same hand. They take 30 s of the turn together, so the second
    // pass still finds it open. The bank covers the table meanwhile, and the game's scene is gone
    // until the player goes back.
    for (const bool phone : {false, true}) {
        navigator->gotoScene("ZQSBank");
        ASSERT_EQ(house.steps("wait ZQSBank\ngone ZQSGame"), "");
        phone ? sleep(15) : standStill(15);
        house.run(phone ? 3 : 1);
        navigator->sceneBack(false);
        EXPECT_TRUE(house.until([this] { return isOnTurn(); }, 5)) << phone;
    }
}

TEST_F(Standstill, AndALostConnection) {
    // Tries both orders: a connection that breaks after the standstill, and one that breaks right
    // before it. Last comes a server that no longer answers, where the player must still be able
    // to leave.
    standStill(11);
    house.server().control("drop");
    EXPECT_TRUE(house.until([this] { return isOnTurn(); }, 10));
    house.server().control("drop");
    standStill(11);
    EXPECT_TRUE(house.until([this] { return isOnTurn(); }, 10));
    standStill(11);
    house.server().control("silent");
    EXPECT_EQ(house.steps("tap backButton\ngone ZQSGame"), "");
}

TEST_F(Refusals, MessagesOfAStandstillStayReadable) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nwait Buttons/deal"), "");
    using namespace localserver;
    auto* speaker = house.server().service<People>().find(1001);
    speaker->balance = 100'000'00;  // people who can't pay a bet leave the table
    house.server().service<Lobby>().sit(table(), *speaker, 2);
    house.run(1);
    const auto* contact = ZQApplication::app()->contact();
    // Speaks in the middle of a standstill: 5 s before the words, 10 s after them. The server's
    // command is also the text of the message, so each can be told from the others in the chat.
    // Returns whether the client counts it as unread.
    const auto said = [&](const char* meanwhile) {
        standStill(5);
        house.server().control(meanwhile);
        house.server().control(fmt::format("say 41 1001 _lang=en_First {}", meanwhile));
        standStill(10);
        house.run(3);
        return contact->m_gameMessages;
    };
    // Opens the chat, expects the message and closes the chat again. Returns whether nothing is
    // left unread, which opening alone must bring about.
    const auto read = [&](const char* text) {
        EXPECT_EQ(house.steps(fmt::format("tap GameChatButton\nexpect ZQVGameChatModal \"First {}\"\n"
                                          "tap ZQVGameChatModal/closeButton\ngone ZQVGameChatModal",
                                          text)),
                  "");
        return !contact->m_gameMessages;
    };
    EXPECT_TRUE(said("still on"));
    // The notice is still there after 4 s, so it doesn't go away by itself. Reading the message
    // takes it down.
    house.run(4);
    EXPECT_TRUE(isSeen("NewMessage")) << "until it was read";
    EXPECT_TRUE(read("still on"));
    house.run(1);
    EXPECT_FALSE(isSeen("NewMessage"));
    EXPECT_TRUE(said("unseat")) << "also for who loses his seat meanwhile";
    EXPECT_TRUE(isSeen("BlackjackWatchers_3"));
    EXPECT_TRUE(read("unseat"));
    auto* navigator = ZQApplication::app()->navigator();
    navigator->gotoScene("ZQSBank");
    ASSERT_EQ(house.steps("wait ZQSBank\ngone ZQSGame"), "");
    // The same once more with the bank on top and the table's scene gone.
    EXPECT_TRUE(said("line 0"));
    // This one arrives without a standstill, just before the way back.
    house.server().control("say 41 1001 _lang=en_Second");
    house.run(1);
    navigator->sceneBack(false);
    EXPECT_EQ(house.steps("gone ZQSBank"), "");
    // Leaves the table again before anything was read. The unread mark then disappears, but it is
    // only put aside: back at the table the notice appears, and both messages are in the chat.
    navigator->gotoScene("ZQSBank");
    ASSERT_EQ(house.steps("wait ZQSBank\ngone ZQSGame"), "");
    EXPECT_FALSE(contact->m_gameMessages) << "which is no news elsewhere";
    navigator->sceneBack(false);
    house.run(4);
    EXPECT_TRUE(isSeen("NewMessage"));
    EXPECT_EQ(house.steps("tap GameChatButton\nexpect ZQVGameChatModal \"Second\"\ntap ZQVGameChatModal/closeButton\n"
                          "gone ZQVGameChatModal"),
              "")
        << "also what is said before he is back";
    EXPECT_TRUE(read("line 0"));
    // Waits until the message counts as unread and then leaves for good. Unlike on the way to the
    // bank, the mark has no table to come back to.
    house.server().control("say 41 1001 _lang=en_Goodbye");
    ASSERT_TRUE(house.until([&] { return contact->m_gameMessages; }));
    EXPECT_EQ(house.steps("tap backButton\ngone ZQSGame"), "");
    EXPECT_FALSE(contact->m_gameMessages) << "of another table, or none";
}

/// When the player returns, all other seats are taken, and their remaining chips are too few to sit down.
TEST_F(Refusals, ALeftHandGoesOnAfterTheReturn) {
    using namespace localserver;
    // Two ways back to the hand: straight from the table's window in the room, or through the
    // details, where the room is gone from view.
    for (const char* page : {"wait ZQSRoom", "tap DetailsButton\ngone ZQSRoom"}) {
        // Each pass builds its table anew. In the second pass the player still sits at the old
        // one, and its deletion brings them back to the room; in the first they are there already.
        house.server().control("table_del 41");
        ASSERT_EQ(house.steps("wait ZQSRoom\ngone ZQSGame"), "");
        house.server().control("balance 32600; table_set 41 room=blackjack_sixdeck.1 free=3 bet=3000");
        ASSERT_EQ(
            house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\ntap Coin3\nready Box1/Felt\ntap Box1/Felt"),
            "");
        house.run(2);
        ASSERT_EQ(house.steps("server \"cards 9,10,1,14,27,40,2,15,28\"\ntap Buttons/deal\nwait Buttons/stand"), "");
        // Makes sure that the situation is the intended one. With enough chips left the player
        // could sit down like a newcomer, and the test would prove nothing.
        ASSERT_LT(money(), table().bet);
        // Takes the other two seats while the player is still there, so the own seat is the only
        // one to return to.
        for (const int seat : {2, 3})
            house.server().service<Lobby>().sit(table(), *house.server().service<People>().find(1000 + seat), seat);
        house.run(0.6);
        ASSERT_EQ(house.steps(std::string(leave) + "\ngone ZQSGame\ntap TableCell/Chip"), "");
        EXPECT_EQ(house.steps(std::string(page) + "\nwait JoinButton\ntap JoinButton\nwait BlackjackPlayers_3"), "");
        // The cards are still in the box, so the player is back in the running hand.
        EXPECT_FALSE(model()->box(1)->m_cards.empty()) << "not to the next bets, after " << page;
    }
}

/// The client stands still while it asks for another seat. It handles the answer before it sets the table up anew.
/// `later` varies when the player presses.
TEST_F(Refusals, AStandstillWhileASeatIsAskedFor) {
    house.server().control("table_set 41 timebet=600");  // long rounds: not betting for three would cost the seat
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nwait Buttons/deal"), "");
    // The delay is used twice: between the watchers' scene and the press, and between the press
    // and the second standstill. With 0 the client stops right after asking, with 0.4 the answer
    // may already be on its way.
    for (const double later : {0.0, 0.2, 0.4}) {
        ASSERT_EQ(house.steps("tap infoButton\ntap TableMenu/WatchButton"), "") << later;
        standStill(11);
        ASSERT_EQ(house.steps("wait BlackjackWatchers_3\nready Box1/Felt"), "") << later;
        house.run(later);
        ASSERT_EQ(house.steps("tap Box1/Felt"), "") << later;
        house.run(later);
        standStill(11);
        ASSERT_EQ(house.steps("wait BlackjackPlayers_3\nwait Buttons/deal"), "") << later;
    }
    // After three changes of seat the table must still take a bet, so a scene that only looks
    // right isn't enough.
    EXPECT_EQ(house.steps("tap Box1/Felt\nwait Box1/Bet/Coin3"), "");
}

TEST_F(Refusals, AStandstillOnTheWayToTheSeat) {
    house.server().control("line 500");
    // Stops the client at three points of the slow way to the table. The check before the
    // standstill makes sure the seat hasn't been reached yet, as otherwise the pass would test
    // something else.
    for (const double into : {0.5, 1.0, 1.5}) {
        ASSERT_EQ(house.steps(sit), "");
        house.run(into);
        ASSERT_FALSE(isSeen("BlackjackPlayers_3")) << into;
        standStill(11);
        ASSERT_EQ(house.steps("wait BlackjackPlayers_3\nwait Buttons/deal"), "") << into;
        ASSERT_EQ(house.steps(std::string(leave) + "\ngone ZQSGame"), "");
    }
}

/// A slot machine waits for its player: the same one is still there after a standstill.
TEST_F(Refusals, AMachineGoesOnWhereItStoodStill) {
    ASSERT_EQ(house.steps("tap backButton\ngone ZQSRoom"), "");
    const std::string name = machines::enter(house, "slots_pirates");
    ASSERT_TRUE(isSeen(name.c_str()));
    // The reference becomes empty when this very object is destroyed. A search by name would also
    // find a machine that was built anew after the standstill, and so would not tell the
    // difference.
    const engine::WeakRef<engine::Object> machine = engine::Steps::find(name).front();
    standStill(12);
    house.run(3);
    EXPECT_TRUE(machine);
}

/// A half message names nobody, or a seat that isn't there, or lacks its content.
TEST_F(Refusals, HalfMessagesStopNoGame) {
    using namespace localserver;
    const int me = ZQMUser::zqMe()->m_id();
    // Sends the same messages at whatever table the player is now. The table is looked up on the
    // server first, as its path belongs to the game. It is called for blackjack, roulette and a
    // slot machine, and after each call an ordinary action shows that the game goes on.
    const auto hear = [&] {
        const std::string& at = house.server().service<People>().find(me)->table;
        const std::string path = house.server().service<Lobby>().table(std::stoi(at))->path();
        for (const auto& [word, content] : std::initializer_list<std::pair<const char*, const char*>>{
                 {"table_update", "<player_add/>"},
                 {"table_update", R"(<player_del><user id="1009"/></player_del>)"},
                 {"place_join", R"(<user id="1009"><place id="9"/></user>)"},
                 {"turn_offer", ""},
                 {"turn_offer", R"(<users><user id="1009"/></users>)"},
                 {"turn_offer", R"(<users><user id="{0}"/></users>)"},
                 {"turn_offer", R"(<users><user id="{0}"><place id="9"><turn/></place></user></users>)"},
                 {"turn_make", R"(<user id="{0}"/>)"},
                 {"turn_make", R"(<user id="{0}"><place id="9"><turn/></place></user>)"},
                 {"turn_make", R"(<user id="{0}"><place id="1"><turn action="del" stakes="999:5"/></place></user>)"},
                 {"change_state", ""},
                 {"change_state", R"(<users><user id="{0}"><place id="9"/></user></users>)"}}) {
            // The inner format puts the player's own id in place of {0}; texts without it stay as
            // they are. It needs fmt::runtime because the text comes from a list and isn't known
            // when the program is compiled.
            house.server().control(fmt::format("push {}/{} {}", path, word, fmt::format(fmt::runtime(content), me)));
            house.run(0.1);
        }
        house.server().control("drop");  // the table is read again
        house.run(3);
    };
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nwait Buttons/deal"), "");
    hear();
    // Betting has to work after the messages and after the table was read again.
    EXPECT_EQ(house.steps("tap Box1/Felt\nwait Box1/Bet/Coin3"), "");
    ASSERT_EQ(house.steps(std::string(leave) + R"(
        gone ZQSGame
        tap backButton
        gone ZQSRoom
        server "table_del all room=roulette_europe.1; table_set 43 room=roulette_europe.1 free=4 bet=500"
        tap roulette_europe
        gone ZQSLobby
        tap TableCell/ButtonPlay
        wait RoulettePlayers_4 20)"),
              "");
    hear();
    EXPECT_EQ(house.steps("tap Space18\nexpect Info \"50\""), "");
    ASSERT_EQ(house.steps(std::string(leave) + "\ngone ZQSGame\ntap backButton\ngone ZQSRoom"), "");
    ASSERT_NE(machines::enter(house, "slots_gusar"), "");
    hear();
    EXPECT_EQ(house.steps("tap btnSpin\nwait btnStop\nwait btnSpin 20"), "");
}

// Runs for several games. The parameter is the name of the game whose table is set up.
struct EarlyBank : TableHouse, testing::WithParamInterface<const char*> {
    EarlyBank() : TableHouse(GetParam(), "") {}
};

/// The bank slides in while the client waits for the table's answer, and the game begins below the bank.
TEST_P(EarlyBank, ShowsWhatIsBoughtThere) {
    bool joined = false;
    house.server().control("line 500");
    // Notes the moment when the client asks to join, and lets each message pass.
    house.server().watch([&](const std::string& path) { return joined |= path == "/lobby/table_join", true; });
    ASSERT_EQ(house.steps(sit), "");
    ASSERT_TRUE(house.until([&] { return joined; }));
    // 0.3 s after the request its answer is still on the slow line. The bank therefore opens above
    // a table that has no game yet.
    house.run(0.3);
    ZQApplication::app()->navigator()->LastSceneInStack()->bankButtonPress();
    ASSERT_EQ(house.steps("wait ZQSBank\ngone ZQSGame"), "");
    // The player gets the seat while the bank covers the table, so joining doesn't stop for the
    // scene on top.
    ASSERT_TRUE(house.until([this] { return table().seated(); }));
    house.run(1);
    // 7700000 hundredths are shown as 77,000. The news reaches the bank's bar although the table
    // was set up below it.
    house.server().control("balance 7700000");
    EXPECT_EQ(house.steps("expect ToolBarLobby/Money \"77,000\""), "");
    EXPECT_EQ(engine::world().timeScale(), 1) << "the table's time is its own";
    // The first question is answered with yes and buys chips, the one that follows with no. Back
    // at the table, its own balance must show 87,000, that is the 77,000 with the 10,000 just
    // bought.
    EXPECT_EQ(house.steps("ready BankChips/Buy\ntap BankChips/Buy\ntap yesButton\ngone ZQVModalYesNo\nwait "
                          "ZQVModalYesNo\ntap noButton\ngone ZQVModalYesNo\n"
                          "tap backButton\ngone ZQSBank\nexpect txtBalance \"87,000\""),
              "");
}

// The games' names serve as names of the tests. They consist of letters and underscores, which
// GoogleTest accepts there.
INSTANTIATE_TEST_SUITE_P(Tables, EarlyBank, testing::Values("blackjack_sixdeck", "roulette_europe"),
                         [](const auto& game) { return std::string(game.param); });
// Runs each of the three tests of Seat with both faults. Without the names the reports would only
// number them.
INSTANTIATE_TEST_SUITE_P(Faults, Seat, testing::Values(Cut, Sleep),
                         [](const auto& fault) { return fault.param == Cut ? "Cut" : "Sleep"; });

}  // namespace
