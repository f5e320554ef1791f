#include "social/chat/TournamentWin.h"

#include <SDL.h>

#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/Toggle.h"
#include "slots/ZQVSlotAnims.h"
#include "slots/ZQWSlot.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "tests/support/Machines.h"
#include "tests/support/TableHouse.h"

namespace {

constexpr const char* medal = "server \"give 1004 award 23 price=900000 note=Roulette\"";

bool isMedalSeen() {
    return !engine::Steps::find("TournamentWin/Body").empty();
}
ZQContact& contact() {
    return *ZQApplication::app()->contact();
}

struct TournamentWinner : BlackjackHouse {
    void press() {
        const engine::Vec2 at = engine::Steps::find("TournamentWin").at(0)->transform().bounds().center();
        engine::input().press(0, at);
        house.run(0.05);
        engine::input().release(0, at);
        house.run(0.05);
    }
};

TEST_F(TournamentWinner, SeesTheMedalOnceNoChipsLieOnTheTable) {
    ASSERT_EQ(house.steps(std::string(sit) +
                          "\nwait BlackjackPlayers_3 20\nready Box1/Felt\ntap Box1/Felt\n"
                          "wait Box1/Bet/Coin3\n" +
                          medal),
              "");
    house.run(2);
    EXPECT_FALSE(isMedalSeen());
    EXPECT_FALSE(contact().hasAwards()) << "a mark would tell of it before";
    ASSERT_EQ(house.steps("server \"cards 7,20,5,6,12,4,2,9,22\"\ntap Buttons/deal\nready Buttons/stand\n"
                          "tap Buttons/stand"),
              "");
    while (!isMedalSeen() && model()->m_state != ZQMBlackjack::ZQBlackjackStateBet) house.frame();
    EXPECT_FALSE(isMedalSeen());
    ASSERT_TRUE(house.until([] { return isMedalSeen(); }, 2));
    EXPECT_TRUE(contact().hasAwards());

    // Presses of a player who goes on betting neither close the medal nor bet.
    for (int i = 0; i < 8; ++i) {
        press();
        house.run(0.3);
    }
    EXPECT_TRUE(isMedalSeen());
    house.run(1.3);
    press();
    house.run(0.5);
    EXPECT_FALSE(isMedalSeen());
    EXPECT_FALSE(model()->hasBet());
}

TEST_F(TournamentWinner, SeesTheMedalAtAMachineThatRests) {
    ASSERT_EQ(house.steps("tap backButton\nwait ZQSLobby\ngone ZQSRoom"), "");
    const std::string view = machines::enter(house, "slots_gusar");
    const auto& machine = *engine::Steps::find(view).at(0)->find<ZQWSlot>();
    machine.m_toggleAutospin->setOn(true);
    ASSERT_EQ(house.steps(medal), "");
    house.run(12);
    EXPECT_FALSE(isMedalSeen()) << "the machine plays by itself";
    machine.m_toggleAutospin->setOn(false);
    while (machine.isSpinOrStopping()) house.frame();
    machine.m_anims->m_greatWin->show(9000, 40, 4, 0);
    house.run(6.5);
    EXPECT_FALSE(isMedalSeen()) << "its own win is shown first";
    ASSERT_EQ(house.steps("wait TournamentWin/Body 15\nexpect TournamentWin/Sum \"+9,000\""), "");
    house.run(5.2);
    EXPECT_TRUE(isMedalSeen());
    EXPECT_EQ(house.steps("gone TournamentWin/Body 0.5"), "");
}

TEST_F(TournamentWinner, SeesNoMedalWhileTyping) {
    ZQApplication::app()->navigator()->gotoScene("ZQSBugReport");
    ASSERT_EQ(house.steps("gone ZQSCategory\ntype ZQSBugReport/description \"It\""), "");
    ASSERT_EQ(house.steps(medal), "");
    house.run(8);
    EXPECT_FALSE(isMedalSeen());
    // An input can keep the focus after its text was sent, as beside a table.
    ASSERT_EQ(house.steps("type ZQSBugReport/description \"\""), "");
    house.run(3);
    EXPECT_FALSE(isMedalSeen());
    ASSERT_TRUE(house.until([] { return isMedalSeen(); }, 2));
    // The back key closes the medal and nothing else.
    house.run(2);
    ASSERT_EQ(house.steps("key back\ngone TournamentWin/Body 1\nwait ZQSBugReport 0"), "");
}

TEST_F(Player, SeesAMedalOnceTheWindowIsBack) {
    house.run(3);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::deviceInfo().headless = false;
    ASSERT_TRUE(engine::Screen::open({"test", 1280, 800, false}));
    SDL_Window* window = SDL_GetWindowFromID(1);
    SDL_HideWindow(window);
    ASSERT_EQ(house.steps("server \"write 1003 hello\""), "");
    house.run(8);
    SDL_ShowWindow(window);
    EXPECT_EQ(house.steps("expect MessageToast/Body \"hello\"\ngone MessageToast/Body"), "");
    SDL_HideWindow(window);
    ASSERT_EQ(house.steps(medal), "");
    house.run(8);
    SDL_ShowWindow(window);
    ASSERT_TRUE(house.until([] { return isMedalSeen(); }, 2));
    SDL_HideWindow(window);
    house.run(8);
    EXPECT_TRUE(isMedalSeen());
    engine::Screen::close();
}

TEST_F(Player, SeesATournamentsMedalAtTheNextVisitAndNeverAgain) {
    const auto comeBack = [this] {
        session().shutdown();
        ASSERT_TRUE(house.until([] { return !session().isOpen(); }));
        ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
        ASSERT_TRUE(house.until([] { return session().isValid(); }));
    };
    house.run(3);
    engine::input().press(0, {1, 1});  // keeps it waiting
    ASSERT_EQ(house.steps(medal), "");
    house.run(1);
    engine::input().release(0, {1, 1});
    comeBack();
    EXPECT_TRUE(house.until([] { return isMedalSeen(); }));
    house.run(7);
    EXPECT_FALSE(isMedalSeen());
    comeBack();
    EXPECT_FALSE(house.until([] { return isMedalSeen(); }));
    house.server().control("drop");
    house.run(5);
    const auto& talk = contact().m_historyUser[1004];
    ASSERT_EQ(talk.size(), 1u);
    EXPECT_TRUE(talk[0]->m_award && !talk[0]->isUnread()) << "its card still stands in the giver's talk";
    EXPECT_FALSE(contact().hasAwards());
}

}  // namespace
