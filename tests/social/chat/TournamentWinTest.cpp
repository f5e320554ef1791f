#include "social/chat/TournamentWin.h"

#include "engine/Input.h"
#include "social/chat/ZQContact.h"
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

TEST_F(TournamentWinner, SeesNoMedalAtAMachineNorWhileTyping) {
    ASSERT_EQ(house.steps("tap backButton\nwait ZQSLobby\ngone ZQSRoom"), "");
    ASSERT_NE(machines::enter(house, "slots_gusar"), "");
    ASSERT_EQ(house.steps(medal), "");
    house.run(3);
    EXPECT_FALSE(isMedalSeen());
    ASSERT_EQ(house.steps("tap backButton\nwait TournamentWin/Body\nexpect TournamentWin/Sum \"+9,000\""), "");
    house.run(5.2);
    EXPECT_TRUE(isMedalSeen());
    ASSERT_EQ(house.steps("gone TournamentWin/Body 0.5"), "");
    ZQApplication::app()->navigator()->gotoScene("ZQSBugReport");
    ASSERT_EQ(house.steps("gone ZQSCategory\ntap ZQSBugReport/description"), "");
    ASSERT_EQ(house.steps(medal), "");
    house.run(3);
    EXPECT_FALSE(isMedalSeen());
    engine::input().focus(nullptr);
    ASSERT_TRUE(house.until([] { return isMedalSeen(); }, 2));
    // The back key closes the medal and nothing else.
    house.run(2);
    ASSERT_EQ(house.steps("key back\ngone TournamentWin/Body 1\nwait ZQSBugReport 0"), "");
}

TEST_F(Player, SeesATournamentsMedalAtTheNextVisitAndNeverAgain) {
    const auto comeBack = [this] {
        session().shutdown();
        ASSERT_TRUE(house.until([] { return !session().isOpen(); }));
        ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
        ASSERT_TRUE(house.until([] { return session().isValid(); }));
    };
    house.run(3);
    ASSERT_EQ(house.steps(medal), "");
    comeBack();
    EXPECT_TRUE(house.until([] { return isMedalSeen(); }));
    house.run(6);
    EXPECT_FALSE(isMedalSeen());
    comeBack();
    EXPECT_FALSE(house.until([] { return isMedalSeen(); }));
}

}  // namespace
