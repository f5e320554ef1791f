/*
 * Fills the panel of one competition and keeps it up to date from a shared ZQMCompetition.
 * Requests go out through send(), an answer is put into the model, and it is drawn only if the
 * model names this side. tick() drives the clock, the repeated questions and the change to the
 * last chart, which results_ and resultsAsked_ control: while results_ is set, reload() leaves
 * everything alone. bind() has to come first, since ask(), reload() and tick() use the model it
 * sets.
 */
#include "tops/CompetitionSide.h"

#include <cmath>

#include "app/ZQApplication.h"
#include "core/FilledDigits.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"
#include "session/ZQSessionRequest.h"
#include "ui/Labels.h"

using engine::setText;

static const auto cell = engine::Class<ZQVCompetitionUserCell>("ZQVCompetitionUserCell")
                             .base<PlayerRow>()
                             .field("m_progress", &ZQVCompetitionUserCell::m_progress);
static const auto declaration = engine::Class<CompetitionSide>("CompetitionSide")
                                    .base<ZQVObject>()
                                    .optional("ButtonLabel", &CompetitionSide::ButtonLabel)
                                    .optional("Caption", &CompetitionSide::Caption)
                                    .inSomeTemplate("Game", &CompetitionSide::Game)
                                    .optional("Label", &CompetitionSide::Label)
                                    .field("Nobody", &CompetitionSide::Nobody)
                                    .field("Rules", &CompetitionSide::Rules)
                                    .field("Timer", &CompetitionSide::Timer)
                                    .optional("TimerLabel", &CompetitionSide::TimerLabel)
                                    .field("Value", &CompetitionSide::Value)
                                    .field("UserPlace", &CompetitionSide::UserPlace)
                                    .field("UserMe", &CompetitionSide::UserMe)
                                    .field("competitionUserCellPrefab", &CompetitionSide::competitionUserCellPrefab)
                                    .field("m_userCount", &CompetitionSide::m_userCount);

// In milliseconds after the end: when the side asks about the next competition, and when it asks for the last chart if
// the server hasn't announced the end.
static constexpr std::int64_t resultTimeout = 30'000, resultTimeout1 = 3'000;

static bool isHeld() {
    return ZQApplication::app()->session()->isRoundCounted();
}

/// "3/5" as two numbers, 0 where there is none.
static std::pair<int, int> countsOf(const std::string& progress) {
    const auto pieces = ZQCommon::stringToArray(progress, "/");
    if (pieces.size() < 2) return {};
    return {ZQCommon::stringToInt(pieces[0]), ZQCommon::stringToInt(pieces[1])};
}

void ZQVCompetitionUserCell::setUser(const std::shared_ptr<ZQMCompetitionUser>& row) {
    m_user = row;
    showPlayer(row->m_user, row->m_place, filledDigits(std::llround(row->m_rate), "### ##0"));
    const auto [played, needed] = countsOf(row->m_progress);
    // Only the own row with rounds missing shows both texts: "3/5" gives 3 < 5 and a text with 2
    // missing. An empty progress gives 0 and 0, so nothing counts as missing.
    showsBoth_ = row->m_user->isMe() && played < needed;
    m_progress->setText(showsBoth_ ? fmt::format(fmt::runtime(localizable("competition.missing")), needed - played)
                                   : localizable("competition.played") + " " + row->m_progress);
    showRate();
}

void ZQVCompetitionUserCell::showValue(bool progress) {
    engine::setActive(m_rate, !progress || showsBoth_);
    engine::setActive(m_progress, progress || showsBoth_);
}

void CompetitionSide::bind(const std::shared_ptr<ZQMCompetition>& competition, const char* name,
                           const std::string& title) {
    m_competition = competition;
    name_ = name;
    results_ = resultsAsked_ = false;
    // Side comes by value, but its members must refer to the model's values: tick() adds to
    // duration1 through a fresh Side each time and relies on the sum being kept.
    side().duration1 = 0;
    const bool win = std::string_view(name) == "win";
    setText(Caption, localizable(win ? "competition.titleTop" : "competition.titleProgress"));
    setText(Label, localizable(win ? "competition.labelTop" : "competition.labelProgress"));
    setText(ButtonLabel, localizable("competition.buttonTop"));
    setText(Game, title);
    reload();
}

void CompetitionSide::send(const char* path, void (CompetitionSide::*answered)(ZQEvent&), bool result) {
    auto data = zqData("data");
    const auto competition = data->nodeAdd("competition");
    if (result) competition->attrAdd("id", side().id);
    competition->attrAdd("game", m_competition->m_gameId);
    competition->attrAdd("name", name_);
    competition->attrAdd("chart_size", m_competition->m_chartSize);
    ZQApplication::app()->session()->sendServer(path, data, this, answered);
}

void CompetitionSide::ask() {
    // Noted before the answer comes, so that tick() waits m_timeout from here instead of asking at
    // each tick while updateTime is still old.
    asked_ = ZQCommon::now();
    send("/gamer/competition_info", &CompetitionSide::onInfo, false);
}

void CompetitionSide::askAgain() {
    resultsAsked_ = false;
    ask();
}

void CompetitionSide::askResult() {
    resultsAsked_ = true;
    send("/gamer/competition_result", &CompetitionSide::onResult, true);
}

/// The competition in the answer; null for a refusal.
static ZQDataPtr competitionAnswered(const ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const auto answer = request && e.isOk() && request->isOk() ? request->msg() : nullptr;
    return answer && !answer->isNode("error") ? answer->node("competition") : nullptr;
}

void CompetitionSide::onInfo(ZQEvent& e) {
    const auto answer = competitionAnswered(e);
    // Both sides share one model, so an answer is drawn only if info() returns this side's name.
    if (answer && m_competition->info(answer) == name_) reload();
}

void CompetitionSide::onResult(ZQEvent& e) {
    const auto answer = competitionAnswered(e);
    if (!answer || m_competition->result(answer) != name_) return;
    const auto shown = side();
    writeTime(localizable("competition.finish"), "");
    setText(Value, filledDigits(shown.lastPrize, "### ##0"));
    // The own row is built with an empty progress, so setUser() finds no missing rounds in it and
    // shows just the score.
    showRows(zqCompUser(ZQMUser::zqMe(), m_competition.get(), shown.selfLastPlace, shown.selfLastValue, "", 0),
             shown.topChartLast);
}

void CompetitionSide::ended() {
    // A result that was already asked for, by tick() or an earlier announcement, isn't asked for
    // twice. If tick() has only set results_ so far, the announcement brings the request without
    // the wait of 3 seconds.
    if (resultsAsked_) return;
    results_ = true;
    if (!isHeld()) askResult();  // else tick() does
}

void CompetitionSide::writeTime(const std::string& time, const std::string& label) {
    setText(Timer, time);
    setText(TimerLabel, label);
    engine::setActive(TimerLabel, !label.empty());  // without a label the time stands in the middle
}

void CompetitionSide::showTime() {
    const auto shown = side();
    const bool runs = shown.procent > 99;
    // A duration of 125'000 gives 125 seconds, shown as "02:05".
    const std::int32_t seconds = shown.duration / 1000;
    const bool known = shown.updateTime > 0;
    writeTime(runs ? fmt::format("{:02}:{:02}", seconds / 60, seconds % 60) : shown.progress,
              known ? localizable(runs ? "competition.labelTimer" : "competition.labelTimer2") : "");
}

/// Shows how to win. Empty for a competition that isn't known yet.
void CompetitionSide::showRules() {
    const auto shown = side();
    const int needed = countsOf(shown.selfProgress).second;
    if (!needed) return setText(Rules, "");
    const auto say = [this](const char* key, int a, int b = 0) {
        return fmt::format(fmt::runtime(localizable(key)), a, b);
    };
    const bool win = std::string_view(name_) == "win";
    std::string text = say(win ? "competition.rulesTop" : "competition.rulesProgress", needed);
    // Until procent reaches 100, a second line tells the players needed and the length in whole
    // minutes: 300'000 becomes 5. A progress without "/" gives 0 players and no such line.
    if (const int players = countsOf(shown.progress).second; players && shown.procent < 100)
        text += "\n" + say("competition.start", players, shown.duration / 60'000);
    setText(Rules, text);
}

void CompetitionSide::reload() {
    if (results_) return;
    const auto shown = side();
    showTime();
    showRules();
    setText(Value, shown.prize > 0 ? filledDigits(shown.prize, "### ##0") : "");  // empty until the prize is known
    // While a round is held the rows stay, and the loading text appears only if UserMe has no
    // player yet. isNew_ isn't set either, so the timer doesn't turn the rows back to scores.
    if (isHeld()) return UserMe->m_user ? void() : showLoadingText(Nobody);
    isNew_ = true;
    showRows(zqCompUser(ZQMUser::zqMe(), m_competition.get(), shown.selfPlace, shown.selfValue, shown.selfProgress,
                        shown.selfProcent),
             shown.selfProcent > 99 ? shown.topChart : shown.topList);
    // showRows() has just decided whether UserMe is visible, so hiding it has to come afterwards.
    if (shown.updateTime == 0) UserMe->object().setActive(false);  // the own result isn't known yet
}

void CompetitionSide::showRows(const Row& own, ZQMCompetition::List rows) {
    setText(Nobody, "");
    const auto show = [this](ZQVCompetitionUserCell& cell, const Row& row) {
        cell.setUser(row);
        // Players with too few rounds stand behind lower sums, and have no place in the end: their sums are pale.
        const bool counts = results_ ? row->m_place > 0 : row->m_procent > 99;
        cell.m_rate->setAlpha(counts ? 1 : 0.5f);
    };
    // The own row stands apart when it has no place or one beyond the room. With m_userCount 10
    // and place 14, UserMe takes one row and at most 9 come from the list; with place 4 UserMe is
    // hidden and up to 10 come from it.
    const bool apart = own->m_place == 0 || own->m_place > m_userCount;
    // The own entry would otherwise appear twice. rows is a copy, so the model's chart stays
    // whole.
    if (apart) std::erase_if(rows, [](const Row& row) { return row->m_user->isMe(); });
    UserMe->object().setActive(apart);
    // UserMe is filled even when hidden: reload() takes its m_user as the sign that rows have been
    // shown.
    show(*UserMe, own);
    // Sums may change while the player scrolls or presses, so the rows stay, if need be for other players.
    std::vector<ZQVCompetitionUserCell*> cells;
    for (const engine::Object* row : UserPlace->children())
        if (auto* cell = row->get<ZQVCompetitionUserCell>()) cells.push_back(cell);
    const auto count = std::min(rows.size(), static_cast<std::size_t>(m_userCount - apart));
    // Surplus rows go from the end, so cell i keeps its position and the prefab i % size it was
    // made from: with two prefabs the rows go on alternating.
    for (; cells.size() > count; cells.pop_back()) cells.back()->object().destroyNow();
    for (std::size_t i = 0; i < count && !competitionUserCellPrefab.empty(); ++i) {
        const auto& prefab = competitionUserCellPrefab[i % competitionUserCellPrefab.size()];
        auto* cell = i < cells.size() ? cells[i] : prefab->instantiate<ZQVCompetitionUserCell>(UserPlace);
        cell->object().setContentId(static_cast<std::uint64_t>(rows[i]->m_user->m_id()));
        show(*cell, rows[i]);
    }
}

void CompetitionSide::tick(std::int64_t step) {
    const auto shown = side();
    const std::int64_t now = ZQCommon::now();
    if (now - std::max(shown.updateTime, asked_) > m_competition->m_timeout) ask();
    // A hold can outlast the 3 seconds. The request then goes out on the first tick after it, and
    // only once, as askResult() sets resultsAsked_. A hold of more than 30 seconds skips the
    // chart.
    if (results_) {
        shown.duration1 += static_cast<std::int32_t>(step);
        if (shown.duration1 > resultTimeout) {
            results_ = resultsAsked_ = false;
            shown.duration1 = 0;
            ask();
        } else if (shown.duration1 > resultTimeout1 && !resultsAsked_ && !isHeld()) {
            askResult();
        }
        // showTime() below would replace the finish text of onResult().
        return;
    }
    if (shown.duration > 0) {
        shown.duration -= static_cast<std::int32_t>(step);
        // The clock may run out before the server's announcement. results_ is set here without a
        // request, so ended() can still ask at once, and the branch above asks if no announcement
        // comes.
        if (shown.duration < 0 && shown.procent >= 100) {
            shown.duration = shown.duration1 = 0;
            results_ = true;
        }
    }
    showTime();
}

// Only players with incomplete rounds turn to their progress; a row with m_procent above 99 keeps
// its score. The last chart stays at the scores that setUser() left there.
void CompetitionSide::showProgress(bool progress) {
    if (results_) return;
    const auto turn = [&](ZQVCompetitionUserCell& row) {
        if (row.m_user) progress&& row.m_user->m_procent <= 99 ? row.showProgress() : row.showRate();
    };
    for (engine::Object* row : UserPlace->children())
        if (auto* cell = row->get<ZQVCompetitionUserCell>()) turn(*cell);
    turn(*UserMe);
}
