#pragma once
#include "engine/Component.h"

/// Rays of light that turn around a place, and chips that fall over them. The part "Celebration" has both. Nothing
/// moves by itself: the owner tells the time that has passed.
class Celebration : public engine::Component {
public:
    /// Shows everything as it is `passed` seconds after the beginning. The rays come from `middle`, a place in this
    /// object's own coordinates, and reach beyond its edges.
    void show(double passed, engine::Vec2 middle) const;

    engine::WeakRef<engine::Object> m_rays, m_raysBack, m_chip;

private:
    void rain(double passed) const;
};
