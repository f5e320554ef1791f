#include "screens/ZQVLogo.h"

#include "app/ZQApplicationBase.h"
#include "engine/Class.h"

static const auto description =
    engine::Class<ZQVLogo>("ZQVLogo").base<LayeredView>().field("m_isNavbar", &ZQVLogo::m_isNavbar);

void ZQVLogo::takeTheme() {
    using App = ZQApplicationBase;
    setBack(App::themeColorSprite(), m_isNavbar ? App::uiThemeLogoNavbarAlpha : App::uiThemeLogoAlpha,
            m_isNavbar ? App::uiThemeLogoNavbarSaturation : App::uiThemeLogoSaturation);
}
