#pragma once
#include "ui/LayeredView.h"

/// What things are put on. Its kind, the first that is set in this order: overlay, lobby, selection, title, button,
/// cell, solid; says how much of the theme's colour it shows.
class ZQVPanel : public LayeredView {
public:
    bool m_isOverlay = false, m_isSelection = false, m_isTitle = false, m_isLobby = false, m_isButton = false,
         m_isSolid = false, m_isCell = false;

protected:
    void takeTheme() override;
};
