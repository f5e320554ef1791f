#pragma once
#include "engine/Component.h"

namespace ZQ::Slot::Slots {

/// Night over a machine's scenery, and rays of light from behind its reels: as long as they turn for nothing. It rests,
/// so that what moves above it costs no more than by day.
class FreeLight : public engine::Component {
public:
    /// It may shine soon: its picture is read meanwhile, or the first reels would stumble.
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
