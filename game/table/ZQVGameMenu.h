/*
 * Declares the table's menu as a modal whose handlers, labels and buttons are public, so that they
 * can be registered by name and the table can switch single buttons on and off.
 */
#pragma once
#include "game/table/ZQVGameModal.h"

namespace ZQ::Game::Common::Modal {

/// The table's menu: what a player can do there besides playing.
class ZQVGameMenu : public ZQVGameModal {
public:
    void onAwake() override;
    void onStart() override;
    void onHardBackButtonPress() override { onCloseTouch(); }

    // The state is passed straight to the button and not kept here, so a button must be bound
    // before its setter has an effect.
    void setInteractableTableInfoButton(bool on);
    void setInteractableProfileButton(bool on);
    void setInteractableOptionsButton(bool on);
    void setInteractableHelpButton(bool on);
    void setInteractableSurrenderButton(bool on);
    void setInteractableDrawButton(bool on);
    void setInteractableWatchButton(bool on);
    void setInteractableExitButton(bool on);

    // The back key ends here as well and closes just the menu, whereas the base class would also
    // pass the key on to the application.
    void onCloseTouch();
    void onButtonTableInfoTouch();
    void onButtonProfileTouch();
    void onButtonSurrenderTouch();
    void onButtonDrawTouch();
    void onButtonWatchTouch();
    void onButtonOptionsTouch();
    void onButtonHelpTouch();
    void onButtonExitTouch();

    engine::WeakRef<engine::Text> TitleLabel, TableInfoButtonLabel, ProfileButtonLabel, OptionsButtonLabel,
        HelpButtonLabel, SurrenderButtonLabel, DrawButtonLabel, WatchButtonLabel, ExitButtonLabel;
    engine::WeakRef<engine::Button> TableInfoButton, ProfileButton, OptionsButton, HelpButton, SurrenderButton,
        DrawButton, WatchButton, ExitButton;
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameMenu;
