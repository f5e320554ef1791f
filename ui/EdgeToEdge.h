#pragma once
#include "engine/Component.h"

/// Extends a surface that fills the scene, or lies along its edges, over the display's cut-outs. What can be read or
/// touched stays clear of them.
class EdgeToEdge : public engine::Component {
public:
    /// Off for surfaces that don't reach up or down to the scene's edge, such as bars.
    bool top = true, bottom = true;

protected:
    void engineAwake() override;
    void engineEnabled() override { engineResized(); }
    void engineResized() override;

private:
    engine::Vec2 low_{0}, high_{0};  // the offsets of the template
};
