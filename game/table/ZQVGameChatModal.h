#pragma once
#include "ui/ZQVModal.h"

class ChatTabs;
class ZQVTableInfo;

namespace ZQ::Game::Common::Modal {

/// What one can read over a table: its chat, all about the table and its game, and the player's contacts.
class ZQVGameChatModal : public ZQVModal {
public:
    void onStart() override;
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

    /// It stands beside the table: the back key is the table's.
    bool m_isPanel = false;
    engine::Ref<ChatTabs> m_tabs;
    engine::Ref<engine::Object> chatPage, infoPage, contactsPage;
    engine::Ref<engine::Object> tableInfoTab, competitionTab, topTab, top2Tab;
    engine::Ref<engine::Object> tableInfoSelection, competitionTopSelection, competitionProgressSelection, topSelection,
        top2Selection;

private:
    void showPage(const engine::Object* page, const engine::Object* mark);
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameChatModal;
