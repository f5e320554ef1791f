/*
 * Keeps the look of a table button in step with its state and with the pointer. enable() is the
 * central switch: it sets the engine's button, the image's brightness, the highlight and the
 * blinking part together. The pointer handlers then exchange the blinking part for the highlight
 * and back. The parts are looked up on demand, so the methods also work on a button that hasn't
 * awoken yet.
 */
#include "game/table/ZQGameButton.h"

#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/table/ZQAnimColor.h"

namespace ZQ::Game::Common {

static const auto declaration = engine::Class<ZQGameButton>("ZQ::Game::Common::ZQGameButton")
                                    .optional("m_btn", &ZQGameButton::m_btn)
                                    .optional("m_image", &ZQGameButton::m_image)
                                    .optional("m_highlight", &ZQGameButton::m_highlight)
                                    .field("m_isClickScale", &ZQGameButton::m_isClickScale)
                                    .optional("m_anim", &ZQGameButton::m_anim);
// The two derived kinds differ in grey() alone: disabled, they are painted at 0.6 instead of 0.5.
static const auto ofSlots =
    engine::Class<ZQ::Slot::Common::ZQGameButton>("ZQ::Slot::Common::ZQGameButton").base<ZQGameButton>();
static const auto ofMatch3 =
    engine::Class<ZQ::Game::Match3::ZQGameButton>("ZQ::Game::Match3::ZQGameButton").base<ZQGameButton>();

/// Also called before engineAwake(), if the button is used before it was ever shown.
void ZQGameButton::findParts() {
    // Only empty references are filled, so parts assigned in the layout are kept.
    if (!m_btn) m_btn = get<engine::Button>();
    if (!m_image) m_image = get<engine::Image>();
}

void ZQGameButton::engineAwake() {
    findParts();
    if (const auto* blinking = object().find<ZQAnimColor>(false)) m_anim = &blinking->object();
    if (m_highlight) m_highlight->setEnabled(false);
    // A button that starts out usable keeps the look of its layout; only a disabled one is painted
    // grey and stops blinking here.
    if (!m_btn || m_btn->interactable()) return;
    if (m_image) paint(grey());
    engine::setActive(m_anim.get(), false);
}

// Needs m_image, so callers check it first.
void ZQGameButton::paint(float light) {
    m_image->setColor({light, light, light, 1});
}

void ZQGameButton::blink(bool on) {
    // The blinking part of a disabled button must stay hidden, even when the pointer leaves it.
    if (m_btn && m_btn->enabled()) engine::setActive(m_anim.get(), on);
}

void ZQGameButton::enable(bool enable, bool tint) {
    findParts();
    if (!m_btn) return;
    m_btn->setInteractable(enable);
    m_btn->setEnabled(enable);
    // Enabling always restores full brightness, even if the button was disabled without a tint.
    if (m_image && (enable || tint)) paint(enable ? 1 : grey());
    // pointerExit() returns early for a disabled button, so the highlight and the pointer flag
    // have to be cleared here, or they would remain after the pointer has left.
    if (!enable) {
        if (m_highlight) m_highlight->setEnabled(false);
        m_isPointerEnter = false;
    }
    engine::setActive(m_anim.get(), enable);
}

bool ZQGameButton::isEnable() {
    findParts();
    return m_btn && m_btn->interactable();
}

void ZQGameButton::setActive(bool active) {
    findParts();
    engine::setActive(m_btn.get(), active);
}

void ZQGameButton::pointerEnter(engine::PointerEvent&) {
    blink(false);
    if (!isEnable()) return;
    if (m_highlight) m_highlight->setEnabled(true);
    m_isPointerEnter = true;
}

void ZQGameButton::pointerExit(engine::PointerEvent&) {
    blink(true);
    if (!isEnable()) return;
    if (m_highlight) m_highlight->setEnabled(false);
    m_isPointerEnter = false;
}

void ZQGameButton::pointerDown(engine::PointerEvent&) {
    if (m_isClickScale && isEnable()) transform().setScale({0.95f, 0.95f, 1});
}

void ZQGameButton::pointerUp(engine::PointerEvent&) {
    // Not tied to isEnable(): a button that is disabled while it is held down must still get its
    // full size back.
    if (m_isClickScale) transform().setScale(engine::Vec3(1));
}

}  // namespace ZQ::Game::Common
