#pragma once
#include "ui/ZQVModal.h"

class BankShelf;

/// The bank over a game's table.
class ZQVModalBank : public ZQVModal {
public:
    void bankStart();
    void onNoPress();
    void onHardBackButtonPress() override { onNoPress(); }

    engine::WeakRef<engine::Text> m_title;
    engine::WeakRef<BankShelf> m_shelf;
};
