/*
 * Builds controls from markup, presses them with simulated pointers and checks which reports come
 * out and in what order. Clicks sits on the view's root and logs the handlers that the markup
 * names; show() puts up a view and keeps a weak reference to its Clicks, and press() returns what
 * a series of presses has logged. Time is part of the input: the length of a press and the pause
 * after it decide what is reported, so the waits in the tests can't be shortened freely. Other
 * tests take the control away during a press, change its theme or let a handler destroy the view.
 */
#include "ui/ZQVButton.h"

#include "core/ZQEventManager.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/ScrollView.h"
#include "engine/Slider.h"
#include "tests/support/Stage.h"
#include "ui/Theme.h"
#include "ui/ZQShortLongPress.h"

namespace {

using engine::input;
using engine::Object;

class Clicks : public engine::Component {
public:
    void onClick() { log += "click "; }
    void onSingle() { log += "single "; }
    void onDouble() { log += "double "; }
    void onLong() { log += "long "; }
    // Destroys the whole view from within the report, so neither the control that called nor this
    // object exists when the call returns.
    void onBye() { object().destroyNow(); }
    std::string take() { return std::exchange(log, {}); }
    std::string log;
};
// These names are what the markup refers to, as in singleClick="onSingle".
const auto declaration = engine::Class<Clicks>("Clicks")
                             .operation("onClick", &Clicks::onClick)
                             .operation("onSingle", &Clicks::onSingle)
                             .operation("onDouble", &Clicks::onDouble)
                             .operation("onLong", &Clicks::onLong)
                             .operation("onBye", &Clicks::onBye);

struct Buttons : Stage {
    Buttons() { manager.create(); }

    /// Presses for so many seconds each, in quick succession. Returns what was reported until a while after the last
    /// press.
    std::string press(std::initializer_list<double> lengths) {
        for (const double seconds : lengths) {
            input().press(0, {500, 500});
            house.run(seconds);
            input().release(0, {500, 500});
            // A single frame between two presses, so that they can count as a double press.
            house.frame();
        }
        // A button that knows double presses holds a single one back until no second can follow.
        // The log must not be read before that.
        house.run(0.4);
        // A handler may have destroyed the view by now; the weak reference is then null and the
        // result empty.
        return clicks ? clicks->take() : std::string();
    }
    void show(const std::string& control) {
        Object* view = put("<Clicks/>" + control);
        clicks = view->get<Clicks>();
    }

    ZQEventManager manager;
    engine::WeakRef<Clicks> clicks;
};

TEST_F(Buttons, TellSingleDoubleAndLongPressesApart) {
    const std::string events = R"( singleClick="onSingle" doubleClick="onDouble" longPress="onLong" )";
    const auto button = [&](const char* flags) {
        show("<object name=\"b\"><Image/><ZQVButton " + events + flags + "/></object>");
    };
    button("");
    EXPECT_EQ(press({0.05}), "single ");
    EXPECT_EQ(press({0.05, 0.05}), "double ");
    // 0.6 seconds are too short for a long press and count as a single one. At 1.1 the long press
    // is reported, and the single one still follows it.
    EXPECT_EQ(press({0.6}), "single ");
    EXPECT_EQ(press({1.1}), "long single ");

    button("doubleClickIncludesClick=\"true\"");
    EXPECT_EQ(press({0.05}), "single ");
    // With this flag the first press isn't held back for a second, so a double press reports both.
    EXPECT_EQ(press({0.05, 0.05}), "single double ");

    button("clickOnPointerUp=\"true\"");
    // With clickOnPointerUp a long press has no single after it, but in a double press both
    // releases count as singles, with the double between them.
    EXPECT_EQ(press({1.1}), "long ");
    EXPECT_EQ(press({0.05, 0.05}), "single double single ");

    // A finger that moves the list around the button doesn't press it.
    const std::string list = R"(<object name="list" fill="0 0 0 0"><ScrollView/>)";
    show(list + R"(<object name="content" place="0 0 900 9000"><Image/><ZQVButton )" + events + "/></object></object>");
    // The content is much taller than the view, so the list can follow the finger. That alone must
    // take the press from the button.
    swipe({500, 500}, {0, 40}, 3);
    house.run(0.4);
    EXPECT_EQ(clicks->take(), "");
}

TEST_F(Buttons, TheSmallerKindsHaveOneClickAPress) {
    const auto doubles = [&](const char* flags) {
        show(std::string(
                 "<object name=\"b\"><Image/><ZQVButtonDoubleClick click=\"onClick\" doubleClick=\"onDouble\" ") +
             flags + "/></object>");
    };
    doubles("");
    EXPECT_EQ(press({0.05}), "click ");
    EXPECT_EQ(press({0.05, 0.05}), "double ");
    doubles("doubleClickIncludesClick=\"true\"");
    // Two presses but one click: the second press is reported as the double alone.
    EXPECT_EQ(press({0.05, 0.05}), "click double ");
    doubles("clickOnPointerUp=\"true\"");
    EXPECT_EQ(press({0.05}), "click ");

    show(R"(<object name="b"><Image/><ZQVButtonLongShort click="onClick" longPress="onLong"/></object>)");
    // For these two controls the limit lies between 0.9 and 1.1 seconds, and a long press has no
    // click after it.
    EXPECT_EQ(press({0.9}), "click ");
    EXPECT_EQ(press({1.1}), "long ");

    show(R"(<object name="b"><Image/><ZQShortLongPress onShortPress="onClick" onLongPress="onLong"/></object>)");
    EXPECT_EQ(press({0.9}), "click ");
    EXPECT_EQ(press({1.1}), "long ");
    // A finger that swipes across the control makes neither a short nor a long press.
    swipe({500, 500}, {300, 0}, 2);
    EXPECT_EQ(clicks->take(), "");
}

TEST_F(Buttons, IgnoreTheRightMouseButton) {
    for (const std::string control : {R"(<ZQVButton singleClick="onSingle" longPress="onLong"/>)",
                                      R"(<ZQVButtonLongShort click="onClick" longPress="onLong"/>)",
                                      R"(<ZQShortLongPress onShortPress="onClick" onLongPress="onLong"/>)"}) {
        show("<object name=\"b\"><Image/>" + control + "</object>");
        // Pointer -2 is the right mouse button. It is held long enough for a long press, so a
        // report of either kind would show.
        input().press(-2, {500, 500});
        house.run(1.5);
        input().release(-2, {500, 500});
        house.run(0.5);
        EXPECT_EQ(clicks->take(), "") << control;
    }
}

TEST_F(Buttons, ForgetAPressWhenTheyVanishOrAreCovered) {
    for (const std::string control :
         {R"(<ZQVButton singleClick="onSingle" doubleClick="onDouble" longPress="onLong"/>)",
          R"(<ZQVButton clickOnPointerUp="true" singleClick="onSingle" longPress="onLong"/>)",
          R"(<ZQVButtonDoubleClick click="onClick" doubleClick="onDouble"/>)",
          R"(<ZQVButtonLongShort click="onClick" longPress="onLong"/>)",
          R"(<ZQShortLongPress onShortPress="onClick" onLongPress="onLong"/>)"})
        for (const bool covered : {false, true}) {
            // Cover comes after the button and fills the view, so it lies on top once it is
            // active.
            show("<object name=\"b\"><Image/>" + control +
                 "</object><object name=\"Cover\" active=\"false\" fill=\"0 0 0 0\"><Image/></object>");
            // With covered set, gone switches the cover on; otherwise it switches the button off.
            // Both take the button from under a finger that stays down.
            const auto vanish = [&](bool gone) {
                Object& view = clicks->object();
                covered ? view.child("Cover")->setActive(gone) : view.child("b")->setActive(!gone);
                house.run(0.1);
            };
            input().press(0, {500, 500});
            house.run(0.1);
            vanish(true);
            // This wait and the two below are each longer than a long press. A count that ran on
            // while the button was away, after it came back or after the release would show up in
            // the log.
            house.run(2);
            vanish(false);
            house.run(2);
            input().release(0, {500, 500});
            house.run(2);
            EXPECT_EQ(clicks->take(), "") << control << covered;
            // Having forgotten one press, the control must still take the next.
            EXPECT_NE(press({0.05}), "") << control << covered;
            clicks->object().destroyNow();
        }
    show(R"(<object name="b"><Image/><ZQVButton clickOnPointerUp="true" singleClick="onSingle"/></object>)");
    input().press(0, {500, 500});
    house.run(0.1);
    // This kind reports on release, so the state at that moment counts, not the one at the press.
    clicks->object().find<ZQVButton>()->setInteractable(false);
    input().release(0, {500, 500});
    house.run(0.1);
    EXPECT_EQ(clicks->take(), "") << "it is grey by now";

    // A control that vanishes during a drag has its old value again.
    for (const std::string name : {"Toggle", "Switch"}) {
        show("<use template=\"" + name + "\" name=\"c\" place=\"-224 0 600 120\"/>");
        const auto* slider = clicks->object().find<engine::Slider>();
        input().press(0, {500, 500});
        // Four steps of 8 take the finger from 500 to 532, which moves the value off 0 while the
        // finger is still down.
        for (int i = 1; i <= 4; ++i) {
            input().move(0, {500 + i * 8, 500});
            house.frame();
        }
        EXPECT_GT(slider->value(), 0);
        clicks->object().child("c")->setActive(false);
        // Read without a frame in between: the old value has to be back when setActive() returns.
        EXPECT_EQ(slider->value(), 0);
        // The finger is still down from the drag and would reach into the next round.
        input().cancel(0);
        clicks->object().destroyNow();
    }
}

TEST_F(Buttons, ShowOneStateAtATimeInTheColourOfTheTheme) {
    show(R"(<use template="GreenButton" name="green"/><use template="RedButton" name="red" place="0 300 600 140"/>)");
    auto* button = clicks->object().child("green")->get<ZQVButton>();
    // Joins the names of the active states, so two at a time would read like "NormalPressed" and
    // fail the comparison.
    const auto shown = [&] {
        std::string names;
        for (ZQVImageBackground* state :
             {button->m_normal.get(), button->m_highlighted.get(), button->m_pressed.get(), button->m_disabled.get()})
            if (state->object().active()) names += state->object().name();
        return names;
    };
    EXPECT_EQ(shown(), "Normal");
    EXPECT_FLOAT_EQ(button->m_normal->m_back->color().r, 0.7f);
    input().press(0, {500, 500});
    house.frame();
    EXPECT_EQ(shown(), "Pressed");
    input().release(0, {500, 500});
    house.frame();
    EXPECT_EQ(shown(), "Normal");
    // While a list is dragged by a button in it, the button keeps the focus, but doesn't look pressed.
    clicks->object().add<engine::ScrollView>()->content = &button->object();
    input().press(0, {500, 500});
    // The list added above has the button as its content and takes this move of 100 as a drag.
    input().move(0, {500, 600});
    house.frame();
    EXPECT_EQ(shown(), "Normal");
    input().release(0, {500, 600});
    house.run(1);

    // Kept to show that the red button doesn't follow the theme.
    const auto red = clicks->object().child("red")->find("Back")->get<engine::Image>()->sprite();
    // Set before the event goes out, so that a button that answers it finds the new colour.
    Theme::g_baseColor = "ui_theme_color_wine";
    manager.eventSend(nullptr, Theme::eventThemeChange, {});
    EXPECT_EQ(button->m_normal->m_back->sprite(), engine::sprites::find("theme/ui_theme_color_wine"));
    EXPECT_EQ(button->m_disabled->m_back->sprite(), button->m_normal->m_back->sprite());
    EXPECT_EQ(button->m_normal->m_icon->color().a, 1) << "it is the closed state's, too";
    EXPECT_EQ(clicks->object().child("red")->find("Back")->get<engine::Image>()->sprite(), red);

    button->setInteractable(false);
    EXPECT_EQ(shown(), "Disabled");
    EXPECT_LT(button->m_disabled->m_icon->color().a, 1);
    // A mouse that merely hovers must not bring a disabled button back to its highlighted state.
    input().move(-1, {500, 500});
    house.frame();
    EXPECT_EQ(shown(), "Disabled");
    for (const char* name : {"green", "red"}) {
        auto* either = clicks->object().child(name)->get<ZQVButton>();
        // Set through the button but read back from the objects that show them, for both
        // templates.
        either->text("Sit down");
        either->icon(engine::sprites::find("icons/chair"));
        EXPECT_EQ(either->object().find("Label")->get<engine::Text>()->text(), "Sit down");
        EXPECT_EQ(either->icon(), either->object().find("Icon", false)->get<engine::Image>()->shownSprite());
    }

    clicks->object().destroyNow();
    // The themed button signed up for this event. If that outlived the view, the manager would go
    // on calling a button that is gone.
    EXPECT_EQ(manager.eventSignCount(Theme::eventThemeChange), 0);
}

TEST_F(Buttons, AHandlerMayDestroyItsControl) {
    const std::string page =
        R"(<set at="Content"><object name="a"><Image/></object><object name="b"><Image/></object></set>)";
    std::string rows = R"(<set at="Content">)";
    // Several rows give the picker something to move to, as the two objects in page do for the
    // pager.
    for (int i = 0; i < 9; ++i) rows += R"(<object name="r"><LayoutElement preferred="-1 136"/></object>)";
    rows += "</set>";
    // end closes the attribute named just before it: green + "singleClick" + end gives a button
    // with singleClick="onBye".
    const std::string green = "<use template=\"GreenButton\" name=\"c\" ", end = "=\"onBye\"/>";
    for (const std::string& control :
         {green + "singleClick" + end, green + "doubleClick" + end, green + "longPress" + end, green + "click" + end,
          "<object name=\"c\"><Image/><ZQVButtonDoubleClick doubleClick" + end + "</object>",
          "<object name=\"c\"><Image/><ZQVButtonLongShort longPress" + end + "</object>",
          "<object name=\"c\"><Image/><ZQShortLongPress onLongPress" + end + "</object>",
          "<use template=\"Toggle\" name=\"c\" place=\"-224 0 600 120\" onBoolValueChanged" + end,
          "<use template=\"Switch\" name=\"c\" place=\"-224 0 600 120\" onBoolValueChanged" + end,
          "<use template=\"Tab\" name=\"c\" change" + end,
          "<use template=\"Picker\" name=\"c\"><set Picker.onItemChanged=\"onBye\"/>" + rows + "</use>",
          "<use template=\"Picker\" name=\"c\"><set Picker.onItemStop=\"onBye\"/>" + rows + "</use>",
          "<use template=\"Pager\" name=\"c\"><set ZQVPager.onPageChanged=\"onBye\"/>" + page + "</use>"}) {
        show(control);
        const engine::WeakRef<Object> view = &clicks->object();
        // Two short presses and a long one cover the kinds of click. Controls that react to a drag
        // get the swipe, which is left out if the view is gone by then.
        press({0.05, 0.05, 1.1});
        if (view) swipe({500, 500}, {-300, 300}, 4);
        // Leaves time for reports that come after the finger has gone, such as that of a picker
        // coming to a stop.
        house.run(5);
        // If the view were still there, the handler would not have run and the round would have
        // shown nothing.
        EXPECT_FALSE(view) << control;
        // After a failure the view is cleared away, so that it can't get in the way of the next
        // control.
        if (view) view->destroyNow();
    }
}

}  // namespace
