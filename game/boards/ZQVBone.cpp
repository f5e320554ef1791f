/*
 * Draws one domino bone and takes it from pile to pile on screen. bone() clones the template for a
 * table with its back up and can attach a model. disclosed() and setBone() choose between the back
 * and the two halves of the face, and frame(), shadowed() and onlyFrame() switch the images around
 * them. unlink() separates the view from its model.
 */
#include "game/boards/ZQVBone.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/boards/ZQMBoneCollection.h"
#include "game/boards/ZQVBoneSpriteStorage.h"
#include "game/table/ZQVGame.h"
#include "services/ZQVSpriteStorage.h"

static const auto declaration = engine::Class<ZQVBone>("ZQ::Game::Common::Bone::ZQVBone")
                                    .base<ZQVActiveObject>()
                                    .field("ShineBlue", &ZQVBone::ShineBlue)
                                    .field("ShineRed", &ZQVBone::ShineRed)
                                    .field("ShineGreen", &ZQVBone::ShineGreen)
                                    .field("Shade", &ZQVBone::Shade)
                                    .field("MainView", &ZQVBone::MainView)
                                    .field("PlaceYellow", &ZQVBone::PlaceYellow)
                                    .field("PlaceWhite", &ZQVBone::PlaceWhite)
                                    .field("BoneUp", &ZQVBone::BoneUp)
                                    .field("BoneDown", &ZQVBone::BoneDown)
                                    .field("Art", &ZQVBone::Art)
                                    .optional("ArtColor", &ZQVBone::ArtColor)
                                    .field("Disable", &ZQVBone::Disable)
                                    .field("Lock", &ZQVBone::Lock);

namespace ZQ::Game::Common::Bone {

ZQVBone* ZQVBone::bone(const Prefab& prefab, ZQVGame& game) {
    // Without a template there is no view, and the overload with a model passes this null on to
    // its caller.
    if (!prefab) return nullptr;
    engine::Object* copy = prefab.object()->clone();
    copy->setParent(&game.object());
    auto* bone = copy->get<ZQVBone>();
    bone->m_owner = &game;
    bone->disclosed(true);
    return bone;
}

ZQVBone* ZQVBone::bone(const Prefab& prefab, ZQVGame& game, const ZQMBonePtr& model) {
    ZQVBone* view = bone(prefab, game);
    if (view) view->m_model(model);
    return view;
}

void ZQVBone::onStart() {
    ZQVActiveObject::onStart();
    if (!m_state.empty()) stateChange(m_state);
}

// True shows the back, false the face. Without a model the back is drawn in both cases, though
// m_disclosed keeps the given value.
void ZQVBone::disclosed(bool back) {
    m_disclosed = back;
    setBone(back || !model_ ? ZQMBone::hidden : model_->m_id());
}

void ZQVBone::templated(bool place) {
    m_templated = place;
    // Only true changes the picture. False just clears the flag.
    if (place) setWhite();
}

void ZQVBone::setBone(std::int32_t index) {
    // A frozen bone keeps its picture, but disclosed() has already stored its flag by now.
    if (freezed) return;
    const bool face = index != ZQMBone::hidden && model_;
    engine::setActive(MainView.get(), true);
    for (auto* image : {Art.get(), ArtColor.get()}) engine::setActive(image, !face);
    for (auto* image : {BoneUp.get(), BoneDown.get()}) engine::setActive(image, face);
    if (!face) return;
    const auto show = [](engine::Image& half, const std::string& name) {
        const auto sprite = ZQVSpriteStorage::getSprite("bones", name);
        half.setOverrideSprite(sprite ? sprite : ZQVBoneSpriteStorage::current()->boneBG);
    };
    // The model's values are one higher than the numbers in the sprite names: 4 and 7 give
    // "domino_3_0" for the upper half and "domino_0_6" for the lower. If a sprite isn't found, the
    // half shows boneBG.
    show(*BoneUp, fmt::format("domino_{}_0", model_->m_value1 - 1));
    show(*BoneDown, fmt::format("domino_0_{}", model_->m_value2 - 1));
    engine::setActive(Lock.get(), model_->m_lock);
}

// `state` is the caller's own flag, and nothing is redrawn if it already equals `on`. Switching on
// lights `shown` and puts out the other two shines, and switching off puts out all three and
// brings back Shade.
void ZQVBone::frame(bool& state, bool on, engine::Image* shown) {
    if (state == on) return;
    state = on;
    for (auto* image : {ShineBlue.get(), ShineRed.get(), ShineGreen.get()})
        engine::setActive(image, on && image == shown);
    engine::setActive(Shade.get(), !on);
}

void ZQVBone::shadowed(bool on) {
    if (m_shadowed == on) return;
    m_shadowed = on;
    engine::setActive(Disable.get(), on);
}

// Leaves an empty place where the bone was. A later setBone() turns MainView on again unless the
// bone is frozen.
void ZQVBone::onlyFrame(engine::Image* place) {
    engine::setActive(place, true);
    engine::setActive(MainView.get(), false);
    for (auto* image : {BoneUp.get(), BoneDown.get(), Art.get(), ArtColor.get(), Disable.get()})
        engine::setActive(image, false);
}

// Either pile may be null. The bone leaves the source before the target places it, so within one
// pile `position` counts without the bone.
void ZQVBone::move(IZQVBoneCollection* from, IZQVBoneCollection* to, std::int32_t position, float delay) {
    if (from) {
        from->setDelay(delay);
        from->removeBone(this);
        from->displayBones(delay);
    }
    if (to) {
        to->setDelay(0);
        to->placeBone(this, position);
        to->displayBones(delay);
    }
}

// Null for a gap too, whereas pile() also answers for gaps.
std::shared_ptr<ZQMActiveObject> ZQVBone::piece() const {
    return model_ && !model_->m_gap ? model_ : nullptr;
}

std::shared_ptr<ZQMGameObject> ZQVBone::pile() const {
    return model_ ? model_->location() : nullptr;
}

void ZQVBone::unlink() {
    // The model may have been given another view by now, and that link must stay.
    if (model_ && model_->m_view.get() == this) model_->m_view = nullptr;
    model_ = nullptr;
}

}  // namespace ZQ::Game::Common::Bone
