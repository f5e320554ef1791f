#pragma once
#include "ui/ZQVModal.h"

/// Asks at a table whether the player wants to log out.
class ZQVExitGame : public ZQVModal {
public:
    void setTitleCaption(const std::string& text);
    void setButtonYesCaption(const std::string& text);
    void setButtonNoCaption(const std::string& text);
    void onButtonYesTouch();
    void onButtonNoTouch();
    void onCloseTouch() { onButtonNoTouch(); }
    void onHardBackButtonPress() override { onButtonNoTouch(); }

    engine::WeakRef<engine::Text> m_buttonYes, m_buttonNo, m_title;
};
