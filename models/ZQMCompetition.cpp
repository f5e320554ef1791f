/*
 * Parses the server's "competition" elements into two parallel sets of fields, "win" and "rate".
 * The calls run, update, info, end and result all lead to read, which checks the game and the
 * name, binds the fields through side and lets the kind decide what changes. From there
 * readRunning takes the state of the competition, readOwn the player's own standing, and readRows
 * the lists, whose rows zqCompUser parses.
 */
#include "models/ZQMCompetition.h"

#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "models/ZQMUser.h"
#include "session/ZQSessionRequest.h"

namespace ZQ::Models {

namespace {

std::int32_t number(const std::string& text) {
    return ZQCommon::stringToInt(text);
}

/// "3:5" is shown as "3/5" and means 60 percent. A single number is both the text and the percentage.
void readProgress(const std::string& text, std::string& shown, std::int32_t& procent) {
    const auto pieces = ZQCommon::stringToArray(text, ":");
    if (pieces.size() < 2) {
        shown = text;
        procent = number(text);
        return;
    }
    shown = pieces[0] + "/" + pieces[1];
    const std::int64_t whole = number(pieces[1]);
    // The product is 64 bits wide so that it can't overflow, and the division drops the fraction:
    // "2:3" gives 66. A goal of 0 gives 0 instead of a division by zero.
    procent = whole ? ZQCommon::toInt(static_cast<double>(number(pieces[0]) * std::int64_t{100} / whole)) : 0;
}

}  // namespace

// The user must not be null. The base is initialized before the members, so the id is read before
// the pointer is moved away.
ZQMCompetitionUser::ZQMCompetitionUser(std::shared_ptr<ZQMUser> user, ZQMCompetition* competition, std::int32_t place,
                                       double rate, std::string progress, std::int32_t procent)
    : ZQMObject(user->m_id()),
      m_user(std::move(user)),
      m_comp(competition),
      m_place(place),
      m_rate(rate),
      m_progress(std::move(progress)),
      m_procent(procent) {}

// "1:77:12.5:3:5:60" is place 1, user 77, score 12.5, "3/5" and 60 percent. Without a sixth piece,
// the fourth serves as the percentage: "1:77:12.5:40" shows "40" and means 40.
std::shared_ptr<ZQMCompetitionUser> zqCompUser(std::string_view data, ZQMCompetition* competition) {
    const auto pieces = ZQCommon::stringToArray(data, ":");
    if (pieces.size() < 4) return nullptr;
    return zqCompUser(ZQMUser::zqUser(number(pieces[1])), competition, number(pieces[0]),
                      ZQCommon::stringToDouble(pieces[2]), pieces.size() > 4 ? pieces[3] + "/" + pieces[4] : pieces[3],
                      number(pieces[pieces.size() > 5 ? 5 : 3]));
}

std::shared_ptr<ZQMCompetitionUser> zqCompUser(std::shared_ptr<ZQMUser> user, ZQMCompetition* competition,
                                               std::int32_t place, double rate, std::string progress,
                                               std::int32_t procent) {
    return std::make_shared<ZQMCompetitionUser>(std::move(user), competition, place, rate, std::move(progress),
                                                procent);
}

// m_gameId is declared before m_gameHandle and so is initialized first, while the handle still has
// its text. Swapping the declarations would look up a moved-from string.
ZQMCompetition::ZQMCompetition(std::string handle, std::int32_t size)
    : m_gameId(ZQConfig::gameId(handle)), m_gameHandle(std::move(handle)), m_chartSize(size) {}

// Null also when the event carries something other than a request, or a request without a command.
ZQDataPtr ZQMCompetition::announced(const ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    return request && request->cmd() ? request->cmd()->node("competition") : nullptr;
}

// The references are bound by position, so both lists must follow the order of Side's fields; two
// swapped neighbours of the same type would still compile. Any name but "win" gives the rate side,
// which is why read checks the name first.
ZQMCompetition::Side ZQMCompetition::side(std::string_view name) {
    if (name == "win")
        return {m_idWin,           m_prizeWin,        m_durationWin,      m_durationWin1,     m_progressWin,
                m_procentWin,      m_statusWin,       m_lastPrizeWin,     m_selfPlaceWin,     m_selfValueWin,
                m_selfProgressWin, m_selfProcentWin,  m_selfLastPlaceWin, m_selfLastValueWin, m_topListWin,
                m_topChartWin,     m_topChartLastWin, m_updateTimeWin};
    return {m_idRate,           m_prizeRate,        m_durationRate,      m_durationRate1,     m_progressRate,
            m_procentRate,      m_statusRate,       m_lastPrizeRate,     m_selfPlaceRate,     m_selfValueRate,
            m_selfProgressRate, m_selfProcentRate,  m_selfLastPlaceRate, m_selfLastValueRate, m_topListRate,
            m_topChartRate,     m_topChartLastRate, m_updateTimeRate};
}

std::string ZQMCompetition::read(const ZQDataPtr& comp, Kind kind) {
    if (!comp || comp->attrInt("game") != m_gameId) return {};
    const std::string name = comp->attr("name").value_or("");
    // Another name is returned as it is, and no field changes.
    if (name != "win" && name != "rate") return name;
    const Side side = this->side(name);
    side.id = comp->attrInt("id");
    // A result describes the finished competition, so it fills only the id and the "last" fields
    // and leaves the running values and the update time alone.
    if (kind == Result) {
        side.lastPrize = comp->attrInt("prize") / 100;
        readRows(*comp, "chart", side.topChartLast);
        side.selfLastValue = comp->attrDouble("user_value");
        side.selfLastPlace = comp->attrInt("user_place");
        return name;
    }
    side.updateTime = ZQCommon::now();
    // Clears the prize and the player's standing. The lists and the competition's own progress
    // stay until a later element replaces them.
    if (kind == End) {
        side.prize = side.selfPlace = 0;
        side.selfValue = 0;
        side.selfProgress = "0/5";
    } else {
        readRunning(*comp, kind, side);
        // Run leaves the prize, the status and the player's own values untouched.
        if (kind != Run) readOwn(*comp, kind, side);
    }
    return name;
}

void ZQMCompetition::readRunning(const ZQData& comp, Kind kind, const Side& side) {
    // In an Info element with "complete", that attribute has the competition's progress;
    // "progress" may then be the player's own, see readOwn.
    const bool complete = kind == Info && comp.isAttr("complete");
    if (const auto progress = comp.attr(complete ? "complete" : "progress"))
        readProgress(*progress, side.progress, side.procent);
    const auto duration = ZQCommon::stringToArray(comp.attr("duration").value_or(""), ":");
    // "1000:61000" gives 60000. Subtracting as doubles keeps the difference from overflowing 32
    // bits.
    if (duration.size() > 1)
        side.duration = ZQCommon::toInt(static_cast<double>(number(duration[1])) - number(duration[0]));
    if (kind != Run) side.prize = comp.attrInt("prize") / 100;
    if (kind == Info) side.status = comp.attr("status").value_or("");
    readRows(comp, "chart", side.topChart);
    readRows(comp, "list", side.topList);
}

// Info elements may use the shorter names "value" and "progress" for the player's own values; the
// longer names win if present.
void ZQMCompetition::readOwn(const ZQData& comp, Kind kind, const Side& side) {
    const auto name = [&](const char* own, const char* other) {
        return kind == Info && !comp.isAttr(own) ? other : own;
    };
    side.selfValue = comp.attrDouble(name("user_value", "value"));
    const auto progress = ZQCommon::stringToArray(comp.attr(name("user_progress", "progress")).value_or(""), ":");
    // "3:5:60" becomes "3/5" and 60. With fewer than three pieces both fields stay as they were.
    if (progress.size() > 2) {
        side.selfProgress = progress[0] + "/" + progress[1];
        side.selfProcent = number(progress[2]);
    }
    // An explicit place wins. Otherwise the percentage chooses the attribute, so it must be read
    // first: below 100 the player is still on the way to the chart, from 100 on the place in the
    // chart counts.
    if (comp.isAttr("place"))
        side.selfPlace = comp.attrInt("place");
    else
        side.selfPlace = comp.attrInt(side.selfProcent < 100 ? "user_place" : "user_place_chart");
}

// A missing attribute keeps the old rows, but one that is present replaces them all, even if none
// of its rows can be read. Rows that are too short are skipped.
void ZQMCompetition::readRows(const ZQData& comp, std::string_view name, List& rows) {
    const auto text = comp.attr(name);
    if (!text) return;
    rows.clear();
    for (const auto& row : ZQCommon::stringToArray(*text, ";"))
        if (auto user = zqCompUser(row, this)) rows.push_back(std::move(user));
}

}  // namespace ZQ::Models
