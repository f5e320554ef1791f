#pragma once
#include <vector>

#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Pointer.h"

namespace engine {
class Image;
class Outline;
class Text;
class Toggle;
}  // namespace engine

namespace ZQ::Game::Common {

/// Belongs to a toggle at a casino table. An outline shows its state and the pointer; a shadow and a blinking part show
/// that it is on. The toggle has a child "Background" with a "Checkmark" in it, and may have a "Label".
class ZQGameToggle : public engine::Component, public engine::PointerEnterHandler, public engine::PointerExitHandler {
public:
    void enable(bool enable);
    bool isEnable() const { return m_isEnable; }
    std::string text() const;
    void text(const std::string& text);
    bool isOn();
    void isOn(bool on);
    void onToggleValueChanged(bool on);
    void checkAnim();

    void pointerEnter(engine::PointerEvent& event) override;
    void pointerExit(engine::PointerEvent& event) override;

    engine::WeakRef<engine::Object> m_anim;

protected:
    /// The parts of the toggle's look that differ from game to game.
    struct Look {
        float back = 0.6f, mark = 0.6f;  // brightness of the disabled toggle
        bool dimsLabel = false;
        bool leavesLabelShadow = false;
    };
    virtual Look look() const { return {}; }
    void engineAwake() override;

private:
    void findParts();
    void show(bool on, float outline);

    engine::WeakRef<engine::Toggle> m_toggle;
    engine::WeakRef<engine::Outline> m_outline;
    engine::WeakRef<engine::Component> m_shadow;
    engine::WeakRef<engine::Image> m_back, m_check;
    engine::WeakRef<engine::Text> m_txt;
    engine::Color m_outlineColor, m_txtColor;
    bool m_isEnable = true;
};

/// Switches all others off when one is chosen.
class ZQGameToggleGroup : public engine::Component {
public:
    void selectToggle(engine::Toggle* toggle);

    std::vector<engine::WeakRef<engine::Toggle>> m_toggles;
    engine::WeakRef<engine::Toggle> m_current;
};

}  // namespace ZQ::Game::Common

namespace ZQ::Slot::Common {
class ZQGameToggle : public ZQ::Game::Common::ZQGameToggle {
    Look look() const override { return {0.6f, 0.6f, false, true}; }
};
}  // namespace ZQ::Slot::Common

namespace ZQ::Game::Match3 {
class ZQGameToggle : public ZQ::Game::Common::ZQGameToggle {
    Look look() const override { return {0.65f, 0.7f, true, false}; }
};
}  // namespace ZQ::Game::Match3
