// A table in play: its model, its seats on screen, and what its bar opens.
#include <fstream>

#include "core/ZQEventManager.h"
#include "engine/Button.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "game/table/TableTip.h"
#include "game/table/ZQMGameResult.h"
#include "game/table/ZQMGameUser.h"
#include "game/table/ZQVGameChat.h"
#include "game/table/ZQVGameChatModal.h"
#include "game/table/ZQVGameMenu.h"
#include "game/table/ZQVGamePlace.h"
#include "game/table/ZQVGamePlaceParts.h"
#include "game/table/ZQVGameVotes.h"
#include "game/table/ZQVSlidingSubView.h"
#include "localserver/Server.h"
#include "models/ZQMPlace.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "social/chat/ChatTabs.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/chat/ZQVContacts.h"
#include "tests/support/Finger.h"
#include "tests/support/Online.h"
#include "tests/support/TableGame.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

namespace {

// Puts a table's model, its view and the modals together, without a server that runs the game.
// SetUp() builds a table of three seats with a stranger in seat 2 and clones its view into the
// current scene. A test then calls watch() or play() to enter, drives the model or presses
// buttons, and reads the outcome from the seat states, the open modals, adapter.told and
// game->accepted. Flags such as game->runs are set by hand, before the model call that depends on
// them.
struct Table : Player {
    void SetUp() override {
        // The screen size is set before the base set-up and the templates, so that all that
        // follows is laid out for it.
        engine::deviceInfo().width = 1152;
        engine::deviceInfo().height = 2048;
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        TableGame::readTemplates();
        // A broken template stops the test here, before find() below relies on it.
        ASSERT_THAT(engine::templates::problems(), testing::IsEmpty());
        game = std::make_shared<TableGame>();
        game->m_table = std::make_shared<ZQMTable>("blackjack_sixdeck", 1, 1007);
        for (int seat = 1; seat <= 3; ++seat) game->m_table->m_places.push_back(std::make_shared<ZQMPlace>(seat));
        game->m_table->playerAdd(stranger, 2);
        engine::Object* scene = &ZQApplication::app()->navigator()->LastSceneInStack()->object();
        view = engine::templates::find("TableGame")->clone(scene);
        game->show(view, adapter);
        house.frame();
    }
    void TearDown() override {
        // The game is taken down before the view it was shown in. Both checks matter, because
        // SetUp() may have stopped early, and the view may already be gone with its scene.
        if (game) game->rootDestroy();
        game.reset();
        if (view) view->destroyNow();
        house.frame();
    }
    void watch() {
        // The join type is set before the model enters, here and in play().
        game->m_joinType = TableGame::watcherType;
        game->m_model->enterAsWatcher(game->context());
        house.frame();
    }
    void play() {
        game->m_table->playerAdd(ZQMUser::zqMe()->m_id(), 3);
        game->m_joinType = TableGame::playerType;
        // Has to name the same seat as playerAdd() above. With the stranger in seat 2, this leaves
        // seat 1 free.
        game->m_myPlace = 3;
        game->m_model->enterAsPlayer(game->context());
        house.frame();
    }
    // Markers count from 0 as in the names of the seat objects, while relativePlayerPlacer()
    // counts from 1: marker 0 asks for 1.
    static ZQVGamePlace* seat(const engine::Object* view, int marker) {
        return view->get<ZQVGame>()->relativePlayerPlacer(marker + 1);
    }
    // Gives the states in seat order as numbers. With seats 1 and 3 free and seat 2 taken, a
    // watcher gets "5 6 5 ".
    std::string seats() const {
        std::string text;
        for (const auto& place : game->m_model->m_places) text += fmt::format("{} ", static_cast<int>(place->m_state));
        return text;
    }
    // Calls the button directly, without going through the input. The waiting time after a modal,
    // which other tests check with acceptsPress(), therefore doesn't apply. The path has to exist
    // below modalPlace.
    static void press(const char* path) {
        auto* button = ZQVModalManager::manager()->modalPlace->findPath(path)->get<engine::Button>();
        button->clicked();
        button->click.call(button->object());
    }

    static constexpr std::int32_t stranger = 1001;
    QuietAdapter adapter;
    std::shared_ptr<TableGame> game;
    // The reference is weak, so TearDown() can tell whether the view still exists.
    engine::WeakRef<engine::Object> view;
};

}  // namespace

TEST_F(Table, LetsWatchersSitDownAndShowsOneselfInFront) {
    watch();
    const auto* table = view->get<ZQVGame>();
    ASSERT_EQ(table->m_places.size(), 3u);
    EXPECT_EQ(seats(), "5 6 5 ") << "free ones may be taken";
    auto* join = seat(view, 0)->m_placeBase->m_joinButton.get();
    ASSERT_TRUE(join->object().activeInTree() && join->interactable());
    join->clicked();
    // Marker 0 is seat 1 for a watcher, so the request names seat 1.
    EXPECT_EQ(adapter.told, "sit 1");

    game->m_model->leaveAsWatcher();
    EXPECT_TRUE(table->m_places.empty());
    // No frame passes between leaving and entering. The new seats must come out right even if
    // clean-up that waits for a frame hasn't happened yet.
    play();  // in the same frame
    ASSERT_EQ(table->m_places.size(), 3u);
    const auto* mine = dynamic_cast<const ZQVGamePlaceMy*>(table->placeMy());
    ASSERT_TRUE(mine);
    // The player holds seat 3 of the table but is shown in the first place on screen.
    EXPECT_EQ(mine->object().name(), "Place0");
    EXPECT_EQ(table->m_places.at(1)->object().name(), "Place1");
    EXPECT_FALSE(seat(view, 0)->m_placeBase->m_joinButton->object().active());
}

TEST_F(Table, NotifiesSeatsOfTurns) {
    play();
    auto& model = *game->m_model;
    game->runs = true;
    model.gameBegin(true);
    // Index 1 is seat 2, since the seats are numbered from 1. The turn offered to it changes its
    // state from 1 to 2 and leaves the other two alone.
    game->m_table->m_places[1]->m_running = true;
    model.turnOffer(model.placeById(2));
    EXPECT_EQ(seats(), "1 2 1 ");
    EXPECT_TRUE(model.placeById(2)->isTurn());

    // A copy of the pointer, because playerLeave() empties the seat's own one. The user is still
    // needed to check that its id was reset to 0.
    const auto leaving = model.placeById(2)->m_user;
    model.playerLeave(leaving, model.placeById(2));
    EXPECT_FALSE(model.placeById(2)->m_user);
    EXPECT_FALSE(model.placeById(2)->isOccupy());
    EXPECT_EQ(leaving->m_id(), 0);
    model.playerEnter(std::make_shared<ZQMGameUser>(1002), model.placeById(2));
    EXPECT_EQ(model.placeByUserId(1002), model.placeById(2)) << "a seat that was left takes the next player";

    // Each pair leads from the old seat to the new one: the player goes from 3 to 1, and user 1002
    // from 2 to 3.
    const PlaceOrder order{{1, 2}, {2, 3}, {3, 1}};
    model.placeOrder(&order);
    EXPECT_EQ(game->m_myPlace, 1);
    EXPECT_EQ(model.placeById(3)->m_user->m_id(), 1002);
}

TEST_F(Table, TheMenuTogglesAndLeavingARunningGameIsAsked) {
    play();
    auto* modals = ZQVModalManager::manager();
    game->eventSend("/event/game/info", "info");
    ASSERT_TRUE(modals->isModal<ZQVGameMenu>());
    // The same event that opened the menu closes it.
    game->eventSend("/event/game/info", "info");
    house.frame();
    EXPECT_EQ(modals->modalCount(), 0);
    view->setActive(false);
    game->eventSend("/event/game/info", "info");
    EXPECT_EQ(modals->modalCount(), 0) << "another scene covers the table";
    view->setActive(true);
    // A message from the table doesn't keep the menu from opening.
    TableTip::showText(*view->get<ZQVGame>(), "No chips left");
    house.run(0.2);
    game->eventSend("/event/game/info", "info");
    ASSERT_TRUE(modals->isModal<ZQVGameMenu>());
    // The count of 0 afterwards shows that the message, too, is gone and not waiting below the
    // menu.
    modals->modalGet<ZQVGameMenu>()->onHardBackButtonPress();
    EXPECT_EQ(modals->modalCount(), 0);
    TableTip::showText(*view->get<ZQVGame>(), "No chips left");
    modals->modalGet<TableTip>()->onHardBackButtonPress();
    EXPECT_EQ(modals->modalCount(), 0);

    view->get<ZQVGame>()->exit();
    EXPECT_EQ(adapter.told, "drop") << "nothing runs";
    adapter.told.clear();
    // With a game running, exit() has to ask first, so adapter.told stays empty until there is an
    // answer.
    game->runs = true;
    game->m_model->gameBegin(true);
    view->get<ZQVGame>()->exit();
    ASSERT_TRUE(modals->isModal<ZQVGameVoteExit>());
    // The question is hidden before it has appeared. Nothing may stay behind that would take the back key.
    view->get<ZQVGame>()->modalHideAll();
    EXPECT_EQ(modals->modalCount(), 0);
    view->get<ZQVGame>()->exit();
    house.run(0.3);
    EXPECT_TRUE(modals->modalGet<ZQVGameVoteExit>()->isShowModal());
    // Both positions are read while the question is open, because its objects are gone once it has
    // timed out.
    const engine::Rect frame = modals->modalPlace->findPath("ZQVGameVoteExit/Frame")->transform().bounds();
    const engine::Vec2 yes = modals->modalPlace->findPath("ZQVGameVoteExit/buttonOk")->transform().bounds().center();
    ASSERT_TRUE(house.until([&] { return modals->modalCount() == 0; }, 10));
    EXPECT_EQ(adapter.told, "") << "silence is a no";
    EXPECT_FALSE(engine::input().acceptsPress(yes)) << "a yes that comes too late places no bet";
    EXPECT_TRUE(engine::input().acceptsPress({yes.x, frame.y - 20})) << "the table goes on beside it";
    // The spot where the yes button was is still blocked after 0.8 seconds and free again after
    // 1.3. The point beside the frame was free at once.
    house.run(0.8);
    EXPECT_FALSE(engine::input().acceptsPress(yes));
    house.run(0.5);
    EXPECT_TRUE(engine::input().acceptsPress(yes));
    view->get<ZQVGame>()->exit();
    house.run(0.3);
    press("ZQVGameVoteExit/buttonOk");
    EXPECT_EQ(adapter.told, "drop");
}

/// Places for bets may lie below all these buttons. Once the menu is closed, presses there soon count, even without a
/// pause. After an answer, or after the switch to watching, the player has to pause first.
TEST_F(Table, PressesAfterAQuestionPlayNothing) {
    play();
    game->runs = true;
    game->m_model->gameBegin(true);
    // The flag tells whether a press 1.3 seconds after the tap counts, although there was another
    // press at 0.7 seconds.
    const struct {
        const char* button;
        bool isHeard;
    } cases[] = {
        {"ZQVGameMenu/CloseButton", true}, {"ZQVGameVoteExit/buttonCancel", false}, {"ZQVGameMenu/WatchButton", false}};
    for (const auto& [button, isHeard] : cases) {
        SCOPED_TRACE(button);
        if (std::string_view(button).starts_with("ZQVGameMenu"))
            game->eventSend("/event/game/info", "info");
        else
            view->get<ZQVGame>()->exit();
        house.run(1);
        // The position is taken before the tap, since the button disappears with its modal.
        const auto at = finger::middle(*engine::Steps::find(button).at(0));
        ASSERT_EQ(house.steps(fmt::format("tap {}", button)), "");
        house.run(0.7);
        EXPECT_EQ(ZQVModalManager::manager()->modalCount(), 0);
        EXPECT_FALSE(engine::input().acceptsPress(at));
        // This early press plays nothing. After the close button it doesn't prolong the wait. In
        // the other two cases the wait starts anew, so 0.6 seconds later presses are still
        // refused, and 1.6 seconds later they count.
        engine::input().press(0, at);
        engine::input().release(0, at);
        house.run(0.6);
        EXPECT_EQ(engine::input().acceptsPress(at), isHeard);
        house.run(1);
        EXPECT_TRUE(engine::input().acceptsPress(at));
    }
}

TEST_F(Table, ResultsLeadToTheNextRoundAndTheNextGame) {
    play();
    auto& model = *game->m_model;
    const auto me = ZQMUser::zqMe();
    auto* modals = ZQVModalManager::manager();
    const auto row = [&](const char* path) { return modals->modalPlace->findPath(path)->get<engine::Text>()->text(); };
    // The result rows take their nicks from this map by user id, so it has to be filled before the
    // results are shown.
    view->get<ZQVGame>()->m_users = {{me->m_id(), "Anna"}, {stranger, "Boris"}};
    model.gameBeginOffer();
    house.run(10.5);
    EXPECT_EQ(modals->modalCount(), 0);
    EXPECT_EQ(adapter.told, "drop") << "silence is a no";

    game->runs = true;
    model.gameBegin(true);
    auto round = ZQMGameRoundResult::result();
    // The stranger is added first, yet Anna is expected in the first row and the stranger's 3 in
    // the second. The order of adding doesn't decide the order of the rows.
    round->add(zqUser(stranger), 3, "", 5, "");
    round->add(me, 12, "", 20, "");
    model.roundEnd(round);
    house.run(0.3);
    EXPECT_EQ(row("ZQVGameRoundResult/Row1/Nick"), "Anna");
    EXPECT_EQ(row("ZQVGameRoundResult/Row2/First/Figure"), "3");
    // The button to go on stays hidden until the next round is offered, as the players may still
    // be reading the result.
    EXPECT_FALSE(modals->modalPlace->findPath("ZQVGameRoundResult/continueButton")->active());
    model.roundBeginOffer();
    EXPECT_TRUE(modals->modalPlace->findPath("ZQVGameRoundResult/continueButton")->active());
    // The wait is the same as for the game offer above, but the outcome is the opposite: an
    // unanswered round is accepted, an unanswered game is left.
    house.run(10.5);
    EXPECT_EQ(game->accepted, "round ") << "silence plays on";

    game->runs = false;
    auto result = std::make_shared<ZQMGameResult>();
    // The 50000 is shown as "500.00", in hundredths. The second figure is the difference of the
    // two ratings: 12.5 - 10.25 gives "+2.25", and 9 - 10 for the stranger gives "-1.00".
    result->add(me, 50000, 12.5, 10.25, "win", "");
    result->add(zqUser(stranger), -50000, 9, 10, "lose", "");
    model.gameEnd(result);
    house.run(0.3);
    EXPECT_EQ(row("ZQVGameResult/Row1/First/Figure"), "500.00");
    EXPECT_EQ(row("ZQVGameResult/Row1/Second/Word"), "+2.25");
    EXPECT_EQ(row("ZQVGameResult/Row2/Second/Word"), "-1.00");
    EXPECT_EQ(row("ZQVGameResult/Row3/First/Word"), "Left");
    model.gameBeginOffer();
    house.run(0.3);
    press("ZQVGameResult/playAgainButton2");
    // The log keeps the round accepted earlier by silence, so "game " is what the button added.
    EXPECT_EQ(game->accepted, "round game ");
}

TEST_F(Table, TheChatMayStandBesideIt) {
    engine::templates::read(R"(<use template="ZQVGameChatModal" name="SideChat" anchor="0.6 0 1 1" fill="0 0 0 144"/>)",
                            "SideChat");
    auto* table = view->get<ZQVGame>();
    auto* modals = ZQVModalManager::manager();
    // These settings come before play(), because the panel is expected to stand there as soon as
    // the player has entered.
    table->isChatPanel = true;
    table->gameChatModalPrefab = engine::Template<ZQVModal>("SideChat");
    table->gameChatButtonPrefab = engine::Template<engine::Button>("GameChatButton");
    play();
    ASSERT_TRUE(table->chatPanel());
    game->eventSend("/event/game/info", "info");
    EXPECT_TRUE(modals->isModal<ZQVGameMenu>()) << "it is not the one open modal";
    table->openGameMenu();

    // The chat panel is hidden and shown with the table.
    table->hideGame();
    EXPECT_FALSE(table->chatPanel());
    table->showGame();
    ASSERT_TRUE(table->chatPanel());
    EXPECT_TRUE(table->canOpenTopMenu());
    table->openTopMenu();
    EXPECT_TRUE(table->chatPanel()->topTab->active());
    table->openChatMenu();
    EXPECT_TRUE(table->chatPanel()->chatPage->active());
    // Once the player has closed the panel, hiding and showing the table must not bring it back.
    // Above, where it was open, it did return.
    table->chatPanel()->onCloseTouch();
    table->hideGame();
    table->showGame();
    EXPECT_FALSE(table->chatPanel());
    // The assignment yields the field itself, so unread is a reference that shows later changes
    // made by the chat.
    auto& unread = ZQApplication::app()->contact()->m_gameMessages = true;
    table->m_chatSubview->showSubview2();
    EXPECT_TRUE(table->chatPanel());
    EXPECT_FALSE(unread) << "whoever opens it reads it";
    table->chatPanel()->onCloseTouch();
    // The contacts have to be loaded from the server before a gift can be put among them.
    ASSERT_TRUE(house.until([] { return ZQApplication::app()->contact()->m_info; }));
    ZQApplication::app()->contact()->m_receiveGift[1] = std::make_shared<ZQContactMessage>();
    table->openChatMenu();
    EXPECT_TRUE(table->chatPanel()->m_tabs->isSwitchToContacts());

    // The small chat closes when the table opens another modal.
    modals->modalShow<ZQVGameChat>();
    game->runs = true;
    game->m_model->gameBegin(true);
    table->exit();
    EXPECT_FALSE(modals->isModal<ZQVGameChat>());
    EXPECT_TRUE(modals->isModal<ZQVGameVoteExit>());
}

TEST_F(Table, AnotherSceneHidesTheChatAndLeavesNoMail) {
    auto* table = view->get<ZQVGame>();
    // Here isChatPanel isn't set, so the chat opens on request. Hiding the table closes it for
    // good, and messages that came while it was open count as read.
    table->gameChatModalPrefab = engine::Template<ZQVModal>("ZQVGameChatModal");
    table->gameChatButtonPrefab = engine::Template<engine::Button>("GameChatButton");
    play();
    ASSERT_TRUE(table->canOpenChatMenu()) << "its layout has no place for the button, but the bar has one";
    table->openChatMenu();
    ASSERT_TRUE(table->chatPanel());
    auto& unread = ZQApplication::app()->contact()->m_gameMessages = true;
    table->hideGame();
    EXPECT_FALSE(table->chatPanel());
    EXPECT_FALSE(unread);
    table->showGame();
    EXPECT_FALSE(table->chatPanel());
}

TEST_F(Table, AGiftLeadsToWhoGaveItAndWhatWasSaidIsStillToBeRead) {
    auto* table = view->get<ZQVGame>();
    table->gameChatModalPrefab = engine::Template<ZQVModal>("ZQVGameChatModal");
    table->gameChatButtonPrefab = engine::Template<engine::Button>("GameChatButton");
    play();
    auto* contact = ZQApplication::app()->contact();
    ASSERT_TRUE(house.until([&] { return contact->m_info; }));
    house.server().control("write 1003 hello");
    // The message has to arrive before the chat is opened, so that the gift and the unread game
    // messages compete with a contact who has really written.
    ASSERT_TRUE(house.until([&] { return contact->hasMessages(); }));
    contact->m_receiveGift[1] = std::make_shared<ZQContactMessage>();
    contact->m_gameMessages = true;
    table->openChatMenu();
    EXPECT_TRUE(table->chatPanel()->m_tabs->isSwitchToContacts());
    house.run(1);
    // The text is sent without tapping the field first, so it arrives only if opening the contacts
    // gave the field the focus.
    engine::input().text("hello");
    house.run(1);
    EXPECT_EQ(table->chatPanel()->m_tabs->m_contacts->m_input->text(), "hello") << "who answers types at once";
    EXPECT_TRUE(contact->m_gameMessages);
    // The first opening led to the gift and left the game's messages unread. The second turns to
    // the game chat, and that is what marks them as read.
    table->openChatMenu();
    EXPECT_TRUE(table->chatPanel()->m_tabs->isSwitchToChat());
    EXPECT_FALSE(contact->m_gameMessages);
}

TEST_F(Table, AHundredVisitsLeaveNothingBehind) {
    // Counts the components below the view and the handlers signed up for one event. The frame
    // comes first, so that objects waiting to be destroyed are not counted.
    const auto count = [&] {
        house.frame();
        return std::pair(view->findAll<engine::Component>().size(),
                         ZQEventManager::manager()->eventSignCount("/event/game/info"));
    };
    // One visit is made before the first count, so what is created once and then kept doesn't look
    // like a leak.
    watch();
    game->m_model->leaveAsWatcher();
    const auto before = count();
    for (int visit = 0; visit < 100; ++visit) {
        watch();
        game->m_model->leaveAsWatcher();
    }
    EXPECT_EQ(count(), before);
}

TEST_F(Table, RulesAreRememberedWithoutTheirPassword) {
    auto& rules = *game->m_convention;
    rules.m_bet = 250000;
    rules.m_private = true;
    rules.m_password = "open <sesame>";
    const auto node = rules.saveConvention();
    // The node carries the password in percent encoding: the space becomes %20, and the angle
    // brackets %3C and %3E. What is written to disk is therefore up to storeConvention().
    EXPECT_EQ(node->attr("key"), "open%20%3Csesame%3E");
    rules.storeConvention(node);
    for (const auto& file : std::filesystem::recursive_directory_iterator(house.data()))
        if (file.is_regular_file()) {
            std::ifstream bytes(file.path());
            const std::string text(std::istreambuf_iterator<char>(bytes), {});
            // The search uses the middle of the password, which encoding leaves unchanged. It
            // would find the plain form as well as the encoded one.
            EXPECT_EQ(text.find("sesame"), std::string::npos) << file.path();
        }
    ZQMGameConvention next("blackjack_sixdeck"), other("roulette_european");
    // The rules are kept per game: the second convention, for another game, finds nothing to take
    // over.
    EXPECT_TRUE(next.useLast());
    EXPECT_EQ(next.m_bet, 250000);
    EXPECT_EQ(next.m_password, "open <sesame>");
    EXPECT_FALSE(other.useLast());
    // They are kept per user as well. With another user in the session, the same game has no last
    // rules.
    ZQApplication::app()->session()->m_user = 7;
    EXPECT_FALSE(next.useLast()) << "whoever plays here next doesn't know them";
}
