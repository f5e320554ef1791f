/*
 * Runs the parts that the screens of rooms and tables share. Creating the scene starts a wait,
 * fills in the button texts and shows the buttons as they are without a table; answered() ends the
 * wait. A table is opened through open(), which puts the password question before doOpen() where
 * the table is private, and doOpen() hands the table to the game scene. The tab methods go through
 * showTab(), and the two top tabs then have their board load the current game.
 */
#include "screens/TableScene.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "models/ZQMTable.h"
#include "screens/ZQVModalTablePassword.h"
#include "screens/ZQVNavigator.h"
#include "ui/Labels.h"
#include "ui/Tabs.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<TableScene>("TableScene")
                                    .base<ZQVSceneBase>()
                                    .inSomeTemplate("WatchButton", &TableScene::WatchButton)
                                    .inSomeTemplate("WatchPassButton", &TableScene::WatchPassButton)
                                    .optional("WatchLockButton", &TableScene::WatchLockButton)
                                    .inSomeTemplate("JoinButton", &TableScene::JoinButton)
                                    .inSomeTemplate("JoinPassButton", &TableScene::JoinPassButton)
                                    .inSomeTemplate("JoinLockButton", &TableScene::JoinLockButton)
                                    .optional("WatchButtonLabel", &TableScene::WatchButtonLabel)
                                    .optional("WatchPassButtonLabel", &TableScene::WatchPassButtonLabel)
                                    .optional("WatchLockButtonLabel", &TableScene::WatchLockButtonLabel)
                                    .inSomeTemplate("JoinButtonLabel", &TableScene::JoinButtonLabel)
                                    .inSomeTemplate("JoinPassButtonLabel", &TableScene::JoinPassButtonLabel)
                                    .inSomeTemplate("JoinLockButtonLabel", &TableScene::JoinLockButtonLabel)
                                    .optional("Competition", &TableScene::Competition)
                                    .optional("TopRate", &TableScene::TopRate)
                                    .optional("TopWin", &TableScene::TopWin)
                                    .optional("tableInfoTab", &TableScene::tableInfoTab)
                                    .optional("competitionTab", &TableScene::competitionTab)
                                    .optional("topTab", &TableScene::topTab)
                                    .optional("top2Tab", &TableScene::top2Tab)
                                    .optional("tableInfoSelection", &TableScene::tableInfoSelection)
                                    .optional("absoluteSelection", &TableScene::absoluteSelection)
                                    .optional("progressSelection", &TableScene::progressSelection)
                                    .optional("topSelection", &TableScene::topSelection)
                                    .optional("top2Selection", &TableScene::top2Selection)
                                    .operation("onWatch", &TableScene::onWatch)
                                    .operation("onJoin", &TableScene::onJoin)
                                    .operation("onTableInfo", &TableScene::onTableInfo)
                                    .operation("showTableInfoTab", &TableScene::showTableInfoTab)
                                    .operation("showAbsoluteTab", &TableScene::showAbsoluteTab)
                                    .operation("showProgressTab", &TableScene::showProgressTab)
                                    .operation("showTopTab", &TableScene::showTopTab)
                                    .operation("showTop2Tab", &TableScene::showTop2Tab)
                                    .operation("showCompetitionTab", &TableScene::showCompetitionTab)
                                    .operation("showInfoTab", &TableScene::showInfoTab);

void TableScene::OnZQSceneCreate() {
    // The wait starts without a question of its own. Since m_answered is still false on the first
    // opening, it takes the place of the scene's content.
    ask(nullptr);
    setCaption("");
    // The three variants of a button share one text. Just the locked join button gets another one
    // later, in updateButtonsStatus().
    setTexts({{WatchButtonLabel, "quick.WatchButtonLabel"},
              {WatchPassButtonLabel, "quick.WatchButtonLabel"},
              {WatchLockButtonLabel, "quick.WatchButtonLabel"},
              {JoinButtonLabel, "quick.JoinButtonLabel"},
              {JoinPassButtonLabel, "quick.JoinButtonLabel"},
              {JoinLockButtonLabel, "quick.JoinButtonLabel"}});
    // No table is known yet, so the buttons get their state for null. The call is virtual: an
    // override in a derived scene runs here, too, and must cope with null.
    updateButtonsStatus(nullptr);
}

void TableScene::OnZQSceneClose() {
    m_waiting.end();  // the next opening asks anew
    if (Competition) Competition->unsignUpdate();
}

// m_answered isn't reset when the scene closes. A scene that is opened again therefore keeps its
// old content visible and waits on top of it.
void TableScene::ask(Waiting::Call question, std::string label) {
    m_waiting.begin(std::move(question), m_answered ? nullptr : m_layout.get(), std::move(label));
}

void TableScene::answered() {
    m_answered = true;
    m_waiting.end();
}

// Null is ignored, and a public table goes straight to doOpen(). For a private one this returns at
// once, and doOpen() follows when the question's delegate is called.
void TableScene::open(const std::shared_ptr<ZQMTable>& table) {
    if (!table) return;
    // Players who still have a hand there are asked, too: some servers want the password from everybody.
    if (!table->m_private) return doOpen(table);
    auto* question = ZQVModalManager::manager()->modalShow<ZQVModalTablePassword>();
    if (!question) return;
    question->m_table = table;
    // The question may outlive this scene, so the delegate holds a weak reference and does nothing
    // once the scene is gone. It opens the table that the question hands back.
    question->onJoinPressDelegate = [self = engine::WeakRef(this)](const std::shared_ptr<ZQMTable>& opened) {
        if (self) self->doOpen(opened);
    };
}

void TableScene::doOpen(const std::shared_ptr<ZQMTable>& table) {
    m_navigator->gotoScene("ZQSGame", table);
}

void TableScene::updateButtonsStatus(const ZQMTable* table) {
    TableLook::showButtons({WatchButton, WatchPassButton, WatchLockButton, JoinButton, JoinPassButton, JoinLockButton},
                           table);
    // The locked button says why joining isn't possible, and that depends on the table. Without a
    // table the label keeps its last text.
    if (table) setTexts({{JoinLockButtonLabel, TableLook::lockedKey(*table)}});
}

// Marks and pages are switched separately because two marks can share a page: going from
// showAbsoluteTab() to showProgressTab() moves the mark, while competitionTab stays. A template
// without the mark passes null here, too, and then the other marks are left as they are.
void TableScene::showTab(const engine::Object* selection, const engine::Object* page) {
    if (selection)
        showOnly(selection, {tableInfoSelection, absoluteSelection, progressSelection, topSelection, top2Selection});
    showOnly(page, {tableInfoTab, competitionTab, topTab, top2Tab});
}

void TableScene::showTopTab() {
    showTab(topSelection, topTab);
    // The board is optional in the templates, so the tab also works without it. Its game is set
    // anew on each switch to the tab.
    if (TopRate) TopRate->showGame(gameHandle());
}

void TableScene::showTop2Tab() {
    showTab(top2Selection, top2Tab);
    if (TopWin) TopWin->showGame(gameHandle());
}
