#include "game/adapters/ZQAdapterCasino.h"

#include "core/ZQData.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"

namespace ZQ::Game {

void ZQAdapterCasino::listenMore() {
    listen("change_state", &ZQAdapterCasino::receiveCmdChangeState);
    listen("place_join", &ZQAdapterCasino::receiveCmdPlaceJoin);
    listen("place_leave", &ZQAdapterCasino::receiveCmdPlaceLeave);
}

void ZQAdapterCasino::receiveCmdChangeState(const ZQSessionRequest& command) {
    updateUsers(command.m_cmd->node("users"));
    m_table->m_gameNode = command.m_cmd->node("game");
    for (const auto& place : m_table->m_places) place->m_running = false;
    closeTurn();
    if (auto* game = turns()) game->rootTurnMake(command.m_cmd);
}

void ZQAdapterCasino::receiveCmdPlaceJoin(const ZQSessionRequest& command) {
    const auto seat = place(command.m_cmd->attrInt("user.place.id"));
    if (!seat) return;
    m_table->playerAdd(command.m_cmd->attrInt("user.id"), seat->m_id());
    m_game->rootPlayerAddToPlace(seat, nullptr);
}

void ZQAdapterCasino::receiveCmdPlaceLeave(const ZQSessionRequest& command) {
    const auto seat = place(command.m_cmd->attrInt("user.place.id"));
    const std::int32_t user = command.m_cmd->attrInt("user.id");
    if (!seat || !seat->m_user || seat->m_user->m_id() != user) return;
    m_game->rootPlayerDelFromPlace(seat, nullptr);
    m_table->playerDelFromPlace(user, seat);
}

std::int64_t ZQAdapterCasino::turnError(const ZQSessionRequest& request) const {
    const std::int32_t code = request.m_msg ? request.m_msg->attrInt("error.id") : 0;
    return code ? code : request.error();
}

/// When a table is joined again, its data tell whether it is the player's turn, so they needn't wait for the next
/// offer. A side game waits for the offer, since its view appears a frame later.
void ZQAdapterSlot::resumeTurn(const ZQDataPtr& table) {
    if (table->isNode("users.user.place.turn")) offerToAll(table);
}

}  // namespace ZQ::Game
