#pragma once
#include "engine/Component.h"
#include "engine/Pointer.h"

namespace engine {
class Button;
class Image;
class Outline;
}  // namespace engine

namespace ZQ::Game::Common {

/// Belongs to a button at a casino table. A disabled button is grey. An enabled one has a blinking part, which is
/// hidden under the pointer, and an outline that appears there.
class ZQGameButton : public engine::Component,
                     public engine::PointerEnterHandler,
                     public engine::PointerExitHandler,
                     public engine::PointerDownHandler,
                     public engine::PointerUpHandler {
public:
    /// With `tint` the image turns grey when the button is disabled.
    void enable(bool enable, bool tint = true);
    bool isEnable();
    bool isPointerEnter() const { return m_isPointerEnter; }
    void setActive(bool active);

    void pointerEnter(engine::PointerEvent& event) override;
    void pointerExit(engine::PointerEvent& event) override;
    void pointerDown(engine::PointerEvent& event) override;
    void pointerUp(engine::PointerEvent& event) override;

    engine::WeakRef<engine::Button> m_btn;
    engine::WeakRef<engine::Image> m_image;
    engine::WeakRef<engine::Outline> m_highlight;
    /// Whether the button shrinks while it is pressed.
    bool m_isClickScale = false;
    engine::WeakRef<engine::Object> m_anim;
    bool m_isPointerEnter = false;

protected:
    virtual float grey() const { return 0.5f; }
    void engineAwake() override;

private:
    void findParts();
    void paint(float light);
    void blink(bool on);
};

}  // namespace ZQ::Game::Common

namespace ZQ::Slot::Common {
class ZQGameButton : public ZQ::Game::Common::ZQGameButton {
    float grey() const override { return 0.6f; }
};
}  // namespace ZQ::Slot::Common

namespace ZQ::Game::Match3 {
class ZQGameButton : public ZQ::Game::Common::ZQGameButton {
    float grey() const override { return 0.6f; }
};
}  // namespace ZQ::Game::Match3
