/*
 * Handles the answers of two modals. ZQVModalExit either starts to log out or ends the client,
 * depending on the session, and then hides itself. ZQVModalPointsget just closes, or closes and
 * leads to the bank.
 */
#include "screens/ZQVModalExit.h"

#include "app/ZQApplication.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Loop.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<ZQVModalExit>("ZQVModalExit")
                                    .base<ZQVModal>()
                                    .field("TitleLabel", &ZQVModalExit::TitleLabel)
                                    .field("yesButton", &ZQVModalExit::yesButton)
                                    .field("noButton", &ZQVModalExit::noButton)
                                    .field("yesButtonLabel", &ZQVModalExit::yesButtonLabel)
                                    .field("noButtonLabel", &ZQVModalExit::noButtonLabel)
                                    .operation("onYesPress", &ZQVModalExit::onYesPress)
                                    .operation("onNoPress", &ZQVModalExit::onNoPress);
static const auto pointsget = engine::Class<ZQVModalPointsget>("ZQVModalPointsget")
                                  .base<ZQVModal>()
                                  .operation("onClosePress", &ZQVModalPointsget::onClosePress)
                                  .operation("onBankPress", &ZQVModalPointsget::onBankPress);

void ZQVModalExit::onAwake() {
    setTexts({{TitleLabel, "quick.ModalExitTitle"},
              {yesButtonLabel, "quick.ModalExitYes"},
              {noButtonLabel, "quick.ModalExitNo"}});
}

// shutdown is asked only of a valid session, because || skips it otherwise. If it returns false,
// the client quits as it does without a session. Only a shutdown that returns true keeps the
// client running, with the back button of the current scene turned off.
void ZQVModalExit::onYesPress() {
    const auto* app = ZQApplication::app();
    // There is no session to log out of, or it is only being opened.
    if (!app->session()->isValid() || !app->session()->shutdown())
        engine::loop().quit();
    else if (auto* scene = app->navigator()->LastSceneInStack())
        scene->disableBackButton();
    // Stands after all the branches, so that the question goes away whichever of them ran.
    onNoPress();
}

void ZQVModalExit::onNoPress() {
    // Picks the modal by its type, where ZQVModalPointsget passes itself.
    ZQVModalManager::manager()->modalHide<ZQVModalExit>(true);
}

void ZQVModalPointsget::onClosePress() {
    ZQVModalManager::manager()->modalHide(this);
}

void ZQVModalPointsget::onBankPress() {
    // The modal goes first, so that it doesn't stay over the bank's scene.
    onClosePress();
    ZQApplication::app()->navigator()->gotoScene("ZQSBank");
}
