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
/// place. When it has ended, its last chart stands until the next one begins.
class CompetitionSide : public ZQVObject {
public:
    /// `name` chooses one of the model's two competitions, "win" or "rate".
    void bind(const std::shared_ptr<ZQMCompetition>& competition, const char* name, const std::string& title);
    void ask();
    /// Like ask(), when news may have been missed.
    void askAnew();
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

protected:
    void engineEnabled() override { callLater(&CompetitionSide::showOwnRow, 0); }

private:
    using Row = std::shared_ptr<ZQMCompetitionUser>;
    /// Whether the chart of the competition before this one is known. None: there is none, or the server doesn't tell.
    enum class Last { Unknown, Asked, None, Known };
    void send(const char* path, void (CompetitionSide::*answered)(ZQEvent&), bool result);
    void onInfo(ZQEvent& e);
    void onResult(ZQEvent& e);
    void askResult();
    void writeTime(const std::string& time, const std::string& label);
    void showTime();
    void showRules();
    /// Whether players still gather for the next competition.
    bool gathers() const { return side().updateTime && side().procent <= 99; }
    void showLast();
    void showRows(const Row& own, ZQMCompetition::List rows, bool ended);
    void showOwnRow();
    ZQMCompetition::Side side() const { return m_competition->side(name_); }

    std::shared_ptr<ZQMCompetition> m_competition;
    const char* name_ = "";
    /// results_: whether this competition has just ended, and its last chart stands there or is about to.
    /// resultsAsked_: whether that chart was asked for.
    bool results_ = false, resultsAsked_ = false;
    bool ended_ = false;  // whether the rows are those of the competition before this one
    Last last_ = Last::Unknown;
    engine::WeakRef<engine::Object> ownRow_;  // the own row among the others; null if it stands apart
    bool isNew_ = false;
    std::int64_t asked_ = 0;
};
