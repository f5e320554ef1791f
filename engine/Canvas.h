#pragma once
#include "engine/Component.h"

namespace engine {

/// Draws all graphics below it on the screen. World units are screen pixels, counted from the bottom left. A canvas
/// below another one only gives its part of the tree a drawing order of its own.
class Canvas : public Component {
public:
    /// The canvas with the higher order is drawn on top and gets presses first.
    int order = 0;
    /// Screen pixels for one unit of the templates on this canvas.
    float scale() const;
    /// The nearest canvas on the object or above it; null if there is none.
    static Canvas* above(const Object& object);
    /// The screen's width in pixels, as far as canvases are scaled by it. In a very wide window only a part counts:
    /// scaled by the full width, things would be too large for the window's height.
    static float usableWidth();

protected:
    void engineAwake() override;
    void engineEnabled() override;
    void engineDisabled() override;

private:
    friend class CanvasScaler;
    static void followScreen();
    void fit();
};

/// Scales its canvas so that a reference size, in units of the templates, fits the screen.
class CanvasScaler : public Component {
public:
    Vec2 reference() const { return reference_; }
    void setReference(Vec2 size);
    /// Which ratio of the screen to the reference size sets the scale: 0 that of the widths, 1 that of the heights, in
    /// between a mix of both.
    float match() const { return match_; }
    void setMatch(float match);

    Vec2 reference_{1152, 2048};
    float match_ = 0;

protected:
    void engineEnabled() override;

private:
    void fit();
};

}  // namespace engine
