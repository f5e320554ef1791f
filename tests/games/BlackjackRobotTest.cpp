// A random player presses whatever a blackjack table offers. The table must show what the server's data says.
#include <random>

#include "engine/Input.h"
#include "engine/Selectable.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "engine/Transform.h"
#include "game/cards/ZQVCard.h"
#include "game/table/TableTip.h"
#include "games/blackjack/AudioManager.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQVBlackjackChipStack.h"
#include "games/blackjack/ZQVBlackjackPiece.h"
#include "tests/support/Finger.h"
#include "tests/support/TableHouse.h"

namespace {

using ZQ::Game::Blackjack::ZQEB;
using ZQ::Game::Blackjack::ZQVBlackjackTimer;

/// Records which hands' wins are shown: the box, and whether it is the second hand of a split.
struct Shown : ZQObject {
    Shown() {
        eventSign(ZQEB::eShowWinForPlace, &Shown::hand);
        eventSign(ZQEB::eShowWinForPlaceSplit, &Shown::split);
    }
    void hand(ZQEvent& e) { hands.emplace_back(static_cast<int>(e.m_data.as<std::int64_t>(0)), false); }
    void split(ZQEvent& e) { hands.emplace_back(static_cast<int>(e.m_data.as<std::int64_t>(0)), true); }
    // Kept in the order of the events. Whoever has compared the hands must empty the list, or they
    // would be compared again with the books of a later round.
    std::vector<std::pair<int, bool>> hands;
};

// The seed decides the presses, the pauses between them, how late the server's offers come and,
// when it is odd, changes of the window. The cards are not set here, so the checks compare the
// screen with the server's books instead of with fixed results.
struct BlackjackRobot : BlackjackHouse, testing::WithParamInterface<unsigned> {
    void SetUp() override {
        // A fatal failure in the base's SetUp returns from that function alone; the macro makes
        // this one stop too.
        ASSERT_NO_FATAL_FAILURE(BlackjackHouse::SetUp());
        luck.seed(GetParam());
        // The remainder gives offers 0, 400 or 800: seeds 1 to 5 get 400, 800, 0, 400 and 800.
        house.server().control(
            fmt::format("balance 1000000; table_set 41 timebet=5 roundtime=4 free=2; offers {}", GetParam() % 3 * 400));
        ASSERT_EQ(house.steps(sit), "");
        ASSERT_TRUE(house.until([this] { return isSeen("BlackjackPlayers_3") && model(); }, 30));
    }

    // The upper end is included: upTo(3) gives 0 to 3, which fits the index of an array of four.
    std::size_t upTo(std::size_t most) { return luck() % (most + 1); }

    /// Presses a random button that can be used, or now and then a box or a coin. With odd seeds, the window also
    /// changes its size now and then.
    virtual void press() {
        static constexpr std::pair<int, int> windows[] = {{1152, 2048}, {1280, 800}, {2340, 1080}, {1366, 688}};
        if (GetParam() % 2 == 1 && upTo(5) == 0)
            std::tie(engine::deviceInfo().width, engine::deviceInfo().height) = windows[upTo(3)];
        const char* roots[] = {"Buttons", "Buttons", "Felt", "Coins"};
        pressBelow(roots[upTo(3)]);
    }
    void pressBelow(const char* name) {
        std::vector<engine::Object*> offered;
        for (auto* root : engine::Steps::find(name))
            for (auto* control : root->findAll<engine::Selectable>(false))
                if (control->usable()) offered.push_back(&control->object());
        // Must come before the draw: size() - 1 would wrap round on an empty list, and upTo would
        // then divide by zero. Nothing is added to pressed in this case, on which BlackjackLine's
        // loop relies.
        if (offered.empty()) return;
        auto& chosen = *offered[upTo(offered.size() - 1)];
        const engine::Vec2 at = chosen.transform().bounds().center();
        pressed += " " + chosen.name();
        engine::input().press(0, at);
        house.frame();
        engine::input().release(0, at);
    }

    /// Compares the bets on screen with the server's. Chips that came too late must be gone.
    void compareBets() {
        for (int box = 1; box <= 3; ++box) {
            const auto pile = engine::Steps::find(fmt::format("Box{}/Bet", box));
            ASSERT_FALSE(pile.empty());
            EXPECT_EQ(pile.front()->get<ZQ::Game::Blackjack::ZQVBlackjackChipStack>()->m_value,
                      book(box).child("place").child("game").attribute("bet").as_int())
                << "box " << box;
        }
    }
    /// Compares the chips and the word shown at the box with what the server pays back.
    void compare(int box, bool split) {
        // Both hands of a split lie in the same place of the book, told apart by the attribute's
        // name alone, for the bet as well as for the win.
        const auto place = book(box).child("place");
        const char* name = split ? "bet_split" : "bet";
        const int bet = place.child("game").attribute(name).as_int(),
                  back = place.child("win").attribute(name).as_int();
        const std::string at = fmt::format("Box{}/", box);
        const auto word = engine::Steps::find(at + (split ? "TotalSplit/Tip/Text" : "Total/Tip/Text"));
        const auto pile = engine::Steps::find(at + (split ? "BetSplit" : "Bet"));
        ASSERT_TRUE(!word.empty() && !pile.empty());
        // back includes the stake: with a bet of 20, getting 40 is a win, 20 a push and 0 a loss
        // without a word. The test for back keeps an empty bet with nothing back from reading as a
        // push.
        EXPECT_EQ(word.front()->get<engine::Text>()->text(), back > bet            ? "Win!"
                                                             : back && back == bet ? "Push"
                                                                                   : "")
            << "box " << box << " bet " << bet << ", gets " << back;
        const auto* chips = pile.front()->get<ZQ::Game::Blackjack::ZQVBlackjackChipStack>();
        EXPECT_TRUE(!back || chips->m_value == back) << chips->m_value << " lie there, not " << back;
    }

    /// Plays until the next bets begin; false if they don't.
    bool playRound() {
        house.server().control("balance 1000000");  // enough for every round, whatever the cards
        // Set once the end of a round was seen. Without it the bets during which this function is
        // called would count as the next ones, and it would return too early.
        bool finished = false;
        for (int i = 0; i < 600; ++i) {
            press();
            house.run(0.1 * static_cast<double>(1 + upTo(4)));
            // exchange takes the list and leaves an empty one, so each hand is compared once. This
            // comes right after the run, while the word and the chips still stand at the box.
            for (const auto& [box, split] : std::exchange(shown.hands, {})) compare(box, split);
            const auto* game = model();
            if (!game) continue;
            // True in just the turn in which the bets end: exchange hands out the old value while
            // betting already holds the new one. If the old one was true and the new one is false,
            // the table has moved on.
            if (std::exchange(betting, game->m_state == ZQMBlackjack::ZQBlackjackStateBet) && !betting) compareBets();
            finished = finished || game->m_state == ZQMBlackjack::ZQBlackjackStateFinish;
            if (finished && game->m_state == ZQMBlackjack::ZQBlackjackStateBet) return true;
        }
        return false;
    }

    // The names of the controls pressed so far, for the message of a failure. BlackjackLine also
    // reads it to see whether anything was pressed.
    std::string pressed;
    bool betting = false;
    std::mt19937 luck;
    Shown shown;
};

TEST_P(BlackjackRobot, SeesWhatTheBooksSay) {
    for (int round = 0; round < 60 && !HasFailure(); ++round) {
        // steps answers with an empty text when all goes well, so waiting for Nothing without any
        // time adds its complaint to the message. What is streamed here is evaluated only when the
        // assertion fails.
        ASSERT_TRUE(playRound()) << "round " << round << pressed << house.steps("wait Nothing 0");
        // The client's balance may lag behind the books at the end of a round, so it gets three
        // seconds to agree.
        EXPECT_TRUE(house.until([&] { return ZQApplication::app()->session()->balance() == money(); }, 3));
    }
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

// Range leaves its end out: the seeds are 1 to 5, of which 1, 3 and 5 also change the window.
INSTANTIATE_TEST_SUITE_P(Seeds, BlackjackRobot, testing::Range(1u, 6u), testing::PrintToStringParamName());

// A robot whose connection is cut again and again. playRound calls press through the virtual
// function, so the careful choice below replaces the random one there too.
struct BlackjackLine : BlackjackRobot {
    bool hasBet() {
        const auto& places = table().places;
        // places counts from 0 and the boxes of the book from 1, hence the + 1. A box counts if
        // the player sits there and its bet isn't 0.
        for (std::size_t i = 0; i < places.size(); ++i)
            if (places[i] == ZQMUser::zqMe()->m_id() &&
                book(static_cast<int>(i) + 1).child("place").child("game").attribute("bet").as_int())
                return true;
        return false;
    }
    /// Bets first: a player who doesn't bet for three rounds loses the seat.
    void press() override {
        if (hasBet()) return BlackjackRobot::press();
        // While the minus is chosen a press on the felt takes chips away, so a coin is chosen
        // first and the felt comes with a later press.
        pressBelow(model() && model()->m_isDelPosition ? "Coins/Coin3" : "Felt");
    }
};
TEST_P(BlackjackLine, KeepsSeatAndMoney) {
    house.server().control("table_set 41 timebet=25 roundtime=10");
    for (int cut = 0; cut < 10 && !HasFailure(); ++cut) {
        // Waits 0 to 12 seconds in tenths, so that the cuts may fall into bets, cards or payments.
        house.run(static_cast<double>(upTo(120)) / 10);
        press();
        house.server().control("drop");
        // Asked at once, the condition below could still be met by the table from before the loss.
        house.run(3);
        ASSERT_TRUE(house.until([] { return isOnline() && isSeen("BlackjackPlayers_3"); }, 40)) << "cut " << cut;
        shown.hands.clear();
        betting = false;  // the round may have gone on without this player
        // A round that was dealt meanwhile offers nothing to press. After three without a bet the seat would be gone.
        for (pressed.clear(); pressed.empty();) ASSERT_TRUE(playRound()) << "cut " << cut;
        EXPECT_TRUE(house.until([&] { return ZQApplication::app()->session()->balance() == money(); }, 3));
        EXPECT_TRUE(std::count(table().places.begin(), table().places.end(), ZQMUser::zqMe()->m_id()));
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, BlackjackLine, testing::Values(7u), testing::PrintToStringParamName());

TEST_F(BlackjackHouse, QuickFingersLoseNeitherCoinsNorBoxes) {
    house.server().control("table_set 41 timebet=60; offers 900");
    ASSERT_EQ(house.steps(fmt::format("{}\nwait BlackjackPlayers_3 30", sit)), "");
    // Each tap lays 20: four on box 1 make 80, two on box 2 make 40 and one on box 3 makes 20. No
    // pause lies between them, so taps come while the model is still busy with earlier ones.
    for (const int box : {1, 1, 2, 3, 1, 2, 1}) EXPECT_EQ(house.steps(fmt::format("tap Box{}/Felt", box)), "");
    EXPECT_TRUE(model()->isBusy());
    ASSERT_TRUE(house.until([this] { return !model()->isBusy(); }, 20));
    for (const int box : {1, 2, 3})
        EXPECT_EQ(book(box).child("place").child("game").attribute("bet").as_int(), box == 1 ? 80 : box == 2 ? 40 : 20);
    EXPECT_EQ(house.steps("ready Buttons/deal\ntap Box2/Felt\ntap Buttons/clear\nexpect info/txt \": 0\""), "");
    ASSERT_TRUE(house.until([this] { return !model()->isBusy(); }, 20));
    EXPECT_EQ(ZQApplication::app()->session()->balance(), money());
    EXPECT_EQ(money(), 500000);
}

TEST_F(BlackjackHouse, DealLeavesRightAfterTheChips) {
    house.server().control("table_set 41 timebet=60 roundtime=3; offers 900");
    // Two rounds of a fifteen and a nine against a twenty.
    ASSERT_EQ(house.steps(fmt::format("{}\nwait BlackjackPlayers_3 30\nserver \"cards 7,6,5,2,9,10,7,6,5,2,9,10\"\n"
                                      "tap Box1/Felt\ntap Box2/Felt\ntap Buttons/deal\nwait Buttons/stand 15",
                                      sit)),
              "");
    ASSERT_EQ(house.steps("wait Buttons/repeat 60\nready Buttons/repeat\ntap Buttons/repeat\ntap Buttons/deal\nwait "
                          "Buttons/stand 15"),
              "");
    EXPECT_EQ(model()->allBet(), 40);
    ASSERT_EQ(house.steps("wait Buttons/repeat 60\nready Buttons/repeat\ntap Buttons/repeat\ntap Buttons/deal"), "");
    // The cut waits until the bet of the second box is in the book, so the chips have arrived and
    // the deal is what remains open.
    ASSERT_TRUE(house.until([this] { return book(2).child("place").child("game").attribute("bet").as_int() > 0; }));
    house.server().control("drop");
    ASSERT_EQ(house.steps("gone BlackjackPlayers_3\nwait BlackjackPlayers_3 40\nready Buttons/deal"), "");
    // The bets would last 60 seconds, so the table can still be in them only if the deal from
    // before the cut doesn't take effect after the return.
    house.run(5);
    EXPECT_EQ(model()->m_state, ZQMBlackjack::ZQBlackjackStateBet);
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

TEST_F(BlackjackHouse, TheSpaceBarDealsAndDrawsNoCard) {
    house.server().control("table_set 41 timebet=60 roundtime=20");
    ASSERT_EQ(house.steps(fmt::format("{}\nwait BlackjackPlayers_3 30\ntap Box1/Felt\nready Buttons/deal\n"
                                      "server \"cards 9,10,7,11\"",
                                      sit)),
              "");
    // The first strike deals. The second comes with two cards in the hand and must change nothing:
    // a drawn card would take the double away. Each strike has its release, or the key would count
    // as held.
    for (int strike = 0; strike < 2; ++strike) {
        engine::input().key(engine::Key::Space, true);
        engine::input().key(engine::Key::Space, false);
        EXPECT_EQ(house.steps("wait Buttons/double 15\nready Buttons/double"), "") << "only two cards can be doubled";
        house.run(1);
    }
}

/// On a slow connection the table appears only after some of the presses.
TEST_F(BlackjackHouse, PressingSitDownRepeatedlyBetsNothing) {
    ASSERT_EQ(house.steps("server \"line 300\"\nready TableCell/ButtonPlay"), "");
    // The spot is kept because the button itself goes when the table appears, while the presses go
    // on at the same place.
    const auto at = finger::middle(*engine::Steps::find("TableCell/ButtonPlay").at(0));
    for (int i = 0; i < 10; ++i) {
        engine::input().press(0, at);
        house.run(0.05);
        engine::input().release(0, at);
        house.run(0.6);
    }
    ASSERT_TRUE(model());
    EXPECT_EQ(house.steps("expect Info \"Your bets: 0.00\""), "");
    house.run(1);
    EXPECT_TRUE(engine::input().acceptsPress(at));
}

/// The server's first offer, which makes them usable, comes later than the table.
TEST_F(BlackjackHouse, TheButtonsForBetsStandThereAsTheTableComes) {
    ASSERT_EQ(house.steps("server \"line 300\"\n" + std::string(sit) + "\nwait BlackjackPlayers_3 20"), "");
    for (const char* name : {"Buttons/deal", "Buttons/clear", "Buttons/repeat"}) {
        ASSERT_TRUE(isSeen(name)) << name;
        EXPECT_FALSE(engine::Steps::find(name).at(0)->get<engine::Selectable>()->usable()) << name;
    }
}

/// Below the menu lies the felt, where a second press would take a seat again.
TEST_F(BlackjackHouse, GivingASeatUpTakesNoneAgain) {
    ASSERT_EQ(
        house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 30\ntap infoButton\nready TableMenu/WatchButton"),
        "");
    const auto at = finger::middle(*engine::Steps::find("TableMenu/WatchButton").at(0));
    ASSERT_EQ(house.steps("tap TableMenu/WatchButton\nwait BlackjackWatchers_3"), "");
    // The pause is checked from both sides: the spot still refuses presses after 0.7 seconds and
    // takes them again after 1.3.
    house.run(0.7);
    EXPECT_FALSE(engine::input().acceptsPress(at));
    house.run(0.6);
    EXPECT_TRUE(engine::input().acceptsPress(at));
}

/// The next offer may overtake the answer to the move before.
TEST_F(BlackjackHouse, ALateAnswerKeepsTheNextMoveOpen) {
    ASSERT_EQ(house.steps("server \"table_set 41 timebet=60 roundtime=60\"\n" + std::string(sit) +
                          "\nwait BlackjackPlayers_3 30\nserver \"cards 1,2,9,6,1,1,1\"\ntap Box1/Felt\ntap "
                          "Buttons/deal\nready Buttons/hit"),
              "");
    // Delays what goes by the path of the moves alone, while offers come in time.
    house.server().control(fmt::format("late 4000 path={}/turn_make", table().path()));
    // The hand begins with two cards, so it must hold 3, 4 and 5 after the three hits, 1.5 seconds
    // each, though answers may still be outstanding.
    for (int cards = 3; cards <= 5; ++cards) {
        ASSERT_EQ(house.steps("ready Buttons/hit\ntap Buttons/hit"), "");
        house.run(1.5);
        EXPECT_EQ(model()->box(1)->m_hand->cardCount(), cards);
    }
    // Time for the late answers to come in. They belong to moves already replaced by newer offers
    // and must not take the open move away.
    house.run(5);
    EXPECT_EQ(house.steps("ready Buttons/stand\ntap Buttons/stand\nwait Buttons/repeat 20"), "");
}

TEST_F(BlackjackHouse, HitCountsForEachBoxThatOffersIt) {
    ASSERT_EQ(house.steps("server \"table_set 41 timebet=60 roundtime=60\"\n" + std::string(sit) +
                          "\nwait BlackjackPlayers_3 30\nserver \"cards 1,2,1,2,9,6\"\ntap Box1/Felt\ntap Box2/Felt\n"
                          "tap Buttons/deal\nready Buttons/hit"),
              "");
    // An offer for two boxes at once is pushed by hand, since this server plays one box after the
    // other. The user's id has to match, or the offer would be for somebody else.
    house.server().control(fmt::format(
        R"(push {}/turn_offer <users><user id="{}"><place id="1"><turn actions="hit,stand"/></place><place id="2"><turn actions="hit,stand"/></place></user></users>)",
        table().path(), ZQMUser::zqMe()->m_id()));
    house.run(1);
    int messages = 0;
    // The watcher adds one for each path that ends in turn_make; the comma then gives true as its
    // answer, whatever the path was.
    house.server().watch([&](const std::string& path) { return messages += path.ends_with("/turn_make"), true; });
    EXPECT_EQ(house.steps("tap Buttons/hit"), "");
    house.run(0.5);
    EXPECT_EQ(messages, 5) << "a request and its answer for each box, and a card for the one that this server plays";
}

/// The first box has 12 points and draws a two, then a ten. That ends its hand, and the next press would be for the
/// second box.
TEST_F(BlackjackHouse, AnEarlyHitCountsForTheSameHandOnly) {
    ASSERT_EQ(house.steps("server \"table_set 41 timebet=60 roundtime=60\"\n" + std::string(sit) +
                          "\nwait BlackjackPlayers_3 30\nserver \"cards 9,1,9,1,9,6,1,9\"\ntap Box1/Felt\ntap "
                          "Box2/Felt\ntap Buttons/deal\nready Buttons/hit"),
              "");
    auto& hit = *engine::Steps::find("Buttons/hit").at(0);
    const auto at = finger::middle(hit);
    // First round: 12 points and a two make 14, the hand goes on and the next press is for it
    // again. Second round: the ten makes 24, and Hit then means the second box.
    for (const bool same : {true, false}) {
        house.run(3);
        for (int i = 0; i < 2; ++i) {  // the second press comes while the card flies
            // The button is usable for the first press and no longer for the second, 0.25 seconds
            // later, when the first card is on its way.
            ASSERT_EQ(hit.get<engine::Selectable>()->usable(), i == 0);
            engine::input().press(0, at);
            house.run(0.05);
            engine::input().release(0, at);
            house.run(0.2);
        }
        ASSERT_TRUE(house.until([&] { return hit.get<engine::Selectable>()->usable(); }));
        // Counted from the moment the button is usable again: at 0.3 seconds a press is refused in
        // both rounds, at 0.5 it is taken if it is for the same hand, and at 1.1 for the other one
        // too.
        house.run(0.3);
        EXPECT_FALSE(engine::input().acceptsPress(at));
        house.run(0.2);
        EXPECT_EQ(engine::input().acceptsPress(at), same);
        house.run(0.6);
        EXPECT_TRUE(engine::input().acceptsPress(at));
    }
}

/// Once the player sits there, a press on the box places chips.
TEST_F(BlackjackHouse, PressingAFreeBoxTwiceOnlySitsDown) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 30"), "");
    int asked = 0;  // counts each request and its answer
    house.server().watch([&](const std::string& path) { return asked += path.ends_with("/watcher_to_player"), true; });
    for (const bool slow : {false, true}) {
        SCOPED_TRACE(slow);
        // Gives up the seat first, so that both passes start as a watcher before a free box.
        ASSERT_EQ(house.steps("tap infoButton\ntap TableMenu/WatchButton\nwait BlackjackWatchers_3\nready Box2/Felt"),
                  "");
        house.run(3);
        if (slow) house.server().control("line 700");
        const auto at = finger::middle(*engine::Steps::find("Box2/Felt").at(0));
        // Over the slow line the second tap comes before the answer to the first. It must send
        // nothing: the count is 2 in both passes, one request and one answer.
        ASSERT_EQ(house.steps(slow ? "tap Box2/Felt\ntap Box2/Felt" : "tap Box2/Felt"), "");
        ASSERT_EQ(house.steps("wait BlackjackPlayers_3"), "");
        EXPECT_EQ(std::exchange(asked, 0), 2);
        house.run(0.5);
        EXPECT_EQ(engine::input().acceptsPress(at), slow) << "who has waited for the answer has seen it";
        for (int i = 0; i < 2; ++i) {
            engine::input().press(0, at);
            house.run(0.05);
            engine::input().release(0, at);
            house.run(0.35);
        }
        EXPECT_TRUE(engine::input().acceptsPress(at)) << "who lays chips there need not pause for it";
    }
}

/// In the chat, the players' list appears where the button was that opened it.
TEST_F(BlackjackHouse, ASecondPressOnTheChatOpensNobodysProfile) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nready GameChatButton"), "");
    house.server().service<localserver::Lobby>().sit(table(), *house.server().service<localserver::People>().find(1001),
                                                     2);
    house.run(1);
    const auto at = finger::middle(*engine::Steps::find("GameChatButton").at(0));
    ASSERT_EQ(house.steps("tap GameChatButton\nwait ZQVGameChatModal/ChatUser[2]"), "");
    house.run(0.7);
    EXPECT_FALSE(engine::input().acceptsPress(at));
    house.run(0.4);
    EXPECT_TRUE(engine::input().acceptsPress(at));
}

TEST_F(BlackjackHouse, RemindsThePlayerWhileTheTableWaits) {
    house.server().control("table_set 41 timebet=60 roundtime=60");
    EXPECT_EQ(house.steps(std::string(sit) + R"(
wait BlackjackPlayers_3 30
server "cards 9,1,9,6"
tap GameChatButton
expect TurnReminder "Place your bets")"),
              "");
    // The tabs below it can be pressed up to their edges, also as it pops in.
    const engine::Rect tab = engine::Steps::find("ZQVGameChatModal/Tabs/Info").at(0)->transform().bounds();
    house.run(1);
    // Twelve presses, half a second apart, 3 pixels below the upper edge of the tab Info. Its page
    // has to stay open, which shows that the reminder above takes none of them.
    for (int press = 0; press < 12; ++press) {
        engine::input().press(0, {tab.center().x, tab.top() - 3});
        house.run(0.1);
        engine::input().release(0, {tab.center().x, tab.top() - 3});
        house.run(0.4);
        ASSERT_TRUE(isSeen("ZQVGameChatModal/infoPage"));
    }
    // With chips on the box the reminder stays away from the chat. Once the cards wait for a move
    // it appears over the bank, the menu and the help page, and goes when the bank is closed and
    // the table is free again.
    EXPECT_EQ(house.steps(R"(
key back
gone TurnReminder/Body 0.1
ready Box1/Felt
tap Box1/Felt
tap GameChatButton
gone TurnReminder/Body 0.1
key back
gone ZQVGameChatModal
tap Buttons/deal
wait Buttons/stand 15
gone TurnReminder/Body 0.1
tap bankButton
expect TurnReminder "Your turn"
tap ZQVModalBank/Close
gone TurnReminder/Body 0.1
tap infoButton
expect TurnReminder "Your turn"
tap HelpButton
wait ZQSHelpTopic
gone ZQVGameMenu
wait TurnReminder/Body 0.1)"),
              "")
        << "whatever covers the table";
    house.server().control("write 1003 Hello");
    house.run(1);
    EXPECT_TRUE(engine::Steps::find("MessageToast/Body").empty()) << "one line at a time, and the table's goes first";
    // The reminder goes when the connection is lost, since it may be out of date, and returns with the table.
    const auto loseLine = [this] {
        house.server().control("drop");
        EXPECT_EQ(house.steps("gone TurnReminder"), "");
        return house.until([] { return ZQApplication::app()->session()->isActive(); }, 40);
    };
    // The player is still on the help page, and the table isn't there yet. The reminder is gone,
    // so the letter that waited gets its place; the reminder follows once the table is back and
    // covered again.
    ASSERT_TRUE(loseLine());
    house.run(3);
    EXPECT_EQ(house.steps(R"(
gone TurnReminder 0.1
wait MessageToast/Body
tap ZQSHelpTopic/backButton
wait Buttons/stand 20
tap GameChatButton
wait TurnReminder/Body)"),
              "");
    // This time the chat is open as the line is lost, and the reminder returns by itself. At the
    // end the player confirms leaving, after which nothing is left to remind of.
    ASSERT_TRUE(loseLine());
    EXPECT_EQ(house.steps(R"(
expect TurnReminder "Your turn"
key back
gone ZQVGameChatModal
tap backButton
wait TurnReminder/Body
tap ZQVGameVoteExit/buttonOk
gone TurnReminder 0.1)"),
              "");
}

TEST_F(BlackjackHouse, SoundsInTheProfileTurnsTheTablesToo) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 30"), "");
    const std::string open = "ready infoButton\ntap infoButton\ntap TableMenu/ProfileButton\nwait Head/MainImage\n",
                      press = "tap soundToggle/Label\n", close = "tap ZQVModalProfile/Close\ngone ZQVModalProfile\n",
                      table = "tap toggle_sound\n";
    // Opening the profile turns nothing. The table can be turned by itself.
    const std::pair<std::string, bool> cases[] = {
        {table + open, false}, {press + press, true}, {press, false}, {close + table, true}};
    // The profile's switch sets the table's sound to its own value and does not flip it. The table
    // is off and the profile still on, so two presses go off and on and leave the table on;
    // flipping twice would have left it off.
    for (const auto& [steps, isOn] : cases) {
        ASSERT_EQ(house.steps(steps), "");
        house.run(0.1);
        EXPECT_EQ(engine::Steps::find("BlackjackGame").at(0)->find<AudioManager>()->m_isOn, isOn) << steps;
    }
}

TEST_F(BlackjackHouse, ANeighboursProfileOpensOverTheTable) {
    EXPECT_EQ(house.steps("server \"table_set 41 free=1\"\n" + std::string(sit) +
                          "\nwait BlackjackPlayers_3 30\ntap Place0/touchButton\nwait ZQVModalUserInfo"),
              "");
    EXPECT_TRUE(isSeen("BlackjackPlayers_3"));
}

TEST_F(BlackjackHouse, ShowsANeighboursWordsUntilTheChatOpens) {
    house.server().control("table_set 41 timebet=900");
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait Buttons/deal 30"), "");
    auto* speaker = house.server().service<localserver::People>().find(1001);
    house.server().service<localserver::Lobby>().sit(table(), *speaker, 2);
    house.run(1);
    // The words are sent with _lang=en_ before them, which is not shown. The second line is said
    // while the chat is open on another tab, and must not appear above it.
    ASSERT_EQ(house.steps("server \"say 41 1001 _lang=en_Lucky!\"\nexpect MessageToast/Body \": Lucky!\"\n"
                          "tap GameChatButton\ngone MessageToast/Body 0.5\ntap ZQVGameChatModal/Tabs/Contacts\n"
                          "server \"say 41 1001 _lang=en_Again\""),
              "");
    house.run(1);
    EXPECT_FALSE(isSeen("MessageToast/Body")) << "the chat is open";
}

TEST_F(BlackjackHouse, ALetterDoesNotHideTheChatsTabs) {
    house.server().control("table_set 41 timebet=0");  // no bets are awaited
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\ngone ZQSRoom\ntap GameChatButton\n"
                                             "wait ZQVGameChatModal\nserver \"write 1003 Hello\""),
              "");
    // Four seconds are enough for the letter to arrive. It is held back while the chat is open and
    // must not be lost: it appears after closing.
    house.run(4);
    EXPECT_FALSE(isSeen("MessageToast/Body"));
    EXPECT_EQ(house.steps("tap ZQVGameChatModal/closeButton\nexpect MessageToast \"Hello\""), "");
}

TEST_F(BlackjackHouse, DraggingChoosesACoinButNotTheMinusSign) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait Buttons/deal 30\ndrag Coins/Coin1 0 300"), "");
    EXPECT_EQ(model()->coinId(), 1);
    ASSERT_EQ(house.steps("drag Coins/Remove 0 300"), "");
    EXPECT_FALSE(model()->m_isDelPosition);
}

TEST_F(BlackjackHouse, AChipDropsOnceOnItsPile) {
    house.server().control("table_set 41 timebet=900; line 60");
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 30\ntap Box1/Felt"), "");
    const auto* pile = engine::Steps::find("Box1/Bet").at(0)->get<ZQ::Game::Blackjack::ZQVBlackjackChipStack>();
    const auto size = [&] { return pile->m_chips.back()->transform().scale().x; };
    ASSERT_TRUE(house.until([&] { return !pile->m_chips.empty(); }));
    const auto dropping = pile->m_chips.back();
    EXPECT_GT(size(), 1);
    ASSERT_TRUE(house.until([this] { return !model()->isBusy(); }));
    // The server's answer has come by now. The chip must be the same object, still larger than its
    // final size and on its way down: a new one in its place would drop a second time.
    EXPECT_EQ(pile->m_chips.back(), dropping);
    EXPECT_GT(size(), 1);
    house.run(0.5);
    EXPECT_EQ(size(), 1);
}

TEST_F(BlackjackHouse, ClearAlsoTakesBackTheChipOfThisMoment) {
    house.server().control("table_set 41 timebet=900; offers 300");
    ASSERT_EQ(house.steps(fmt::format("{}\nwait BlackjackPlayers_3 30", sit)), "");
    // Two waits before the second chip and six after it make twelve moments for Clear, from the
    // instant the chip is tapped to one second later. In each of them the chips may be at another
    // stage on their way to the server.
    for (const double before : {0.3, 0.6})
        for (const double pause : {0.0, 0.2, 0.4, 0.6, 0.8, 1.0}) {
            EXPECT_EQ(house.steps("tap Box1/Felt"), "");
            house.run(before);
            EXPECT_EQ(house.steps("tap Box2/Felt"), "");
            house.run(pause);
            EXPECT_EQ(house.steps("tap Buttons/clear"), "");
            // A frame for the press to take effect, so that isBusy speaks of the clearing and not
            // of the time before.
            house.frame();
            ASSERT_TRUE(house.until([this] { return !model()->isBusy(); }, 20));
            ASSERT_EQ(money(), 500000) << "all chips are back, after " << before << " and " << pause;
            ASSERT_EQ(model()->allBet(), 0);
            house.run(1);
        }
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

TEST_F(BlackjackHouse, ChipsOnALostBoxComeBack) {
    house.server().control("table_set 41 timebet=60; line 300; refuse place_join 9001013");
    // Box 1 is bet on first and must stay: the server refuses box 2, its two chips vanish with the
    // message and the deal can still be pressed.
    EXPECT_EQ(house.steps(fmt::format(R"(
        {}
        wait BlackjackPlayers_3 30
        tap Box1/Felt
        ready Buttons/deal
        tap Box2/Felt
        tap Box2/Felt
        wait Box2/Bet/Coin3
        expect TableTip "already taken"
        gone Box2/Bet/Coin3
        ready Buttons/deal)",
                                      sit)),
              "");
    EXPECT_EQ(ZQApplication::app()->session()->balance(), money());
}

TEST_F(BlackjackHouse, ASlowConnectionKeepsTheLastSecond) {
    house.server().control("table_set 41 timebet=60 roundtime=4");
    ASSERT_EQ(house.steps(fmt::format("{}\nwait Buttons/deal 30\ntap Box1/Felt\nready Buttons/deal\n"
                                      "server \"cards 9,5,6,7,2; line 1500\"\ntap Buttons/deal\nready Buttons/hit",
                                      sit)),
              "");
    const auto& strip = *engine::Steps::find("BlackjackGame").front()->find<ZQVBlackjackTimer>()->m_strip;
    // The strip grows with the time of the move, and 1 is its end. At 0.6 seconds past 0.7 it must
    // not be full, and a hit pressed then still has to count over the slow line.
    ASSERT_TRUE(house.until([&] { return strip.transform().anchorMax().x > 0.7f; }));
    house.run(0.6);
    EXPECT_LT(strip.transform().anchorMax().x, 1);
    EXPECT_EQ(house.steps("tap Buttons/hit\nexpect Box1/Total/txt \"19\""), "");
}

TEST_F(BlackjackHouse, ShowsTheOwnBetsAfterAReturnDuringTheBets) {
    house.server().control("table_set 41 timebet=60");
    EXPECT_EQ(house.steps(fmt::format(R"(
        {}
        wait Buttons/deal 30
        tap Box1/Felt
        expect info/txt "200"
        tap Box2/Felt
        expect info/txt "400"
        server "drop"
        gone BlackjackPlayers_3
        wait BlackjackPlayers_3 40
        expect info/txt "400")",
                                      sit)),
              "");
}

TEST_F(BlackjackHouse, ABreakChangesNeitherTheCoinNorWhatRepeatBets) {
    house.server().control("table_set 41 timebet=60 roundtime=60");
    ASSERT_EQ(house.steps(fmt::format("{}\nwait Buttons/deal 30\ntap Coins/Coin2\ntap Box1/Felt\nready Buttons/deal\n"
                                      "expect info/txt \"100\"",
                                      sit)),
              "");
    house.server().control("cards 9,5,6,7");  // player 16, dealer 15
    const auto rest = [&] {
        sleep(5);
        return house.until([] { return isOnline() && isSeen("BlackjackPlayers_3"); }, 40);
    };
    ASSERT_TRUE(rest());
    EXPECT_EQ(model()->m_coinIdCurrent, 2);
    ASSERT_EQ(
        house.steps(
            "ready Buttons/deal\ntap Buttons/deal\nready Buttons/double\ntap Buttons/double\nexpect info/txt \"200\""),
        "");
    // The connection breaks, and the client sleeps before it is restored.
    house.server().control("http 503 path=/proxy; drop");
    house.run(3);
    // Lifts the refusals set before the drop, so that the connection can be restored once the
    // client wakes up.
    house.server().control("clear");
    ASSERT_TRUE(rest());
    EXPECT_EQ(house.steps("wait Buttons/repeat 30\nready Buttons/repeat\ntap Buttons/repeat\nexpect info/txt \"100\""),
              "")
        << "not the doubled bet";
}

TEST_F(BlackjackHouse, TheFirstCoinSuitsTheBalance) {
    house.server().control("table_set 41 bet=100000");  // the coins are 1K, 5K, 10K and more
    const auto lit = [this](const char* balance, const char* then) {
        house.server().control(std::string("balance ") + balance);
        EXPECT_EQ(house.steps(fmt::format("{}\nwait BlackjackPlayers_3 30", sit)), "");
        // Read before the steps in then, so a tap on a coin shows in the next visit's result at
        // the earliest.
        const std::int32_t coin = model()->m_coinIdCurrent;
        EXPECT_EQ(house.steps(fmt::format("{}\n{}\nwait TableCell 30\ngone ZQSGame", then, leave)), "");
        return coin;
    };
    // The more money, the higher the first coin: 1, 2 and 3 for the three balances. The tap on
    // Coin2 is then kept for the next visit, though the balance would suggest 3; after the tap on
    // Coin5 the next visit begins with 2 again.
    EXPECT_EQ(lit("500000", "#"), 1);
    EXPECT_EQ(lit("10000000", "#"), 2);
    EXPECT_EQ(lit("90000000", "tap Coins/Coin2"), 3) << "he hasn't chosen the others";
    EXPECT_EQ(lit("90000000", "tap Coins/Coin5"), 2);
    EXPECT_EQ(lit("90000000", "#"), 2);
}

TEST_F(BlackjackHouse, RepeatLeavesWhatLiesThereWhereItCantBePaid) {
    house.server().control("table_set 41 timebet=60 roundtime=3");
    ASSERT_EQ(house.steps(fmt::format(R"(
        {}
        wait Buttons/deal 30
        tap Box1/Felt
        ready Buttons/deal
        server "cards 9,5,6,7"
        tap Buttons/deal
        wait Buttons/stand 15
        wait Buttons/repeat 60
        ready Buttons/repeat
        server "balance 5000"
        tap Coins/Coin1
        tap Box1/Felt
        ready Buttons/deal
        tap Buttons/repeat
        expect TableTip "chips"
        server "write 1003 Hello")",
                                      sit)),
              "");
    house.run(1);
    EXPECT_TRUE(engine::Steps::find("MessageToast/Body").empty()) << "what the table says may stand in the same place";
    EXPECT_EQ(house.steps("gone TableTip\nwait MessageToast/Body"), "");
    // Repeat must be refused as a whole: the 2 stay in the book and on the table, neither cleared
    // nor raised to the 20 of the round before.
    EXPECT_EQ(book(1).child("place").child("game").attribute("bet").as_int(), 2);
    EXPECT_EQ(model()->allBet(), 2);
}

TEST_F(BlackjackHouse, ShowsBoughtChipsAtOnceAndWinsAfterTheCards) {
    house.server().control("table_set 41 timebet=60 roundtime=60");
    // The player's 20 against the dealer's 19.
    ASSERT_EQ(house.steps(fmt::format(R"(
        {}
        wait Buttons/deal 30
        tap Box1/Felt
        ready Buttons/deal
        server "cards 9,10,9,8"
        tap Buttons/deal
        gone Buttons/deal
        server "balance 600000"
        wait Buttons/stand 15
        ready Buttons/stand
        expect Balance/txtBalance "6,000.00"
        server "balance 700000"
        expect Balance/txtBalance "7,000.00"
        tap Buttons/stand)",
                                      sit)),
              "");
    // The session already knows the win at this point, while the screen must keep showing 7,000.00
    // a second later. It goes to 7,400.00 when the round is over and Repeat is there.
    ASSERT_TRUE(house.until([] { return ZQApplication::app()->session()->balance() > 700000; }));
    house.run(1);
    EXPECT_EQ(house.steps("expect Balance/txtBalance \"7,000.00\"\nwait Buttons/repeat 30\n"
                          "expect Balance/txtBalance \"7,400.00\""),
              "");
}

TEST_F(BlackjackHouse, AllBoxesArePaidWithinSixSeconds) {
    house.server().control("table_set 41 free=1 timebet=60 roundtime=60");
    // Three boxes with 17, 17 and 13 against the dealer's 23.
    ASSERT_EQ(house.steps(std::string(sit) + R"(
        wait Buttons/deal 30
        tap Box3/Felt
        server "cards 7,8,20,21,31,32,5,6,11"
        ready Buttons/deal
        tap Buttons/deal
        wait Buttons/stand 15
        ready Buttons/stand
        tap Buttons/stand)"),
              "");
    // Real time counts from the press on Stand to the next bets. The 20 seconds in the loop merely
    // end it if those don't come.
    const double pressed = engine::world().realTime();
    Shown shown;
    std::size_t words = 0;
    while (model()->m_state != ZQMBlackjack::ZQBlackjackStateBet && engine::world().realTime() < pressed + 20) {
        house.frame();
        const auto wins = [](const char* box) {
            const auto tips = engine::Steps::find(std::string(box) + "/Tip/Text");
            return !tips.empty() && tips[0]->get<engine::Text>()->text() == "Win!";
        };
        // The greatest number of boxes that show the word in the same frame. Three means that the
        // first result still stands there when the last one appears.
        words = std::max<std::size_t>(words, wins("Box1") + wins("Box2") + wins("Box3"));
    }
    EXPECT_LT(engine::world().realTime() - pressed, 6);
    EXPECT_EQ(shown.hands, (std::vector<std::pair<int, bool>>{{1, false}, {2, false}, {3, false}}));
    EXPECT_EQ(words, 3) << "each result stays until it is read";
}

TEST_F(BlackjackHouse, AGreatWinShowsUntilCardsComeOrSomethingOpens) {
    house.server().control("table_set 41 timebet=60 roundtime=60; balance 150000");
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait Buttons/deal 30"), "");
    // The player's 20 against the dealer's 19, with bets of 100, 500 and 500 from a balance of about 1500 chips.
    const auto play = [this](const char* coin, const char* meanwhile) {
        EXPECT_EQ(house.steps(fmt::format(R"(
            tap Coins/{}
            tap Box1/Felt
            ready Buttons/deal
            server "cards 9,10,9,8"
            tap Buttons/deal
            ready Buttons/stand
            tap Buttons/stand
            wait Box1/Tip/Text 10
            {})",
                                          coin, meanwhile)),
                  "");
    };
    // A bet of 100 out of about 1500 makes no great win. One of 500 does, but it isn't shown while
    // the chat covers the table. The third round shows it.
    play("Coin2", "wait Buttons/repeat 20\ngone TableWin 0.1");
    play("Coin4", "tap GameChatButton\nwait Buttons/repeat 20\ngone TableWin 0.1\nkey back\ngone ZQVGameChatModal");
    play("Coin4", "expect TableWin \"+1,000.00\"");
    ASSERT_TRUE(house.until([] { return !engine::Steps::find("Buttons/repeat").empty(); }));
    EXPECT_TRUE(isSeen("TableWin/Body"));
    EXPECT_EQ(house.steps("ready Buttons/repeat\ntap Buttons/repeat\nready Buttons/deal\ntap Buttons/deal"), "");
    ASSERT_TRUE(house.until([this] { return model()->m_state == ZQMBlackjack::ZQBlackjackStateGame; }));
    house.frame();
    EXPECT_FALSE(isSeen("TableWin/Body"));
}

TEST_F(BlackjackHouse, ANewNameStandsAtOnceAtOnesSeat) {
    EXPECT_EQ(
        house.steps(fmt::format("{}\nwait BlackjackPlayers_3 30\ntap infoButton\ntap TableMenu/ProfileButton\n"
                                "type nickInput \"Red Fox\"\nsubmit\nexpect BlackjackPlayers_3/Place0 \"Red Fox\"",
                                sit)),
        "");
}

TEST_F(BlackjackHouse, AMinusWithNothingToTakeLeavesNoBoxDeaf) {
    house.server().control("table_set 41 timebet=60 roundtime=60");
    // The minus has nothing to take from an empty table, so the first tap lays a coin and the
    // minus is given up. The same holds for a minus chosen during the cards: the tap after the
    // round lays a coin again.
    ASSERT_EQ(house.steps(fmt::format(R"({}
        wait Buttons/deal 30
        tap Coins/Remove
        tap Box2/Felt
        wait Box2/Bet/Coin3
        tap Box1/Felt
        wait Box1/Bet/Coin3
        ready Buttons/deal
        server "cards 9,8,10,11,7,12"
        tap Buttons/deal
        tap Coins/Remove
        ready Buttons/stand
        tap Buttons/stand
        ready Buttons/stand
        tap Buttons/stand
        wait Buttons/repeat 30
        tap Box1/Felt
        wait Box1/Bet/Coin3)",
                                      sit)),
              "");
    EXPECT_FALSE(model()->m_isDelPosition);
    EXPECT_TRUE(engine::Steps::find("Coins/Coin3").at(0)->get<engine::Toggle>()->on());
    // With the minus chosen, a tap places no chips on the box that it has just emptied, nor on an empty box while
    // another has chips.
    ASSERT_EQ(house.steps("tap Coins/Remove\ntap Box2/Felt"), "");
    house.run(1);
    EXPECT_EQ(model()->chips(), 20);
    // The first tap takes the 20. The second finds the box empty with the minus still chosen, and
    // must not lay anything.
    for (int i = 0; i < 2; ++i) {
        ASSERT_EQ(house.steps("tap Box1/Felt"), "");
        house.run(1);
        EXPECT_EQ(model()->chips(), 0);
    }
}

/// Blackjack in a window that is resized and turned.
struct BlackjackWindow : BlackjackHouse {
    using Places = std::vector<engine::Rect>;

    // Runs one frame and no more: the tests look at the places right after a turn and need them
    // before anything could have glided far.
    void turn(int width, int height) {
        engine::deviceInfo().width = width;
        engine::deviceInfo().height = height;
        house.frame();
    }
    static engine::Rect bounds(const char* name) { return engine::Steps::find(name).at(0)->transform().bounds(); }
    static Places cards(const char* hand) {
        Places places;
        for (const auto* card : engine::Steps::find(hand).at(0)->findAll<ZQVCard>())
            places.push_back(card->transform().bounds());
        return places;
    }
    // Lists of different length are not near, as equal gets both ends. Two empty lists are, so
    // callers have to make sure that there are cards.
    static bool isNear(const Places& some, const Places& others) {
        return std::equal(some.begin(), some.end(), others.begin(), others.end(), [](const auto& a, const auto& b) {
            return glm::distance(a.center(), b.center()) < 2 && std::abs(a.width - b.width) < 2;
        });
    }
    /// Deals a pair of eights in a window of this size. `others` are bets on further boxes, and `cards` what is dealt
    /// then.
    void deal(int width, int height, const char* others = "", const char* cards = "7,20,5,6,12,4,2,9,22") {
        turn(width, height);
        house.server().control("table_set 41 timebet=60 roundtime=60");
        ASSERT_EQ(house.steps(fmt::format("{}\nwait Buttons/deal 30\ntap Box1/Felt\n{}\nready Buttons/deal\n"
                                          "server \"cards {}\"\ntap Buttons/deal",
                                          sit, others, cards)),
                  "");
    }
};

TEST_F(BlackjackWindow, CardsLieInTheirBoxesAtOnceWhereverItTurns) {
    deal(1280, 800);
    ASSERT_TRUE(house.until([] { return cards("Box1/Hand").size() == 2; }));
    house.run(0.3);  // the cards still fly
    const std::pair<int, int> sizes[] = {{1080, 2520}, {1366, 688}, {2340, 1080}, {800, 480}, {1280, 800}};
    const auto turnAround = [&](std::initializer_list<const char*> hands) {
        for (const auto& [width, height] : sizes) {
            turn(width, height);
            std::vector<Places> there;
            // Places right after the turn, compared below with those a second later. Equal means
            // that the cards were put there at once and did not glide.
            for (const char* hand : hands) there.push_back(cards(hand));
            const engine::Rect box = bounds("Box1");
            for (const auto& card : there.front()) {
                EXPECT_GE(card.x, box.x) << width;
                EXPECT_LE(card.right(), box.right()) << width;
            }
            house.run(1);
            for (std::size_t i = 0; i < there.size(); ++i)
                EXPECT_TRUE(isNear(there[i], cards(hands.begin()[i]))) << width << " " << hands.begin()[i];
        }
    };
    turnAround({"Box1/Hand"});
    ASSERT_EQ(house.steps("ready Buttons/split\ntap Buttons/split\nwait Box1/BetSplit/Coin3"), "");
    house.run(0.1);
    turnAround({"Box1/Hand", "Box1/HandSplit", "Dealer/Hand"});
}

TEST_F(BlackjackWindow, ALostConnectionDealsNoCardAgain) {
    deal(1280, 800);
    ASSERT_EQ(house.steps("ready Buttons/stand"), "");
    house.run(1);
    const Places hand = cards("Box1/Hand"), dealer = cards("Dealer/Hand");
    // The old hand goes with its table, so this pointer is only compared with the new one and not
    // followed.
    const auto* before = engine::Steps::find("Box1/Hand").at(0);
    house.server().control("drop");
    // Waits for a different hand with cards in it. They are compared at once, without a run: cards
    // dealt again would still be on their way.
    ASSERT_TRUE(house.until([before] {
        const auto now = engine::Steps::find("Box1/Hand");
        return !now.empty() && now.front() != before && !cards("Box1/Hand").empty();
    }));
    EXPECT_TRUE(isNear(cards("Box1/Hand"), hand));
    EXPECT_TRUE(isNear(cards("Dealer/Hand"), dealer));
}

TEST_F(BlackjackWindow, TheHandsOfASplitStayApartUntilTheyAreGone) {
    deal(1280, 800);
    ASSERT_EQ(house.steps("ready Buttons/split\ntap Buttons/split\nready Buttons/stand"), "");
    house.run(1);
    const Places first = cards("Box1/Hand"), second = cards("Box1/HandSplit");
    ASSERT_EQ(first.size() + second.size(), 4u);
    EXPECT_LT(first.back().right(), second.front().x);
    EXPECT_LT(std::abs(bounds("Box1/Bet").center().x - (first.front().x + first.back().right()) / 2), 2);
    ASSERT_EQ(house.steps("tap Buttons/stand\nready Buttons/stand\ntap Buttons/stand"), "");
    ASSERT_TRUE(house.until([this] { return model()->m_state == ZQMBlackjack::ZQBlackjackStateBet; }, 30));
    // For up to 60 frames after the bets have begun, the cards may still be there, but must not
    // close up into one hand before they go.
    for (int i = 0; i < 60 && !cards("Box1/Hand").empty(); ++i) {
        EXPECT_TRUE(isNear(cards("Box1/Hand"), first)) << i;
        house.frame();
    }
    EXPECT_TRUE(cards("Box1/Hand").empty());
    house.run(0.2);
    EXPECT_GT(bounds("Box1/Hand").width, 0.9f * bounds("Box1").width) << "the next one has the whole box again";
}

/// A card that is called back while it sets off must not go on to where it was sent first.
TEST_F(BlackjackWindow, OnAPhoneOnItsSideBothHandsOfASplitLieAlike) {
    deal(2340, 1080);
    ASSERT_EQ(house.steps("ready Buttons/split\ntap Buttons/split\nready Buttons/stand"), "");
    house.run(1);
    const Places first = cards("Box1/Hand"), second = cards("Box1/HandSplit");
    ASSERT_EQ(first.size(), 2u);
    ASSERT_EQ(second.size(), 2u);
    // Each card is measured from the left edge of its own hand, so that the two hands can be
    // compared though they lie apart.
    for (std::size_t i = 0; i < first.size(); ++i)
        EXPECT_NEAR(first[i].x - bounds("Box1/Hand").x, second[i].x - bounds("Box1/HandSplit").x, 2) << i;
}

TEST_F(BlackjackWindow, CardsFillTheirBoxAndCanAllBeRead) {
    deal(1280, 800, "tap Box2/Felt\ntap Box3/Felt\nwait Box3/Bet/Coin3", "7,20,1,14,8,21,5,2,2,3,15,27,40,28,41,16");
    // Box 1 is split; its first hand draws one card and has three, the second stands with two.
    // Five hits bring box 2 to seven cards, and box 3 keeps its two. These are the counts in the
    // table below.
    for (const char* button : {"split", "hit", "stand", "stand", "hit", "hit", "hit", "hit", "hit"})
        ASSERT_EQ(house.steps(fmt::format("ready Buttons/{0}\ntap Buttons/{0}", button)), "") << button;
    ASSERT_EQ(house.steps("ready Buttons/stand"), "");
    const std::pair<int, int> sizes[] = {{540, 1170}, {1170, 540},  {1152, 2048}, {1280, 800},
                                         {1366, 688}, {1920, 1080}, {1024, 768}};
    const struct {
        std::string box, hand, bet;
        std::size_t count;
    } hands[] = {{"Box1", "/Hand", "/Bet", 3},
                 {"Box1", "/HandSplit", "/BetSplit", 2},
                 {"Box2", "/Hand", "/Bet", 7},
                 {"Box3", "/Hand", "/Bet", 2}};
    for (const auto& [width, height] : sizes) {
        turn(width, height);
        house.run(0.2);
        for (const auto& [box, hand, bet, count] : hands) {
            SCOPED_TRACE(fmt::format("{}x{} {}{}", width, height, box, hand));
            const Places lie = cards((box + hand).c_str());
            const engine::Rect frame = bounds((box + "/Frame").c_str()), stake = bounds((box + bet).c_str());
            ASSERT_EQ(lie.size(), count);
            for (std::size_t i = 0; i < count; ++i) {
                EXPECT_TRUE(lie[i].x > frame.x - 1 && lie[i].right() < frame.right() + 1);
                EXPECT_TRUE(lie[i].y > frame.y - 1 && lie[i].top() < frame.top() + 1);
                EXPECT_TRUE(lie[i].y > stake.top() - 1 || lie[i].x > stake.right() - 1) << "the bet is covered";
                // Later cards lie on top. Each must leave a strip of the earlier one free, either
                // 0.4 of its width on the left or 0.34 of its height at the top, so that its value
                // can be read.
                for (std::size_t later = i + 1; later < count; ++later)
                    EXPECT_TRUE(lie[later].x - lie[i].x > 0.4f * lie[i].width ||
                                lie[i].top() - lie[later].top() > 0.34f * lie[i].height)
                        << "card " << later << " covers the value of card " << i;
            }
            // y grows upwards, and a hand runs to the right or downwards, so its size is taken
            // from the first card to the last.
            const float across = lie.back().right() - lie.front().x, upright = lie.front().top() - lie.back().y;
            // The halves of a split share the box, so they are checked against their own bets. An
            // undivided hand must take more than three quarters of the frame in one direction.
            if (box == "Box1")
                EXPECT_TRUE(stake.center().x > lie.front().x && stake.center().x < lie.back().right())
                    << "each hand lies above its own bet";
            else
                EXPECT_GT(std::max(across / frame.width, upright / frame.height), 0.75f) << "there is room for more";
        }
    }
}

TEST_F(BlackjackWindow, CardsGlideWhenAHandSplitsOrGrows) {
    deal(540, 1170);
    ASSERT_EQ(house.steps("ready Buttons/split"), "");
    house.run(1);
    // Both cards are fetched before the split and followed through it, so they have to stay the
    // same objects as one moves to the other hand.
    const auto pair = engine::Steps::find("Box1/Frame").at(0)->findAll<ZQVCard>();
    ASSERT_EQ(pair.size(), 2u);
    for (const char* button : {"split", "hit"}) {
        ASSERT_EQ(house.steps(fmt::format("ready Buttons/{0}\ntap Buttons/{0}", button)), "");
        float way = 0, growth = 0;
        for (int i = 0; i < 60; ++i) {
            // The largest change from one frame to the next over 60 frames. A jump would show as
            // one large step, 20 pixels or more in place or 4 in width; a width that doesn't
            // change fails too, by the lower limit of 0.5.
            const engine::Rect before[] = {pair[0]->transform().bounds(), pair[1]->transform().bounds()};
            house.frame();
            for (std::size_t card = 0; card < 2; ++card) {
                const engine::Rect now = pair[card]->transform().bounds();
                way = std::max(way, glm::distance(now.center(), before[card].center()));
                growth = std::max(growth, std::abs(now.width - before[card].width));
            }
        }
        EXPECT_LT(way, 20) << button << ", pixels in a frame";
        EXPECT_LT(growth, 4) << button;
        EXPECT_GT(growth, 0.5f) << button << " makes them smaller";
    }
}

TEST_F(BlackjackWindow, APressBesideOnesOwnNameBets) {
    turn(1280, 800);
    ASSERT_EQ(house.steps(fmt::format("{}\nwait Buttons/deal 30\nready Box1/Felt", sit)), "");
    house.run(1);
    const engine::Rect name = bounds("Box1/nick");
    // The first press, 20 to the right of the name, lays 20 chips. The second, on the name, opens
    // the menu and lays none, so the box still has 20.
    for (const engine::Vec2 at : {engine::Vec2(name.right() + 20, name.center().y), name.center()}) {
        engine::input().press(0, at);
        house.frame();
        engine::input().release(0, at);
        house.run(1);
        EXPECT_EQ(model()->box(1)->chips(), 20);
        EXPECT_EQ(isSeen("TableMenu"), at == name.center());
    }
}

TEST_F(BlackjackWindow, ThePressOnTheReminderLeadsBackToTheTable) {
    turn(1080, 2340);
    house.server().control("table_set 41 timebet=900");
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait Buttons/deal 30"), "");
    auto& table = *engine::Steps::find("BlackjackGame").at(0)->get<ZQVGame>();
    for (const char* way :
         {"tap GameChatButton", "tap bankButton", "tap infoButton\ntap ProfileButton\nwait ZQVModalProfile",
          "tap infoButton\ntap HelpButton\nwait ZQSHelpTopic", "tap backButton"}) {
        ASSERT_EQ(house.steps(std::string(way) + "\nwait TurnReminder/Body"), "");
        house.run(1);
        // Where the page has a title, the reminder must stand above it, with one pixel to spare.
        if (isSeen("NavBarGame/caption")) {
            EXPECT_GE(bounds("TurnReminder/Body").y + 1, bounds("NavBarGame/caption").top()) << "it covers the title";
        }
        TableTip::showText(table, "A word from the table");
        house.run(0.3);
        EXPECT_EQ(house.steps("tap TurnReminder/Body\ngone TurnReminder/Body 1\nready Box1/Felt"), "") << way;
        EXPECT_FALSE(table.isCovered()) << way;
    }
}

TEST_F(BlackjackWindow, WideWindowsHaveAWideTableAndPhonesTheirOwn) {
    deal(1920, 960);
    // y grows upwards: on the wide table the controls lie wholly below the boxes.
    const auto isWide = [] { return bounds("Controls").top() < bounds("Boxes").y; };
    EXPECT_TRUE(isWide());
    // A window of 1920 by 960 is 2 to 1 and 1366 by 688 nearly so, and both are wide. 2340 by
    // 1080, about 2.17 to 1, gets the layout of a phone.
    for (const auto& [width, height, wide] : {std::tuple(1366, 688, true), {1024, 768, true}, {2340, 1080, false}}) {
        turn(width, height);
        EXPECT_EQ(isWide(), wide) << width;
    }
}

}  // namespace
