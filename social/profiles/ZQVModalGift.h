#pragma once
#include "ui/ZQVModal.h"

class KeepsakeCell;

/// One gift of somebody's, to be kept or thrown away. Who shows it gives it the captions, and the cell its gift.
class ZQVModalGift : public ZQVModal {
public:
    void setLabes(const std::string& title, const std::string& yes, const std::string& no, const std::string& descr);
    void onYesPress();
    virtual void onNoPress();
    void onHardBackButtonPress() override { onYesPress(); }

    engine::WeakRef<KeepsakeCell> cell;
    engine::WeakRef<engine::Text> titleLabel, yesButtonLabel, noButtonLabel;
};

/// The same with an award, which is thrown away only after another question.
class ZQVModalAward : public ZQVModalGift {
public:
    void onNoPress() override;
};
