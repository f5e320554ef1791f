/*
 * Makes empty histories and rows for single players, and orders those rows by profit.
 */
#include "models/ZQMUserHistory.h"

#include "models/ZQMUser.h"

namespace ZQ::Models {

std::shared_ptr<ZQMUserHistory> ZQMUserHistory::zqHistory(std::int32_t userId, std::int32_t gameId) {
    auto history = std::make_shared<ZQMUserHistory>();
    history->m_userId = userId;
    history->m_gameId = gameId;
    return history;
}

std::shared_ptr<ZQMUserHistoryAlt> ZQMUserHistoryAlt::zqHistory(const engine::WeakRef<ZQMUser>& user) {
    auto row = std::make_shared<ZQMUserHistoryAlt>();
    row->m_user = user;
    return row;
}

std::int32_t ZQMUserHistoryAlt::Compare(const ZQMUserHistoryAlt& a, const ZQMUserHistoryAlt& b) {
    // Compares instead of returning the difference, since 0.4 would be cut to 0 as a whole number
    // and pass for a tie.
    return a.m_profit > b.m_profit ? -1 : a.m_profit < b.m_profit ? 1 : 0;
}

}  // namespace ZQ::Models
