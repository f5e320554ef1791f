/*
 * Tries small parts of a game table on bare objects: a queue that runs steps between events and
 * pauses, a button, a toggle, and images that blink, pulse and fade. Each test gets a fresh house,
 * event manager and object, and adds the parts it needs to that object. The steps of the queue
 * write into one string, so its content tells which have run and in what order. The house's clock
 * drives the queue and the fading, while blinking and pulsing are advanced by direct calls.
 */
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "game/table/ZQAnimColor.h"
#include "game/table/ZQBacklight.h"
#include "game/table/ZQGameButton.h"
#include "game/table/ZQGameToggle.h"
#include "game/table/ZQVAnimHandler.h"
#include "game/table/ZQVSlotImage.h"
#include "tests/support/House.h"

namespace {

using engine::Color;
using engine::Object;
using ZQ::Game::Common::ZQVAnimHandler;

// The members are made in this order and destroyed in the reverse one, so the house is there
// before the object is made and after the events are gone.
struct Kit : testing::Test {
    House house;
    ZQ::Common::Events::ZQEventManager events;
    Object* object = Object::make("object");
};

struct Script : Kit {
    ZQVAnimHandler* queue = object->add<ZQVAnimHandler>();
    std::string done;
    // The step runs first and then waits: `event` has to arrive before the following step may
    // begin. With an empty one the next step follows without waiting.
    void add(const char* word, const char* event = "") {
        queue->add([this, word] { done += word; }, event);
    }
};

TEST_F(Script, StepsWaitForEventsAndPauses) {
    add("a");
    add("b", "/end");
    add("c", "/end");
    queue->pause(500);
    add("d");
    // A step for the end is kept apart. It doesn't run when the queue is empty, but only after
    // addFromEnd() has brought it in.
    queue->addToEnd([this] { done += "z"; });
    house.run(1);
    EXPECT_EQ(done, "ab");
    queue->eventSend("/end");
    EXPECT_EQ(done, "abc") << "the next step begins at once, and waits for an event of its own";
    house.run(1);
    EXPECT_EQ(done, "abc");
    queue->eventSend("/end");
    // The pause of 500 ms runs for 0.4 s, rests for the second in which the object is inactive,
    // and ends within the next 0.2 s. If the time at rest counted, "d" would come as soon as the
    // object is active again.
    house.run(0.4);
    object->setActive(false);
    house.run(1);
    object->setActive(true);
    EXPECT_EQ(done, "abc") << "a covered table's script rests";
    house.run(0.2);
    EXPECT_EQ(done, "abcd") << "and goes on";
    queue->addFromEnd();
    house.run(0.1);
    EXPECT_EQ(done, "abcdz");
}

TEST_F(Script, WaitsForNobodyWhoIsGone) {
    auto* owner = Object::make("owner");
    // Nobody sends this event, so the queue passes a step without a function instead of waiting
    // for it. The next step is tied to an owner, and its wait ends when the owner is destroyed.
    queue->add(nullptr, "/never");
    queue->add([] {}, "/his", owner);
    add("a");
    house.run(0.1);
    EXPECT_EQ(done, "");
    owner->destroy();
    house.run(0.1);
    EXPECT_EQ(done, "a");
}

TEST_F(Script, APauseTellsOfItsEndUnlessItWasDropped) {
    struct EventRecorder : ZQObject {
        void onPause(ZQEvent&) { ++heard; }
        int heard = 0;
    };
    const auto recorder = std::make_shared<EventRecorder>();
    // The event's name holds the queue's unique name and the number of the pause, so this recorder
    // hears the first pause of this queue.
    recorder->eventSign("ZQVAnimHandler::eventPause" + queue->uniqueName() + "_1", &EventRecorder::onPause);
    queue->pause(100);
    house.run(0.2);
    EXPECT_EQ(recorder->heard, 1);
    queue->clear();
    queue->pause(100);
    // The second pause is dropped halfway, after 50 of its 100 ms. The clock then runs well past
    // its end, and the count has to stay at one.
    house.run(0.05);
    queue->clear();
    house.run(0.2);
    EXPECT_EQ(recorder->heard, 1);
}

TEST_F(Script, AClearedOneIsHeldAndReleasedByNothingOld) {
    // The old pause would end at 0.5 s. The new one starts at 0.3 s and lasts until 0.8 s. So at
    // 0.6 s nothing may have run, and at 0.9 s "a" has.
    queue->pause(500);
    add("old");
    house.run(0.3);
    queue->clear();
    queue->pause(500);
    add("a", "/end");
    house.run(0.3);
    EXPECT_EQ(done, "");
    house.run(0.3);
    EXPECT_EQ(done, "a");
    // "a" was still waiting for "/end" when the queue was cleared. That event now comes late, and
    // must not release "b", which waits for another one.
    queue->clear();
    add("b", "/other");
    add("c");
    house.run(0.1);
    queue->eventSend("/end");
    EXPECT_EQ(done, "ab");
}

TEST_F(Kit, AButtonThatCannotBeUsedIsGreyAndBlinksNoMore) {
    auto* image = object->add<engine::Image>();
    auto* button = object->add<engine::Button>();
    auto* blink = Object::make("blink", object);
    blink->add<engine::Image>();
    blink->add<ZQ::Game::Common::ZQAnimColor>();
    auto* kit = object->add<ZQ::Slot::Common::ZQGameButton>();
    // Scaling on a press is switched on so that the check further down means something: a disabled
    // button keeps its scale of 1 when it is pressed.
    kit->m_isClickScale = true;
    engine::PointerEvent finger;
    kit->pointerEnter(finger);
    EXPECT_FALSE(blink->active());
    kit->pointerExit(finger);
    EXPECT_TRUE(blink->active());

    kit->enable(false);
    EXPECT_EQ(image->color(), Color(0.6f, 0.6f, 0.6f, 1));
    EXPECT_FALSE(kit->isEnable() || button->usable() || blink->active());
    kit->pointerDown(finger);
    EXPECT_EQ(object->transform().scale().x, 1);
    kit->enable(true);
    EXPECT_EQ(image->color(), Color());
    EXPECT_TRUE(button->usable() && blink->active());
}

TEST_F(Kit, AToggleShowsItsStateAndThePointer) {
    auto* toggle = object->add<engine::Toggle>();
    auto* back = Object::make("Background", object);
    auto* image = back->add<engine::Image>();
    auto* outline = back->add<engine::Outline>();
    auto* label = Object::make("Label", object);
    label->add<engine::Text>()->setColor({0.9f, 0.9f, 0.9f, 0.8f});
    label->add<engine::Shadow>();
    auto* kit = object->add<ZQ::Game::Match3::ZQGameToggle>();
    EXPECT_FALSE(outline->enabled());
    kit->isOn(true);
    EXPECT_TRUE(toggle->on() && outline->enabled());
    EXPECT_EQ(outline->color.a, 1);
    engine::PointerEvent finger;
    kit->pointerExit(finger);
    // The outline stays while the toggle is on, but is fainter without the pointer: 0.7 instead of
    // 1.
    EXPECT_FLOAT_EQ(outline->color.a, 0.7f);
    kit->enable(false);
    EXPECT_FLOAT_EQ(image->color().r, 0.65f);
    EXPECT_FLOAT_EQ(label->get<engine::Text>()->color().r, 0.6f);
    kit->enable(true);
    // Enabling brings back the colour the label had at first, with its alpha of 0.8, and not plain
    // white.
    EXPECT_FLOAT_EQ(label->get<engine::Text>()->color().a, 0.8f);
}

TEST_F(Kit, ImagesBlinkPulseAndFade) {
    auto* image = object->add<engine::Image>();
    auto* blink = object->add<ZQ::Game::Common::ZQAnimColor>();
    EXPECT_FLOAT_EQ(image->color().a, 0.4f);
    // No frame passes between these calls, so the number of steps is exact: 22 of them lead from
    // 0.4 to about 1.
    for (int i = 0; i < 22; ++i) blink->updateAnimColor();
    EXPECT_NEAR(image->color().a, 1, 0.05);
    // Both effects write the colour of the same image, so the first is switched off before the
    // second is added.
    blink->setEnabled(false);
    house.frame();
    auto* light = object->add<ZQ::Game::Common::ZQBacklight>();
    for (int i = 0; i < 27; ++i) light->updateBackLight();
    EXPECT_NEAR(image->color().a, 0, 0.05);
    for (int i = 0; i < 19; ++i) light->updateBackLight();
    EXPECT_NEAR(image->color().a, 0.75, 0.05);

    auto* parent = Object::make("reel");
    auto* fading = Object::make("cell", parent)->add<ZQ::Slot::Common::ZQVSlotImage>();
    const auto first = engine::sprites::find("kit/dot"), second = engine::sprites::find("kit/dot_on");
    fading->gotoSprite(first, 1);
    house.run(0.5);
    // The second fade begins in the middle of the first. Half a second later the cell still has a
    // helper image beside it in the parent; when the second fade has had its full second, the
    // helper is gone and the cell shows the new sprite.
    fading->gotoSprite(second, 1);
    house.run(0.5);
    EXPECT_EQ(parent->children().size(), 2u);
    house.run(0.6);
    EXPECT_EQ(fading->sprite(), second);
    EXPECT_EQ(parent->children().size(), 1u);
}

}  // namespace
