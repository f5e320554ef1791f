#include "engine/Button.h"
#include "engine/Steps.h"
#include "tests/support/Online.h"

namespace {

struct NewTable : Player {};

TEST_F(NewTable, IsNotLockedWithNothing) {
    ASSERT_EQ(house.steps("wait blackjack_sixdeck/iconCount 20\ntap blackjack_sixdeck\nwait ZQSRoom\ngone ZQSLobby\n"
                          "tap CreateButton\nwait BlackjackConvention 20\ngone ZQSRoom\nready createButton"),
              "");
    const auto* create = engine::Steps::find("createButton").at(0)->get<engine::Button>();
    ASSERT_EQ(house.steps("tap changePasswordToggle/Slider"), "");
    house.run(0.3);
    EXPECT_FALSE(create->interactable());
    ASSERT_EQ(house.steps("type passwordInputField \"  \"\nsubmit"), "");
    house.run(0.3);
    EXPECT_FALSE(create->interactable());
    EXPECT_EQ(house.steps("type passwordInputField \"sesame\"\nready createButton\ntype passwordInputField \"\"\n"
                          "tap changePasswordToggle/Slider\nready createButton"),
              "");
}

}  // namespace
