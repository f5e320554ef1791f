#pragma once
#include "ui/LayeredView.h"

/// A surface on which things lie. Its kind says how much of the theme's colour it shows. If several kinds are set, the
/// first in this order counts: overlay, lobby, selection, title, button, cell, solid.
class ZQVPanel : public LayeredView {
public:
    bool m_isOverlay = false, m_isSelection = false, m_isTitle = false, m_isLobby = false, m_isButton = false,
         m_isSolid = false, m_isCell = false;

protected:
    void takeTheme() override;
};
