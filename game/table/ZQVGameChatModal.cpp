#include "game/table/ZQVGameChatModal.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/adapters/ZQVGameWindow.h"
#include "models/ZQMTable.h"
#include "screens/IGameBoard.h"
#include "screens/ZQSGame.h"
#include "screens/ZQVNavigator.h"
#include "social/chat/ChatTabs.h"
#include "ui/Tabs.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSelectable.h"

namespace ZQ::Game::Common::Modal {

static const auto declaration =
    engine::Class<ZQVGameChatModal>("ZQVGameChatModal")
        .base<ZQVModal>()
        .field("m_tabs", &ZQVGameChatModal::m_tabs)
        .field("chatPage", &ZQVGameChatModal::chatPage)
        .somewhere("infoPage", &ZQVGameChatModal::infoPage)
        .somewhere("contactsPage", &ZQVGameChatModal::contactsPage)
        .somewhere("tableInfoTab", &ZQVGameChatModal::tableInfoTab)
        .somewhere("competitionTab", &ZQVGameChatModal::competitionTab)
        .somewhere("topTab", &ZQVGameChatModal::topTab)
        .somewhere("top2Tab", &ZQVGameChatModal::top2Tab)
        .somewhere("tableInfoSelection", &ZQVGameChatModal::tableInfoSelection)
        .somewhere("competitionTopSelection", &ZQVGameChatModal::competitionTopSelection)
        .maybe("competitionProgressSelection", &ZQVGameChatModal::competitionProgressSelection)
        .somewhere("topSelection", &ZQVGameChatModal::topSelection)
        .somewhere("top2Selection", &ZQVGameChatModal::top2Selection)
        .operation("onCloseTouch", &ZQVGameChatModal::onCloseTouch)
        .operation("onTab", &ZQVGameChatModal::onTab)
        .operation("showTableInfoTab", &ZQVGameChatModal::showTableInfoTab)
        .operation("showCompetitionTopTab", &ZQVGameChatModal::showCompetitionTopTab)
        .operation("showCompetitionProgressTab", &ZQVGameChatModal::showCompetitionProgressTab)
        .operation("showTopTab", &ZQVGameChatModal::showTopTab)
        .operation("showTop2Tab", &ZQVGameChatModal::showTop2Tab);

void ZQVGameChatModal::onStart() {
    const auto table = ZQVGameWindow::table;
    if (!table) return;
    for (auto* board : object().findAll<IGameBoard>()) board->showGame(table->m_handle());
}

void ZQVGameChatModal::onHardBackButtonPress() {
    m_isPanel ? ZQApplication::app()->navigator()->onHardBackButtonPress() : onCloseTouch();
}

void ZQVGameChatModal::onCloseTouch() {
    ZQVModalManager::manager()->modalHide<ZQVGameChatModal>(true);
}

void ZQVGameChatModal::onTab() {
    m_tabs->switchToChatUpdate();
    const bool chat = m_tabs->isSwitchToChat(), contacts = contactsPage && m_tabs->isSwitchToContacts();
    chatPage->setActive(chat);
    engine::activate(contactsPage, contacts);
    engine::activate(infoPage, !chat && !contacts);
}

void ZQVGameChatModal::switchToTop() {
    if (!topTab) {
        ZQApplication::app()->navigator()->gotoScene("ZQSTop");
        return;
    }
    if (auto* info = m_tabs->tab("1")) info->m_toggle->setOn(true);
    showTopTab();
}

void ZQVGameChatModal::showPage(const engine::Object* page, const engine::Object* mark) {
    showOnly(page, {tableInfoTab, competitionTab, topTab, top2Tab});
    showOnly(mark,
             {tableInfoSelection, competitionTopSelection, competitionProgressSelection, topSelection, top2Selection});
}

}  // namespace ZQ::Game::Common::Modal
