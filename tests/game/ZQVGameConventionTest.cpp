/*
 * Taps and types through the screen where a blackjack table is created, checking when its create
 * button can be pressed and what it says, and then checks that a set of rules survives being saved
 * and loaded. The first test is one long course: each script starts from what the one before left
 * on the screen, so the order counts. The second works on two rule objects alone.
 */
#include "core/ZQData.h"
#include "engine/Button.h"
#include "engine/Steps.h"
#include "games/blackjack/ZQMBlackjackConvention.h"
#include "tests/support/Online.h"

namespace {

struct NewTable : Player {};

TEST_F(NewTable, IsNotLockedWithNothing) {
    ASSERT_EQ(house.steps("wait blackjack_sixdeck/iconCount 20\ntap blackjack_sixdeck\nwait ZQSRoom\ngone ZQSLobby\n"
                          "tap CreateButton\nwait BlackjackConvention 20\ngone ZQSRoom\nready createButton"),
              "");
    const auto* create = engine::Steps::find("createButton").at(0)->get<engine::Button>();
    ASSERT_EQ(house.steps("tap changePasswordToggle/Slider"), "");
    house.run(0.3);
    EXPECT_FALSE(create->interactable());
    EXPECT_EQ(house.steps("expect createButton \"a password\""), "");
    // Two spaces don't count as a password, so the button stays blocked.
    ASSERT_EQ(house.steps("type passwordInputField \"  \"\nsubmit"), "");
    house.run(0.3);
    EXPECT_FALSE(create->interactable());
    EXPECT_EQ(house.steps("type passwordInputField \"sesame\"\nready createButton\ntype passwordInputField \"\"\n"
                          "tap changePasswordToggle/Slider\nready createButton\nexpect createButton \"Open\"\n"
                          "tap passwordInputField\nexpect createButton \"a password\"\n"
                          "type passwordInputField \"thyme\"\nready createButton\nexpect createButton \"Open\"\n"
                          "server \"balance 100\"\nexpect createButton \"You need 20 chips\""),
              "");
}

TEST_F(NewTable, IsPlayedByTheRulesThatWereLaidDown) {
    ZQMBlackjackConvention rules("blackjack_sixdeck"), read("blackjack_sixdeck");
    // The bet is kept as twice this number: 5000 here is 10000 in the saved data and in m_bet.
    rules.setBets(5000);
    rules.m_timeBet = 60;
    rules.m_timeGame = 90;
    rules.m_hideBet = rules.m_onePlay = 1;
    const auto sent = rules.saveConvention();
    ASSERT_TRUE(read.loadConvention(sent));
    EXPECT_EQ(sent->attrInt("bet"), 10000);
    const auto told = [](const auto& r) {
        return std::tuple(r.m_bet, r.m_timeBet, r.m_timeGame, r.m_hideBet, r.m_onePlay);
    };
    EXPECT_EQ(told(read), std::tuple(10000, 60, 90, 1, 1));
}

}  // namespace
