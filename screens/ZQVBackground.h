#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Image;
}

/// The background of a screen: the felt in the colour, pattern and light that the player chose.
class ZQVBackground : public ZQVObject {
public:
    void onStart() override;
    void setTheme();
    void onTheme(ZQEvent&) { setTheme(); }

    engine::WeakRef<engine::Image> m_color, m_back, m_art;
    /// The part of the screen that the background lies behind, which decides how bright it is. The first that is set in
    /// this order counts.
    bool m_useThemeColorGlobal = false, m_useThemeColorGlobalStatusbar = false, m_useThemeColorGlobalNavbar = false,
         m_useThemeColorGlobalToolbar = false, m_useThemeColorGlobalBackground = false;
};
