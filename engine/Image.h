#pragma once
#include "engine/Graphic.h"
#include "engine/Layout.h"

namespace engine {

/// Draws a sprite in its object's rectangle, or plain white without one. The borders of a sprite keep their size when
/// it is stretched, but not in a radial fill.
class Image : public Graphic, public Sized {
public:
    enum class Mode { Simple, Tiled, Filled };
    enum class Fill { Horizontal, Vertical, Radial };
    friend constexpr const char* names(Mode) { return "simple tiled filled"; }
    friend constexpr const char* names(Fill) { return "horizontal vertical radial"; }

    const SpritePtr& sprite() const { return sprite_; }
    void setSprite(SpritePtr sprite);
    /// Shown instead of sprite(), unless it is null.
    const SpritePtr& overrideSprite() const { return override_; }
    void setOverrideSprite(SpritePtr sprite);
    const SpritePtr& shownSprite() const { return override_ ? override_ : sprite_; }
    /// 0 empty to 1 full, in the mode "filled".
    void setFillAmount(float amount);

    void draw(Painter& painter) override;
    SizeHint sizeHint(int axis) const override;

    SpritePtr sprite_, override_;
    Mode mode = Mode::Simple;
    Fill fill = Fill::Horizontal;
    float amount_ = 1;
    bool keepAspect = false;
};

/// Draws a texture, or a part of it.
class TextureRect : public Graphic {
public:
    const TexturePtr& texture() const { return texture_; }
    void setTexture(TexturePtr texture);
    void draw(Painter& painter) override;

    /// Fractions of the texture, from the lower left.
    Rect part{0, 0, 1, 1};
    TexturePtr texture_;
};

}  // namespace engine
