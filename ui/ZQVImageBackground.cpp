/*
 * Chooses the sprite, alpha and saturation of a surface from the theme, according to the flags set
 * in its template. takeTheme reads the theme's current values and hands them to setBack.
 */
#include "ui/ZQVImageBackground.h"

#include "engine/Class.h"
#include "ui/Theme.h"

static const auto declaration =
    engine::Class<ZQVImageBackground>("ZQVImageBackground")
        .base<LayeredView>()
        .field("m_useThemeColorGlobalStatusbar", &ZQVImageBackground::m_useThemeColorGlobalStatusbar)
        .field("m_useThemeColorGlobalNavbar", &ZQVImageBackground::m_useThemeColorGlobalNavbar)
        .field("m_useThemeColorGlobalToolbar", &ZQVImageBackground::m_useThemeColorGlobalToolbar)
        .field("m_useThemeColorGlobalBackground", &ZQVImageBackground::m_useThemeColorGlobalBackground)
        .field("m_useThemeColorGlobalModal", &ZQVImageBackground::m_useThemeColorGlobalModal)
        .field("m_useThemeColorGlobalModalGradient", &ZQVImageBackground::m_useThemeColorGlobalModalGradient);

void ZQVImageBackground::takeTheme() {
    const auto color = Theme::themeColorSprite();
    // The first flag that is set decides, so a surface marked both as background and as modal gets
    // the background's values. The three bars share those of the navigation bar. The modal
    // gradient alone keeps the view's own m_backSprite instead of the theme's colour sprite, and a
    // surface without flags takes the defaults.
    if (m_useThemeColorGlobalBackground)
        setBack(color, Theme::uiThemeBackgroundAlpha, Theme::uiThemeBackgroundSaturation);
    else if (m_useThemeColorGlobalStatusbar || m_useThemeColorGlobalNavbar || m_useThemeColorGlobalToolbar)
        setBack(color, Theme::uiThemeNavbarAlpha, Theme::uiThemeNavbarSaturation);
    else if (m_useThemeColorGlobalModal)
        setBack(color, Theme::uiThemeModalAlpha, Theme::uiThemeModalSaturation);
    else if (m_useThemeColorGlobalModalGradient)
        setBack(m_backSprite, Theme::uiThemeModalGradientAlpha, Theme::uiThemeModalGradientSaturation);
    else
        setBack(color, Theme::uiThemeDefaultAlpha, Theme::uiThemeDefaultSaturation);
}
