#include "localserver/Past.h"

#include <fmt/chrono.h>
#include <algorithm>
#include <random>

#include "localserver/Hosted.h"

namespace localserver {

std::vector<GameDay> makePast(const std::vector<Regular>& regulars, unsigned seed, std::int64_t now) {
    constexpr std::int64_t hour = 60 * 60, day = 24 * hour;
    constexpr int longestAgo = 60;   // days before a person's last visit
    constexpr int eveningBets = 20;  // how many bets everybody at the table must have, or the smallest bet is played
    std::mt19937 dice(seed);
    const auto draw = [&dice](int from, int to) { return std::uniform_int_distribution<int>(from, to)(dice); };

    // Slot machines outnumber the games with company, but people play both about equally often.
    std::vector<const GameRules*> games;
    for (const auto& [handle, rules] : Hosted::games()) games.insert(games.end(), rules.seats > 1 ? 4 : 1, &rules);
    const std::tm today = fmt::localtime(static_cast<std::time_t>(now));
    const std::int64_t midnight = now - today.tm_hour * hour - today.tm_min * 60 - today.tm_sec;

    std::vector<std::pair<std::int64_t, GameDay>> past;
    for (const Regular& host : regulars) {
        for (int i = 0; i < host.evenings; ++i) {
            const GameRules& rules = *games[static_cast<std::size_t>(draw(0, static_cast<int>(games.size()) - 1))];
            const int daysAgo = host.away + draw(1, draw(1, longestAgo));  // mostly recent days
            const std::int64_t end = midnight - daysAgo * day + draw(9 * hour, day - 1);
            if (end <= host.registered) continue;

            GameDay evening;
            evening.game = rules.game;
            evening.players[host.id];
            std::int64_t poorest = host.balance;
            for (int seat = rules.seats > 1 ? draw(2, rules.seats) : 1; seat > 1; --seat) {
                const Regular& other =
                    regulars[static_cast<std::size_t>(draw(0, static_cast<int>(regulars.size()) - 1))];
                if (end <= other.registered || daysAgo <= other.away) continue;
                evening.players[other.id];
                poorest = std::min(poorest, other.balance);
            }
            std::int64_t bet = rules.bets[static_cast<std::size_t>(draw(0, static_cast<int>(rules.bets.size()) - 1))];
            if (poorest < eveningBets * bet) bet = *std::min_element(rules.bets.begin(), rules.bets.end());
            if (rules.seats == 1) bet *= 20;  // as on 20 lines of a slot machine

            // People who come often also stay long, and a round takes longer in company.
            evening.rounds = 5 + draw(0, 5 + 4 * host.evenings * host.evenings) / (rules.seats > 1 ? 5 : 1);
            for (auto& [id, tally] : evening.players) {
                tally.wins = std::binomial_distribution(evening.rounds, 0.46)(dice);
                tally.draws = std::binomial_distribution(evening.rounds - tally.wins, 0.11)(dice);
                tally.bet = bet * evening.rounds;
                tally.win = bet * (2 * tally.wins + tally.draws);
            }
            past.emplace_back(end, std::move(evening));
        }
    }
    std::sort(past.begin(), past.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<GameDay> days;
    for (auto& [end, evening] : past) {
        evening.last = dateTime(end);
        days.push_back(std::move(evening));
    }
    return days;
}

}  // namespace localserver
