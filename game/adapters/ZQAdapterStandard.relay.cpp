// The server's services for games whose rules run in the clients.
#include "game/adapters/ZQAdapterStandard.h"
#include "core/ZQData.h"
#include "game/adapters/ZQGameDistributed.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"

namespace ZQ::Game {

// Wraps the tree in two levels named "data". Attributes such as "data.id" belong to the inner
// level, and listenToRelay unpacks the same shape when it takes the first child of "data".
static ZQDataPtr packed(const ZQDataPtr& tree) {
    const auto data = zqData("data");
    data->nodeAdd("data")->nodeAdd(tree);
    return data;
}

void ZQAdapterStandard::gameSend(const ZQDataPtr& data, const ZQMUser& user) {
    if (dropped() || !plays()) return;
    const ZQDataPtr packet = packed(data);
    // The id names the one receiver. gameSendAll sends the same word without it, so the answers to
    // both share one queue and are matched in the order of sending.
    packet->attrAdd("data.id", user.m_id());
    ask("game", packet, [this](const ZQSessionRequest& request) {
        if (auto* game = distributed(); game && request.isError()) game->rootReceive(request.error(), nullptr);
    });
}

void ZQAdapterStandard::gameSendAll(const ZQDataPtr& data) {
    // Has no plays() check, unlike gameSend, so a user without a seat may call it too.
    if (dropped()) return;
    ask("game", packed(data), [this](const ZQSessionRequest& request) {
        if (auto* game = distributed(); game && request.isError()) game->rootReceive(request.error(), nullptr);
    });
}

void ZQAdapterStandard::gameSaveRecoverData(const ZQDataPtr& data) {
    if (!isGameRun() || !plays()) return;
    ask("save", packed(data), [this](const ZQSessionRequest& request) {
        // Only a failure is told from the answer, with 0 for the id. The id of saved data arrives
        // with the "save" command in listenToRelay.
        if (auto* game = distributed(); game && request.isError()) game->rootSaveRecoverData(request.error(), 0);
    });
}

void ZQAdapterStandard::gameLoadRecoverData() {
    if (!isGameRun()) return;
    ask("load", nullptr, [this](const ZQSessionRequest& request) {
        auto* game = distributed();
        if (!game) return;
        if (request.isError()) return game->rootLoadRecoverData(request.error(), nullptr);
        const ZQDataPtr msg = request.msg();
        // An empty answer clears m_data, so older saved data can't slip into the tree. The
        // assignment has to come before tableData(), which reads m_data.
        m_table->m_data = msg && msg->nodeCount() > 0 ? msg->node(0) : nullptr;
        game->rootLoadRecoverData(0, tableData());
    });
}

void ZQAdapterStandard::tellLuck(const ZQSessionRequest& request,
                                 void (ZQGameDistributedBase::*operation)(std::int64_t, const std::string&)) {
    auto* game = distributed();
    const ZQDataPtr data = request.msg() ? request.msg()->node("data") : nullptr;
    // An error reaches the game with an empty string if no data came with it. An answer with
    // neither an error nor data isn't passed on.
    if (game && (data || request.isError()))
        (game->*operation)(request.error(), data ? data->attr("array").value_or("") : "");
}

void ZQAdapterStandard::gameRandom(std::int32_t size, std::int32_t max) {
    if (dropped() || !plays()) return;
    const auto data = zqData("data");
    data->attrAdd("data.size", size);
    data->attrAdd("data.max", max);
    ask("random", data,
        [this](const ZQSessionRequest& request) { tellLuck(request, &ZQGameDistributedBase::rootRandom); });
}

void ZQAdapterStandard::gameShuffle(std::int32_t size) {
    if (dropped() || !plays()) return;
    const auto data = zqData("data");
    data->attrAdd("data.size", size);
    ask("shuffle", data,
        [this](const ZQSessionRequest& request) { tellLuck(request, &ZQGameDistributedBase::rootShuffle); });
}

// May be called only for a game that runs in the clients, as listenMore does: the handlers use
// distributed() without checking for null.
void ZQAdapterStandard::listenToRelay() {
    on("game", [this](const ZQDataPtr& command) {
        const ZQDataPtr data = command->node("data");
        if (data && data->nodeCount() > 0) distributed()->rootReceive(0, data->node(0));
    });
    on("save",
       [this](const ZQDataPtr& command) { distributed()->rootSaveRecoverData(0, command->attrInt("data.id")); });
}

// The seats' clocks.

bool ZQAdapterStandard::isAt(const std::shared_ptr<ZQMPlace>& place) const {
    // Compares the objects and not just the numbers: seat 3 of another table has the same id but
    // is a different object. `this->` is needed because the parameter hides the method.
    return !dropped() && place && this->place(place->m_id()) == place;
}

void ZQAdapterStandard::turnTimeIsUp(const std::shared_ptr<ZQMPlace>& place) {
    // Does nothing if the server runs the rules, since it then keeps the clocks as well.
    if (auto* game = distributed()) game->rootTurnTimeIsUpForPlace(place);
}
void ZQAdapterStandard::gameTimeIsUp(const std::shared_ptr<ZQMPlace>& place) {
    auto* game = distributed();
    if (!game) return;
    // The clock stops before the game is told, so a game that starts it again during the call
    // isn't overruled.
    place->m_running = false;
    game->rootGameTimeIsUpForPlace(place);
}

bool ZQAdapterStandard::gameSetUpTurnTimerAndGameTimer(std::int32_t turnTime, std::int32_t gameTime,
                                                       const std::shared_ptr<ZQMPlace>& place) {
    if (!isAt(place)) return false;
    place->setUpTurnTimerAndGameTimer(turnTime, gameTime);
    logMsg(fmt::format("gameSetUpTurnTimerAndGameTimer place - {} turnTime - {} gameTime - {}", place->m_id(), turnTime,
                       gameTime));
    return true;
}

bool ZQAdapterStandard::gameSetUpCurrentTurnTimerAndGameTimer(std::int32_t turnTime, std::int32_t gameTime,
                                                              const std::shared_ptr<ZQMPlace>& place) {
    if (!isAt(place)) return false;
    place->setUpCurrentTurnTimerAndGameTimer(turnTime, gameTime);
    logMsg(fmt::format("gameSetUpCurrentTurnTimerAndGameTimer place - {} turnTime - {} gameTime - {}", place->m_id(),
                       turnTime, gameTime));
    return true;
}

bool ZQAdapterStandard::gameStartTimerForPlace(const std::shared_ptr<ZQMPlace>& place) {
    if (!isGameRun() || !isAt(place)) return false;
    // Each start gives the full turn time. With a limit of 30 and 12 left, the seat starts from
    // 30, so a current turn time set before this call is lost. The game time isn't touched here.
    place->m_currentTurnTime(place->m_turnTime);
    place->m_running = true;
    logMsg(fmt::format("gameStartTimerForPlace place - {}", place->m_id()));
    return true;
}

// Needs no running game, unlike the start, and leaves the remaining times as they are.
void ZQAdapterStandard::gameStopTimerForPlace(const std::shared_ptr<ZQMPlace>& place) {
    if (!isAt(place)) return;
    place->m_running = false;
    logMsg(fmt::format("gameStopTimerForPlace place - {}", place->m_id()));
}

}  // namespace ZQ::Game
