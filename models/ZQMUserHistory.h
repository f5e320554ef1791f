#pragma once
#include <vector>

#include "core/ZQMObject.h"
#include "engine/WeakRef.h"

namespace ZQ::Models {

class ZQMUser;
class ZQMUserHistory;

/// A game that a player has played, with everybody at the table.
class ZQMUserGame : public ZQMObject {
public:
    engine::WeakRef<ZQMUserHistory> m_history;
    std::string m_logId;
    std::int32_t m_gameId = 0;
    /// When it began.
    std::string m_date, m_time;
    /// Whole chips.
    std::int64_t m_bet = 0, m_win = 0;
    /// 1 won, 2 a draw, 3 lost.
    std::int32_t m_result = 0;
    double m_rate_before = 0, m_rate_after = 0;
    std::vector<engine::WeakRef<ZQMUser>> m_users, m_winners;
};

/// A player's latest games: of one game, or of all if the game id is 0.
class ZQMUserHistory : public ZQMObject {
public:
    static std::shared_ptr<ZQMUserHistory> zqHistory(std::int32_t userId = 0, std::int32_t gameId = 0);

    std::int32_t m_userId = 0, m_gameId = 0;
    std::vector<std::shared_ptr<ZQMUserGame>> m_games;
};

/// The results of a history against one of the other players in it.
class ZQMUserHistoryAlt : public ZQMObject {
public:
    enum Result : std::int32_t { resultWin = 1, resultDraw, resultLose };

    static std::shared_ptr<ZQMUserHistoryAlt> zqHistory(const engine::WeakRef<ZQMUser>& user = nullptr);
    /// Negative if `a` goes before `b`: the higher profit comes first.
    static std::int32_t Compare(const ZQMUserHistoryAlt& a, const ZQMUserHistoryAlt& b);

    engine::WeakRef<ZQMUser> m_user;
    double m_profit = 0, m_rate = 0;
    std::int32_t m_win = 0, m_draw = 0, m_lose = 0;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMUserGame;
using ZQ::Models::ZQMUserHistory;
using ZQ::Models::ZQMUserHistoryAlt;
