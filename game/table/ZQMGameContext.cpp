/*
 * Splits the server's tree for a table into per-seat player data and the game's part, then hands
 * over to doLoad(), which runs after both are set.
 */
#include "game/table/ZQMGameContext.h"

#include "core/ZQData.h"
#include "models/ZQMTable.h"

namespace ZQ::Game::Common {

void ZQMGameContext::load(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data) {
    m_data = data;
    m_table = table;
    m_dataUsers.clear();
    const ZQDataPtr body = data ? data->node("data") : nullptr;
    const ZQDataPtr users = body ? body->node("users") : nullptr;
    for (std::int32_t i = 0; users && i < users->nodeCount(); ++i) loadUser(users->node(i));
    m_dataGame = body ? body->node("game") : nullptr;
    doLoad(table, data);
}

void ZQMGameContext::loadUser(const ZQDataPtr& user) {
    m_dataUsers[user->attrInt("places")] = user;
}

// Entries hold the place node, not the user: a user with places 2 and 5 fills both keys.
void ZQMCasinoGameContext::loadUser(const ZQDataPtr& user) {
    for (std::int32_t i = 0; i < user->nodeCount(); ++i)
        if (const ZQDataPtr place = user->node(i); place->isName("place")) m_dataUsers[place->attrInt("id")] = place;
}

}  // namespace ZQ::Game::Common
