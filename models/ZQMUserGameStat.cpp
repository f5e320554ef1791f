/*
 * Collects a user's results against each opponent and ranks them. zqGame() finds or makes the
 * record of one opponent, and gameAdd() files the results of a single game in it while it updates
 * the totals. As gameAdd() only accumulates, a refill has to start with clear(). Both public
 * Compare() functions end in the same private ordering.
 */
#include "models/ZQMUserGameStat.h"

#include "models/ZQMUser.h"

namespace ZQ::Models {
namespace {

std::int32_t compare(const Rivalry& a, double scoreA, const Rivalry& b, double scoreB) {
    // Orders by score, then number of games, then last day, with the larger value first. Days
    // compare correctly as text because "yyyy-MM-dd" puts the year in front. With equal scores, 3
    // games against 2 gives -1.
    const auto one = std::tie(scoreA, a.m_gameCount, a.m_lastGame());
    const auto other = std::tie(scoreB, b.m_gameCount, b.m_lastGame());
    return one > other ? -1 : one < other ? 1 : 0;
}

}  // namespace

std::shared_ptr<ZQMUserGameStatElement> ZQMUserGameStatElement::zqGameStat(const std::shared_ptr<ZQMUser>& user,
                                                                           std::int32_t gameId) {
    auto element = std::make_shared<ZQMUserGameStatElement>();
    element->m_user = user;
    element->m_gameId = gameId;
    return element;
}

std::int32_t ZQMUserGameStatElement::Compare(const ZQMUserGameStatElement& a, const ZQMUserGameStatElement& b) {
    return compare(a, a.m_score, b, b.m_score);
}

std::shared_ptr<ZQMUserGameStat> ZQMUserGameStat::zqGame(const std::shared_ptr<ZQMUser>& user, std::int32_t userWith) {
    if (auto known = user->userGameFind(userWith)) return known;
    auto stat = std::make_shared<ZQMUserGameStat>(userWith);
    stat->m_user = user;
    // Only an id above 0 gets an opponent; otherwise m_userWith stays empty.
    if (userWith > 0) stat->m_userWith = ZQMUser::zqUser(userWith);
    return stat;
}

void ZQMUserGameStat::clear() {
    m_games.clear();
    m_gameCount = m_power = m_powerUser = 0;
    m_score = m_scoreUser = 0;
    m_balance = 0;
    lastGame_ = firstDay;
}

void ZQMUserGameStat::gameAdd(const std::shared_ptr<ZQMUserGameStatElement>& g) {
    // Expects each game id once between two clears: the map keeps one element per id, while the
    // sums take in every call.
    m_games[g->m_gameId] = g;
    m_score += g->m_score;
    m_scoreUser += g->m_scoreUser;
    // Powers are maxima, not sums: 3 followed by 2 stays 3.
    m_power = std::max(m_power, g->m_power);
    m_powerUser = std::max(m_powerUser, g->m_powerUser);
    m_gameCount += g->m_gameCount;
    m_balance += g->m_balance;
    lastGame_ = std::max(lastGame_, g->m_lastGame());
}

std::int32_t ZQMUserGameStat::Compare(const ZQMUserGameStat& a, const ZQMUserGameStat& b, std::int32_t game) {
    const auto score = [game](const ZQMUserGameStat& stat) {
        if (game == 0) return stat.m_score;
        const auto found = stat.m_games.find(game);
        // An opponent without this game counts with score 0. Ties are still broken by the game
        // count and last day over all games.
        return found == stat.m_games.end() ? 0 : found->second->m_score;
    };
    return compare(a, score(a), b, score(b));
}

}  // namespace ZQ::Models
