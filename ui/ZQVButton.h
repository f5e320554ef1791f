#pragma once
#include <cstdint>
#include <string>

#include "engine/BoundSignal.h"
#include "engine/Button.h"
#include "engine/Text.h"
#include "ui/Themed.h"

/// The interface's button. Beside the kit's click, raised on every completed press, it tells single clicks from double
/// ones, and long presses. A press that a drag or the system takes away counts as none. Times are milliseconds.
class ZQVButton : public ThemedByPointer<engine::Button> {
public:
    using ZQVLongPressEvent = engine::BoundSignal<>;

    /// The label's text: of the first state that has one, else the one on the button.
    std::string text() const;
    void text(const std::string& text);
    /// Written, it replaces the icons of all states; null for the template's own.
    engine::SpritePtr icon() const;
    void icon(engine::SpritePtr icon);
    ZQVLongPressEvent& onLongPress() { return m_OnLongPress; }
    /// Brings a state's background up to date; with the theme's colour when the button takes it.
    void AwakeState(ZQVImageBackground* state, float alpha, float saturation);

    void pointerDown(engine::PointerEvent& event) override;
    void pointerUp(engine::PointerEvent& event) override;

    std::string m_name;
    bool m_isPicker = false, m_useButtonColorGlobal = false;
    engine::SpritePtr m_buttonColorGlobal;
    engine::WeakRef<engine::Text> m_text;
    ZQVLongPressEvent m_OnSingleClick, m_OnLongPress, m_OnDoubleClick;
    std::int64_t m_longPressDelay = 1000, doubleClickTimeLimit = 250;
    /// The first press of a possible double click is a click at once.
    bool doubleClickIncludesClick = false;
    /// Every release that ends no long press is a click.
    bool clickOnPointerUp = false;
    std::int64_t m_clickStart = 0, m_clickStart2 = 0;
    bool m_longPressOccured = false, m_readyForDoubleTap = false;

protected:
    bool tinted() const override { return m_useButtonColorGlobal; }
    float pressedGrey() const override { return m_isPicker ? 0.35f : 1; }
    void engineAwake() override;
    void engineUpdate() override;
    void engineDisabled() override;

private:
    engine::Text* label() const;
    engine::Image* ownIcon() const;
    void endClick() {
        m_clickStart = 0;
        m_readyForDoubleTap = false;
    }
};

/// Tells a double click, and lets the kit's click stand for single ones only.
class ZQVButtonDoubleClick : public engine::Button {
public:
    using ZQVDoubleClickEvent = engine::BoundSignal<>;
    ZQVDoubleClickEvent& onDoubleClick() { return m_OnDoubleClick; }

    void pointerDown(engine::PointerEvent& event) override;
    void pointerUp(engine::PointerEvent& event) override;
    void pointerClick(engine::PointerEvent& event) override;

    ZQVDoubleClickEvent m_OnDoubleClick;
    std::int64_t doubleClickTimeLimit = 250;
    bool doubleClickIncludesClick = false, clickOnPointerUp = false;
    std::int64_t clickStart = 0;
    bool m_readyForDoubleTap = false;

protected:
    void engineUpdate() override;
    void engineDisabled() override;

private:
    void singleClick(bool first);
};

/// Splits a press into a click, when it was short, and a long press, told while it is still held.
class ZQVButtonLongShort : public engine::Button {
public:
    using ZQVLongPressEvent = engine::BoundSignal<>;
    ZQVLongPressEvent& onLongPress() { return m_OnLongPress; }

    void pointerDown(engine::PointerEvent& event) override;
    void pointerUp(engine::PointerEvent& event) override;
    void pointerClick(engine::PointerEvent& event) override;

    ZQVLongPressEvent m_OnLongPress;
    std::int64_t longPressDelay = 1000, clickStart = 0;
    bool m_longPressOccured = false;

protected:
    void engineUpdate() override;
    void engineDisabled() override;
};
