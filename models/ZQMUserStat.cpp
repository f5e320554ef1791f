/*
 * Keeps a player's results in a game, either read whole from data or advanced by one finished
 * game. The two update() functions code the result differently: one goes by its sign, the other by
 * the Result values. Both mark the record as changed and tell the owner's listeners through
 * announce().
 */
#include "models/ZQMUserStat.h"

#include "app/ZQConfig.h"
#include "core/ZQData.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"

namespace ZQ::Models {

std::shared_ptr<ZQMUserStat> ZQMUserStat::zqStat(std::int32_t userId, std::int32_t gameId) {
    auto stat = std::make_shared<ZQMUserStat>();
    stat->m_userId = userId;
    stat->m_gameId = gameId;
    return stat;
}

std::map<std::int32_t, std::shared_ptr<ZQMUserStat>> ZQMUserStat::zqStats(std::int32_t userId) {
    std::map<std::int32_t, std::shared_ptr<ZQMUserStat>> stats;
    // A handle whose game id is 0 gets no record.
    for (const std::string& handle : ZQStorage::games())
        if (const std::int32_t game = ZQConfig::gameId(handle)) stats[game] = zqStat(userId, game);
    return stats;
}

void ZQMUserStat::read(const ZQData& game, std::string_view rate) {
    // Replaces the values without setting m_change or sending the event, unlike update().
    m_rate = game.attrDouble(rate);
    m_exp = game.attrDouble("exp");
    m_profit = game.attrDouble("profit");
    m_win = game.attrInt("win");
    m_draw = game.attrInt("draw");
    m_lose = game.attrInt("loss");
}

void ZQMUserStat::update(std::int32_t result, double rate, double profit) {
    // The conditional yields the counter itself, so ++ raises exactly one of the three: -1 counts
    // as lost.
    ++(result < 0 ? m_lose : result > 0 ? m_win : m_draw);
    m_rate = rate;
    m_profit += profit;
    m_change = true;
    announce();
}

void ZQMUserStat::update(const ZQDataPtr& data) {
    const std::int32_t game = data ? data->attrInt("game_id") : 0;
    // Null data was turned into game 0 above, so it ends here before it is read.
    if (game < 1 || (m_id() > 0 && game != m_id())) return;
    const std::int32_t result = data->attrInt("result");
    // A result outside the three codes counts nothing, but the rate below is still taken over.
    for (const auto& [code, count] : {std::pair{resultWin, &m_win}, {resultDraw, &m_draw}, {resultLose, &m_lose}}) {
        if (result != code) continue;
        ++*count;
        m_change = true;
    }
    const double rate = data->isAttr("rating_user") ? data->attrDouble("rating_user") : m_rate;
    // Or-ed in, so that an unchanged rate doesn't wipe out a result just counted or an earlier
    // change not yet cleared.
    m_change |= rate != m_rate;
    m_rate = rate;
    if (m_change) announce();
}

void ZQMUserStat::announce() {
    const auto owner = ZQMUser::zqUser(m_userId);
    owner->eventSend(owner->eventStat(), owner);
}

}  // namespace ZQ::Models
