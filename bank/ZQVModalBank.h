#pragma once
#include "ui/ZQVModal.h"

class BankShelf;

/// The bank over a game's table.
class ZQVModalBank : public ZQVModal {
public:
    void bankStart();
    void onNoPress();
    void onHardBackButtonPress() override { onNoPress(); }

    engine::Ref<engine::Text> m_title;
    engine::Ref<BankShelf> m_shelf;
};
