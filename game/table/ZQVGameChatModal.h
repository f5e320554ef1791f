#pragma once
#include "ui/ZQVModal.h"

class ChatTabs;
class ZQVTableInfo;

namespace ZQ::Game::Common::Modal {

/// The pages that a player can read over a table: its chat, information on the table and its game, and the player's
/// contacts. In a computer's wide window they stand beside the table, which takes the rest, and typed text goes into
/// the chat's input field.
class ZQVGameChatModal : public ZQVModal {
public:
    /// Whether the window leaves the table enough room beside the chat.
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

    /// Whether its template puts it beside the table. The back key is for the table then.
    bool m_isPanel = false;
    engine::WeakRef<ChatTabs> m_tabs;
    engine::WeakRef<engine::Object> ground, chatPage, infoPage, contactsPage;
    engine::WeakRef<engine::Object> tableInfoTab, competitionTab, topTab, top2Tab;
    engine::WeakRef<engine::Object> tableInfoSelection, competitionTopSelection, competitionProgressSelection,
        topSelection, top2Selection;

protected:
    /// Runs after everything that may have opened something over the table in this frame.
    void engineLateUpdate() override;

private:
    void makeRoom();
    void listen();
    void showPage(const engine::Object* page, const engine::Object* mark);

    /// The game's window while it makes room for the chat, else null.
    engine::WeakRef<engine::Object> table_;
    bool beside_ = false, writes_ = false;
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameChatModal;
