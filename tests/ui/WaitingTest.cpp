/*
 * Runs a scene that sends server requests through its waiting members and checks what the player
 * sees when an answer is lost, comes late or is overtaken by navigation. The fixture registers a
 * scene template, opens it and keeps the view; a test then gives the local server a fault command,
 * lets time pass with house.run and compares the view's counters with the state of the wait. The
 * silent and late commands are given for one request, so they must come before the sending they
 * are meant to hit. The counters live on the view, so a test that uses it twice has to reset them
 * or count on.
 */
#include "ui/Waiting.h"

#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Text.h"
#include "localserver/Server.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQVPrefabStorage.h"
#include "tests/support/Online.h"
#include "ui/Errors.h"
#include "ui/ZQVLayoutNavbar.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

namespace {

/// A scene that sends requests: ask() sends one that may be repeated, order() one that may not.
class Asker : public ZQVSceneBase {
public:
    // Counts sendings here and not in ask(), so that a repeat made by the waiting itself shows up
    // in sent as well.
    void send(const char* path) {
        ++sent;
        const auto data = zqData("data");
        data->attrAdd("point.path", "roulette_europe.1");
        ZQApplication::app()->session()->sendServer(path, data, this, &Asker::onAnswer);
    }
    void ask(ZQVLayout* in = nullptr) {
        waiting.begin([this] { send("/lobby/point_info"); }, in);
    }
    // The second callback stands in for a repeat: lookedUp counts how often the view is told to
    // find out what became of its request.
    void order() {
        waiting.beginOnce([this] { send("/lobby/point_info"); }, [this] { ++lookedUp; });
    }
    void onAnswer(ZQEvent&) {
        ++answered;
        waiting.end();
    }
    // atWake stays set after it has run, so it acts on later wakes too until a test changes it.
    void onWake() override {
        if (atWake) (this->*atWake)();
    }
    void askAtWake() { ask(); }

    // Two waits on one scene, so that tests can overlap them. An answer ends waiting, not other.
    Waiting waiting{*this}, other{*this};
    int sent = 0, answered = 0, lookedUp = 0;
    void (Asker::*atWake)() = nullptr;
};
const auto declaration = engine::Class<Asker>("Asker").base<ZQVSceneBase>();

struct Waits : Player {
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        engine::templates::read(R"(<object name="ZQSAsker" fill="0 0 0 0">
            <ZQVSceneLayout layout="template:LayoutNavbar"/><Asker/><Image/></object>)",
                                "ZQSAsker");
        // The key is the lower-case form of the name that open() hands to the navigator.
        ZQVPrefabStorage::m_instance->m_scenes["zqsasker"] = ZQVPrefabStorage::View("ZQSAsker");
        house.run(1);
        view = open();
    }
    // Stacks a further view with each call. The cast is unchecked and relies on the template
    // holding an Asker.
    Asker* open() {
        auto* layout = navigator().gotoSceneNoAnim("ZQSAsker");
        house.run(0.1);
        return static_cast<Asker*>(layout->m_scene.get());
    }
    void say(const std::string& command) { EXPECT_EQ(house.server().control(command), "ok\n") << command; }
    void loseAnswer() {
        say("silent path=/lobby/point_info times=1");
        house.run(1);
    }
    // The second before the drop gives a request just sent time to leave. An ASSERT that fails in
    // here ends this helper, not the test that called it.
    void breakLine() {
        house.run(1);
        say("drop");
        house.run(0.5);
        ASSERT_TRUE(house.until([] { return session().isActive(); }, 20));
        house.run(0.1);
    }
    void sleep() {
        house.run(1);
        session().sleep(false, false);
        house.run(5);
        session().wake(true, true);
        ASSERT_TRUE(house.until([] { return session().isActive(); }, 20));
        house.run(0.1);
    }
    // Runs a little first, so that a wait begun or ended just before has reached the modal.
    bool covered() {
        house.run(0.1);
        return modals().isModalWaitShow();
    }
    static ZQVNavigator& navigator() { return *ZQApplication::app()->navigator(); }
    static ZQVModalManager& modals() { return *ZQApplication::app()->modalmanager(); }
    static std::string top() { return navigator().m_layouts.back()->object().name(); }

    Asker* view = nullptr;
};

TEST_F(Waits, AQuestionWhoseAnswerWasLostIsAskedAgain) {
    for (void (Waits::*fault)() : {&Waits::breakLine, &Waits::sleep}) {
        // Both faults use the same view, so each round starts from zero. The first sending goes
        // unanswered and the repeat gets through: sent is 2, answered 1.
        view->sent = view->answered = 0;
        loseAnswer();
        view->ask();
        (this->*fault)();
        EXPECT_TRUE(house.until([&] { return view->answered == 1; }));
        EXPECT_EQ(view->sent, 2);
        EXPECT_FALSE(covered());
    }
    // A request that was answered isn't sent again.
    breakLine();
    EXPECT_EQ(view->sent, 2);
}

TEST_F(Waits, AQuestionAskedOnWakingIsSentOnce) {
    // On waking, the hook asks anew while the lost question is also due for a repeat. Together
    // they may send once: 1 before the sleep and 1 after it make 2.
    view->atWake = &Asker::askAtWake;
    loseAnswer();
    view->ask();
    sleep();
    EXPECT_TRUE(house.until([&] { return view->answered == 1; }));
    EXPECT_EQ(view->sent, 2);

    view->atWake = &Asker::order;
    view->sent = 0;
    // Delays the answer to the order, so that the wait can still be seen after waking. answered
    // goes on from 1 to 2, while sent was reset and ends at 1.
    say("late 500 path=/lobby/point_info times=1");
    sleep();
    EXPECT_TRUE(view->waiting.isWait());
    EXPECT_TRUE(house.until([&] { return view->answered == 2; }));
    EXPECT_EQ(view->sent, 1);
    EXPECT_EQ(view->lookedUp, 0);
}

TEST_F(Waits, AnOrderLeavesOnceAndTheViewFindsOutWhatBecameOfIt) {
    loseAnswer();
    view->order();
    EXPECT_TRUE(covered());
    breakLine();
    // The new connection brings the look-up in place of a second sending. The wait is over as
    // well, although onAnswer was not reached.
    EXPECT_EQ(view->lookedUp, 1);
    house.run(2);
    EXPECT_EQ(view->sent, 1);
    EXPECT_FALSE(covered());
}

TEST_F(Waits, EachEndsItsOwnAlone) {
    // A null callback makes a wait with nothing to send. The modal shows the caption of the later
    // wait and falls back to the earlier one when that ends.
    view->waiting.begin(nullptr, nullptr, "first");
    view->other.begin(nullptr, nullptr, "second");
    EXPECT_TRUE(covered());
    EXPECT_EQ(modals().m_modalWait->caption(), "second");
    view->other.end();
    EXPECT_TRUE(covered());
    EXPECT_EQ(modals().m_modalWait->caption(), "first");
    view->waiting.end();
    EXPECT_FALSE(covered());

    // Ended in the other order, and on a shared layout, which has to wait until both are through.
    view->waiting.begin(nullptr, view->m_layout);
    view->other.begin(nullptr, view->m_layout);
    view->waiting.end();
    EXPECT_TRUE(view->m_layout->isWait());
    view->other.end();
    EXPECT_FALSE(view->m_layout->isWait());
}

TEST_F(Waits, ContentStaysUntilTheWaitIsVisible) {
    // Tells whether a touch at the middle of the view would reach the view itself.
    const auto isTouched = [&] {
        return engine::input().at(view->object().transform().bounds().center()) == &view->object();
    };
    ASSERT_TRUE(isTouched());
    // Touches are blocked before the content goes: after 0.2 seconds it is still active, after 0.4
    // it is not.
    view->waiting.begin(nullptr, view->m_layout);
    house.run(0.2);
    EXPECT_TRUE(view->object().activeInTree());
    EXPECT_FALSE(isTouched());
    house.run(0.2);
    EXPECT_FALSE(view->object().activeInTree());
    view->waiting.end();
    EXPECT_TRUE(isTouched());
    view->ask(view->m_layout);
    house.run(1);
    EXPECT_TRUE(isTouched());
}

/// As after a logon: the form is hidden by then, and must not come back while the lobby slides in.
TEST_F(Waits, ASceneLeftWhileWaitingStaysEmpty) {
    auto& layout = dynamic_cast<ZQVLayoutNavbar&>(*view->m_layout);
    for (const bool leads : {true, false}) {  // the answer comes before the next scene, or while it slides in
        view->waiting.begin(nullptr, &layout);
        house.run(0.5);
        // If the wait ends here, the end() after gotoScene has nothing left to end and must not
        // bring the content back.
        if (leads) view->waiting.end();
        navigator().gotoScene("ZQSAsker");
        view->waiting.end();
        house.run(0.1);
        EXPECT_FALSE(layout.mainContentPlace->active());
        house.run(1);
        EXPECT_TRUE(layout.mainContentPlace->active());
        navigator().sceneBack(true);
        house.run(1);
    }
}

TEST_F(Waits, AWaitGoesWithItsViewAndHidesWithIt) {
    // Keeps the first view waiting long enough for another to be laid over it and taken away
    // again.
    say("late 3000 path=/lobby/point_info times=1");
    view->ask();
    auto* above = open();
    EXPECT_FALSE(covered());
    navigator().sceneBack(true);
    EXPECT_TRUE(covered());
    above = open();
    // Now both views have a wait. Two steps back take both along, and the new connection below
    // must not revive either.
    above->ask();
    navigator().sceneBack(true);
    navigator().sceneBack(true);
    EXPECT_FALSE(covered());
    breakLine();
    house.run(5);
    EXPECT_FALSE(covered());
    EXPECT_FALSE(ZQApplication::app()->isBackButtonLock());
}

TEST_F(Waits, OneErrorIsShownHoweverManyFail) {
    // Even i fails other without a code, odd i fails waiting with one. With the two direct calls
    // that makes seven reports for one error scene.
    for (int i = 0; i < 5; ++i) i % 2 ? view->waiting.fail(11007) : view->other.fail();
    for (int i = 0; i < 2; ++i) showErrorScene(11007);
    house.run(1);
    EXPECT_EQ(top(), "ZQSError");
    navigator().sceneBack(true);
    EXPECT_EQ(top(), "ZQSAsker");
    // Over a modal, the error is a modal, too.
    modals().modalShow<ZQVModalYesNo>();
    for (int i = 0; i < 5; ++i) view->waiting.fail(11007);
    house.run(1);
    EXPECT_EQ(top(), "ZQSAsker");
    // The yes/no modal and a single error above it, although five waits failed.
    EXPECT_EQ(modals().modalCount(), 2);
    EXPECT_EQ(house.steps("tap ZQVModalError/closeButton\ngone ZQVModalError\nwait ZQVModalYesNo"), "");
    // An error isn't shown once the player has gone on to another scene.
    modals().modalHideAll();
    open();
    // view is still the scene underneath, which is no longer on top, so its error has no place to
    // appear.
    view->waiting.fail(11007);
    house.run(1);
    EXPECT_EQ(top(), "ZQSAsker");
}

}  // namespace
