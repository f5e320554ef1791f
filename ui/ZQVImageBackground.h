#pragma once
#include "ui/LayeredView.h"

/// The surface behind bars, modals and screens, and behind each state of a themed control.
class ZQVImageBackground : public LayeredView {
public:
    bool m_useThemeColorGlobalStatusbar = false, m_useThemeColorGlobalNavbar = false,
         m_useThemeColorGlobalToolbar = false, m_useThemeColorGlobalBackground = false,
         m_useThemeColorGlobalModal = false, m_useThemeColorGlobalModalGradient = false;

protected:
    void takeTheme() override;
};
