#pragma once
#include "engine/Sprite.h"
#include "ui/ZQVObject.h"

namespace engine {
class Image;
class SoftMask;
class Text;
}  // namespace engine

/// A surface of layers, from below: shadow, light, back and art cut out by a mask, icon; and a text. A template may
/// leave out any of them. Each has a grey level and an opacity. The back may take the theme's colour; it then changes
/// with the theme.
class LayeredView : public ZQVObject {
public:
    /// Without a sprite the layer is transparent.
    void setBack(engine::SpritePtr back, float alpha, float saturation);
    void setBack(engine::SpritePtr back) { setBack(std::move(back), m_backAlpha, m_backSaturation); }
    void setIcon(engine::SpritePtr icon, float alpha);
    void setIcon(engine::SpritePtr icon) { setIcon(std::move(icon), m_iconAlpha); }

    /// Updates all layers from the fields.
    void awakeState();
    void awakeState(const engine::Color& textColor);
    void updateSprites();
    void updateColors();
    void updateImageColor(engine::Image* image, float alpha, float saturation);
    void updateTextColor();
    void onFrame();
    void onTheme(ZQEvent& e);
    /// Sets m_animated.
    void updateAnimated();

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
    /// Whether the object also has a tween or an animator. That may change the fields above, so the colours are applied
    /// again in every frame.
    bool m_animated = false;

protected:
    /// Sets the fields to what this kind of surface takes from the theme.
    virtual void takeTheme() = 0;
    void engineUpdate() override { onFrame(); }

private:
    void enableLayers(bool on);
};
