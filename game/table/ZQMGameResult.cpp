/*
 * Appends rows to the results of a game or a round, and builds the text key for a player's game
 * result.
 */
#include "game/table/ZQMGameResult.h"

#include "engine/Utf8.h"
#include "models/ZQMUser.h"

namespace ZQ::Game::Common {

// Every list gets one entry per call, so index i means the same player in all of them; count()
// measures m_users alone.
void ZQMGameResult::add(std::shared_ptr<ZQMUser> user, std::int32_t cash, double rateAfter, double rateBefore,
                        std::string result, std::string reason) {
    m_users.push_back(std::move(user));
    m_cashes.push_back(cash);
    m_ratesAfter.push_back(rateAfter);
    m_ratesBefore.push_back(rateBefore);
    m_results.push_back(std::move(result));
    m_reasons.push_back(std::move(reason));
}

// Three reasons take precedence over the result: Leave with Win gives game.game_result_leave,
// while a reason outside the three with Win gives game.game_result_win.
std::string ZQMGameResult::localizedResult(std::int32_t i) const {
    const std::string why = engine::lowerCase(reason(i));
    const bool tells = why == "surrender_offer" || why == "time_expired" || why == "leave";
    return "game.game_result_" + (tells ? why : engine::lowerCase(result(i)));
}

void ZQMGameRoundResult::add(std::shared_ptr<ZQMUser> user, std::int32_t roundscore, std::string roundresult,
                             std::int32_t gamescore, std::string gameresult) {
    m_users.push_back(std::move(user));
    m_roundScores.push_back(roundscore);
    m_roundResults.push_back(std::move(roundresult));
    m_gameScores.push_back(gamescore);
    m_gameResults.push_back(std::move(gameresult));
}

}  // namespace ZQ::Game::Common
