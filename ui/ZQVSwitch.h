#pragma once
#include "engine/BoundSignal.h"
#include "engine/Component.h"
#include "engine/Sprite.h"

namespace engine {
class Image;
class PointerEvent;
class Slider;
}  // namespace engine

/// A switch around a slider of the same template. It shows its state with its own sprites and lights.
class ZQVSwitch : public engine::Component {
public:
    using ZQToggleSliderEvent = engine::BoundSignal<bool>;

    bool boolValue() const { return m_boolValue; }
    void boolValue(bool on);
    float value() const;
    void value(float value);
    bool interactable() const;
    void interactable(bool interactable);

    void onPointerDown(engine::PointerEvent& event);
    void onPointerUp(engine::PointerEvent& event);
    /// A press on its label switches it too.
    void onLabelPress();

    ZQToggleSliderEvent onBoolValueChanged;
    engine::WeakRef<engine::Slider> m_slider;
    engine::WeakRef<engine::Image> m_handle, m_lightOn, m_lightOff, m_highlightFrame, m_disableBG, m_disableFrame;
    engine::SpritePtr m_handleOn, m_handleOff;
    bool m_boolValue = false;

protected:
    void engineAwake() override { settle(); }
    void engineDisabled() override { settle(); }

private:
    void refresh();
    void settle();
};
