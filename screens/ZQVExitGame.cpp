/*
 * Puts the question about logging out into effect: the caller supplies the three texts, and either
 * answer hides the modal. Only Yes goes on to shut the session down.
 */
#include "screens/ZQVExitGame.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<ZQVExitGame>("ZQVExitGame")
                                    .base<ZQVModal>()
                                    .inSomeTemplate("m_buttonYes", &ZQVExitGame::m_buttonYes)
                                    .inSomeTemplate("m_buttonNo", &ZQVExitGame::m_buttonNo)
                                    .inSomeTemplate("m_title", &ZQVExitGame::m_title)
                                    .operation("onButtonYesTouch", &ZQVExitGame::onButtonYesTouch)
                                    .operation("onButtonNoTouch", &ZQVExitGame::onButtonNoTouch)
                                    .operation("onCloseTouch", &ZQVExitGame::onCloseTouch);

void ZQVExitGame::setTitleCaption(const std::string& text) {
    setText(m_title, text);
}
void ZQVExitGame::setButtonYesCaption(const std::string& text) {
    setText(m_buttonYes, text);
}
void ZQVExitGame::setButtonNoCaption(const std::string& text) {
    setText(m_buttonNo, text);
}

// Hides the modal by the same path as No before it touches the session, so the question is gone by
// the time logging out begins.
void ZQVExitGame::onButtonYesTouch() {
    onButtonNoTouch();
    const auto* app = ZQApplication::app();
    app->session()->shutdown();
    // The scene that stays in view loses its back button, so that it can't be used while the
    // session ends. An empty stack has nothing to disable.
    if (auto* scene = app->navigator()->LastSceneInStack()) scene->disableBackButton();
}

void ZQVExitGame::onButtonNoTouch() {
    ZQVModalManager::manager()->modalHide(this);
}
