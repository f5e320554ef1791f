#include "ui/ZQVModalManager.h"

#include "core/ZQEventManager.h"
#include "engine/Text.h"
#include "services/ZQVPrefabStorage.h"
#include "tests/support/House.h"
#include "ui/ZQVPickerBase.h"

namespace {

struct Modals : testing::Test {
    Modals() : place(engine::Object::make("place")), modals(place) {
        bus.create();
        bus.start(1);
        modals.create();
        ZQVPrefabStorage::m_instance = place->add<ZQVPrefabStorage>();
        ZQVPrefabStorage::m_instance->collect("");
    }
    std::size_t inView() {
        house.frame();
        return static_cast<std::size_t>(std::count_if(place->children().begin(), place->children().end(),
                                                      [](const auto* child) { return child->active(); }));
    }
    House house;
    ZQEventManager bus;
    engine::Object* place;
    ZQVModalManager modals;
};

TEST_F(Modals, AnAnswerClosesTheQuestionAndMayAskTheNext) {
    auto* question = modals.modalShow<ZQVModalYesNo>();
    EXPECT_EQ(modals.modalShow<ZQVModalYesNo>(), question);
    EXPECT_EQ(inView(), 1u);
    question->onYesPressDelegate = [&] {
        EXPECT_EQ(modals.modalCount(), 0);
        modals.modalShow<ZQVModalYesNo>();
    };
    question->onYesPress();
    EXPECT_EQ(modals.modalCount(), 1);
    EXPECT_EQ(inView(), 1u);
    EXPECT_EQ(modals.modalShow("unheard of", {}, true), nullptr);
}

TEST_F(Modals, WhateverEndsThemTheyAreGoneFromTheList) {
    modals.modalShow<ZQVModalYesNo>({}, false)->object().destroyNow();
    EXPECT_EQ(modals.modalCount(), 0);
    auto* again = modals.modalShow<ZQVModalYesNo>({}, false);
    again->retire(false);
    again->create();
    modals.m_modals.push_back(again);
    modals.modalHideAll();
    EXPECT_EQ(modals.modalCount(), 0);
    EXPECT_EQ(inView(), 0u);
}

TEST_F(Modals, ClosingOnePickerClosesAll) {
    modals.modalShow<ZQVModalYesNo>();
    modals.modalShow<ZQVPicker2Buttons>({}, false);
    modals.modalShow<ZQVPicker4Buttons>({}, false)->onHardBackButtonPress();
    EXPECT_EQ(modals.modalCount(), 1);
}

TEST_F(Modals, WaitScreensStackAndFollowTheSession) {
    EXPECT_EQ(modals.modalWaitShow("first"), 1);
    EXPECT_EQ(modals.modalWaitLargeShow("second"), 2);
    EXPECT_EQ(inView(), 1u);
    EXPECT_EQ(modals.modalWaitHide(false), 1);
    EXPECT_EQ(inView(), 1u);
    EXPECT_EQ(place->find<engine::Text>()->text(), "second");
    modals.modalShow<ZQVModalYesNo>();
    bus.eventSend(&modals, "/event/session/wake", {});
    EXPECT_FALSE(modals.isModalWaitShow());
    EXPECT_EQ(modals.modalCount(), 1);
    bus.eventSend(&modals, "/event/session/reconnect/try", {});
    bus.eventSend(&modals, "/event/session/close", {});
    EXPECT_EQ(inView(), 0u);
}

}  // namespace
