#pragma once
#include "ui/ZQVModal.h"

/// Asks whether the player wants to leave the game.
class ZQVModalExit : public ZQVModal {
public:
    void onAwake() override;
    void onHardBackButtonPress() override { onNoPress(); }
    void onYesPress();
    void onNoPress();

    engine::WeakRef<engine::Text> TitleLabel;
    engine::WeakRef<engine::Button> yesButton, noButton;
    engine::WeakRef<engine::Text> yesButtonLabel, noButtonLabel;
};

/// Ways to come by chips; all that it says stands in its template.
class ZQVModalPointsget : public ZQVModal {
public:
    void onHardBackButtonPress() override { onClosePress(); }
    void onClosePress();
    void onBankPress();
};
