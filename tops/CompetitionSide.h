#pragma once
#include <vector>

#include "engine/Template.h"
#include "models/ZQMCompetition.h"
#include "tops/PlayerRow.h"

/// A player of a competition. The row shows the score, or how many of the needed rounds are played. The own row shows
/// both while rounds are missing.
class ZQVCompetitionUserCell : public PlayerRow {
public:
    void setUser(const std::shared_ptr<ZQMCompetitionUser>& row);
    void showRate() { showValue(false); }
    void showProgress() { showValue(true); }

    engine::WeakRef<engine::Text> m_progress;
    std::shared_ptr<ZQMCompetitionUser> m_user;

private:
    void showValue(bool progress);
    bool showsBoth_ = false;
};

/// One of a game's two competitions: its prize, its time or how far it is, how to win it, the best players and the own
/// place. When it has ended, its last chart stands there for a while.
class CompetitionSide : public ZQVObject {
public:
    /// `name` chooses one of the model's two competitions, "win" or "rate".
    void bind(const std::shared_ptr<ZQMCompetition>& competition, const char* name, const std::string& title);
    void ask();
    /// Like ask(), after a lost connection. If the last chart is to be shown, tick() asks for that again, too.
    void askAgain();
    /// Shows what is known now, unless the last chart stands there. Players and their scores stay as they are while a
    /// table still shows how the player's own round ended.
    void reload();
    /// `step`: milliseconds since the last tick.
    void tick(std::int64_t step);
    void ended();
    void showProgress(bool progress);
    /// Whether there was something new since the last call.
    bool isNew() { return std::exchange(isNew_, false); }

    engine::WeakRef<engine::Text> ButtonLabel, Caption, Game, Label, Nobody, Rules, Timer, TimerLabel, Value;
    engine::WeakRef<engine::Object> UserPlace;
    engine::WeakRef<ZQVCompetitionUserCell> UserMe;
    std::vector<engine::Template<ZQVCompetitionUserCell>> competitionUserCellPrefab;
    /// How many rows have room, the own one among them.
    std::int32_t m_userCount = 10;

private:
    using Row = std::shared_ptr<ZQMCompetitionUser>;
    void send(const char* path, void (CompetitionSide::*answered)(ZQEvent&), bool result);
    void onInfo(ZQEvent& e);
    void onResult(ZQEvent& e);
    void askResult();
    void writeTime(const std::string& time, const std::string& label);
    void showTime();
    void showRules();
    void showRows(const Row& own, ZQMCompetition::List rows);
    ZQMCompetition::Side side() const { return m_competition->side(name_); }

    std::shared_ptr<ZQMCompetition> m_competition;
    const char* name_ = "";
    /// results_: whether the last chart stands there, or is about to. resultsAsked_: whether it was asked for.
    bool results_ = false, resultsAsked_ = false;
    bool isNew_ = false;
    std::int64_t asked_ = 0;
};
