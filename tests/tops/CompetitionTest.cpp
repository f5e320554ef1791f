// The board with a game's competitions: how often it asks the server, and what it shows when one has ended.
#include "app/ZQConfig.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "localserver/People.h"
#include "localserver/Server.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserStat.h"
#include "screens/ZQVNavigator.h"
#include "tests/support/TableHouse.h"
#include "tops/ZQSTop.h"
#include "tops/ZQVCompetition.h"
#include "tops/ZQVTop.h"
#include "tops/ZQVTopUserCell.h"
#include "tops/ZQVTopsList.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVSceneBase.h"

namespace {

// Puts a competition board for blackjack on the top scene. The answers are set before showGame(),
// so the board's first question already finds them. `questions` counts by word, "info" or
// "result", what the board has asked.
struct CompetitionBoard : Player {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        // Amounts are in hundredths: 1234500 is shown as "12 345". The duration is passed and
        // total milliseconds, so 600000 - 594800 leaves 5.2 seconds until the end.
        answer("info", R"(status="run" prize="1234500" duration="594800:600000" progress="10:10" list="" chart="" )"
                       R"(user_value="0" user_progress="5:5:100" user_place="0" user_place_chart="12")");
        answer("result", R"(prize="500000" chart="1:1001:900:5:5:100" user_value="0" user_place="0")");
        engine::Object* scene = &ZQApplication::app()->navigator()->LastSceneInStack()->object();
        board = engine::templates::find("GameCompetitions")->clone(scene)->get<ZQVCompetition>();
        board->showGame("blackjack_sixdeck");
    }
    void TearDown() override {
        // The reference is empty if SetUp() stopped early or the board has already been destroyed.
        if (board) board->object().destroyNow();
    }
    /// Sets the server's answers about the competition "win", for the most chips won. Requests about the other one
    /// fail.
    void answer(const std::string& word, const std::string& attributes, int id = 3) {
        // The handler outlives this call, so it copies the word and the attributes. A later
        // answer() for the same word replaces what the board gets from then on.
        house.server().on("/gamer/competition_" + word, [this, word, attributes, id](localserver::Call& call) {
            const auto asked = call.data.child("competition");
            // Refused requests return before the count, so `questions` holds just the answered
            // ones.
            if (refuses || asked.attribute("name").value() != std::string("win")) return void(call.error = 1);
            ++questions[word];
            const std::string text = fmt::format(R"(<competition id="{}" game="54" name="win" {}/>)", id, attributes);
            call.answer.append_buffer(text.data(), text.size());
        });
    }
    // Announces to all sessions a competition with id 4, the one after the 3 that answer() uses by
    // default.
    void push(const std::string& word, const std::string& attributes) {
        house.server().push(house.server().sessions(), "/gamer/competition_" + word, [&](pugi::xml_node push) {
            const std::string text = fmt::format(R"(<competition id="4" game="54" name="win" {}/>)", attributes);
            push.append_buffer(text.data(), text.size());
        });
    }
    /// The ids of the players in the rows.
    std::vector<int> rows() {
        std::vector<int> users;
        for (const auto* cell : board->topTab->UserPlace->findAll<ZQVCompetitionUserCell>())
            users.push_back(cell->m_user->m_user->m_id());
        return users;
    }
    // The name must exist under the top tab, since the result of the search is used unchecked.
    const std::string& shown(const char* name) {
        return board->topTab->object().find(name)->get<engine::Text>()->text();
    }

    engine::WeakRef<ZQVCompetition> board;
    std::map<std::string, int> questions;
    bool refuses = false;
};

TEST_F(CompetitionBoard, ShowsTheLastChartOnceItHasEnded) {
    ASSERT_TRUE(house.until([&] { return shown("Value") == "12 345"; })) << shown("Value");
    const auto& unknown = *board->progressTab;  // no answer says what can be won, and by whom
    EXPECT_EQ(unknown.Value->text() + unknown.TimerLabel->text(), "");
    EXPECT_FALSE(unknown.UserMe->object().active());
    EXPECT_TRUE(board->topTab->UserMe->object().active());
    EXPECT_EQ(shown("Timer").substr(0, 4), "00:0");
    EXPECT_EQ(shown("Game"), "Blackjack");
    const auto& own = *board->topTab->UserMe->m_rate;
    EXPECT_EQ(own.color().a, 1) << "he has played often enough";
    // The 5.2 seconds run out here, and the board is expected to ask for the result by itself.
    ASSERT_TRUE(house.until([&] { return questions["result"] == 1; }, 15));
    house.run(2);
    EXPECT_EQ(shown("Value"), "5 000");
    EXPECT_EQ(board->topTab->UserPlace->children().size(), 1u);
    EXPECT_TRUE(board->topTab->UserPlace->find<PlayerRow>()->ring->object().active());
    EXPECT_FALSE(board->topTab->UserMe->ring->object().active());
    EXPECT_EQ(board->topTab->UserPlace->find<PlayerRow>()->m_rate->color().a, 1);
    // The result gives user_place 0, which fades the player's own row, while the row from the
    // chart stays opaque.
    EXPECT_LT(own.color().a, 1) << "who has no place didn't play often enough";
    EXPECT_FALSE(board->topTab->TimerLabel->object().active()) << "what stands alone stands in the middle";
    // In these 20 seconds the result stays up and neither question is repeated. The next
    // competition is set up only afterwards, so the following info question is the one that finds
    // it.
    house.run(20);
    EXPECT_EQ(questions["result"], 1);
    EXPECT_EQ(questions["info"], 1);
    answer("info", R"(status="wait" progress="4:10" list="0:1002:5:1:5:20" user_progress="2:5:40")", 4);
    house.run(15);
    EXPECT_EQ(questions["info"], 2);
    // While a competition waits for players, the timer's place shows the progress: 4:10 becomes
    // "4/10". The rows then come from `list`, not from `chart`.
    EXPECT_EQ(shown("Timer"), "4/10");
    EXPECT_THAT(rows(), testing::ElementsAre(1002)) << "players of the next one";
}

TEST_F(CompetitionBoard, FollowsWhatTheServerAnnounces) {
    answer("info", R"(status="wait" progress="9:10" list="0:1002:5:1:5:20" user_progress="5:5:100")", 4);
    ASSERT_TRUE(house.until([&] { return shown("Timer") == "9/10"; }));
    // Ten minutes with nothing passed: a second later the timer is just below 10:00, hence "09:5".
    // The chart in the push replaces the rows without a new question.
    push("run", R"(duration="0:600000" progress="10:10" chart="1:1003:9:5:5:100")");
    house.run(1);
    EXPECT_THAT(rows(), testing::ElementsAre(1003));
    EXPECT_THAT(shown("Timer"), testing::StartsWith("09:5"));
    // This push carries no chart, so the board has to ask for the result, whose chart names 1001.
    push("end", "");
    house.run(1);
    EXPECT_EQ(shown("Timer"), "Finished");
    EXPECT_THAT(rows(), testing::ElementsAre(1001));
    // A repeated announcement of the same end must not lead to a second question.
    push("end", "");
    house.run(1);
    EXPECT_EQ(questions["result"], 1);
}

TEST_F(CompetitionBoard, GoesOnAfterALookElsewhere) {
    auto& navigator = *ZQApplication::app()->navigator();
    auto* tops = static_cast<ZQSTop*>(navigator.gotoSceneNoAnim("ZQSTop")->m_scene.get());
    house.run(0.1);
    tops->absoluteTabPress();  // which opens the first game of the list, if there is one
    tops->createCompetition("blackjack_sixdeck");
    const auto& timer = *tops->Competition->topTab->Timer;
    ASSERT_TRUE(house.until([&] { return timer.text().starts_with("00:0"); })) << timer.text();
    // The help scene covers the tops and is closed again. Waiting for the covered scene to be gone
    // makes sure that the board was really out of view.
    ASSERT_EQ(
        house.steps("tap infoButton\nwait ZQSHelpTopic\ngone ZQSTop\ntap backButton\nwait ZQSTop\ngone ZQSHelpTopic"),
        "");
    // Read after the return, so a change within three seconds shows that the countdown runs on and
    // wasn't just updated once on the way back.
    const std::string before = timer.text();
    EXPECT_TRUE(house.until([&] { return timer.text() != before; }, 3)) << before;
}

TEST_F(CompetitionBoard, MayNameItselfBeforeItsGame) {
    // Hands over a competition directly instead of a game's name. The caption then begins with the
    // competition's name and ends with the game's.
    board->createCompetition(std::make_shared<ZQMCompetition>("blackjack_sixdeck", 20), true);
    house.run(0.1);
    EXPECT_THAT(shown("Game"), testing::AllOf(testing::StartsWith("Most chips won"), testing::EndsWith("Blackjack")));
}

/// As at a table, where the top is opened while another tab is in view.
TEST_F(CompetitionBoard, AGamesTopIsInViewOnceItIsSeen) {
    auto* page = engine::Object::make("page", &ZQApplication::app()->navigator()->LastSceneInStack()->object());
    page->transform().setSize({1000, 500});
    // The top is made and filled while its page is inactive, so scrolling to the chosen game has
    // to work when the page becomes active.
    page->setActive(false);
    auto* top = engine::templates::find("GameTops")->clone(page)->get<ZQVTop>();
    const auto own = ZQMUser::zqMe()->stat(ZQConfig::gameId("slots_treasuryfind"));
    own->m_rate = 12;
    own->m_profit = 3400;
    top->showGame("slots_treasuryfind");
    page->setActive(true);
    house.run(1);
    const auto& list = *top->m_list;
    const engine::Rect chosen = (*list.m_tops.find("slots_treasuryfind"))->transform().boundsIn(list.transform());
    // Both edges of the chosen cell, in the list's own coordinates, must lie inside the list, with
    // one unit allowed for rounding.
    EXPECT_GE(chosen.y, list.transform().rect().y - 1);
    EXPECT_LE(chosen.top(), list.transform().rect().top() + 1);
    EXPECT_NE(top->m_captionUsers->text(), "Best players");
    EXPECT_TRUE(house.until([&] { return top->m_myCell->m_rate->text().ends_with(" 12"); }));
    list.m_tops.begin()->second->m_cell->get<ZQVTopCell>()->onButtonPress();
    EXPECT_EQ(top->m_top->name(), "top_100");
    page->destroyNow();
}

/// As in a room, which is covered while the player is at a table.
TEST_F(CompetitionBoard, WinningsFollowTheOwnGames) {
    auto& people = house.server().service<localserver::People>();
    std::map<int, localserver::Outcome> others;  // they fill the list
    // A hundred players with 1 000 000 chips each keep the player's small winnings out of the
    // list, so his amount has to appear in his own cell.
    for (int id = 1001; id <= 1100; ++id) others[id] = {0, 100'000'000};
    people.played("blackjack_sixdeck", others);
    auto* page = engine::Object::make("page", &ZQApplication::app()->navigator()->LastSceneInStack()->object());
    page->transform().setSize({1000, 500});
    auto* top = engine::templates::find("GameTop")->clone(page)->get<ZQVTopUsers>();
    top->m_list->m_winTop = true;
    top->showGame("blackjack_sixdeck");
    const auto win = [&](std::int64_t chips) {
        people.played("blackjack_sixdeck", {{session().id(), {0, chips * 100}}});
        house.run(1);
    };
    const auto shows = [&](const char* chips) {
        // The space before the number matters: " 0" doesn't match a text that ends in " 30".
        return house.until([&] { return top->m_my && top->m_myCell->m_rate->text().ends_with(chips); }, 3);
    };
    EXPECT_TRUE(shows(" 0"));
    win(30);
    EXPECT_TRUE(shows(" 30"));
    // These 20 chips are won while the page is hidden. Once it is active again it must show 30 +
    // 20 = 50, with no further win to prompt it.
    page->setActive(false);
    win(20);
    page->setActive(true);
    EXPECT_TRUE(shows(" 50"));
    page->setActive(false);
    // Ten million chips exceed the others' one million, so the player must now lead the list
    // itself.
    win(10'000'000);
    page->setActive(true);
    EXPECT_TRUE(house.until([&] { return top->m_users.front()->m_user == ZQMUser::zqMe().get(); }, 3));
    page->destroyNow();
}

TEST_F(CompetitionBoard, TheRichestHaveWhatTheBarShows) {
    auto* page = engine::Object::make("page", &ZQApplication::app()->navigator()->LastSceneInStack()->object());
    page->transform().setSize({1000, 500});
    auto* top = engine::templates::find("GameTop")->clone(page)->get<ZQVTopUsers>();
    top->m_list->m_winTop = true;
    top->topOpen("top_rich", true);
    ASSERT_TRUE(house.until([&] { return top->m_my != nullptr; }));
    // The order takes hundredths, so 700 is shown as 7 chips.
    house.server().control("balance 700");
    EXPECT_TRUE(house.until([&] { return top->m_myCell->m_rate->text().ends_with(" 7"); }));
    // The second amount is lower than the first, so the list has to follow a fall as well as a
    // rise. Both change while the page is hidden.
    for (const int chips : {900'000'000, 800'000'000}) {
        page->setActive(false);
        house.server().control(fmt::format("balance {}00", chips));
        house.run(1);
        page->setActive(true);
        EXPECT_TRUE(house.until([&] { return top->m_users.front()->m_rate == chips; }));
    }
    page->destroyNow();
}

TEST_F(CompetitionBoard, AnEmptyTopOutlivesARefusal) {
    // Hides the fixture's member of the same name, so the refusals concern these two tops and not
    // the competitions. The handlers hold it by reference and see the later change.
    bool refuses = false;
    for (const char* path : {"/top/userwingame", "/top/userrategame"})
        house.server().on(path, [&](localserver::Call& call) {
            call.error = refuses;
            localserver::put(call.answer.append_child("users").append_child("user"), "id", 0);  // nobody
        });
    auto* page = engine::Object::make("page", &ZQApplication::app()->navigator()->LastSceneInStack()->object());
    auto* top = engine::templates::find("GameTop")->clone(page)->get<ZQVTopUsers>();
    top->m_list->m_winTop = true;
    top->showGame("blackjack_sixdeck");
    EXPECT_EQ(top->m_nobody->text(), "One moment…") << "nobody knows yet whether it is empty";
    ASSERT_TRUE(house.until([&] { return top->m_my != nullptr; }));
    refuses = true;
    // One win while hidden and two while seen, 30 chips each, make the 90 below. Both requests are
    // refused by then, so the sum can't come from their answers.
    for (const bool seen : {false, true, true}) {
        page->setActive(seen);
        house.server().service<localserver::People>().played("blackjack_sixdeck", {{session().id(), {0, 3000}}});
        house.run(2);
    }
    EXPECT_TRUE(top->m_myCell->m_rate->text().ends_with(" 90")) << top->m_myCell->m_rate->text();
    EXPECT_EQ(top->m_nobody->text(), "Nobody is ranked here yet.");
    page->destroyNow();
}

TEST_F(CompetitionBoard, AsksEachMinuteAndAfterAReconnect) {
    ASSERT_TRUE(house.until([&] { return questions["info"] == 1; }));
    board->unsignUpdate();
    // Longer than the minute after which a board in use would ask again.
    house.run(70);
    EXPECT_EQ(questions["info"], 1) << "nobody looks";
    board->showGame("blackjack_sixdeck");
    house.run(1);
    EXPECT_EQ(questions["info"], 2);
    house.server().control("drop");
    ASSERT_TRUE(house.until([&] { return questions["info"] == 3; }, 30));

    // The server leaves one question about the result unanswered, so the timer stays at "00:00".
    // The drop that follows makes the client connect anew, and the board must then repeat the
    // question to reach "Finished".
    house.server().control("silent path=/gamer/competition_result times=1");
    ASSERT_TRUE(house.until([&] { return shown("Timer") == "00:00"; }));
    house.run(5);
    house.server().control("drop");
    EXPECT_TRUE(house.until([&] { return shown("Timer") == "Finished"; }));
}

/// Plays a round until the server has paid it. The dealer still draws then.
static void playUntilPaid(BlackjackHouse& at, std::string_view orders) {
    // Taken before the bet, so `orders` must deal the player a winning hand: after a loss or a tie
    // the balance wouldn't rise above this, and the wait below would fail. It is read from the
    // server, which knows the result before the table shows it.
    const std::int64_t before = at.money();
    ASSERT_EQ(at.house.steps(fmt::format(R"(
        wait Buttons/deal 30
        tap Box1/Felt
        server "{}"
        ready Buttons/deal
        tap Buttons/deal
        ready Buttons/stand
        tap Buttons/stand)",
                                         orders)),
              "");
    ASSERT_TRUE(at.house.until([&] { return at.money() > before; }));
}

/// Sits down in a wide window, where boards and top lists are seen beside the table.
static void openInfoBeside(BlackjackHouse& at) {
    // Replaces the phone that SetUp() chose, before the table is opened.
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Desktop;
    engine::deviceInfo().width = 1280;
    engine::deviceInfo().height = 800;
    ASSERT_EQ(at.house.steps(std::string(at.sit) + R"(
        wait Buttons/deal 30
        tap GameChatButton
        tap ZQVGameChatModal/Tabs/Info)"),
              "");
}

TEST_F(BlackjackHouse, TheBoardTellsOfARoundOnceTheTableHasShownIt) {
    house.server().control("competition 54 win run");
    ASSERT_NO_FATAL_FAILURE(openInfoBeside(*this));
    ASSERT_EQ(house.steps(R"(
        tap Contest
        expect topTab/Rules "Play at least 5 rounds"
        expect topTab/UserMe "Rounds to go: 5")"),
              "");
    const auto shows = [](const char* name, std::string_view text) {
        return engine::Steps::find(name).at(0)->get<engine::Text>()->text() == text;
    };
    ASSERT_NO_FATAL_FAILURE(playUntilPaid(*this, "cards 7,20,5,6,12"));
    // Sent as soon as the round is paid, while the table still shows the dealer drawing. The
    // progress 1:5:20 means one round of five, so 5 - 1 = 4 are left to play.
    house.server().push(house.server().sessions(), "/gamer/competition_update", [](pugi::xml_node push) {
        localserver::put(push.append_child("competition"), "game", 54, "name", "win", "user_value", 200,
                         "user_progress", "1:5:20");
    });
    house.run(1);
    EXPECT_TRUE(shows("topTab/UserMe/progress", "Rounds to go: 5")) << "the dealer still draws";
    // 4,800.00 is the balance with the bet taken off. When the text changes, the table has shown
    // the payout, and the board may follow.
    ASSERT_TRUE(house.until([&] { return !shows("balance/txtBalance", "4,800.00"); }));
    EXPECT_TRUE(house.until([&] { return shows("topTab/UserMe/progress", "Rounds to go: 4"); }, 3));
    EXPECT_TRUE(shows("topTab/UserMe/rate", " 200"));
    EXPECT_TRUE(shows("topTab/UserMe/topPlace", "-"));
}

TEST_F(BlackjackHouse, TopsBesideTheTableDoNotTellTheResult) {
    ASSERT_NO_FATAL_FAILURE(openInfoBeside(*this));
    for (const auto& [page, name] : {std::pair{"Wins", "TopWin"}, {"Rate", "TopRate"}}) {
        ASSERT_EQ(house.steps(fmt::format(R"(
            tap {}
            wait {}/myCell
            ready Box1/Felt
            tap Box1/Felt
            server "cards 7,20,5,6,12"
            ready Buttons/deal
            tap Buttons/deal
            ready Buttons/stand)",
                                          page, name)),
                  "");
        const auto own = [&] { return engine::Steps::find(name).at(0)->get<ZQVTop>()->m_myCell->m_rate->text(); };
        const auto balance = [] {
            return engine::Steps::find("balance/txtBalance").at(0)->get<engine::Text>()->text();
        };
        // The loop below ends at the first frame in which either text differs from these. If the
        // top changes first, the balance is still the old one and the check after the loop fails.
        const std::string before = own(), had = balance();
        ASSERT_EQ(house.steps("tap Buttons/stand"), "");
        while (own() == before && balance() == had) house.frame();
        house.run(0.1);  // the balance begins to run up with the next frame
        EXPECT_NE(balance(), had) << "the dealer still draws";
        EXPECT_TRUE(house.until([&] { return own() != before; }, 3)) << page;
    }
}

/// As by a press in the list of tops beside the table.
TEST_F(BlackjackHouse, AKnownTopChosenWhileTheDealerDrawsIsShownAfterwards) {
    ASSERT_NO_FATAL_FAILURE(openInfoBeside(*this));
    ASSERT_EQ(house.steps("tap Wins\nwait TopWin/myCell"), "");
    auto* top = engine::Steps::find("TopWin").at(0)->get<ZQVTop>();
    // Loads both tops and ends on blackjack, so that going back to roulette later opens one whose
    // players the client has already received.
    for (const char* name : {"roulette_europe", "blackjack_sixdeck"}) {
        top->topOpen(name, true);
        ASSERT_TRUE(house.until([&] { return top->m_my != nullptr; }));
    }
    ASSERT_NO_FATAL_FAILURE(playUntilPaid(*this, "cards 7,20,5,6,12"));
    house.run(0.5);  // the client learns of it
    top->topOpen("roulette_europe", true);
    house.run(0.2);
    // Even a top that is already known must be held back, as the player's own numbers in it could
    // give the result away.
    EXPECT_FALSE(top->m_my) << "the dealer still draws";
    EXPECT_TRUE(house.until([&] { return top->m_my != nullptr; }, 20)) << top->m_nobody->text();
}

TEST_F(BlackjackHouse, NoTopWaitsLongerThanTheTableShowsItsRound) {
    ASSERT_EQ(house.steps(sit), "");
    ASSERT_NO_FATAL_FAILURE(playUntilPaid(*this, "cards 7,20,5,6,12"));
    house.run(0.5);  // the client learns of it
    // The list is hidden when the show ends.
    ASSERT_EQ(house.steps(R"(
        tap GameChatButton
        tap ZQVGameChatModal/Tabs/Info
        tap Rate
        expect TopRate/nobody "One moment"
        tap ZQVGameChatModal/Tabs/Chat)"),
              "");
    // The round's show ends while the chat tab covers the list, so the list isn't in view to
    // notice it. The step after this gives it two seconds to fill once it is seen again.
    ASSERT_TRUE(house.until([&] { return model()->m_state == ZQMBlackjack::ZQBlackjackStateBet; }));
    EXPECT_EQ(house.steps("tap ZQVGameChatModal/Tabs/Info\nwait TopRate/myCell 2"), "");
    // A round that the player has left at another table is counted.
    ASSERT_EQ(house.steps("tap ZQVGameChatModal/closeButton\ngone ZQVGameChatModal"), "");
    // A loss of 500 that this table doesn't show. The top must not wait for a round here that
    // would explain it.
    house.server().service<localserver::People>().played("blackjack_sixdeck", {{ZQMUser::zqMe()->m_id(), {500, 0}}});
    house.run(0.5);
    EXPECT_EQ(house.steps("tap GameChatButton\ntap ZQVGameChatModal/Tabs/Info\ntap Rate\nwait TopRate/myCell 2"), "");
}

/// As in the room, which the table covers.
TEST_F(BlackjackHouse, ACoveredTopAsksForNothing) {
    int questions = 0;
    // Counts the questions and adds nothing to the answer.
    house.server().on("/top/userrategame", [&](localserver::Call&) { ++questions; });
    auto* page = engine::Object::make("page", &ZQApplication::app()->navigator()->LastSceneInStack()->object());
    auto* top = engine::templates::find("GameTop")->clone(page)->get<ZQVTopUsers>();
    top->showGame("blackjack_sixdeck");
    ASSERT_TRUE(house.until([&] { return top->m_my != nullptr; }));
    ASSERT_EQ(house.steps(sit), "");
    // The top has asked while it was in view. From here on the table covers it, and the count must
    // stay 0 through a whole round.
    questions = 0;
    ASSERT_NO_FATAL_FAILURE(playUntilPaid(*this, "cards 7,20,5,6,12"));
    ASSERT_EQ(house.steps("wait Buttons/repeat 20"), "");
    EXPECT_EQ(questions, 0);
    // Leaving uncovers the room. The top must then ask by itself, as it has missed the round.
    ASSERT_EQ(house.steps(std::string(leave) + "\nwait ZQSRoom\ngone ZQSGame"), "");
    EXPECT_TRUE(house.until([&] { return questions == 1; }, 3)) << "the round counts";
}

TEST_F(BlackjackHouse, ABoardOpenedWhileTheDealerDrawsDoesNotTellTheResult) {
    ASSERT_EQ(house.steps(sit), "");
    // More cards than the other tests deal, so the draw lasts long enough to open the board before
    // the payout is shown. The check of isShown() below makes sure of that.
    ASSERT_NO_FATAL_FAILURE(playUntilPaid(*this, "cards 7,20,1,14,27,40,2,15,12"));
    ASSERT_EQ(house.steps(R"(
        tap GameChatButton
        tap ZQVGameChatModal/Tabs/Info
        tap Contest)"),
              "");
    const auto missing = [] {
        // The row may be missing while the board says "One moment", which counts as an empty text
        // here.
        const auto rows = engine::Steps::find("topTab/UserMe/progress");
        return rows.empty() ? "" : rows.at(0)->get<engine::Text>()->text();
    };
    const auto isShown = [] {
        return engine::Steps::find("balance/txtBalance").at(0)->get<engine::Text>()->text() != "4,800.00";
    };
    ASSERT_FALSE(isShown());
    EXPECT_EQ(house.steps("expect topTab/Nobody \"One moment\""), "");
    // Looks every tenth of a second until the balance changes, so that the new progress is caught
    // if it appears at a moment when the result is still hidden.
    while (!isShown()) {
        ASSERT_NE(missing(), "Rounds to go: 4") << "the dealer still draws";
        house.run(0.1);
    }
    EXPECT_TRUE(house.until([&] { return missing() == "Rounds to go: 4"; }, 5));
}

}  // namespace
