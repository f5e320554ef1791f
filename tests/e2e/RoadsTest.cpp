#include <filesystem>
#include <fstream>
#include <sstream>

#include "app/ZQApplicationBase.h"
#include "engine/Image.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "localserver/Server.h"
#include "tests/support/Companion.h"
#include "tests/support/House.h"
#include "tests/support/Services.h"
#include "ui/ZQVModalManager.h"

namespace {

/// The names of the steps files beside this one. Each is played from the client's start, with a server of its own.
std::vector<std::string> roads() {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(ROADS))
        if (entry.path().extension() == ".steps") names.push_back(entry.path().stem().string());
    std::sort(names.begin(), names.end());
    return names;
}

/// The steps of a file; empty if it doesn't exist.
std::string read(const std::string& road) {
    std::ostringstream text;
    text << std::ifstream(std::filesystem::path(ROADS) / (road + ".steps")).rdbuf();
    return text.str();
}

struct Client : testing::Test {
    Client() {
        house.server();
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        // No steps file can pay: the product decides how its purchase ends.
        auto store = std::make_unique<ScriptedStore>(
            std::vector<engine::Store::Product>{{"chips_10k", "Handful (Velmaro)", "", "EUR", 0.99},
                                                {"chips_60k", "Cancelled (Velmaro)", "", "EUR", 4.99},
                                                {"chips_150k", "Refused (Velmaro)", "", "EUR", 9.99}});
        store->outcomes = {{"chips_60k", ScriptedStore::Cancelled}, {"chips_150k", ScriptedStore::Refused}};
        engine::Store::install(std::move(store));
        // The photo picker always gives this file.
        const auto photo = (house.data() / "photo.png").string();
        const auto png = engine::Bitmap{64, 48, std::vector<std::uint8_t>(64 * 48 * 4, 200)}.png();
        std::ofstream(photo, std::ios::binary).write(reinterpret_cast<const char*>(png.data()), std::ssize(png));
        engine::PhotoPicker::install(std::make_unique<ScriptedPhotoPicker>(photo));
        canvas = engine::templates::find("Canvas")->clone();
    }
    ~Client() override {
        engine::Store::install(nullptr);
        engine::PhotoPicker::install(nullptr);
    }
    House house;
    engine::Object* canvas;
};

/// If the folder "companions" has a file of the same name, a second client plays its steps at the same time.
struct Roads : Companion, Client, testing::WithParamInterface<std::string> {
    Roads() : Companion(read("companions/" + GetParam())) {}
};

TEST_P(Roads, LeadWhereTheyShould) {
    engine::Steps steps(read(GetParam()), GetParam(), house.server().address());
    while (!steps.failed() && failure().empty() && !(steps.done() && done())) {
        house.frame();
        if (!steps.done()) steps.update();
        frame(house.server());
    }
    EXPECT_EQ(steps.failure(), "");
    EXPECT_EQ(failure(), "");
    EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty());
}

struct Look : Client {};

TEST_F(Look, ANewThemeReachesAllThatIsOpen) {
    EXPECT_EQ(house.steps("wait ZQSEnter 20\ntap LoginButton\nwait ZQSLogon\ngone ZQSEnter"), "");
    ZQVModalManager::manager()->modalShow("ZQVModalExit", {}, true);
    house.frame();
    ZQApplicationBase::setTheme("ui_theme_color_wine", "ui_theme_art_1");
    house.run(0.1);
    std::map<std::string, int> colors;
    for (const auto* image : canvas->findAll<engine::Image>())
        if (const auto& sprite = image->shownSprite(); sprite && sprite->name.find("theme_color") != std::string::npos)
            ++colors[sprite->name];
    EXPECT_THAT(colors, testing::ElementsAre(testing::Pair("theme/ui_theme_color_wine", testing::Gt(10))));
}

INSTANTIATE_TEST_SUITE_P(Steps, Roads, testing::ValuesIn(roads()), [](const auto& road) { return road.param; });

}  // namespace
