#pragma once
#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Signal.h"
#include "engine/Sprite.h"

namespace engine {

class Painter;

/// Something drawn in its object's rectangle. Set its fields through the operations: they also see to it that the
/// change is drawn.
class Graphic : public Component {
public:
    const Color& color() const { return color_; }
    void setColor(const Color& color);
    void setAlpha(float alpha) { setColor({color_.r, color_.g, color_.b, alpha}); }
    /// Multiplied into the colour when it is drawn: the state of a control.
    const Color& tint() const { return tint_; }
    void setTint(const Color& tint);

    /// Whether a finger meets it, or what is behind it.
    bool touchable = true;

    /// Told with true when clipping hides it and with false when it comes into view. Under a clip a graphic begins as
    /// hidden, so that the first notice always comes.
    Signal<bool> cullChanged;
    bool culled() const { return culled_; }
    void setCulled(bool culled);

    virtual void draw(Painter& painter) = 0;

protected:
    /// Anything about it changed: the place to adapt what depends on its fields. Call the base's.
    virtual void changed();
    void engineEnabled() override;
    void engineDisabled() override;

public:
    Color color_;  // for the class's description; elsewhere color()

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

/// Lets what is below it show through the alpha of a sprite stretched over its rectangle.
class SoftMask : public Component {
public:
    const SpritePtr& sprite() const { return sprite_; }
    void setSprite(SpritePtr sprite);
    SpritePtr sprite_;

protected:
    void engineEnabled() override;
    void engineDisabled() override;
};

/// Fades, and lets be touched or not, a whole subtree.
class CanvasGroup : public Component {
public:
    float alpha() const { return alpha_; }
    void setAlpha(float alpha);
    /// Whether the controls in it can be used; those that cannot show it.
    bool interactable() const { return interactable_; }
    void setInteractable(bool interactable);
    float alpha_ = 1;
    bool interactable_ = true;
    bool touchable = true;
};

}  // namespace engine
