/*
 * Shows the chat and its neighbouring pages over the table or, in a large desktop window, beside
 * it. At the end of each frame makeRoom compares the window with the current layout and rearranges
 * both sides only on a change. It sets beside_, on which listen then depends to steer typed text
 * into the chat's input field. The tab methods choose which page is visible and which mark goes
 * with it.
 */
#include "game/table/ZQVGameChatModal.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "engine/Platform.h"
#include "engine/Screen.h"
#include "engine/TextInput.h"
#include "game/adapters/ZQVGameWindow.h"
#include "game/table/ZQVGame.h"
#include "models/ZQMTable.h"
#include "screens/IGameBoard.h"
#include "screens/ZQSGame.h"
#include "screens/ZQVNavigator.h"
#include "social/chat/ChatTabs.h"
#include "social/chat/Conversation.h"
#include "social/chat/MessageToast.h"
#include "ui/ScaledFill.h"
#include "ui/Tabs.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSelectable.h"

namespace ZQ::Game::Common::Modal {

// The parts registered with field are used without a null check, as m_tabs and chatPage are in
// onTab. The others may be missing from a template, so code that touches them has to allow for
// null.
static const auto declaration =
    engine::Class<ZQVGameChatModal>("ZQVGameChatModal")
        .base<ZQVModal>()
        .field("m_tabs", &ZQVGameChatModal::m_tabs)
        .inSomeTemplate("ground", &ZQVGameChatModal::ground)
        .field("chatPage", &ZQVGameChatModal::chatPage)
        .inSomeTemplate("infoPage", &ZQVGameChatModal::infoPage)
        .inSomeTemplate("contactsPage", &ZQVGameChatModal::contactsPage)
        .inSomeTemplate("tableInfoTab", &ZQVGameChatModal::tableInfoTab)
        .inSomeTemplate("competitionTab", &ZQVGameChatModal::competitionTab)
        .inSomeTemplate("topTab", &ZQVGameChatModal::topTab)
        .inSomeTemplate("top2Tab", &ZQVGameChatModal::top2Tab)
        .inSomeTemplate("tableInfoSelection", &ZQVGameChatModal::tableInfoSelection)
        .inSomeTemplate("competitionTopSelection", &ZQVGameChatModal::competitionTopSelection)
        .optional("competitionProgressSelection", &ZQVGameChatModal::competitionProgressSelection)
        .inSomeTemplate("topSelection", &ZQVGameChatModal::topSelection)
        .inSomeTemplate("top2Selection", &ZQVGameChatModal::top2Selection)
        .operation("onCloseTouch", &ZQVGameChatModal::onCloseTouch)
        .operation("onTab", &ZQVGameChatModal::onTab)
        .operation("showTableInfoTab", &ZQVGameChatModal::showTableInfoTab)
        .operation("showCompetitionTopTab", &ZQVGameChatModal::showCompetitionTopTab)
        .operation("showCompetitionProgressTab", &ZQVGameChatModal::showCompetitionProgressTab)
        .operation("showTopTab", &ZQVGameChatModal::showTopTab)
        .operation("showTop2Tab", &ZQVGameChatModal::showTop2Tab);

/// The part of the window's width that the chat takes beside the table.
constexpr float part = 0.29f;

/// The window of the game in view.
static ZQVGameWindow* gameWindow() {
    // Null whenever the last scene in the stack is not the game's, so makeRoom and listen leave
    // the table alone then.
    auto* navigator = ZQNavigatorBase::navigator();
    auto* scene = navigator ? dynamic_cast<ZQSGame*>(navigator->LastSceneInStack()) : nullptr;
    return scene ? dynamic_cast<ZQVGameWindow*>(scene->gameWindow.get()) : nullptr;
}

// Sizes are divided by the screen's density before they are compared. The table's part must also
// stay wider than it is high: 1920 by 1080 leaves 1363 and passes, 1280 by 960 leaves 909 and
// fails.
bool ZQVGameChatModal::hasRoom() {
    constexpr float leastWidth = 1260, leastHeight = 640;
    const engine::DeviceInfo& machine = engine::deviceInfo();
    const engine::Vec2 size = engine::Vec2(machine.width, machine.height) / engine::Screen::density();
    return machine.kind == engine::DeviceInfo::Kind::Desktop && size.x >= leastWidth && size.y >= leastHeight &&
           size.x * (1 - part) > size.y;
}

/// The table and the chat are drawn as in a window that is as wide as the table's part. So are messages that appear
/// over all screens.
void ZQVGameChatModal::makeRoom() {
    // A panel, a closing chat or a small window gives null here, which means the full width for
    // the table.
    auto* window = !m_isPanel && !isRetire() && hasRoom() ? gameWindow() : nullptr;
    engine::Object* table = window ? &window->object() : nullptr;
    // The second test matters when the game's window is gone: table_ and table are then both null,
    // but beside_ is still true and the layout must be reset.
    if (table == table_ && beside_ == (table != nullptr)) return;
    beside_ = table != nullptr;
    const float rest = beside_ ? 1 - part : 1;
    const auto* root = ZQVRoot::current();
    // On the way back table is null, so the window to widen again comes from table_. For this
    // reason table_ is replaced only after the loop.
    for (engine::Object* shown : {table_ ? table_.get() : table, root ? root->CallPlace.get() : nullptr})
        if (shown) fillScaled(shown->transform(), rest, 0, rest);
    // Beside the table the chat fills the width from 0.71 to 1, otherwise from 0 to 1.
    fillScaled(transform(), rest, beside_ ? rest : 0, 1);
    engine::setActive(ground, beside_);
    table_ = table;
    engine::input().blockAfterClose();  // what the player is about to press has moved
}

/// Typed text goes to the chat, also after a press on the table, but only while nothing covers the table: what covers
/// it may ask for a password.
void ZQVGameChatModal::listen() {
    auto* window = gameWindow();
    const auto* table = window ? dynamic_cast<ZQVGame*>(window->m_gameView.get()) : nullptr;
    auto* talk = object().find<Conversation>(false);
    if (!table || !talk) return;
    auto& line = *talk->m_input;
    auto& input = engine::input();
    if (table->isCovered()) {
        // Only the chat's own line loses the focus. A field in whatever covers the table keeps it.
        if (input.focused() == &line.object()) input.focus(nullptr);
    } else if (!input.focused()) {
        // writes_ holds whether the line was being edited at the end of the last call. If so, a
        // lost focus is taken back at once, unless the Back key was pressed, which lets the player
        // stop writing. Otherwise the line waits for text.
        writes_ && !input.wentDown(engine::Key::Back) ? line.beginEditing() : line.awaitText();
    }
    writes_ = line.editing();
}

void ZQVGameChatModal::engineLateUpdate() {
    // Comes first because it decides beside_.
    makeRoom();
    if (beside_) listen();
}

void ZQVGameChatModal::onRetire() {
    // With isRetire() true makeRoom finds no window to share, so the table gets its width back
    // before the chat goes.
    makeRoom();
    ZQVModal::onRetire();
}

void ZQVGameChatModal::onStart() {
    makeRoom();
    MessageToast::giveWay(object());  // its tabs lie at the upper edge
    const auto table = ZQVGameWindow::table;
    if (!table) return;
    // Only the boards need the table. Without one the chat has still been laid out.
    for (auto* board : object().findAll<IGameBoard>()) board->showGame(table->m_handle());
}

void ZQVGameChatModal::onHardBackButtonPress() {
    m_isPanel ? ZQApplication::app()->navigator()->onHardBackButtonPress() : onCloseTouch();
}

void ZQVGameChatModal::onCloseTouch() {
    ZQVModalManager::manager()->modalHide<ZQVGameChatModal>(true);
}

void ZQVGameChatModal::onTab() {
    // The answers of isSwitchToChat and isSwitchToContacts are read after this update.
    m_tabs->switchToChatUpdate();
    // Without a contacts page contacts stays false, so the information page is shown for that tab
    // instead.
    const bool chat = m_tabs->isSwitchToChat(), contacts = contactsPage && m_tabs->isSwitchToContacts();
    chatPage->setActive(chat);
    engine::setActive(contactsPage, contacts);
    engine::setActive(infoPage, !chat && !contacts);
}

void ZQVGameChatModal::switchToTop() {
    // A template without this page sends the player to the separate scene.
    if (!topTab) {
        ZQApplication::app()->navigator()->gotoScene("ZQSTop");
        return;
    }
    // The toggle is set first, then showTopTab picks the page within that tab.
    if (auto* info = m_tabs->tab("1")) info->m_toggle->setOn(true);
    showTopTab();
}

// Page and mark are chosen separately because two marks, competitionTopSelection and
// competitionProgressSelection, share competitionTab.
void ZQVGameChatModal::showPage(const engine::Object* page, const engine::Object* mark) {
    showOnly(page, {tableInfoTab, competitionTab, topTab, top2Tab});
    showOnly(mark,
             {tableInfoSelection, competitionTopSelection, competitionProgressSelection, topSelection, top2Selection});
}

}  // namespace ZQ::Game::Common::Modal
