#pragma once
#include <map>

#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

/// A player's results in one game. The logged-on player's records also have the rates from which on each star is given.
class ZQMUserStat : public ZQMObject {
public:
    enum Result : std::int32_t { resultWin = 1, resultDraw, resultLose };

    static std::shared_ptr<ZQMUserStat> zqStat(std::int32_t userId = 0, std::int32_t gameId = 0);
    /// An empty record for every game that the client knows, by game id.
    static std::map<std::int32_t, std::shared_ptr<ZQMUserStat>> zqStats(std::int32_t userId);
    /// `rate` is the name of the rate's attribute, which differs between the server's answers.
    void read(const ZQData& game, std::string_view rate);

    /// Counts a game: lost if `result` is below 0, a draw at 0, won above. Sends the owner's eventStat().
    void update(std::int32_t result, double rate, double profit);
    /// The same with what the server sends after a game.
    void update(const ZQDataPtr& data);

    std::int32_t m_userId = 0, m_gameId = 0;
    double m_rate = 0, m_exp = 0, m_profit = 0;
    std::int32_t m_win = 0, m_draw = 0, m_lose = 0;
    /// Thresholds of the stars 1 to 3 of each colour.
    std::map<std::int32_t, double> m_silver, m_gold;
    /// The game's top list.
    std::string m_top;
    /// Whether it has changed. Stays true until code that watches for changes clears it.
    bool m_change = false;

private:
    void announce();
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMUserStat;
