#pragma once
#include "ui/ZQVModal.h"

/// Something that another modal wanted did not work; its context is what errorText() takes.
class ZQVModalError : public ZQVModal {
public:
    void onCreate() override;
    void onHardBackButtonPress() override { onClosePress(); }
    void onClosePress();

    engine::WeakRef<engine::Text> errorText;
};
