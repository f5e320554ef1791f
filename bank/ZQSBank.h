/*
 * A scene that drives a BankShelf through its own opening and closing and ignores the toolbar's
 * bank button.
 */
#pragma once
#include "ui/ZQVSceneBase.h"

class BankShelf;

/// The bank as a screen.
class ZQSBank : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneClose() override;
    void onToolbarBankButtonPress() override {}

    engine::WeakRef<BankShelf> m_shelf;
};
