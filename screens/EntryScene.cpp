/*
 * Handles the way back, the links to help and rules, and the clean-up of a leftover session. Each
 * showing decides anew whether to offer the back button, enables it, and queues endVisit(), which
 * closes a session that is still valid when it runs. Changes to the bar's buttons pass through
 * barButton(), whose record the hardware back key consults.
 */
#include "screens/EntryScene.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"

static const auto declaration = engine::Class<EntryScene>("EntryScene")
                                    .base<ZQVSceneBase>()
                                    .operation("onInfoButtonPress", &EntryScene::onInfoButtonPress)
                                    .operation("onRulesButtonPress", &EntryScene::onRulesButtonPress);

void EntryScene::OnZQSceneCreate() {
    offerBack();
}

void EntryScene::OnZQSceneShowBegin() {
    callLater(&EntryScene::endVisit, 0);  // most sessions are just about to end themselves
    offerBack();
    enableBackButton();
}

void EntryScene::endVisit() {
    auto* app = ZQApplication::app();  // may have ended with this very frame
    // A logon may have opened another scene meanwhile.
    if (app && m_opened && m_navigator->isLastSceneInStack(this) && app->session()->isValid()) app->session()->close();
}

void EntryScene::barButton(Button button, Change change) {
    // Only Enable and Disable of the back button count here; other changes leave mayLeave_ as it
    // was.
    if (button == Back && (change == Disable || change == Enable)) mayLeave_ = change == Enable;
    ZQVSceneBase::barButton(button, change);
}

void EntryScene::offerBack() {
    m_navigator->canDoBack() ? showBackButton() : hideBackButton();
}

void EntryScene::writeVersion(engine::Text* label) const {
    if (label) label->setText(localizable("profile.version") + " " + ZQApplication::app()->navigator()->m_version);
}

void EntryScene::onInfoButtonPress() {
    m_navigator->gotoScene("ZQSHelp");
}

void EntryScene::onRulesButtonPress() {
    m_navigator->gotoScene("ZQSRules");
}
