/*
 * Starts the whole client on a pretended device and checks what outlives a start, a pause or a
 * change of player: the device's code, the theme, the remembered account. Shell::begin describes
 * the device and clones the Canvas; tests then run the house's loop before they ask for
 * ZQApplication::app(). To begin a second client, they destroy the root and run the loop again
 * first. Stored files and static fields outlast a client, so some tests empty the static ones to
 * see what was really stored. The ZQConfig tests need no client.
 */
#include "app/ZQApplication.h"

#include "app/ZQApplicationBase.h"
#include "app/ZQConfig.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "core/ZQEventManager.h"
#include "core/ZQLocalizator.h"
#include "engine/Canvas.h"
#include "engine/Dropdown.h"
#include "engine/Input.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Resources.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "models/ZQStorage.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQFile.h"
#include "services/ZQImage.h"
#include "services/ZQVGameStorage.h"
#include "social/chat/ZQChat.h"
#include "tests/support/Online.h"
#include "tops/TopLook.h"
#include "ui/ZQVLayout.h"

namespace {

struct Shell : testing::Test {
    // Describes the device first, since the client takes its measures from it. The kind is set
    // back to Phone on each call, so a test that wants another sets it afterwards.
    ZQVRoot* begin(int width, int height, float dpi) {
        auto& machine = engine::deviceInfo();
        machine.width = width;
        machine.height = height;
        machine.dpi = dpi;
        machine.kind = engine::DeviceInfo::Kind::Phone;
        return engine::templates::find("Canvas")->clone()->get<ZQVRoot>();
    }
    House house;
};

TEST_F(Shell, OpensItsServicesAndEndsCleanly) {
    ZQVRoot* root = begin(1080, 2340, 400);
    ASSERT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }));
    auto* app = ZQApplication::app();
    EXPECT_EQ(app->className(), "ZQApplicationSlots");
    EXPECT_TRUE(app->isPhone() && app->isPortrait() && app->isLong());
    EXPECT_EQ(app->scale(), 1);
    EXPECT_GE(app->unique().size(), 41u);
    const std::string code = app->code();
    EXPECT_EQ(app->readString("device/code"), code);
    app->writeString("device/code", "\x01" + code.substr(1));
    app->stop();
    app->start(1);
    EXPECT_EQ(app->code(), code) << "a damaged one is made anew";
    // A file that is there but can't be read.
    const auto file = house.data() / "device/code";
    std::filesystem::remove(file);
    // Linux opens this file, but a read at its beginning fails, since nothing is mapped at address
    // 0. So the code's file exists and yet can't be read. If it were replaced by a new one, the
    // link would be gone.
    std::filesystem::create_symlink("/proc/self/mem", file);
    app->stop();
    app->start(1);
    EXPECT_EQ(app->code(), code);
    EXPECT_TRUE(std::filesystem::is_symlink(file)) << "what can't be read now stays for later";
    engine::loop().pause(true);
    EXPECT_FALSE(app->isActive());
    house.run(60);
    engine::loop().pause(false);
    EXPECT_TRUE(app->isActive() && app->isOpen());
    root->onDestroyTouch();
    ZQVRoot::m_touchToStart = true;
    house.run(0.1);
    EXPECT_FALSE(ZQApplication::app());
}

TEST_F(Shell, AServiceThatCannotBeMadeEndsTheStartOnly) {
    ZQLocalizator first;  // only one may exist, so the client can't make its own
    ZQVRoot* root = begin(1080, 2340, 400);
    house.run(0.1);
    ASSERT_TRUE(ZQApplication::app());
    EXPECT_FALSE(ZQApplication::app()->isCreate());
    // Pausing and resuming must do no harm to an application whose start broke off.
    engine::loop().pause(true);
    engine::loop().pause(false);
    root->object().destroy();
    house.run(0.1);
    EXPECT_FALSE(ZQApplication::app());
    EXPECT_FALSE(ZQEventManager::manager());
}

TEST_F(Shell, MeasuresPhonesPadsAndTheirSizes) {
    struct Case {
        int width, height;
        float dpi;
        bool pad, portrait;
        float scale;
    };
    // By the diagonal, 2560 pixels at 264 dpi are 9.7 inches, a pad; 2632 at 400 are 6.6, a phone.
    // A dpi of 0 gives no size in inches and must not count as a pad, and a square is not
    // portrait.
    for (const Case& c :
         {Case{1536, 2048, 264, true, true, 2}, {2400, 1080, 400, false, false, 2}, {1000, 1000, 0, false, false, 1}}) {
        ZQVRoot* root = begin(c.width, c.height, c.dpi);
        house.run(0.1);
        EXPECT_EQ(root->isPad(), c.pad) << c.width;
        EXPECT_EQ(root->isPortrait(), c.portrait) << c.width;
        EXPECT_EQ(root->scale(), c.scale) << c.width;
        EXPECT_EQ(engine::input().dragThreshold, 10 * c.scale) << c.width;
        root->object().destroy();
        house.run(0.1);
    }
}

TEST_F(Shell, TurnsWithTheWindowAndOnDemand) {
    const ZQVRoot* root = begin(1152, 2048, 400);
    house.run(0.1);
    EXPECT_EQ(root->widthReferenceDefault(), 1152);
    auto* navigator = ZQApplication::app()->navigator();
    // The second scene covers the first, which is needed below to see a covered scene take the new
    // size.
    for (const char* name : {"ZQSHelp", "ZQSFatal"}) navigator->gotoSceneNoAnim(name);
    auto* list = engine::templates::find("Dropdown")->clone(&root->object())->get<engine::Dropdown>();
    list->setOptions({{"one", nullptr}, {"two", nullptr}});
    list->open();
    EXPECT_EQ(engine::Dropdown::opened(), list);
    // 2500 is more than the height of 2048, so the window now lies across, and the default
    // reference width goes from 1152 to 2048.
    engine::deviceInfo().width = 2500;
    house.run(0.1);
    EXPECT_FALSE(engine::Dropdown::opened()) << "it would stay where it was";
    EXPECT_TRUE(root->isLandscape());
    EXPECT_EQ(root->widthReferenceDefault(), 2048);
    // A scene that was covered during the change takes the new size, too. A scene with units of its own keeps them.
    navigator->sceneBack(true);
    EXPECT_EQ(navigator->inView(), "ZQSHelp");
    EXPECT_EQ(root->scaler()->reference(), engine::Vec2(2048, 1152));
    // A reference of 1 by 1 stands for a scene with units of its own; the next turn of the window
    // may not replace it.
    root->scaler()->setReference({1, 1});
    engine::deviceInfo().width = 1152;
    house.run(0.1);
    EXPECT_EQ(root->scaler()->reference(), engine::Vec2(1, 1));
    engine::deviceInfo().width = 2500;
    house.run(0.1);

    // The window is 2500 by 2048 here. Turning it makes the former height the width, 2048, and the
    // client stands upright again.
    ZQVRoot::current()->onRotateTouch(3);
    house.run(0.1);
    EXPECT_TRUE(root->isPortrait() && root->isPhone() && ZQApplication::app()->isActive());
    EXPECT_EQ(engine::deviceInfo().width, 2048);
    EXPECT_EQ(root->widthReferenceDefault(), 1152);
}

TEST_F(Shell, ShowsTestersTheirTexts) {
    ZQVRoot* root = begin(1152, 2048, 400);
    house.run(0.1);
    // WriteDebug adds one character to what it is given: 1999 and 1 fill the field to 2000, which
    // is still kept. The b would make 2002, and the text is cut to 1000.
    root->WriteDebug(std::string(1999, 'a'));
    EXPECT_EQ(root->DebugTextField->text().size(), 2000u);
    root->WriteDebug("b");
    EXPECT_EQ(root->DebugTextField->text().size(), 1000u);
    ZQCommon::m_log = "mine";
    house.run(0.1);
    EXPECT_EQ(root->LogLabel->text(), "");
    ZQCommon::m_logScreen = true;
    house.run(0.1);
    EXPECT_EQ(root->LogLabel->text(), "mine");
}

TEST_F(Shell, TheThemeOutlivesTheClient) {
    ZQVRoot* root = begin(1152, 2048, 400);
    house.run(0.1);
    ZQApplicationBase::setTheme("ui_theme_color_wine", "ui_theme_art_1");
    ZQApplicationBase::setThemeColorForUser("ui_theme_color_ocean", 7);
    ZQApplicationBase::setThemeColor("ui_theme_color_night");
    const auto again = [&] {
        root->object().destroy();
        house.run(0.1);
        // These are static and would survive the root. Emptied, they can get their values back
        // only from what was stored.
        ZQApplicationBase::g_baseColor = ZQApplicationBase::g_baseArt = "";
        root = begin(1152, 2048, 400);
        house.run(0.1);
    };
    again();
    EXPECT_EQ(ZQApplicationBase::themeColor(), "ui_theme_color_night");
    EXPECT_EQ(ZQApplicationBase::themeArt(), "ui_theme_art_1");
    ZQApplicationBase::restoreForUser(7);
    EXPECT_EQ(ZQApplicationBase::themeColor(), "ui_theme_color_ocean");
    EXPECT_EQ(ZQApplicationBase::themeArt(), ZQApplicationBase::uiThemeArtDefault) << "he chose none";
    // Restoring a player's theme also stores it as the last one used, so the next start shows it
    // before anyone logs on.
    again();
    EXPECT_EQ(ZQApplicationBase::themeColor(), "ui_theme_color_ocean") << "he played last";
    EXPECT_EQ(ZQApplicationBase::themeArt(), ZQApplicationBase::uiThemeArtDefault);
}

TEST_F(Player, FindsWhatHeChoseAfterAnotherOneOnHisDevice) {
    const auto logOn = [this](bool begun) { return begun && house.until([] { return session().isValid(); }); };
    ZQApplicationBase::setThemeArtForUser("ui_theme_art_2", session().m_user);
    ZQApplication::app()->setOption(false);
    ZQChat::s_chatHistory["1"] = {};
    session().close();
    house.run(1);
    ASSERT_TRUE(logOn(session().registrationVelmaro("boris", "secret", "Boris")));
    EXPECT_FALSE(ZQChat::s_chatHistory.contains("1")) << "what was said before he came";
    EXPECT_EQ(ZQApplicationBase::themeArt(), ZQApplicationBase::uiThemeArtDefault);
    ZQApplicationBase::setThemeArtForUser("ui_theme_art_1", session().m_user);
    // The player before had switched the option off; a new one starts with it on.
    EXPECT_TRUE(ZQApplication::app()->option());
    session().close();
    house.run(1);
    ASSERT_TRUE(logOn(session().logonVelmaro("anna", "secret")));
    EXPECT_EQ(ZQApplicationBase::themeArt(), "ui_theme_art_2");
    EXPECT_FALSE(ZQApplication::app()->option());
}

TEST_F(Shell, OnlyAPhoneHasAStoreToUpdateFrom) {
    for (const auto kind : {engine::DeviceInfo::Kind::Phone, engine::DeviceInfo::Kind::Desktop}) {
        ZQVRoot* root = begin(1152, 2048, 400);
        // begin has just set Phone. The kind is replaced before the loop runs for the first time.
        engine::deviceInfo().kind = kind;
        house.run(0.1);
        const bool phone = kind == engine::DeviceInfo::Kind::Phone;
        EXPECT_EQ(ZQApplication::app()->projectUpdateUrl(), phone ? "market://details?id=house.games.slots" : "");
        const auto* layout = ZQApplication::app()->navigator()->gotoSceneNoAnim("ZQSUpdate");
        EXPECT_EQ(layout->object().find("closeButton")->active(), phone);
        root->object().destroy();
        house.run(0.1);
    }
}

struct LastPlayer : Shell {
    LastPlayer() {
        begin(1080, 2340, 400);
        house.run(0.1);
        app = ZQApplication::app();
    }
    // The name serves as login, password and nick alike, so that known() shows at a glance if
    // parts of two accounts are mixed.
    void enter(std::int32_t id, const std::string& name) {
        app->lastId(id);
        app->lastLogin(name);
        app->lastPassword(name);
        app->lastNick(name);
        app->lastAvatar("address");
        app->lastDate("");
        EXPECT_TRUE(app->lastSave());
    }
    /// The account that the next start would load: id, login, password and nick.
    std::string known() {
        // Empties the fields first, so that what is returned comes from storage. With nobody
        // remembered the result is "0   ": the id 0 and three empty texts with the blanks between
        // them.
        app->m_lastId = 0;
        app->m_lastLogin = app->m_lastPassword = app->m_lastNick = "";
        app->lastLoad();
        return fmt::format("{} {} {} {}", app->lastId(), app->lastLogin(), app->lastPassword(), app->lastNick());
    }
    ZQApplication* app;
};

TEST_F(LastPlayer, StaysStoredWhileThePasswordCannotBeRead) {
    // Everything but the password is stored. Nobody can be loaded then, yet the id must stay, as
    // the password may be readable another time.
    for (const char* path : {"userData/login", "userData/nick", "userData/avatar", "userData/date"})
        app->writeString(path, "x");
    app->writeString("userData/uid", "7");
    EXPECT_EQ(known(), "0   ");
    EXPECT_EQ(app->readString("userData/uid"), "7");
    enter(7, "Anna");
    EXPECT_EQ(known(), "7 Anna Anna Anna");
    // An account without a nick isn't complete. Saving it fails and also forgets the player
    // before: the stored id becomes 0 and the password is removed.
    app->lastNick("");
    EXPECT_FALSE(app->lastSave());
    EXPECT_EQ(app->readString("userData/uid"), "0");
    EXPECT_EQ(engine::credentials::load("userData/password").answer, engine::credentials::Answer::None);
}

TEST_F(LastPlayer, IsNeverMixedWithAnotherOne) {
    const auto photo = ZQImage::imageEmpty();
    photo->imageSet(std::make_shared<engine::Texture>(engine::Bitmap{1, 1, {1, 2, 3, 255}}));
    app->lastImageSave(photo);
    EXPECT_FALSE(ZQFile::isExist("userData/avatar.png")) << "nobody is remembered yet";
    enter(7, "Anna");
    app->lastImageSave(photo);
    EXPECT_TRUE(ZQFile::isExist("userData/avatar.png"));
    // As if the client ended before everything was stored: the nick can't be written. Then nobody is remembered, also
    // if the key ring was locked and still has the other player's password.
    const auto obstacle = house.data() / "userData/nick.new/x";
    // This makes nick.new a folder that isn't empty, so no file can be written under that name.
    // lastSave() must still return true, as enter() expects it to.
    std::filesystem::create_directories(obstacle);
    const std::string locked = engine::credentials::load("userData/password").value;
    enter(8, "Boris");
    // Puts player 7's password back, as if the key ring had refused the new one.
    engine::credentials::save("userData/password", locked);
    EXPECT_EQ(app->readString("userData/nick"), "Anna");
    EXPECT_FALSE(ZQFile::isExist("userData/avatar.png"));
    std::filesystem::remove_all(obstacle.parent_path());
    EXPECT_EQ(known(), "0   ");
    enter(8, "Boris");
    EXPECT_EQ(known(), "8 Boris Boris Boris");
    // As if the key ring had been locked when player 9 logged on: the stored password is another player's.
    app->writeString("userData/uid", "9");
    // Only the id differs from what was stored for player 8, and that is enough to load nobody.
    EXPECT_EQ(known(), "0   ");
}

TEST(ZQConfig, KnowsWhichGamesATargetOffers) {
    EXPECT_EQ(ZQConfig::gameId("bura"), 104);
    // Names of games are compared with their case; 0 stands for an unknown one.
    EXPECT_EQ(ZQConfig::gameId("Bura"), 0);
    EXPECT_EQ(ZQConfig::handle(123), "slots_paradise");
    for (const char* handle : {"blackjack_sixdeck", "roulette_europe", "slots_gusar"}) {
        EXPECT_TRUE(ZQConfig::isImplementedGame(handle, "slots"));
        EXPECT_FALSE(ZQConfig::isImplementedGame(handle, "test"));
        EXPECT_FALSE(ZQConfig::isImplementedGame(handle, "club"));
    }
    EXPECT_FALSE(ZQConfig::isGameSupportedByTarget(69, "pool"));
    EXPECT_TRUE(ZQConfig::isImplementedGame("durak2_podkidnoy", {}));
    EXPECT_EQ(ZQConfig::projectIconByProjectId(48), "");
    EXPECT_EQ(ZQConfig::projectIconByProjectId(44), "ui_project_icon_win");
    EXPECT_EQ(ZQConfig::application("poker"), "ZQ.Modules.ZQApplicationPoker");
    // An unknown name, here one with a wrong capital, falls back to the test application.
    EXPECT_EQ(ZQConfig::application("Poker"), "ZQ.Modules.ZQApplicationTest");
}

TEST_F(Shell, GamesDescribeThemselvesAsTheCatalogueDoes) {
    begin(1080, 2340, 400);
    ASSERT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }));
    const std::vector<std::string> games = engine::templates::names("games");
    // An empty list would let the loop below pass without checking a game.
    EXPECT_FALSE(games.empty());
    for (const std::string& name : games) {
        const auto* game = engine::templates::find(name)->get<ZQGameDescription>();
        ASSERT_TRUE(game) << name;
        EXPECT_NE(ZQConfig::gameId(game->gameName), 0) << name << ": the catalogue has no '" << game->gameName << "'";
        EXPECT_EQ(game->isCasinoGame, ZQConfig::isCasinoGame(game->gameName)) << name;
        EXPECT_EQ(game->isSlotGame, ZQConfig::isSlotGame(game->gameName)) << name;
        EXPECT_EQ(game->isOffline, ZQConfig::isOfflineGame(game->gameName)) << name;

        const std::string& handle = game->gameName;
        EXPECT_NE(TopLook::title(handle, ""), "") << "no text top." << handle;
        EXPECT_TRUE(TopLook::icon(handle)) << "no sprite gameicon/ui_game_icon_small_" << ZQConfig::gameId(handle);
        // ZQVTopCompetition lists the match-3 game in place of slots_pirates.
        EXPECT_TRUE(testing::Matches(testing::Contains(handle))(ZQStorage::games()) || handle == "slots_d3avozivo")
            << "ZQStorage::games() has no " << handle << ": it is missing in the tops and records";
    }
}

TEST(ZQConfig, ReadsWhatOutsideServicesGave) {
    // The text mixes both kinds of line ends and has none at its end. A value begins after the
    // first equals sign, so okKey keeps "a = b". With nothing after the sign, the indented lines
    // below are the value, each ended by \r\n. The entries for durak also answer for the name
    // durak_and.
    engine::resources::add("services", {{"services",
                                         "fbID.durak = 12\r\nokKey.durak = a = b\n"
                                         "gpgsAchievements.durak =\n  <first/>\n  <second/>\nvkID.durak = 3"}});
    EXPECT_EQ(ZQConfig::fbID("durak_and"), "12");
    EXPECT_EQ(ZQConfig::okKey("durak_and"), "a = b");
    EXPECT_EQ(ZQConfig::gpgsAchievements("durak_and"), "  <first/>\r\n  <second/>\r\n");
    EXPECT_EQ(ZQConfig::vkID("durak_and"), "3");
    // Joining the two texts checks in one step that both are empty: a missing key and a game
    // without entries.
    EXPECT_EQ(ZQConfig::okID("durak_and") + ZQConfig::fbID("nardi"), "");
}

TEST_F(Shell, EveryThemeHasItsSprite) {
    for (const auto* names :
         {&ZQApplicationBase::g_baseColors, &ZQApplicationBase::g_baseArts, &ZQApplicationBase::g_baseGradients})
        for (const std::string& name : *names) EXPECT_TRUE(engine::sprites::find("theme/" + name)) << name;
}

}  // namespace
