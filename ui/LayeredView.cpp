/*
 * Draws a view from a stack of images and a text, whose look is kept in fields for sprite, alpha
 * and saturation. awakeState() applies these fields to the layers; it runs at the start, after a
 * theme change and when a new text color is given. setBack() and setIcon() change one layer
 * directly and keep the fields in step. With a tween or an animator on the object, the colors are
 * also applied in each frame.
 */
#include "ui/LayeredView.h"

#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "ui/Theme.h"
#include "ui/ZQVTweenBase.h"

// Templates may leave out layers, so each layer is tested for null before it is used.
static const auto declaration = engine::Class<LayeredView>("LayeredView")
                                    .base<ZQVObject>()
                                    .field("m_shadowSprite", &LayeredView::m_shadowSprite)
                                    .field("m_shadowAlpha", &LayeredView::m_shadowAlpha)
                                    .field("m_lightSprite", &LayeredView::m_lightSprite)
                                    .field("m_lightAlpha", &LayeredView::m_lightAlpha)
                                    .field("m_lightSaturation", &LayeredView::m_lightSaturation)
                                    .field("m_backSprite", &LayeredView::m_backSprite)
                                    .field("m_backArtSprite", &LayeredView::m_backArtSprite)
                                    .field("m_backMaskSprite", &LayeredView::m_backMaskSprite)
                                    .field("m_backAlpha", &LayeredView::m_backAlpha)
                                    .field("m_backSaturation", &LayeredView::m_backSaturation)
                                    .field("m_iconSprite", &LayeredView::m_iconSprite)
                                    .field("m_iconAlpha", &LayeredView::m_iconAlpha)
                                    .field("m_useTextColorGlobal", &LayeredView::m_useTextColorGlobal)
                                    .field("m_useThemeColorGlobal", &LayeredView::m_useThemeColorGlobal)
                                    .field("m_textColorLocal", &LayeredView::m_textColorLocal)
                                    .field("m_textColorGlobal", &LayeredView::m_textColorGlobal)
                                    .field("m_textAlpha", &LayeredView::m_textAlpha)
                                    .optional("m_shadow", &LayeredView::m_shadow)
                                    .optional("m_light", &LayeredView::m_light)
                                    .inSomeTemplate("m_back", &LayeredView::m_back)
                                    .optional("m_backArt", &LayeredView::m_backArt)
                                    .optional("m_backMask", &LayeredView::m_backMask)
                                    .optional("m_icon", &LayeredView::m_icon)
                                    .optional("m_text", &LayeredView::m_text);

void LayeredView::onAwake() {
    // The theme is taken before awakeState(), which then draws with what it has set. The event is
    // signed for only here, so turning the flag on later doesn't make the view follow the theme.
    if (m_useThemeColorGlobal) {
        takeTheme();
        eventSign(Theme::eventThemeChange, &LayeredView::onTheme);
    }
    awakeState();
}

void LayeredView::onTheme(ZQEvent&) {
    // The flag may have been turned off since the view signed for the event.
    if (!m_useThemeColorGlobal) return;
    takeTheme();
    awakeState();
}

// The values are stored even if there is no such layer. Without a sprite the alpha becomes 0 in
// the field too, or the next updateColors() would make the empty image visible again. The art on
// the back shares this alpha and saturation, but takes them over only at the next updateColors().
void LayeredView::setBack(engine::SpritePtr back, float alpha, float saturation) {
    m_backSprite = std::move(back);
    m_backAlpha = alpha;
    m_backSaturation = saturation;
    if (!m_back) return;
    m_back->setSprite(m_backSprite);
    if (!m_backSprite) m_backAlpha = 0;
    updateImageColor(m_back, m_backAlpha, m_backSaturation);
}

// Works like setBack(), but also activates the icon's object. Taking the icon away later only
// makes it transparent; the object stays active.
void LayeredView::setIcon(engine::SpritePtr icon, float alpha) {
    m_iconSprite = std::move(icon);
    m_iconAlpha = alpha;
    if (!m_icon) return;
    m_icon->setSprite(m_iconSprite);
    if (m_iconSprite)
        m_icon->object().setActive(true);  // templates keep an unused icon inactive, so that it takes no room
    else
        m_iconAlpha = 0;
    // Saturation 1 leaves the icon its own colors.
    updateImageColor(m_icon, m_iconAlpha, 1);
}

// The color is stored in any case, but shows only if m_useTextColorGlobal is on.
void LayeredView::awakeState(const engine::Color& textColor) {
    m_textColorGlobal = textColor;
    awakeState();
}

void LayeredView::awakeState() {
    updateAnimated();
    updateSprites();
    updateColors();
}

// Looked up here and not in each frame. A tween added later is noticed at the next awakeState().
void LayeredView::updateAnimated() {
    m_animated = object().get<ZQVTweenBase>() || object().get<engine::Animator>();
}

void LayeredView::updateSprites() {
    // A template may set the sprite on the layer itself.
    const auto put = [](auto* layer, engine::SpritePtr& sprite) {
        if (!layer) return;
        // A sprite in the field wins over the layer's own. An empty field adopts the layer's
        // sprite, which is why it is passed by reference: setting an empty one would clear the
        // image.
        if (!sprite) sprite = layer->sprite();
        layer->setSprite(sprite);
    };
    put(m_shadow.get(), m_shadowSprite);
    put(m_light.get(), m_lightSprite);
    put(m_back.get(), m_backSprite);
    put(m_backArt.get(), m_backArtSprite);
    put(m_backMask.get(), m_backMaskSprite);
    put(m_icon.get(), m_iconSprite);
}

// The art follows the back's alpha and saturation, and the mask gets no color at all.
void LayeredView::updateColors() {
    updateImageColor(m_shadow, m_shadowAlpha, 1);
    updateImageColor(m_light, m_lightAlpha, m_lightSaturation);
    updateImageColor(m_back, m_backAlpha, m_backSaturation);
    updateImageColor(m_backArt, m_backAlpha, m_backSaturation);
    if (object().active()) updateImageColor(m_icon, m_iconAlpha, 1);  // a control's states share the icon
    updateTextColor();
}

// The saturation goes equally into red, green and blue: 0.5 with alpha 1 gives the grey (0.5, 0.5,
// 0.5, 1).
void LayeredView::updateImageColor(engine::Image* image, float alpha, float saturation) {
    if (image) image->setColor({saturation, saturation, saturation, alpha});
}

void LayeredView::updateTextColor() {
    // The text of a hidden view is left as it is; show() colors it later.
    if (!m_text || !object().activeInTree()) return;
    // A copy, so that the alpha isn't multiplied again on every call: 0.8 with an m_textAlpha of
    // 0.5 stays 0.4.
    engine::Color color = m_useTextColorGlobal ? m_textColorGlobal : m_textColorLocal;
    color.a *= m_textAlpha;
    m_text->setColor(color);
}

void LayeredView::onFrame() {
    // Carries over what an animation has changed in the alphas and saturations. Views without one
    // save this work.
    if (m_animated) updateColors();
}

// Switches the image components and not their objects, so objects nested in a layer stay active.
// The text isn't among them.
void LayeredView::enableLayers(bool on) {
    for (engine::Component* layer :
         std::initializer_list<engine::Component*>{m_shadow, m_light, m_back, m_backArt, m_backMask, m_icon})
        if (layer) layer->setEnabled(on);
}

void LayeredView::show() {
    ZQVObject::show();
    enableLayers(true);
    // Comes last, because the icon and the text are skipped while the object is inactive and may
    // have missed changes.
    updateColors();
}

void LayeredView::hide() {
    ZQVObject::hide();
    // show() must turn the layers on again; making the object active alone would leave them
    // disabled.
    enableLayers(false);
}
