#pragma once
#include "ui/ZQVModal.h"

/// Asks whether the player wants to leave. Then it logs them out, or ends the client if there is no open session.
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

/// Shows ways to get chips. All its texts are in its template.
class ZQVModalPointsget : public ZQVModal {
public:
    void onHardBackButtonPress() override { onClosePress(); }
    void onClosePress();
    void onBankPress();
};
