#pragma once
#include "ui/ZQVModal.h"

class ChatTabs;
class ZQVTableInfo;

namespace ZQ::Game::Common::Modal {

/// What one can read over a table: its chat, all about the table and its game, and the player's contacts. In a
/// computer's wide window it stands beside the table, which goes on in the rest, and what one types goes into its line.
class ZQVGameChatModal : public ZQVModal {
public:
    /// Whether the window leaves the table enough beside it.
    static bool hasRoom();
    bool isBeside() const { return m_isPanel || beside_; }

    void onStart() override;
    void onRetire() override;
    void onHardBackButtonPress() override;
    void onCloseTouch();
    /// Shows the page of the tab that is on.
    void onTab();
    void switchToTop();

    void showTableInfoTab() { showPage(tableInfoTab, tableInfoSelection); }
    void showCompetitionTopTab() { showPage(competitionTab, competitionTopSelection); }
    void showCompetitionProgressTab() { showPage(competitionTab, competitionProgressSelection); }
    void showTopTab() { showPage(topTab, topSelection); }
    void showTop2Tab() { showPage(top2Tab, top2Selection); }

    /// Its template has put it beside the table: the back key is the table's.
    bool m_isPanel = false;
    engine::WeakRef<ChatTabs> m_tabs;
    engine::WeakRef<engine::Object> ground, chatPage, infoPage, contactsPage;
    engine::WeakRef<engine::Object> tableInfoTab, competitionTab, topTab, top2Tab;
    engine::WeakRef<engine::Object> tableInfoSelection, competitionTopSelection, competitionProgressSelection,
        topSelection, top2Selection;

protected:
    /// After whoever opens something over the table.
    void engineLateUpdate() override;

private:
    void makeRoom();
    void listen();
    void showPage(const engine::Object* page, const engine::Object* mark);

    /// The game's window, which leaves room.
    engine::WeakRef<engine::Object> table_;
    bool beside_ = false, writes_ = false;
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameChatModal;
