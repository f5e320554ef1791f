#include "screens/ZQVNavigator.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "services/ZQAssetStorage.h"
#include "services/ZQVPrefabStorage.h"
#include "session/ZQSession.h"
#include "tests/support/House.h"
#include "ui/ISounds.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVNavBarBase.h"
#include "ui/ZQVSceneBase.h"

namespace {

/// Stands for every scene of the client.
class Screen : public ZQVSceneBase {
public:
    void onWake() override { ++wakes; }
    void onHardBackButtonPress() override { ++backs; }
    void onNavbarMessageButtonPress() override { ++messages; }
    // Follows the kind of context the scene was opened with: a room gives its own handle, and a
    // path is parsed as a table, so "/roulette_europe/3/12" gives "roulette_europe". Any other
    // context gives an empty string.
    std::string gameHandle() const override {
        if (const auto* room = context().as<ZQMRoom>()) return room->m_handle;
        const auto* path = context().as<std::string>();
        return path ? ZQMTable(*path).m_handle() : "";
    }
    int wakes = 0, backs = 0, messages = 0;
};
// Registers the class under the name that the <Screen/> element in bring() uses, so the two must
// stay the same.
const auto declaration = engine::Class<Screen>("Screen").base<ZQVSceneBase>();

struct Navigator : testing::Test {
    Navigator() {
        // Ties the scene ZQSFar to the bundle slots_far. ZQSFar isn't among the names brought
        // below, so AMissingBundleIsFetchedFirst finds it known but without a prefab.
        engine::resources::add(
            "catalogue",
            {{"xml/assets", R"(<assets><slots_far ZQSFar="Scene" ZQSlotsFarDescription="Game"/></assets>)"}});
        engine::templates::find("Canvas")->clone();
        house.run(0.1);
        for (const char* name : {"ZQSAppLoad", "ZQSNotFound", "ZQSDownloading", "ZQSEnter", "ZQSRegister",
                                 "ZQSLogonLast", "ZQSLogonGameCenter", "ZQSLobby", "ZQSRoom", "ZQSGame", "ZQSTableInfo",
                                 "ZQSBank", "ZQSError", "ZQSUpdate", "ZQSFatal"})
            bring(name);
        // This has to follow the loop, which puts the two views into the storage. The keys are in
        // lower case because bring() stores them so.
        auto& storage = *ZQVPrefabStorage::m_instance;
        storage.sceneNotFound = storage.m_scenes["zqsnotfound"];
        storage.sceneDownloading = storage.m_scenes["zqsdownloading"];
        navigator = ZQApplication::app()->navigator();
        // The first scene may be open already, and a second ZQSAppLoad would spoil every stack
        // that the tests expect.
        if (!navigator->sceneCount()) navigator->gotoSceneNoAnim("ZQSAppLoad");
        for (const char* name : {"ZQSEnter", "ZQSLogonLast", "ZQSLobby"}) navigator->gotoSceneNoAnim(name);
    }
    /// Gives the client a scene of this name.
    static void bring(const std::string& name) {
        engine::templates::read(fmt::format(R"(<object name="{}" fill="0 0 0 0">
            <ZQVSceneLayout layout="template:LayoutNavbar"/><Screen/></object>)",
                                            name),
                                name);
        // The key is in lower case while the view keeps the name as written. Bringing a name again
        // replaces its entry, and erasing the key makes the scene missing again.
        ZQVPrefabStorage::m_instance->m_scenes[engine::lowerCase(name)] = ZQVPrefabStorage::View(name);
    }
    // Gives null if the scene on top isn't a Screen, so it suits scenes made by bring().
    Screen* top() { return dynamic_cast<Screen*>(navigator->LastSceneInStack()); }
    // An error of 0 means success. The run after the event gives the navigator time to finish
    // changing scenes before the caller looks at the stack.
    void send(const char* name, engine::Value data = {}, std::int64_t error = 0) {
        ZQApplication::app()->eventSend(name, std::move(data), error);
        house.run(0.4);
    }
    // Lists the scenes from the bottom up, without the three letters "ZQS" and with a space after
    // each, so "ZQSLobby" becomes "Lobby " and expected strings end in a space. A name shorter
    // than three characters would make substr() throw.
    std::string stack() {
        std::string names;
        for (const auto& layout : navigator->m_layouts) names += layout->object().name().substr(3) + " ";
        return names;
    }
    // Members are built before the constructor's body, which already needs the house to run.
    House house;
    ZQVNavigator* navigator;
};

TEST_F(Navigator, BeginsWithItsDataFile) {
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Lobby ");
    EXPECT_EQ(navigator->m_defaultScene, "ZQSEnter");
    EXPECT_GT(navigator->targetData()->nodeCount(), 0);
    // This name has neither a prefab nor a bundle in the catalogue, so the navigator falls back on
    // sceneNotFound instead of downloading.
    navigator->gotoScene("unheard of");
    EXPECT_EQ(navigator->m_layouts.back()->object().name(), "ZQSNotFound");
}

TEST_F(Navigator, AModuleMayHaveFirstScreensOfItsOwn) {
    for (const char* name : {"ZQSWelcome", "ZQSFetching"}) bring(name);
    ZQVPrefabStorage::m_instance->sceneAppLoad = ZQVPrefabStorage::View("ZQSWelcome");
    ZQVPrefabStorage::m_instance->sceneDownloading = ZQVPrefabStorage::View("ZQSFetching");
    // The stack built by the fixture has to go before start() opens the new first scene, which is
    // why only Welcome lies below Enter afterwards.
    navigator->stop();
    navigator->start(0);
    navigator->gotoSceneNoAnim("ZQSEnter");
    EXPECT_EQ(stack(), "Welcome Enter ");
    // Welcome is still below Enter, yet the first scene isn't one to go back to.
    EXPECT_FALSE(navigator->canDoBack());
    navigator->gotoSceneDownloading();
    EXPECT_EQ(stack(), "Welcome Enter Fetching ");
}

TEST_F(Navigator, ADeviceAndABuildMayHaveDataOfTheirOwn) {
    ASSERT_TRUE(ZQApplication::app()->isPad());
    // The more specific value wins: A holds for all devices, B is skipped because this is no
    // phone, C replaces A on a pad, and D from the slots element replaces C. The target without
    // attributes must not upset the reading of "club".
    navigator->loadData(zqDataFromString(
        R"(<data><universal defaultScene="A"/><phone><universal defaultScene="B"/></phone>
        <pad><universal defaultScene="C"/><slots defaultScene="D"/>
          <targets><target name="club" target="5" targetPath="/club" location="far"/><target/></targets></pad></data>)"));
    EXPECT_EQ(navigator->m_defaultScene, "D");
    EXPECT_EQ(navigator->target("club"), "5");
    EXPECT_EQ(navigator->targetPath("nobody"), std::nullopt);
}

TEST_F(Navigator, FailedSessionsLeadToTheSceneThatTellsWhy) {
    navigator->sceneBack(true);
    // Each pair holds the code sent and the code that the Error scene gets. A blocked user is
    // reported as such, while the unfamiliar 777 is shown as errorSessionLogonLast.
    const std::pair<std::int64_t, std::int64_t> codes[] = {{ZQError::errorUserBlock, ZQError::errorUserBlock},
                                                           {777, ZQError::errorSessionLogonLast}};
    for (const auto& [error, shown] : codes) {
        send("/event/session/create", {}, error);
        EXPECT_EQ(stack(), "AppLoad Enter LogonLast Error ");
        EXPECT_EQ(top()->context(), shown);
        // Takes the Error scene away, so the next code starts from the same stack.
        navigator->sceneBack(true);
    }
    send("/event/session/create", {}, ZQError::errorSessionVersion);
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Update ");
}

TEST_F(Navigator, AnEndedSessionLeadsBackToTheEntry) {
    auto* app = ZQApplication::app();
    app->lastId(7);
    app->lastLogin("anna@example.com");
    app->lastPassword("secret");
    app->lastNick("Anna");
    app->lastAvatar("http://example.com/7.png");
    app->lastDate("");
    // Puts a scene above the lobby to show that the end of a session removes everything above
    // LogonLast, not just the top scene.
    navigator->gotoSceneNoAnim("ZQSBank");
    send("/event/session/user/kill");
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Fatal ");
    EXPECT_EQ(top()->context(), "errors.errorKill");
    navigator->gotoSceneNoAnim("ZQSLobby");
    send("/event/session/expire");
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast ");
    // The entry is already on top here, so a further end of the session must change nothing.
    send("/event/session/logout");
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast ");

    // A form that the player filled may not let them in again, so ZQSLogonLast takes its place. The device's own
    // account always lets them in.
    app->session()->m_user = 7;
    // Each row holds the form below the lobby, the event that ends the session, and the stack
    // left. With ZQSRegister, a drop gives LogonLast in its place and Fatal above it, while an
    // expiry gives LogonLast alone.
    const std::tuple<const char*, const char*, const char*> forms[] = {
        {"ZQSRegister", "/event/session/user/drop", "AppLoad Enter LogonLast Fatal "},
        {"ZQSRegister", "/event/session/expire", "AppLoad Enter LogonLast "},
        {"ZQSLogonGameCenter", "/event/session/user/drop", "AppLoad Enter LogonGameCenter Fatal "}};
    for (const auto& [form, end, left] : forms) {
        // Clears what the previous row left above Enter, so each form is opened directly on it.
        navigator->scenePopTo({"ZQSEnter"});
        for (const char* name : {form, "ZQSLobby"}) navigator->gotoSceneNoAnim(name);
        send(end);
        EXPECT_EQ(stack(), left);
    }

    // If the player isn't to be remembered, neither ZQSLogonLast nor a form that they filled stays.
    app->lastNick("");
    const std::pair<const char*, const char*> ends[] = {{"/event/session/logout", "AppLoad Enter "},
                                                        {"/event/session/expire", "AppLoad Enter "},
                                                        {"/event/session/lost", "AppLoad Enter Fatal "}};
    // The first round starts on top of what the loop above left, and still has to come down to
    // Enter.
    for (const auto& [end, left] : ends) {
        for (const char* name : {"ZQSLogonGameCenter", "ZQSLobby"}) navigator->gotoSceneNoAnim(name);
        send(end);
        EXPECT_EQ(stack(), left);
    }
}

TEST_F(Navigator, ALocationLeadsToTheLobby) {
    navigator->gotoSceneNoAnim("ZQSBank");
    // A path that names a game but no room goes no further than the lobby, and the Bank above it
    // is closed. A location without a slash, as below, is taken as the name of a scene.
    send("/event/session/location", "/blackjack_sixdeck");
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Lobby ");
    EXPECT_TRUE(top()->isOpened());
    send("/event/session/location", "ZQSBank");
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Lobby Bank ");
}

TEST_F(Navigator, ALocationLeadsToItsRoomOrTable) {
    // Each row holds a path, the scenes expected above LogonLast, and the game handle. One number
    // after the game opens its room and two open the table, but the slots path goes from the lobby
    // to the game with no room between.
    const std::tuple<const char*, const char*, const char*> places[] = {
        {"", "Lobby", ""},
        {"/roulette_europe/3", "Lobby Room", "roulette_europe"},
        {"/roulette_europe/3/12", "Lobby Room Game", "roulette_europe"},
        {"/slots_gusar/1/5", "Lobby Game", "slots_gusar"}};
    // The same places are tried from a plain scene and from a game, since the outcome must not
    // depend on what was open before.
    for (const char* before : {"ZQSBank", "ZQSGame"})
        for (const auto& [path, scenes, game] : places) {
            navigator->gotoSceneNoAnim("ZQSError");
            navigator->gotoSceneNoAnim(before);
            send("/event/session/location", path);
            EXPECT_EQ(stack(), fmt::format("AppLoad Enter LogonLast {} ", scenes)) << path;
            EXPECT_EQ(navigator->isGameRoom(), game);
            EXPECT_EQ(navigator->isGame(), std::string(scenes).ends_with("Game"));
            EXPECT_TRUE(top()->isOpened());
        }
    // Dots separate the parts as slashes do, but this form ends in TableInfo instead of the game.
    // The second call has nothing between its dots and must not disturb the first, though the
    // house hasn't run between them.
    navigator->passToLocation("blackjack_sixdeck.2.7");
    navigator->passToLocation("..");
    house.run(0.4);
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Lobby Room TableInfo ");
    EXPECT_EQ(top()->context().as<ZQMTable>()->m_path(), "/blackjack_sixdeck/2/7");

    // There is no lobby in the stack, and the name of the scene on top only sounds like a game.
    navigator->scenePopTo({"ZQSEnter"});
    navigator->gotoSceneNoAnim("ZQSLogonGameCenter");
    send("/event/session/location", "/roulette_europe/3");
    EXPECT_EQ(stack(), "AppLoad Enter LogonGameCenter Lobby Room ");
    EXPECT_FALSE(navigator->isGame());
}

TEST_F(Navigator, AMissingBundleIsFetchedFirst) {
    const std::string before = "AppLoad Enter LogonLast Lobby ";
    // Plays the part of the asset storage by announcing the end of a download, with 0 for success.
    const auto loaded = [&](const char* bundle, std::int64_t error = 0) {
        ZQEventManager::manager()->eventSend(zqEvent(ZQAssetStorage::eventLoad, error, {}, bundle, bundle));
    };
    navigator->gotoScene("ZQSFar", 5);
    EXPECT_EQ(stack(), before + "Downloading ");
    // News of another bundle, even of its failure, must leave the wait for slots_far alone.
    loaded("slots_near", 1);
    EXPECT_EQ(stack(), before + "Downloading ");
    // The prefab has to be there before the bundle is announced, because that event makes the
    // navigator open the scene. The context 5 must survive the detour through Downloading.
    bring("ZQSFar");
    loaded("slots_far");
    house.run(0.4);
    EXPECT_EQ(stack(), before + "Far ");
    EXPECT_EQ(top()->context(), 5);
    navigator->sceneBack(true);

    // The same for a scene that scenePopToAndPush() was to open.
    ZQVPrefabStorage::m_instance->m_scenes.erase("zqsfar");
    // Gives scenePopToAndPush() something to pop, so Downloading must end up directly above the
    // lobby.
    navigator->gotoSceneNoAnim("ZQSBank");
    navigator->scenePopToAndPush({"ZQSLobby"}, "ZQSFar", 6);
    EXPECT_EQ(stack(), before + "Downloading ");
    bring("ZQSFar");
    loaded("slots_far");
    house.run(0.4);
    EXPECT_EQ(stack(), before + "Far ");
    navigator->sceneBack(true);

    // Without a bundle server every download fails.
    const auto table = std::make_shared<ZQMTable>("slots_far", 1, 0);
    // ZQSGame has its prefab, so here it is the table's game, slots_far, that still lacks its
    // bundle.
    navigator->gotoScene("ZQSGame", table);
    EXPECT_EQ(stack(), before + "Downloading ");
    EXPECT_TRUE(house.until([&] { return stack() == before + "Error "; }));
    navigator->sceneBack(true);
    // The player leaves before the download has failed. The run of 2 lets that failure arrive, and
    // it must not open an Error scene any more.
    navigator->gotoScene("ZQSGame", table->m_path());
    navigator->sceneBack(true);
    house.run(2);
    EXPECT_EQ(stack(), before);
}

TEST_F(Navigator, NewGiftsLeadToTheMessages) {
    ZQApplication::app()->session()->m_user = 7;
    send("/event/navigator/navigation", "gifts2");
    EXPECT_EQ(top()->messages, 0);
    // A list with a single null gift is enough, since it is no longer empty.
    zqMe()->m_giftList(ZQMUser::Gifts{nullptr});
    send("/event/navigator/navigation", "gifts2");
    EXPECT_EQ(top()->messages, 1);
}

struct Sounds : ZQObject, ISounds {
    void soundSwitch(bool) override {}
    bool isOn() const override { return true; }
    void playTimeout(float, float) override {}
    void stopTimeout() override {}
    // Clips are joined without a separator, so a clip played twice would show as its name twice
    // over.
    void play(Kind, const char* clip, float, float) override { played += clip; }
    std::string played;
};

TEST_F(Navigator, ABetterBalanceIsHeardWhereNoGameTellsOfIt) {
    Sounds sounds;
    ZQApplication::app()->setSounds(&sounds);
    // Without data the event is silent even in the lobby. The later events carry the navigator
    // merely to have some data.
    send("/event/session/balance/update2");
    navigator->gotoSceneNoAnim("ZQSGame", "/roulette_europe/1/1");
    send("/event/session/balance/update2", navigator);
    EXPECT_EQ(sounds.played, "");
    navigator->sceneBack(true);
    // The two events are 0.4 apart, as send() runs the house after each, and still count as one
    // sound.
    for (int stake = 1; stake <= 2; ++stake) send("/event/session/balance/update2", navigator);
    EXPECT_EQ(sounds.played, "balance_plus") << "once for all that comes back together";
}

TEST_F(Navigator, TheTopSceneHearsOfTheSessionAndTheKeys) {
    auto* scene = top();
    // A wake that carries an error must not reach the scene.
    send("/event/session/wake", {}, 5);
    EXPECT_EQ(scene->wakes, 0);
    send("/event/session/wake");
    EXPECT_EQ(scene->wakes, 1);
    navigator->onHardBackButtonPress();
    EXPECT_EQ(scene->backs, 1);
    // The house doesn't run before the key is pressed, so the Bank is still coming into view and
    // the press must not reach it.
    navigator->gotoScene("ZQSBank");
    navigator->onHardBackButtonPress();
    EXPECT_EQ(top()->backs, 0);
}

TEST_F(Navigator, TheLayoutWaitsWithTheSessionAndItsBarLeadsBack) {
    auto* layout = top()->m_layout.get();
    top()->setCaption("Lobby");
    EXPECT_EQ(layout->find<engine::Text>("caption")->text(), "Lobby");
    send("/event/session/create/try");
    EXPECT_TRUE(layout->isWait());
    send("/event/session/create");
    EXPECT_FALSE(layout->isWait());
    top()->disableBackButton();
    EXPECT_FALSE(layout->find<engine::Button>("backButton")->interactable());
    // Calls the bar's handler directly. Disabling the button stops clicks on it but not this way
    // back, so the lobby still closes.
    layout->find<ZQVNavBarBase>()->onBackButtonPress();
    house.run(0.4);
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast ");
}

TEST_F(Navigator, TheLayoutThatWaitsForTheSessionIsTheOneThatStops) {
    // Kept from before the Bank opens, because top() would then lead to another layout. The lobby
    // stays in the stack below, so the pointer remains good.
    auto* layout = top()->m_layout.get();
    send("/event/session/create/try");
    navigator->gotoSceneNoAnim("ZQSBank");  // another scene comes into view meanwhile
    send("/event/session/create");
    EXPECT_FALSE(layout->isWait());
}

TEST_F(Navigator, TheBackKeyBelongsToTheModalsWhileThereAreAny) {
    auto* app = ZQApplication::app();
    auto* modals = app->modalmanager();
    Waiting wait(*navigator);
    // The wait and the question each hold the back key, and it comes free when the second of them
    // ends. Both orders are tried because a plain flag, cleared by whichever ended first, would
    // release the key too early.
    for (const bool waitFirst : {false, true}) {
        wait.begin(nullptr);
        auto* question = modals->modalShow<ZQVModalYesNo>();
        EXPECT_TRUE(app->isBackButtonLock());
        waitFirst ? wait.end() : question->object().destroyNow();
        house.run(0.1);
        EXPECT_TRUE(app->isBackButtonLock());
        waitFirst ? question->object().destroyNow() : wait.end();
        house.run(0.1);
        EXPECT_FALSE(app->isBackButtonLock());
    }
}

}  // namespace
