/*
 * Checks how the navigator changes its stack of scenes in answer to calls, session events and the
 * back key. The fixture replaces the client's scenes with one counting class, clones the Canvas
 * template to get a running application, and goes on to the lobby. Tests then send events through
 * the application, let time pass, and compare the stack as a string of names. Most begin with the
 * stack AppLoad, Enter, LogonLast, Lobby.
 */
#include "ui/ZQVNavigator.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQError.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "tests/support/House.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVNavBarBase.h"
#include "ui/ZQVSceneBase.h"

namespace {

/// Stands for every scene of the client.
class Screen : public ZQVSceneBase {
public:
    void onWake() override { ++wakes; }
    void onHardBackButtonPress() override { ++backs; }
    int wakes = 0, backs = 0;
};
// Makes the name Screen known to the markup that the fixture reads below.
const auto description = engine::Class<Screen>("Screen").base<ZQVSceneBase>();

struct Navigator : testing::Test {
    Navigator() {
        for (const std::string name : {"ZQSAppLoad", "ZQSNotFound", "ZQSEnter", "ZQSLogonLast", "ZQSLobby", "ZQSBank", "ZQSError",
                                       "ZQSUpdate", "ZQSFatal"})
            engine::templates::read(fmt::format(R"(<object name="{}" fill="0 0 0 0">
                <ZQVSceneLayout layout="template:LayoutNavbar"/><Screen/></object>)", name), name);
        engine::templates::find("Canvas")->clone();
        house.run(0.1);
        navigator = ZQApplication::app()->navigator();
        for (const char* name : {"ZQSEnter", "ZQSLogonLast", "ZQSLobby"}) navigator->gotoSceneNoAnim(name);
    }
    // Gives null if the top scene isn't a Screen.
    Screen* top() { return dynamic_cast<Screen*>(navigator->LastSceneInStack()); }
    void send(const char* name, engine::Value data = {}, std::int64_t error = 0) {
        ZQApplication::app()->eventSend(name, std::move(data), error);
        // Gives the scene change that an event sets off time to finish before the stack is read.
        house.run(0.4);
    }
    std::string stack() {
        std::string names;
        // Drops the three letters ZQS, so "ZQSLobby" appears as "Lobby".
        for (const auto& layout : navigator->m_layouts) names += layout->object().name().substr(3) + " ";
        return names;
    }
    House house;
    ZQVNavigator* navigator;
};

TEST_F(Navigator, BeginsWithItsDataFile) {
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Lobby ");
    EXPECT_EQ(navigator->m_defaultScene, "ZQSEnter");
    EXPECT_GT(navigator->targetData()->nodeCount(), 0);
    // An unknown name doesn't fail but leads to the scene ZQSNotFound.
    navigator->gotoScene("unheard of");
    EXPECT_EQ(navigator->m_layouts.back()->object().name(), "ZQSNotFound");
}

TEST_F(Navigator, FailedSessionsLeadToTheSceneThatTellsWhy) {
    navigator->sceneBack(true);
    // Pairs of the error sent and the error shown. A block is passed on as it is, while the
    // unknown 777 becomes errorSessionLogonLast.
    const std::pair<std::int64_t, std::int64_t> codes[] = {
        {ZQError::errorUserBlock, ZQError::errorUserBlock}, {777, ZQError::errorSessionLogonLast}};
    for (const auto& [error, shown] : codes) {
        send("/event/session/create", {}, error);
        EXPECT_EQ(stack(), "AppLoad Enter LogonLast Error ");
        EXPECT_EQ(top()->context(), shown);
        // Leaves the error scene, so that the next code starts from the same stack.
        navigator->sceneBack(true);
    }
    send("/event/session/create", {}, ZQError::errorSessionVersion);
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Update ");
}

TEST_F(Navigator, AnEndedSessionLeadsBackToTheEntry) {
    navigator->gotoSceneNoAnim("ZQSBank");
    send("/event/session/user/kill");
    // Lobby and Bank are both removed, since they need a session, and Fatal is put on LogonLast
    // with the reason as its context.
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Fatal ");
    EXPECT_EQ(top()->context(), "errors.errorKill");
    navigator->gotoSceneNoAnim("ZQSLobby");
    send("/event/session/expire");
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast ");
    send("/event/session/logout");
    // A second ending finds nothing more to remove and leaves the stack alone.
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast ");
}

TEST_F(Navigator, ALocationLeadsToTheLobby) {
    navigator->gotoSceneNoAnim("ZQSBank");
    send("/event/session/location", "/blackjack_sixdeck");
    // The lobby is already in the stack, so the navigator goes back to it instead of adding
    // another one. A scene that isn't there yet, like the bank below, is put on top.
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Lobby ");
    EXPECT_TRUE(top()->isOpened());
    send("/event/session/location", "ZQSBank");
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast Lobby Bank ");
}

TEST_F(Navigator, TheTopSceneHearsOfTheSessionAndTheKeys) {
    auto* scene = top();
    // A wake that carries an error isn't passed on to the scene.
    send("/event/session/wake", {}, 5);
    EXPECT_EQ(scene->wakes, 0);
    send("/event/session/wake");
    EXPECT_EQ(scene->wakes, 1);
    navigator->onHardBackButtonPress();
    EXPECT_EQ(scene->backs, 1);
    navigator->gotoScene("ZQSBank");
    // No time has passed since gotoScene, so the change is still running, and the key reaches
    // neither scene's counter on top.
    navigator->onHardBackButtonPress();
    EXPECT_EQ(top()->backs, 0);
}

TEST_F(Navigator, TheLayoutWaitsWithTheSessionAndItsBarLeadsBack) {
    auto* layout = top()->m_layout.get();
    top()->setCaption("Lobby");
    EXPECT_EQ(layout->find<engine::Text>("caption")->text(), "Lobby");
    send("/event/session/create/try");
    EXPECT_TRUE(layout->isWait());
    send("/event/session/create");
    EXPECT_FALSE(layout->isWait());
    top()->disableBackButton();
    EXPECT_FALSE(layout->find<engine::Button>("backButton")->interactable());
    // Calls the bar itself and not its button, so the disabled button doesn't stand in the way.
    layout->find<ZQVNavBarBase>()->onBackButtonPress();
    house.run(0.4);
    EXPECT_EQ(stack(), "AppLoad Enter LogonLast ");
}

TEST_F(Navigator, TheBackKeyBelongsToTheModalsWhileThereAreAny) {
    auto* app = ZQApplication::app();
    auto* modals = app->modalmanager();
    for (const bool wait : {false, true}) {
        modals->modalWaitShow();
        auto* question = modals->modalShow<ZQVModalYesNo>();
        EXPECT_TRUE(app->isBackButtonLock());
        // Ends the two in both orders, as the lock must hold until the second is gone. The casts
        // are there because both arms of the conditional have to be void.
        wait ? (void)modals->modalWaitHide() : question->object().destroyNow();
        EXPECT_TRUE(app->isBackButtonLock());
        wait ? question->object().destroyNow() : (void)modals->modalWaitHide();
        EXPECT_FALSE(app->isBackButtonLock());
    }
}

}  // namespace
