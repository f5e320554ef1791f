#include "game/adapters/TableAdapter.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "game/adapters/ZQGames.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "screens/IZQVGameWindow.h"
#include "session/ZQSession.h"

namespace ZQ::Game {

constexpr const char* eventClock = "adapter_game_timer";
constexpr std::int64_t longestStandstill = 10'000;

TableAdapter::TableAdapter(std::string handle) : handle_(std::move(handle)) {
    createStateLibrary();
}

void TableAdapter::createStateLibrary() {
    auto& machine = m_adapterMachine;
    machine.clear();
    // Two steps: the request and its answer.
    const auto step = [&](const char* name, int steps = 1) { return machine.addStableStateToLibrary(name, steps); };
    const auto start = step("state_adapter_default"), loaded = step("state_adapter_game_loaded"),
               ready = step("state_adapter_client_ready", 2), intention = step("state_adapter_intention", 2),
               noRules = step("state_adapter_there_is_no_convention"),
               rules = step("state_adapter_convention_has_already_been_applied");
    const auto creator =
        machine.addStableStateToLibrary("state_adapter_creator", zqCallback(this, &TableAdapter::creatorEnter));
    const auto nonCreator =
        machine.addStableStateToLibrary("state_adapter_non_creator", zqCallback(this, &TableAdapter::nonCreatorEnter));
    for (const char* name :
         {"state_adapter_apply_convention", "state_adapter_context", "state_adapter_waiter_to_player",
          "state_adapter_waiter_to_watcher", "state_adapter_watcher_to_player", "state_adapter_player_to_watcher",
          "state_adapter_game_ready"})
        step(name, 2);
    for (const char* name : {"state_adapter_game_run", "state_adapter_turn_offer", "state_adapter_error"}) step(name);
    // The player enters the table once the view is loaded, the server has answered and the intention is settled. A
    // player who finds no rules at the table is its creator.
    machine.addUnstableStateToLibrary({start, loaded, ready, intention, noRules}, creator);
    machine.addUnstableStateToLibrary({start, loaded, ready, intention, rules}, nonCreator);

    m_connectionMachine.clear();
    for (const char* name : {"state_user_default", "state_user_waiter", "state_user_creator_enter",
                             "state_user_creator_leave", "state_user_non_creator_enter", "state_user_non_creator_leave",
                             "state_user_chooser_enter", "state_user_player_enter", "state_user_watcher_enter"})
        m_connectionMachine.addStableStateToLibrary(name);
}

void TableAdapter::startMachines() {
    m_adapterMachine.restartMachine();
    m_connectionMachine.restartMachine();
    m_adapterMachine.startState("state_adapter_default");
    m_connectionMachine.startState("state_user_default");
    asking_ = false;
    kept_.clear();
    moves_.clear();
}

void TableAdapter::stopListening() {
    eventUnsignAll();
    eventUnscheduleAll();
    commands_.clear();
}

void TableAdapter::startClock() {
    eventSign(eventClock, &TableAdapter::onTimer);
    eventSchedule(eventClock, 0, 250, 250);
    tick_ = ZQCommon::now();
}

/// Whether the table must be joined anew after the client stood still. The commands that came meanwhile are out of
/// date: an offer tells how much time is left, but not since when. Tables with one seat have waited for their player,
/// and a session that is coming back wakes the table itself.
bool TableAdapter::isAged() const {
    return m_view && placeCount() > 1 && (plays() || watches()) && ZQApplication::app()->session()->isActive();
}

/// Joins the table anew. By now the waiting messages have been read, and the table's chat has received its own. A
/// session that lost its connection meanwhile wakes the table itself.
void TableAdapter::onStandstill(ZQEvent&) {
    if (dropped_ || asleep_ || !isAged()) return;
    const auto self = shared_from_this();
    m_view->onSleepTry();
    m_view->onWake();
}

/// Called at each tick, and also right after the answer to a request for a seat: what the player pressed in the old
/// game before the next tick would be lost.
bool TableAdapter::beginsAnew() {
    if (asking_ || ZQCommon::now() - tick_ <= longestStandstill || !isAged()) return false;
    tick_ = ZQCommon::now();
    commands_.clear();  // the messages that are being read now are not for the new game
    m_view->SetActiveBackload(true);
    callbackDelay(&TableAdapter::onStandstill);
    return true;
}

void TableAdapter::onTimer(ZQEvent&) {
    const std::int64_t passed = ZQCommon::now() - tick_;
    // the answer must reach the game that asked; handleKept() checks again
    if (passed > longestStandstill && asking_) return;
    const auto self = shared_from_this();
    if (beginsAnew()) return;
    tick_ = ZQCommon::now();
    if (!isGameRun()) return;
    const auto places = m_table->m_places;
    for (const auto& place : places) {
        if (!place->m_running || !isGameRun()) continue;
        place->reduceCurrentTurnTimer(passed);
        if (place->m_currentTurnTime() != 0) continue;
        turnTimeIsUp(place);
        place->reduceCurrentGameTimer(passed);
        if (place->m_currentGameTime() == 0 && !dropped_) gameTimeIsUp(place);
    }
}

bool TableAdapter::begin(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) {
    if (!ZQConfig::isIncludedGame(handle_)) return false;
    m_game = ZQGames::createGame(handle_);
    if (!m_game) return false;
    m_game->rootView(view);
    stopListening();
    m_table = table;
    m_view = view;
    startMachines();
    clearAllTimers();
    return true;
}

bool TableAdapter::createGame(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) {
    logMsg("createGame", "green");
    if (dropped_) return true;
    if (!begin(table, view)) return false;
    startClock();
    m_game->rootCreate(this);
    m_adapterMachine.addState("state_adapter_client_ready");
    send("client_ready", nullptr, &TableAdapter::receiveMsgClientReady);
    return true;
}

bool TableAdapter::emulateCreationGame(const std::shared_ptr<ZQMTable>& table, IZQVGameWindow* view) {
    logMsg("emulateCreationGame");
    if (dropped_) return true;
    if (!begin(table, view)) return false;
    m_game->rootCreate(this);
    m_intention = playerPlaceDefaultSelectIntention;
    m_connectionMachine.goToState("state_user_waiter");
    m_adapterMachine.goToState("state_adapter_creator");
    return true;
}

void TableAdapter::showGame() {
    if (!m_game) return;
    logMsg("showGame");
    m_game->rootShow();
}
void TableAdapter::hideGame() {
    if (!m_game) return;
    logMsg("hideGame");
    m_game->rootHide();
}
void TableAdapter::hardButtonPress() {
    const auto game = m_game;  // the call may end the game
    if (game) game->rootHardButton();
}

void TableAdapter::sleepGame() {
    logMsg("sleepGame");
    if (!m_table || !m_game) return logMsg("sleepGame Uncreated game!");
    if (asleep_) return;
    stopListening();
    startMachines();
    clearAllTimers();
    asleep_ = true;
    const auto game = m_game;
    game->rootSleep();
}

bool TableAdapter::wakeGame() {
    logMsg("wakeGame");
    if (!m_table || !m_game) {
        logMsg("wakeGame Uncreated game!");
        dropped_ = true;
        return false;
    }
    if (!std::exchange(asleep_, false)) return true;
    startClock();
    m_game->rootCreate(this);
    m_adapterMachine.addState("state_adapter_client_ready");
    send("client_ready", nullptr, &TableAdapter::receiveMsgClientReady);
    return true;
}

/// Leaves the game's screen. The window ends the game once it is out of view.
void TableAdapter::gameDrop() {
    const auto self = shared_from_this();
    if (m_view) m_view->goBack();
}

void TableAdapter::leave() {
    if (std::exchange(dropped_, true)) return;
    stopListening();
    if (m_game) m_game->rootLeaving();
}

void TableAdapter::destroy() {
    const auto self = shared_from_this();
    leave();
    const auto game = std::exchange(m_game, nullptr);
    if (!game) return;
    logMsg("destroy");
    clearAllTimers();
    if (!asleep_) {
        if (waits() && m_connectionMachine.findState("state_user_creator_enter"))
            game->rootCreatorLeave(0);
        else if (waits() && m_connectionMachine.findState("state_user_chooser_enter"))
            game->rootWaiterLeave(0);
        else if (plays())
            game->rootPlayerLeave(0);
        else if (watches())
            game->rootWatcherLeave(0);
    }
    game->rootDestroy();
    m_gameId = m_intention = m_selfId = 0;
    m_table = nullptr;
    m_view = nullptr;
}

void TableAdapter::gameLoaded() {
    if (!m_adapterMachine.findState("state_adapter_default")) return;
    logMsg("gameLoaded");
    m_adapterMachine.addState("state_adapter_game_loaded");
}

void TableAdapter::gameTop() {
    if (!dropped_) logMsg("gameTop not implemented!");
}

std::string TableAdapter::handle() const {
    return m_table ? m_table->m_handle() : "";
}
std::int32_t TableAdapter::roomId() const {
    return m_table ? m_table->m_room() : 0;
}
std::int32_t TableAdapter::tableId() const {
    return m_table ? m_table->m_id() : 0;
}
std::int32_t TableAdapter::gameBet() const {
    return m_table ? m_table->m_bet : 0;
}
std::int32_t TableAdapter::gameFee() const {
    return m_table ? m_table->m_fee : 0;
}
std::shared_ptr<ZQMPlace> TableAdapter::place(std::int32_t pid) const {
    return m_table ? m_table->placeById(pid) : nullptr;
}
std::int32_t TableAdapter::placeCount() const {
    return m_table ? static_cast<std::int32_t>(m_table->m_places.size()) : 0;
}
std::int32_t TableAdapter::placeOccupiedCount() const {
    return m_table ? m_table->m_placeOccupied : 0;
}
std::int32_t TableAdapter::placeFreeCount() const {
    return m_table ? m_table->m_placeFree : 0;
}

static bool isAt(const std::shared_ptr<ZQMTable>& table, const std::shared_ptr<ZQMPlace>& place) {
    return table && place && std::count(table->m_places.begin(), table->m_places.end(), place) > 0;
}
bool TableAdapter::gameIsTimerRunningForPlace(const std::shared_ptr<ZQMPlace>& place) const {
    return isAt(m_table, place) && place->m_running;
}
std::int32_t TableAdapter::gameCurrentTurnTimeForPlace(const std::shared_ptr<ZQMPlace>& place) const {
    return isAt(m_table, place) ? place->m_currentTurnTime() : -1;
}
std::int32_t TableAdapter::gameCurrentGameTimeForPlace(const std::shared_ptr<ZQMPlace>& place) const {
    return isAt(m_table, place) ? place->m_currentGameTime() : -1;
}

void TableAdapter::clearAllTimers() {
    for (std::int32_t pid = 1; pid <= placeCount(); ++pid) place(pid)->clearAllTimers();
}
void TableAdapter::clearCurrentTimers() {
    for (std::int32_t pid = 1; pid <= placeCount(); ++pid) place(pid)->clearCurrentTimers();
}

}  // namespace ZQ::Game
