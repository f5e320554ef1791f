/*
 * Shows a die as one of its faces or as a rolling animation. dice() clones the template and
 * connects the animation's end to the die, and onAwake() registers a state and a skin for each
 * face. animationRollTo() stores the result and starts the animation, and animationDidFinish()
 * shows the stored face through rollTo() before it raises the stop event.
 */
#include "game/boards/ZQVBoardDice.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "ui/ZQVSpriteAnim.h"
#include "ui/ZQVTweens.h"

static const auto declaration = engine::Class<ZQVBoardDice>("ZQ::Game::Common::Board::ZQVBoardDice")
                                    .base<ZQVGameObject>()
                                    .field("m_anim", &ZQVBoardDice::m_anim)
                                    .field("m_anim_Image", &ZQVBoardDice::m_anim_Image);

namespace ZQ::Game::Common::Board {

constexpr int passes = 3;

ZQVBoardDice* ZQVBoardDice::dice(const engine::Template<ZQVBoardDice>& prefab, engine::Object& parent, ZQVObject* owner,
                                 engine::Object* position, std::int32_t id) {
    auto* dice = prefab.object()->clone(&parent)->get<ZQVBoardDice>();
    dice->m_anim->Stop();
    // The handler holds only a weak reference, so an animation that ends after the die is gone
    // does nothing.
    dice->m_anim->onFinish = [self = engine::WeakRef<ZQVBoardDice>(dice)](ZQVSpriteAnim& animation) {
        if (self) self->animationDidFinish(animation);
    };
    dice->m_anim->open(0.2f, passes);
    dice->m_field = position;
    dice->create();
    dice->m_owner = owner;
    dice->m_id = id;
    // Anchors at 0 and 1 without offsets stretch the die over the whole parent.
    dice->transform().setAnchors(engine::Vec2(0), engine::Vec2(1));
    dice->transform().setOffsets(engine::Vec2(0), engine::Vec2(0));
    return dice;
}

void ZQVBoardDice::onAwake() {
    ZQVGameObject::onAwake();
    stateAdd("empty");
    skinFind("dice_anim", "dice_anim");
    skinAdd("dice_anim", "empty");
    // The names must match those that rollTo() builds: rollTo(3) asks for the state "dice_3".
    // Numbers outside of 1 to 6 have no state here.
    for (int face = 1; face <= 6; ++face) {
        const std::string name = fmt::format("dice_{}", face);
        stateAdd(name);
        skinFind(name, name);
        skinAdd(name, name);
    }
    stateChange(m_state.empty() ? "empty" : m_state);  // rollTo() may have been called before the table was shown
}

void ZQVBoardDice::onStart() {
    ZQVGameObject::onStart();
    transform().setOffsets(engine::Vec2(0), engine::Vec2(0));
}

void ZQVBoardDice::rollTo(std::int32_t number) {
    m_value = number;
    stateChange(fmt::format("dice_{}", number));
}

void ZQVBoardDice::animationRollTo(std::int32_t number) {
    logMsg(fmt::format("animationRollTo {}  m_id = {} number = {}", className(), m_id, number));
    // animationDidFinish() isn't told the number, so it is kept here until the animation ends.
    m_value = number;
    stateChange("empty");
    ZQVRectTransformAlphaExtension::setAlpha(*m_anim_Image, 1);  // Hide() may have made it transparent
    m_anim->Repeat(passes);
    m_anim->Play();
    eventSend("ZQ_EVENT_ROLL_DICE_START", std::int64_t{m_id});
}

void ZQVBoardDice::animationDidFinish(ZQVSpriteAnim&) {
    logMsg(fmt::format("animationDidFinish {}  m_id = {} number = {}", className(), m_id, m_value));
    rollTo(m_value);
    eventSend("ZQ_EVENT_ROLL_DICE_STOP", std::int64_t{m_id});
}

void ZQVBoardDice::Hide() {
    stateChange("empty");
    // The skin of the rolling image belongs to the "empty" state, so the image has to be made
    // transparent as well. animationRollTo() sets it back to 1.
    ZQVRectTransformAlphaExtension::setAlpha(*m_anim_Image, 0);
}

bool ZQVBoardDice::isRoll() const {
    return m_anim && m_anim->isPlaying();
}

void ZQVBoardDice::destroy() {
    onDestroy();
    if (m_owner) m_owner->removeChild(this);
    // Without an owner, a second call doesn't remove the child again.
    m_owner = nullptr;
}

}  // namespace ZQ::Game::Common::Board
