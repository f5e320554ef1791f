#pragma once
#include "social/profiles/RecordRow.h"

namespace ZQ::Models {
class ZQMUserGame;
class ZQMUserGameStat;
class ZQMUserHistoryAlt;
class ZQMUserStat;
}  // namespace ZQ::Models

/// How a player fares in one game.
class ZQVStatCell : public RecordRow {
public:
    void setStat(const std::shared_ptr<ZQ::Models::ZQMUserStat>& stat, std::int32_t row);

    engine::WeakRef<engine::Text> m_win, m_draw, m_lose, m_rate;
};

/// How a player fared against another one, in one game or in all.
class ZQVGameStatCell : public RecordRow {
public:
    /// A game id of 0 stands for all; so does one that the two never played.
    void setStat(const std::shared_ptr<ZQ::Models::ZQMUserGameStat>& stat, std::int32_t row, std::int32_t gameId);

    engine::WeakRef<engine::Text> m_win, m_lose, m_power, m_games, m_rate;
};

/// A game that was played: when, for how much, with whom.
class ZQVHistoryCell : public RecordRow {
public:
    void setHistory(const std::shared_ptr<ZQ::Models::ZQMUserGame>& game, std::int32_t row);
    void onRetire() override;

    engine::WeakRef<engine::Text> m_date, m_time, m_bet, m_win, m_rate, m_rateWin, m_players;

private:
    void onUsers(ZQEvent& e);
    std::shared_ptr<ZQ::Models::ZQMUserGame> m_history;
};

/// The totals of a player's latest games against another player.
class ZQVHistoryAltCell : public RecordRow {
public:
    void setStat(const std::shared_ptr<ZQ::Models::ZQMUserHistoryAlt>& stat, std::int32_t row);

    engine::WeakRef<engine::Text> m_profit, m_win, m_draw, m_lose, m_rate;
};
