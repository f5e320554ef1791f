#include "social/chat/MessageToast.h"

#include "core/ZQCommon.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "tests/localserver/Visitor.h"
#include "tests/support/Online.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVNavBarBase.h"
#include "ui/ZQVSceneBase.h"

namespace {

using testing::ElementsAre;

/// The messages at the upper edge of the screen while other players write.
struct News : Player {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        house.run(3);
        notify("nick 1003 Rada; nick 1004 Anna; nick 1005 Lev");
    }
    void notify(const std::string& command) { house.server().control(command); }
    static std::string line() {
        for (const char* form : {"MessageToast/Body/text", "MessageToast/Plaque/text"})
            if (const auto found = engine::Steps::find(form); !found.empty())
                return found[0]->get<engine::Text>()->text();
        return "";
    }
    /// Returns the texts that are shown one after the other, until none follows.
    std::vector<std::string> lines() {
        std::vector<std::string> all;
        house.until([] { return !line().empty(); }, 3);
        for (std::string last; !line().empty(); house.frame())
            if (line() != last) all.push_back(last = line());
        return all;
    }
    static ZQContact& contact() { return *ZQApplication::app()->contact(); }

    /// Another player on the server, with a connection of his own.
    struct Boris : Visitor {
        explicit Boris(House& house) : Visitor(house.server()) {
            openSocket();
            enroll("boris");
        }
        void writes(const std::string& text) {
            ask("cmd_cts", "/contact/send",
                fmt::format(R"(<contact id="{}" user="{}" message="{}" context=""/>)", user, session().id(),
                            ZQCommon::urlEncode(text)));
        }
    };
};

TEST_F(News, IsSaidForFiveSecondsEach) {
    notify("write 1003 <b>Hi</b>");
    ASSERT_TRUE(house.until([] { return !line().empty(); }));
    house.run(4.8);
    EXPECT_EQ(line(), "Rada: <b>Hi</b>");
    house.run(0.4);
    EXPECT_EQ(line(), "");

    // Only the last three messages are shown. A writer whose name isn't known yet holds up no other message.
    notify("late 12000 path=/user/info/list times=1; write 1005 late; write 1003 one; write 1003 two");
    EXPECT_THAT(lines(), ElementsAre("Rada: one", "Rada: two"));
    EXPECT_THAT(lines(), ElementsAre("Lev: late"));
    notify("write 1003 1; write 1003 2; write 1003 3; write 1003 4");
    EXPECT_THAT(lines(), ElementsAre("Rada: 2", "Rada: 3", "Rada: 4"));
}

TEST_F(News, AMedalHangsInTheLobbyAndLiesBesideItsTextElsewhere) {
    notify("give 1004 award 24 note=first");
    ASSERT_EQ(house.steps("wait MessageToast/Body/Medal/MainImage"), "");
    EXPECT_THAT(lines(), ElementsAre("Award: first", "first"));
    notify("give 1004 award 24");
    ASSERT_TRUE(house.until([] { return line() == "Award: Legend"; }));
    ZQApplication::app()->navigator()->gotoScene("ZQSBank");
    house.frame();
    EXPECT_EQ(line(), "Legend");
    ASSERT_EQ(house.steps("wait MessageToast/Plaque/Icon/MainImage\ngone MessageToast/Plaque"), "");
    notify("give 1004 gift 1");
    ASSERT_TRUE(house.until([] { return line() == "A gift from Anna: Red rose"; }));
    house.run(6.8);
    EXPECT_FALSE(line().empty());
    house.run(0.4);
    EXPECT_TRUE(line().empty());

    // Text that doesn't fit follows in a second message, and no text waits for a picture.
    notify(
        "late 20000 path=/apple/award; give 1004 award 20 "
        "note=Blackjack,%20Most%20chips%20won:%20first%20place%20of%20all%20who%20played,%20and%20250%20000%20chips");
    const auto all = lines();
    ASSERT_EQ(all.size(), 2u);
    EXPECT_THAT(all[0], testing::AllOf(testing::StartsWith("Blackjack"), testing::EndsWith("…")));
    EXPECT_THAT(all[1], testing::EndsWith("250 000 chips"));
}

TEST_F(News, TellsOfAMedalOnceTheGameHasShownTheWin) {
    notify("rating 54 1 1500; rating 54 1 1501; rating 54 1 1502");
    ASSERT_TRUE(house.until([] { return contact().m_awards.contains("92"); }));
    house.run(4);
    EXPECT_EQ(line(), "");
    EXPECT_THAT(lines(), ElementsAre("Award: First wins", "First wins"));
    notify("rating 54 1 1503");
    house.run(5);
    EXPECT_THAT(lines(), testing::IsEmpty()) << "he has it";

    // There is no medal with the number 0.
    contact().notifyAddAwards({"10", "0"});
    EXPECT_TRUE(house.until([] { return contact().m_awards.contains("10"); }));
    house.run(4);
    EXPECT_THAT(lines(), ElementsAre("Award: Jackpot", "Jackpot"));
}

TEST_F(News, OfStrangersLeavesTheBarsButtonsFree) {
    Boris boris(house);
    std::string text = "one\ntwo\n\nthree";
    for (int i = 0; i < 200; ++i) text += " wow";
    boris.writes(text);
    ASSERT_TRUE(house.until([] { return !line().empty(); }));
    EXPECT_THAT(line(), testing::AllOf(testing::HasSubstr("one two  three wow wow"), testing::EndsWith("…")));
    const auto& place = engine::Steps::find("MessageToast/Body")[0]->transform();
    EXPECT_LT(place.height(), 150);
    EXPECT_LE(place.width(), engine::Steps::find("MessageToast")[0]->transform().width() - 600);
}

TEST_F(News, LeavesTheOnlyButtonFreeWithoutABar) {
    engine::deviceInfo().width = 1080;
    engine::deviceInfo().height = 2340;
    ASSERT_EQ(house.steps("tap slots_d3avozivo\nwait Match3Window 20\ngone ZQSLobby\nready buttonStart"), "");
    notify("write 1004 There is a free seat beside me at the blackjack table");
    ASSERT_TRUE(house.until([] { return !line().empty(); }));
    EXPECT_EQ(line(), "Anna: There is a free seat beside me at the blackjack table");
    house.run(1);
    const auto bounds = [](const char* name) { return engine::Steps::find(name).at(0)->transform().bounds(); };
    EXPECT_FALSE(bounds("MessageToast/Body").overlaps(bounds("Match3Window/backButton")));
}

TEST_F(News, OfALongLetterComesInTwoParts) {
    engine::deviceInfo().width = 1080;
    engine::deviceInfo().height = 2340;
    ZQApplication::app()->navigator()->gotoScene("ZQSBank");
    house.run(1);
    notify("write 1004 The tournament has begun: play five rounds, the winner gets 6 000 chips");
    const auto all = lines();
    ASSERT_EQ(all.size(), 2u);
    EXPECT_THAT(all[0], testing::AllOf(testing::StartsWith("Anna: The tournament"), testing::EndsWith("…")));
    EXPECT_THAT(all[1], testing::AllOf(testing::StartsWith("Anna: "), testing::EndsWith("gets 6 000 chips")))
        << "nobody else seems to say it";
}

/// A medal would lie over the table's title, or over its chat's tabs.
TEST_F(News, OfAMedalWaitsUntilThePlayerLeavesTheTable) {
    notify("still on; table_del all room=blackjack_sixdeck.1; table_set 41 room=blackjack_sixdeck.1 free=3 bet=2000");
    ASSERT_EQ(house.steps("wait blackjack_sixdeck/iconCount\ntap blackjack_sixdeck\nwait ZQSRoom\ngone ZQSLobby\n"
                          "tap TableCell/ButtonPlay\nwait BlackjackPlayers_3 20\ngone ZQSRoom"),
              "");
    notify("give 1004 award 92; write 1004 1; write 1004 2; write 1004 3");
    EXPECT_THAT(lines(), ElementsAre("Anna: 1", "Anna: 2", "Anna: 3"));
    ASSERT_EQ(house.steps("tap backButton\nwait ZQVGameVoteExit\ntap buttonOk\nwait ZQSRoom"), "");
    EXPECT_THAT(lines(), ElementsAre("First wins"));
}

TEST_F(News, SplitsNoWordForAPicture) {
    engine::deviceInfo().width = 1080;
    engine::deviceInfo().height = 2520;
    ZQApplication::app()->navigator()->gotoScene("ZQSBank");
    house.run(1);
    notify("give 1004 award 11");
    ASSERT_TRUE(house.until([] { return line() == "Treasure hunter"; }));
    const auto& text = *engine::Steps::find("MessageToast/Plaque/text").at(0)->get<engine::Text>();
    EXPECT_LE(text.measure(text.transform().width()).y, 2.5f * text.lineHeight());
}

struct WideNews : News {
    void SetUp() override {
        engine::deviceInfo().width = 1280;
        engine::deviceInfo().height = 800;
        ASSERT_NO_FATAL_FAILURE(News::SetUp());
    }
};

/// Else the title's first and last letters would stick out.
TEST_F(WideNews, OfTwoLinesHidesTheWholeTitle) {
    auto& navigator = *ZQApplication::app()->navigator();
    auto* scene = dynamic_cast<ZQVSceneBase*>(navigator.gotoSceneNoAnim("ZQSBank")->m_scene.get());
    scene->setCaption("A title that is as long as it can be at this place, and even longer");
    notify("write 1004 I have been thinking about what you told me, and I would like to play with you");
    ASSERT_TRUE(house.until([] { return !line().empty(); }));
    for (const bool upright : {false, true}) {
        if (upright) std::swap(engine::deviceInfo().width, engine::deviceInfo().height);
        house.run(0.2);
        const auto& title = *scene->m_layout->find<ZQVNavBarBase>()->caption;
        const engine::Rect all = title.transform().bounds();
        EXPECT_GT(title.measure({}).x, title.transform().width());
        const engine::Rect news = engine::Steps::find("MessageToast/Body")[0]->transform().bounds();
        EXPECT_LE(news.x, all.x) << upright;
        EXPECT_GE(news.right(), all.right()) << upright;
    }
}

TEST_F(WideNews, HidesNothingThatIsPlayedWith) {
    ASSERT_EQ(house.steps("tap slots_d3avozivo\nwait Match3Window 20\ngone ZQSLobby\nready buttonStart"), "");
    const auto bounds = [](const char* name) { return engine::Steps::find(name).at(0)->transform().bounds(); };
    for (const char* command : {"write 1004 ", "give 1004 award 24 note="}) {
        notify(command + std::string(300, 'w'));
        ASSERT_TRUE(house.until([] { return !line().empty(); }));
        const bool isLetter = command[0] == 'w';
        const engine::Rect news = bounds(isLetter ? "MessageToast/Body" : "MessageToast/Plaque");
        for (const char* part : {"Match3Window/Board", "Match3Window/Controls", "Match3Window/backButton"})
            EXPECT_FALSE(news.overlaps(bounds(part))) << command << part;
        house.until([] { return line().empty(); });
    }
}

TEST_F(News, ShowsOnlyUnreadMessages) {
    // The player has the conversation with Rada open.
    ZQApplication::app()->navigator()->gotoScene("ZQSCommunication", ZQMUser::zqUser(1003));
    house.run(2);
    notify("write 1003 here; give 1003 gift 1; write 1004 there");
    EXPECT_THAT(lines(), ElementsAre("Anna: there"));
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);

    // They open it while Rada's message waits to be shown.
    notify("write 1004 one; write 1003 two; write 1004 three");
    ASSERT_TRUE(house.until([] { return line() == "Anna: one"; }));
    ZQApplication::app()->navigator()->gotoScene("ZQSCommunication", ZQMUser::zqUser(1003));
    EXPECT_THAT(lines(), ElementsAre("Anna: one", "Anna: three"));
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);

    // The player ignores Lev while his first message is shown.
    notify("write 1005 psst; write 1005 hey");
    ASSERT_TRUE(house.until([] { return line() == "Lev: psst"; }));
    contact().send(
        ZQContactMessage::message("", ZQContactMessage::typeUserIgnoreAdd, "", ZQMUser::zqUser(1005), "", ""));
    house.run(0.1);
    EXPECT_EQ(line(), "");
}

TEST_F(News, ReportsAReconnectButNoLogon) {
    Boris boris(house);
    boris.writes("before");
    EXPECT_THAT(lines(), ElementsAre("boris: before"));
    notify(fmt::format("drop user={}", session().id()));
    house.server().poll();
    boris.writes("meanwhile");
    ASSERT_TRUE(house.until([] { return !line().empty(); }, 30));
    EXPECT_THAT(lines(), ElementsAre("boris: meanwhile"));

    engine::loop().pause(true);
    house.run(1);
    boris.writes("asleep");
    house.run(20);
    boris.writes("asleep, too");
    engine::loop().pause(false);
    EXPECT_THAT(lines(), ElementsAre("boris: asleep", "boris: asleep, too"));

    // A player who has pressed "Log out" may hand the device to somebody else.
    notify("late 3000 path=/session/user/logout times=1; write 1003 private");
    ASSERT_TRUE(house.until([] { return !line().empty(); }));
    session().shutdown();
    house.run(0.1);
    notify("write 1003 private, too");
    const auto seen = [this](auto until) {
        bool any = false;
        EXPECT_TRUE(house.until([&] { return any |= !line().empty(), until(); }));
        return any;
    };
    EXPECT_FALSE(seen([] { return !session().isOpen(); }));
    notify("write 1003 late");
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    EXPECT_FALSE(seen([] { return contact().hasMessages(); }));
    EXPECT_THAT(lines(), testing::IsEmpty());
}

}  // namespace
