/*
 * Shows one piece through its animator and moves it about the board. The content decides the look:
 * normal() and select() clear the old look, set the new one, and let featureShow() add or replace
 * it for lines, ice, bombs, lightnings and chests. Vanishing ends in destroy(), which tells a
 * listener before the object goes, and the field uses that to put a new piece in its place.
 * Effects end in the same way.
 */
#include "match3/ZQVMatch3Cell.h"

#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "match3/ZQVMatch3Field.h"
#include "ui/ZQVTweenBase.h"

namespace ZQ::Match3 {

static const auto cell = engine::Class<ZQVMatch3Cell>("ZQ::Match3::ZQVMatch3Cell")
                             .base<ZQVObject>()
                             .field("m_cursor", &ZQVMatch3Cell::m_cursor)
                             .field("m_line", &ZQVMatch3Cell::m_line)
                             .field("m_body", &ZQVMatch3Cell::m_body)
                             .optional("m_freezing", &ZQVMatch3Cell::m_freezing)
                             .operation("destroy", &ZQVMatch3Cell::destroy);
static const auto effect = engine::Class<ZQVMatch3Effect>("ZQ::Match3::ZQVMatch3Effect")
                               .base<ZQVObject>()
                               .operation("destroy", &ZQVMatch3Effect::destroy);

void ZQVMatch3Cell::onAwake() {
    m_field = object().findAbove<ZQVMatch3Field>();
    m_animator = get<engine::Animator>();
    m_cursor->setActive(false);
    // The content may have been set before there was an animator, when normal() could not show it.
    // This shows it now.
    setContent(m_content);
}

void ZQVMatch3Cell::setContent(ZQMMatch3Cell content) {
    m_content = content;
    normal();
}

void ZQVMatch3Cell::reset() {
    // Clears the looks at rest together, so that a piece does not keep an old number beside the
    // new one.
    for (const char* look : {"color", "select", "bomb"}) m_animator->setNumber(look, 0);
}

void ZQVMatch3Cell::normal() {
    if (!m_animator) return;
    reset();
    m_cursor->setActive(false);
    if (!m_content.isEmpty()) m_animator->setNumber("color", m_content.m_color);
    featureShow();
}

void ZQVMatch3Cell::select(bool isCursor) {
    if (!m_animator) return;
    reset();
    m_cursor->setActive(isCursor);
    m_animator->setNumber("select", m_content.m_color);
    featureShow();
}

// Runs after the colour or selection has been set. A line or ice is added to that look, while a
// bomb, lightning or chest clears it and shows its own.
void ZQVMatch3Cell::featureShow() {
    m_line->setActive(m_content.isFeatureLine());
    engine::setActive(m_freezing, m_content.m_feature == Freezing);
    if (m_content.isFeatureLine())
        if (auto* line = m_line->get<engine::Animator>()) line->play(m_content.m_feature == HorLine ? "hor" : "vert");
    if (m_content.m_feature == Bomb) {
        reset();
        m_animator->setNumber("bomb", m_content.m_color);
    } else if (m_content.m_feature == Lightning) {
        reset();
        m_animator->play("lightning");
    } else if (m_content.m_feature == Chest) {
        // A chest that is opening keeps its look.
        const MState& state = m_field->model()->state();
        if (state.is(MState::Chest) || state.is(MState::InsteadSteps)) return;
        reset();
        m_animator->play("chest");
    }
}

void ZQVMatch3Cell::fallIn() {
    constexpr float cells = 3;                     // above the piece's place
    constexpr float time = 0.25f, later = 0.025f;  // seconds; each row begins after the one below it
    // The bottom row is 0 and starts at once. On a board 8 high the top row is 7 and starts 0.175
    // seconds later.
    const auto row = static_cast<float>(m_field->model()->m_height - 1 - m_posY);
    // Jumps up first, then falls back to 0. Just the body moves, so the place of the piece itself
    // stays right throughout.
    m_body->moveTo(0, cells * m_field->cellHeight());
    m_body->moveTo(0, 0, time, later * row, ZQVTweenMethod::EaseOut);
}

void ZQVMatch3Cell::disappear() {
    if (!m_animator) return;
    if (m_content.m_feature == Freezing) {
        // With the ice gone from the content, the next call makes the piece itself vanish.
        m_content.m_feature = None;
        if (auto* ice = m_freezing ? m_freezing->get<engine::Animator>() : nullptr) ice->play("defrosting");
        return;
    }
    reset();
    m_cursor->setActive(false);
    m_line->setActive(false);
    if (m_content.m_feature == Lightning)
        m_animator->play("lightning_disappear");
    else if (m_content.m_feature == Chest)
        m_animator->play("chest_open");
    else
        m_animator->setNumber("disappear", m_content.m_color);
    if (!m_animator->playing()) destroy();  // without a clip, nothing else would call it
}

void ZQVMatch3Cell::disappear(float delay) {
    if (delay > 0)
        callLater(static_cast<void (ZQVMatch3Cell::*)()>(&ZQVMatch3Cell::disappear), delay);
    else
        disappear();
}

void ZQVMatch3Cell::destroy() {
    // The listener is taken out before it is called, so a second call of destroy() does not run it
    // again.
    if (const Listener gone = std::exchange(onDestroy, nullptr)) gone(*this);
    object().destroy();
}

void ZQVMatch3Cell::moveToPlace(std::int32_t x, std::int32_t y) {
    const engine::Vec2 to = m_field->placeOf(x, y);
    moveTo(to.x, to.y, ZQVMatch3Field::TIME_SWAP, 0, ZQVTweenMethod::EaseInOut);
}

// The piece shows its selected look on the way. Its new place is entered in the field on arrival,
// followed by the report that this piece is done.
void ZQVMatch3Cell::swapTo(std::int32_t x, std::int32_t y) {
    select(false);
    moveToPlace(x, y);
    onMoveEnd = [this, x, y](ZQVObject&) {
        onMoveEnd = nullptr;
        normal();
        m_field->setCell(*this, x, y);
        m_field->putCell(*this, x, y);
        m_field->nbSwapIncrement();
    };
}

// `m_posX` and `m_posY` stay unchanged during the trip, and so they give the way back. The piece
// reports after its return, not at the turning point.
void ZQVMatch3Cell::unswapTo(std::int32_t x, std::int32_t y) {
    select(false);
    moveToPlace(x, y);
    onMoveEnd = [this](ZQVObject&) {
        moveToPlace(m_posX, m_posY);
        onMoveEnd = [this](ZQVObject&) {
            onMoveEnd = nullptr;
            normal();
            m_field->putCell(*this, m_posX, m_posY);
            m_field->nbSwapIncrement();
        };
    };
}

void ZQVMatch3Effect::destroy() {
    // The field's listener sends the event that ends the animation, so an effect has to end
    // through here.
    if (const Listener gone = std::exchange(onDestroy, nullptr)) gone(*this);
    object().destroy();
}

}  // namespace ZQ::Match3
