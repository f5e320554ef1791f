/*
 * Drives the lobby and its categories against a local server and checks where tiles, the back
 * button and the back key lead. The fixture waits for the lobby after the logon, and a second one
 * goes on to the question that comes before a download. Tests put a tree of their own into the
 * navigator's data with `read`, press tiles and move time on with `house.run` or `house.until`.
 * Then they compare the name of the newest scene, which may still be the old one if too little
 * time has passed.
 */
#include "screens/ZQSCategory.h"

#include "app/ZQConfig.h"
#include "app/ZQVRoot.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Layout.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "localserver/Server.h"
#include "models/ZQMCategory.h"
#include "models/ZQMRoom.h"
#include "screens/ZQSGame.h"
#include "screens/ZQSLobby.h"
#include "screens/ZQVCategoryCell.h"
#include "screens/ZQVExitGame.h"
#include "screens/ZQVModalExit.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQAssetStorage.h"
#include "services/ZQVGameStorage.h"
#include "tests/support/Bundles.h"
#include "tests/support/Finger.h"
#include "tests/support/Online.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVNavBarBase.h"

namespace {

struct Lobby : Player {
    void SetUp() override {
        engine::input().press(0, {});  // the last press of an earlier test in this process may have been "Back"
        engine::input().release(0, {});
        // A fatal failure in the base only leaves the base's own function. The macro stops here as
        // well, before the navigator is used.
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        navigator = ZQApplication::app()->navigator();
        // The lobby can be the newest scene while its animation still plays, so both conditions
        // are needed before a test may press anything.
        ASSERT_TRUE(house.until([&] { return sceneIs("ZQSLobby") && navigator->noAnimPlaying(); }));
        lobby = dynamic_cast<ZQSLobby*>(navigator->LastSceneInStack());
        ZQApplication::app()->m_launchCount = 2;  // not a new player, who would be welcomed
    }
    std::string sceneName() { return navigator->m_layouts.back()->object().name(); }
    bool sceneIs(std::string_view name) { return sceneName() == name; }
    /// Opens the lobby anew with these nodes in the navigator's data. Returns the tree that it has read.
    std::shared_ptr<ZQMCategory> read(const std::string& spaces) {
        // The lobby keeps its tree in this static member and reads the data only when there is
        // none. It has to be cleared before the scene opens, or the old tree would stay.
        ZQSLobby::s_lobby = nullptr;
        navigator->m_data = zqDataFromString("<data><universal>" + spaces + "</universal></data>");
        navigator->gotoSceneNoAnim("ZQSLobby");
        return ZQSLobby::s_lobby;
    }
    // Looks at the scene that is on top now, so it also works in a category. Throws when there is
    // no tile with that key, and must not be called while another kind of scene is on top.
    ZQVCategoryCell* cell(const std::string& key) { return scene()->m_menuElems.at(key); }
    ZQSCategory* scene() { return dynamic_cast<ZQSCategory*>(navigator->LastSceneInStack()); }
    void press(const std::string& key) {
        // Calls the tile directly, past the input and whatever may cover the tile. The half second
        // gives the next scene time to open.
        cell(key)->onButtonPress();
        house.run(0.5);
    }
    /// Presses where all scenes have the back button. The next press can follow `gap` seconds after this one.
    void pressBack(float gap) {
        // The place is taken from the lobby's own bar, even while another scene lies over it. The
        // press itself takes 0.05 seconds of the gap, so a gap of 0.2 leaves 0.15 to wait, and a
        // gap must not be shorter than the press.
        const auto back = finger::middle(lobby->m_layout->find<ZQVNavBarBase>()->backButton->object());
        engine::input().press(0, back);
        house.run(0.05);
        engine::input().release(0, back);
        house.run(gap - 0.05f);
    }
    ZQVNavigator* navigator = nullptr;
    // Set once in SetUp. Opening the lobby again, as `read` does, doesn't change this pointer, so
    // tests that do so go through `cell` and `scene`.
    ZQSLobby* lobby = nullptr;
};

TEST_F(Lobby, TheTreeIsReadFromTheNavigatorsData) {
    // Of all these nodes, just "cards" may end up in the root's order. The point "early" comes
    // before its house, the second "cards" must not replace the title of the first, "nowhere" was
    // never declared, and the others are of no use here or lack what their kind needs.
    const auto root = read(R"(<space type="point" virt="main.early" title="early"/>
        <space type="house" virt="main" absl="main" title="main"/>
        <space type="point" virt="main.cards" title="cards"/> <space type="point" virt="main.cards" title="again"/>
        <space type="room" virt="main.cards.one" absl="blackjack_sixdeck.1"/>
        <space type="room" virt="main.nowhere.one" absl="roulette_europe.1"/>
        <space type="bank" virt="main.shut" test="yes"/> <space type="script" virt="main.web"/>
        <space type="quick" virt="main.quick"/> <space/> <space type="room" virt="main.odd"/>)");
    EXPECT_EQ(root->m_title, "main");
    EXPECT_THAT(root->m_order, testing::ElementsAre("cards"));
    EXPECT_EQ(root->subcategoryFind("cards")->m_title, "cards");
    EXPECT_EQ(root->allRooms().front()->m_path, "/blackjack_sixdeck/1");
    // Opened without clearing the tree first, the lobby must not add the same nodes a second time.
    navigator->gotoSceneNoAnim("ZQSLobby");
    EXPECT_EQ(root->m_order.size(), 1u);
}

TEST_F(Lobby, WithoutASessionItLeadsToTheEntrance) {
    navigator->gotoSceneNoAnim("ZQSHelp");
    // The help stays open without a session. Only the way back to the lobby finds that there is
    // none and leads to the entrance.
    session().close();
    house.run(1);
    EXPECT_TRUE(sceneIs("ZQSHelp"));
    navigator->sceneBack(false);
    house.run(1);
    EXPECT_EQ(sceneName(), "ZQSEnter");
    EXPECT_TRUE(navigator->noAnimPlaying());
}

TEST_F(Lobby, PressingBackRepeatedlyStaysInTheLobby) {
    auto* modals = ZQVModalManager::manager();
    // Puts two scenes over the lobby and presses back until the lobby is reached. The limit of 20
    // presses ends the loop if a scene doesn't give way. A question left from the round before is
    // hidden first, since it would take the presses.
    const auto comeBack = [&](float gap) {
        modals->modalHide<ZQVModalExit>(true);
        for (const char* scene : {"ZQSHelpTopic", "ZQSBank"}) navigator->gotoSceneNoAnim(scene);
        house.run(1);
        for (int i = 0; i < 20 && !sceneIs("ZQSLobby"); ++i) pressBack(gap);
    };
    for (const float gap : {0.2f, 0.4f}) {
        comeBack(gap);
        // Goes on pressing in the lobby for about two seconds, like somebody who hasn't noticed
        // where he is. Counting starts at one gap because the last press of `comeBack` has already
        // used that much time.
        for (float since = gap; since < 2; since += gap) pressBack(gap);
        house.run(3);
        ASSERT_TRUE(sceneIs("ZQSLobby") && session().isLogon()) << gap;
    }
    for (const float gap : {1.2f, 2.5f}) {
        // With more than a second between presses, the next one is meant for the lobby. It brings
        // up the question and still doesn't end the session by itself.
        comeBack(gap);
        pressBack(gap);
        ASSERT_TRUE(session().isLogon() && modals->isModal<ZQVModalExit>()) << "slow presses lead to a question";
    }
    modals->modalHide<ZQVModalExit>(true);
    house.run(5);  // long enough to see that this is the lobby
    pressBack(0.2f);
    EXPECT_TRUE(house.until([&] { return !sceneIs("ZQSLobby"); }));
}

TEST_F(Lobby, ATilePressedOnTheWayBackOpensNothing) {
    for (const float gap : {0.1f, 0.2f, 0.3f, 0.4f}) {
        navigator->gotoSceneNoAnim("ZQSHelpTopic");
        house.run(3);
        // The tile's place is read while the help topic still covers it, because the second press
        // has to land there shortly after the way back has begun.
        const auto tile = finger::middle(lobby->m_menuElems.at("blackjack_sixdeck.1")->object());
        pressBack(gap);
        engine::input().press(0, tile);
        house.run(0.05);
        engine::input().release(0, tile);
        house.run(gap - 0.05f);
        pressBack(gap);
        house.run(3);
        ASSERT_TRUE(session().isLogon() && sceneName() != "ZQSLogonLast") << gap;
        // Brings the next gap to the same start, whatever scene the presses have led to.
        navigator->scenePopTo({"ZQSLobby"});
        house.run(1);
    }
}

TEST_F(Lobby, TheExitWorksRightAfterALogon) {
    // No other scene was left here, so a press after 0.3 seconds already counts, unlike one that
    // follows a way back.
    house.run(0.3);
    pressBack(0.2f);
    EXPECT_TRUE(house.until([&] { return !sceneIs("ZQSLobby"); }));
}

TEST_F(Lobby, CountsComeWithAnswersAndPushes) {
    // A tile says "0" until the first answer has come. The total must then change again without
    // any request from this test.
    ASSERT_TRUE(house.until([&] { return cell("blackjack_sixdeck.1")->count->text() != "0"; }));
    const std::string before = lobby->m_playersCount->text();
    EXPECT_TRUE(house.until([&] { return lobby->m_playersCount->text() != before; }, 20));

    // Only the number right after the colon is shown and added up: 5 + 6 gives 11 for the slots,
    // and 12 more give 23 in all. The entry without a colon has to be skipped without harm to the
    // rest.
    std::vector<std::string> counts{"roulette_europe.1:12,3", "slots_gusar.1:5", "slots_pirates.1:6", "nonsense"};
    // All rooms not listed above are set to 0, as their earlier counts would otherwise remain in
    // the total. The 9 after the comma would show up there if it were counted.
    for (const auto& room : lobby->m_category->allRooms())
        if (const std::string key = room->path(".");
            !testing::Matches(testing::Contains(testing::StartsWith(key)))(counts))
            counts.push_back(key + ":0,9");
    const auto nameAt = [&] { return cell("blackjack_sixdeck.1")->Name->object().transform().bounds().y; };
    const float crowded = nameAt();
    lobby->updateInfo(counts);
    house.frame();
    EXPECT_EQ(nameAt(), crowded) << "its name moves when everybody has left";
    EXPECT_EQ(cell("roulette_europe.1")->count->text(), "12");
    EXPECT_EQ(cell("slots")->count->text(), "11");
    EXPECT_FALSE(cell("blackjack_sixdeck.1")->iconCount->active());
    EXPECT_THAT(lobby->m_playersCount->text(), testing::EndsWith(" 23"));

    // The lobby below a category still updates the counts of its own rooms.
    EXPECT_EQ(house.server().control("late 500 path=/lobby/point_info"), "ok\n");
    press("slots");
    ASSERT_TRUE(sceneIs("ZQSCategory"));
    // The answer for the category is held back, so this 5 stems from the counts that the lobby was
    // given above.
    EXPECT_EQ(cell("slots_gusar.1")->count->text(), "5");
    navigator->sceneBack(true);
    EXPECT_TRUE(house.until([&] { return cell("blackjack_sixdeck.1")->count->text() != "0"; }));
}

TEST_F(Lobby, TilesLeadWhereTheirKindSays) {
    // In these trees a tile is found by the last part of `virt`, but one that stands for a room by
    // its `absl`, as "slots_gusar.1" below.
    const auto show = [&](const std::string& type, const std::string& name = "x") {
        read(fmt::format(R"(<space type="house" virt="main" title="main"/>
            <space type="{}" virt="main.slots_gusar" absl="{}" icon="a/b/gift.png" mask="1"/>)",
                         type, name));
    };
    const std::tuple<const char*, const char*, const char*> ways[] = {
        {"top", "x", "ZQSTop"},     {"bank", "x", "ZQSBank"},      {"help", "x", "ZQSHelpTopic"},
        {"tunnel", "x", "ZQSGame"}, {"point", "x", "ZQSCategory"}, {"point", "pointsget", "ZQSLobby"}};
    for (const auto& [type, name, leads] : ways) {
        show(type, name);
        // Counted after `show`, which opens a scene itself.
        const int scenes = navigator->sceneCount();
        press("slots_gusar");
        EXPECT_EQ(sceneName(), leads) << type;
        // One side is made a std::string so that the texts are compared and not the pointers. The
        // point "pointsget" adds no scene, as it opens a window over the lobby.
        EXPECT_EQ(navigator->sceneCount() - scenes, leads == std::string("ZQSLobby") ? 0 : 1);
        navigator->scenePopTo({"ZQSLobby"});
    }
    EXPECT_TRUE(ZQVModalManager::manager()->isModal("ZQVModalPointsget"));

    session().m_guest = true;
    show("bank");
    press("slots_gusar");
    EXPECT_TRUE(ZQVModalManager::manager()->isModal("ZQVModalEnter"));
    // One short of 2500, the least that a table asks for here. The scene names that limit in chips
    // of 100: 25.
    session().m_balance = 2499;
    show("tunnel_room", "slots_gusar.1");
    press("slots_gusar.1");
    EXPECT_EQ(sceneName(), "ZQSBalance");
    EXPECT_EQ(house.steps("expect ZQSBalance \"25 chips\""), "");
}

TEST_F(Lobby, EveryTileHasOneNameInView) {
    // Both texts are filled in either way, and just one of them can be seen. The name is hidden by
    // making its object inactive, the caption by an alpha of 0, which is why the bool is compared
    // with a colour.
    const auto named = [&](const char* key, const char* name, bool captioned = false) {
        const ZQVCategoryCell& tile = *cell(key);
        EXPECT_EQ(tile.Name->text(), name);
        EXPECT_EQ(tile.CaptionText->text(), name);
        EXPECT_EQ(tile.Name->object().activeInTree(), !captioned) << name;
        EXPECT_EQ(tile.CaptionText->color().a, captioned) << name;
    };
    named("roulette_europe.1", "Roulette");
    named("pointsget", "Free chips");
    press("slots");
    named("slots_gusar.1", "Hussars");
    // With this target set, the lobby has to be opened again before its tiles change from names to
    // captions.
    ZQVRoot::current()->m_targetName = "poker";
    navigator->gotoSceneNoAnim("ZQSLobby");
    house.run(0.1);
    named("roulette_europe.1", "Roulette", true);
}

TEST_F(Lobby, AMaskedTileIsItsIconAlone) {
    read(R"(<space type="house" virt="main" title="main"/>
        <space type="room" virt="main.a" absl="roulette_europe.1" icon="pictures/gift.png" mask="1"/>)");
    ZQVCategoryCell* tile = cell("roulette_europe.1");
    // A masked tile leaves its counter hidden even when there are players. Its picture is found by
    // the bare file name: "pictures/gift.png" becomes "icons/gift".
    tile->setCounter(5);
    EXPECT_FALSE(tile->iconCount->active());
    EXPECT_FALSE(tile->CaptionText->object().activeInTree() || tile->Name->object().activeInTree());
    EXPECT_EQ(tile->buttonIcon->shownSprite()->name, "icons/gift");
}

TEST_F(Lobby, TheGridFollowsTheScreen) {
    const auto columns = [&](float width, float height) {
        // Without this the layout around the grid would give it back its former size before the
        // columns are counted.
        lobby->GridLayOutGroup->get<engine::LayoutElement>()->ignore = true;
        lobby->GridLayOutGroup->transform().setSize({width, height});
        lobby->onScreen(width, height);
        return lobby->GridLayOutGroup->columns;
    };
    EXPECT_EQ(columns(1000, 1500), 2);
    EXPECT_EQ(columns(1500, 1000), 4);
    // A square counts as wide. Only a screen that is higher than wide gets two columns.
    EXPECT_EQ(columns(1000, 1000), 4);
}

TEST_F(Lobby, MoreTilesThanFitCanBeReached) {
    std::string spaces = R"(<space type="house" virt="main" title="main"/>)";
    for (int i = 1; i <= 9; ++i) spaces += fmt::format(R"(<space type="help" virt="main.help{0}" title="t{0}"/>)", i);
    read(spaces);
    // The last tile is out of reach until the list has been dragged. The steps return an empty
    // text if all of them worked.
    EXPECT_EQ(house.steps("drag help4 0 200\ntap help9\nwait ZQSHelpTopic"), "");
}

TEST_F(Lobby, NewPlayersWithLittleMoneyAreWelcomed) {
    const auto arrive = [&](std::int32_t launches, std::int64_t balance) {
        ZQApplication::app()->m_launchCount = launches;
        session().m_balance = balance;
        navigator->gotoSceneNoAnim("ZQSLobby");
        house.run(0.1);
        return sceneName();
    };
    // Both conditions have to hold: the first launch and less than 10000. The cases stand right at
    // these limits, and both values are set before the lobby opens, which is when it looks at
    // them.
    EXPECT_EQ(arrive(1, 10000), "ZQSLobby");
    EXPECT_EQ(arrive(2, 9999), "ZQSLobby");
    EXPECT_EQ(arrive(1, 9999), "ZQSHello");
}

TEST_F(Lobby, AnInstantTunnelOpensAGameAtOnce) {
    const std::string tunnel = R"(<space type="house" virt="main" title="main"/>
        <space type="instant_tunnel" virt="main.roulette_europe"/>)";
    read(tunnel);
    // No tile is pressed. Reading a tree with such a node is enough to open the game, or the
    // notice about the balance when there is too little money for it.
    house.run(0.5);
    ASSERT_TRUE(sceneIs("ZQSGame"));
    EXPECT_EQ(navigator->isGameRoom(), "roulette_europe");
    session().m_balance = 2499;
    read(tunnel);
    house.run(0.5);
    EXPECT_EQ(sceneName(), "ZQSBalance");
}

TEST_F(Lobby, AGameHasItsWindowOrLeadsBack) {
    EXPECT_EQ(house.server().control("line 2000"), "ok\n");  // the answer that there is no such table comes late
    navigator->gotoScene("ZQSGame", "/blackjack_sixdeck/1/7");
    house.run(0.5);
    const auto* game = dynamic_cast<ZQSGame*>(navigator->LastSceneInStack());
    // The window has to be there although the server hasn't answered yet.
    ASSERT_TRUE(game && game->gameWindow);
    EXPECT_EQ(game->gameHandle(), "blackjack_sixdeck");
    ZQApplication::app()->eventSend("/event/navigator/navbar", "back");
    house.run(0.5);
    EXPECT_EQ(sceneName(), "ZQSLobby");

    navigator->gotoScene("ZQSGame", "/durak2_teams/1/7");  // known, but the client lacks it
    house.run(0.5);
    EXPECT_EQ(sceneName(), "ZQSLobby");
    const auto* odd = engine::templates::read(R"(<object name="Odd"><ZQVObject/></object>)", "Odd");
    // A plain ZQVObject is no window for a game, so opening this one has to fail and lead back as
    // for a game that is lacking.
    ZQVGameStorage::getGameDescription("roulette_europe")->GameWindow = odd->get<ZQVObject>();
    navigator->gotoScene("ZQSGame", "/roulette_europe/1/7");
    house.run(0.5);
    EXPECT_EQ(sceneName(), "ZQSLobby");
    // A game that nobody knows and a missing path get a scene of their own, instead of a silent
    // return to the lobby.
    for (const engine::Value& odd : {engine::Value("/unheard_of/1/7"), engine::Value()}) {
        navigator->gotoScene("ZQSGame", odd);
        house.run(0.5);
        EXPECT_EQ(sceneName(), "ZQSNotAvailable");
        navigator->sceneBack(true);
        EXPECT_EQ(sceneName(), "ZQSLobby");
    }
}

TEST_F(Lobby, EscapeGoesBackButNeverLogsOut) {
    auto* modals = ZQVModalManager::manager();
    // Presses and releases the key and names the scene that follows. A question mark is added
    // while the question about leaving is open.
    const auto strike = [&] {
        engine::input().key(engine::Key::Back, true);
        engine::input().key(engine::Key::Back, false);
        house.run(1);
        return sceneName() + (modals->isModal<ZQVModalExit>() ? "?" : "");
    };
    press("slots");
    EXPECT_EQ(strike(), "ZQSLobby");
    EXPECT_EQ(strike(), "ZQSLobby?");
    // The second strike only closes the question again, so no number of strikes logs the player
    // out.
    EXPECT_EQ(strike(), "ZQSLobby");
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
    press("slots");
    // On a phone the key asks at once, even in a category that a computer would simply leave.
    EXPECT_EQ(strike(), "ZQSCategory?");
}

TEST_F(Lobby, LeavingEndsTheSession) {
    auto* modals = ZQVModalManager::manager();
    modals->modalShow<ZQVExitGame>()->onHardBackButtonPress();
    // The back key just closes this window and keeps the session. Only the "yes" below ends it.
    EXPECT_FALSE(modals->isModal<ZQVExitGame>());
    EXPECT_TRUE(session().isValid());
    modals->modalShow<ZQVExitGame>()->onButtonYesTouch();
    EXPECT_FALSE(modals->isModal<ZQVExitGame>());
    EXPECT_TRUE(house.until([&] { return sceneIs("ZQSLogonLast"); }));
}

/// A lobby with a game that the client must download first.
struct LobbyOfBundles : Lobby {
    void SetUp() override {
        // The bundles have to be on offer before the lobby is set up and the tile is pressed.
        offerBundles(house);
        ASSERT_NO_FATAL_FAILURE(Lobby::SetUp());
        read(
            R"(<space type="house" virt="main" title="main"/><space type="room" virt="main.far" absl="slots_test.1"/>)");
        press("slots_test.1");
        modals = ZQVModalManager::manager();
        // The question needs an answer from the server first, so it doesn't come at once. Each
        // test starts with it open and has to answer it.
        ASSERT_TRUE(house.until([&] { return modals->isModal<ZQVModalYesNo>(); }));
    }
    ZQVModalManager* modals = nullptr;
};

TEST_F(LobbyOfBundles, AGameIsFetchedOnceThePlayerAgrees) {
    // The last dot before "MB" stands for any digit, so the size may vary as long as it stays
    // below 0.1 MB.
    EXPECT_THAT(modals->modalGet<ZQVModalYesNo>()->titleLabel->text(), testing::MatchesRegex("Download 0,0. MB."));
    modals->modalGet<ZQVModalYesNo>()->onNoPress();
    house.run(1);
    EXPECT_EQ(sceneName(), "ZQSLobby");
    press("slots_test.1");
    ASSERT_TRUE(house.until([&] { return modals->isModal<ZQVModalYesNo>(); }));
    modals->modalGet<ZQVModalYesNo>()->onYesPress();
    EXPECT_EQ(sceneName(), "ZQSDownloading");
    // This second download ends within the two frames. The scene must not take that for the end of
    // its own.
    ZQApplication::app()->assets()->downloadScene("what nobody has");
    house.frame();
    house.frame();
    EXPECT_EQ(sceneName(), "ZQSDownloading") << "the end of another download counts";
    EXPECT_TRUE(house.until([&] { return !sceneIs("ZQSDownloading"); }));
    EXPECT_TRUE(ZQConfig::isIncludedGame("slots_test"));
    // The player doesn't have to press the tile again: the room that he wanted opens by itself.
    EXPECT_EQ(sceneName(), "ZQSRoom");
}

TEST_F(LobbyOfBundles, LeavingTheLobbyCancelsTheQuestion) {
    modals->modalGet<ZQVModalYesNo>()->onNoPress();
    // Holds back the answer that the question waits for, once. The player is in the bank by the
    // time it comes, and the four seconds reach well beyond it.
    house.server().control("late 2000 path=/android times=1");
    press("slots_test.1");
    navigator->gotoScene("ZQSBank");
    house.run(4);
    EXPECT_FALSE(modals->isModal<ZQVModalYesNo>());
}

TEST_F(LobbyOfBundles, AFailedDownloadIsToldUnlessThePlayerWentBack) {
    house.server().control("http 404 path=/android");
    modals->modalGet<ZQVModalYesNo>()->onYesPress();
    EXPECT_TRUE(house.until([&] { return sceneIs("ZQSError"); }));
    navigator->sceneBack(true);
    press("slots_test.1");
    ASSERT_TRUE(house.until([&] { return modals->isModal<ZQVModalYesNo>(); }));
    modals->modalGet<ZQVModalYesNo>()->onYesPress();
    // The server still answers with 404, so this download fails as well. The player has already
    // turned away, and no error may pull him out of the lobby.
    navigator->sceneBack(true);
    house.run(3);
    EXPECT_EQ(sceneName(), "ZQSLobby");
}

}  // namespace
