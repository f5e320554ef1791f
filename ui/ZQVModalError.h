#pragma once
#include "ui/ZQVModal.h"

/// Tells the player in a modal that something did not work. Its context is the `why` of errorText().
class ZQVModalError : public ZQVModal {
public:
    void onCreate() override;
    void onHardBackButtonPress() override { onClosePress(); }
    void onClosePress();

    engine::WeakRef<engine::Text> errorText;
};
