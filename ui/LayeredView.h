#pragma once
#include "engine/Sprite.h"
#include "ui/ZQVObject.h"

namespace engine {
class Image;
class SoftMask;
class Text;
}  // namespace engine

/// A surface in layers, from below: shadow, light, back and art cut out by a mask, icon; and a text. Those that its
/// template has are painted with a grey level and an opacity each; the back may take the theme's colour and then
/// follows the player's choice.
class LayeredView : public ZQVObject {
public:
    /// No sprite makes the layer clear.
    void setBack(engine::SpritePtr back, float alpha, float saturation);
    void setBack(engine::SpritePtr back) { setBack(std::move(back), m_backAlpha, m_backSaturation); }
    void setIcon(engine::SpritePtr icon, float alpha);
    void setIcon(engine::SpritePtr icon) { setIcon(std::move(icon), m_iconAlpha); }

    /// Brings all layers up to date with the fields.
    void awakeState();
    void awakeState(const engine::Color& textColor);
    void updateAnimated();
    void updateSprites();
    void updateColors();
    void updateImageColor(engine::Image* image, float alpha, float saturation);
    void updateTextColor();
    void onFrame();
    void onTheme(ZQEvent& e);

    bool useTextColorGlobal() const { return m_useTextColorGlobal; }
    const engine::Color& getTextColorLocal() const { return m_textColorLocal; }
    float getTextAddAlpha() const { return m_textAlpha; }

    void onAwake() override;
    void show() override;
    void hide() override;

    engine::SpritePtr m_shadowSprite, m_lightSprite, m_backSprite, m_backArtSprite, m_backMaskSprite, m_iconSprite;
    float m_shadowAlpha = 1, m_lightAlpha = 1, m_lightSaturation = 1, m_backAlpha = 1, m_backSaturation = 1,
          m_iconAlpha = 1;
    bool m_useTextColorGlobal = true, m_useThemeColorGlobal = false;
    engine::Color m_textColorLocal, m_textColorGlobal;
    float m_textAlpha = 1;
    engine::WeakRef<engine::Image> m_shadow, m_light, m_back, m_backArt, m_icon;
    engine::WeakRef<engine::SoftMask> m_backMask;
    engine::WeakRef<engine::Text> m_text;
    /// A tween or an animator on the same object may drive the fields above: the colours are applied anew in every
    /// frame.
    bool m_animated = false;

protected:
    /// Takes what its kind of surface wants of the theme.
    virtual void takeTheme() = 0;
    void engineUpdate() override { onFrame(); }

private:
    void enableLayers(bool on);
};
