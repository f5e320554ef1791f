/*
 * Runs small scripts of steps against a panel of controls and checks both their effects and their
 * error messages. A step such as tap or type works a control, the control calls an operation of
 * Panel, and Panel writes what it got into one text, which an expect step then reads. House::steps
 * returns an empty string when the whole script succeeds, and otherwise the line, the step and the
 * reason.
 */
#include "engine/Steps.h"

#include <fstream>
#include <sstream>

#include "engine/Class.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "localserver/Server.h"
#include "tests/support/House.h"

namespace {

/// Shows in a text what happened to its controls.
class Panel : public engine::Component {
public:
    void onPress(int number) { notify(fmt::format("pressed {}", number)); }
    void onSlide(float value) { notify(fmt::format("slid to {:.1f}", value)); }
    // The tags are there on purpose: the script expects "hello Анна B", so an expect step compares
    // the text as it is seen, without its tags.
    void onName(std::string name) { notify("hello <b>" + name + "</b>"); }
    void onEnter(std::string name) { notify("entered " + name); }
    void notify(const std::string& what) { told->setText(what); }
    engine::WeakRef<engine::Text> told;
};
// The layout below calls the operations by these strings. onPress gets its number from the layout,
// as in onPress(1), while the others get the control's value.
const auto declaration = engine::Class<Panel>("Panel")
                             .field("told", &Panel::told)
                             .operation("onPress", &Panel::onPress)
                             .operation("onSlide", &Panel::onSlide)
                             .operation("onName", &Panel::onName)
                             .operation("onEnter", &Panel::onEnter);

// Two cells share a name, so a step has to tell them apart by number or by path. Cover comes after
// Covered at the same place and so catches its presses, and Far lies outside the view.
constexpr const char* panel = R"xml(
    <object name="Panel" fill="0 0 0 0">
      <Canvas/><CanvasScaler/><Panel/>
      <object name="told" anchor="top" place="0 -100 900 100"><Text/></object>
      <object name="row"><use template="Button" name="Cell" place="0 700 600 140" click="onPress(1)"/></object>
      <object name="row two"><use template="Button" name="Cell" place="0 500 600 140" click="onPress(2)"/></object>
      <use template="Button" name="Covered" place="0 300 600 140" click="onPress(3)"/>
      <object name="Cover" place="0 300 600 140"><Image/></object>
      <use template="TextInput" name="login" place="0 0 900 120" change="onName" submit="onEnter"/>
      <use template="Slider" name="slider" place="0 -300 600 112" change="onSlide"/>
      <object name="Far" place="3000 0 100 100"/>
    </object>)xml";

struct StepsTest : testing::Test {
    // The member house is built before this body runs, so the panel is cloned into a house that is
    // already there.
    StepsTest() { engine::templates::read(panel, "Panel")->clone(); }
    House house;
};

TEST_F(StepsTest, DriveControlsLikeAPerson) {
    // Typing replaces what was there, so "Eve" doesn't follow "Анна B". The drag by 2000 goes far
    // beyond the slider's 600 and stops at 1.0. Far counts as gone because it is out of view,
    // though it exists. After quit nothing runs, or the last wait would fail.
    EXPECT_EQ(house.steps(R"(
        wait Panel
        tap Cell[2]
        expect told "pressed 2"
        tap "row/Cell"
        expect told "pressed 1"
        hold "row two/Cell" 1.5

        type login "Анна B"
        expect told "hello Анна B"
        type login "Eve"
        expect Panel/login "Eve"
        submit
        expect told "entered Eve"
        drag slider/Handle 2000 0
        expect told "slid to 1.0"
        gone Far
        gone Cell[3]
        quit
        wait Nothing)"),
              "");
}

TEST_F(StepsTest, ReportTheFailedStepAndItsReason) {
    // A number at the end of a step is its time limit in seconds, and without one it is 10. The
    // script is read as a whole before it runs: "fly away" is reported although quit stands before
    // it.
    for (const auto& [text, failure] : std::initializer_list<std::pair<const char*, const char*>>{
             {"wait Panel\nwait Nothing 1", "steps:2: wait Nothing 1: nothing of that name is there within 1 s"},
             {"tap Covered", "steps:1: tap Covered: a press in its middle reaches 'Cover' and not it within 10 s"},
             {"wait Far 0", "steps:1: wait Far 0: it is there, but not in view within 0 s"},
             {"gone Panel 1", "steps:1: gone Panel 1: it did not go within 1 s"},
             {"expect Cell \"Play\"", "steps:1: expect Cell \"Play\": it shows \"\" and not this within 10 s"},
             {"# nothing\n\n", "steps: there is no step in it"},
             {"quit\nfly away", "steps:2: fly away: there is no such step"},
             {"expect told \"x\" 20", "steps:1: expect told \"x\" 20: it is written expect NAME \"TEXT\""},
             {"hold Cell long", "steps:1: hold Cell long: 'long' is no number"},
             {"shot /tmp/x.png", "steps:1: shot /tmp/x.png: there is no screen to draw it on"},
             {"tap \"Cell", "steps:1: tap \"Cell: a quotation mark is missing"},
             {"server \"help\"", "steps:1: server \"help\": the client was started without a server"}})
        EXPECT_EQ(house.steps(text), failure);
}

TEST_F(StepsTest, ReachTheServerAndWriteTheTree) {
    house.server();
    const std::string file = (house.data() / "tree.txt").string();
    // The server's answer goes to the standard output, so the capture has to begin before the
    // steps run.
    testing::internal::CaptureStdout();
    EXPECT_EQ(house.steps("server help\ndump " + file), "");
    EXPECT_THAT(testing::internal::GetCapturedStdout(), testing::HasSubstr("ends all faults"));
    EXPECT_THAT(house.steps("server nonsense"), testing::StartsWith("steps:1: server nonsense: the server says"));
    std::ostringstream tree;
    tree << std::ifstream(file).rdbuf();
    EXPECT_THAT(tree.str(), testing::HasSubstr("  login  126,964 900x120\n"));
}

}  // namespace
