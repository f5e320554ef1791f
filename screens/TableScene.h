#pragma once
#include "engine/Template.h"
#include "screens/IGameBoard.h"
#include "screens/IZQNavbarSegue.h"
#include "screens/TableLook.h"
#include "ui/Waiting.h"
#include "ui/ZQVSceneBase.h"

/// Base of the screens of a room and of one table: the buttons to watch and to play, the question for a private table's
/// password, waiting for the server, and tabs with boards about the game.
class TableScene : public ZQVSceneBase, public IZQNavbarSegue {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneClose() override;

    void open(const std::shared_ptr<ZQMTable>& table) override;
    /// Opens the table once the password is known, or none is needed.
    virtual void doOpen(const std::shared_ptr<ZQMTable>& table);

    void showTableInfoTab() { showTab(tableInfoSelection, tableInfoTab); }
    void showAbsoluteTab() { showTab(absoluteSelection, competitionTab); }
    void showProgressTab() { showTab(progressSelection, competitionTab); }
    void showTopTab();
    void showTop2Tab();
    void showCompetitionTab() { showTab(nullptr, competitionTab); }
    void showInfoTab() { showTab(nullptr, tableInfoTab); }

    engine::WeakRef<engine::Object> WatchButton, WatchPassButton, WatchLockButton, JoinButton, JoinPassButton,
        JoinLockButton;
    engine::WeakRef<engine::Text> WatchButtonLabel, WatchPassButtonLabel, WatchLockButtonLabel, JoinButtonLabel,
        JoinPassButtonLabel, JoinLockButtonLabel;
    engine::WeakRef<IGameBoard> Competition, TopRate, TopWin;
    engine::WeakRef<engine::Object> tableInfoTab, competitionTab, topTab, top2Tab;
    engine::WeakRef<engine::Object> tableInfoSelection, absoluteSelection, progressSelection, topSelection,
        top2Selection;

protected:
    virtual void updateButtonsStatus(const ZQMTable* table);
    /// Asks the server and waits. The wait replaces the scene's content until answered() is first called; later it lies
    /// over everything.
    void ask(Waiting::Call question, std::string label = Waiting::oneMoment);
    void answered();

    Waiting m_waiting{*this};

private:
    /// Shows a page and marks its tab. Without `selection` the marks stay.
    void showTab(const engine::Object* selection, const engine::Object* page);

    bool m_answered = false;
};
