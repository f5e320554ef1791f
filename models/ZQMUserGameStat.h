#pragma once
#include <map>

#include "engine/WeakRef.h"
#include "models/Day.h"
#include "models/Stored.h"

namespace ZQ::Models {

class ZQMUser;

/// A player's results against one opponent. Base of the results in a single game and in all games together.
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

/// The results in one game.
class ZQMUserGameStatElement : public Rivalry {
public:
    static std::shared_ptr<ZQMUserGameStatElement> zqGameStat(const std::shared_ptr<ZQMUser>& user = nullptr,
                                                              std::int32_t gameId = 0);
    /// Negative if `a` goes before `b`.
    static std::int32_t Compare(const ZQMUserGameStatElement& a, const ZQMUserGameStatElement& b);

    engine::WeakRef<ZQMUser> m_user;
    std::int32_t m_gameId = 0;
};

/// The results in all games. The id is the opponent's.
class ZQMUserGameStat : public Rivalry {
public:
    using Rivalry::Rivalry;
    static std::shared_ptr<ZQMUserGameStat> game() { return std::make_shared<ZQMUserGameStat>(); }
    /// The record that the user already has, else a new one that is not stored.
    static std::shared_ptr<ZQMUserGameStat> zqGame(const std::shared_ptr<ZQMUser>& user, std::int32_t userWith);

    void clear();
    void gameAdd(const std::shared_ptr<ZQMUserGameStatElement>& g);
    /// Compares the scores in one game, or in all games if `game` is 0.
    static std::int32_t Compare(const ZQMUserGameStat& a, const ZQMUserGameStat& b, std::int32_t game);

    engine::WeakRef<ZQMUser> m_user, m_userWith;
    std::map<std::int32_t, std::shared_ptr<ZQMUserGameStatElement>> m_games;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMUserGameStat;
using ZQ::Models::ZQMUserGameStatElement;
