/*
 * Shows the state of a table toggle through an outline, a shadow, a blinking part and the
 * brightness of its images. show() is the one place that sets outline, shadow and blinking;
 * changes of the toggle and the pointer handlers call it with different opacities. enable() deals
 * with the disabled look separately. The group at the end switches other toggles off when one is
 * chosen.
 */
#include "game/table/ZQGameToggle.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Toggle.h"
#include "game/table/ZQAnimColor.h"

namespace ZQ::Game::Common {

static const auto declaration =
    engine::Class<ZQGameToggle>("ZQ::Game::Common::ZQGameToggle").optional("m_anim", &ZQGameToggle::m_anim);
static const auto toggleOfSlots =
    engine::Class<ZQ::Slot::Common::ZQGameToggle>("ZQ::Slot::Common::ZQGameToggle").base<ZQGameToggle>();
static const auto toggleOfMatch3 =
    engine::Class<ZQ::Game::Match3::ZQGameToggle>("ZQ::Game::Match3::ZQGameToggle").base<ZQGameToggle>();
static const auto group = engine::Class<ZQGameToggleGroup>("ZQ::Game::Common::ZQGameToggleGroup")
                              .field("m_toggles", &ZQGameToggleGroup::m_toggles);

/// The first shadow or outline in the object's tree. Inactive objects are skipped.
static engine::Component* firstShadow(const engine::Object& object) {
    if (!object.activeInTree()) return nullptr;
    // The object's own components come before its children, so the shadow nearest to the root of
    // each branch wins.
    for (engine::Component* component : object.components())
        if (dynamic_cast<engine::Shadow*>(component) || dynamic_cast<engine::Outline*>(component)) return component;
    for (const engine::Object* child : object.children())
        if (auto* found = firstShadow(*child)) return found;
    return nullptr;
}

/// Also called before engineAwake(), if the toggle is used before it was ever shown.
void ZQGameToggle::findParts() {
    // A toggle that was found marks the search as done. This also keeps m_txtColor at the label's
    // original colour; read again after enable(false), it would be the dimmed one.
    if (m_toggle) return;
    m_toggle = get<engine::Toggle>();
    if (const auto* back = object().child("Background")) {
        m_back = back->get<engine::Image>();
        if (const auto* check = back->child("Checkmark")) m_check = check->get<engine::Image>();
    }
    // Where the look doesn't dim the label, m_txt stays empty and enable() leaves the label's
    // colour alone.
    if (const auto* label = object().child("Label"); label && look().dimsLabel) m_txt = label->get<engine::Text>();
    if (m_txt) m_txtColor = m_txt->color();
}

void ZQGameToggle::engineAwake() {
    findParts();
    m_outline = object().find<engine::Outline>(false);
    if (m_outline) m_outlineColor = m_outline->color;
    const auto* label = object().find<engine::Text>(false);
    // With leavesLabelShadow, a first text that carries its own shadow leaves m_shadow empty, so
    // the state never switches any shadow. Otherwise m_shadow may turn out to be the same
    // component as m_outline.
    if (!look().leavesLabelShadow || !label || !label->get<engine::Shadow>()) m_shadow = firstShadow(object());
    if (const auto* blinking = object().find<ZQAnimColor>(false)) m_anim = &blinking->object();
    if (!m_toggle) return;
    m_toggle->changed.connect(this, &ZQGameToggle::onToggleValueChanged);
    // Whether the layout has the outline switched on must be read before show(), which changes it.
    const bool on = m_toggle->on(), outlined = m_outline && m_outline->enabled();
    show(on, 0.7f);
    // An outline that the layout has switched off stays off at first, although show() has just
    // given it an opacity.
    if (m_outline) m_outline->setEnabled(on && outlined);
    if (!m_toggle->interactable()) enable(false);
}

/// `outline` is the outline's opacity; 0 switches it off.
void ZQGameToggle::show(bool on, float outline) {
    if (m_outline) {
        m_outline->setEnabled(outline > 0);
        m_outline->setColor({m_outlineColor.r, m_outlineColor.g, m_outlineColor.b, outline});
    }
    // If shadow and outline are one component, the state set above is kept while the toggle is on;
    // while it is off, the component is switched off whatever the opacity.
    if (m_shadow && (m_shadow.get() != m_outline.get() || !on)) m_shadow->setEnabled(on);
    engine::setActive(m_anim.get(), on);
}

void ZQGameToggle::enable(bool enable) {
    findParts();
    m_isEnable = enable;
    if (m_toggle) m_toggle->setInteractable(enable);
    const Look look = this->look();
    const float back = enable ? 1 : look.back, mark = enable ? 1 : look.mark;
    if (m_back) m_back->setColor({back, back, back, 1});
    if (m_check) m_check->setColor({mark, mark, mark, 1});
    const auto& c = m_txtColor;
    // Each channel gets darker by 0.3, so 0.9 becomes 0.6. Enabling restores the colour saved by
    // findParts(), not the present one plus 0.3.
    if (m_txt) m_txt->setColor(enable ? c : engine::Color{c.r - 0.3f, c.g - 0.3f, c.b - 0.3f, 1});
}

std::string ZQGameToggle::text() const {
    const auto* label = object().find<engine::Text>();
    return label ? label->text() : "";
}
void ZQGameToggle::text(const std::string& text) {
    engine::setText(object().find<engine::Text>(), text);
}

bool ZQGameToggle::isOn() {
    findParts();
    return m_toggle && m_toggle->on();
}
void ZQGameToggle::isOn(bool on) {
    findParts();
    if (m_toggle) m_toggle->setOn(on);
}

void ZQGameToggle::onToggleValueChanged(bool on) {
    // The same opacities as under the pointer. When the pointer leaves, they fall to 0.7 and 0.
    show(on, on ? 1 : 0.2f);
}

void ZQGameToggle::pointerEnter(engine::PointerEvent&) {
    if (!m_isEnable) return;
    show(isOn(), isOn() ? 1 : 0.2f);
    // show() has just switched the blinking part on if the toggle is on, so it has to be hidden
    // after that call. checkAnim() brings it back half a second later.
    engine::setActive(m_anim.get(), false);
    callLater(&ZQGameToggle::checkAnim, 0.5f);
}

void ZQGameToggle::checkAnim() {
    // Both conditions are tested again, because the toggle may have been switched off or disabled
    // during the delay.
    if (m_isEnable && isOn()) engine::setActive(m_anim.get(), true);
}

void ZQGameToggle::pointerExit(engine::PointerEvent&) {
    if (m_isEnable) show(isOn(), isOn() ? 0.7f : 0);
}

void ZQGameToggleGroup::selectToggle(engine::Toggle* toggle) {
    m_current = toggle;
    // The chosen toggle itself isn't switched on here. With null, all toggles in the list go off.
    for (const auto& other : m_toggles)
        if (other && other != toggle) other->setOn(false);
}

}  // namespace ZQ::Game::Common
