#pragma once
#include "engine/Component.h"

namespace ZQ::Slot::Slots {

/// Darkens a machine's scenery during free games, and shows rays of light from behind its reels. The rays don't move,
/// so that animations above them take no longer to draw than without the rays.
class FreeLight : public engine::Component {
public:
    /// Loads the texture of the rays ahead of the free games, or their first spin would stutter.
    void prepare();
    void shine(bool on);

    engine::WeakRef<engine::Object> m_reels, m_rays;

protected:
    void engineLateUpdate() override;
    void engineDisabled() override { settle(); }

private:
    engine::Routine change();
    void settle();

    bool shines_ = false;
};

}  // namespace ZQ::Slot::Slots
