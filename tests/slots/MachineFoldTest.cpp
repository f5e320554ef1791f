/*
 * Builds a window with a slot machine, changes the size of the device again and again, and
 * compares the bounds of the controls with those of the reels. One machine goes through all the
 * screens, so each layout has to replace the one before it, and the last turn must bring back the
 * first.
 */
#include "engine/Platform.h"
#include "engine/Template.h"
#include "tests/support/Online.h"

namespace {

TEST_F(Client, TheControlsOfAMachineStandInAFrameLikeTheReels) {
    auto* machine =
        engine::templates::read(R"(<object name="window"><Canvas/><use template="SlotMachine" name="Slots"/></object>)",
                                "window")
            ->clone();
    const auto at = [&](const char* path) { return machine->findPath(path)->transform().bounds(); };
    // The new size alone moves nothing that can be relied on; the house has to run before bounds
    // are read.
    const auto turn = [&](int width, int height) {
        engine::deviceInfo().width = width;
        engine::deviceInfo().height = height;
        house.run(0.1);
    };
    turn(1152, 2048);
    const engine::Rect upright = at("Panel/Money");
    const struct {
        int width, height;
        bool asHigh;
    } screens[] = {{2048, 1536, true}, {2048, 1280, true}, {2048, 1152, true},
                   {2048, 1085, true}, {2048, 945, true},  {1820, 945, false}};
    for (const auto& [width, height, asHigh] : screens) {
        SCOPED_TRACE(fmt::format("{} x {}", width, height));
        turn(width, height);
        const engine::Rect frame = at("Panel/Frame"), reels = at("Board/Frame"), inside = at("Panel/Frame/Inside");
        // Both edges must agree to within one unit. At a height of 945 they do so at a width of
        // 2048, but not at 1820.
        EXPECT_EQ(std::abs(frame.top() - reels.top()) < 1 && std::abs(frame.y - reels.y) < 1, asHigh);
        EXPECT_GE(frame.y, 0);
        EXPECT_LE(frame.top(), height);
        for (const char* row : {"Panel/Money", "Panel/Stake", "Panel/Play", "Panel/More"}) {
            EXPECT_GE(at(row).y, inside.y) << row;
            EXPECT_LE(at(row).top(), inside.top()) << row;
            EXPECT_GE(at(row).x, inside.x) << row;
            EXPECT_LE(at(row).right(), inside.right()) << row;
        }
        EXPECT_TRUE(machine->findPath("Backdrop/Wide")->activeInTree());
        EXPECT_FALSE(machine->findPath("Backdrop/Scenery")->active());
    }
    turn(1152, 2048);
    // Compared exactly, so turning there and back may leave no offset behind.
    EXPECT_EQ(at("Panel/Money"), upright);
    EXPECT_FALSE(machine->findPath("Backdrop/Wide")->active());
    EXPECT_TRUE(machine->findPath("Backdrop/Scenery")->active());
}

}  // namespace
