// The server's commands at a joined table, and the player's moves.
#include "game/adapters/TableAdapter.h"
#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"

namespace ZQ::Game {

// Takes the server's commands for the table, brings the model up to date and tells the game, and
// sends the player's moves the other way. onCommand() hands a command to handle(), which finds its
// handler by path, or keeps it while a change of seat is being asked for; handleKept() then works
// through the queue. Handlers update the model even when gameNotification() keeps the event from
// the game. A move needs an open offer: offerTo() counts and opens it, sendInTurn() notes the
// count in `moves_`, and receiveMsgTurnMake() closes the offer only if the count is still the
// same.
std::string TableAdapter::supportName(std::string name, std::string_view path) {
    bool begins = true;
    for (const char c : path.substr(path.rfind('/') + 1)) {
        if (c != '_') name += begins ? static_cast<char>(std::toupper(c)) : c;
        begins = c == '_';
    }
    return name;
}

// Needs `m_table`, whose path is part of the key of each command.
void TableAdapter::listenToTable() {
    listen("table_update", &TableAdapter::receiveCmdTableUpdate);
    listen("player_to_watcher", &TableAdapter::receiveCmdPlayerToWatcher);
    listen("turn_offer", &TableAdapter::receiveCmdTurnOffer);
    listen("turn_make", &TableAdapter::receiveCmdTurnMake);
    listenMore();
}

void TableAdapter::onCommand(ZQEvent& e) {
    // Shares the request instead of pointing to it, since a kept command outlives this event.
    const auto request = e.m_data.share<ZQSessionRequest>();
    if (!m_game || !request || !request->m_cmd || !request->m_cmd->isName("cmd_stc")) return;
    if (asking_)
        kept_.push_back(request);
    else
        handle(*request);
}

void TableAdapter::handle(const ZQSessionRequest& command) {
    // Keeps the adapter alive until the handler returns, even if the game leaves the table
    // meanwhile and its owner lets go of the adapter.
    const auto self = shared_from_this();
    const auto handler = commands_.find(command.path().value_or(""));
    if (handler == commands_.end() || !m_game) return;
    logMsg(fmt::format("{} {}", supportName("receiveCmd", handler->first), command.m_cmd->toPrettyString()));
    (this->*handler->second)(command);
}

void TableAdapter::handleKept(std::int64_t since) {
    if (beginsAnew()) return;
    // Tested again for each command, since the one before may have led to a new request for a seat
    // or to leaving. What remains then stays in the queue.
    while (!kept_.empty() && !asking_ && !dropped_) {
        const auto command = kept_.front();
        kept_.pop_front();
        // With `since` at 500, a command from 480 is dropped, while those from 500 and 520 are
        // handled.
        if (since == 0 || command->m_timeMsg >= since) handle(*command);
    }
}

void TableAdapter::updateUsers(const ZQDataPtr& users) {
    if (users) m_table->updateUsersDataByXmlDataWithTimeUpdate(users, serverKeepsClocks());
}

// False for a waiter who isn't choosing a seat: the game hasn't entered the table yet and gets all
// that happened before with the table's data when it does.
bool TableAdapter::gameNotification() const {
    if (m_connectionMachine.findState("state_user_chooser_enter") || plays() || watches()) return true;
    logMsg("gameNotification We will not notify the game about this event!");
    return false;
}

void TableAdapter::receiveCmdTableUpdate(const ZQSessionRequest& command) {
    using Change = std::shared_ptr<ZQMUser> (ZQMTable::*)(std::int32_t);
    using Report = void (ZQAGame::*)(const std::shared_ptr<ZQMUser>&);
    // Pairs the name of an entry with the change to the model and the call that reports it.
    // Players aren't listed, since they go through virtual methods.
    static constexpr struct {
        const char *name, *logged;
        Change change;
        Report report;
    } kinds[] = {{"waiter_add", "waiterAdd WAITER_ADD", &ZQMTable::waiterAdd, &ZQAGame::rootWaiterAdd},
                 {"waiter_del", "waiterDel WAITER_DEL", &ZQMTable::waiterDel, &ZQAGame::rootWaiterDel},
                 {"watcher_add", "watcherAdd WATCHER_ADD", &ZQMTable::watcherAdd, &ZQAGame::rootWatcherAdd},
                 {"watcher_del", "watcherDel WATCHER_DEL", &ZQMTable::watcherDel, &ZQAGame::rootWatcherDel}};
    bool seats = false;
    // `m_game` is tested for each entry, because a report may make the game end.
    for (std::int32_t i = 0; i < command.m_cmd->nodeCount() && m_game; ++i) {
        const ZQDataPtr entry = command.m_cmd->node(i), user = entry->node("user");
        if (!user) continue;
        const std::int32_t id = user->attrInt("id");
        if (entry->isName("player_add") || entry->isName("player_del")) {
            seats = true;
            entry->isName("player_add") ? playerAdd(user) : playerDel(user);
            continue;
        }
        for (const auto& kind : kinds) {
            if (!entry->isName(kind.name)) continue;
            logMsg(fmt::format("{} user - {}", kind.logged, id));
            const auto somebody = ((*m_table).*kind.change)(id);
            // The player's own changes aren't reported, since the game hears of those through the
            // answers to its requests.
            if (somebody && id != m_selfId && gameNotification()) ((*m_game).*kind.report)(somebody);
        }
    }
    // Asked once for the whole command, and only if a seat was taken or left. Waiters and watchers
    // don't count.
    if (seats && m_game) sendTableStatus();
}

void TableAdapter::playerAdd(const ZQDataPtr& user) {
    const auto seats = ZQCommon::stringToArray(user->attr("places").value_or(""), ",");
    // Of several seats the last is taken: "2,5" gives seat 5. Without a seat the entry is ignored.
    const auto seat = seats.empty() ? nullptr : place(ZQCommon::stringToInt(seats.back()));
    if (!seat) return;
    const std::int32_t id = user->attrInt("id");
    // Must come before the user is seated, since afterwards the table no longer counts as empty.
    if (m_table->m_placeOccupied == 0) m_adapterMachine.goToStateWithoutAction("state_adapter_game_run");
    logMsg(fmt::format("playerAdd PLAYER_ADD user - {}, to place - {}", id, seat->m_id()));
    seat->m_running = false;
    m_table->playerAdd(id, seat->m_id());
    m_table->updateUserDataByXmlDataWithTimeUpdate(user, false);
    if (id != m_selfId && gameNotification()) m_game->rootPlayerAddToPlace(seat, nullptr);
}

void TableAdapter::playerDel(const ZQDataPtr& user) {
    const std::int32_t id = user->attrInt("id");
    const auto seat = lastPlace(id);
    if (!seat) return;
    logMsg(fmt::format("playerDel PLAYER_DEL user - {}, from place - {}", id, seat->m_id()));
    seat->m_running = false;
    // The game is told while the user still sits there, so that it can see who leaves. playerAdd()
    // reports after the change instead.
    if (id != m_selfId && gameNotification()) m_game->rootPlayerDelFromPlace(seat, nullptr);
    m_table->playerDelFromPlace(id, seat);
    if (m_table->m_placeOccupied < 1) m_adapterMachine.goToStateWithoutAction(emptyState());
}

// Here the server moves the player without being asked. The command takes the place of an answer,
// and its table is read in the same way.
void TableAdapter::receiveCmdPlayerToWatcher(const ZQSessionRequest& command) {
    if (!plays()) logErr("receiveCmdPlayerToWatcher  I'am not a player!");
    const auto game = m_game;
    game->rootPlayerLeave(0);
    becomeWatcher(command.m_cmd);
}

std::shared_ptr<ZQMPlace> TableAdapter::offerTo(const ZQDataPtr& user) {
    const std::int32_t id = user->attrInt("id");
    m_table->updateUserDataByXmlDataWithTimeUpdate(user, true);
    auto seat = lastPlace(id);
    if (!seat) return seat;
    logMsg(fmt::format("turnOfferForUserWithData place = {}", seat->m_id()));
    seat->m_running = true;
    if (id == m_selfId) {
        // The new count makes the answers to earlier moves too old to close this offer. The state
        // is then taken off and added afresh, in case the former offer was still open.
        ++offer_;
        closeTurn();
        m_adapterMachine.addState("state_adapter_turn_offer");
    }
    return seat;
}

void TableAdapter::receiveCmdTurnOffer(const ZQSessionRequest& command) {
    if (const ZQDataPtr user = command.m_cmd->node("user")) {
        const auto seat = offerTo(user);
        // If the user has no seat, only the model is updated.
        if (auto* game = turns(); game && seat) game->rootTurnOffer(command.m_cmd, seat);
        return;
    }
    offerToAll(command.m_cmd);
}

void TableAdapter::offerToAll(const ZQDataPtr& offer) {
    const ZQDataPtr users = offer->node("users");
    if (!users) return logErr("receiveCmdTurnOffer empty turn_offer packet!");
    TurnGame::Places places;
    // A user without a seat gets a null entry, since games pair seats and users by their index.
    for (std::int32_t i = 0; i < users->nodeCount(); ++i) places.push_back(offerTo(users->node(i)));
    // Called after the loop, so that the game finds all the offered seats already running.
    if (auto* game = turns()) game->rootTurnOffers(offer, places);
}

/// While the player waits for the answer to a change of seat, the turn from before counts: a player who asks to watch
/// can move until the server agrees.
bool TableAdapter::isTurn() const {
    return asking_ ? ran_ && offered_
                   : m_adapterMachine.checkState("state_adapter_game_run") &&
                         m_adapterMachine.findState("state_adapter_turn_offer");
}

void TableAdapter::closeTurn() {
    m_adapterMachine.delState("state_adapter_turn_offer");
    // Also cleared for the time when a change of seat is being asked for. Otherwise isTurn() would
    // still allow a move, and seatRefused() would bring back a turn that is already used up.
    offered_ = false;
}

bool TableAdapter::sendInTurn(const char* command, const ZQDataPtr& tree, const char* name) {
    if (!tree || !plays() || !isTurn()) return false;
    const bool move = std::string_view(command) == "turn_make";
    if (!tree->isName(name))
        logErr(fmt::format("{} only data with '{}' name is allowed!", supportName("game", command), name));
    const auto data = zqData("data");
    data->nodeAdd(tree);
    // Noted before sending, so that the answer finds it. Requests about boxes aren't noted, as
    // they don't use up the turn.
    if (move) moves_.push_back(offer_);
    send(command, data, move ? &TableAdapter::receiveMsgTurnMake : &TableAdapter::receiveMsgPlace);
    return true;
}

bool TableAdapter::gameTurnMake(const ZQDataPtr& turn) {
    return sendInTurn("turn_make", turn, "turn");
}

std::int64_t TableAdapter::turnError(const ZQSessionRequest& request) const {
    return request.error();
}

void TableAdapter::receiveMsgTurnMake(ZQEvent& e) {
    const auto* request = answer(e, "receiveMsgTurnMake");
    if (!request) return;
    // Answers are matched with the moves in the order of sending. If a move went out under offer 3
    // and offer 4 has come since, its answer finds 3 and leaves the turn open. A refused move is
    // taken from the queue too, but the turn stays open for another try.
    const std::int64_t offer = moves_.empty() ? offer_ : moves_.front();
    if (!moves_.empty()) moves_.pop_front();
    if (request->isOk()) {
        if (offer == offer_) closeTurn();
        return;
    }
    turnRefused(*request);
}

void TableAdapter::receiveMsgPlace(ZQEvent& e) {
    if (const auto* request = answer(e, "receiveMsgPlace"); request && request->isError()) turnRefused(*request);
}

void TableAdapter::turnRefused(const ZQSessionRequest& request) {
    // The element that the game sent, so that it learns which move was refused.
    const ZQDataPtr refused = request.m_cmd && request.m_cmd->nodeCount() ? request.m_cmd->node(0) : nullptr;
    // A refusal reaches the game through the same call as a move, but with an error code and the
    // player's own seat.
    if (auto* game = turns()) game->rootTurnMake(turnError(request), refused, lastPlace(m_selfId));
}

void TableAdapter::receiveCmdTurnMake(const ZQSessionRequest& command) {
    std::shared_ptr<ZQMPlace> moved;
    for (std::int32_t i = 0; i < command.m_cmd->nodeCount(); ++i) {
        const ZQDataPtr user = command.m_cmd->node(i);
        if (!user->isName("user")) continue;
        m_table->updateUserDataByXmlDataWithTimeUpdate(user, true);
        // Other users may be listed just for their new data. Only those with a turn have moved,
        // and only their clocks stop.
        if (!user->isNode("place.turn") && !user->isNode("turn")) continue;
        if (const auto seat = lastPlace(user->attrInt("id"))) {
            seat->m_running = false;
            moved = seat;
        }
    }
    logMsg(fmt::format("receiveCmdTurnMake place = {}", moved ? std::to_string(moved->m_id()) : ""));
    // The game gets the whole table as it is after the move. If several users moved, `moved` is
    // the last of them. The player's own offer isn't closed here but by the answer to their move.
    if (auto* game = turns()) tellMove(*game, m_table->toXml()->clone("data"), moved);
}

}  // namespace ZQ::Game
