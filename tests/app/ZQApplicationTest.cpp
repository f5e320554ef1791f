#include "app/ZQApplication.h"

#include "app/ZQApplicationBase.h"
#include "app/ZQConfig.h"
#include "app/ZQVRoot.h"
#include "core/ZQEventManager.h"
#include "core/ZQLocalizator.h"
#include "engine/Input.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "services/ZQFile.h"
#include "tests/support/House.h"

namespace {

struct Shell : testing::Test {
    ZQVRoot* begin(int width, int height, float dpi) {
        auto& machine = engine::machine();
        machine.width = width;
        machine.height = height;
        machine.dpi = dpi;
        machine.kind = engine::Machine::Kind::Phone;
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
    EXPECT_EQ(app->readString("device/code"), app->code());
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
    ZQLocalizator first;  // there can be no second one
    ZQVRoot* root = begin(1080, 2340, 400);
    house.run(0.1);
    ASSERT_TRUE(ZQApplication::app());
    EXPECT_FALSE(ZQApplication::app()->isCreate());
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
    for (const Case& c :
         {Case{1536, 2048, 264, true, true, 2}, {2400, 1080, 400, false, false, 2}, {1000, 1000, 0, false, false, 1}}) {
        ZQVRoot* root = begin(c.width, c.height, c.dpi);
        house.run(0.1);
        EXPECT_EQ(root->isPad(), c.pad) << c.width;
        EXPECT_EQ(root->isPortrait(), c.portrait) << c.width;
        EXPECT_EQ(root->scale(), c.scale) << c.width;
        root->object().destroy();
        house.run(0.1);
    }
}

TEST_F(Shell, TurnsWithTheWindowAndOnDemand) {
    const ZQVRoot* root = begin(1152, 2048, 400);
    house.run(0.1);
    EXPECT_EQ(root->widthReferenceDefault(), 1152);
    engine::machine().width = 2500;
    house.run(0.1);
    EXPECT_TRUE(root->isLandscape());
    EXPECT_EQ(root->widthReferenceDefault(), 2048);
    ZQVRoot::current()->onRotateTouch(3);
    house.run(0.1);
    EXPECT_TRUE(root->isPortrait() && root->isPhone() && ZQApplication::app()->isActive());
    EXPECT_EQ(engine::machine().width, 2048);
    EXPECT_EQ(root->widthReferenceDefault(), 1152);
}

TEST_F(Shell, AnAccountWhosePasswordCannotBeReadNowStaysStored) {
    const auto store = [](const char* path, const char* text) {
        ZQFileString file;
        file.contentStringSet(text);
        ASSERT_TRUE(file.save(path));
    };
    for (const char* path : {"userData/login", "userData/nick", "userData/avatar", "userData/date"}) store(path, "x");
    store("userData/uid", "7");
    begin(1080, 2340, 400);
    house.run(0.1);
    auto* app = ZQApplication::app();
    EXPECT_FALSE(app->isLast());
    EXPECT_EQ(app->readString("userData/uid"), "7");

    engine::credentials::save("userData/password", "secret");
    EXPECT_TRUE(app->lastLoad());
    EXPECT_TRUE(app->isLast(7));
    app->lastNick("");
    EXPECT_FALSE(app->lastSave());
    EXPECT_EQ(app->readString("userData/uid"), "0");
    EXPECT_EQ(engine::credentials::load("userData/password").answer, engine::credentials::Answer::None);
}

TEST(ZQConfig, KnowsWhichGamesATargetOffers) {
    EXPECT_EQ(ZQConfig::gameId("bura"), 104);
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
    EXPECT_EQ(ZQConfig::application("Poker"), "ZQ.Modules.ZQApplicationTest");
}

TEST_F(Shell, EveryThemeHasItsSprite) {
    for (const auto* names : {&ZQApplicationBase::g_baseColors, &ZQApplicationBase::g_baseArts, &ZQApplicationBase::g_baseGradients})
        for (const std::string& name : *names) EXPECT_TRUE(engine::sprites::find("theme/" + name)) << name;
}

}  // namespace
