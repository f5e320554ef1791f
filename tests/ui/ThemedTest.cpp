/*
 * Checks the themed controls from the input to the picture: which layer shows a state, which end a
 * switch goes to, how a group finds its entries, and which colours a panel takes. Most tests put
 * markup on the stage, tap or drag it, and read the result from the control's parts. Where states
 * matter, they share one markup with a layer for each state, of which a helper lists the active
 * ones. A change of theme reaches the panel through the event manager that the fixture creates.
 */
#include "ui/Themed.h"

#include "core/ZQEventManager.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/ScrollView.h"
#include "engine/Text.h"
#include "tests/support/Stage.h"
#include "ui/Theme.h"
#include "ui/ZQVDropdown.h"
#include "ui/ZQVInput.h"
#include "ui/ZQVLabel.h"
#include "ui/ZQVPanel.h"
#include "ui/ZQVSelectable.h"
#include "ui/ZQVSwitch.h"
#include "ui/ZQVToggle.h"

namespace {

using engine::input;
using engine::Key;
using engine::Object;

struct Controls : Stage {
    Controls() { manager.create(); }
    /// The names of the control's parts that are shown, each for one state.
    static std::string shown(const engine::Component& control) {
        std::string names;
        for (ZQVImageBackground* state : control.object().findAll<ZQVImageBackground>())
            if (state->object().active()) names += state->object().name() + " ";
        return names;
    }
    ZQEventManager manager;
};

// Only Enabled is active at first, so the control has to switch the others itself. The image
// before them has an alpha of 0 and draws nothing.
constexpr const char* states = R"(<Image color="#FFFFFF00"/>
    <object name="Enabled"><ZQVImageBackground/><object name="Back"><Image/></object></object>
    <object name="Active" active="false"><ZQVImageBackground/><object name="Back"><Image/></object></object>
    <object name="Edit" active="false"><ZQVImageBackground/><object name="Back"><Image/></object></object>
    <object name="Disabled" active="false"><ZQVImageBackground/><object name="Back"><Image/></object></object>)";

TEST_F(Controls, ALabelLightsUpOnlyWhenItIsSelectable) {
    for (const bool selectable : {false, true}) {
        Object* view = put(fmt::format(
            R"(<object name="l" place="0 0 200 200"><ZQVLabel m_selectable="{}"/>{}</object>)", selectable, states));
        auto* label = view->find<ZQVLabel>();
        // In front, the Active layer appears right under the pointer during the press. The label
        // must still return to Enabled on the release.
        label->m_active->object().toFront();
        input().press(0, {500, 500});
        house.frame();
        EXPECT_THAT(shown(*label), testing::HasSubstr(selectable ? "Active" : "Enabled"));
        input().release(0, {500, 500});
        house.frame();
        EXPECT_THAT(shown(*label), testing::HasSubstr("Enabled"));
        // Shows at once, without a frame in between.
        label->setInteractable(false);
        EXPECT_THAT(shown(*label), testing::HasSubstr("Disabled"));
        // Makes room, so that the press of the next pass meets only the new label.
        view->destroyNow();
    }
}

TEST_F(Controls, AnInputShowsThatItIsEditedUntilItLosesTheFocus) {
    Object* view = put(fmt::format(R"(<object name="in" place="0 0 400 100"><ZQVInput label="T" m_text="T"/>{}
        <object name="View" fill="0 0 0 0"><object name="T" fill="0 0 0 0"><Text/></object></object></object>)",
                                   states));
    auto* field = view->find<ZQVInput>();
    tap({500, 500});
    EXPECT_EQ(shown(*field), "Edit ");
    // A pointer that merely moves over the field may not replace the Edit state.
    input().move(-1, {500, 500});
    house.frame();
    EXPECT_EQ(shown(*field), "Edit ");

    // The field reaches from 300 to 700 across, so this tap is outside and takes the focus away.
    tap({20, 20});
    EXPECT_EQ(shown(*field), "Enabled ");
}

TEST_F(Controls, AnAnimatorFadesTheLayersOfASurface) {
    put(R"(<object name="s"><ZQVImageBackground/><Animator/><object name="Back"><Image/></object></object>)");
    auto* animator = canvas->find<engine::Animator>();
    std::vector<std::string> problems;
    animator->animation = engine::animations::read(
        R"(<animation><state name="fade"><number field="m_backAlpha" at="0 1" to="0 1"/></state></animation>)",
        problems);
    ASSERT_THAT(problems, testing::IsEmpty());
    animator->play("fade");
    house.run(0.5);
    // The animation drives a number of the surface, and this looks at whether it arrives in the
    // colour of the image. Half a second into the way from 0 to 1, it should be about 0.5.
    EXPECT_NEAR(canvas->find<ZQVImageBackground>()->m_back->color().a, 0.5, 0.1);
}

TEST_F(Controls, ATapInvertsASwitchAndADragLeavesItAtTheNearerEnd) {
    engine::PointerEvent event;
    event.press = {100, 100};
    // The switch was on before. A way of 10 still counts as a tap and turns it off. From 11 on it
    // is a drag, and the handle's value decides: 0.5 goes to off, 0.51 to on.
    for (const auto& [moved, value, expected] :
         {std::tuple{10.f, 0.f, false}, {11.f, 0.5f, false}, {11.f, 0.51f, true}}) {
        event.at = {100 + moved, 100};
        EXPECT_EQ(ZQVToggle::released(event, true, value), expected) << moved << " " << value;
    }

    Object* view = put(R"(<use template="Toggle" name="t"/><use template="Switch" name="s" place="0 300 600 120"/>)");
    auto* toggle = view->find<ZQVToggle>();
    tap(middle(view->findPath("t/Track")));
    EXPECT_TRUE(toggle->boolValue());
    EXPECT_FLOAT_EQ(toggle->value(), 1);
    EXPECT_FLOAT_EQ(toggle->fillImage->color().a, 1);
    auto* light = view->find<ZQVSwitch>();
    tap(middle(view->findPath("s/Slider")));
    EXPECT_TRUE(light->boolValue());
    EXPECT_TRUE(light->m_lightOn->object().active());
    // A disabled switch keeps its value but trades its light for the disabled frame, and the tap
    // that follows changes nothing.
    light->interactable(false);
    EXPECT_FALSE(light->m_lightOn->object().active());
    EXPECT_TRUE(light->m_disableFrame->object().active());
    tap(middle(view->findPath("s/Slider")));
    EXPECT_TRUE(light->boolValue());
}

/// On the switch itself, the mouse would drag the handle.
TEST_F(Controls, TheWordsBesideASwitchSwitchItAndMoveThePage) {
    Object* view = put(R"(<object name="Page" place="0 0 800 400"><ScrollView content="Rows"/><ClipRect/><Image/>
        <object name="Rows" anchor="topEdge" pivot="0.5 1" place="0 0 0 900">
          <use template="Toggle" name="t" anchor="top" place="0 -200 600 120"><set at="Label" Text.text="Sounds"/></use>
        </object></object>)");
    auto* toggle = view->find<ZQVToggle>();
    // Computed anew each time, because the label moves with the page.
    const auto words = [&] { return middle(view->findPath("t/Label")); };
    tap(words());
    EXPECT_TRUE(toggle->boolValue());
    house.run(0.5);
    // Both pointers must scroll the page by the words.
    for (const int pointer : {0, -1}) {
        const auto from = words();
        input().press(pointer, from);
        for (int i = 1; i <= 10; ++i) {
            // Ten steps of 10 go as far sideways as up, so a sideways part alone may not hand the
            // drag to the switch.
            input().move(pointer, from + engine::Vec2(10, 10) * static_cast<float>(i));
            house.frame();
        }
        house.run(0.5);
        input().release(pointer, from + engine::Vec2(100, 100));
        house.run(0.5);
        EXPECT_GT(words().y, from.y + 50) << pointer;
        // The drag began on the words but was no tap, so the toggle is still on.
        EXPECT_TRUE(toggle->boolValue() && toggle->value() == 1) << pointer;
        // Scrolls back, so that the second pointer begins like the first.
        view->find<engine::ScrollView>()->setNormalizedPosition({0, 1});
        house.run(0.5);
    }
}

TEST_F(Controls, AGroupKnowsItsEntriesByPlaceAndValue) {
    // Entries a and c have no value set here and answer to their place, 0 and 2. Entry b is given
    // 0, the same as a.
    Object* view = put(
        R"xml(<ZQVSelectableGroup><m_pages><item value="p0"/><item value="p1"/><item value="p2"/></m_pages></ZQVSelectableGroup>
        <use template="Tab" name="a"/><use template="Tab" name="b" change="onPageSelect(0)"><set ZQVSelection.m_value="0"/></use>
        <use template="Tab" name="c" change="onPageSelect(0)"/>
        <object name="p0"><ClipRect/></object><object name="p1"><ClipRect/></object><object name="p2"><ClipRect/></object>)xml");
    auto* group = view->get<ZQVSelectableGroup>();
    ASSERT_EQ(group->getSelectableCount(), 3);
    EXPECT_EQ(group->selectedIndex(), -1);
    EXPECT_EQ(group->getSelectable("0"), group->getSelectable(0));  // the first of two with this value
    group->setSelected("2");
    EXPECT_EQ(group->selectedIndex(), 2);
    // The page of the selected entry has its clipping switched off, that of the first entry has it
    // on.
    EXPECT_FALSE(view->child("p2")->get<engine::ClipRect>()->enabled());
    EXPECT_TRUE(view->child("p0")->get<engine::ClipRect>()->enabled());
    group->setSelected(1);
    EXPECT_EQ(group->selected(), group->getSelectable(1));
    // An index past the end and an unknown value are both ignored, so entry 1 stays selected.
    group->setSelected(7);
    group->setText("none", "nowhere");
    EXPECT_EQ(group->selectedIndex(), 1);
    group->setText("Two", 1);
    EXPECT_EQ(view->findPath("b/Label")->get<engine::Text>()->text(), "Two");
}

TEST_F(Controls, ADropdownChoosesByTextAndByPicture) {
    auto* dropdown = put(R"(<use template="Dropdown" name="d"/>)")->find<ZQVDropdown>();
    const auto flag = engine::sprites::find("icons/flag");
    // Removes the cells that the template may bring, so that the places counted below are those of
    // the two added here.
    dropdown->clearCells();
    dropdown->addCell("one");
    dropdown->addCellWithPicture("two", flag);
    // Selects the cell that has this picture, which is the second.
    dropdown->icon(flag);
    EXPECT_EQ(dropdown->text(), "two");
    // No cell has this text, so the choice stays at 1.
    dropdown->text("three");
    EXPECT_EQ(dropdown->value(), 1);
}

TEST_F(Controls, APanelTakesAsMuchOfTheThemeAsItsKindWants) {
    Object* view =
        put(R"(<use template="ColorPanel" name="p"><set ZQVPanel.m_isLobby="true" ZQVPanel.m_isButton="true"/></use>)");
    auto* panel = view->find<ZQVPanel>();
    EXPECT_EQ(panel->m_back->color(), (engine::Color{0.8f, 0.8f, 0.8f, 0.65f}));
    // The colour is set before the event is sent, because the panel picks its sprite when the
    // event arrives.
    Theme::g_baseColor = "ui_theme_color_night";
    manager.eventSend(nullptr, Theme::eventThemeChange, {});
    EXPECT_EQ(panel->m_back->sprite(), engine::sprites::find("theme/ui_theme_color_night"));
    // Without a sprite the back turns fully transparent instead of staying as a plain area of
    // colour.
    panel->setBack(nullptr);
    EXPECT_EQ(panel->m_back->color().a, 0);
}

}  // namespace
