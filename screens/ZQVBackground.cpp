/*
 * Paints up to three layers, colour, back and art, with the sprites of the current theme, once at
 * the start and again at each theme change. Flags set on the object decide the tint, and a
 * template may lack any of the layers.
 */
#include "screens/ZQVBackground.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "ui/Theme.h"

static const auto declaration =
    engine::Class<ZQVBackground>("ZQVBackground")
        .base<ZQVObject>()
        .inSomeTemplate("m_color", &ZQVBackground::m_color)
        .inSomeTemplate("m_back", &ZQVBackground::m_back)
        .inSomeTemplate("m_art", &ZQVBackground::m_art)
        .field("m_useThemeColorGlobal", &ZQVBackground::m_useThemeColorGlobal)
        .field("m_useThemeColorGlobalStatusbar", &ZQVBackground::m_useThemeColorGlobalStatusbar)
        .field("m_useThemeColorGlobalNavbar", &ZQVBackground::m_useThemeColorGlobalNavbar)
        .field("m_useThemeColorGlobalToolbar", &ZQVBackground::m_useThemeColorGlobalToolbar)
        .field("m_useThemeColorGlobalBackground", &ZQVBackground::m_useThemeColorGlobalBackground);

void ZQVBackground::onStart() {
    setTheme();
    eventSign(Theme::eventThemeChange, &ZQVBackground::onTheme);
}

void ZQVBackground::setTheme() {
    const bool bar = m_useThemeColorGlobalStatusbar || m_useThemeColorGlobalNavbar || m_useThemeColorGlobalToolbar;
    // Both overlays are tinted light grey only behind the general background; otherwise they take
    // the default colour and the alpha passed in has no effect.
    const auto paint = [&](engine::Image* image, engine::SpritePtr sprite, float alpha) {
        if (!image) return;
        image->setOverrideSprite(std::move(sprite));
        image->setColor(m_useThemeColorGlobalBackground ? engine::Color{0.95f, 0.95f, 0.95f, alpha} : engine::Color());
    };
    paint(m_art, Theme::themeArtSprite(), 0.85f);
    paint(m_back, Theme::themeBackSprite(), 0.75f);
    if (m_art) m_art->mode = engine::Image::Mode::Tiled;
    if (!m_color) return;
    m_color->setOverrideSprite(Theme::themeColorSprite());
    // A bar alone gives 0.55, the darkest. With no flag set 0.55 is chosen too, but the condition
    // below then leaves the layer's colour untouched.
    const float grey = m_useThemeColorGlobal ? 0.7f : m_useThemeColorGlobalBackground ? 0.75f : 0.55f;
    if (m_useThemeColorGlobal || m_useThemeColorGlobalBackground || bar) m_color->setColor({grey, grey, grey, 1});
}
