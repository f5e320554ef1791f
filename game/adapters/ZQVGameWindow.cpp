#include "game/adapters/ZQVGameWindow.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Log.h"
#include "engine/Parts.h"
#include "game/adapters/IZQAdapter.h"
#include "game/adapters/ZQGames.h"
#include "game/table/IZQVGame.h"
#include "models/ZQMTable.h"
#include "screens/ZQSGame.h"
#include "screens/ZQVNavBarLobby.h"
#include "screens/ZQVNews.h"
#include "session/ZQSession.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<ZQVGameWindow>("ZQVGameWindow")
                                    .base<ZQVObject>()
                                    .field("m_backload", &ZQVGameWindow::m_backload)
                                    .field("m_convention", &ZQVGameWindow::m_convention)
                                    .field("m_game", &ZQVGameWindow::m_game)
                                    .inSomeTemplate("m_conventionPlace", &ZQVGameWindow::m_conventionPlace)
                                    .field("m_gamePlace", &ZQVGameWindow::m_gamePlace)
                                    .inSomeTemplate("m_loading", &ZQVGameWindow::m_loading)
                                    .field("m_navBars", &ZQVGameWindow::m_navBars)
                                    .field("m_screenProfile", &ZQVGameWindow::m_screenProfile)
                                    .operation("prevwindow", &ZQVGameWindow::prevwindow);

constexpr const char* eventDrop = "/lobby/table_drop";
constexpr const char* linesBack[] = {ZQSession::eventWake, ZQSession::eventReconnect};

namespace {
/// Tells the lobby that the player has left a table. If the connection breaks before the lobby answers, the request is
/// sent again: otherwise the player would keep the seat, and others would wait for them.
class Leaving : public ZQObject {
public:
    void sendUntilAnswered(std::string path, const ZQDataPtr& data) {
        path_ = std::move(path);
        data_ = data;
        eventSign(ZQSession::eventOpen, &Leaving::onSessionOpen);
        eventSign(ZQSession::eventCreateTry, &Leaving::onLogon);
        send();
    }
    /// Stops repeating the request, for example because the player joins the next table.
    void forget() {
        data_ = nullptr;
        eventUnsignAll();
    }

private:
    void send() {
        const auto* app = ZQApplication::app();
        if (app && data_) app->session()->sendServer(path_, data_, this, &Leaving::onAnswer);
    }
    void onSessionOpen(ZQEvent& e) {
        if (e.isOk()) send();
    }
    /// After a new login the player is led back to the table they lost, so it must not be left.
    void onLogon(ZQEvent&) { forget(); }
    void onAnswer(ZQEvent&) { forget(); }

    std::string path_;
    ZQDataPtr data_;
};
Leaving& leaving() {
    static auto& one = *new Leaving;  // must outlive the window
    return one;
}
}  // namespace

void ZQVGameWindow::onStart() {
    ZQVObject::onStart();
    if (m_adapter) engine::setText(m_loading, localizable("game.game_loading"));
    if (!m_gameView && m_scene) setNavBarCaption(localizable("games." + m_scene->gameHandle()));
}

void ZQVGameWindow::onRetire() {
    end();
    ZQVObject::onRetire();
}

ZQ::Game::Common::IZQVGame* ZQVGameWindow::LoadGameView() {
    destroyGameView();
    auto* view = m_gameViewPrefab ? m_gameViewPrefab->instantiate<ZQVObject>(m_gamePlace) : nullptr;
    m_gameViewGO = view ? &view->object() : nullptr;
    m_gameView = m_gameViewGO ? m_gameViewGO->get<ZQ::Game::Common::IZQVGame>() : nullptr;
    // The player may have gone to another scene, such as the bank, while the table was loading.
    if (m_gameView && m_scene && !m_scene->isInView()) m_gameView->hideGame();
    return m_gameView;
}

void ZQVGameWindow::destroyGameView() {
    if (m_gameViewGO) m_gameViewGO->destroyNow();
    m_gameViewGO = nullptr;
    m_gameView = nullptr;
}

ZQ::Game::Common::IZQVGameConvention* ZQVGameWindow::LoadGameConvention() {
    if (!m_conventionPlace || !m_gameConventionPrefab) {
        engine::logError("Convention not Loaded");
        return nullptr;
    }
    SetActiveConvention(true);
    return m_gameConventionPrefab->instantiate<ZQ::Game::Common::IZQVGameConvention>(m_conventionPlace);
}

void ZQVGameWindow::SetActiveConvention(bool active) {
    engine::setActive(m_convention.get(), active);
    SetActiveGame(!active);  // the table is still empty, and its bar would lie below the form's
    if (!active || !m_convention) return;
    if (auto* bar = m_convention->find<ZQVNavBarLobby>()) bar->sceneOpen();
}
void ZQVGameWindow::SetActiveBackload(bool active) {
    engine::setActive(m_backload.get(), active);
    // The loading screen has a bar of its own, through which the game's would show.
    engine::setActive(m_navBars.empty() ? nullptr : m_navBars.front().get(), !active);
}
void ZQVGameWindow::SetActiveGame(bool active) {
    engine::setActive(m_game.get(), active);
}

void ZQVGameWindow::setNavBarCaption(const std::string& text) {
    for (const auto& bar : m_navBars)
        if (bar) bar->setCaption(text);
}

// The bar's buttons open a sheet over the table if the game has one, else a scene.

void ZQVGameWindow::goTo(const char* scene) {
    m_scene->m_navigator->gotoScene(scene);
}
void ZQVGameWindow::goToBank() {
    m_gameView && m_gameView->canOpenBankMenu() ? m_gameView->openBankMenu() : goTo("ZQSBank");
}
void ZQVGameWindow::goToMessages() {
    m_gameView && m_gameView->canOpenChatMenu() ? m_gameView->openChatMenu() : goTo("ZQSCommunication");
}
void ZQVGameWindow::goToProfile() {
    m_gameView && m_gameView->canOpenProfileMenu() ? m_gameView->openProfileMenu() : goTo(m_screenProfile.c_str());
}
void ZQVGameWindow::goToTop() {
    m_gameView && m_gameView->canOpenTopMenu() ? m_gameView->openTopMenu() : goTo("ZQSTop");
}
void ZQVGameWindow::openGameMenu() {
    if (m_gameView) m_gameView->openGameMenu();
}
void ZQVGameWindow::goToInfo() {
    if (!ZQApplication::app()->isPad()) return goTo("ZQSHelpTopic");
    const std::string game = ZQConfig::targetBySupportedGame(ZQConfig::gameId(table->m_handle()));
    if (auto* help = ZQVModalManager::manager()->modalShow<ZQVModalNews>())
        help->setLabes(localizable("help.titleGame", "Help"), localizable("help.text_" + game),
                       localizable("lobby.modalExternalNo", "Close"));
}
void ZQVGameWindow::goToTableInfo() {
    m_scene->m_navigator->gotoScene("ZQSTableInfo", table);
}

void ZQVGameWindow::prevwindow() {
    const auto adapter = m_adapter;  // the call may end the adapter
    if (adapter && adapter->isCreated())
        adapter->hardButtonPress();
    else
        m_scene->m_navigator->sceneBack(false);
}

bool ZQVGameWindow::onTop() const {
    return m_scene && m_scene->m_navigator->isLastSceneInStack(m_scene);
}

void ZQVGameWindow::OnSceneShowBegin() {
    if (m_isLeave) return;  // the lobby ended the visit while another scene was in front
    table = m_scene->m_table;
    if (m_adapter && m_adapter->isCreated()) {
        if (!std::exchange(missed_, false)) return m_adapter->showGame();
        onSleepTry();
        return onWake();
    }
    if (m_adapter) {
        if (std::exchange(missed_, false)) askForSeat();  // the lobby's answer was lost
        return;
    }
    leaving().forget();
    m_adapter = ZQAdapterCreator::adapter(table->m_handle());
    eventSign(eventDrop, &ZQVGameWindow::onTableDrop);
    for (const char* event : linesBack) eventSign(event, &ZQVGameWindow::onReconnected);
    if (!m_adapter) return;
    if (m_scene->context().as<std::string>())
        createGame(Seat::Join);  // the player is at the table already
    else
        askForSeat();
}

void ZQVGameWindow::askForSeat() {
    const auto data = zqData("data"), asked = data->nodeAdd("table");
    auto* session = ZQApplication::app()->session();
    const std::string version = ZQGames::versionForGameWithName(table->m_handle());
    const auto place = [&] {
        asked->attrAdd("room", table->m_room());
        asked->attrAdd("handle", table->m_handle());
    };
    if (table->m_id() != 0) {
        asked->attrAdd("id", table->m_id());
        place();
        asked->attrAdd("watch", table->m_wantToWatch ? "yes" : "no");
        if (!table->m_password.empty()) asked->attrAdd("key", table->m_password);
        asked->attrAdd("version", version);
        session->sendServer("/lobby/table_join", data, this, &ZQVGameWindow::onTableJoin);
    } else if (table->m_wantToQuickPlay) {
        place();
        asked->attrAdd("version", version);
        const auto conditions = asked->nodeAdd("conditions");
        if (!table->m_places.empty()) conditions->attrAdd("places", table->m_places.size());
        if (table->m_chipCount != 0 && table->m_chipPrice != 0) {
            conditions->attrAdd("chcn", table->m_chipCount);
            conditions->attrAdd("chpr", table->m_chipPrice);
        }
        session->sendServer("/lobby/table_quick", data, this, &ZQVGameWindow::onTableQuick);
    } else {
        place();
        asked->attrAdd("version", version);
        session->sendServer("/lobby/table_create", data, this, &ZQVGameWindow::onTableCreate);
    }
}

void ZQVGameWindow::seatAnswered(ZQEvent& e, Seat seat) {
    if (!m_adapter || m_isLeave) return;
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const ZQDataPtr answer = request ? request->msg() : nullptr;
    const bool refused = !request || request->isError() || (answer && (answer->isError() || answer->isNode("error")));
    if (refused) return seatRefused(seat);
    if (seat != Seat::Join && answer) table->m_id(answer->attrInt("table.id"));
    createGame(seat);
}

void ZQVGameWindow::createGame(Seat seat) {
    const auto adapter = m_adapter;
    if (!adapter->createGame(table, this)) seatRefused(seat);
}

/// The scenes that a player who can't stay is led back to, the first one available. Tables for one player are reached
/// from the lobby, without a room.
static const std::vector<std::string> ways{"ZQSRoom", "ZQSCategory", "ZQSLobby"};

void ZQVGameWindow::seatRefused(Seat seat) {
    static constexpr std::int64_t codes[] = {20002, 101128, 20001};
    auto back = ways;
    if (seat == Seat::Join) back.insert(back.begin(), "ZQSTablePassword");
    const bool locked = seat == Seat::Join && (table->m_private || !table->m_password.empty());
    // The scene where the player typed the password: there they can type it again.
    const auto* asked = locked && m_scene == m_scene->m_navigator->LastSceneInStack() ? m_scene->prevScene() : nullptr;
    if (asked) back.insert(back.begin(), asked->m_layout->object().name());
    m_scene->m_navigator->scenePopToAndPush(
        back, "ZQSError", locked ? engine::Value("errors.errorTablePassword") : codes[static_cast<int>(seat)]);
}

void ZQVGameWindow::refused(std::int64_t error) {
    m_scene->m_navigator->scenePopToAndPush(ways, "ZQSError", error);
}

void ZQVGameWindow::OnSceneHideBegin() {
    if (m_adapter) m_adapter->hideGame();
    if (m_scene->m_navigator->isStacked(m_scene)) return;
    leave();
    if (auto* modals = ZQVModalManager::manager()) modals->modalHideAll();
}

void ZQVGameWindow::goBack() {
    if (onTop()) {
        m_scene->m_navigator->sceneBack(false);
    } else {
        m_scene->removeFromNavigator();
        end();
    }
}

/// Also called for covered scenes, which close without being hidden first.
void ZQVGameWindow::end() {
    leave();
    if (const auto adapter = std::exchange(m_adapter, nullptr)) adapter->destroy();
}

/// Notifies the lobby before the table slides out, since the screen below asks about tables at once. The game stays
/// until it is out of view.
void ZQVGameWindow::leave() {
    eventUnsignAll();
    if (!m_adapter) return;
    m_adapter->leave();
    if (std::exchange(m_isLeave, true) || ZQConfig::isOfflineGame(table->m_handle())) return;
    const auto data = zqData("data");
    if (table->m_id() < 1) {
        data->attrAdd("room.currency", "all");
        data->attrAdd("room.type", "all");
        leaving().sendUntilAnswered("/lobby/lobby_return", data);
    } else {
        data->attrAdd("table.id", table->m_id());
        data->attrAdd("table.room", table->m_room());
        data->attrAdd("table.handle", table->m_handle());
        data->attrAdd("table.return", "1");
        leaving().sendUntilAnswered("/lobby/table_leave", data);
    }
}

void ZQVGameWindow::onTableDrop(ZQEvent&) {
    m_isLeave = true;
    goBack();
}

/// Only the scene in front is notified of the session's events. A covered table joins again when it is shown.
void ZQVGameWindow::onReconnected(ZQEvent& e) {
    if (e.isOk() && !onTop()) missed_ = true;
}

void ZQVGameWindow::onSleepTry() {
    logMsg("sleep");
    if (!m_adapter) return;
    // A game created under another scene could not start, and would receive nothing until the player is back.
    missed_ = !onTop();
    if (missed_) return;
    m_adapter->sleepGame();
    if (m_adapter->isCreated()) SetActiveBackload(true);  // the loading screen has a way out; the game's may be gone
}

void ZQVGameWindow::onWake() {
    logMsg("wake");
    const auto adapter = m_adapter;
    if (!adapter || !ZQApplication::app()->session()->isOpen()) return;
    if (adapter->isCreated())
        adapter->wakeGame();
    else
        askForSeat();  // the request from before is never answered
}
