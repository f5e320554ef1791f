#include "ui/ZQVImageBackground.h"

#include "app/ZQApplicationBase.h"
#include "engine/Class.h"

static const auto description =
    engine::Class<ZQVImageBackground>("ZQVImageBackground")
        .base<LayeredView>()
        .field("m_useThemeColorGlobalStatusbar", &ZQVImageBackground::m_useThemeColorGlobalStatusbar)
        .field("m_useThemeColorGlobalNavbar", &ZQVImageBackground::m_useThemeColorGlobalNavbar)
        .field("m_useThemeColorGlobalToolbar", &ZQVImageBackground::m_useThemeColorGlobalToolbar)
        .field("m_useThemeColorGlobalBackground", &ZQVImageBackground::m_useThemeColorGlobalBackground)
        .field("m_useThemeColorGlobalModal", &ZQVImageBackground::m_useThemeColorGlobalModal)
        .field("m_useThemeColorGlobalModalGradient", &ZQVImageBackground::m_useThemeColorGlobalModalGradient);

void ZQVImageBackground::takeTheme() {
    using App = ZQApplicationBase;
    const auto color = App::themeColorSprite();
    if (m_useThemeColorGlobalBackground)
        setBack(color, App::uiThemeBackgroundAlpha, App::uiThemeBackgroundSaturation);
    else if (m_useThemeColorGlobalStatusbar || m_useThemeColorGlobalNavbar || m_useThemeColorGlobalToolbar)
        setBack(color, App::uiThemeNavbarAlpha, App::uiThemeNavbarSaturation);
    else if (m_useThemeColorGlobalModal)
        setBack(color, App::uiThemeModalAlpha, App::uiThemeModalSaturation);
    else if (m_useThemeColorGlobalModalGradient)
        setBack(m_backSprite, App::uiThemeModalGradientAlpha, App::uiThemeModalGradientSaturation);
    else
        setBack(color, App::uiThemeDefaultAlpha, App::uiThemeDefaultSaturation);
}
