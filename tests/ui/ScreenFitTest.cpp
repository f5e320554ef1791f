/*
 * Checks that views fit the screen: inside its cut-outs, within their margins, in the first frame,
 * and clear of the button that leads out. The fixture sets the shared device info to 1000x2000 and
 * turns markup into objects that each have a canvas of their own. The tests change the device
 * info, let the house run, and compare the transforms with it.
 */
#include "engine/Platform.h"
#include "engine/Template.h"
#include "tests/support/House.h"
#include "ui/BasePopupLayout.h"
#include "ui/ZQVSafeArea.h"

namespace {

using engine::deviceInfo;
using engine::Vec2;

struct Fitted : testing::Test {
    Fitted() {
        deviceInfo().width = 1000;
        deviceInfo().height = 2000;
    }
    engine::Object* put(const char* name, const std::string& inside) {
        return engine::templates::read(fmt::format(R"(<object name="{}"><Canvas/>{}</object>)", name, inside), name)
            ->clone();
    }
    House house;
};

struct Told : engine::Tracked {
    void onTurn() { ++turns; }
    int turns = 0;
};

TEST_F(Fitted, TheSafeAreaFollowsTheCutOuts) {
    deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
    deviceInfo().safeArea = {0, 100, 1000, 1800};
    // This one has no child to fit and must do without. It also makes two areas, and still the
    // turn below may be told only once.
    put("bare", "<ZQVSafeArea/>");
    const auto* area = put("fitted", R"(<ZQVSafeArea/><object name="SafeArea" fill="0 0 0 0"/>)")->child("SafeArea");
    Told told;
    ZQVSafeArea::onOrientationChange.connect(&told, &Told::onTurn);
    house.run(0.1);
    EXPECT_EQ(area->transform().bounds(), deviceInfo().safeArea);
    EXPECT_EQ(ZQVSafeArea::GetSafeAreaSize(), Vec2(1000, 1800));
    std::swap(deviceInfo().width, deviceInfo().height);
    deviceInfo().safeArea = {100, 0, 1800, 1000};
    house.run(0.1);
    EXPECT_EQ(area->transform().bounds(), deviceInfo().safeArea);
    EXPECT_EQ(told.turns, 1);
    EXPECT_TRUE(ZQVSafeArea::isLandscape());
}

TEST_F(Fitted, APopupIsNoLargerThanTheScreen) {
    auto* popup = put("holder", R"(<object name="popup"><NotificationLayout desiredWithd="600" desiredHeight="5000"
        xMargins="-300" yMargins="-20"/></object>)")
                      ->child("popup");
    house.run(0.1);
    // The margins count on both sides: 1000 - 2 * 300 = 400 is less than the 600 desired, and 2000
    // - 2 * 20 = 1960 less than 5000.
    EXPECT_EQ(popup->transform().size(), Vec2(400, 1960));
    EXPECT_EQ(popup->transform().anchoredPosition(), Vec2(0, -20));
}

TEST_F(Fitted, AFormFillsItsPlaceInItsFirstPicture) {
    auto* view = put("around", R"(<object name="column" fill="0 0 0 0"><ColumnLayout/>
        <use template="FormLines" name="View"><LayoutElement preferred="500 900"/></use></object>)")
                     ->find("View");
    // A single frame, because a form that gets its size later would be seen to jump.
    house.frame();
    EXPECT_EQ(view->child("Lines")->transform().size(), view->transform().size());
}

TEST_F(Fitted, ABoardIsAsLargeAsTheWayOutAllows) {
    auto* window = put("window", R"(<object name="frame" fill="0 0 0 0"><BoardFrame corner="true"/>
        <object name="board" place="0 0 100 100"/></object><object name="backButton" anchor="topLeft" place="84 -72 120 120"/>)");
    const engine::Transform &board = window->find("board")->transform(),
                            &exit = window->find("backButton")->transform();
    const struct {
        int width, height;
        // The button reaches 144 from the left and 132 from the top, and the board keeps 12 away
        // from it. At 1000x1000 there is more room below, 1000 - 132 - 12 = 856, than beside it,
        // 844. At 1100x1000 the side wins with 1100 - 144 - 12 = 944. The other two screens have
        // room for the full 1000.
        float side;
    } screens[] = {{1000, 2000, 1000}, {1000, 1000, 856}, {1100, 1000, 944}, {2000, 1000, 1000}};
    for (const auto& [width, height, side] : screens) {
        deviceInfo().width = width;
        deviceInfo().height = height;
        house.run(0.1);
        EXPECT_NEAR(board.bounds().width, side, 1) << width;
        EXPECT_FALSE(board.bounds().overlaps(exit.bounds())) << width;
    }
}

}  // namespace
