#include "screens/EntryScene.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "session/ZQSession.h"
#include "ui/ZQVNavigator.h"

static const auto description = engine::Class<EntryScene>("EntryScene")
                                    .base<ZQVSceneBase>()
                                    .operation("onInfoButtonPress", &EntryScene::onInfoButtonPress)
                                    .operation("onRulesButtonPress", &EntryScene::onRulesButtonPress);

void EntryScene::OnZQSceneCreate() { offerBack(); }

void EntryScene::OnZQSceneOpen() {
    // A ban sends the player here with the session still open, which would refuse every logon.
    if (auto* session = ZQApplication::app()->session(); session->isValid()) session->close();
    offerBack();
    enableBackButton();
}

void EntryScene::offerBack() { m_navigator->canDoBack() ? showBackButton() : hideBackButton(); }

void EntryScene::writeVersion(engine::Text* label) const {
    if (label) label->setText(localizable("profile.version") + " " + ZQApplication::app()->navigator()->m_version);
}

void EntryScene::onInfoButtonPress() { m_navigator->gotoScene("ZQSHelp"); }

void EntryScene::onRulesButtonPress() { m_navigator->gotoScene("ZQSRules"); }
