#include "game/adapters/ZQVGameWindow.h"

#include "engine/Class.h"
#include "screens/ZQSGame.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVNavBarBase.h"

static const auto description =
    engine::Class<ZQVGameWindow>("ZQVGameWindow").base<ZQVObject>().field("m_navBarGame", &ZQVGameWindow::m_navBarGame);

void ZQVGameWindow::prevwindow() { m_scene->m_navigator->sceneBack(false); }

void ZQVGameWindow::goTo(const char* scene) { m_scene->m_navigator->gotoScene(scene); }

void ZQVGameWindow::OnSceneCreate() {
    const std::string game = m_scene->gameHandle();
    m_navBarGame->setCaption(localizable("games." + game, game));
}
