/*
 * Checks the two bars of the lobby for a player who is logged on: which news button shows, which
 * events the presses send, and how cash, rating, picture and status follow the session. The tests
 * write straight into the shared contact, session and user objects or send application events, let
 * the client run where a bar needs time, and then read what the bar shows. LobbyBars builds on
 * Player and adds a navigation bar and the contact that feeds it.
 */
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "localserver/Server.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavBarLobby.h"
#include "screens/ZQVToolBarLobby.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/profiles/ZQVAvatar.h"
#include "social/profiles/ZQVRating.h"
#include "tests/support/Online.h"

namespace {

struct LobbyBars : Player {
    void SetUp() override {
        // Stops here if the set-up of the base failed, since the lines below use the application
        // unchecked.
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        bar = engine::templates::find("NavBarLobby")->clone()->get<ZQVNavBarLobby>();
        contact = ZQApplication::app()->contact();
        contact->m_online = true;
        house.frame();
    }
    /// The names of the buttons for news that are shown.
    std::string news() const {
        // The names are joined without a separator, so two buttons shown at once match no expected
        // name. Each comparison thus also proves that no second button is lit.
        std::string shown;
        for (const engine::Button* button : {bar->awardsButton.get(), bar->GiftsButton.get(), bar->contactsButton.get(),
                                             bar->contactsButtonSimple.get()})
            if (button->object().active()) shown += button->object().name();
        return shown;
    }
    ZQVNavBarLobby* bar = nullptr;
    ZQContact* contact = nullptr;
};

// Awards go before gifts, and gifts before messages; hiding one uncovers the next. With no news at
// all contactsButtonSimple stands there, but once the messages are hidden by hand the place stays
// empty.
TEST_F(LobbyBars, OnePlaceShowsTheLatestNews) {
    const auto message = std::make_shared<ZQContactMessage>();
    EXPECT_EQ(news(), "contactsButtonSimple");
    // Messages from two users and the flag for game messages make the 3 expected below.
    contact->m_receiveUser = {{7, message}, {8, message}};
    contact->m_gameMessages = true;
    house.run(0.6);
    EXPECT_EQ(news(), "contactsButton");
    EXPECT_EQ(bar->mailText->text(), "3");
    // The badge around the number is enlarged while its news is fresh, so a scale above 1 means
    // that the bar treats it as new.
    const auto size = [](const ZQVNavBarLobby& of) { return of.mailText->object().parent()->transform().scale().x; };
    EXPECT_GT(size(*bar), 1) << "they have just come";
    // A second bar on the same contact, as another scene would have. It has to show the same 3 but
    // at normal size.
    auto* next = engine::templates::find("NavBarLobby")->clone()->get<ZQVNavBarLobby>();
    next->sceneOpen();
    house.run(0.6);
    EXPECT_EQ(next->mailText->text(), "3");
    EXPECT_EQ(size(*next), 1) << "which is no news in the next scene";
    contact->m_receiveGift[1] = contact->m_receiveAward[1] = message;
    house.run(0.6);
    EXPECT_EQ(news(), "awardsButton");
    // The next button has to appear at once, with no time run in between.
    bar->hideAwardButton();
    EXPECT_EQ(news(), "GiftsButton");
    EXPECT_EQ(bar->giftText->text(), "1");
    bar->turnOffGiftNotification();
    // The gifts are switched off first and the bar is opened again before the check, so the gift
    // must not return with the next scene.
    bar->sceneOpen();
    EXPECT_EQ(news(), "contactsButton");
    bar->hideMessageButton();
    EXPECT_EQ(news(), "");
}

TEST_F(LobbyBars, PressesBecomeWords) {
    recorder.listen("/event/navigator/navigation");
    using Bar = ZQVNavBarLobby;
    // Pointers to the methods let one loop press each button and compare the last recorded word.
    const std::pair<void (Bar::*)(), const char*> presses[] = {{&Bar::onContactsButtonPress, "contact"},
                                                               {&Bar::onAwardsButtonPress, "awards2"},
                                                               {&Bar::onGiftsButtonPress, "gifts2"},
                                                               {&Bar::onProfileButtonPress, "profile2"}};
    for (const auto& [press, word] : presses) {
        (bar->*press)();
        EXPECT_EQ(recorder.last, word);
    }
    // Empties the recorder, so that the list below holds the press in the game's bar and nothing
    // from the loop.
    recorder.take();
    recorder.listen("/event/game/info");
    engine::templates::find("NavBarGame")->clone()->get<ZQVNavBarGame>()->onInfoButtonPress();
    EXPECT_THAT(recorder.take(), testing::ElementsAre("/event/game/info=0"));
}

// Follows the cash through a game. Between start and end the events of the game set it, and
// updates of the session are ignored; afterwards the session counts again.
TEST_F(LobbyBars, TheToolBarShowsThePlayer) {
    auto* tools = engine::templates::find("ToolBarLobby")->clone()->get<ZQVToolBarLobby>();
    tools->sceneOpen(bar);
    EXPECT_EQ(tools->GetNickname(), "Anna");
    ZQMUser::zqMe()->m_rating(30);
    EXPECT_EQ(tools->ratingText->text(), "Level 1");
    const std::string cash = tools->GetCash();
    EXPECT_NE(cash, "");

    const auto send = [](const char* event, std::int64_t data) { ZQApplication::app()->eventSend(event, data); };
    // Differs from the cash shown so far, so an update that got through during the game would be
    // seen.
    session().m_balance = 123456;
    send("ZQ_EVENT_BALANCE_GAME_START", 0);
    for (const char* update : {"/event/session/balance/update", "/event/session/profile/update"}) {
        send(update, 0);
        EXPECT_EQ(tools->GetCash(), cash);
    }
    // Amounts are in hundredths: 5000 shows as 50.00. The -1 sent next is no amount but brings
    // back the balance of the session, 123456, as 1,234.56.
    send("ZQ_EVENT_BALANCE_GAME", 5000);
    EXPECT_EQ(tools->GetCash(), "50.00");
    send("ZQ_EVENT_BALANCE_GAME", -1);
    EXPECT_EQ(tools->GetCash(), "1,234.56");
    send("ZQ_EVENT_BALANCE_GAME_END", 0);
    session().m_balance = 0;
    send("/event/session/balance/update", 0);
    EXPECT_EQ(tools->GetCash(), "0.00");

    recorder.listen("/event/navigator/navigation");
    tools->disableBankButton();
    tools->onBankButtonPress();
    tools->onStatusButtonPress();
    tools->onProfileButtonPress();
    // Three presses leave a single event, as the bank button was disabled before.
    EXPECT_EQ(recorder.take().size(), 1u);

    // While nobody is logged on, the tool bar shows no player.
    const auto user = session().m_user;
    // The real user comes last, so the session is as before when the loop ends.
    for (const auto known : {0, user}) {
        session().m_user = known;
        // Switching the bar off and on makes it look at the session again; changing m_user alone
        // sends no event.
        tools->object().setActive(false);
        tools->object().setActive(true);
        EXPECT_EQ(tools->m_avatar->object().active(), known > 0);
        EXPECT_EQ(tools->m_rating->object().active(), known > 0);
    }
}

/// On a slow connection, the new picture comes after the player has left the profile.
TEST_F(LobbyBars, ANewPictureReachesTheToolBar) {
    auto* tools = engine::templates::find("ToolBarLobby")->clone()->get<ZQVToolBarLobby>();
    const auto shown = [&] { return tools->m_avatar->m_mainImage->overrideSprite(); };
    // Waits for the first picture. Otherwise its late arrival could pass for the change that the
    // push has to cause.
    ASSERT_TRUE(house.until([&] { return shown() != nullptr; }));
    const auto before = shown();
    house.server().control("push /lobby/avatar_refresh <user avatar=\"7\"/>");
    EXPECT_TRUE(house.until([&] { return shown() != before; }));
}

TEST_F(LobbyBars, AStatusFramesThePicture) {
    auto* tools = engine::templates::find("ToolBarLobby")->clone()->get<ZQVToolBarLobby>();
    // Sets the status, has the bar apply it and tells by the alpha of the frame's color whether
    // the frame can be seen.
    const auto frame = [&](std::int32_t status) {
        ZQMUser::zqMe()->m_status(status);
        tools->SetStatus();
        return tools->statusFrame->color().a > 0;
    };
    EXPECT_TRUE(frame(ZQMUser::statusVip));
    EXPECT_TRUE(tools->profileButton->pressedSprite);
    EXPECT_TRUE(frame(ZQMUser::statusPriveledge));
    // The VIP status checked before had set this sprite, so the change of status has to take it
    // away again, while the frame stays.
    EXPECT_FALSE(tools->profileButton->pressedSprite);
    EXPECT_FALSE(frame(ZQMUser::statusBlock));
}

}  // namespace
