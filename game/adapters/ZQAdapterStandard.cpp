// Games from their offer to their end, rounds, and the players' seats.
#include "game/adapters/ZQAdapterStandard.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "game/adapters/ZQGameDistributed.h"
#include "models/ZQMConvention.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserStat.h"
#include "session/ZQSession.h"

namespace ZQ::Game {

namespace {
// Errors that end an offered game or round because a player left.
constexpr std::int64_t gameIsOff = 9100001, roundIsOff = 9100002;
}  // namespace

ZQAdapterStandard::ZQAdapterStandard(std::string handle) : TableAdapter(std::move(handle)) {
    // Registered under the same prefix that is(), add(), del() and go() put before a word, so a
    // new state has to be listed here in its short form.
    for (const char* state : {"game_offer", "game_accept", "round_offer", "round_accept", "round_run", "round_end",
                              "voting_in_progress", "game_end"})
        m_adapterMachine.addStableStateToLibrary(name(state));
}

// Gives null if there is no game or it is of another kind. Callbacks ask again when an answer
// arrives instead of keeping the pointer from the time of the request.
ZQGameDistributedBase* ZQAdapterStandard::distributed() const {
    return dynamic_cast<ZQGameDistributedBase*>(m_game.get());
}
ZQGameCentralizedBase* ZQAdapterStandard::centralized() const {
    return dynamic_cast<ZQGameCentralizedBase*>(m_game.get());
}

// With asked_ empty, an answer that comes late finds no callback in receiveMsg and is ignored.
// Commands have no effect either until on() registers their handlers again.
void ZQAdapterStandard::sleepGame() {
    asked_.clear();
    told_.clear();
    TableAdapter::sleepGame();
}

void ZQAdapterStandard::greeted(const ZQDataPtr& user) {
    latest_ = user->attr("game_version") == "1.2";
    // The games 16 and 80 keep the server's seat numbers.
    const std::int32_t game = user->attrInt("game_id");
    // Decides how all seat methods below behave, and needs m_game to be set to tell who runs the
    // rules. Game 16 gives false, a game in the clients gives false, and any other game gives
    // true.
    ordered_ = !distributed() && game != 16 && game != 80;
}

void ZQAdapterStandard::ask(const char* word, const ZQDataPtr& data, Heard heard) {
    // The callback is queued before the request is sent, so it is in place however soon the answer
    // comes. The key is the full path, because receiveMsg looks it up by the path of the request.
    asked_[path(word)].push_back(std::move(heard));
    send(word, data, static_cast<Answer>(&ZQAdapterStandard::receiveMsg));
}

void ZQAdapterStandard::receiveMsg(ZQEvent& e) {
    // The callback may release the last other reference to this adapter, so one is held until the
    // method returns.
    const auto self = shared_from_this();
    const auto* question = e.m_data.as<ZQSessionRequest>();
    const std::string path = question ? question->path().value_or("") : "";
    const auto* request = answer(e, supportName("receiveMsg", path));
    const auto asked = request ? asked_.find(path) : asked_.end();
    if (asked == asked_.end() || asked->second.empty()) return;
    // The callback leaves the queue before it runs: it may call ask() with the same word or
    // sleepGame(), which would change or destroy the entry that `asked` points to.
    const Heard heard = std::move(asked->second.front());
    asked->second.pop_front();
    heard(*request);
}

void ZQAdapterStandard::on(const char* word, Told told) {
    // There is one handler for a word, so registering a word again replaces the earlier handler.
    told_[path(word)] = std::move(told);
    listen(word, &ZQAdapterStandard::receiveCmd);
}

void ZQAdapterStandard::receiveCmd(const ZQSessionRequest& command) {
    if (const auto told = told_.find(command.path().value_or("")); told != told_.end()) {
        const Told act = told->second;  // the call may remove the handler
        act(command.m_cmd);
    }
}

// Reads the id inside the command's user node. The result may be null if that user has no seat
// here.
std::shared_ptr<ZQMPlace> ZQAdapterStandard::seatOf(const ZQDataPtr& command) const {
    return lastPlace(command->attrInt("user.id"));
}

// Seats.

void ZQAdapterStandard::gamePlayerEnterToPlace(std::int32_t pid) {
    if (ordered_)
        logMsg(fmt::format("gamePlayerEnterToPlace CHANGED user - {}, wanted place from - {} to - -1", m_selfId, pid));
    // When the server's order decides the seats, the wanted number is dropped and -1 goes to the
    // base class instead.
    TableAdapter::gamePlayerEnterToPlace(ordered_ ? -1 : pid);
}

// Replaces the server's seat numbers by the position in the list, counted from 1: the third user
// gets seat 3 even if the server wrote 5. Without ordered_ or without users the loop doesn't
// start.
void ZQAdapterStandard::arrange(const ZQDataPtr& users) {
    for (std::int32_t i = 0; ordered_ && users && i < users->nodeCount(); ++i) {
        const ZQDataPtr user = users->node(i);
        logMsg(fmt::format("parseTableData  CHANGED user - {}, place from - {} to - {}", user->attrInt("id"),
                           user->attr("places").value_or(""), i + 1));
        user->attrAdd("places", i + 1);
    }
}

// The state is a list of words split at semicolons, taken in turn. For "round_run;voting" a game
// run by the server goes to game_run and adds round_run, while a game in the clients goes to
// game_run and adds voting_in_progress. isRoundRun() needs both the running game and round_run,
// hence add() after go().
void ZQAdapterStandard::resume(const std::string& state, bool back) {
    if (!back) return;
    for (const std::string& word : ZQCommon::stringToArray(state, ";")) {
        if (word == "user_wait" || word == "game_wait") {
            if (plays()) go("game_ready");
        } else if (word == "round_wait" || word == "round_run") {
            if (plays()) m_table->saveTableToFile();
            go("game_run");
            if (word == "round_run" && !distributed()) add("round_run");
        } else if (word == "voting" && distributed()) {
            add("voting_in_progress");
        }
    }
}

// Games in the clients get the convention's rules and, only while a game runs, the saved data that
// gameLoadRecoverData puts into m_data. Either part may be absent from the tree.
ZQDataPtr ZQAdapterStandard::tableData() const {
    if (!distributed()) return TableAdapter::tableData();
    const auto data = zqData("table_data");
    if (const auto rules = m_table->m_convention()->m_xml()) data->nodeAdd(rules);
    if (isGameRun() && m_table->m_data) data->nodeAdd(m_table->m_data);
    return data;
}

void ZQAdapterStandard::playerAdd(const ZQDataPtr& user) {
    const auto seats = ZQCommon::stringToArray(user->attr("places").value_or(""), ",");
    // The attribute may list several seats, and the last one counts: "2,5" gives 5, and an empty
    // list gives 0.
    const std::int32_t sent = seats.empty() ? 0 : ZQCommon::stringToInt(seats.back());
    auto seat = place(sent);
    if (ordered_)
        for (std::int32_t pid = placeCount(); pid >= 1; --pid)
            if (!place(pid)->m_user) seat = place(pid);
    const std::int32_t id = user->attrInt("id");
    // With the server's seat numbers a player may hold several seats.
    if (!seat || (ordered_ ? lastPlace(id) != nullptr : seat->m_user != nullptr)) return;
    logMsg(fmt::format("playerAdd PLAYER_ADD user - {}, to place - {}", id, sent));
    if (ordered_)
        logMsg(fmt::format("playerAdd CHANGED user - {}, place from - {}, place to - {}", id, sent, seat->m_id()));
    seat->m_running = false;
    m_table->playerAdd(id, seat->m_id());
    m_table->updateUserDataByXmlDataWithTimeUpdate(user, false);
    // The game hears of the player only after the table holds both the seat and the user's data.
    // The user's own arrival isn't announced here.
    if (id != m_selfId && gameNotification()) m_game->rootPlayerAddToPlace(seat, nullptr);
}

void ZQAdapterStandard::playerDel(const ZQDataPtr& user) {
    const std::int32_t id = user->attrInt("id");
    const auto seat = lastPlace(id);
    if (!seat) return;
    logMsg(fmt::format("playerDel PLAYER_DEL user - {}, from place - {}", id, seat->m_id()));
    // The players behind the free seat move up.
    PlaceOrder order;
    const auto next = place(seat->m_id() + 1);
    // If nobody sits on the next seat, no one has to move up, and `order` stays empty as the sign
    // of that.
    if (ordered_ && next && next->m_user) {
        std::int32_t to = 0;
        // Maps old seats to new ones, with the freed seat going to the end. If seat 2 of 4 is
        // freed, the result is 1 to 1, 2 to 4, 3 to 2 and 4 to 3.
        for (std::int32_t pid = 1; pid <= placeCount(); ++pid) order[pid] = pid == seat->m_id() ? placeCount() : ++to;
    }
    seat->m_running = false;
    // Called while the seat still holds the player and the old numbers apply. The table then
    // removes the player first and renumbers second, since `seat` was found by its old number.
    if (id != m_selfId && gameNotification()) m_game->rootPlayerDelFromPlace(seat, order.empty() ? nullptr : &order);
    m_table->playerDelFromPlace(id, seat);
    if (!order.empty()) m_table->changeOrder(order);
    if (is("game_offer")) {
        go("game_ready");
        m_game->rootGameBegin(gameIsOff, nullptr);
    }
    // Both states have to go: a round_accept left behind would make gameRoundAccept refuse the
    // next offer.
    if (is("round_offer")) {
        del("round_offer");
        del("round_accept");
        m_game->rootRoundBegin(roundIsOff, nullptr);
    }
}

// Games.

void ZQAdapterStandard::listenMore() {
    on("game_offer", [this](const ZQDataPtr&) {
        add("game_offer");
        m_game->rootGameOffer(0);
    });
    on("game_accept", [this](const ZQDataPtr& command) { m_game->rootGameAccept(0, seatOf(command)); });
    on("game_begin", [this](const ZQDataPtr&) {
        m_table->saveTableToFile();
        go("game_run");
        if (auto* game = distributed()) return game->rootGameBegin(0, nullptr);
        m_game->rootGameBegin(0, nullptr);
    });
    on("game_end", [this](const ZQDataPtr& command) { endGame(command); });
    // The kind of game decides which commands are heard at all. The handlers for votes and relay
    // use distributed() without a check and rely on this branch.
    if (distributed()) {
        listenToVotes();
        listenToRelay();
    } else {
        listenToRounds();
        listenToOffers();
    }
}

void ZQAdapterStandard::gameAccept() {
    if (dropped() || !is("game_offer") || is("game_accept") || !plays()) return;
    // Set before the answer comes, so a second call is ignored meanwhile. An error takes the table
    // back to game_ready and is reported with the user's own seat.
    add("game_accept");
    ask("game_accept", nullptr, [this](const ZQSessionRequest& request) {
        if (request.isOk()) return;
        go("game_ready");
        m_game->rootGameAccept(request.error(), lastPlace(m_selfId));
    });
}

void ZQAdapterStandard::endGame(const ZQDataPtr& command) {
    clearCurrentTimers();
    go("game_end");
    const ZQDataPtr users = command->node("users");
    if (users) m_table->updateUsersDataByXmlDataWithTimeUpdate(users, false);
    // Sets each seat's current clocks back to the table's full limits after clearCurrentTimers().
    for (const auto& seat : m_table->m_places)
        seat->setUpCurrentTurnTimerAndGameTimer(m_table->m_turnTime, m_table->m_gameTime);
    for (std::int32_t i = 0; users && i < users->nodeCount(); ++i) {
        const ZQDataPtr user = users->node(i);
        const auto player = m_table->playerById(user->attrInt("id"));
        // No record is updated for a user who isn't at the table, or when m_gameId is zero or
        // less.
        const auto record = player && m_gameId > 0 ? player->stat(m_gameId) : nullptr;
        if (!record) continue;
        logMsg(fmt::format("receiveCmdGameEnd {} - {}", player->m_id(), record->uniqueName()));
        const std::string result = user->attr("result.result").value_or("");
        // A win counts 1 and a loss -1. Any other word, or a missing result, counts 0 like a draw.
        record->update(result == "win" ? 1 : result == "lose" ? -1 : 0, user->attrDouble("result.rate_after"), 0);
    }
    // Comes last so that the tree is built after the users and their records were updated.
    m_game->rootGameEnd(m_table->toXml());
}

// Rounds and turns.

void ZQAdapterStandard::listenToRounds() {
    on("round_offer", [this](const ZQDataPtr&) {
        del("round_end");
        add("round_offer");
        m_game->rootRoundOffer();
    });
    on("round_accept", [this](const ZQDataPtr& command) { m_game->rootRoundAccept(0, seatOf(command)); });
    on("round_decline", [this](const ZQDataPtr& command) {
        del("round_offer");
        del("round_accept");
        m_game->rootRoundDecline(0, seatOf(command));
    });
    // Used at both ends of a round, so that no seat's clock runs on from one round into the next.
    const auto stop = [this](const ZQDataPtr& command) {
        updateUsers(command->node("users"));
        for (const auto& seat : m_table->m_places) seat->m_running = false;
    };
    on("round_begin", [this, stop](const ZQDataPtr& command) {
        del("round_offer");
        del("round_accept");
        // round_end normally goes with the offer. Deleting it here too covers a round that begins
        // without one.
        del("round_end");
        add("round_run");
        stop(command);
        m_table->m_gameNode = command->node("game");
        m_game->rootRoundBegin(0, m_table->toXmlFull());
    });
    on("round_end", [this, stop](const ZQDataPtr& command) {
        del("round_run");
        closeTurn();
        add("round_end");
        stop(command);
        m_game->rootRoundEnd(m_table->toXml()->clone("data"));
    });
}

// Unlike gameAccept, an error removes only round_accept. The offer itself stays, so the player can
// accept again.
void ZQAdapterStandard::gameRoundAccept() {
    if (!isGameRun() || !is("round_offer") || is("round_accept") || !plays()) return;
    add("round_accept");
    ask("round_accept", nullptr, [this](const ZQSessionRequest& request) {
        if (request.isOk()) return;
        del("round_accept");
        m_game->rootRoundAccept(request.error(), lastPlace(m_selfId));
    });
}

void ZQAdapterStandard::gameRoundDecline() {
    if (!isGameRun() || !is("round_offer") || !plays()) return;
    // Sending leaves round_offer as it is; the server's round_decline command removes it. Only an
    // error is reported from the answer.
    ask("round_decline", nullptr, [this](const ZQSessionRequest& request) {
        if (request.isError()) m_game->rootRoundDecline(request.error(), lastPlace(m_selfId));
    });
}

bool ZQAdapterStandard::gameTurnMake(const ZQDataPtr& turn) {
    // Outside a round the move isn't passed on and the caller gets false.
    return isRoundRun() && TableAdapter::gameTurnMake(turn);
}

void ZQAdapterStandard::gameTurnOfferCancel(const std::shared_ptr<ZQMPlace>& place) {
    if (!isRoundRun() || !plays() || !isAt(place)) return;
    logMsg(fmt::format("turnOfferCancel place = {}", place->m_id()));
    place->m_running = false;
    // Another player's cancelled offer stops that seat's clock but leaves the user's own turn
    // open.
    if (place->m_user && place->m_user->m_id() == m_selfId) closeTurn();
    if (auto* game = centralized()) game->rootTurnOfferCancel(0, place);
}

}  // namespace ZQ::Game
