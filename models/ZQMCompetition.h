#pragma once
#include <vector>

#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

class ZQMCompetition;

/// A row of a competition's chart.
class ZQMCompetitionUser : public ZQMObject {
public:
    ZQMCompetitionUser(std::shared_ptr<ZQMUser> user, ZQMCompetition* competition, std::int32_t place, double rate,
                       std::string progress, std::int32_t procent);

    std::shared_ptr<ZQMUser> m_user;
    engine::WeakRef<ZQMCompetition> m_comp;
    std::int32_t m_place;
    double m_rate;
    std::string m_progress;
    std::int32_t m_procent;
};

/// Reads "place:user:score:progress", which the progress's goal and its percentage may follow. Null if it is too short.
std::shared_ptr<ZQMCompetitionUser> zqCompUser(std::string_view data, ZQMCompetition* competition);
std::shared_ptr<ZQMCompetitionUser> zqCompUser(std::shared_ptr<ZQMUser> user, ZQMCompetition* competition,
                                               std::int32_t place, double rate, std::string progress,
                                               std::int32_t procent);

/// The two competitions of a game, for the most wins and for the best rate, with what the server has sent about them.
/// Prizes are in whole chips, times in milliseconds. If an element lacks the progress, the duration or rows, these stay
/// as they were.
class ZQMCompetition : public ZQMObject {
public:
    using List = std::vector<std::shared_ptr<ZQMCompetitionUser>>;

    ZQMCompetition(std::string handle, std::int32_t size);

    /// The "competition" element in a message that the server has sent by itself; null without one.
    static ZQDataPtr announced(const ZQEvent& e);

    // Each reads a "competition" element and returns its name, "win" or "rate". If the element belongs to another game,
    // nothing changes and the result is empty.
    std::string run(const ZQDataPtr& comp) { return read(comp, Run); }
    std::string update(const ZQDataPtr& comp) { return read(comp, Update); }
    std::string info(const ZQDataPtr& comp) { return read(comp, Info); }
    std::string end(const ZQDataPtr& comp) { return read(comp, End); }
    std::string result(const ZQDataPtr& comp) { return read(comp, Result); }

    /// The fields of one of the two competitions, found by the server's name: "win" or "rate".
    struct Side {
        std::int32_t &id, &prize, &duration, &duration1;
        std::string& progress;
        std::int32_t& procent;
        std::string& status;
        std::int32_t &lastPrize, &selfPlace;
        double& selfValue;
        std::string& selfProgress;
        std::int32_t &selfProcent, &selfLastPlace;
        double& selfLastValue;
        List &topList, &topChart, &topChartLast;
        std::int64_t& updateTime;
    };
    Side side(std::string_view name);

    std::int32_t m_gameId;
    std::string m_gameHandle;
    std::int32_t m_chartSize;

    // In m_durationWin1 and m_durationRate1, the view counts how many milliseconds it has shown the results.
    // m_topListWin and m_topListRate have the players who are still on their way to the chart.
    std::int32_t m_idWin = 0, m_prizeWin = 0, m_durationWin = 0, m_durationWin1 = 0;
    std::string m_progressWin;
    std::int32_t m_procentWin = 0;
    std::string m_statusWin;
    std::int32_t m_lastPrizeWin = 0, m_selfPlaceWin = 0;
    double m_selfValueWin = 0;
    std::string m_selfProgressWin;
    std::int32_t m_selfProcentWin = 0, m_selfLastPlaceWin = 0;
    double m_selfLastValueWin = 0;
    List m_topListWin, m_topChartWin, m_topChartLastWin;

    std::int32_t m_idRate = 0, m_prizeRate = 0, m_durationRate = 0, m_durationRate1 = 0;
    std::string m_progressRate;
    std::int32_t m_procentRate = 0;
    std::string m_statusRate;
    std::int32_t m_lastPrizeRate = 0, m_selfPlaceRate = 0;
    double m_selfValueRate = 0;
    std::string m_selfProgressRate;
    std::int32_t m_selfProcentRate = 0, m_selfLastPlaceRate = 0;
    double m_selfLastValueRate = 0;
    List m_topListRate, m_topChartRate, m_topChartLastRate;

    std::int64_t m_updateTimeWin = 0, m_updateTimeRate = 0;
    /// After so many milliseconds a side is requested again.
    std::int64_t m_timeout = 60000;

private:
    enum Kind { Run, Update, Info, End, Result };
    std::string read(const ZQDataPtr& comp, Kind kind);
    void readRunning(const ZQData& comp, Kind kind, const Side& side);
    void readOwn(const ZQData& comp, Kind kind, const Side& side);
    void readRows(const ZQData& comp, std::string_view name, List& rows);
};

}  // namespace ZQ::Models

using ZQ::Models::zqCompUser;
using ZQ::Models::ZQMCompetition;
using ZQ::Models::ZQMCompetitionUser;
