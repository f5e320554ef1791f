#pragma once
#include "ui/ZQVModal.h"

class KeepsakeCell;

/// Shows a gift, to be kept or thrown away. The caller sets the captions, and gives the gift to `cell`.
class ZQVModalGift : public ZQVModal {
public:
    void setLabes(const std::string& title, const std::string& yes, const std::string& no, const std::string& descr);
    void onYesPress();
    virtual void onNoPress();
    void onHardBackButtonPress() override { onYesPress(); }

    engine::WeakRef<KeepsakeCell> cell;
    engine::WeakRef<engine::Text> titleLabel, yesButtonLabel, noButtonLabel;
};

/// The same for an award, which is thrown away only after another question.
class ZQVModalAward : public ZQVModalGift {
public:
    void onNoPress() override;
};
