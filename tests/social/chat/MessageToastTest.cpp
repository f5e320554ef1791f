/*
 * Runs the app against a local server and checks which messages appear at the upper edge, in what
 * order and for how long. Messages come from server commands through notify(), or from Boris, a
 * second player with his own connection. The tests then let time pass through house and read the
 * text on screen with line() or lines(). Messages queue up behind the one shown, so a test reads
 * until the line is empty before it starts its next case.
 */
#include "social/chat/MessageToast.h"

#include <SDL.h>

#include "core/ZQCommon.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Screen.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "tests/localserver/Visitor.h"
#include "tests/support/Online.h"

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
    // Gives an empty string both when there is no such element and when its text is empty, so the
    // tests treat the two alike as nothing shown.
    static std::string line() {
        const auto found = engine::Steps::find("MessageToast/Body/text");
        return found.empty() ? "" : found[0]->get<engine::Text>()->text();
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
        // The text is URL-encoded because it stands inside a quoted attribute, where quotes and
        // line breaks would not survive.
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
    // The two waits close in on five seconds: after 4.8 the text must still be there, after 5.2 it
    // must be gone.
    house.run(4.8);
    EXPECT_EQ(line(), "Rada: <b>Hi</b>");
    house.run(0.4);
    EXPECT_EQ(line(), "");

    // A writer whose name isn't known yet holds up no other message.
    notify("late 12000 path=/user/info/list times=1; write 1005 late; write 1003 one; write 1003 two");
    EXPECT_THAT(lines(), ElementsAre("Rada: one", "Rada: two"));
    // Rada's two messages take about ten seconds and this call waits up to three more, so Lev's
    // message has to turn up in that span.
    EXPECT_THAT(lines(), ElementsAre("Lev: late"));

    // Only lists are left out.
    Boris boris(house);
    // The numbered lines after the colon are cut and the colon becomes "…". In the next message no
    // list follows, so the colon stays and the line break becomes a space.
    boris.writes("Place 3 of 9. Roulette:\n1. Anna: 700\n2. Lev: 500");
    boris.writes("A question:\nare you coming?");
    EXPECT_THAT(lines(), ElementsAre("boris: Place 3 of 9. Roulette…", "boris: A question: are you coming?"));
}

TEST_F(News, OfWhatComesAtOnceShowsEverything) {
    notify(
        "write 1003 Hello; give 1004 award 21 note=first; give 1004 award 22 note=second; give 1004 award 23 "
        "note=third; give 1004 award 24; give 1004 gift 1");
    // An award with a note shows the note; award 24 has none and shows its title.
    EXPECT_THAT(lines(), ElementsAre("Rada: Hello", "Award: first", "Award: second", "Award: third", "Award: Legend",
                                     "A gift from Anna: Red rose"));
    // Four awards and one gift make five entries. The greeting came from 1003 and isn't counted
    // here.
    EXPECT_EQ(contact().m_historyUser[1004].size(), 5u);
}

TEST_F(News, TellsOfAMedalOnceTheGameHasShownTheWin) {
    notify("rating 54 1 1500; rating 54 1 1501; rating 54 1 1502");
    ASSERT_TRUE(house.until([] { return contact().m_awards.contains("92"); }));
    // The medal has already arrived, yet nothing may show for four seconds. lines() then grants
    // three more for it to appear.
    house.run(4);
    EXPECT_EQ(line(), "");
    EXPECT_THAT(lines(), ElementsAre("Award: First wins"));
    notify("rating 54 1 1503");
    house.run(5);
    EXPECT_THAT(lines(), testing::IsEmpty()) << "he has it";

    // There is no medal with the number 0.
    contact().notifyAddAwards({"10", "0"});
    EXPECT_TRUE(house.until([] { return contact().m_awards.contains("10"); }));
    house.run(4);
    EXPECT_THAT(lines(), ElementsAre("Award: Jackpot"));
}

TEST_F(News, OfAStrangerLeavesWhatIsPressedFree) {
    engine::deviceInfo().width = 1080;
    engine::deviceInfo().height = 1728;
    Boris boris(house);
    const auto expectFree = [&](std::initializer_list<const char*> controls) {
        // Every line break becomes one space, so the blank line leaves two before "three". The 300
        // letters make the text too long to show whole, which tests a long body against the
        // controls.
        boris.writes("one\ntwo\n\nthree" + std::string(300, 'w'));
        ASSERT_TRUE(house.until([] { return !line().empty(); }));
        EXPECT_THAT(line(), testing::AllOf(testing::StartsWith("boris: one two  threewww"), testing::EndsWith("w…")));
        house.run(1);
        const auto bounds = [](const char* name) { return engine::Steps::find(name).at(0)->transform().bounds(); };
        for (const char* control : controls)
            EXPECT_FALSE(bounds("MessageToast/Body").overlaps(bounds(control))) << control;
        // The next call must start with an empty line, or it would measure this message again.
        ASSERT_TRUE(house.until([] { return line().empty(); }));
    };
    expectFree({"backButton", "contactsButton", "infoButton", "NewsCell"});
    ASSERT_EQ(house.steps("tap slots_d3avozivo\nwait Match3Window 20\ngone ZQSLobby\nready buttonStart"), "");
    expectFree({"Match3Window/backButton", "Match3Window/Board"});
}

TEST_F(News, WaitsWhereABoardBeginsAtTheUpperEdge) {
    engine::deviceInfo().width = 1280;
    engine::deviceInfo().height = 800;
    ASSERT_EQ(house.steps("tap slots_d3avozivo\nwait Match3Window 20\ngone ZQSLobby\ntap buttonStart"), "");
    notify("write 1004 Hello");
    // Nothing shows within three seconds, but the message is kept: it appears below, once the game
    // window is gone.
    EXPECT_THAT(lines(), testing::IsEmpty());
    // The note that the game is waiting stands in the same place, and stays.
    ASSERT_EQ(house.steps("tap Match3Window/backButton\nwait ResumeHint\ngone Match3Window\ngone ResumeHint/body 1"),
              "");
    EXPECT_THAT(lines(), ElementsAre("Anna: Hello"));
    // The hint's body was gone while the message could be read, and it has to come back within a
    // second.
    EXPECT_EQ(house.steps("wait ResumeHint/body 1"), "");
    ASSERT_EQ(house.steps(R"(
        tap slots
        wait ZQSCategory
        gone ZQSLobby
        tap slots_pirates
        wait SlotsPirates 20
        gone ZQSCategory
        tap btnInfo
        wait Pays/Frame)"),
              "");
    notify("write 1004 Pays");
    EXPECT_THAT(lines(), testing::IsEmpty());
    ASSERT_EQ(house.steps("tap Pays/Close\ngone Pays"), "");
    EXPECT_THAT(lines(), ElementsAre("Anna: Pays"));
    // The bonus is ordered before the spin, since the spin has to lead to SlotChests.
    ASSERT_EQ(house.steps(R"(
        server "bonus 3"
        ready btnSpin
        tap btnSpin
        wait SlotChests 20
        ready SlotChests/Place2/Box)"),
              "");
    notify("write 1004 Again");
    EXPECT_THAT(lines(), testing::IsEmpty());
}

TEST_F(News, WaitsWhileTheWindowIsHidden) {
    // SDL reads this variable when its video part starts, so it must be set before the screen is
    // opened.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::deviceInfo().headless = false;
    ASSERT_TRUE(engine::Screen::open({"test", 1280, 800, false}));
    SDL_Window* window = SDL_GetWindowFromID(1);
    SDL_HideWindow(window);
    notify("write 1003 hello");
    // Eight seconds is longer than a message stays up. If its time ran while the window is hidden,
    // nothing would be left to read afterwards.
    house.run(8);
    SDL_ShowWindow(window);
    EXPECT_THAT(lines(), ElementsAre("Rada: hello"));
    engine::Screen::close();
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
    // Rada's "two" is dropped when its turn comes, and "three" follows without an empty frame,
    // which would have ended the list.
    EXPECT_THAT(lines(), ElementsAre("Anna: one", "Anna: three"));
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);

    // The player ignores Lev while his first message is shown.
    notify("write 1005 psst; write 1005 hey");
    ASSERT_TRUE(house.until([] { return line() == "Lev: psst"; }));
    contact().send(
        ZQContactMessage::message("", ZQContactMessage::typeUserIgnoreAdd, "", ZQMUser::zqUser(1005), "", ""));
    // The ignore takes down the text on screen at once, and "hey" doesn't take its place.
    house.run(0.1);
    EXPECT_EQ(line(), "");
}

TEST_F(News, ReportsAReconnectButNoLogon) {
    Boris boris(house);
    boris.writes("before");
    EXPECT_THAT(lines(), ElementsAre("boris: before"));
    notify(fmt::format("drop user={}", session().id()));
    // The server handles the drop before Boris writes, so his message falls into the time without
    // a connection.
    house.server().poll();
    boris.writes("meanwhile");
    ASSERT_TRUE(house.until([] { return !line().empty(); }, 30));
    EXPECT_THAT(lines(), ElementsAre("boris: meanwhile"));

    engine::loop().pause(true);
    house.run(1);
    boris.writes("asleep");
    // Both messages are written during the pause, twenty seconds apart, and must still show in
    // order after it.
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
    // Tells whether any text showed up before the condition came true. The comma makes the line be
    // read on every check, the last one included.
    const auto seen = [this](auto until) {
        bool any = false;
        EXPECT_TRUE(house.until([&] { return any |= !line().empty(), until(); }));
        return any;
    };
    EXPECT_FALSE(seen([] { return !session().isOpen(); }));
    // Written while nobody is logged on, so it arrives with the logon and must show up in
    // contact() but not on screen.
    notify("write 1003 late");
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    EXPECT_FALSE(seen([] { return contact().hasMessages(); }));
    EXPECT_THAT(lines(), testing::IsEmpty());
}

}  // namespace
