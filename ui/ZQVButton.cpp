/*
 * Tells single clicks, double clicks and long presses apart by the time between presses and the
 * time a press is held. pointerDown() notes when a press began, pointerUp() ends it, and
 * engineUpdate() reports what falls due without an event: a long press, or a single click that no
 * second press can turn into a double one any more. Being disabled drops whatever is pending. The
 * three buttons time their presses separately and differ in what they pass on to engine::Button.
 */
#include "ui/ZQVButton.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Image.h"

static const auto declaration = engine::Class<ZQVButton>("ZQVButton")
                                    .base<engine::Button>()
                                    .field("m_name", &ZQVButton::m_name)
                                    .optional("m_normal", &ZQVButton::m_normal)
                                    .optional("m_highlighted", &ZQVButton::m_highlighted)
                                    .optional("m_pressed", &ZQVButton::m_pressed)
                                    .optional("m_disabled", &ZQVButton::m_disabled)
                                    .field("m_isPicker", &ZQVButton::m_isPicker)
                                    .field("m_useButtonColorGlobal", &ZQVButton::m_useButtonColorGlobal)
                                    .field("m_buttonColorGlobal", &ZQVButton::m_buttonColorGlobal)
                                    .field("m_textColorGlobal", &ZQVButton::m_textColorGlobal)
                                    .optional("m_text", &ZQVButton::m_text)
                                    .field("singleClick", &ZQVButton::m_OnSingleClick)
                                    .field("longPress", &ZQVButton::m_OnLongPress)
                                    .field("doubleClick", &ZQVButton::m_OnDoubleClick)
                                    .field("m_longPressDelay", &ZQVButton::m_longPressDelay)
                                    .field("doubleClickTimeLimit", &ZQVButton::doubleClickTimeLimit)
                                    .field("doubleClickIncludesClick", &ZQVButton::doubleClickIncludesClick)
                                    .field("clickOnPointerUp", &ZQVButton::clickOnPointerUp);
static const auto doubleClick = engine::Class<ZQVButtonDoubleClick>("ZQVButtonDoubleClick")
                                    .base<engine::Button>()
                                    .field("doubleClick", &ZQVButtonDoubleClick::m_OnDoubleClick)
                                    .field("doubleClickTimeLimit", &ZQVButtonDoubleClick::doubleClickTimeLimit)
                                    .field("doubleClickIncludesClick", &ZQVButtonDoubleClick::doubleClickIncludesClick)
                                    .field("clickOnPointerUp", &ZQVButtonDoubleClick::clickOnPointerUp);
static const auto longShort = engine::Class<ZQVButtonLongShort>("ZQVButtonLongShort")
                                  .base<engine::Button>()
                                  .field("longPress", &ZQVButtonLongShort::m_OnLongPress)
                                  .field("longPressDelay", &ZQVButtonLongShort::longPressDelay);

// States come first, since their labels are what text() reads and writes; the search in the
// button's object is the fallback.
engine::Text* ZQVButton::label() const {
    for (const auto& state : states())
        if (state.view && state.view->m_text) return state.view->m_text;
    return object().find<engine::Text>(false);
}

std::string ZQVButton::text() const {
    const engine::Text* shown = label();
    return shown ? shown->text() : std::string();
}

void ZQVButton::text(const std::string& text) {
    if (engine::Text* shown = label()) shown->setText(text);
}

/// The button's own icon, if its states have none. Null if they do.
engine::Image* ZQVButton::ownIcon() const {
    // One icon in any state is enough for null. Both icon() methods use this to decide whether to
    // work on the button or on its states.
    for (const auto& state : states())
        if (state.view && state.view->m_icon) return nullptr;
    const engine::Object* icon = object().find("Icon");
    return icon ? icon->get<engine::Image>() : nullptr;
}

engine::SpritePtr ZQVButton::icon() const {
    if (const engine::Image* own = ownIcon()) return own->overrideSprite();
    for (const auto& state : states())
        if (state.view && state.view->m_icon) return iconOf(state.view);
    return nullptr;
}

void ZQVButton::icon(engine::SpritePtr icon) {
    if (engine::Image* own = ownIcon()) return showIcon(*own, std::move(icon));
    // The pointer is copied, not moved, because each state needs it.
    for (const auto& state : states()) setIconOf(state.view, icon);
}

void ZQVButton::AwakeState(ZQVImageBackground* state, float alpha, float saturation) {
    prepareStates({{state, saturation}}, &m_textColorGlobal, m_useButtonColorGlobal, alpha);
}

void ZQVButton::engineAwake() {
    ThemedByPointer::engineAwake();
    // A label set by the template is kept; the search only fills a gap.
    if (!m_text) m_text = object().find<engine::Text>(false);
}

void ZQVButton::pointerDown(engine::PointerEvent& event) {
    ThemedByPointer::pointerDown(event);
    if (!event.primary || !usable()) return;
    const std::int64_t now = ZQCommon::now();
    m_longPressOccured = false;
    // Two times run side by side: m_clickStart2 belongs to the press now held and restarts with
    // each press, while m_clickStart belongs to the first press of a possible pair. m_clickStart2
    // is 0 when no held press is being timed.
    m_clickStart2 = now;
    if (m_readyForDoubleTap) {
        // With the limit of 250, presses at 1000 and 1200 are 200 apart and make a double click.
        // The comparison must come before endClick(), which clears m_clickStart.
        const bool twice = now - m_clickStart < doubleClickTimeLimit;
        // Reset before the listeners run, so that they find the pair already closed. If the second
        // press came too late and engineUpdate() hasn't reported the first one yet, its single
        // click is reported here.
        endClick();
        if (twice)
            m_OnDoubleClick.notify(object());
        else if (!doubleClickIncludesClick && !clickOnPointerUp)
            m_OnSingleClick.notify(object());
    } else {
        m_clickStart = now;
        m_readyForDoubleTap = true;
        // With doubleClickIncludesClick the click needn't wait for a second press. Otherwise it is
        // held back until the time limit has passed.
        if (doubleClickIncludesClick && !clickOnPointerUp) m_OnSingleClick.notify(object());
    }
}

void ZQVButton::pointerUp(engine::PointerEvent& event) {
    ThemedByPointer::pointerUp(event);
    // Taking the start also stops engineUpdate() from timing this press. A 0 here means that the
    // press was already dealt with or dropped.
    const std::int64_t start = std::exchange(m_clickStart2, 0);
    if (event.cancelled) return endClick();
    if (!start || !usable()) return;  // it was a long press already, or the button was disabled meanwhile
    // Catches a long press that ended before an update could report it. With a delay of 1000, a
    // release after 1001 is long and one after 1000 isn't.
    if (ZQCommon::now() - start > m_longPressDelay) {
        m_longPressOccured = true;
        m_OnLongPress.notify(object());
    } else if (clickOnPointerUp) {
        m_OnSingleClick.notify(object());
    }
}

void ZQVButton::engineDisabled() {
    // Both times are dropped, or the first update after enabling the button again would report an
    // old press.
    m_clickStart2 = 0;
    endClick();
    ThemedByPointer::engineDisabled();
}

void ZQVButton::engineUpdate() {
    // Nothing is held and no first press is waiting, so the clock needn't be read.
    if (!m_clickStart2 && !m_readyForDoubleTap) return;
    const std::int64_t now = ZQCommon::now();
    if (m_clickStart2) {
        // While a press is held and not yet long, a waiting single click is held back too. A press
        // at 0 released at 400 is therefore reported by the first update after the release, not at
        // 250.
        if (now - m_clickStart2 <= m_longPressDelay) return;
        // Cleared before the report, so that neither the next update nor the release reports the
        // same press again.
        m_clickStart2 = 0;
        m_longPressOccured = true;
        m_OnLongPress.notify(object());
    }
    // The counterpart of the test in pointerDown(): at exactly 250 a second press no longer makes
    // a double click, and the first may be reported as single.
    if (!m_readyForDoubleTap || now - m_clickStart < doubleClickTimeLimit) return;
    endClick();
    // With either flag set, the click isn't reported here, as the press or the release does that.
    if (!doubleClickIncludesClick && !clickOnPointerUp) m_OnSingleClick.notify(object());
}

/// With clickOnPointerUp, pointerClick() reports the click instead.
void ZQVButtonDoubleClick::singleClick(bool first) {
    // Called with true at the first press and with false once it has stayed alone. The flag picks
    // one of the two moments, so that a press isn't reported at both.
    if (!clickOnPointerUp && first == doubleClickIncludesClick) press();
}

void ZQVButtonDoubleClick::pointerDown(engine::PointerEvent& event) {
    if (!event.primary || !usable()) return;
    const std::int64_t now = ZQCommon::now();
    // Each press flips the flag: the first of a pair sets it and takes the lower branch, the
    // second clears it and takes the upper one.
    if (std::exchange(m_readyForDoubleTap, !m_readyForDoubleTap)) {
        const bool twice = now - std::exchange(clickStart, 0) < doubleClickTimeLimit;
        // A second press that came too late still closes the pair, and singleClick(false) then
        // reports the first one.
        twice ? m_OnDoubleClick.notify(object()) : singleClick(false);
    } else {
        clickStart = now;
        singleClick(true);
    }
}

void ZQVButtonDoubleClick::pointerUp(engine::PointerEvent& event) {
    Button::pointerUp(event);
    // A press that was taken away must not become a single click when the time limit passes.
    if (event.cancelled) m_readyForDoubleTap = false;
}

void ZQVButtonDoubleClick::pointerClick(engine::PointerEvent& event) {
    // In the other mode singleClick() already reports the clicks, and passing this one on would
    // count a press twice.
    if (clickOnPointerUp) Button::pointerClick(event);
}

void ZQVButtonDoubleClick::engineUpdate() {
    if (!m_readyForDoubleTap || ZQCommon::now() - clickStart < doubleClickTimeLimit) return;
    clickStart = 0;
    // Cleared before singleClick(), so the next update doesn't report the press again.
    m_readyForDoubleTap = false;
    singleClick(false);
}

void ZQVButtonDoubleClick::engineDisabled() {
    m_readyForDoubleTap = false;
    Button::engineDisabled();
}

void ZQVButtonLongShort::pointerDown(engine::PointerEvent& event) {
    Button::pointerDown(event);
    if (!event.primary || !usable()) return;
    // Reset at the next press and not at the release, because pointerClick() still has to know how
    // the last press ended.
    m_longPressOccured = false;
    clickStart = ZQCommon::now();
}

void ZQVButtonLongShort::pointerUp(engine::PointerEvent& event) {
    Button::pointerUp(event);
    // Ends the timing, so a press released within the delay can't become a long one afterwards.
    clickStart = 0;
}

void ZQVButtonLongShort::pointerClick(engine::PointerEvent& event) {
    // Holds back the engine's click for a press that was already reported as long.
    if (!m_longPressOccured) Button::pointerClick(event);
}

void ZQVButtonLongShort::engineUpdate() {
    // A start below 1 means no press is being timed. The delay itself is still short: with 1000,
    // the report comes from 1001 on.
    if (clickStart < 1 || !usable() || ZQCommon::now() - clickStart <= longPressDelay) return;
    clickStart = 0;
    m_longPressOccured = true;
    m_OnLongPress.notify(object());
}

void ZQVButtonLongShort::engineDisabled() {
    clickStart = 0;
    Button::engineDisabled();
}
