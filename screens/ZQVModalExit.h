#pragma once
#include "ui/ZQVModal.h"

/// Asks whether the player wants to leave the game.
class ZQVModalExit : public ZQVModal {
public:
    void onAwake() override;
    void onHardBackButtonPress() override { onNoPress(); }
    void onYesPress();
    void onNoPress();

    engine::Ref<engine::Text> TitleLabel;
    engine::Ref<engine::Button> yesButton, noButton;
    engine::Ref<engine::Text> yesButtonLabel, noButtonLabel;
};

/// Ways to come by chips; all that it says stands in its template.
class ZQVModalPointsget : public ZQVModal {
public:
    void onHardBackButtonPress() override { onClosePress(); }
    void onClosePress();
    void onBankPress();
};
