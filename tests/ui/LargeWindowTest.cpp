// Above a certain width, a larger window shows more, and its letters grow less than the window.
#include "app/ZQVRoot.h"
#include "engine/Platform.h"
#include "engine/Template.h"
#include "screens/ZQVNavigator.h"
#include "tests/support/Online.h"
#include "tests/support/TableHouse.h"
#include "ui/ZQVLayout.h"

namespace {

using engine::DeviceInfo;

// Starts the client in a window of 1280x800, to which the factors in the first test refer.
struct LargeWindow : testing::Test {
    void SetUp() override {
        // Set before the client is built, so that its first layout already has this size.
        resize(1280, 800);
        engine::templates::find("Canvas")->clone();
        ASSERT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }));
    }
    // Lets the client run for a tenth of a second, so that callers can measure right after it.
    void resize(int width, int height, float dpi = 0, DeviceInfo::Kind kind = DeviceInfo::Kind::Desktop) {
        auto& machine = engine::deviceInfo();
        machine.width = width;
        machine.height = height;
        machine.dpi = dpi;
        machine.kind = kind;
        house.run(0.1);
    }
    static float unit(const engine::Object& object) { return object.transform().worldScale().x; }
    House house;
};

TEST_F(LargeWindow, HasRoomInsteadOfLargerLetters) {
    auto* navigator = ZQApplication::app()->navigator();
    const auto& scene = navigator->gotoSceneNoAnim("ZQSHelp")->object();
    const auto& root = *ZQVRoot::current();
    // Measured before the first resize; the factors below are multiples of it.
    const float usual = unit(scene);
    const struct {
        int width, height;
        float dpi;
        DeviceInfo::Kind kind;
        // A window of 2560 is twice as wide as usual: the game doubles, but the letters grow by
        // the root of 2, 1.414. At 1920 the factors are 1.5 and its root, 1.225. A smaller window
        // shrinks both alike, to 0.75. On a phone, or at 192 dpi, the letters grow as much as the
        // game. The last row returns to the first size, so that nothing may linger from the
        // others.
        float letters, game;  // relative to those at 1280x800
    } screens[] = {
        {2560, 1600, 0, DeviceInfo::Kind::Desktop, 1.414f, 2},
        {1920, 1080, 96, DeviceInfo::Kind::Desktop, 1.225f, 1.5f},
        {960, 600, 0, DeviceInfo::Kind::Desktop, 0.75f, 0.75f},
        {2560, 1600, 192, DeviceInfo::Kind::Desktop, 2, 2},
        {2560, 1600, 0, DeviceInfo::Kind::Phone, 2, 2},
        {1280, 800, 0, DeviceInfo::Kind::Desktop, 1, 1},
    };
    for (const auto& [width, height, dpi, kind, letters, game] : screens) {
        resize(width, height, dpi, kind);
        EXPECT_NEAR(unit(scene) / usual, letters, 0.001f) << width;
        EXPECT_NEAR(unit(*root.MainWindow) / usual, game, 0.001f) << width;
        const engine::Rect whole{0, 0, static_cast<float>(width), static_cast<float>(height)};
        for (const engine::Object* place :
             std::initializer_list<const engine::Object*>{&scene, root.ModalPlace, root.CallPlace}) {
            // These places share the unit of the letters and must still fill the window, so they
            // need more units. With the usual number of units, the place at 2560x1600 would cover
            // only 1.414 / 2, about 71 percent of the width.
            EXPECT_EQ(unit(*place), unit(scene)) << width;
            const engine::Rect bounds = place->transform().bounds();
            EXPECT_NEAR(bounds.x, 0, 0.01f) << width;
            EXPECT_NEAR(bounds.width, whole.width, 0.01f) << width;
            EXPECT_NEAR(bounds.height, whole.height, 0.01f) << width;
        }
    }
}

// At the table the modals take the unit of the game, and in other scenes the smaller one of the
// letters. The test goes from the table to a help topic and back.
TEST_F(BlackjackHouse, ModalsAreAsLargeAsTheSceneBelowThem) {
    auto& machine = engine::deviceInfo();
    machine.width = 2560;
    machine.height = 1600;
    machine.kind = DeviceInfo::Kind::Desktop;
    ASSERT_EQ(house.steps(std::string(sit) + "\nwait Buttons/deal 30"), "");
    // Looks the object up anew for each measurement, since scenes come and go in between.
    const auto unit = [](const char* name) { return engine::Steps::find(name).at(0)->transform().worldScale().x; };
    const float table = unit("GameWindow");
    EXPECT_EQ(unit("ModalPlace"), table);
    ASSERT_EQ(house.steps("tap infoButton\nwait TableMenu\ntap HelpButton\nwait ZQSHelpTopic"), "");
    // Measured while both scenes exist; the table may not change its size before it is gone.
    EXPECT_EQ(unit("GameWindow"), table) << "it is still seen beside the scene that comes";
    ASSERT_EQ(house.steps("gone ZQSGame"), "");
    // The window is twice as wide as 1280, so the game's factor is 2 and that of the letters 2 /
    // 1.414 = 1.414.
    EXPECT_NEAR(unit("ModalPlace"), table / std::sqrt(2.f), 0.001f);
    ASSERT_EQ(house.steps("key back\ngone ZQSHelpTopic"), "");
    EXPECT_EQ(unit("ModalPlace"), table);
    EXPECT_EQ(unit("GameWindow"), table);
}

}  // namespace
