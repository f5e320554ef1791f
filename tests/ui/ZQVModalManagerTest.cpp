/*
 * Checks how modals open, close, stack up and guard against hasty presses. The fixture puts a
 * modal manager on a plain object and gives it an event bus, so session events can be sent without
 * the whole application. Modals are opened through modalShow, ended by an answer, the back key or
 * destruction, and the outcome is read from modalCount and from the active children of place.
 */
#include "ui/ZQVModalManager.h"

#include "core/ZQEventManager.h"
#include "engine/Button.h"
#include "engine/Canvas.h"
#include "engine/Input.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "services/ZQVPrefabStorage.h"
#include "tests/support/House.h"
#include "ui/Waiting.h"
#include "ui/ZQVPickerBase.h"

namespace {

struct Buyer : engine::Tracked {
    void buy() { ++bought; }
    int bought = 0;
};

struct Modals : testing::Test {
    Modals() : place(engine::Object::make("place")), modals(place) {
        bus.create();
        bus.start(1);
        modals.create();
        ZQVPrefabStorage::m_instance = place->add<ZQVPrefabStorage>();
        ZQVPrefabStorage::m_instance->collect("");
    }
    // Runs a frame first, so that a modal which has just ended is no longer counted.
    std::size_t inView() {
        house.frame();
        return static_cast<std::size_t>(std::count_if(place->children().begin(), place->children().end(),
                                                      [](const auto* child) { return child->active(); }));
    }
    // The order of these members matters: modals is built from place, so place must come before
    // it, and modals is destroyed before the bus and the house.
    House house;
    ZQEventManager bus;
    engine::Object* place;
    ZQVModalManager modals;
};

TEST_F(Modals, AnAnswerClosesTheQuestionAndMayAskTheNext) {
    auto* question = modals.modalShow<ZQVModalYesNo>();
    // Asking for a kind that is already open gives back the same modal instead of a second one.
    EXPECT_EQ(modals.modalShow<ZQVModalYesNo>(), question);
    EXPECT_EQ(inView(), 1u);
    question->onYesPressDelegate = [&] {
        // The question has left the list before its delegate runs. Otherwise the delegate's own
        // modalShow would get the closing question back instead of a new one.
        EXPECT_EQ(modals.modalCount(), 0);
        modals.modalShow<ZQVModalYesNo>();
    };
    question->onYesPress();
    EXPECT_EQ(modals.modalCount(), 1);
    EXPECT_EQ(inView(), 1u);
    EXPECT_EQ(modals.modalShow("unheard of", {}, true), nullptr);
    modals.modalGet(0)->onHardBackButtonPress();
    EXPECT_EQ(modals.modalCount(), 0) << "back means no";
}

TEST_F(Modals, ASecondPressAtTheAnswerBuysNothingBehindIt) {
    place->add<engine::Canvas>();
    engine::Object* price = engine::templates::find("Button")->clone(place);
    // Large enough to lie under the answer button, so a press that gets past the question would
    // hit it.
    price->transform().setSize({5000, 5000});
    price->get<engine::Button>()->costly = true;
    Buyer buyer;
    price->get<engine::Button>()->clicked.connect(&buyer, &Buyer::buy);
    auto* question = modals.modalShow<ZQVModalYesNo>();
    house.run(0.5);
    const auto at = question->noButton->transform().bounds().center();
    const auto press = [&] {
        engine::input().press(0, at);
        engine::input().release(0, at);
        house.frame();
    };
    press();
    EXPECT_EQ(modals.modalCount(), 0);
    house.run(0.5);
    press();
    EXPECT_EQ(buyer.bought, 0);
    // This press comes 1.3 seconds after the question closed but only 0.8 after the press before
    // it, and still doesn't count. The wait therefore begins anew with each press; 1.3 seconds
    // without one are enough.
    house.run(0.8);
    press();
    EXPECT_EQ(buyer.bought, 0) << "who presses on hasn't looked at it";
    house.run(1.3);
    press();
    EXPECT_EQ(buyer.bought, 1);
}

TEST_F(Modals, AYesIsForTheQuestionThatWasRead) {
    place->add<engine::Canvas>();
    auto* question = modals.modalShow<ZQVModalYesNo>();
    const auto asks = [&](const std::string& what) {
        question->setLabes(what, "Yes", "No", "");
        house.frame();
        return engine::input().acceptsPress(question->yesButton->transform().bounds().center());
    };
    asks("Leave?");
    house.run(1);
    // Setting the same text again leaves the button ready. A new text makes it refuse presses at
    // first, so that a yes meant for "Leave?" can't answer "Delete?".
    EXPECT_TRUE(asks("Leave?"));
    EXPECT_FALSE(asks("Delete?"));
}

TEST_F(Modals, OneThatIsAskedForAgainComesToTheFront) {
    auto* question = modals.modalShow<ZQVModalYesNo>();
    auto* above = modals.modalShow<ZQVPicker4Buttons>();
    EXPECT_EQ(modals.modalShow<ZQVModalYesNo>(), question);
    // The last child is drawn in front, and the manager's list has to agree with that order,
    // because the back key goes to the modal at its end.
    EXPECT_EQ(place->children().back(), &question->object());
    EXPECT_EQ(modals.modalGet(1), question) << "the back key's";
    EXPECT_EQ(modals.modalGet(0), above);
}

TEST_F(Modals, LeaveTheListHoweverTheyEnd) {
    modals.modalShow<ZQVModalYesNo>({}, false)->object().destroyNow();
    EXPECT_EQ(modals.modalCount(), 0);
    auto* again = modals.modalShow<ZQVModalYesNo>({}, false);
    again->retire(false);
    again->create();
    // The modal is put back by hand after it was retired and created again, to show that
    // modalHideAll can end one with such a past.
    modals.m_modals.push_back(again);
    modals.modalHideAll();
    EXPECT_EQ(modals.modalCount(), 0);
    EXPECT_EQ(inView(), 0u);
}

TEST_F(Modals, ClosingOnePickerClosesAll) {
    modals.modalShow<ZQVModalYesNo>();
    modals.modalShow<ZQVPicker2Buttons>({}, false);
    modals.modalShow<ZQVPicker4Buttons>({}, false)->onHardBackButtonPress();
    // Both pickers go, though only the upper one was closed. The question isn't a picker and
    // stays.
    EXPECT_EQ(modals.modalCount(), 1);
}

TEST_F(Modals, TheSessionsWaitTextComesBeforeAViews) {
    const auto says = [&] {
        house.frame();
        modals.update();
        return inView() ? place->find<ZQVModalWait>()->caption() : "";
    };
    Waiting wait(modals);
    wait.begin(nullptr, nullptr, "mine");
    EXPECT_EQ(says(), "mine");
    // The session's text covers the view's own only while the reconnect lasts; "mine" was kept and
    // returns afterwards.
    bus.eventSend(&modals, "/event/session/reconnect/try", {});
    EXPECT_EQ(says(), "wait.SessionReconnect");
    bus.eventSend(&modals, "/event/session/reconnect", {});
    EXPECT_EQ(says(), "mine");
    modals.modalShow<ZQVModalYesNo>();
    wait.end();
    modals.update();
    EXPECT_FALSE(modals.isModalWaitShow());
    // The wait isn't part of modalCount, so the one counted here is the question.
    EXPECT_EQ(modals.modalCount(), 1);
    bus.eventSend(&modals, "/event/session/wake/try", {});
    bus.eventSend(&modals, "/event/session/close", {});
    EXPECT_EQ(says(), "");
}

}  // namespace
