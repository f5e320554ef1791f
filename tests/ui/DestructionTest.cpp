/*
 * Checks that a control survives when the handler it calls destroys the whole view, the control
 * included. Each row of a table names a template, the notice bound to the handler, and the input
 * that sets the notice off. The loop builds the view from markup, plays the input, and then
 * expects one call and an empty canvas. The call count is static, because the component that
 * counts is gone by the time it is read.
 */
#include "engine/Class.h"
#include "tests/support/Stage.h"

namespace {

/// Destroys its view when any control calls it.
class Wrecker : public engine::Component {
public:
    void wreck() {
        // Counted first, because the next line destroys the object that this component sits on.
        ++wrecked;
        object().destroyNow();
    }
    static inline int wrecked = 0;
};
const auto declaration = engine::Class<Wrecker>("Wrecker").operation("wreck", &Wrecker::wreck);

struct Destruction : Stage {};

TEST_F(Destruction, AHandlerMayDestroyItsControlAndView) {
    const std::string page = R"(<object name="page"><Image/></object>)",
                      pages = R"(<set at="Content">)" + page + page + "</set>";
    const std::string row = R"(<object name="row"><LayoutElement preferred="0 136"/></object>)",
                      rows = R"(<set at="Wheel/Content">)" + row + row + row + "</set>";
    const std::string options =
        R"(<set><ZQVDropdown.options><item value="a"/><item value="b"/></ZQVDropdown.options></set>)";
    const engine::Vec2 here(500, 500);
    const auto press = [&] { tap(here); };
    const auto pressKnob = [&] { tap({724, 500}); };
    const auto twice = [&] { tap(here), tap(here); };
    // The pointer stays down here; the loop releases it after the view is gone.
    const auto hold = [&] { engine::input().press(0, here), house.run(1.2); };
    const auto drag = [&] { swipe(here, {-300, 150}, 3); };
    const auto write = [&] {
        tap(here), engine::input().text("a"), house.frame(), engine::input().key(engine::Key::Return, true);
    };
    const auto choose = [&] { tap(here), house.run(0.3), tap({500, 280}); };
    const struct {
        const char *control, *notice;
        std::function<void()> act;
        // Empty unless the control needs rows, pages or options before it has something to tell.
        std::string more = {};
    } controls[] = {{"Button", "ZQVButton.click", press},
                    {"Button", "ZQVButton.singleClick", press},
                    {"Button", "ZQVButton.doubleClick", twice},
                    {"Button", "ZQVButton.longPress", hold},
                    {"Toggle", "ZQVToggle.onBoolValueChanged", pressKnob},
                    {"Toggle", "ZQVToggle.change", pressKnob},
                    {"Switch", "ZQVSwitch.onBoolValueChanged", pressKnob},
                    {"Check", "Toggle.change", press},
                    {"Slider", "Slider.change", drag},
                    {"Dropdown", "ZQVDropdown.change", choose, options},
                    {"TextInput", "ZQVInput.change", write},
                    {"TextInput", "ZQVInput.submit", write},
                    {"Picker", "Picker.onItemChanged", drag, rows},
                    {"Picker", "Picker.onItemStop", drag, rows},
                    {"Pager", "ZQVPager.onPageChanged", drag, pages}};
    for (const auto& [control, notice, act, more] : controls) {
        Wrecker::wrecked = 0;
        put(fmt::format(R"(<Wrecker/><use template="{}" name="c"><set {}="wreck"/>{}</use>)", control, notice, more));
        act();
        // Long enough for notices that come only after the movement, such as Picker.onItemStop.
        house.run(3);
        // hold leaves the pointer down and write leaves Return down. Letting go of them now must
        // not reach the destroyed control, nor count as a second call.
        engine::input().release(0, here);
        engine::input().key(engine::Key::Return, false);
        house.frame();
        EXPECT_EQ(Wrecker::wrecked, 1) << notice;
        EXPECT_TRUE(canvas->children().empty()) << notice;
        // Clears what a failed row left, so that it can't take the next row's input. The loop runs
        // over a copy, since destroying a view changes the list of children.
        for (auto* left : std::vector(canvas->children())) left->destroyNow();
    }
}

}  // namespace
