#pragma once
#include "game/table/ZQBacklight.h"

namespace engine {
class Toggle;
}

namespace ZQ::Slot::Slots {

/// The light on the autoplay switch. It pulses while autoplay is on.
class ZQVSlotAutoplayAnim : public ZQ::Slot::Common::ZQBacklight {
public:
    void initBackLight() override;

    engine::WeakRef<engine::Toggle> m_toggle;
    bool m_isAnim = false;

protected:
    void engineUpdate() override;

private:
    void dark();
};

}  // namespace ZQ::Slot::Slots
