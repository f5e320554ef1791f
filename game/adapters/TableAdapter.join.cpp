// Joining a table that the lobby has let the player into, and changing between playing and watching.
#include "game/adapters/TableAdapter.h"
#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "engine/Input.h"
#include "models/ZQMConvention.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"

namespace ZQ::Game {

// Takes the player from the lobby to a seat or to watching in steps: the server's greeting, the
// intention, the rules, the table's context, then the seat. Requests to the table leave through
// send(), and their answers pass answer() first, which stops them once the player has left or the
// game sleeps. askForSeat() sets `asking_` and notes how the play stood; becomePlayer(),
// becomeWatcher() or seatRefused() ends that, and the commands kept meanwhile are handled
// afterwards. The model is updated before the game hears that the player has entered, so the data
// it gets are current.
std::string TableAdapter::path(std::string_view message) const {
    return fmt::format("{}/{}", m_table ? m_table->m_path() : "", message);
}

// Does nothing once the player has left. `data` may be null for messages that consist of their
// name only, such as "context".
void TableAdapter::send(const char* message, const ZQDataPtr& data, Answer answer) {
    if (dropped_) return;
    logMsg(fmt::format("{} {}", message, data ? data->toPrettyString() : ""));
    ZQApplication::app()->session()->sendServer(path(message), data, this, answer);
}

// An error answer is logged but still returned, so a caller must test isError() itself. Null means
// that the caller has to stop at once, without touching the game or the state machines.
const ZQSessionRequest* TableAdapter::answer(ZQEvent& e, std::string_view name) const {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    if (dropped_ || asleep_ || !request) return nullptr;
    if (request->isError())
        logErr(fmt::format("{} ERROR - {}", name, request->error()));
    else
        logMsg(fmt::format("{} {}", name, request->msg() ? request->msg()->toPrettyString() : ""));
    return request;
}

/// Completes the state that waited for this answer. Does nothing if that state is over: the player's role may have
/// changed meanwhile.
void TableAdapter::answered(const char* state) {
    if (m_adapterMachine.findState(state)) m_adapterMachine.doStepForState(state);
}

void TableAdapter::receiveMsgClientReady(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgClientReady");
    if (!request) return;
    if (request->isError()) {
        m_adapterMachine.goToState("state_adapter_error");
        return m_game->rootError(request->error());
    }
    const ZQDataPtr msg = request->msg(), user = msg ? msg->node("user") : nullptr;
    if (!user) return;
    // The copy keeps the game alive until the end of this method, even if one of the calls below
    // lets go of `m_game`.
    const auto game = m_game;
    answered("state_adapter_client_ready");
    m_gameId = user->attrInt("game_id");
    m_selfId = user->attrInt("id");
    m_intention = user->attrInt("intention");
    greeted(user);
    m_connectionMachine.goToState("state_user_waiter");
    // This state and the waiter's role must be set before rootIntention(): gameIntention() ignores
    // a choice without them, and the game may choose from within that call.
    m_adapterMachine.addState("state_adapter_intention");
    game->rootIntention(m_intention);
    const ZQDataPtr rules = msg->node("convention");
    m_table->m_convention()->m_xml(rules);
    // The server sends the rules if they have already been laid down. Which of the two states is
    // added depends on that alone.
    m_adapterMachine.addState(rules ? "state_adapter_convention_has_already_been_applied"
                                    : "state_adapter_there_is_no_convention");
}

// Accepts only what fits the role that the server gave. With 1 from the server the game may choose
// 1 or 3, with 2 only 2. Anything else is logged and leaves the state open, so that the game can
// still make a valid choice. The value 4 can't be passed in, it is derived below.
void TableAdapter::gameIntention(std::int32_t intention) {
    if (!m_adapterMachine.findState("state_adapter_intention") || !waits()) return;
    const bool play = m_intention == playerServerIntention &&
                      (intention == playerPlaceDefaultSelectIntention || intention == playerPlaceAutoSelectIntention);
    if (!play && !(m_intention == watcherServerIntention && intention == watcherIntention))
        return logErr("gameIntention invalid intention!");
    // A `m_wantToPlayOnPlace` of -1 means that no seat was chosen in the lobby. For example,
    // intention 3 with seat 5 wanted becomes 4 if this kind of table reserves seats, while with -1
    // it stays 3.
    const bool reserved =
        intention == playerPlaceAutoSelectIntention && reservesPlaces() && m_table->m_wantToPlayOnPlace != -1;
    // Up to here `m_intention` holds the server's number, from here on the client's. It has to
    // change before the step below, since receiveMsgContext() later chooses the way to a seat by
    // it.
    m_intention = reserved ? playerPlaceReservedSelectIntention : intention;
    m_adapterMachine.doStepForState("state_adapter_intention");
}

// The mark set here stays until the context arrives. receiveMsgContext() then takes it off and
// tells the game that the laying down of rules is over.
void TableAdapter::creatorEnter(const engine::Value&) {
    logMsg("creatorEnter");
    m_connectionMachine.addState("state_user_creator_enter");
    m_game->rootCreatorEnter(m_table);
}

// This player has no rules to lay down, so the context can be asked for straight away.
void TableAdapter::nonCreatorEnter(const engine::Value&) {
    logMsg("nonCreatorEnter");
    m_connectionMachine.addState("state_user_non_creator_enter");
    askContext();
}

// Both ways of joining meet here, with and without laying down rules. The state is entered before
// the request is sent, because answered() completes it only if it is still there.
void TableAdapter::askContext() {
    m_adapterMachine.goToState("state_adapter_context");
    send("context", nullptr, &TableAdapter::receiveMsgContext);
}

void TableAdapter::gameApplyConvention(const ZQDataPtr& convention) {
    if (!m_adapterMachine.findState("state_adapter_creator")) return;
    m_adapterMachine.goToState("state_adapter_apply_convention");
    const auto data = zqData("data");
    data->nodeAdd(convention);
    send("apply_convention", data, &TableAdapter::receiveMsgApplyConvention);
}

void TableAdapter::receiveMsgApplyConvention(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgApplyConvention");
    if (!request) return;
    if (request->isError()) {
        // Goes back to the state that gameApplyConvention() demands, so that the game can send
        // other rules. The error is added beside that state and doesn't replace it.
        m_adapterMachine.goToStateWithoutAction("state_adapter_creator");
        m_adapterMachine.addState("state_adapter_error");
        return m_game->rootCreatorLeave(request->error());
    }
    // The rules kept are those in the server's answer, not those that the game sent.
    const ZQDataPtr rules = request->msg() ? request->msg()->node("convention") : nullptr;
    m_table->m_convention()->m_xml(rules);
    if (!rules) return;
    answered("state_adapter_apply_convention");
    askContext();
}

void TableAdapter::receiveMsgContext(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgContext");
    if (!request) return;
    const auto game = m_game;
    // An answer without a table is as useless as an error. It is reported with the code 1, while a
    // real error keeps its own code.
    if (request->isError() || !request->msg() || !request->msg()->node("table")) {
        m_adapterMachine.goToState("state_adapter_error");
        return game->rootError(request->isError() ? request->error() : 1);
    }
    answered("state_adapter_context");
    // The commands have to be listened to before a seat is asked for below, since onCommand()
    // keeps those that arrive during the request.
    listenToTable();
    if (parseTableData(request->msg())) {
        if (!waits()) logErr("receiveMsgContext  We have to be a waiters!");
        // delState() tells whether the mark was there. Only a game that was told of
        // rootCreatorEnter() hears of the end, with 0 for no error.
        if (m_connectionMachine.delState("state_user_creator_enter")) {
            m_connectionMachine.addState("state_user_creator_leave");
            game->rootCreatorLeave(0);
        } else if (m_connectionMachine.delState("state_user_non_creator_enter")) {
            m_connectionMachine.addState("state_user_non_creator_leave");
        }
        // Only with the first intention does the game let the player choose a seat. It becomes a
        // chooser before rootWaiterEnter(), so that gameNotification() already lets events
        // through. The other intentions ask the server at once.
        switch (m_intention) {
            case playerPlaceDefaultSelectIntention:
                m_connectionMachine.delState("state_user_creator_leave");
                m_connectionMachine.delState("state_user_non_creator_leave");
                m_connectionMachine.addState("state_user_chooser_enter");
                return game->rootWaiterEnter(0, m_table, tableData());
            case playerPlaceAutoSelectIntention: return gamePlayerEnterToPlace(-1);
            case playerPlaceReservedSelectIntention: return gamePlayerEnterToPlace(m_table->m_wantToPlayOnPlace);
            case watcherIntention: return gameWatcherEnter();
            default: return;
        }
    }
    // The player is back, for example after a lost connection, and plays or watches as before.
    m_intention = 0;
    if (plays())
        game->rootPlayerEnter(0, m_table, lastPlace(m_selfId), tableData());
    else if (watches())
        game->rootWatcherEnter(0, m_table, tableData());
    // The role and `dropped_` are tested again, since the game may have left the table during
    // rootPlayerEnter().
    if (plays() && !dropped_) resumeTurn(request->msg()->node("table"));
    sendTableStatus();
}

/// Returns false if the server gives a returning player their former role at the table.
bool TableAdapter::parseTableData(const ZQDataPtr& answer) {
    const ZQDataPtr table = answer ? answer->node("table") : nullptr;
    // Without a table nothing changes, and the player doesn't count as returning. becomePlayer()
    // relies on this for answers that contain only the user.
    if (!table) return true;
    // Must come before both reads of the users, since it may change their seats.
    arrange(table->node("users"));
    m_table->updateTableModelByXmlData(table);
    updateUsers(table->node("users"));
    for (const auto& place : m_table->m_places) {
        // If the game sets the clocks itself, they are left alone here. Otherwise the limits come
        // from the table, so it must have been read already.
        if (!serverKeepsClocks()) break;
        place->clearAllTimers();
        place->setUpTurnTimerAndGameTimer(m_table->m_turnTime, m_table->m_gameTime);
    }
    const bool back = table->attrBool("replace");
    if (back && m_table->playerById(m_selfId))
        m_connectionMachine.goToState("state_user_player_enter");
    else if (back && m_table->watcherById(m_selfId))
        m_connectionMachine.goToState("state_user_watcher_enter");
    // The role must be settled by now, because resume() asks plays(). For the same reason
    // becomePlayer() and becomeWatcher() set their role before they call this method.
    resume(table->attr("game.state").value_or(""), back);
    return !back;
}

/// The game runs if the server says so. It also runs if nobody else plays, since not every server tells the first
/// player.
void TableAdapter::resume(const std::string& state, bool) {
    const auto& places = m_table->m_places;
    // Free seats have no user and don't count. With the player and free seats only, this is true;
    // one other user makes it false. A watcher is never the first, whatever the seats hold.
    const bool first = plays() && std::none_of(places.begin(), places.end(), [this](const auto& place) {
                           return place->m_user && place->m_user->m_id() != m_selfId;
                       });
    // The added ";" make the search match whole words at either end too. "round_run" becomes
    // ";round_run;" and is found, while "no_round_run" isn't. An empty state matches nothing.
    if (first || (";" + state + ";").find(";round_run;") != std::string::npos)
        m_adapterMachine.goToStateWithoutAction("state_adapter_game_run");
}

// The rules come before the table, and are left out if none are known.
ZQDataPtr TableAdapter::tableData() const {
    const auto data = zqData("table_data");
    if (const auto rules = m_table->m_convention()->m_xml()) data->nodeAdd(rules);
    data->nodeAdd(m_table->toXmlFull());
    return data;
}

std::shared_ptr<ZQMPlace> TableAdapter::lastPlace(std::int32_t uid) const {
    return m_table->lastPlaceForPlayerWithId(uid);
}

void TableAdapter::askForSeat(const char* message, const char* state, const ZQDataPtr& data, Answer answer) {
    asking_ = true;
    // Both notes must be taken before goToState() below changes the state. isTurn() reads them
    // while the request is open, and seatRefused() restores the state from them.
    ran_ = m_adapterMachine.findState("state_adapter_game_run");
    offered_ = m_adapterMachine.findState("state_adapter_turn_offer");
    m_adapterMachine.goToState(state);
    send(message, data, answer);
}

// A `pid` of -1 names no particular seat. The server expects the seat under "place.pid" from a
// waiter but under "place.id" from a watcher. Nothing is sent if the player already plays, if
// another change is under way, or if a waiter meant to watch.
void TableAdapter::gamePlayerEnterToPlace(std::int32_t pid) {
    if (dropped_ || !m_table || plays() || asking_) return;
    const auto data = zqData("data");
    if (waits() && m_intention != watcherIntention) {
        data->attrAdd("place.pid", pid);
        askForSeat("waiter_to_player", "state_adapter_waiter_to_player", data, &TableAdapter::receiveMsgWaiterToPlayer);
    } else if (watches()) {
        data->attrAdd("place.id", pid);
        askForSeat("watcher_to_player", "state_adapter_watcher_to_player", data,
                   &TableAdapter::receiveMsgWatcherToPlayer);
    }
}

// A waiter must have chosen to watch before, whereas a player may ask at any time that no other
// change is under way.
void TableAdapter::gameWatcherEnter() {
    if (dropped_ || !m_table || watches() || asking_) return;
    if (waits() && m_intention == watcherIntention)
        askForSeat("waiter_to_watcher", "state_adapter_waiter_to_watcher", zqData("data"),
                   &TableAdapter::receiveMsgWaiterToWatcher);
    else if (plays())
        askForSeat("player_to_watcher", "state_adapter_player_to_watcher", zqData("data"),
                   &TableAdapter::receiveMsgPlayerToWatcher);
}

/// Restores the running game and the offered turn as they were before the player asked.
void TableAdapter::seatRefused(std::int64_t error, const char* name) {
    // Has to be cleared first, since handleKept() handles nothing while it is set.
    asking_ = false;
    if (ran_) {
        m_adapterMachine.goToStateWithoutAction("state_adapter_game_run");
        if (offered_) m_adapterMachine.addStateWithoutAction("state_adapter_turn_offer");
        m_adapterMachine.addState("state_adapter_error");
    } else {
        m_adapterMachine.goToState("state_adapter_error");
    }
    logErr(fmt::format("{} {}", name, error));
    // A refusal brings no newer table, so all kept commands still count.
    handleKept(0);
}

void TableAdapter::becomePlayer(const ZQSessionRequest& request) {
    m_connectionMachine.goToState("state_user_player_enter");
    m_intention = 0;
    asking_ = false;
    const auto game = m_game;
    parseTableData(request.msg());
    // Some answers contain the new player only, without the table. Commands that came before such an answer still
    // count.
    const ZQDataPtr user = request.msg() ? request.msg()->node("user") : nullptr;
    // The game isn't told of its own player by playerAdd(); it learns of the seat from
    // rootPlayerEnter() below.
    if (user) playerAdd(user);
    // The next "Play now" in this room leads to the saved table; slot machines have no rooms. Tables that the player
    // only watches aren't saved.
    if (!ZQConfig::isTunnelGame(m_table->m_handle())) m_table->saveTableToFile();
    game->rootPlayerEnter(0, m_table, lastPlace(m_selfId), tableData());
    // The game may have left the table during rootPlayerEnter(), and then there is nothing to make
    // ready.
    if (dropped_) return;
    // Added rather than gone to, so that a game which parseTableData() or playerAdd() found
    // running goes on running.
    m_adapterMachine.addState("state_adapter_game_ready");
    send("game_ready", nullptr, &TableAdapter::receiveMsgGameReady);
    handleKept(user ? 0 : request.m_timeMsg);
}

// Leaves the kept commands to the callers, since only an answer has a time to compare them with.
// receiveCmdPlayerToWatcher() passes a command here instead.
void TableAdapter::becomeWatcher(const ZQDataPtr& answer) {
    m_connectionMachine.goToState("state_user_watcher_enter");
    m_intention = 0;
    asking_ = false;
    const auto game = m_game;
    parseTableData(answer);
    game->rootWatcherEnter(0, m_table, tableData());
}

void TableAdapter::receiveMsgWaiterToPlayer(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgWaiterToPlayer");
    if (!request) return;
    // The copy is needed because seatRefused() handles kept commands and may even begin the game
    // anew, while the refusal still has to reach the game that asked.
    const auto game = m_game;
    // Must be read before becomePlayer() changes the role. A game that let the player choose a
    // seat has to hear that the choice is over, or that it failed, through rootWaiterLeave();
    // another one gets a failure through rootPlayerEnter().
    const bool chooses = m_connectionMachine.findState("state_user_chooser_enter");
    if (request->isError()) {
        seatRefused(request->error(), "waiter_to_player");
        return chooses ? game->rootWaiterLeave(request->error())
                       : game->rootPlayerEnter(request->error(), m_table, lastPlace(m_selfId), nullptr);
    }
    answered("state_adapter_waiter_to_player");
    if (chooses) game->rootWaiterLeave(0);
    becomePlayer(*request);
}

void TableAdapter::receiveMsgWatcherToPlayer(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgWatcherToPlayer");
    if (!request) return;
    const auto game = m_game;
    if (request->isError()) {
        seatRefused(request->error(), "watcher_to_player");
        return game->rootWatcherLeave(request->error());
    }
    answered("state_adapter_watcher_to_player");
    engine::input().blockAfterLateAnswer();  // a second press on the free seat must not place a bet
    // The game leaves the old role before it enters the new one. After a refusal it gets the error
    // through this same call and the player goes on watching.
    game->rootWatcherLeave(0);
    becomePlayer(*request);
}

void TableAdapter::receiveMsgWaiterToWatcher(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgWaiterToWatcher");
    if (!request) return;
    const auto game = m_game;
    const bool chooses = m_connectionMachine.findState("state_user_chooser_enter");
    if (request->isError()) {
        seatRefused(request->error(), "waiter_to_watcher");
        return chooses ? game->rootWaiterLeave(request->error())
                       : game->rootWatcherEnter(request->error(), m_table, nullptr);
    }
    answered("state_adapter_waiter_to_watcher");
    if (chooses) game->rootWaiterLeave(0);
    becomeWatcher(request->msg());
    // Commands older than the answer are dropped here, because its table already includes them.
    handleKept(request->m_timeMsg);
}

void TableAdapter::receiveMsgPlayerToWatcher(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgPlayerToWatcher");
    if (!request) return;
    const auto game = m_game;
    if (request->isError()) {
        seatRefused(request->error(), "player_to_watcher");
        return game->rootPlayerLeave(request->error());
    }
    answered("state_adapter_player_to_watcher");
    game->rootPlayerLeave(0);
    becomeWatcher(request->msg());
    handleKept(request->m_timeMsg);
}

// Success only completes the waiting state. A refusal is passed to notReady(), where kinds of
// tables may differ.
void TableAdapter::receiveMsgGameReady(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgGameReady");
    if (!request) return;
    if (request->isOk()) return answered("state_adapter_game_ready");
    m_adapterMachine.addState("state_adapter_error");
    notReady(request->error());
}

void TableAdapter::notReady(std::int64_t error) {
    m_game->rootError(error);
}

void TableAdapter::sendTableStatus() {
    const auto data = zqData("data");
    data->attrAdd("table.id", tableId());
    data->attrAdd("table.room", roomId());
    data->attrAdd("table.handle", handle());
    // Goes past send(), which would put the table's path before the message, whereas this one is
    // for the lobby.
    ZQApplication::app()->session()->sendServer("/lobby/table_status", data, this, &TableAdapter::onTableStatus);
}

// Doesn't use answer(), so the status is also taken while the game sleeps. A failed answer leaves
// the former status in place.
void TableAdapter::onTableStatus(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    if (!m_table) return logErr("m_table == null!");
    if (!request || request->isError() || !request->msg() || request->msg()->isNode("error")) return;
    m_table->m_status = request->msg()->attr("table.status").value_or("");
    eventSend("event/table/status", m_table);
}

}  // namespace ZQ::Game
