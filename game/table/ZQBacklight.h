#pragma once
#include "engine/Component.h"
#include "game/table/Thirtieths.h"

namespace engine {
class Image;
}

namespace ZQ::Game::Common {

/// Lets its image shine in white, brighter and darker in turn. Each step needs a new frame.
class ZQBacklight : public engine::Component {
public:
    virtual void initBackLight();
    void updateBackLight();

    float m_step = 0.04f;
    float m_max = 0.75f;  // above this alpha it gets darker again
    float m_start = 1;    // the alpha at which it begins whenever it is enabled
    engine::WeakRef<engine::Image> m_image;
    float m_alpha = 1;
    bool m_dec = true;

protected:
    void engineAwake() override { initBackLight(); }
    void engineEnabled() override;
    void engineUpdate() override;
    /// How many steps are due in this frame.
    int steps() { return m_steps.passed(); }

private:
    Thirtieths m_steps;
};

}  // namespace ZQ::Game::Common

namespace ZQ::Slot::Common {
using ZQ::Game::Common::ZQBacklight;
}
