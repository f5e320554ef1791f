#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace ZQ::Common {

/// Watches the screen, and sends ZQApplication::eventScreen once it has changed and settled.
class ZQApplicationUpdator : public ZQObjectUpdate {
public:
    bool onCreate() override;
    void onUpdate(std::int64_t now) override;
    void onScreen(ZQEvent& e);

    int m_type = 0, m_screen = 0, m_orientation = 0;
    float m_scale = 1, m_width = 0, m_height = 0;
};

}  // namespace ZQ::Common
