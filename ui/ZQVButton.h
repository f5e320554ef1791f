#pragma once
#include <cstdint>
#include <string>

#include "engine/BoundSignal.h"
#include "engine/Button.h"
#include "engine/Text.h"
#include "ui/Themed.h"

/// The interface's button. engine::Button reports a click for every completed press. This class also reports single
/// clicks, double clicks and long presses. A press that a drag or the system takes away doesn't count. Times are
/// milliseconds.
class ZQVButton : public ThemedByPointer<engine::Button> {
public:
    using ZQVLongPressEvent = engine::BoundSignal<>;

    /// The text of the first state that has a label, else of the label on the button.
    std::string text() const;
    void text(const std::string& text);
    /// Setting it replaces the icons of all states. Null means the template's own icon.
    engine::SpritePtr icon() const;
    void icon(engine::SpritePtr icon);
    ZQVLongPressEvent& onLongPress() { return m_OnLongPress; }
    /// Updates a state's background, in the theme's colour if the button takes that.
    void AwakeState(ZQVImageBackground* state, float alpha, float saturation);

    void pointerDown(engine::PointerEvent& event) override;
    void pointerUp(engine::PointerEvent& event) override;

    std::string m_name;
    bool m_isPicker = false, m_useButtonColorGlobal = false;
    engine::SpritePtr m_buttonColorGlobal;
    engine::WeakRef<engine::Text> m_text;
    ZQVLongPressEvent m_OnSingleClick, m_OnLongPress, m_OnDoubleClick;
    std::int64_t m_longPressDelay = 1000, doubleClickTimeLimit = 250;
    /// Whether the first press of a possible double click is a single click at once.
    bool doubleClickIncludesClick = false;
    /// Whether every release that doesn't end a long press is a single click.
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

/// Reports double clicks. The click of engine::Button then stands only for single ones.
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

/// Reports a short press as a click, and a long one as a long press while it is still held.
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
