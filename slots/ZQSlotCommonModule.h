#pragma once
#include "engine/Geometry.h"
#include "services/ZQModule.h"
#include "slots/ZQVSlotBalance.h"

namespace ZQ::Slot::Slots {

/// The resources that all machines share.
class ZQSlotCommonModule : public ZQModule {
public:
    void load() override;

    /// The colour that tints the lines.
    static engine::Color lineMaterial() { return m_cm ? m_cm->m_lineMaterial : engine::Color(); }
    /// The template of the balance's flash; null when there is none.
    static ZQVSlotBalance* animBalance() { return m_cm ? m_cm->m_animBalance.get() : nullptr; }

    engine::Color m_lineMaterial;
    engine::Template<ZQVSlotBalance> m_animBalance;
    static inline engine::WeakRef<ZQSlotCommonModule> m_cm;
};

}  // namespace ZQ::Slot::Slots
