/*
 * Checks which modals close when their veil is pressed beside the sheet, and what becomes of the
 * presses that follow. Modals are shown by name through the manager and held by weak references,
 * since they may vanish while a test still asks about them. Menus must close on a press, but not
 * on a swipe or during a wait; questions, forms and errors must stay open.
 */
#include "ui/DismissArea.h"

#include "engine/Input.h"
#include "engine/TextInput.h"
#include "tests/support/Online.h"
#include "ui/Waiting.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVModalManager.h"

namespace {

using engine::input;

struct DismissAreaTest : Player {
    /// The modal's lower left corner, which no sheet covers.
    static engine::Vec2 corner(const engine::Object& modal) {
        const auto bounds = modal.find("Veil")->transform().bounds();
        return {bounds.x + 4, bounds.y + 4};
    }
    // The pointer returns to its start before the release, so with an offset only the way between
    // tells a swipe from a press.
    void press(engine::Vec2 at, engine::Vec2 by = {0, 0}) {
        input().press(0, at);
        house.frame();
        input().move(0, at + by);
        house.frame();
        input().move(0, at);
        input().release(0, at);
        house.frame();
    }
    engine::WeakRef<ZQVModal> open(const char* name) {
        const engine::WeakRef<ZQVModal> modal = ZQVModalManager::manager()->modalShow(name, {}, true);
        house.run(1.5);
        return modal;
    }
    // A modal that is retiring counts as closed, even while its object still exists.
    static bool isOpen(const engine::WeakRef<ZQVModal>& modal) { return modal && !modal->isRetire(); }
};

TEST_F(DismissAreaTest, APressClosesTheMenuAndReachesNothingBelow) {
    for (const char* name : {"ZQVModalBank", "ZQVModalEnter", "ZQVModalPointsget", "ZQVModalNews", "ZQVModalUserInfo",
                             "ZQVModalProfile", "ZQVGameMenu", "ZQVPickerString"}) {
        SCOPED_TRACE(name);
        const auto modal = open(name);
        ASSERT_TRUE(modal);
        const auto at = corner(modal->object());
        press(at, {0, 200});
        EXPECT_TRUE(isOpen(modal)) << "a swipe is no press, wherever it ends";
        {
            // The block bounds the life of the wait: the two presses inside it must not close the
            // modal, the one after it must.
            Waiting wait(*modal);
            wait.begin(nullptr);
            press(at);
            house.run(0.5);
            press(at);
        }
        house.run(1.5);
        ASSERT_TRUE(isOpen(modal)) << "he waits";
        press(at);
        EXPECT_FALSE(isOpen(modal));
        EXPECT_FALSE(input().acceptsPress(at)) << "who presses on bets nothing";
        // These presses come while the place is still blocked. It has to be free about 0.4 seconds
        // after the last of them, so they may not prolong the block by more than that.
        for (int i = 0; i < 2; ++i) {
            house.run(0.5);
            press(at);
        }
        house.run(0.4);
        EXPECT_TRUE(input().acceptsPress(at)) << "he may mean what lies there, and need not pause for it";
    }
}

TEST_F(DismissAreaTest, QuestionsFormsAndErrorsWait) {
    for (const char* name : {"ZQVModalYesNo", "ZQVModalError", "ZQVModalExit", "ZQVModalLogin", "ZQVModalRegister",
                             "ZQVModalRemind", "ZQVModalTablePassword"}) {
        const auto modal = open(name);
        ASSERT_TRUE(modal) << name;
        press(corner(modal->object()));
        EXPECT_TRUE(isOpen(modal)) << name;
        ZQVModalManager::manager()->modalHideAll();
    }
}

}  // namespace
