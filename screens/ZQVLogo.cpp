/*
 * Passes the theme's colour sprite to setBack with one of two pairs of alpha and saturation,
 * chosen by m_isNavbar.
 */
#include "screens/ZQVLogo.h"

#include "engine/Class.h"
#include "ui/Theme.h"

static const auto declaration =
    engine::Class<ZQVLogo>("ZQVLogo").base<LayeredView>().field("m_isNavbar", &ZQVLogo::m_isNavbar);

void ZQVLogo::takeTheme() {
    setBack(Theme::themeColorSprite(), m_isNavbar ? Theme::uiThemeLogoNavbarAlpha : Theme::uiThemeLogoAlpha,
            m_isNavbar ? Theme::uiThemeLogoNavbarSaturation : Theme::uiThemeLogoSaturation);
}
