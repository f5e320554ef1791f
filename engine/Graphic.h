#pragma once
#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Signal.h"
#include "engine/Sprite.h"

namespace engine {

class Painter;

/// Draws something in its object's rectangle. Change its fields with the setters, which also have it drawn again.
class Graphic : public Component {
public:
    const Color& color() const { return color_; }
    void setColor(const Color& color);
    void setAlpha(float alpha) { setColor({color_.r, color_.g, color_.b, alpha}); }
    /// A colour that is multiplied with color() when it is drawn; controls show their state with it.
    const Color& tint() const { return tint_; }
    void setTint(const Color& tint);

    /// Whether presses reach it; if not, they go to what is behind it.
    bool touchable = true;

    /// Sends true when clipping hides the graphic, and false when it comes into view. Below a ClipRect a graphic begins
    /// as hidden, so that false is also sent when it is in view from the start.
    Signal<bool> cullChanged;
    bool culled() const { return culled_; }
    void setCulled(bool culled);

    virtual void draw(Painter& painter) = 0;

protected:
    /// Called after any change of the graphic. An override can adapt what depends on its fields, and calls the base's
    /// version.
    virtual void changed();
    void engineEnabled() override;
    void engineDisabled() override;

public:
    Color color_;  // public so that Class<Graphic> can name it; other code uses color()

private:
    friend void updateClipping();
    Color tint_;
    bool culled_ = false, clipped_ = false;
};

/// Clips everything below it to its own upright rectangle, and reports to each graphic whether it is in view.
class ClipRect : public Component {
public:
    Vec4 padding{0};  // left, bottom, right, top

protected:
    void engineEnabled() override;
    void engineDisabled() override;
};

/// Multiplies everything below it with the alpha of a sprite that is stretched over its rectangle.
class SoftMask : public Component {
public:
    const SpritePtr& sprite() const { return sprite_; }
    void setSprite(SpritePtr sprite);
    SpritePtr sprite_;

protected:
    void engineEnabled() override;
    void engineDisabled() override;
};

/// Fades everything below it. It can also keep presses away from that, and disable the controls in it.
class CanvasGroup : public Component {
public:
    float alpha() const { return alpha_; }
    void setAlpha(float alpha);
    /// Whether the controls below it can be used. If not, they look disabled.
    bool interactable() const { return interactable_; }
    void setInteractable(bool interactable);
    float alpha_ = 1;
    bool interactable_ = true;
    bool touchable = true;
};

}  // namespace engine
