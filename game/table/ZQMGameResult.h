#pragma once
#include <string>
#include <vector>

#include "core/Names.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common {

/// How a game ended, a row for each player in the order in which they are shown.
class ZQMGameResult : public ZQMGameObject {
public:
    void add(std::shared_ptr<ZQMUser> user, std::int32_t cash, double rateAfter, double rateBefore, std::string result,
             std::string reason);

    std::int32_t count() const { return static_cast<std::int32_t>(m_users.size()); }
    const std::shared_ptr<ZQMUser>& user(std::int32_t i) const { return m_users.at(i); }
    /// The amount won, or lost if it is below zero, in hundredths of a chip.
    std::int32_t cash(std::int32_t i) const { return m_cashes.at(i); }
    double rateBefore(std::int32_t i) const { return m_ratesBefore.at(i); }
    double rateAfter(std::int32_t i) const { return m_ratesAfter.at(i); }
    const std::string& result(std::int32_t i) const { return m_results.at(i); }
    const std::string& reason(std::int32_t i) const { return m_reasons.at(i); }
    /// The key of the text for a player's result.
    std::string localizedResult(std::int32_t i) const;

    std::vector<std::shared_ptr<ZQMUser>> m_users;
    std::vector<std::int32_t> m_cashes;
    std::vector<double> m_ratesAfter, m_ratesBefore;
    std::vector<std::string> m_results, m_reasons;
    /// Whether the game goes on.
    bool m_isIntermediate = false;
};

class ZQMGameRoundResult : public ZQMGameObject {
public:
    static std::shared_ptr<ZQMGameRoundResult> result() { return std::make_shared<ZQMGameRoundResult>(); }
    void add(std::shared_ptr<ZQMUser> user, std::int32_t roundscore, std::string roundresult, std::int32_t gamescore,
             std::string gameresult);

    std::int32_t count() const { return static_cast<std::int32_t>(m_users.size()); }
    const std::shared_ptr<ZQMUser>& user(std::int32_t i) const { return m_users.at(i); }
    std::int32_t roundScore(std::int32_t i) const { return m_roundScores.at(i); }
    const std::string& roundResult(std::int32_t i) const { return m_roundResults.at(i); }
    std::int32_t gameScore(std::int32_t i) const { return m_gameScores.at(i); }
    const std::string& gameResult(std::int32_t i) const { return m_gameResults.at(i); }

    std::vector<std::shared_ptr<ZQMUser>> m_users;
    std::vector<std::int32_t> m_roundScores, m_gameScores;
    std::vector<std::string> m_roundResults, m_gameResults;
    bool m_isIntermediate = false;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQMGameResult;
using ZQ::Game::Common::ZQMGameRoundResult;
