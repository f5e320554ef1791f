/*
 * Fills the rows of the statistics and history tables from their models; each setter sets the row
 * and the game or player first, then the labels. Most of it is done in one pass, but the players
 * of a past game may not have their names yet. ZQVHistoryCell therefore queries each of them and
 * rewrites its list of names whenever an answer comes, until onRetire() ends the waiting.
 */
#include "social/profiles/ZQVStatCell.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserGameStat.h"
#include "models/ZQMUserHistory.h"
#include "models/ZQMUserStat.h"

static const auto stat = engine::Class<ZQVStatCell>("ZQVStatCell")
                             .base<RecordRow>()
                             .optional("m_win", &ZQVStatCell::m_win)
                             .optional("m_draw", &ZQVStatCell::m_draw)
                             .optional("m_lose", &ZQVStatCell::m_lose)
                             .optional("m_rate", &ZQVStatCell::m_rate);
static const auto gameStat = engine::Class<ZQVGameStatCell>("ZQVGameStatCell")
                                 .base<RecordRow>()
                                 .optional("m_win", &ZQVGameStatCell::m_win)
                                 .optional("m_lose", &ZQVGameStatCell::m_lose)
                                 .optional("m_power", &ZQVGameStatCell::m_power)
                                 .optional("m_games", &ZQVGameStatCell::m_games)
                                 .optional("m_rate", &ZQVGameStatCell::m_rate);
static const auto history = engine::Class<ZQVHistoryCell>("ZQVHistoryCell")
                                .base<RecordRow>()
                                .optional("m_date", &ZQVHistoryCell::m_date)
                                .optional("m_time", &ZQVHistoryCell::m_time)
                                .optional("m_bet", &ZQVHistoryCell::m_bet)
                                .optional("m_win", &ZQVHistoryCell::m_win)
                                .optional("m_rate", &ZQVHistoryCell::m_rate)
                                .optional("m_rateWin", &ZQVHistoryCell::m_rateWin)
                                .optional("m_players", &ZQVHistoryCell::m_players);
static const auto historyAlt = engine::Class<ZQVHistoryAltCell>("ZQVHistoryAltCell")
                                   .base<RecordRow>()
                                   .optional("m_profit", &ZQVHistoryAltCell::m_profit)
                                   .optional("m_win", &ZQVHistoryAltCell::m_win)
                                   .optional("m_draw", &ZQVHistoryAltCell::m_draw)
                                   .optional("m_lose", &ZQVHistoryAltCell::m_lose)
                                   .optional("m_rate", &ZQVHistoryAltCell::m_rate);

static std::string whole(double number) {
    return std::to_string(ZQCommon::toLong(number));
}

/// Gains are bold and have a plus sign. Zero has the sign, too, but isn't bold.
static std::string change(double number, const std::string& written) {
    // `written` already has the minus sign of a loss, so it is passed on unchanged: 5 becomes a
    // bold +5, 0 becomes +0, and -5 stays -5.
    return number > 0 ? "<b>+" + written + "</b>" : number == 0 ? "+" + written : written;
}

/// Writes a number of chips, in gold if they were won.
static void writeChips(engine::Text* label, std::int64_t won, const std::string& written) {
    if (!label) return;
    // The style is set in both cases, so a label that was gold before goes back to the plain one.
    label->setStyle(won > 0 ? "goldSmall" : "caption");
    label->setText(written);
}

// Without a statistic the row still appears, with game 0 and dashes in place of the numbers.
void ZQVStatCell::setStat(const std::shared_ptr<ZQMUserStat>& stat, std::int32_t row) {
    setRow(row);
    setGame(stat ? stat->m_gameId : 0);
    engine::setText(m_win, stat ? std::to_string(stat->m_win) : "-");
    engine::setText(m_draw, stat ? std::to_string(stat->m_draw) : "-");
    engine::setText(m_lose, stat ? std::to_string(stat->m_lose) : "-");
    engine::setText(m_rate, stat ? whole(stat->m_rate) : "-");
}

void ZQVGameStatCell::setStat(const std::shared_ptr<ZQMUserGameStat>& stat, std::int32_t row, std::int32_t gameId) {
    setRow(row);
    setPlayer(stat ? stat->m_userWith.get() : nullptr);
    // Without a statistic only the row and the empty player are set; the labels keep their texts.
    if (!stat) return;
    const auto played = stat->m_games.find(gameId);
    // Takes the entry for the wanted game if there is one, or else the statistic itself, which is
    // a Rivalry too. The cast gives both branches the same type, so the reference binds to the
    // existing object and nothing is copied.
    const ZQ::Models::Rivalry& source =
        played == stat->m_games.end() ? static_cast<const ZQ::Models::Rivalry&>(*stat) : *played->second;
    engine::setText(m_win, fmt::format("{:.1f}", source.m_scoreUser));
    engine::setText(m_lose, fmt::format("{:.1f}", source.m_score));
    engine::setText(m_power, fmt::format("{}%", source.m_power));
    engine::setText(m_games, std::to_string(source.m_gameCount));
    engine::setText(m_rate, ZQCommon::moneyFormatted4(source.m_balance));
}

void ZQVHistoryCell::setHistory(const std::shared_ptr<ZQMUserGame>& game, std::int32_t row) {
    // Stored before the queries below, because onUsers() reads the game from here.
    m_history = game;
    setRow(row);
    setGame(game ? game->m_gameId : 0);
    if (!game) return;
    engine::setText(m_date, game->m_date);
    engine::setText(m_time, game->m_time);
    engine::setText(m_bet, std::to_string(game->m_bet));
    // The net result: a bet of 100 and a win of 250 give a bold +150 in gold, while a bet of 100
    // and no win give -100 in the plain style.
    const std::int64_t won = game->m_win - game->m_bet;
    writeChips(m_win, won, change(static_cast<double>(won), std::to_string(won)));
    const double risen = game->m_rate_after - game->m_rate_before;
    engine::setText(m_rate, fmt::format("{:.2f}", game->m_rate_after));
    engine::setText(m_rateWin, change(risen, fmt::format("{:.2f}", risen)));
    // All users are signed for before the first query is sent, so an answer that comes at once
    // finds its listener.
    for (const auto& user : game->m_users)
        if (user) eventSign(user->eventMinimal(), &ZQVHistoryCell::onUsers);
    for (const auto& user : game->m_users)
        if (user) user->queryMinimal();
}

void ZQVHistoryCell::onUsers(ZQEvent& e) {
    // One answer per user is enough. The event's name tells which one came, and the others stay
    // signed for.
    eventUnsign(e.m_name, &ZQVHistoryCell::onUsers);
    const auto& winners = m_history->m_winners;
    std::string players;
    // The list is built anew from all users with each answer, so it keeps the game's order and not
    // that of the answers. Those whose name isn't known yet are left out until a later call.
    for (const auto& user : m_history->m_users) {
        if (!user || user->m_nick().empty()) continue;
        std::string nick;
        // An invisible space after each "<" keeps a name such as "<b>" from being read as markup.
        // In UTF-8 that byte never occurs inside a longer character, so going byte by byte splits
        // none.
        for (const char letter : user->m_nick()) nick += letter == '<' ? "<\u200B" : std::string(1, letter);  // no tag
        // Winners are recognised by identity, so both lists must point to the same user objects,
        // not to equal copies.
        const bool won = std::any_of(winners.begin(), winners.end(), [&](auto& w) { return w.get() == user.get(); });
        players += (players.empty() ? "" : ", ") + (won ? "<b>" + nick + "</b>" : nick);
    }
    engine::setText(m_players, players);
}

// The events must go together with the game: an answer arriving later would make onUsers() read
// from a null m_history.
void ZQVHistoryCell::onRetire() {
    m_history = nullptr;
    eventUnsignAll();
}

void ZQVHistoryAltCell::setStat(const std::shared_ptr<ZQMUserHistoryAlt>& stat, std::int32_t row) {
    setRow(row);
    setPlayer(stat ? stat->m_user.get() : nullptr);
    if (!stat) return;
    // The profit is coloured like the chips in ZQVHistoryCell, but written without a plus sign or
    // bold type.
    writeChips(m_profit, ZQCommon::toLong(stat->m_profit), whole(stat->m_profit));
    engine::setText(m_win, std::to_string(stat->m_win));
    engine::setText(m_draw, std::to_string(stat->m_draw));
    engine::setText(m_lose, std::to_string(stat->m_lose));
    engine::setText(m_rate, whole(stat->m_rate));
}
