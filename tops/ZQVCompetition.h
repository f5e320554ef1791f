#pragma once
#include "screens/IGameBoard.h"
#include "tops/CompetitionSide.h"

/// The two competitions of a game, kept up to date as long as they are in view: the most wins and the best rate.
class ZQVCompetition : public ZQVObject, public IGameBoard {
public:
    void onStart() override;
    void onRetire() override { unsignUpdate(); }
    /// `captions`: the game's name stands behind the competition's.
    void createCompetition(const std::shared_ptr<ZQMCompetition>& competition, bool captions = false);
    void unsignUpdate() override;
    void showGame(const std::string& handle) override;
    void topTabPress() { showTab(true); }
    void progressTabPress() { showTab(false); }

    engine::WeakRef<CompetitionSide> topTab, progressTab;
    std::shared_ptr<ZQMCompetition> m_competition;

private:
    static constexpr std::int64_t tick = 500, progressTimeout = 5000;
    void showTab(bool top);
    void doCreateCompetition();
    void askAll();
    CompetitionSide* sideOf(const std::string& name) const;
    void onTimer(ZQEvent& e);
    void onSessionOpen(ZQEvent& e);
    void onCompetitionRun(ZQEvent& e);
    void onCompetitionUpdate(ZQEvent& e);
    void onCompetitionEnd(ZQEvent& e);
    void onRound(ZQEvent&) { askAll(); }

    bool runs_ = false, captions_ = false;
    /// Whether the rows show the progress now. They show the score and the progress in turn.
    bool progress_ = false;
    std::int64_t now_ = 0, turned_ = 0;
};
