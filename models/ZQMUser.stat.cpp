/*
 * Keeps a user's per-game ratings, histories and game groups. stat() and history() create a record
 * on first request and cache it by game id; rate(), setStars() and setGameResult() all go through
 * stat(), so they work on the same cached records. setStat() instead builds a complete list and
 * hands it to m_statList(). rateStar() measures this user against the thresholds held by the user
 * from storage()->me(), so setStars() must have run on that user first.
 */
#include "models/ZQMUser.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "models/Records.h"
#include "models/ZQMUserGameStat.h"
#include "models/ZQMUserHistory.h"
#include "models/ZQMUserStat.h"
#include "models/ZQStorage.h"

namespace ZQ::Models {

std::shared_ptr<ZQMUserStat> ZQMUser::stat(std::int32_t gameId) {
    if (gameId < 1) return nullptr;
    // For a new id, operator[] makes an empty slot, and the reference fills it in place, so later
    // calls get the same record.
    auto& stat = statList_[gameId];
    if (!stat) stat = ZQMUserStat::zqStat(m_id(), gameId);
    return stat;
}

std::shared_ptr<ZQMUserHistory> ZQMUser::history(std::int32_t gameId) {
    auto& history = historyList_[gameId];
    if (!history) history = ZQMUserHistory::zqHistory(m_id(), gameId);
    return history;
}

double ZQMUser::rate(std::int32_t gameId) {
    const auto record = stat(gameId);
    return record ? record->m_rate : 0;
}

std::int32_t ZQMUser::rateStar(std::int32_t gameId) {
    const auto me = storage()->me();
    const auto mine = me ? me->stat(gameId) : nullptr;
    if (!mine || mine->m_silver.size() != 3 || mine->m_gold.size() != 3) return 0;
    const double reached = rate(gameId);
    std::int32_t stars = 0;
    // Each threshold reached adds one star, so the result is 0 to 6. With silver at 100, 250 and
    // 500 and gold starting at 1000, a rating of 300 gives 2.
    for (const auto* colour : {&mine->m_silver, &mine->m_gold})
        for (const auto& [star, from] : *colour) stars += reached >= from;
    return stars;
}

void ZQMUser::setStat(const ZQDataPtr& games) {
    Stats list = ZQMUserStat::zqStats(m_id());
    for (const auto& game : games ? games->m_nodes : std::vector<ZQDataPtr>()) {
        const auto stat = ZQMUserStat::zqStat(m_id(), game->attrInt("game"));
        stat->read(*game, "fun");
        list[stat->m_gameId] = stat;
    }
    m_statList(std::move(list));
}

void ZQMUser::setStars(const ZQDataPtr& data) {
    // "1:100;2:250;3:500"
    const auto read = [](std::map<std::int32_t, double>& stars, const std::string& text) {
        for (const std::string& part : ZQCommon::stringToArray(text, ";")) {
            const auto pair = ZQCommon::stringToArray(part, ":");
            // A part without exactly two fields is dropped, and emplace() keeps the first value of
            // a repeated star: "1:100;1:200" leaves 1 at 100.
            if (pair.size() == 2) stars.emplace(ZQCommon::stringToInt(pair[0]), ZQCommon::stringToDouble(pair[1]));
        }
    };
    for (const auto& game : data ? data->m_nodes : std::vector<ZQDataPtr>()) {
        const auto record = game->isName("game") ? stat(game->attrInt("id")) : nullptr;
        // Thresholds already read are kept, so a second call doesn't change a record that has
        // silver ones.
        if (!record || !record->m_silver.empty()) continue;
        read(record->m_silver, game->attr("silver").value_or(""));
        read(record->m_gold, game->attr("gold").value_or(""));
        record->m_top = game->attr("top").value_or("");
    }
}

void ZQMUser::setGameResult(std::int32_t gameId, std::int32_t gameResult, double gameRating) {
    if (const auto record = stat(gameId)) record->update(gameResult, gameRating, 0);
}

std::shared_ptr<ZQMUserGameStat> ZQMUser::userGameFind(std::int32_t id) const {
    return recordOf(gameStat_, id);
}

std::shared_ptr<ZQMUserGameStat> ZQMUser::userGameAdd(const std::shared_ptr<ZQMUserGameStat>& a) {
    return addRecord(gameStat_, a);
}

std::shared_ptr<ZQMUserGameStat> ZQMUser::userGame(std::int32_t id) {
    return id < 0 ? nullptr : userGameAdd(ZQMUserGameStat::zqGame(shared_from_this(), id));
}

void ZQMUser::gamesClean() {
    for (const auto& record : gameStat_) record->clear();
}

ZQMUser::GameStats ZQMUser::gameStats(std::int32_t gameid) const {
    // Only this copy is sorted, so gameStat_ keeps its order, but the records themselves are
    // shared with it.
    GameStats sorted = gameStat_;
    std::stable_sort(sorted.begin(), sorted.end(),
                     [gameid](const auto& a, const auto& b) { return ZQMUserGameStat::Compare(*a, *b, gameid) < 0; });
    return sorted;
}

}  // namespace ZQ::Models
