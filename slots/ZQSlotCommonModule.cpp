/*
 * Registers the shared resources with the engine; load() then publishes the module through m_cm,
 * without which the static getters return an empty colour and null.
 */
#include "slots/ZQSlotCommonModule.h"

#include "engine/Class.h"

namespace ZQ::Slot::Slots {

static const auto declaration = engine::Class<ZQSlotCommonModule>("ZQ::Slot::Slots::ZQSlotCommonModule")
                                    .base<ZQModule>()
                                    .field("m_lineMaterial", &ZQSlotCommonModule::m_lineMaterial)
                                    .optional("m_animBalance", &ZQSlotCommonModule::m_animBalance);

void ZQSlotCommonModule::load() {
    ZQModule::load();
    m_cm = this;
}

}  // namespace ZQ::Slot::Slots
