#include "screens/ZQSGame.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQData.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "models/ZQMTable.h"
#include "screens/IZQVGameWindow.h"
#include "services/ZQVGameStorage.h"
#include "session/ZQSession.h"
#include "ui/ZQNavigatorBase.h"

static const auto declaration = engine::Class<ZQSGame>("ZQSGame").base<ZQVSceneBase>();

std::string ZQSGame::gameHandle() const {
    return m_table ? m_table->m_handle() : "";
}

void ZQSGame::OnZQSceneCreate() {
    const auto* path = m_context.as<std::string>();
    m_table = path ? std::make_shared<ZQMTable>(*path) : m_context.share<ZQMTable>();
    // Who presses on until the game is there places no bet. A machine's "Spin" is what he presses for.
    engine::input().answered(ZQConfig::isTunnelGame(gameHandle()));
    if (!ZQConfig::isImplementedGame(gameHandle(), {})) {
        m_navigator->sceneBack(false);
        m_navigator->gotoScene("ZQSNotAvailable");
        return;
    }
    const auto* game = ZQVGameStorage::getGameDescription(gameHandle());
    const engine::Object* window = game && game->GameWindow ? game->GameWindow->getPrefab() : nullptr;
    if (!window || !window->get<IZQVGameWindow>()) {
        const auto data = zqData("data");
        data->attrAdd("room.currency", "all");
        data->attrAdd("room.type", "all");
        ZQApplication::app()->session()->sendServer("/lobby/lobby_return", data);
        m_navigator->scenePopTo({"ZQSLobby"});
        return;
    }
    gameWindow = game->GameWindow->instantiate<IZQVGameWindow>(&object());
    gameWindow->setScene(this);
    gameWindow->setGameView(game->GameView);
    gameWindow->setConventionView(game->GameConventionView);
    gameWindow->OnSceneCreate();
}

void ZQSGame::tell(void (IZQVGameWindow::*operation)()) {
    if (IZQVGameWindow* window = gameWindow) (window->*operation)();
}

void ZQSGame::OnZQSceneShowBegin() {
    tell(&IZQVGameWindow::OnSceneShowBegin);
}
void ZQSGame::OnZQSceneHideBegin() {
    tell(&IZQVGameWindow::OnSceneHideBegin);
}
void ZQSGame::OnZQSceneDestroy() {
    tell(&IZQVGameWindow::OnSceneDestroy);
}
void ZQSGame::onSleepTry() {
    tell(&IZQVGameWindow::onSleepTry);
}
void ZQSGame::onSleep() {
    tell(&IZQVGameWindow::onSleep);
}
void ZQSGame::onWakeTry() {
    tell(&IZQVGameWindow::onWakeTry);
}
void ZQSGame::onWake() {
    tell(&IZQVGameWindow::onWake);
}
void ZQSGame::onDisconnectTry() {
    tell(&IZQVGameWindow::onDisconnectTry);
}
void ZQSGame::onDisconnect() {
    tell(&IZQVGameWindow::onDisconnect);
}
void ZQSGame::onReconnectTry() {
    tell(&IZQVGameWindow::onReconnectTry);
}
void ZQSGame::onReconnect() {
    tell(&IZQVGameWindow::onReconnect);
}
void ZQSGame::onHardBackButtonPress() {
    tell(&IZQVGameWindow::onHardBackButtonPress);
}
void ZQSGame::onNavbarProfileButtonPress() {
    tell(&IZQVGameWindow::goToProfile);
}
void ZQSGame::onNavbarTopButtonPress() {
    tell(&IZQVGameWindow::goToTop);
}
void ZQSGame::onNavbarBackButtonPress() {
    tell(&IZQVGameWindow::prevwindow);
}
void ZQSGame::onNavbarBankButtonPress() {
    tell(&IZQVGameWindow::goToBank);
}
void ZQSGame::onNavbarMessageButtonPress() {
    tell(&IZQVGameWindow::goToMessages);
}
void ZQSGame::onNavbarInfoButtonPress() {
    tell(&IZQVGameWindow::openGameMenu);
}
