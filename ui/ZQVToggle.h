#pragma once
#include "engine/BoundSignal.h"
#include "engine/Slider.h"
#include "ui/Themed.h"

namespace engine {
class Image;
}

/// On or off, as a slider: a tap inverts it, a drag leaves it at the nearer end.
class ZQVToggle : public ThemedByPointer<engine::Slider> {
public:
    using ZQToggleSliderEvent = engine::BoundSignal<bool>;

    bool boolValue() const { return m_boolValue; }
    void boolValue(bool on);
    using Slider::value;
    void value(float value) { setValue(value); }
    /// Also fades the fill in, with the value.
    void setValue(float value) override;
    void toPressed() override { toDisabled(); }

    void pointerUp(engine::PointerEvent& event) override;
    void dragReady(engine::PointerEvent& event) override;
    /// A press on its label switches it too.
    void onLabelPress();
    /// Whether a toggle or switch is on after the press that ends with `event`. `on`: whether it was on before;
    /// `value`: where its slider stands, from 0 to 1.
    static bool released(const engine::PointerEvent& event, bool on, float value);

    ZQToggleSliderEvent onBoolValueChanged;
    engine::WeakRef<ZQVImageBackground> m_area, m_handle;
    bool m_useToggleColorGlobal = false;
    engine::WeakRef<engine::Image> fillImage;
    bool m_boolValue = false;

protected:
    bool tinted() const override { return m_useToggleColorGlobal; }
    void prepare() override;
    void engineAwake() override;
    void engineDisabled() override;

private:
    void settle();
};
