#pragma once
#include "ui/ZQVModal.h"

class ChatTabs;
class ZQVTableInfo;

namespace ZQ::Game::Common::Modal {

/// What one can read over a table: its chat, all about the table and its game, and the player's contacts.
class ZQVGameChatModal : public ZQVModal {
public:
    void onStart() override;
    void onHardBackButtonPress() override { onCloseTouch(); }
    void onCloseTouch();
    /// Shows the page of the tab that is on.
    void onTab();
    void switchToTop();

    void showTableInfoTab() { showPage(tableInfoTab); }
    void showCompetitionTopTab() { showPage(competitionTab); }
    void showTopTab() { showPage(topTab); }
    void showTop2Tab() { showPage(top2Tab); }

    engine::Ref<ChatTabs> m_tabs;
    engine::Ref<engine::Object> chatPage, infoPage, contactsPage;
    engine::Ref<engine::Object> tableInfoTab, competitionTab, topTab, top2Tab;
    engine::Ref<engine::Object> tableInfoSelection, competitionTopSelection, topSelection, top2Selection;

private:
    void showPage(const engine::Object* page);
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameChatModal;
