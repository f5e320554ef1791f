#pragma once
#include "engine/Component.h"

namespace engine {

/// What stands below it is drawn over the whole screen; its world units are screen pixels, the origin is bottom left.
/// One below another only gives its part of the tree an order of its own.
class Canvas : public Component {
public:
    /// Higher ones are drawn, and touched, on top.
    int order = 0;
    /// Screen pixels for one unit of its templates.
    float scale() const;
    static Canvas* above(const Object& object);
    /// The screen's width in pixels, up to the widest shape that is made use of: what lies below each other has to find
    /// room, too.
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

/// Fits a reference size to the screen: templates are drawn in its units.
class CanvasScaler : public Component {
public:
    Vec2 reference() const { return reference_; }
    void setReference(Vec2 size);
    /// Between the width (0) and the height (1).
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
