/*
 * Checks the scene navigator by the hooks its scenes hear and by the stack it leaves behind. Stage
 * scenes write their hooks to one shared log and can run an action from inside a hook, which is
 * how the tests navigate in the middle of a navigation. The fixture loads the templates, opens the
 * root and scene a, and empties the log. An animated call just starts a transition and settle()
 * lets it end, so many tests look at log and stack both before and after settling. The last test
 * holds random walks to the same rules for the stack.
 */
#include <random>
#include "ui/ZQNavigatorBase.h"

#include "engine/Class.h"
#include "engine/Template.h"
#include "tests/support/House.h"
#include "ui/ZQVAnimBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVSceneBase.h"

namespace {

// This log and the two action holders below are globals that outlive a fixture. The constructor
// empties the log, but an action left behind would run in a later test with a captured fixture
// that is gone.
std::string heard;
/// The action of a scene in one of its hooks, once. The key is "name hook".
std::map<std::string, std::function<void()>> then;
/// The action of all scenes in each hook.
std::function<void()> always;

class Stage : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override { notify("create"); }
    void OnZQSceneOpen() override { notify("open"); }
    void OnZQSceneShowBegin() override { notify("show"); }
    void OnZQSceneShowEnd() override { notify("shown"); }
    void OnZQSceneHideBegin() override { notify("hide"); }
    void OnZQSceneHideEnd() override { notify("hidden"); }
    void OnZQSceneClose() override { notify("close"); }
    void OnZQSceneDestroy() override { notify("destroy"); }

private:
    void notify(const std::string& hook) {
        const std::string step = m_layout->object().name() + " " + hook;
        // Logged before the actions run, so that steps they set off stand after the step that
        // caused them.
        heard += step + ", ";
        if (always) always();
        if (const auto found = then.find(step); found != then.end()) {
            // Copied and erased before the call, because the action may navigate and so come back
            // into notify(). The entry is then gone and can't fire twice, and the function being
            // run isn't the one that was erased.
            const auto action = found->second;
            then.erase(found);
            action();
        }
    }
};
const auto declaration = engine::Class<Stage>("Stage").base<ZQVSceneBase>();

class TestNavigator : public ZQNavigatorBase {
public:
    using ZQNavigatorBase::ZQNavigatorBase;
    // Opens a scene with transitions of its own. They outlast settle(), which lets a test step in
    // halfway.
    ZQVLayout* openFromLeft(const std::string& name) {
        return gotoSceneInternal(SceneNomByName(name, {}, Animated),
                                 anim<ZQ::Modules::Navigator::ZQVAnimFromLeftToCenter>,
                                 anim<ZQ::Modules::Navigator::ZQVAnimFromCenterToLeft>, 1, {});
    }
    // Gives null for an unknown name and also for a template without a ZQVObject. In both cases
    // the goto that asked returns null, too.
    ZQVObject* SceneNomByName(const std::string& name, const engine::Value&, int) override {
        engine::Object* found = engine::templates::find(name);
        return found ? found->get<ZQVObject>() : nullptr;
    }
};

struct Scenes : testing::Test {
    Scenes() : place(engine::Object::make("place")), navigator(place) {
        engine::templates::read(
            R"(<object name="Frame" fill="0 0 0 0"><ZQVLayout/><object name="mainContentPlace" fill="0 0 0 0"/></object>)",
            "Frame");
        for (const std::string name : {"ZQSAppLoad", "a", "b", "c", "d"})
            engine::templates::read(fmt::format(R"(<object name="{}" fill="0 0 0 0">
                <ZQVSceneLayout layout="template:Frame"/><Stage/></object>)",
                                                name),
                                    name);
        engine::templates::read(R"(<object name="nothing"/>)", "nothing");
        navigator.create();
        navigator.start(0);
        // Moves the transitions on from the world's poll, so that running the house is enough and
        // no test has to call update().
        engine::world().addPoll([this] { navigator.update(); });
        navigator.gotoSceneNoAnim("ZQSAppLoad");
        navigator.gotoSceneNoAnim("a");
        // Drops the steps of the two opens above, so that a test starts with an empty log and the
        // stack "ZQSAppLoad a! ".
        take();
    }
    // Empties the log as it returns it, so that a check sees just the steps since the one before.
    std::string take() { return std::exchange(heard, {}); }
    /// The names of the stacked scenes, the top one last. Those that are active have a "!".
    std::string stack() {
        std::string names;
        for (const auto& layout : navigator.m_layouts)
            names += layout->object().name() + (layout->object().active() ? "! " : " ");
        return names;
    }
    // Enough for a default transition to end, but not for that of openFromLeft().
    void settle() { house.run(0.4); }

    // The order matters: members are built as declared and destroyed in reverse, so place is set
    // before navigator is given it, and navigator goes before house.
    House house;
    engine::Object* place;
    TestNavigator navigator;
};

TEST_F(Scenes, SlideInAndBackInOneOrderOfSteps) {
    navigator.gotoScene("b");
    // a is told to hide before b is even created. The closing steps of both wait for the end of
    // the slide.
    EXPECT_EQ(take(), "a hide, b create, b open, b show, ");
    EXPECT_FALSE(navigator.canPressBack());
    EXPECT_GT(navigator.m_layouts.back()->transform().position().x, 0);
    settle();
    EXPECT_EQ(take(), "b shown, a hidden, a close, ");
    EXPECT_EQ(navigator.m_layouts.back()->transform().position().x, 0);
    EXPECT_EQ(stack(), "ZQSAppLoad a b! ");
    navigator.sceneBack(false);
    EXPECT_EQ(take(), "b hide, a open, a show, ");
    settle();
    EXPECT_EQ(take(), "a shown, b hidden, b close, b destroy, ");
    // The root and a. A stacked scene that is covered stays under place, inactive, while one that
    // was left is destroyed.
    EXPECT_EQ(place->children().size(), 2u);
    // a stands right on the root, and the root is not gone back to: the call does nothing and no
    // hook is heard.
    navigator.sceneBack(false);
    EXPECT_EQ(take(), "");
    EXPECT_EQ(stack(), "ZQSAppLoad a! ");
}

TEST_F(Scenes, OneThatIsCalledBackBeforeItWasGoneOpensAnew) {
    navigator.gotoScene("b");
    take();
    navigator.sceneBack(false);
    // a was still on its way out, so its hidden and close are made up for first. It then opens as
    // if it had been gone, which keeps open and close in pairs.
    EXPECT_EQ(take(), "b hide, a hidden, a close, a open, a show, ");
    settle();
    EXPECT_EQ(take(), "a shown, b hidden, b close, b destroy, ");
}

TEST_F(Scenes, OneThatIsCalledOffTurnsRoundWhereItIs) {
    // Calls b off in two ways: by a plain step back, and by going back to a and putting c on it.
    for (const bool isCovering : {false, true}) {
        const engine::Transform& b = navigator.gotoScene("b")->transform();
        const float beside = b.position().x;
        house.run(0.1);
        const float from = b.position().x;
        EXPECT_TRUE(from > 0 && from < beside);
        isCovering ? navigator.scenePopToAndPush({"a"}, "c") : void(navigator.sceneBack(false));
        // b starts back from where a tenth of a second had brought it, without a jump, while the
        // scene that is now on top stands in its place at once.
        EXPECT_EQ(b.position().x, from);
        EXPECT_EQ(navigator.m_layouts.back()->transform().position().x, 0);
        // Each of the 12 frames has to take b further to the right, the side it came from.
        for (float before = from, frames = 0; frames < 12; ++frames, before = b.position().x) {
            house.frame();
            EXPECT_GT(b.position().x, before);
        }
        settle();
        EXPECT_EQ(stack(), isCovering ? "ZQSAppLoad a c! " : "ZQSAppLoad a! ");
    }
}

TEST_F(Scenes, ANavigatorMayHaveTransitionsOfItsOwn) {
    // Index 0 is the root, so x(1) is a and x(2) is b.
    const auto x = [&](std::size_t index) { return navigator.m_layouts[index]->transform().position().x; };
    for (const bool cut : {false, true}) {
        navigator.openFromLeft("b");
        settle();
        EXPECT_EQ(stack(), "ZQSAppLoad a! b! ") << "it takes a second";
        EXPECT_LT(x(1), 0);
        EXPECT_LT(x(2), 0);
        // Without cut the transition ends before the step back. With cut the step back comes in
        // the middle of it, and a must be put back to 0 all the same.
        if (!cut) house.run(1);
        navigator.sceneBack(cut);
        EXPECT_EQ(x(1), 0) << "back in its place";
        settle();
    }
}

TEST_F(Scenes, ASceneMayOpenAnotherInItsOwnCreateAndOpenHooks) {
    for (const char* hook : {"b create", "b open", "b show"}) {
        // Runs while b is still being opened, so c is laid over a scene that hasn't got to its
        // end. b must stay stacked below c and open properly on the way back.
        then[hook] = [this] { navigator.gotoScene("c"); };
        navigator.gotoScene("b");
        settle();
        EXPECT_EQ(stack(), "ZQSAppLoad a b c! ") << hook;
        navigator.sceneBack(false);
        settle();
        EXPECT_EQ(stack(), "ZQSAppLoad a b! ") << hook;
        take();
        navigator.sceneBack(true);
        // With no animation the steps of both scenes come within the one call, and b is destroyed
        // before a opens.
        EXPECT_EQ(take(), "b hide, b hidden, b close, b destroy, a open, a show, a shown, ") << hook;

        then[hook] = [this] { navigator.gotoSceneNoAnim("c"); };
        navigator.gotoSceneNoAnim("b");
        EXPECT_EQ(stack(), "ZQSAppLoad a b c! ") << hook;
        // c took over before b was fully shown, so b must not hear that it was.
        EXPECT_EQ(take().find("b shown"), std::string::npos) << hook;
        navigator.sceneBack(true);
        navigator.sceneBack(true);
        take();
    }
}

TEST_F(Scenes, ASceneMayCloseItselfInItsOwnHooks) {
    for (const char* hook : {"b create", "b open", "b show"})
        for (const bool atOnce : {false, true}) {
            then[hook] = [&] { navigator.sceneBack(atOnce); };
            navigator.gotoScene("b");
            settle();
            EXPECT_EQ(stack(), "ZQSAppLoad a! ") << hook;
            // The first action was used up by its hook, so it is set again for the open without
            // animation.
            then[hook] = [&] { navigator.sceneBack(atOnce); };
            navigator.gotoSceneNoAnim("b");
            settle();
            EXPECT_EQ(stack(), "ZQSAppLoad a! ") << hook;
            EXPECT_TRUE(navigator.LastSceneInStack()->isOpened()) << hook;
            // The root and a: a scene that closed itself halfway must not be left under place.
            EXPECT_EQ(place->children().size(), 2u) << hook;
        }
}

TEST_F(Scenes, ASceneThatLeavesMayLeadElsewhere) {
    for (const char* hook : {"b hide", "b hidden", "b close", "b destroy"}) {
        navigator.gotoSceneNoAnim("b");
        then[hook] = [this] { navigator.gotoScene("c"); };
        navigator.sceneBack(false);
        settle();
        // "b hidden" and the hooks after it come at the end of b's slide. The slide to c starts
        // just then and needs this second settle().
        settle();
        EXPECT_EQ(stack(), "ZQSAppLoad a c! ") << hook;
        navigator.sceneBack(true);
        EXPECT_TRUE(navigator.LastSceneInStack()->isOpened());
    }
    // a hears this before b is created, so c goes onto the stack first and b, though asked for
    // earlier, ends up on top.
    then["a hide"] = [this] { navigator.gotoScene("c"); };
    navigator.gotoScene("b");
    settle();
    EXPECT_EQ(stack(), "ZQSAppLoad a c b! ");
}

TEST_F(Scenes, GoBackToANamedOneAndOpenAnotherThere) {
    for (const char* name : {"b", "c", "d"}) navigator.gotoSceneNoAnim(name);
    take();
    // D matches d, as case doesn't count, but d is on top already, and x isn't stacked. Nothing is
    // left to do.
    navigator.scenePopTo({"D", "x"});
    EXPECT_EQ(take(), "");
    // Of the listed scenes the one nearest the top is taken, whatever their order in the list: b,
    // not a. c was closed long ago, so it is destroyed without being told to hide.
    navigator.scenePopTo({"A", "B"});
    EXPECT_EQ(take(), "c destroy, d hide, b open, b show, ");
    settle();
    take();
    // a is the target but is covered by c at once, so it hears nothing. The 7 reaches c as its
    // context.
    navigator.scenePopToAndPush({"x", "A"}, "c", 7);
    EXPECT_EQ(take(), "b hide, c create, c open, c show, ");
    EXPECT_EQ(navigator.LastSceneInStack()->context(), 7);
    settle();
    EXPECT_EQ(stack(), "ZQSAppLoad a c! ");
    navigator.scenePopToAndPush({"c"}, "b");  // c is on top already: it stays, so that the player can go back to it
    settle();
    EXPECT_EQ(stack(), "ZQSAppLoad a c b! ");
    // If none of the listed scenes is stacked, the new one stands on the root.
    navigator.scenePopToAndPush({"x"}, "d");
    settle();
    EXPECT_EQ(stack(), "ZQSAppLoad d! ");
}

TEST_F(Scenes, SkipThoseThatWantToBeGone) {
    for (const char* name : {"b", "c", "d"}) {
        navigator.gotoSceneNoAnim(name);
        // b and c ask to be left out and d doesn't, so the step back from d passes over both and
        // lands on a.
        if (*name != 'd') navigator.LastSceneInStack()->removeFromNavigator();
    }
    navigator.sceneBack(false);
    settle();
    EXPECT_EQ(stack(), "ZQSAppLoad a! ");
}

TEST_F(Scenes, AFailedOpenLeavesTheVisibleOneAlone) {
    // One name has a template that is no scene, the other has none. Both must fail before a is
    // told to hide, hence the empty log.
    EXPECT_EQ(navigator.gotoScene("nothing"), nullptr);
    EXPECT_EQ(navigator.gotoSceneNoAnim("unheard of"), nullptr);
    EXPECT_EQ(take(), "");
    EXPECT_EQ(stack(), "ZQSAppLoad a! ");
}

TEST_F(Scenes, CutShortTransitionsEndAtTheirPlace) {
    navigator.gotoScene("b");
    navigator.gotoScene("c");
    // No frame has run since the first goto, so each call cuts into the transition before it. c is
    // left again and d goes onto b, which gives a, b, d.
    navigator.sceneBack(false);
    navigator.gotoScene("d");
    settle();
    EXPECT_EQ(stack(), "ZQSAppLoad a b d! ");
    for (const auto& layout : navigator.m_layouts) EXPECT_EQ(layout->transform().position().x, 0);
    navigator.sceneBack(false);
    // Stops while d is still sliding out. A frame later nothing is left under place, not even the
    // root.
    navigator.stop();
    house.frame();
    EXPECT_TRUE(place->children().empty());
}

TEST_F(Scenes, WhereverTheirHooksLeadTheTopOneIsInViewAlone) {
    for (unsigned seed = 0; seed < 500; ++seed) {
        // The seed alone decides a walk's choices, so a failure can be repeated from the number in
        // its message.
        std::minstd_rand random(seed);
        const auto any = [&](unsigned n) { return (random() >> 8) % n; };
        const auto name = [&] { return std::string(1, "abcd"[any(4)]); };
        const auto navigate = [&] {
            const std::string to = name();
            switch (any(6)) {
                case 0: navigator.gotoScene(to); break;
                case 1: navigator.gotoSceneNoAnim(to); break;
                case 2: navigator.sceneBack(any(2) == 0); break;
                case 3: navigator.scenePopTo({to}); break;
                case 4: navigator.scenePopToAndPush({to}, name()); break;
                case 5: navigator.LastSceneInStack()->removeFromNavigator(); break;
            }
        };
        // Hooks may navigate up to seed % 12 times in a walk, with a chance of one in six at each
        // hook. Without this limit a navigation from a hook, which sets off more hooks, could go
        // on without end.
        unsigned hooks = seed % 12;
        always = [&] {
            if (hooks == 0 || any(6) > 0) return;
            // Counted before navigating, because navigate() can come back in here through further
            // hooks.
            --hooks;
            navigate();
        };
        for (int i = 0; i < 4; ++i) {
            navigate();
            house.run(any(3) * 0.1);
        }
        // From here on hooks no longer navigate, so what is still under way can come to rest
        // before the checks.
        always = nullptr;
        settle();
        settle();
        const std::string all = stack();
        // An active scene is written as its name and "! ". In "ZQSAppLoad a b! ", 16 characters
        // long, the first mark is at 14, so the top scene alone is active. In "ZQSAppLoad a! b! "
        // it is at 12 instead of 15.
        EXPECT_EQ(all.find('!'), all.size() - 2) << all << "after walk " << seed;
        EXPECT_EQ(place->children().size(), navigator.m_layouts.size()) << "after walk " << seed;
        EXPECT_TRUE(navigator.LastSceneInStack()->isOpened()) << all << "after walk " << seed;
        // The next walk goes on from what this one leaves on the stack, so a bad one would spoil
        // those after it.
        if (HasFailure()) break;
        while (navigator.sceneCount() > 2) navigator.sceneBack(true);
    }
}

}  // namespace
