/*
 * Checks when the medal window may appear in a running client and how it goes away. A control line
 * makes the local server hand out an award, and the step finder tells whether the window's body is
 * on screen. The tests differ in what holds the medal back: a seat at a table, a text input in
 * use, a hidden window or a finger held down. The client advances while the house runs, so waits
 * are given in seconds of running.
 */
#include "social/chat/TournamentWin.h"

#include <SDL.h>

#include "engine/Input.h"
#include "engine/Screen.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "tests/support/TableHouse.h"

namespace {

// Written as a step, so it can stand alone or be spliced into a longer script. The giver, 1004, is
// also the key under which the last test looks up the award's card.
constexpr const char* medal = "server \"give 1004 award 23 price=900000 note=Roulette\"";

bool isMedalSeen() {
    return !engine::Steps::find("TournamentWin/Body").empty();
}
ZQContact& contact() {
    return *ZQApplication::app()->contact();
}

struct TournamentWinner : BlackjackHouse {
    // The window must be on screen, since its first match is taken unchecked. Frames run between
    // press and release so that the client handles them as two separate events.
    void press() {
        const engine::Vec2 at = engine::Steps::find("TournamentWin").at(0)->transform().bounds().center();
        engine::input().press(0, at);
        house.run(0.05);
        engine::input().release(0, at);
        house.run(0.05);
    }
};

TEST_F(TournamentWinner, SeesTheMedalOnceTheyHaveLeftTheTable) {
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait BlackjackPlayers_3 20\nready Box1/Felt\n" + medal +
                          "\nserver \"write 1004 Place 1 of 24\"\nexpect MessageToast/Body \"Place 1 of 24\""),
              "");
    house.run(3);
    EXPECT_FALSE(isMedalSeen()) << "the player wants to bet";
    EXPECT_FALSE(contact().hasAwards());
    ASSERT_EQ(house.steps(std::string(leave) + "\nwait ZQSRoom\ngone ZQSGame"), "");
    house.server().control("write 1004 Second");
    // Going frame by frame catches a toast that shows up even briefly before the medal.
    while (!isMedalSeen()) {
        ASSERT_FALSE(isSeen("MessageToast/Body")) << "the medal would hide it";
        house.frame();
    }
    EXPECT_TRUE(contact().hasAwards());

    // Presses on what was there a moment ago don't close the medal.
    for (int i = 0; i < 4; ++i) {
        press();
        house.run(0.2);
    }
    EXPECT_TRUE(isMedalSeen());
    house.run(1.3);
    press();
    house.run(0.5);
    EXPECT_FALSE(isMedalSeen());
    EXPECT_EQ(house.steps("expect MessageToast/Body \"Second\""), "");
}

TEST_F(TournamentWinner, SeesNoMedalWhileTyping) {
    ZQApplication::app()->navigator()->gotoScene("ZQSBugReport");
    ASSERT_EQ(house.steps("gone ZQSCategory\ntype ZQSBugReport/description \"It\""), "");
    ASSERT_EQ(house.steps(medal), "");
    house.run(8);
    EXPECT_FALSE(isMedalSeen());
    // An input can keep the focus after its text was sent.
    ASSERT_EQ(house.steps("type ZQSBugReport/description \"\""), "");
    // Emptying the input doesn't release the medal at once: it must stay away for 3 seconds and
    // then come within the next 2.
    house.run(3);
    EXPECT_FALSE(isMedalSeen());
    ASSERT_TRUE(house.until([] { return isMedalSeen(); }, 2));
    // The back key closes the medal and nothing else.
    house.run(2);
    ASSERT_EQ(house.steps("key back\ngone TournamentWin/Body 1\nwait ZQSBugReport 0"), "");
}

TEST_F(Player, SeesAMedalOnceTheWindowIsBack) {
    house.run(3);
    // SDL reads this variable when its video part starts, so it has to be set before the screen
    // opens.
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
    // The medal must not run out while the window is hidden. In the next test, 7 seconds in view
    // are enough to end it.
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
    // A broken connection makes the client catch up again, which must not add a second card to the
    // talk.
    house.server().control("drop");
    house.run(5);
    const auto& talk = contact().m_historyUser[1004];
    ASSERT_EQ(talk.size(), 1u);
    EXPECT_TRUE(talk[0]->m_award && !talk[0]->isUnread()) << "its card still stands in the giver's talk";
    EXPECT_FALSE(contact().hasAwards());
}

}  // namespace
