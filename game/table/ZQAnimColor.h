#pragma once
#include "engine/Component.h"
#include "engine/Geometry.h"
#include "game/table/Thirtieths.h"

namespace engine {
class Image;
}

namespace ZQ::Game::Common {

/// Lets its image's colour swing between two others. Each step needs a new frame, so put it only on what can be pressed
/// now.
class ZQAnimColor : public engine::Component {
public:
    virtual void initAnimcolor();
    void updateAnimColor();

    engine::WeakRef<engine::Image> m_image;
    engine::Color m_color1{1, 1, 1, 0.4f}, m_color2{1, 1, 1, 1};
    /// How far each step goes, in percent of the way between the colours; at most 50.
    std::int32_t m_procent = 5;
    engine::Color m_step;
    /// Whether the colour moves towards `m_color1`.
    bool m_dec = true;

protected:
    void engineAwake() override { initAnimcolor(); }
    void engineUpdate() override;

private:
    Thirtieths m_steps;
};

}  // namespace ZQ::Game::Common

namespace ZQ::Slot::Common {
using ZQ::Game::Common::ZQAnimColor;
}
