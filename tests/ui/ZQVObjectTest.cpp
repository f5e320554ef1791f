/*
 * Checks the life cycle of a view and the tweens that move, turn, scale and fade it. Leaf writes
 * down each life cycle step, while the fixture writes down the begin and end of each animation, so
 * a test can compare the whole order as one string. Time passes only through the house, which
 * makes the delays and lengths exact enough to look just before and just after a moment.
 */
#include "ui/ZQVObject.h"

#include "core/ZQEventManager.h"
#include "engine/Class.h"
#include "tests/support/House.h"
#include "ui/ZQVTweens.h"

namespace {

class Leaf : public ZQVObject {
public:
    void onAwake() override { log += "awake "; }
    void onStart() override { log += "start "; }
    void onCreate() override { log += "create " + context().as<std::string>(std::string()) + " "; }
    void onRetire() override { log += "retire "; }
    void onEvent(ZQEvent&) { log += "event "; }
    std::string log;
};
const auto declaration = engine::Class<Leaf>("Leaf").base<ZQVObject>();

struct View : testing::Test {
    View() {
        manager.create();
        manager.start(1);
        // Lets the bus work as the world runs. It is looked up anew each time, since there may be
        // no manager.
        engine::world().addPoll([] {
            if (auto* bus = ZQEventManager::manager()) bus->update();
        });
        view = engine::Object::make("leaf")->add<Leaf>();
        view->onAlphaEnd = view->onMoveEnd = view->onRotateEnd =
            view->onScaleEnd = [this](ZQVObject&) { log += "end "; };
        view->onAlphaBegin = view->onMoveBegin = view->onRotateBegin =
            view->onScaleBegin = [this](ZQVObject&) { log += "begin "; };
    }
    House house;
    ZQEventManager manager;
    Leaf* view;
    std::string log;
};

TEST_F(View, RunsEachLifeCycleStepOnce) {
    view->create("first");
    view->create("second");
    view->hide();
    view->object().setActive(true);
    house.frame();
    EXPECT_FALSE(view->object().active());
    view->eventSign("news", &Leaf::onEvent);
    view->retire(false);
    view->eventSend("news");
    // "second" is missing because create does nothing on a view that is already created, and
    // "event" is missing because retire ended the subscription before the news was sent.
    EXPECT_EQ(view->log, "awake create first start retire ");
    // A view that is created again after it has retired still ends its subscriptions when it is destroyed.
    view->create();
    view->eventSign("news", &Leaf::onEvent);
    view->retire(true);
    house.frame();
    EXPECT_EQ(manager.eventSignCount("news"), 0);
}

TEST_F(View, OnlyTheLatestTweenReportsItsEnd) {
    view->alphaTo(0, 1, 0);
    house.run(0.5);
    // The arguments are target, length and delay. This tween ends 1.5 seconds from here, so at 1.4
    // there is no end yet. The first one would have ended after 0.5, but it was replaced and stays
    // silent.
    view->alphaTo(0.5f, 1, 0.5);
    house.run(1.4);
    EXPECT_EQ(log, "begin begin ");
    house.run(0.3);
    EXPECT_EQ(log, "begin begin end ");
    EXPECT_FLOAT_EQ(ZQVRectTransformAlphaExtension::getAlpha(*view), 0.5f);
}

TEST_F(View, AnAnimationWithoutLengthReportsNoEnd) {
    view->onAlphaEnd = [this](ZQVObject& v) {
        log += "end ";
        // A length of 0 sets the value at once and reports only a begin. If it reported an end
        // too, this handler would call itself without stopping.
        v.alphaTo(1, 0, 0);
    };
    view->alphaTo(0, 0.1f, 0);
    house.run(0.5);
    EXPECT_EQ(log, "begin end begin ");
    EXPECT_EQ(ZQVRectTransformAlphaExtension::getAlpha(*view), 1);
    view->moveTo(100, 0, 1, 0, ZQVTweenBase::Linear);
    house.run(0.5);
    // The instant move also replaces the running one: x stays at 5 and the old move never reports
    // its end.
    view->moveTo(5, 6, 0, 0, ZQVTweenBase::Linear);
    house.run(2);
    EXPECT_EQ(log, "begin end begin begin begin ");
    EXPECT_EQ(view->x(), 5);
}

TEST_F(View, AViewThatNeverAwakesReachesItsPlace) {
    engine::Object* hidden = engine::Object::make("hidden");
    hidden->setActive(false);
    auto* part = engine::Object::make("part", hidden)->add<ZQVObject>();
    part->onMoveEnd = [this](ZQVObject&) { log += "end "; };
    // An object under an inactive parent doesn't awake, yet its moves must still run their time
    // and report their end. This one is replaced before its 1.5 seconds are over, so it reports
    // nothing.
    part->moveTo(100, 0, 1, 0.5f, ZQVTweenBase::Linear);
    house.run(1);
    part->moveTo(200, 0, 1, 0, ZQVTweenBase::Linear);
    house.run(0.9);
    EXPECT_EQ(log, "");
    house.run(0.2);
    EXPECT_EQ(log, "end ");
    EXPECT_EQ(part->x(), 200);
    // If the view is shown during a move, the move takes its whole time from then on.
    part->moveTo(0, 0, 1, 0, ZQVTweenBase::Linear);
    house.run(0.5);
    hidden->setActive(true);
    house.run(0.9);
    EXPECT_EQ(log, "end ");
    house.run(0.2);
    EXPECT_EQ(log, "end end ");
    house.run(1);
    EXPECT_EQ(log, "end end ");
}

TEST_F(View, ARunningMoveTurnsToItsNewTargetWithoutAJump) {
    for (const auto method : {ZQVTweenBase::EaseInOut, ZQVTweenBase::EaseOut, ZQVTweenBase::BounceIn}) {
        log.clear();
        view->moveTo(0, 0);
        view->moveTo(1000, 0, 1, 0, method);
        house.run(0.7);
        const float before = view->x();
        view->moveTo(0, 0, 1, 0, method);
        house.frame();
        // The new move has to start from where the view is now. Starting from the old target at
        // 1000 or from the beginning of a curve would show as a jump.
        EXPECT_NEAR(view->x(), before, 60) << static_cast<int>(method);
        house.run(1.1);
        EXPECT_EQ(view->x(), 0);
        // The placing without a length given reports nothing, and the replaced move reports only
        // its begin.
        EXPECT_EQ(log, "begin begin end ");
    }
}

TEST_F(View, ADelayedTurnBeginsLaterAndNeverAfterTheViewRetired) {
    view->rotate(90, 0.5, 1);
    house.run(0.9);
    EXPECT_EQ(log, "");
    house.run(0.2);
    EXPECT_EQ(log, "begin ");
    house.run(0.5);
    EXPECT_EQ(log, "begin end ");
    EXPECT_NEAR(view->rotation(), 90, 0.01);
    // Retiring during the delay cancels the turn, so not even its begin is reported.
    view->rotate(90, 0.5, 1);
    view->retire(true);
    house.run(2);
    EXPECT_EQ(log, "begin end ");
}

TEST_F(View, AnEndMayDestroyItsViewOrSendTheTweenBack) {
    view->onScaleEnd = [this](ZQVObject& v) {
        log += "end ";
        // The tween is destroyed inside its own callback and must not be touched afterwards;
        // current has to be cleared all the same.
        v.object().destroyNow();
    };
    view->scaleTo(2, 2, 0.2f, 0, ZQVTweenBase::EaseIn);
    house.run(0.5);
    EXPECT_EQ(log, "begin end ");
    EXPECT_EQ(ZQVTweenBase::current, nullptr);

    auto* tween = ZQVPositionTween::Begin(*engine::Object::make("other"), 0.5f, {100, 0, 0});
    // The reversal happens once. The way out takes 0.5 seconds and so does the way back: at 0.6
    // the tween still runs, and at 1.2 it rests at its start.
    tween->AddOnFinished(tween, &ZQVTweenBase::PlayReverse, true);
    house.run(0.6);
    EXPECT_TRUE(tween->enabled());
    house.run(0.6);
    EXPECT_FALSE(tween->enabled());
    EXPECT_EQ(tween->value().x, 0);
}

}  // namespace
