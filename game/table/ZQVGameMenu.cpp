/*
 * Fills in the menu's captions and turns presses on its buttons into calls on the table that owns
 * it or on that table's window. The captions come in two passes: onAwake() sets those that need no
 * game, and onStart() adds the game's title and the table number, which it reads through m_owner.
 * Table info, profile and help go to the window, while surrender, draw, watching and leaving go to
 * the table itself. If the owner is missing, or for the window its adapter, the menu still closes
 * and the request is dropped.
 */
#include "game/table/ZQVGameMenu.h"

#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Parts.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQVGame.h"
#include "screens/IZQVGameWindow.h"

// Registers the fields and touch handlers under string names during static initialization. The
// strings are independent of the C++ identifiers, so renaming a member here doesn't rename what is
// registered.
static const auto declaration = engine::Class<ZQVGameMenu>("ZQ::Game::Common::Modal::ZQVGameMenu")
                                    .base<ZQVGameModal>()
                                    .inSomeTemplate("TitleLabel", &ZQVGameMenu::TitleLabel)
                                    .inSomeTemplate("TableInfoButtonLabel", &ZQVGameMenu::TableInfoButtonLabel)
                                    .inSomeTemplate("ProfileButtonLabel", &ZQVGameMenu::ProfileButtonLabel)
                                    .inSomeTemplate("OptionsButtonLabel", &ZQVGameMenu::OptionsButtonLabel)
                                    .inSomeTemplate("HelpButtonLabel", &ZQVGameMenu::HelpButtonLabel)
                                    .inSomeTemplate("SurrenderButtonLabel", &ZQVGameMenu::SurrenderButtonLabel)
                                    .inSomeTemplate("DrawButtonLabel", &ZQVGameMenu::DrawButtonLabel)
                                    .inSomeTemplate("WatchButtonLabel", &ZQVGameMenu::WatchButtonLabel)
                                    .inSomeTemplate("ExitButtonLabel", &ZQVGameMenu::ExitButtonLabel)
                                    .inSomeTemplate("TableInfoButton", &ZQVGameMenu::TableInfoButton)
                                    .inSomeTemplate("ProfileButton", &ZQVGameMenu::ProfileButton)
                                    .inSomeTemplate("OptionsButton", &ZQVGameMenu::OptionsButton)
                                    .inSomeTemplate("HelpButton", &ZQVGameMenu::HelpButton)
                                    .inSomeTemplate("SurrenderButton", &ZQVGameMenu::SurrenderButton)
                                    .inSomeTemplate("DrawButton", &ZQVGameMenu::DrawButton)
                                    .inSomeTemplate("WatchButton", &ZQVGameMenu::WatchButton)
                                    .inSomeTemplate("ExitButton", &ZQVGameMenu::ExitButton)
                                    .operation("onCloseTouch", &ZQVGameMenu::onCloseTouch)
                                    .operation("onButtonTableInfoTouch", &ZQVGameMenu::onButtonTableInfoTouch)
                                    .operation("onButtonProfileTouch", &ZQVGameMenu::onButtonProfileTouch)
                                    .operation("onButtonSurrenderTouch", &ZQVGameMenu::onButtonSurrenderTouch)
                                    .operation("onButtonDrawTouch", &ZQVGameMenu::onButtonDrawTouch)
                                    .operation("onButtonWatchTouch", &ZQVGameMenu::onButtonWatchTouch)
                                    .operation("onButtonOptionsTouch", &ZQVGameMenu::onButtonOptionsTouch)
                                    .operation("onButtonHelpTouch", &ZQVGameMenu::onButtonHelpTouch)
                                    .operation("onButtonExitTouch", &ZQVGameMenu::onButtonExitTouch);

namespace ZQ::Game::Common::Modal {

namespace {
// A template may lack some of the buttons, so a null one is skipped. Nothing is remembered for it.
void enable(engine::Button* button, bool on) {
    if (button) button->setInteractable(on);
}
// Goes from the table through its adapter to the window, and gives null as soon as one link is
// missing. Callers must check the result.
IZQVGameWindow* windowOf(const ZQVGame* owner) {
    const auto* game = owner ? owner->m_adapterHelper() : nullptr;
    return game ? game->m_window.get() : nullptr;
}
}  // namespace

// The title stays blank until onStart() knows which game is played. The table button gets its
// plain caption here, which remains if onStart() finds no game.
void ZQVGameMenu::onAwake() {
    ZQVGameModal::onAwake();
    engine::setText(TitleLabel, "");
    engine::setText(OptionsButtonLabel, "");
    const std::pair<engine::Text*, const char*> captions[] = {
        {TableInfoButtonLabel, "game.game_table"}, {ProfileButtonLabel, "game.game_profile"},
        {HelpButtonLabel, "game.game_help"},       {SurrenderButtonLabel, "game.game_surrender"},
        {DrawButtonLabel, "game.game_draw"},       {WatchButtonLabel, "game.game_watch"},
        {ExitButtonLabel, "game.game_exit"}};
    for (const auto& [label, key] : captions) engine::setText(label, localizable(key));
}

// Needs m_owner, which the base class takes from the creation context in onCreate(). Without a
// table or an adapter, the captions from onAwake() stay as they are.
void ZQVGameMenu::onStart() {
    ZQVGameModal::onStart();
    const auto* game = m_owner ? m_owner->m_adapterHelper() : nullptr;
    if (!game) return;
    // The game's handle completes the key: a handle "abc" would look up "games.abc".
    engine::setText(TitleLabel, localizable("games." + game->gameHandle()));
    // Replaces the plain caption with the same word followed by the table, so table 17 adds " 17"
    // to it.
    engine::setText(TableInfoButtonLabel, fmt::format("{} {}", localizable("game.game_table"), game->gameTable()));
}

// Like the setters below, this changes only whether the button reacts. It neither hides the button
// nor closes the menu.
void ZQVGameMenu::setInteractableTableInfoButton(bool on) {
    enable(TableInfoButton, on);
}
void ZQVGameMenu::setInteractableProfileButton(bool on) {
    enable(ProfileButton, on);
}
void ZQVGameMenu::setInteractableOptionsButton(bool on) {
    enable(OptionsButton, on);
}
void ZQVGameMenu::setInteractableHelpButton(bool on) {
    enable(HelpButton, on);
}
void ZQVGameMenu::setInteractableSurrenderButton(bool on) {
    enable(SurrenderButton, on);
}
void ZQVGameMenu::setInteractableDrawButton(bool on) {
    enable(DrawButton, on);
}
void ZQVGameMenu::setInteractableWatchButton(bool on) {
    enable(WatchButton, on);
}
void ZQVGameMenu::setInteractableExitButton(bool on) {
    enable(ExitButton, on);
}

// Serves the hardware back key too. Input is blocked before the menu goes, while the handlers that
// lead to the window leave input alone.
void ZQVGameMenu::onCloseTouch() {
    engine::input().blockAfterClose();
    hideModal();
}

// Each closes the menu first. The menu object lives until the frame ends, even if the call ends the table.
void ZQVGameMenu::onButtonTableInfoTouch() {
    hideModal();
    // The window is looked up only after hiding, so a table or window that went away meanwhile
    // gives null and not a stale pointer.
    if (auto* window = windowOf(m_owner)) window->goToTableInfo();
}
void ZQVGameMenu::onButtonProfileTouch() {
    hideModal();
    if (auto* window = windowOf(m_owner)) window->goToProfile();
}
void ZQVGameMenu::onButtonHelpTouch() {
    hideModal();
    if (auto* window = windowOf(m_owner)) window->goToInfo();
}
void ZQVGameMenu::onButtonSurrenderTouch() {
    hideModal();
    // The menu doesn't carry out the surrender itself. It leaves the next step to the table, as
    // the draw button does.
    if (m_owner) m_owner->modalVotingSurrender();
}
void ZQVGameMenu::onButtonDrawTouch() {
    hideModal();
    if (m_owner) m_owner->modalVotingDraw();
}
void ZQVGameMenu::onButtonWatchTouch() {
    engine::input().blockAfterAnswer();  // another press there would sit down again
    hideModal();
    // The weak reference is tested after hideModal(), because hiding runs other code before the
    // table is called.
    if (m_owner) m_owner->gameWatcherEnter();
}
void ZQVGameMenu::onButtonOptionsTouch() {
    hideModal();
    engine::logError("Not Realized");
}
void ZQVGameMenu::onButtonExitTouch() {
    hideModal();
    if (m_owner) m_owner->exit();
}

}  // namespace ZQ::Game::Common::Modal
