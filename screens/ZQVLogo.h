#pragma once
#include "ui/LayeredView.h"

/// The emblem of the club, on the colour that the player chose.
class ZQVLogo : public LayeredView {
public:
    bool m_isNavbar = false;

protected:
    void takeTheme() override;
};
