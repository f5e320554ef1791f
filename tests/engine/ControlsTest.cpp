/*
 * Tests how presses, drags and keys reach buttons, lists, sliders, dropdowns and text inputs. A
 * test puts markup on the stage, sends input, lets frames pass and compares the log of a Listener,
 * which sits on the view and hears what its children don't handle. PressFilterTest covers the
 * rules by which a press on something that has just changed is refused, and those tests depend on
 * exact pauses between the presses. TextInputTest and LetterTest cover typing, selection and the
 * page that scrolls around a field. Input is often handled only in the next frame, so most helpers
 * end with one.
 */
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Dropdown.h"
#include "engine/Image.h"
#include "engine/Log.h"
#include "engine/PointerActions.h"
#include "engine/ScrollView.h"
#include "engine/Slider.h"
#include "engine/TextInput.h"
#include "engine/Toggle.h"
#include "engine/Utf8.h"
#include "tests/support/Stage.h"

namespace {

using engine::input;
using engine::Key;
using engine::Object;
using engine::Vec2;

/// Writes down the events of pointers and controls, and calls `clicked` in onClick().
class Listener : public engine::Component,
                 public engine::PointerEnterHandler,
                 public engine::PointerDownHandler,
                 public engine::PointerUpHandler,
                 public engine::PointerClickHandler,
                 public engine::PointerExitHandler {
public:
    void pointerEnter(engine::PointerEvent&) override { log += "enter "; }
    void pointerDown(engine::PointerEvent&) override { log += "down "; }
    // A press that was taken away ends as "lost ", so the log tells it from a release.
    void pointerUp(engine::PointerEvent& event) override { log += event.cancelled ? "lost " : "up "; }
    void pointerClick(engine::PointerEvent&) override { log += "click "; }
    void pointerExit(engine::PointerEvent&) override { log += "exit "; }

    void onClick() {
        log += "clicked ";
        if (clicked) clicked();
    }
    void onToggle(bool on) { log += on ? "on " : "off "; }
    void onPress(engine::PointerEvent& event) { log += fmt::format("press:{} ", event.at.x); }
    void onText(std::string text) { log += "[" + text + "] "; }
    void onEnd(const std::string& text) { log += "end:" + text + " "; }
    void onIndex(int index) { log += std::to_string(index) + " "; }
    // A validator gives the character to write: 0 drops it, another one takes its place. Here "x"
    // is dropped and "y" becomes "й".
    char32_t withoutX(const std::string&, int, char32_t c) { return c == 'x' ? 0 : c == 'y' ? U'й' : c; }
    /// Shows each "(h)" as one "*".
    std::vector<int> withStars(const std::string& text) {
        // The result says where in the text each shown character begins, and ends with the length
        // of the text. "a(h)b" is shown as "a*b" and gives 0, 1, 4, 5.
        std::string shown;
        std::vector<int> begins;
        // The step is taken after the body, so shown.back() is the character just added: a star
        // stands for three bytes.
        for (std::size_t at = 0; at < text.size(); at += shown.back() == '*' ? 3 : 1) {
            begins.push_back(static_cast<int>(at));
            shown += text.compare(at, 3, "(h)") == 0 ? '*' : text[at];
        }
        begins.push_back(static_cast<int>(text.size()));
        object().find<engine::TextInput>()->label->setText(shown);
        return begins;
    }

    std::string log;
    std::function<void()> clicked;
};
// Only these operations can be named in markup, as in click="onClick". The others are connected by
// pointer in the tests.
const auto declaration = engine::Class<Listener>("Listener")
                             .operation("onClick", &Listener::onClick)
                             .operation("onToggle", &Listener::onToggle)
                             .operation("onPress", &Listener::onPress)
                             .operation("onText", &Listener::onText)
                             .operation("onIndex", &Listener::onIndex);

struct ControlsTest : Stage {
    /// Makes a view with these controls and adds a Listener to it.
    Object* show(const std::string& inside) {
        Object* view = put(inside);
        listener = view->add<Listener>();
        return view;
    }
    // Presses all keys before it lets go of the first, so {Shift, Right} is one combination. Keys
    // to be struck one after the other need a call each.
    void strike(std::initializer_list<Key> keys) {
        for (const Key key : keys) input().key(key, true);
        for (const Key key : keys) input().key(key, false);
        house.frame();
    }
    // Empties the log too, so each check sees only what came since the last one.
    std::string takeLog() { return std::exchange(listener->log, {}); }

    Listener* listener = nullptr;
};

TEST_F(ControlsTest, APressReachesTheNearestHandlerAbove) {
    Object* view = show(R"(<object name="low" place="0 0 200 200"><Image/></object>
                           <object name="high" place="0 0 100 100"><Image/></object>)");
    // The topmost comes first: "high" is the later sibling and so lies over "low".
    EXPECT_EQ(input().allAt({500, 500}), (std::vector<Object*>{view->child("high"), view->child("low")}));
    tap({500, 500});
    EXPECT_EQ(takeLog(), "enter down up click exit ");
    tap({100, 100});
    EXPECT_EQ(takeLog(), "");

    input().move(-1, {500, 500});
    // At 580 the mouse has left "high", which ends at 550, and is over "low". The handler is the
    // view in both cases, so there is no second "enter ".
    input().move(-1, {580, 580});
    input().press(-1, {580, 580});
    input().release(-1, {580, 580});
    house.frame();
    EXPECT_EQ(takeLog(), "enter down up click exit ");
    // The release has sent "exit " though the mouse didn't move away. The next move enters again.
    input().move(-1, {581, 580});
    house.frame();
    EXPECT_EQ(takeLog(), "enter ");

    input().press(0, {500, 500});
    input().release(0, {100, 100});  // the release is beside the view: no click
    house.frame();
    EXPECT_EQ(takeLog(), "enter down exit up ");
    input().multiTouch = false;
    input().press(0, {500, 500});
    // With multiTouch off, the second finger is ignored while the first is down, so the log has
    // one "down ".
    input().press(1, {500, 500});
    input().cancel(0);
    house.frame();
    EXPECT_EQ(takeLog(), "enter down lost exit ");
}

TEST_F(ControlsTest, ARestingFingerBlocksNoOther) {
    const Object* view = put(R"(<object name="Felt" fill="0 0 0 0"><Image/></object>
                                <object name="Box" place="0 0 200 200"><Image/></object>)");
    listener = view->child("Box")->add<Listener>();
    input().multiTouch = false;
    // The first finger lies on "Felt", which has no handler, and so it doesn't count as the one
    // press that is allowed.
    input().press(0, {100, 100});
    house.frame();
    // Finger 1 reaches "Box". Finger 2 comes while that press lasts and adds nothing to the log.
    for (const int finger : {1, 2}) input().press(finger, {500, 500});  // still, only one press at a time counts
    for (const int finger : {1, 2}) input().release(finger, {500, 500});
    house.frame();
    EXPECT_EQ(takeLog(), "enter down up click exit ");
}

// Each part takes the pressed object out of reach in another way: covered without a frame in
// between, covered with frames, and switched off. In none of them may the later release click.
TEST_F(ControlsTest, APressEndsWhenSomethingComesOverItOrItGoes) {
    const Object* view = put(R"(<object name="Below" place="0 0 200 200"><Image/></object>
                                <object name="Cover" active="false" fill="0 0 0 0"><Image/></object>)");
    Object *below = view->child("Below"), *cover = view->child("Cover");
    listener = below->add<Listener>();
    const auto press = [&] {
        input().press(0, {500, 500});
        house.frame();
    };
    const auto release = [&](Vec2 at) {
        input().release(0, at);
        house.frame();
    };
    press();
    cover->setActive(true);
    // The release itself has to look at what lies on top now.
    release({500, 500});  // before a frame has seen the cover
    EXPECT_EQ(takeLog(), "enter down lost exit ");
    cover->setActive(false);
    press();
    cover->setActive(true);
    house.run(0.1);
    // Here the press ends in a frame, with the finger still down.
    EXPECT_EQ(takeLog(), "enter down lost exit ");
    cover->setActive(false);
    release({504, 500});  // the cover is gone again, but the press stays cancelled
    EXPECT_THAT(takeLog(), testing::Not(testing::HasSubstr("click")));

    press();
    below->setActive(false);
    house.run(0.1);
    // The object is back before the release, but it must not take up the press that ended when it
    // went away.
    below->setActive(true);
    house.frame();
    release({500, 500});
    EXPECT_THAT(takeLog(), testing::Not(testing::HasSubstr("click")));
    press();
    release({500, 500});
    EXPECT_THAT(takeLog(), testing::HasSubstr("click"));

    auto* button = below->add<engine::Button>();
    button->clicked.connect(listener, &Listener::onClick);
    // Keys follow the same rule as fingers: Return doesn't reach a selected button under a cover.
    // The button stays selected, so it works again when the cover is gone.
    button->select();
    cover->setActive(true);
    strike({Key::Return});
    EXPECT_EQ(takeLog(), "");
    cover->setActive(false);
    strike({Key::Return});
    EXPECT_EQ(takeLog(), "clicked ");
}

// The same two operations serve several steps, so their order in the log tells them apart. There
// is no "down ", as PressActions takes the press before it gets to the Listener on the view.
TEST_F(ControlsTest, ATemplateBindsTheStepsOfAPressAndOfADrag) {
    show(R"(<object name="area" place="0 0 200 200"><Image/>
              <PressActions down="onPress" up="onPress" cancel="onClick"/><DragActions begin="onPress" end="onClick"/>
            </object>)");
    input().press(0, {500, 500});
    input().move(0, {560, 500});
    input().release(0, {570, 500});
    input().press(0, {480, 500});
    input().cancel(0);
    house.frame();
    // The drag begins at 510, ten units from the press, though the finger went straight to 560.
    // Then come the release at 570 and the end of the drag. In the second press "clicked " stands
    // for the cancel.
    EXPECT_EQ(takeLog(), "enter press:500 press:510 press:570 clicked exit enter press:480 clicked exit ");
}

TEST_F(ControlsTest, GroupsAndClipsDecideWhatCanBeTouched) {
    Object* view = show(R"(<object name="back" fill="0 0 0 0"><Image/></object>
                           <object name="clip" place="0 0 100 100"><ClipRect/>
                             <object name="front" place="0 0 300 300"><Image/></object>
                           </object>)");
    // "front" reaches from 350 to 650, but its clip only from 450 to 550. So a touch at 600 goes
    // to what lies behind.
    EXPECT_EQ(input().at({500, 500})->name(), "front");
    EXPECT_EQ(input().at({600, 500})->name(), "back");
    // The group lies on the parent and takes "front" with it, though "front" itself is unchanged.
    view->child("clip")->add<engine::CanvasGroup>()->touchable = false;
    EXPECT_EQ(input().at({500, 500})->name(), "back");
}

TEST_F(ControlsTest, AControlShowsAtOnceThatItsGroupIsOff) {
    Object* view =
        show(R"(<object name="Group"><CanvasGroup/><object name="Button"><Image/><Button/></object></object>)");
    auto* button = view->find<engine::Button>();
    button->select();
    view->find<engine::CanvasGroup>()->setInteractable(false);
    // No frame has passed: the state must be right as soon as the call returns.
    EXPECT_EQ(button->state(), engine::Selectable::State::Disabled);
    EXPECT_FALSE(input().focused());
    view->find<engine::CanvasGroup>()->setInteractable(true);
    // Not Selected: the focus was lost when the group was switched off, and it doesn't come back
    // by itself.
    EXPECT_EQ(button->state(), engine::Selectable::State::Normal);
}

// The mouse doesn't move after the first line. The object first appears around it, from 400 to
// 600, and then goes 300 units to the right, from 700 to 900.
TEST_F(ControlsTest, ARestingMouseEntersWhatAppearsUnderIt) {
    Object* view = show(R"(<object name="Late" active="false" place="0 0 200 200"><Image/></object>)");
    auto* late = view->find("Late")->add<Listener>();
    input().move(-1, {500, 500});
    house.frame();
    for (const bool there : {true, false}) {
        late->object().transform().setAnchoredPosition({there ? 0.f : 300.f, 0});
        late->object().setActive(true);
        house.frame();
        house.frame();
    }
    EXPECT_EQ(late->log, "enter exit ");
}

// The copy has to take what code has set since, not what the markup said: the written text instead
// of the key, the same texture and the switch turned on.
TEST_F(ControlsTest, ACopyOfWhatIsOnTheScreenLooksTheSame) {
    Object* view = show(R"(
        <object name="Caption"><Text key="enter.login"/></object>
        <object name="Photo"><TextureRect/></object>
        <object name="Switch"><Toggle/></object>)");
    view->find<engine::Text>()->setText("written");
    const auto photo = std::make_shared<engine::Texture>(engine::Bitmap{1, 1, {0, 0, 0, 0}});
    view->find<engine::TextureRect>()->setTexture(photo);
    view->find<engine::Toggle>()->setOn(true);
    const Object* copy = view->clone(canvas);
    EXPECT_EQ(copy->find<engine::Text>()->text(), "written");
    EXPECT_EQ(copy->find<engine::TextureRect>()->texture(), photo);
    EXPECT_TRUE(copy->find<engine::Toggle>()->on());
}

// Runs once with destroy() and once with destroyNow(). The `listener` goes with its view, so
// nothing reads it after the frame.
TEST_F(ControlsTest, AHandlerMayDestroyItsOwnView) {
    for (const bool atOnce : {false, true}) {
        engine::WeakRef<Object> view = show(R"(<use template="Button" name="go" click="onClick"/>)");
        int clicks = 0;
        listener->clicked = [&] {
            EXPECT_EQ(++clicks, 1) << "it was on its way out";
            atOnce ? view->destroyNow() : view->destroy();
        };
        // Two taps and two keys wait in the same frame. The first click destroys the view, and the
        // rest must not reach it.
        for (int twice = 0; twice < 2; ++twice) {
            input().press(0, {500, 500});
            input().release(0, {500, 500});
            input().key(Key::Return, true);
        }
        house.frame();
        EXPECT_FALSE(view);
        EXPECT_FALSE(input().focused());
        // Nothing is left at this place. A pointer kept to the old button would show here.
        tap({500, 500});
    }
}

TEST_F(ControlsTest, AButtonShowsItsStatesAndSubmitsByKey) {
    Object* view = show(R"(<use template="Button" name="go" click="onClick"/>)");
    auto* button = view->find<engine::Button>();
    using State = engine::Selectable::State;
    input().press(0, {500, 500});
    house.frame();
    EXPECT_EQ(button->state(), State::Pressed);
    EXPECT_EQ(button->target->tint(), button->pressedColor);
    input().release(0, {500, 500});
    house.frame();
    EXPECT_EQ(button->state(), State::Normal);
    // A tap leaves the button unselected, so Return has no target. If it had one, a "clicked "
    // would follow the "exit ".
    strike({Key::Return});
    EXPECT_THAT(takeLog(), testing::EndsWith("clicked exit ")) << "Return pressed it once more";
    button->select();
    EXPECT_EQ(button->state(), State::Selected);
    strike({Key::Return});
    EXPECT_EQ(takeLog(), "clicked ");
    const engine::Vec2 at = view->transform().anchoredPosition();
    // The button is still selected and active, but it lies 2000 units away, outside the screen.
    view->transform().setAnchoredPosition(at + engine::Vec2(2000, 0));
    strike({Key::Return});
    EXPECT_EQ(takeLog(), "") << "its scene is just gone";
    view->transform().setAnchoredPosition(at);
    button->setInteractable(false);
    EXPECT_EQ(button->state(), State::Disabled);
    tap({500, 500});
    strike({Key::Return});
    // Neither way works on a button that is switched off, the finger or the key.
    EXPECT_THAT(takeLog(), testing::Not(testing::HasSubstr("clicked")));
}

// The view is 400 high and the content 1000, so it can scroll by 600. At the top the row fills the
// whole view; once the content has moved up by more than 200, the middle of the view is empty.
const char* const list = R"(
    <object name="list" place="0 0 400 400"><ScrollView/><ClipRect/><Image/>
      <object name="content" anchor="topEdge" pivot="0.5 1" place="0 0 0 1000">
        <use template="Button" name="row" anchor="top" place="0 -200 400 400" click="onClick"/>
      </object>
    </object>)";

TEST_F(ControlsTest, ADragMovesTheListAndIsNoClick) {
    Object* view = show(list);
    auto* scroll = view->find<engine::ScrollView>();
    // A normalized position of 1 is the top of the list, and 0 its end.
    EXPECT_FLOAT_EQ(scroll->normalizedPosition().y, 1);
    input().press(0, {500, 400});
    for (int i = 1; i <= 10; ++i) {
        input().move(0, {500, 400 + i * 20});
        house.frame();
    }
    EXPECT_TRUE(scroll->dragging());
    // The finger went 200 units, and the first ten were needed to tell a drag from a press.
    EXPECT_NEAR(scroll->content->transform().anchoredPosition().y, 190, 1);
    input().release(0, {500, 600});
    house.frame();
    EXPECT_THAT(takeLog(), testing::Not(testing::HasSubstr("clicked")));

    // The list glides on, slows down and stops.
    EXPECT_GT(scroll->velocity().y, 500);
    const float before = scroll->content->transform().anchoredPosition().y;
    house.run(0.2);
    EXPECT_GT(scroll->content->transform().anchoredPosition().y, before + 50);
    ASSERT_TRUE(house.until([&] { return scroll->velocity() == Vec2(0); }));

    // The list has glided on, so the row is no longer in the middle. It has to go back to the top
    // for the second tap to meet it.
    tap({500, 500});
    scroll->setNormalizedPosition({0, 1});
    tap({500, 500});
    EXPECT_THAT(takeLog(), testing::HasSubstr("clicked"));
}

TEST_F(ControlsTest, ATouchThatStopsAListPressesNothing) {
    auto* scroll = show(list)->find<engine::ScrollView>();
    scroll->setVelocity({0, 300});
    // The same tap twice: the first only stops the list, the second finds it at rest and clicks.
    for (const bool presses : {false, true}) {
        tap({500, 500});
        EXPECT_EQ(scroll->velocity(), Vec2(0));
        EXPECT_EQ(takeLog().find("clicked") != std::string::npos, presses);
    }
    // Pulls the list 200 units beyond its start, so it moves back by itself and quickly. A press
    // then is meant for the row.
    scroll->content->transform().setAnchoredPosition({0, -200});
    house.run(0.1);
    EXPECT_GT(scroll->velocity().y, 300);  // the list springs back, which doesn't count as flinging
    tap({500, 500});
    EXPECT_THAT(takeLog(), testing::HasSubstr("clicked"));
}

TEST_F(ControlsTest, AFingerMayWanderAsFarOnEveryScreen) {
    auto* scroll = show(list)->find<engine::ScrollView>();
    // Each case has the screen's density, the finger, the way in units and whether it still
    // clicks. With an unknown density 12 units are a drag. At 400 dpi a finger has a slack between
    // 18 and 22, while the mouse keeps the small one.
    for (const auto& [dpi, id, way, clicks] :
         {std::tuple{0, 0, 12, false}, {400, 0, 18, true}, {400, 0, 22, false}, {400, -1, 12, false}}) {
        engine::deviceInfo().dpi = static_cast<float>(dpi);
        input().press(id, {500, 500});
        input().move(id, {500, 500 + way});
        house.frame();
        EXPECT_EQ(scroll->dragging(), !clicks) << dpi << " " << id << " " << way;
        input().release(id, {500, 500 + way});
        house.frame();
        EXPECT_EQ(takeLog().find("clicked") != std::string::npos, clicks) << dpi << " " << id << " " << way;
        // The drag has moved the list, so the next case starts from the top again.
        scroll->setNormalizedPosition({0, 1});
    }
}

/// Two buttons at one place, of which only "old" is active at first, and a third one elsewhere.
struct PressFilterTest : ControlsTest {
    void SetUp() override {
        view = show(R"(<use template="Button" name="old" place="0 0 400 400" click="onClick"/>
                       <use template="Button" name="new" place="0 0 400 400" active="false" click="onClick"/>
                       <use template="Button" name="aside" place="-400 -400 100 100" click="onClick"/>)");
        fresh = view->child("new")->get<engine::Selectable>();
        // Lets the first button stand long enough to count as seen.
        house.run(1);
    }
    // Swaps the two buttons within one frame, so there is no moment with nothing there.
    // change(false) brings the old one back.
    void change(bool toNew = true) {
        view->child("old")->setActive(!toNew);
        fresh->object().setActive(toNew);
        house.frame();  // so that the press filter sees the change
    }
    // Makes a real press, and a refused one counts as well: it can lengthen the wait for the
    // presses after it. So a call of isHeard() can't be added or moved without changing a test.
    bool isHeard(Vec2 at = {500, 500}) {
        takeLog();
        tap(at);
        return takeLog().find("clicked") != std::string::npos;
    }
    Object* view = nullptr;
    engine::Selectable* fresh = nullptr;
};

// Each case puts the old button there for three seconds, swaps it for the new one, waits for
// `after` seconds and presses. What has replaced a usable control needs a wait between 0.1 and
// 0.22 s.
TEST_F(PressFilterTest, APressIsForWhatItsMakerHasSeen) {
    const struct {
        const char* what;
        bool costly, alwaysPressable, wasUsable, aside;
        double after;
        bool heard;
    } cases[] = {{"what has just changed", false, false, true, false, 0.1, false},
                 {"what he sees", false, false, true, false, 0.22, true},
                 {"what comes where nothing was", false, false, false, false, 0, true},
                 {"what costs something there", true, false, false, false, 0.1, false},
                 {"the same, once seen", true, false, false, false, 0.22, true},
                 {"what goes on", false, true, true, false, 0, true},
                 {"what he has changed himself", false, false, true, true, 0, true},
                 {"the same, where it costs something", true, false, true, true, 0.1, false}};
    for (const auto& press : cases) {
        change(false);
        // If the old button couldn't be used, the press can't have been meant for it. Then the new
        // one is heard at once, unless it costs something.
        view->child("old")->get<engine::Selectable>()->setInteractable(press.wasUsable);
        fresh->costly = press.costly;
        fresh->alwaysPressable = press.alwaysPressable;
        house.run(3);
        // A press on another control just before the change makes the change the player's own
        // doing. That lifts the wait only where the new control costs nothing.
        if (press.aside) {
            tap({100, 100});
            house.frame();
        }
        change();
        house.run(press.after);
        EXPECT_EQ(isHeard(), press.heard) << press.what;
    }
}

TEST_F(PressFilterTest, ARefusalIsLoggedWithItsControlAndRule) {
    // The log function has no captures, so the text has to be static for it to write there.
    static std::string logged;
    engine::setLog([](const std::string& line, bool) { logged += line; });
    change();
    EXPECT_FALSE(isHeard());
    // Switched off before the check, so that later lines don't go into this text.
    engine::setLog(nullptr);
    EXPECT_THAT(logged, testing::HasSubstr("/new refused: something else was here"));
}

// The player pressed the old button and goes on in the same rhythm. A free control is heard from
// the second press on, at about 0.5 s, and one that costs something only from the fourth, at about
// 1 s.
TEST_F(PressFilterTest, RepeatedPressesMeanTheOldControl) {
    for (const bool costly : {false, true}) {
        change(false);
        house.run(3);
        fresh->costly = costly;
        ASSERT_TRUE(isHeard());
        change();
        const std::vector<bool> heard =
            costly ? std::vector{false, false, false, true} : std::vector{false, true, true, true};
        for (const bool press : heard) {
            house.run(0.25);
            EXPECT_EQ(isHeard(), press) << costly;
        }
    }
}

// A list may use one row object for different things, and the content id says which one it shows.
// The same id given again changes nothing; another id starts the wait anew.
TEST_F(PressFilterTest, ARowWithNewContentIsANewControl) {
    Object& row = fresh->object();
    change();
    for (const bool same : {true, false}) {
        row.setContentId(7);
        house.run(3);
        row.setContentId(same ? 7 : 8);
        house.frame();
        EXPECT_EQ(isHeard(), same);
        house.run(3);
        takeLog();
        input().press(0, {500, 500});
        house.frame();
        // The id changes between press and release. What was pressed is no longer there, so the
        // release must not click, even though the press began on a control long seen.
        row.setContentId(same ? 8 : 9);
        input().release(0, {500, 500});
        house.frame();
        EXPECT_EQ(takeLog().find("clicked"), std::string::npos) << "it changed under the finger";
    }
}

TEST_F(PressFilterTest, AGreyButtonIsWaitedForOnlyWhereItCostsNothing) {
    change();
    // Some buttons at tables have a second component that takes presses, and are switched off with setEnabled().
    fresh->object().add<engine::PressActions>();
    for (const bool costly : {false, true}) {
        fresh->costly = costly;
        fresh->setEnabled(false);
        house.run(3);
        // This press on the grey button is what the test is about. Where it costs nothing, the
        // next press 0.3 s after the button comes on is heard; where it costs something, the early
        // press makes the wait longer.
        EXPECT_FALSE(isHeard());
        fresh->setEnabled(true);
        house.run(0.3);
        EXPECT_NE(isHeard(), costly);
    }
}

// The press begins while the button is grey and ends when it has been usable for 0.3 s. A free
// button then clicks, but for one that costs something the state at the press decides.
TEST_F(PressFilterTest, AGreyPriceThatIsUsableAtTheReleaseIsNotClicked) {
    change();
    for (const bool costly : {false, true}) {
        fresh->costly = costly;
        fresh->setInteractable(false);
        house.run(3);
        takeLog();
        input().press(0, {500, 500});
        house.frame();
        fresh->setInteractable(true);
        house.run(0.3);
        input().release(0, {500, 500});
        house.frame();
        EXPECT_NE(takeLog().find("clicked") != std::string::npos, costly);
    }
}

// The player presses "new", then "old" in its place, which is switched off for a moment before
// "new" returns. Someone who waited through that is heard at once; a press on the grey button
// takes this away for a short while.
TEST_F(PressFilterTest, ASpinAfterStopCountsUnlessAGreyPressCame) {
    auto* stop = view->child("old")->get<engine::Selectable>();
    stop->alwaysPressable = true;
    for (const bool grey : {false, true}) {
        change();
        house.run(3);
        ASSERT_TRUE(isHeard());
        change(false);
        house.run(0.5);
        ASSERT_TRUE(isHeard());
        stop->setInteractable(false);
        house.run(0.3);
        if (grey) {
            EXPECT_FALSE(isHeard());
        }
        change();
        // No time has passed since the swap, unlike in the tests above.
        EXPECT_NE(isHeard(), grey);
        house.run(0.25);
        EXPECT_TRUE(isHeard());
        // The second pass needs the button usable again.
        stop->setInteractable(true);
    }
}

// An id on the view says what the button is for, and an id on the button says which button it is.
// A new id on the view costs a wait that is over by about 0.5 s; a new one on the button takes
// longer, as for a strange control.
TEST_F(PressFilterTest, OneButtonForTheNextHandIsHeardOnceThatIsSeen) {
    change();
    fresh->costly = true;
    for (engine::Object* told : {view, &fresh->object()}) {
        told->setContentId(1);
        house.run(3);
        ASSERT_TRUE(isHeard());
        told->setContentId(2);
        house.run(0.3);
        // Too early in both cases. The press after it shows how much longer the wait gets.
        EXPECT_FALSE(isHeard());
        house.run(0.2);
        EXPECT_EQ(isHeard(), told == view) << "one that was told itself is another one";
        house.run(0.6);
        EXPECT_TRUE(isHeard());
    }
}

// A blocked area stays blocked as long as the presses go on quickly. At a pause of 0.7 s a free
// control is still blocked, at 0.9 s the second press is heard; one that costs something needs
// more than 0.9 s, and 1.3 s are enough.
TEST_F(PressFilterTest, ABlockEndsWithAPauseOrAPressElsewhere) {
    ASSERT_TRUE(isHeard());
    const struct {
        bool costly;
        double rhythm;
        int unheard;  // how many of ten presses don't count
    } cases[] = {{true, 0.9, 10}, {false, 0.3, 10}, {false, 0.7, 10}, {false, 0.9, 1}};
    for (const auto& press : cases) {
        view->child("old")->get<engine::Selectable>()->costly = press.costly;
        house.run(2);
        // The area goes from 400 to 600 each way, so it holds the middle but not "aside".
        input().blockPresses({400, 400, 200, 200});
        for (int i = 0; i < 10; ++i) {
            house.run(press.rhythm);
            // With 10 in `unheard`, no press of the loop is heard. With 1, only the first is lost.
            EXPECT_EQ(isHeard(), i >= press.unheard) << press.costly << " " << press.rhythm;
        }
        house.run(1.3);
        EXPECT_TRUE(isHeard());
    }
    input().blockPresses({400, 400, 200, 200});
    EXPECT_FALSE(isHeard());
    // A press where no control is doesn't end the block. The one on "aside" does, as it shows that
    // the player has turned to something else.
    isHeard({300, 900});
    EXPECT_FALSE(isHeard()) << "nothing is there";
    EXPECT_TRUE(isHeard({100, 100}));
    EXPECT_TRUE(isHeard());
}

/// As when a player goes back, and meanwhile presses a tile that still slides in.
TEST_F(PressFilterTest, APressThatReachesNothingIsNoPause) {
    for (const bool reached : {false, true}) {
        change(false);
        fresh->costly = true;
        // "aside" is pressed in both passes, but only in the second can it answer. Just then does
        // the press count as turning away, and the costly button is heard about 0.4 s after the
        // change.
        view->child("aside")->get<engine::Selectable>()->setInteractable(reached);
        house.run(3);
        ASSERT_TRUE(isHeard());
        change();
        house.run(0.2);
        EXPECT_EQ(isHeard({100, 100}), reached);
        house.run(0.2);
        EXPECT_EQ(isHeard(), reached);
    }
}

// The old button is grey and is pressed in vain. If it costs something, the press may have been
// meant for it, so the button that follows has to wait: not yet at 0.5 s, but at about 1.1 s.
TEST_F(PressFilterTest, AGreyPriceBlocksTheNextPress) {
    auto* price = view->child("old")->get<engine::Selectable>();
    for (const bool costly : {false, true}) {
        price->costly = costly;
        change(false);
        price->setInteractable(false);
        house.run(3);
        EXPECT_FALSE(isHeard());
        change();
        house.run(0.5);
        EXPECT_NE(isHeard(), costly);
        house.run(0.6);
        EXPECT_TRUE(isHeard());
    }
}

/// As when "Hit" is pressed a moment too early: for the same hand, or for the hand before, though the button now serves
/// the next one.
TEST_F(PressFilterTest, AnEarlyPressOnAPriceShortensTheWaitForThatPrice) {
    auto* price = view->child("old")->get<engine::Selectable>();
    price->costly = true;
    const struct {
        std::uint64_t before, after;  // content ids of the thing that the button is for; 0: none is set
    } cases[] = {{0, 0}, {1, 1}, {1, 2}};
    // The case without an id has to come first, as an id stays on the view once it is set.
    for (const auto& [before, after] : cases) {
        if (before) view->setContentId(before);
        price->setInteractable(false);
        house.run(3);
        EXPECT_FALSE(isHeard());
        price->setInteractable(true);
        if (after) view->setContentId(after);
        house.run(0.3);
        EXPECT_FALSE(isHeard());
        house.run(0.2);
        // Without an id nobody can tell whether it is still the same hand, so the case 0, 0 has
        // the long wait too.
        EXPECT_EQ(isHeard(), before && before == after);
        house.run(0.6);
        EXPECT_TRUE(isHeard());
    }
}

/// As when "Stand" is pressed just when it appears. If something else was there before, the press may have been meant
/// for that, and the player has to look first.
TEST_F(PressFilterTest, AnAwaitedPriceCountsSoonAfterAnEarlyPress) {
    auto* old = view->child("old")->get<engine::Selectable>();
    fresh->costly = true;
    const struct {
        double nothing;  // for how many seconds nothing is there
        bool grey, heard;
    } cases[] = {{0.5, false, true}, {0.1, false, false}, {0, false, false}, {0, true, false}};
    for (const auto& [nothing, grey, heard] : cases) {
        change(false);
        EXPECT_TRUE(isHeard({100, 100}));
        old->setInteractable(!grey);
        house.run(3);
        // Not by change(), which swaps both at once: here the place has to stay empty for a while.
        old->object().setActive(false);
        house.run(nothing);
        fresh->object().setActive(true);
        house.run(0.05);
        EXPECT_FALSE(isHeard());
        house.run(0.2);
        EXPECT_FALSE(isHeard()) << "a double tap";
        house.run(0.2);
        EXPECT_EQ(isHeard(), heard) << nothing << grey;
    }
}

/// As when a question over a table is answered.
TEST_F(PressFilterTest, AnAnswerBlocksThePressesAroundIt) {
    listener->clicked = [&] {
        input().blockAfterAnswer();
        view->child("old")->setActive(false);
    };
    EXPECT_TRUE(isHeard());
    // The next press must not block once more.
    listener->clicked = nullptr;
    change();
    house.run(0.7);
    EXPECT_FALSE(isHeard());
    house.run(1.3);
    EXPECT_TRUE(isHeard());
    house.run(1);
    input().blockAfterAnswer();  // answered by a key: no press is under way
    EXPECT_TRUE(isHeard());
}

/// As when a slot machine opens: "Spin" can be pressed at once, costly buttons only after a pause.
TEST_F(PressFilterTest, ABlockOfPricesLeavesOtherControls) {
    for (const bool costly : {false, true}) {
        fresh->costly = costly;
        change(false);
        house.run(3);
        // With `true` the block holds only for controls that cost something. For these, presses
        // every 1.1 s keep it going, and it takes a pause of 1.3 s to end it.
        listener->clicked = [&] { input().blockAfterAnswer(true); };
        EXPECT_TRUE(isHeard());
        listener->clicked = nullptr;
        change();
        for (int i = 0; i < 4; ++i) {
            house.run(1.1);
            EXPECT_NE(isHeard(), costly);
        }
        house.run(1.3);
        EXPECT_TRUE(isHeard());
    }
}

/// A frame takes an eighth of a second to draw, and the player has to see it after that.
TEST_F(PressFilterTest, ASlowMachineIsWaitedFor) {
    const auto frame = [] {
        engine::Clock::advance(std::chrono::milliseconds(125));
        engine::world().frame(0.125f);
    };
    // A second of slow frames comes before the first change.
    for (int i = 0; i < 8; ++i) frame();
    for (const int frames : {2, 4}) {
        view->child("old")->setActive(false);
        fresh->object().setActive(true);
        for (int i = 0; i < frames; ++i) frame();
        takeLog();
        input().press(0, {500, 500});
        input().release(0, {500, 500});
        frame();
        EXPECT_EQ(takeLog().find("clicked") != std::string::npos, frames == 4);
        view->child("old")->setActive(true);
        fresh->object().setActive(false);
        // 2.5 s with the old button back, so the second pass starts as the first did.
        for (int i = 0; i < 20; ++i) frame();
    }
}

/// A tap takes a while, and does something only when it ends.
TEST_F(PressFilterTest, SlowTapsReachTheNewControl) {
    listener->clicked = [this] {
        view->child("old")->setActive(false);
        fresh->object().setActive(true);
    };
    input().press(0, {100, 100});
    house.run(0.1);
    input().release(0, {100, 100});
    house.frame();
    listener->clicked = nullptr;
    house.run(0.05);
    EXPECT_TRUE(isHeard());
}

// One button shows a new thing each time, as when rows of a list are used again. An id next to the
// last one is as strange as any other, so the press right after the change is refused.
TEST_F(PressFilterTest, NeighboursInAListAreNotTheSame) {
    Object& row = fresh->object();
    change();
    for (const std::uint64_t shown : {4, 5, 6, 7}) {
        row.setContentId(shown);
        house.frame();
        EXPECT_FALSE(isHeard()) << shown;
        house.run(3);
    }
}

TEST_F(ControlsTest, APressAfterScrollingCounts) {
    Object* view = show(std::string(list));
    house.run(1);
    tap({500, 500});
    takeLog();
    // Moves the row under the pointer. It is still the same control, so it needs no wait.
    input().wheel({500, 500}, {0, -1});
    house.frame();
    tap({500, 500});
    EXPECT_THAT(takeLog(), testing::HasSubstr("clicked"));
    EXPECT_TRUE(view->find<engine::ScrollView>());
}

/// Hands move a little as they press. A player who drags further wants to see more, even if there is no more.
TEST_F(ControlsTest, AWanderingPressScrollsOnlyWhatCanScroll) {
    // Gives what a press that wanders by `way` has done: "form" or "rows" for what scrolled,
    // "click" for a click. `list` and `page` are the heights of the contents, in views of 600 and
    // 800. With `later`, the rows grow to that height after the press.
    const auto done = [this](int list, int page, float way, int later = 0) {
        Object* view = show(fmt::format(
            R"(<object name="page" place="0 0 600 800"><ScrollView content="form"/><Image/>
                 <object name="form" anchor="topEdge" pivot="0.5 1" place="0 0 0 {}">
                   <object name="list" anchor="top" pivot="0.5 1" place="0 0 400 600"><ScrollView content="rows"/><Image/>
                     <object name="rows" anchor="topEdge" pivot="0.5 1" place="0 0 0 {}">
                       <use template="Button" name="row" anchor="top" pivot="0.5 1" place="0 0 400 400" click="onClick"/>
                     </object></object></object></object>)",
            page, list));
        const Vec2 from = middle(view->find("row"));
        input().press(engine::Input::mouse, from);
        house.frame();
        Object* const rows = view->find("rows");
        if (later) rows->transform().setSize({400, static_cast<float>(later)});
        for (const float part : {0.5f, 1.f}) {
            input().move(engine::Input::mouse, from + Vec2(0, way * part));
            house.frame();
        }
        std::string what;
        // A rest of one unit doesn't count as scrolled.
        for (const char* name : {"form", "rows"})
            if (view->find(name)->transform().anchoredPosition().y > 1) what += name;
        input().release(engine::Input::mouse, from + Vec2(0, way));
        house.frame();
        if (takeLog().find("clicked") != std::string::npos) what += "click";
        view->destroyNow();
        return what;
    };
    // Rows of 600 and a page of 800 just fit, so 30 units are only an unsteady hand. At 120 units
    // the list gives way although it has no more to show.
    EXPECT_EQ(done(600, 800, 30), "click");
    EXPECT_EQ(done(600, 800, 120), "rows");
    EXPECT_EQ(done(600, 2000, 30), "form") << "only the page around has more";
    EXPECT_EQ(done(2000, 2000, 30), "rows");
    // Whether there was more to see is decided by what was there at the press, not by what has
    // come since.
    EXPECT_EQ(done(600, 800, 30, 2000), "click") << "rows came meanwhile";
    EXPECT_EQ(done(600, 800, 120, 2000), "rows");
}

// The positions run from 0 at the top to 600 at the end. Dragging and speed may carry the list
// beyond them for a while, the wheel may not, and a Clamped list stops right there.
TEST_F(ControlsTest, AListPulledBeyondItsEndComesBack) {
    Object* view = show(list);
    auto* scroll = view->find<engine::ScrollView>();
    const auto top = [&] { return scroll->content->transform().anchoredPosition().y; };
    input().press(0, {500, 600});
    input().move(0, {500, 390});
    house.frame();
    // The finger goes 210 units beyond the top, but the list follows by less than 150.
    EXPECT_LT(top(), -50);
    EXPECT_GT(top(), -150);  // the list moves less than the finger
    input().release(0, {500, 390});
    ASSERT_TRUE(house.until([&] { return std::abs(top()) < 0.01f; }, 2));
    EXPECT_EQ(scroll->velocity(), Vec2(0));

    input().wheel({500, 500}, {0, -100});
    house.frame();
    EXPECT_FLOAT_EQ(top(), 600);
    scroll->setVelocity({0, -300});  // as Pager and Picker do
    house.run(0.5);
    // With 300 units a second for 0.5 s the way is at most 150, so the list must still be above
    // 450. It slows down, but not at once.
    EXPECT_LT(top(), 520);
    EXPECT_GT(top(), 450);

    scroll->movement = engine::ScrollView::Movement::Clamped;
    scroll->setVelocity({0, 3000});
    house.run(0.2);
    // 3000 units a second would carry it on by 600, but it stands at its end and counts as
    // resting.
    EXPECT_FLOAT_EQ(top(), 600);
    EXPECT_FALSE(scroll->isFlinging()) << "who touches it at its end means what lies there";
}

/// Otherwise it would stand far beyond its end, empty and without response, until the finger is lifted.
TEST_F(ControlsTest, AListThatGetsShorterUnderAFingerGoesOnFromItsEnd) {
    Object* view = show(list);
    Object* const content = view->find("content");
    content->transform().setSize({0, 9000});
    // The end of the long list: 9000 - 400 = 8600.
    view->find<engine::ScrollView>()->setNormalizedPosition({0, 0});
    input().press(0, {500, 400});
    input().move(0, {500, 350});
    house.frame();
    content->transform().setSize({0, 1000});
    house.frame();
    // The finger is still down, but the list jumps to its new end, 1000 - 400.
    EXPECT_FLOAT_EQ(content->transform().anchoredPosition().y, 600);
    input().move(0, {500, 250});
    house.frame();
    // The finger went 100 units, and so did the list: the old distance is forgotten, and the drag
    // needs no new slack.
    EXPECT_FLOAT_EQ(content->transform().anchoredPosition().y, 500);
}

TEST_F(ControlsTest, OfAToggleGroupTheOneSwitchedOnReportsLast) {
    Object* view = show(R"(<object name="group" fill="0 0 0 0"><ToggleGroup/>
        <object name="a" place="0 0 100 100"><Toggle on="true" change="onToggle"/><Image/></object>
        <object name="b" place="200 0 100 100"><Toggle change="onToggle"/><Image/></object></object>)");
    auto* group = view->find<engine::ToggleGroup>();
    auto *a = view->find("a")->get<engine::Toggle>(), *b = view->find("b")->get<engine::Toggle>();
    tap(middle(&b->object()));
    // The one that goes off reports first. So a handler that hears "on " finds the others already
    // off.
    EXPECT_THAT(takeLog(), testing::HasSubstr("off on "));
    EXPECT_EQ(group->active(), b);
    tap(middle(&b->object()));  // one stays on
    b->setOn(true);
    EXPECT_TRUE(b->on());
    // The group also holds while its toggles aren't shown.
    view->setActive(false);
    a->setOn(true);
    EXPECT_FALSE(b->on());
}

TEST_F(ControlsTest, ASliderFollowsTheFingerWithinItsRange) {
    Object* view =
        show(R"(<use template="Slider" name="s"><set Slider.high="10" Slider.whole="true" change="onIndex"/></use>)");
    auto* slider = view->find<engine::Slider>();
    // 99 is cut to 10 and reported once. Setting 10 again is no change, so the log has a single
    // "10 ".
    slider->setValue(99);
    EXPECT_EQ(slider->value(), 10);
    slider->setValue(10);
    EXPECT_EQ(takeLog(), "10 ");
    const engine::Rect range = slider->handle->parent()->transform().bounds();
    // The slider has whole steps from 0 to 10: a share of 0.31 gives 3 and 0.52 gives 5. Left of
    // the range it stays at 0.
    input().press(0, {range.x + range.width * 0.31f, 500});
    input().move(0, {range.x + range.width * 0.52f, 500});
    input().release(0, {range.x - 50, 500});
    house.frame();
    EXPECT_THAT(takeLog(),
                testing::AllOf(testing::HasSubstr("3 "), testing::HasSubstr("5 "), testing::HasSubstr("0 ")));
}

TEST_F(ControlsTest, AFingerThatGoesUpOrDownOnASliderMovesThePage) {
    // Presses at the right end while the handle is at the left, then moves by `way`. If the
    // control took the press, its value is near 1 and its name is in the result; if the page took
    // it, the result is "page ". All three templates are read by their Slider.
    const auto moved = [&](const char* control, int finger, Vec2 way, int height = 2000) {
        Object* view = show(fmt::format(
            R"(<object name="Page" fill="0 0 0 0"><ScrollView content="Form"/><Image/>
                 <object name="Form" anchor="topEdge" pivot="0.5 1" place="0 0 0 {}">
                   <use template="{}" name="in" anchor="top" place="0 -400 600 120"/></object></object>)",
            height, control));
        const auto* slider = view->find<engine::Slider>();
        const engine::Rect range = slider->handle->parent()->transform().bounds();
        const Vec2 end(range.right(), range.center().y);  // the handle stands at the other end
        input().press(finger, end);
        for (const float part : {0.5f, 1.f}) {
            input().move(finger, end + way * part);
            house.frame();
        }
        std::string what = view->find("Form")->transform().anchoredPosition().y > 50 ? "page " : "";
        input().release(finger, end + way);
        house.frame();
        if (slider->value() > 0.5f) what += control;
        view->destroyNow();
        return what;
    };
    for (const char* control : {"Slider", "Toggle", "Switch"}) {
        // The direction decides: 200 up or down against 0 or 100 sideways is meant for the page,
        // while 20 sideways and 12 up is a press on the control.
        EXPECT_EQ(moved(control, 0, {0, 200}), "page ");
        EXPECT_EQ(moved(control, 0, {100, 200}), "page ");
        EXPECT_EQ(moved(control, 0, {20, 12}), control) << "slantwise";
        EXPECT_EQ(moved(control, 0, {0, 0}), control) << "a tap";
        EXPECT_EQ(moved(control, -1, {0, 200}), control) << "a mouse has a wheel for the page";
        // A form of 1000 fits the page, so there is nothing that the finger could scroll.
        EXPECT_EQ(moved(control, 0, {0, 200}, 1000), control) << "there is no more to see";
    }
}

// The list hangs on the canvas, in "DropdownCover", and not on the dropdown. So it also lies above
// "front", which would otherwise cover it.
TEST_F(ControlsTest, ADropdownChoosesFromAListAboveEverything) {
    Object* view = show(R"(<use template="Dropdown" name="d" anchor="bottom" place="0 60 400 100" change="onIndex"/>
                           <object name="front" fill="0 200 0 0"><Image/></object>)");
    auto* dropdown = view->find<engine::Dropdown>();
    dropdown->setOptions({{"one", {}}, {"two, with more to say", {}}, {"three", {}}});
    EXPECT_EQ(dropdown->caption->text(), "one");
    tap({500, 60});
    ASSERT_EQ(engine::Dropdown::opened(), dropdown);
    std::vector<Object*> rows;
    for (auto* toggle : canvas->child("DropdownCover")->findAll<engine::Toggle>(false))
        rows.push_back(&toggle->object());
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_GT(rows[2]->transform().bounds().y, 0);  // no room below: it opens upwards
    const auto* longest = rows[1]->find<engine::Text>();
    EXPECT_GE(longest->transform().width(), longest->measure({}).x - 0.1f) << "all are read at one size";
    takeLog();
    const Vec2 chosen = middle(rows[2]);
    tap(chosen);
    EXPECT_EQ(takeLog(), "2 ");
    EXPECT_EQ(dropdown->caption->text(), "three");
    EXPECT_FALSE(engine::Dropdown::opened());
    tap({500, 60});
    // A tap beside the list closes it and leaves the choice as it was.
    tap({20, 980});
    EXPECT_FALSE(engine::Dropdown::opened());
    EXPECT_EQ(dropdown->value(), 2);

    dropdown->setOptions({{"Гана", {}}, {"Гвинея", {}}, {"Германия", {}}, {"Tuvalu", {}}, {"Türkiye", {}}});
    // The letters are compared from the start of the names, without regard to case or marks. "гЕ"
    // passes over "Гана" and "Гвинея", and "tur" passes over "Tuvalu" and takes the "ü" for a "u".
    for (const auto& [letters, country] : {std::pair{"гЕ", "Германия"}, {"tur", "Türkiye"}}) {
        dropdown->setValue(0);
        tap({500, 60});
        input().text(letters);
        house.frame();
        strike({Key::Return});
        EXPECT_EQ(dropdown->caption->text(), country) << "letters lead there";
        EXPECT_FALSE(engine::Dropdown::opened());
    }
}

struct TextInputTest : ControlsTest {
    // `fields` are attributes of a set element, such as TextInput.limit="4". A second call in a
    // test makes a new field with a new listener, and both pointers move on to these.
    void make(const std::string& fields) {
        Object* view = show("<use template=\"TextInput\" name=\"in\" change=\"onText\"><set " + fields + "/></use>");
        field = view->find<engine::TextInput>();
        field->ended.connect(listener, &Listener::onEnd);
    }
    void type(std::string_view text) {
        input().text(text);
        house.frame();
    }
    engine::TextInput* field = nullptr;
};

TEST_F(TextInputTest, EditsCharactersNotBytes) {
    make("");
    // No field is being edited yet, so these letters must not turn up later.
    type("nobody listens yet");
    tap({500, 500});
    ASSERT_TRUE(field->editing());
    takeLog();
    // Each of these letters has two bytes in UTF-8. Left and Backspace have to take both, or half
    // a letter would be left.
    type("Привёт");
    strike({Key::Left});
    strike({Key::Backspace});
    type("е");
    EXPECT_EQ(field->text(), "Привет");
    EXPECT_EQ(takeLog(), "[Привёт] [Привт] [Привет] ");
    EXPECT_FALSE(field->placeholder->enabled());

    strike({Key::Home});
    // Selects the "П", which is cut and then put in again at the end.
    strike({Key::Shift, Key::Right});
    strike({Key::Control, Key::X});
    EXPECT_EQ(field->text(), "ривет");
    strike({Key::End});
    strike({Key::Control, Key::V});
    EXPECT_EQ(field->text(), "риветП");
    EXPECT_EQ(field->label->text(), "риветП");
    for (const Key held : {Key::Control, Key::Command}) {
        engine::input().key(held, true);
        type("ф ");  // what Ctrl+A types on a Russian keyboard, and Command with a blank
        engine::input().key(held, false);
    }
    EXPECT_EQ(field->text(), "риветП");
    strike({Key::Left});
    strike({Key::Shift, Key::Left});
    // With a selection Backspace deletes just that, the "т", and not the letter before it as well.
    strike({Key::Backspace});
    EXPECT_EQ(field->text(), "ривеП");
    strike({Key::Control, Key::A});
    // Replaces the selected text. A field of one line drops the line break.
    type("да\n");
    EXPECT_EQ(field->text(), "да");
    // The thumb has a skin colour and the heart a sign for its style, so each is two code points.
    // Backspace and Delete take them as one character.
    type("👍🏽❤️");
    strike({Key::Backspace});
    EXPECT_EQ(field->text(), "да👍🏽");
    // Moves the caret from the end, so the "!" shows that the tap behind the text has put it back
    // there.
    strike({Key::Left});
    house.run(1);  // so that the next tap isn't the second one of a double tap
    tap({500, 500});
    type("!");
    EXPECT_EQ(field->text(), "да👍🏽!");
    strike({Key::Left});
    strike({Key::Left});
    strike({Key::Delete});
    EXPECT_EQ(field->text(), "да!");
}

// Leaving the field ends the editing, but by default only Return reports it. With endOnFocusLoss a
// tap elsewhere does so too.
TEST_F(TextInputTest, ReportsTheEndOnSubmit) {
    make("");
    tap({500, 500});
    type("a");
    takeLog();
    tap({20, 20});
    EXPECT_FALSE(field->editing());
    EXPECT_EQ(takeLog(), "");
    field->beginEditing();
    strike({Key::Return});
    EXPECT_EQ(takeLog(), "end:a ");
    EXPECT_FALSE(field->editing());
    field->endOnFocusLoss = true;
    field->beginEditing();
    tap({20, 20});
    EXPECT_EQ(takeLog(), "end:a ");
    field->setText("a");
    // Only the second call is a change: the text is "a" already, so the first reports nothing.
    field->setText("b");
    EXPECT_EQ(takeLog(), "[b] ");
}

TEST_F(TextInputTest, GoesOnAfterReturnAsLongAsItIsMarked) {
    make("");
    tap({500, 500});
    type("Anna");
    strike({Key::Return});
    // Return has ended the editing, yet the field is still marked. Typing takes it up again at the
    // end of the text instead of replacing it.
    type("b");
    EXPECT_EQ(field->text(), "Annab");
    strike({Key::Return});
    strike({Key::Backspace});
    EXPECT_EQ(field->text(), "Anna");
    tap({20, 20});
    // The tap beside it has removed the mark, so this letter has no place to go.
    type("c");
    EXPECT_EQ(field->text(), "Anna");

    make("TextInput.content=\"password\"");
    tap({500, 500});
    type("secret");
    strike({Key::Return});
    type("7");
    EXPECT_EQ(field->text(), "secret7");
    strike({Key::Return});
    field->setText("another");  // not typed by the player, so the next letter replaces it
    type("8");
    EXPECT_EQ(field->text(), "8");
}

TEST_F(TextInputTest, ValidatorsLimitsAndKindsDecideWhatGetsIn) {
    make("TextInput.limit=\"4\"");
    field->addValidator(listener, &Listener::withoutX);
    field->beginEditing();
    // The validator drops "x" and turns "y" into "й" before the length is counted. So "aйбв" fills
    // the limit of four and "г" is left out.
    type("axyбвг");
    EXPECT_EQ(field->text(), "aйбв");
    field->setText("");
    type("a😀😀");  // each has two UTF-16 units, which servers count
    // 1 + 2 units leave room for only one more, and the second smiley needs two. It is left out
    // whole and not cut in half. setText() follows the same limit.
    EXPECT_EQ(field->text(), "a😀");
    field->setText("a😀😀");
    EXPECT_EQ(field->text(), "a😀");
    field->setText("123456");
    EXPECT_EQ(field->text(), "1234");

    make("TextInput.content=\"decimal\"");
    field->beginEditing();
    // The minus counts only at the start, the comma becomes the decimal point, and a second point
    // is dropped, as are the letter and the later minus.
    type("-1a,5.-2");
    EXPECT_EQ(field->text(), "-1.52");

    make("TextInput.content=\"email\"");
    field->beginEditing();
    // Blanks and brackets are dropped, letters of other alphabets stay.
    type("анна (дом) @почта.рф");
    EXPECT_EQ(field->text(), "аннадом@почта.рф");

    make("");
    field->beginEditing();
    // A tab becomes a blank here, and the line break at the end goes away. A password below loses
    // the tab altogether.
    type("5\t185 €\r\n");  // copied from a table
    EXPECT_EQ(field->text(), "5 185 €");

    make("TextInput.content=\"password\"");
    field->beginEditing();
    type("пар\tоль");
    // One dot for each of the six letters, not for each byte.
    EXPECT_EQ(field->label->text(), "••••••");
    engine::setClipboard("before");
    strike({Key::Control, Key::A});
    strike({Key::Control, Key::C});
    // Copying from a password must not change the clipboard.
    EXPECT_EQ(engine::clipboard(), "before");
}

TEST_F(TextInputTest, ANewPasswordTakesThePlaceOfTheOldOne) {
    make("TextInput.content=\"password\" TextInput.text=\"the old one\"");
    // Different pauses make single, double and triple taps. After each of them the old password
    // has to be marked as a whole, so that typing replaces it.
    for (const double pause : {0.0, 0.1, 0.6}) {
        house.run(pause);
        tap({500, 500});
    }
    type("new");
    EXPECT_EQ(field->text(), "new");
    tap({500, 500});  // in the middle of typing, and twice
    tap({500, 500});
    // After the first letters the player is writing, so neither the taps nor the swipe may mark
    // the text. Otherwise the "!" would replace it, and one character would be left instead of
    // four.
    swipe({300, 500}, {400, 0}, 5);
    type("!");
    EXPECT_THAT(field->text(), testing::SizeIs(4));
    tap({20, 20});
    field->select();  // as by Tab
    type("newer ");
    tap({20, 20});
    // A blank at the end may belong to a password and stays, unlike in other fields.
    EXPECT_EQ(field->text(), "newer ");
    // A player can't see what a single key would leave of a password, so that key deletes all of it.
    for (const Key way : {Key::End, Key::Home, Key::Left, Key::Right, Key::Up}) {
        field->setText("the old one");
        tap({500, 500});
        strike({way});
        strike({Key::Backspace});
        EXPECT_EQ(field->text(), "");
        // What the player has just typed is edited letter by letter again: Left and Backspace take
        // only the "b".
        type("abc");
        strike({Key::Left});
        strike({Key::Backspace});
        EXPECT_EQ(field->text(), "ac");
        tap({20, 20});
    }
}

/// People look at the keyboard as they type, and press impatiently on what keeps them waiting.
TEST_F(TextInputTest, TakesLettersDuringAWait) {
    Object* view = show(R"(<use template="TextInput" name="in"/>
                           <object name="Wait" active="false" fill="0 0 0 0"><Image/></object>)");
    field = view->find<engine::TextInput>();
    field->endOnFocusLoss = true;
    field->ended.connect(listener, &Listener::onEnd);
    tap({500, 500});
    type("pab");
    view->child("Wait")->setActive(true);
    type("cdx");
    tap({500, 500});
    strike({Key::Backspace});
    strike({Key::Return});
    type("e");
    view->child("Wait")->setActive(false);
    type("f");
    // "pab", "cdx" without the "x", then "e" and "f": no letter is lost or added.
    EXPECT_EQ(field->text(), "pabcdef");
    EXPECT_THAT(takeLog(), testing::Not(testing::HasSubstr("end:")));
    strike({Key::Return});
    EXPECT_EQ(takeLog(), "end:pabcdef ");
}

TEST_F(TextInputTest, LeavesNoBlanksAroundALine) {
    make("");
    field->endOnFocusLoss = true;
    for (const bool submits : {true, false}) {
        field->select();
        field->beginEditing();
        // Blanks are cut from both ends, and so is the no-break space. The one between the letters
        // stays.
        type(" a b\u00A0 ");
        takeLog();
        submits ? strike({Key::Return}) : tap({20, 20});
        // The shorter text is reported first, so those who hear the end already know it.
        EXPECT_EQ(takeLog(), "[a b] end:a b ");
        field->setText("");
    }
    make("TextInput.lines=\"true\"");
    tap({500, 500});
    type("a ");
    tap({20, 20});
    EXPECT_EQ(field->text(), "a ") << "a smiley may follow";
}

TEST_F(TextInputTest, WhatIsShownAsOneIsEditedAsOne) {
    make("TextInput.text=\"\"");
    field->showBy(listener, &Listener::withStars);
    tap({500, 500});
    // Types the text, strikes the keys and then writes a bar, which shows where the caret stood.
    const auto typed = [&](const char* text, std::initializer_list<std::initializer_list<Key>> keys) {
        field->setText("");
        type(text);
        for (const auto& strikes : keys) strike(strikes);
        type("|");
        return field->text();
    };
    EXPECT_EQ(typed("a(h)b", {}), "a(h)b|");
    EXPECT_EQ(field->label->text(), "a*b|");
    // The caret stands behind the star. Backspace takes the three characters that it stands for.
    EXPECT_EQ(typed("a(h)", {{Key::Backspace}}), "a|");
    EXPECT_EQ(typed("a(h)b", {{Key::Home}, {Key::Right}, {Key::Delete}}), "a|b");
    EXPECT_EQ(typed("a(h)b", {{Key::Left}, {Key::Left}}), "a|(h)b");
    EXPECT_EQ(typed("a(h)b", {{Key::Home}, {Key::Right}, {Key::Right}}), "a(h)|b");
    // Shift and Left mark the whole "(h)". It is cut, and the next line pastes it again from the
    // clipboard as text.
    EXPECT_EQ(typed("a(h)b", {{Key::Left}, {Key::Shift, Key::Left}, {Key::Control, Key::X}, {Key::End}}), "ab|");
    EXPECT_EQ(typed("", {{Key::Control, Key::V}}), "(h)|") << "the clipboard has the characters";

    field->setText("()");
    strike({Key::End});
    strike({Key::Left});
    // Typing "h" between the brackets makes a star out of three characters, with the caret inside
    // it. The next character has to go behind it, not between "h" and the bracket.
    type("h");  // the caret stands within "(h)" now
    type("|");
    EXPECT_EQ(field->text(), "(h)|");

    for (const bool behind : {false, true}) {
        field->setText("a(h)b");
        const auto places = field->label->characterPlaces();
        // The middle of the star, and three units to either side of it. A tap on the left half
        // sets the caret before the star, at 1, and one on the right half behind it, at 4.
        const engine::Vec2 at = (places[1] + places[2]) * 0.5f + engine::Vec2(behind ? 3 : -3, 10);
        house.run(1);
        tap(engine::Vec2(field->label->transform().worldPoint({at.x, at.y, 0})));
        EXPECT_EQ(field->caret(), behind ? 4 : 1);
    }
    field->setText("x(h)x");
    // A password must not show its smileys: there is one dot for each character typed, whatever
    // showBy() would make of it.
    field->content = engine::TextInput::Content::Password;
    type("x");
    EXPECT_EQ(engine::toCharacters(field->label->text()).size(), field->text().size());
}

TEST_F(TextInputTest, PressesInARowSelectAWordThenAll) {
    make("TextInput.text=\"some player200001 here\"");
    const auto press = [&](int times) {
        // A second of rest, so that the taps of two series aren't counted together.
        house.run(1);
        for (int i = 0; i < times; ++i) tap({300, 500});
        type("x");
        // Puts the text back directly, without the events and the caret changes that setText()
        // might bring.
        return std::exchange(field->text_, "some player200001 here");
    };
    // The digits belong to the word. A third tap marks the whole text.
    EXPECT_EQ(press(2), "some x here");
    EXPECT_EQ(press(3), "x");
}

TEST_F(TextInputTest, AFingerThatMovesThePageWritesNothing) {
    Object* view = show(R"(<object name="Page" fill="0 0 0 0"><ScrollView content="Form"/><Image/>
        <object name="Form" anchor="topEdge" pivot="0.5 1" place="0 0 0 2000">
          <use template="TextInput" name="in" anchor="top" place="0 -400 600 120"/></object></object>)");
    field = view->find<engine::TextInput>();
    auto* page = view->find<engine::ScrollView>();
    house.frame();
    const Vec2 at = field->transform().bounds().center();
    // The field isn't being edited, so the same swipe that later marks text scrolls the page here.
    swipe(at, {0, 200}, 10);
    EXPECT_GT(page->content->transform().anchoredPosition().y, 150);
    EXPECT_FALSE(field->editing());
    page->setNormalizedPosition({0, 1});
    tap(at);
    ASSERT_TRUE(field->editing());
    swipe(at, {0, 200}, 10);
    EXPECT_EQ(page->normalizedPosition().y, 1) << "who writes selects";
}

// The field's lower edge is about 860 units below the top of the form. A page of 1000 shows it,
// one of 500 doesn't. It is scrolled into view only while someone writes in it.
TEST_F(TextInputTest, StaysInViewWhenAKeyboardTakesHalfOfThePage) {
    Object* page = show(R"(<object name="Page" place="0 0 900 1000"><ScrollView content="Form"/><Image/>
        <object name="Form" anchor="topEdge" pivot="0.5 1" place="0 0 0 2000">
          <use template="TextInput" name="in" anchor="top" place="0 -800 600 120"/></object></object>)")
                       ->child("Page");
    field = page->find<engine::TextInput>();
    const auto shown = [&](float height) {
        page->transform().setSize({900, height});
        house.run(0.1);
        const engine::Rect view = page->transform().bounds(), line = field->transform().bounds();
        return line.y >= view.y - 1 && line.top() <= view.top() + 1;
    };
    EXPECT_FALSE(shown(500)) << "nobody writes there";
    EXPECT_TRUE(shown(1000));
    field->beginEditing();
    EXPECT_TRUE(shown(500));
}

/// A text of ten lines in a low page, as a letter to support above an on-screen keyboard.
struct LetterTest : TextInputTest {
    LetterTest() {
        Object* view = show(R"(<object name="Page" place="0 0 900 300"><ScrollView content="Form"/><Image/>
            <object name="Form" anchor="topEdge" pivot="0.5 1" place="0 0 0 1000">
              <use template="TextInput" name="in" anchor="top" place="0 -500 800 800"><set TextInput.lines="true"/>
                <set at="Label" Text.align="upperLeft" Text.overflow="wrap"/></use></object></object>)");
        page = view->find<engine::ScrollView>();
        field = view->find<engine::TextInput>();
        field->setText("one\ntwo\nthree\nfour\nfive\nsix\nseven\neight\nnine\nten");
        field->beginEditing();
        house.run(0.1);
    }
    bool caretShows() {
        house.frame();
        const engine::Rect view = page->transform().bounds(), caret = field->caretBounds();
        return caret.y >= view.y - 1 && caret.top() <= view.top() + 1;
    }
    engine::ScrollView* page;
};

TEST_F(LetterTest, ThePageFollowsTheCaret) {
    // First scrolls to the end of the page where the caret isn't, and checks that it is out of
    // view. Then the given input has to bring it back.
    const auto follows = [&](const std::function<void()>& writes) {
        page->setNormalizedPosition({0, field->caret() > 20 ? 1.f : 0.f});
        EXPECT_FALSE(caretShows());
        writes();
        return caretShows();
    };
    EXPECT_TRUE(follows([&] { type("!"); }));
    engine::setClipboard("pasted");
    // The order matters: each step starts where the last one left the caret, and the paste needs
    // the clipboard set above.
    for (const auto& keys : std::initializer_list<std::initializer_list<Key>>{{Key::Control, Key::Home},
                                                                              {Key::Down},
                                                                              {Key::Delete},
                                                                              {Key::Control, Key::V},
                                                                              {Key::Return},
                                                                              {Key::Control, Key::End},
                                                                              {Key::Up},
                                                                              {Key::Backspace}})
        EXPECT_TRUE(follows([&] { strike(keys); })) << "at " << field->caret();
    EXPECT_FALSE(follows([&] { strike({Key::Control, Key::A}); })) << "who selects all wants to see no other part";
}

TEST_F(LetterTest, AVerticalDragInALetterScrollsThePage) {
    page->setNormalizedPosition({0, 0.5f});
    // Puts the caret at the end, drags, and types "x". If the text is now the old one with an "x"
    // behind it, the drag has neither marked anything nor moved the caret.
    const auto selectedBy = [&](int finger, Vec2 way) {
        house.run(1);
        field->caretToEnd();
        const std::string text = field->text();
        input().press(finger, {400, 500});
        for (const float part : {0.5f, 1.f}) {
            input().move(finger, Vec2(400, 500) + way * part);
            house.frame();
        }
        input().release(finger, Vec2(400, 500) + way);
        house.run(0.1);
        type("x");
        const bool kept = field->text() == text + "x";
        field->setText(text);
        return !kept;
    };
    EXPECT_FALSE(selectedBy(0, {0, 100}));
    EXPECT_FALSE(selectedBy(0, {30, -100}));
    // Mostly sideways is meant for the text. So is any direction with the mouse, which doesn't
    // scroll by dragging.
    EXPECT_TRUE(selectedBy(0, {-200, 30}));
    EXPECT_TRUE(selectedBy(-1, {0, 100}));
    page->transform().setSize({900, 1000});
    EXPECT_TRUE(selectedBy(0, {0, 100})) << "the page shows all it has";
}

TEST_F(LetterTest, ATapSoonAfterASwipeSelectsNothing) {
    // Without this the page would glide on, and the tap would only stop it.
    page->inertia = false;
    const std::size_t length = field->text().size();
    swipe({400, 500}, {0, 40}, 5);
    tap({400, 500});
    type("x");
    // If swipe and tap counted as two presses in a row, a word would be marked, and the "x" would
    // replace it.
    EXPECT_EQ(field->text().size(), length + 1);
}

TEST_F(TextInputTest, OfSeveralLinesTakesReturnAsACharacter) {
    make("TextInput.lines=\"true\"");
    field->beginEditing();
    type("один");
    strike({Key::Return});
    type("два");
    takeLog();
    EXPECT_EQ(field->text(), "один\nдва");
    strike({Key::Up});
    type("!");
    EXPECT_LT(field->text().find('!'), field->text().find('\n'));
    // Control and End go to the end of the text, Home alone only to the start of the line.
    strike({Key::Control, Key::End});
    strike({Key::Home});
    type("?");
    EXPECT_THAT(field->text(), testing::HasSubstr("\n?два"));
    strike({Key::Up});
    strike({Key::End});
    // The first line is "один!", so its end is at 5: the caret counts characters, not bytes.
    EXPECT_EQ(field->caret(), 5);
    // The selection reaches into the second line, so deleting it joins the two.
    strike({Key::Shift, Key::Down});
    strike({Key::Backspace});
    EXPECT_EQ(field->text().find('\n'), std::string::npos);
    EXPECT_THAT(takeLog(), testing::Not(testing::HasSubstr("end:")));
}

TEST_F(TextInputTest, KeepsTheCaretInViewAndMovesItByATap) {
    make("");
    tap({500, 500});
    // Far wider than the field, so the text has to slide to keep the caret at the right edge.
    type(std::string(200, 'w'));
    const engine::Rect view = field->label->object().parent()->transform().bounds();
    Object* caret = field->object().child("in Input Caret")->children()[0];
    EXPECT_NEAR(caret->transform().bounds().right(), view.right(), 1);
    house.frame();
    // The label reaches far beyond the field on the left. It must not be left out of the drawing
    // for that.
    EXPECT_FALSE(field->label->culled());
    strike({Key::Home});
    EXPECT_NEAR(caret->transform().bounds().x, view.x, 1);
    tap({view.right() - 2, 500});
    // The tap counts in the part that is shown: it lands some letters after the start, but well
    // before the 200th.
    EXPECT_GT(field->caret(), 5);
    EXPECT_LT(field->caret(), 200);
}

}  // namespace
