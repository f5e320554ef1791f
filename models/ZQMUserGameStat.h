#pragma once
#include <map>

#include "engine/WeakRef.h"
#include "models/Day.h"
#include "models/Stored.h"

namespace ZQ::Models {

class ZQMUser;

/// How a player fared against one opponent: the values that a single game and all games together have.
class Rivalry : public Stored {
public:
    using Stored::Stored;

    /// "yyyy-MM-dd"
    const std::string& m_lastGame() const { return lastGame_; }
    void m_lastGame(std::string_view day) { readDay(lastGame_, day); }

    std::int32_t m_gameCount = 0;
    double m_score = 0, m_scoreUser = 0;
    std::int32_t m_power = 0, m_powerUser = 0;
    std::int64_t m_balance = 0;

protected:
    std::string lastGame_ = firstDay;
};

/// One game.
class ZQMUserGameStatElement : public Rivalry {
public:
    static std::shared_ptr<ZQMUserGameStatElement> zqGameStat(const std::shared_ptr<ZQMUser>& user = nullptr,
                                                              std::int32_t gameId = 0);
    /// Negative when the first goes before the second.
    static std::int32_t Compare(const ZQMUserGameStatElement& a, const ZQMUserGameStatElement& b);

    engine::WeakRef<ZQMUser> m_user;
    std::int32_t m_gameId = 0;
};

/// All games; its id is the opponent's.
class ZQMUserGameStat : public Rivalry {
public:
    using Rivalry::Rivalry;
    static std::shared_ptr<ZQMUserGameStat> game() { return std::make_shared<ZQMUserGameStat>(); }
    /// The record that the user already has, else a new one that is not stored.
    static std::shared_ptr<ZQMUserGameStat> zqGame(const std::shared_ptr<ZQMUser>& user, std::int32_t userWith);

    void clear();
    void gameAdd(const std::shared_ptr<ZQMUserGameStatElement>& g);
    /// By the score in one game, or with 0 in all.
    static std::int32_t Compare(const ZQMUserGameStat& a, const ZQMUserGameStat& b, std::int32_t game);

    engine::WeakRef<ZQMUser> m_user, m_userWith;
    std::map<std::int32_t, std::shared_ptr<ZQMUserGameStatElement>> m_games;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMUserGameStat;
using ZQ::Models::ZQMUserGameStatElement;
