/*
 * Opens the table given by the context and puts the window of its game into the scene. Creation
 * first checks that the game is implemented and then that its description offers a usable window;
 * if either fails, it leads the player elsewhere and gameWindow stays null. Afterwards the scene
 * only relays: its life cycle, connection and navigation bar handlers go through notify() to the
 * window, which decides what they mean.
 */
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

// Empty until OnZQSceneCreate has set m_table, and also if the context held neither a path nor a
// table.
std::string ZQSGame::gameHandle() const {
    return m_table ? m_table->m_handle() : "";
}

void ZQSGame::OnZQSceneCreate() {
    const auto* path = m_context.as<std::string>();
    // A path makes a new table object, whereas a table in the context is shared with whoever
    // opened the scene.
    m_table = path ? std::make_shared<ZQMTable>(*path) : m_context.share<ZQMTable>();
    // A player may press again and again until the game has opened. Those presses must not place a bet. At a slot
    // machine they may press "Spin", which is what the player wants.
    engine::input().blockAfterAnswer(ZQConfig::isTunnelGame(gameHandle()));
    if (!ZQConfig::isImplementedGame(gameHandle(), {})) {
        // This scene is left first, so that going back from ZQSNotAvailable doesn't lead to a
        // table without a game.
        m_navigator->sceneBack(false);
        m_navigator->gotoScene("ZQSNotAvailable");
        return;
    }
    const auto* game = ZQVGameStorage::getGameDescription(gameHandle());
    const engine::Object* window = game && game->GameWindow ? game->GameWindow->getPrefab() : nullptr;
    // The prefab is examined before anything is instantiated, so a game without a description, a
    // window or the IZQVGameWindow part ends here. The server is told of the return to the lobby,
    // with "all" for currency and type, before the scenes down to ZQSLobby are removed.
    if (!window || !window->get<IZQVGameWindow>()) {
        const auto data = zqData("data");
        data->attrAdd("room.currency", "all");
        data->attrAdd("room.type", "all");
        ZQApplication::app()->session()->sendServer("/lobby/lobby_return", data);
        m_navigator->scenePopTo({"ZQSLobby"});
        return;
    }
    gameWindow = game->GameWindow->instantiate<IZQVGameWindow>(&object());
    // The window gets its scene and both views before OnSceneCreate, which can therefore rely on
    // them.
    gameWindow->setScene(this);
    gameWindow->setGameView(game->GameView);
    gameWindow->setConventionView(game->GameConventionView);
    gameWindow->OnSceneCreate();
}

// Does nothing without a window. Handlers may still be called on a scene that gave up in
// OnZQSceneCreate, and this one test covers them all.
void ZQSGame::notify(void (IZQVGameWindow::*operation)()) {
    if (IZQVGameWindow* window = gameWindow) (window->*operation)();
}

void ZQSGame::OnZQSceneShowBegin() {
    notify(&IZQVGameWindow::OnSceneShowBegin);
}
void ZQSGame::OnZQSceneHideBegin() {
    notify(&IZQVGameWindow::OnSceneHideBegin);
}
void ZQSGame::OnZQSceneDestroy() {
    notify(&IZQVGameWindow::OnSceneDestroy);
}
void ZQSGame::onSleepTry() {
    notify(&IZQVGameWindow::onSleepTry);
}
void ZQSGame::onSleep() {
    notify(&IZQVGameWindow::onSleep);
}
void ZQSGame::onWakeTry() {
    notify(&IZQVGameWindow::onWakeTry);
}
void ZQSGame::onWake() {
    notify(&IZQVGameWindow::onWake);
}
void ZQSGame::onDisconnectTry() {
    notify(&IZQVGameWindow::onDisconnectTry);
}
void ZQSGame::onDisconnect() {
    notify(&IZQVGameWindow::onDisconnect);
}
void ZQSGame::onReconnectTry() {
    notify(&IZQVGameWindow::onReconnectTry);
}
void ZQSGame::onReconnect() {
    notify(&IZQVGameWindow::onReconnect);
}
void ZQSGame::onHardBackButtonPress() {
    notify(&IZQVGameWindow::onHardBackButtonPress);
}
void ZQSGame::onNavbarProfileButtonPress() {
    notify(&IZQVGameWindow::goToProfile);
}
void ZQSGame::onNavbarTopButtonPress() {
    notify(&IZQVGameWindow::goToTop);
}
// The bar's back button asks the window for its previous view, and the device's back button has an
// operation of its own. Neither leaves the scene from here.
void ZQSGame::onNavbarBackButtonPress() {
    notify(&IZQVGameWindow::prevwindow);
}
void ZQSGame::onNavbarBankButtonPress() {
    notify(&IZQVGameWindow::goToBank);
}
void ZQSGame::onNavbarMessageButtonPress() {
    notify(&IZQVGameWindow::goToMessages);
}
void ZQSGame::onNavbarInfoButtonPress() {
    notify(&IZQVGameWindow::openGameMenu);
}
