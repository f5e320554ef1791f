#pragma once
#include "engine/Component.h"

/// Rays of light that turn around a place, and chips that fall over them. The part "Celebration" has both. Its owner
/// calls show() in each frame, or begin() or behind() once.
class Celebration : public engine::Component {
public:
    /// Shows everything as it is `passed` seconds after the beginning. The rays come from `middle`, a place in this
    /// object's own coordinates, and reach beyond its edges.
    void show(double passed, engine::Vec2 middle) const;

    /// Shows everything from the beginning, around the object's middle, and moves it. `strength` is the share of the
    /// light and of the chips, up to 1.
    void begin(float strength);

    /// Adds a celebration below `sign`, which moves by itself and goes with the sign.
    static void behind(engine::Object& sign);

    engine::WeakRef<engine::Object> m_rays, m_raysBack, m_chip;

protected:
    void engineUpdate() override;

private:
    void rain(double passed) const;

    engine::WeakRef<engine::Object> sign_;
    double passed_ = 0;
    float strength_ = 1;
    bool isMoving_ = false;  // whether engineUpdate() calls show()
};
