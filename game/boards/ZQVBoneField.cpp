/*
 * Lays out the chain. The index in m_bones is the bone's slot in the chain, so gaps stay in the
 * list as nulls. displayBones removes the old places and, after the delay, show sorts out the
 * bones that have left; placeBones then gets a spot for each slot from BoneChain, and put moves
 * the bones there. m_availBones collects the marked places of one layout so that dropPlaces can
 * remove them before the next.
 */
#include "game/boards/ZQVBoneField.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "game/boards/BoneChain.h"
#include "game/boards/ZQVBoneSpriteStorage.h"
#include "game/table/ZQVGame.h"
#include "ui/ZQVTweens.h"

static const auto declaration = engine::Class<ZQVBoneField>("ZQ::Game::Common::Bone::ZQVBoneField")
                                    .base<ZQVBoneCollection>()
                                    .field("m_allowsUserInteraction", &ZQVBoneField::m_allowsUserInteraction)
                                    .optional("m_rotationTemplate", &ZQVBoneField::m_rotationTemplate);

namespace ZQ::Game::Common::Bone {

ZQVBoneField* ZQVBoneField::field(const std::shared_ptr<ZQMBoneField>& model, ZQVGame& game, const std::string& name) {
    auto* field = ZQVBoneSpriteStorage::current()->FieldPrefab.object()->clone()->get<ZQVBoneField>();
    field->attachToTable(spot(game, name), game, model);
    game.m_fieldObjects.emplace_back(field);
    // While this is set, restore makes new views transparent, so that show fades them in, and put
    // moves bones without animation.
    field->m_immediate = true;
    if (!model->m_bones.empty()) field->restore();
    field->m_immediate = false;
    return field;
}

void ZQVBoneField::onAwake() {
    ZQVBoneCollection::onAwake();
    m_background = find<engine::Image>("Back");
}

void ZQVBoneField::destroy() {
    if (m_owner) std::erase_if(m_owner->m_fieldObjects, [this](const auto& field) { return field.get() == this; });
}

void ZQVBoneField::placeBone(IZQVBone* bone, std::int32_t pos) {
    auto* view = dynamic_cast<ZQVBone*>(bone);
    if (!view) return;
    view->object().setParent(&object(), true);
    const auto at = static_cast<std::size_t>(std::max(0, pos));
    // Slots that are skipped stay null: position 6 in a list of 3 makes it 7 long, with 3 to 5
    // empty.
    if (at >= m_bones.size()) m_bones.resize(at + 1);
    m_bones[at] = view;
}

void ZQVBoneField::removeBone(IZQVBone* bone) {
    // The slot is emptied, not erased, or all later bones would move to other slots.
    for (auto& view : m_bones)
        if (view.get() == bone) view = nullptr;
    // Once no view with a model is left, the remaining places don't count and the chain starts
    // afresh.
    if (std::none_of(m_bones.begin(), m_bones.end(), [](const auto& view) { return view && view->m_model(); }))
        m_bones.clear();
}

void ZQVBoneField::dropPlaces() {
    const Views places = std::exchange(m_availBones, {});
    for (const auto& place : places) {
        if (!place) continue;
        // A place is listed in m_bones as well, so its slot has to be emptied before the view is
        // removed.
        for (auto& view : m_bones)
            if (view.get() == place.get()) view = nullptr;
        if (place->m_model()) place->m_model()->m_id(ZQMBone::gapId);
        remove(*place);
    }
}

void ZQVBoneField::displayBones(float delay) {
    dropPlaces();
    for (const auto& bone : m_bones) {
        // Views without a model are free places. They are marked here because show passes over
        // them; templated bones are added later, in placeBones.
        if (!bone || bone->m_model()) continue;
        m_availBones.push_back(bone);
        bone->setWhite();
    }
    // Keeps the list as it is now; show compares it with the list at that time.
    later(delay, [this, bones = m_bones] { show(bones); });
}

void ZQVBoneField::show(const Views& bones) {
    std::vector<ZQVBone*> shown;
    for (const auto& bone : bones) {
        // Bones that have gone elsewhere meanwhile belong to another pile.
        const bool here = bone && bone->m_model() && !bone->object().destroying() &&
                          std::any_of(m_bones.begin(), m_bones.end(), [&](auto& v) { return v.get() == bone.get(); });
        // A null keeps the following bones at their slots.
        shown.push_back(here ? bone.get() : nullptr);
        if (!here) continue;
        bone->disclosed(false);
        bone->bringToFront();
        if (ZQVRectTransformAlphaExtension::getAlpha(*bone) == 0) bone->alphaTo(1, 1, 0);
    }
    placeBones(shown);
}

void ZQVBoneField::restore() {
    if (!m_model) return;
    // Empties the slots of the places, so that clean doesn't fade them as bones.
    dropPlaces();
    clean();
    for (const auto& bone : m_model->m_bones) {
        // Gaps of the model get an entry too, which keeps slots and model in step.
        m_bones.emplace_back(bone->m_gap ? nullptr : make(bone));
        if (m_immediate && m_bones.back()) ZQVRectTransformAlphaExtension::setAlpha(*m_bones.back(), 0);
    }
    displayBones(0);
}

void ZQVBoneField::put(ZQVBone& bone, engine::Vec2 target, std::int32_t angle) {
    // Marked places appear at their spot at once instead of travelling there.
    const float duration = m_immediate || bone.templated() ? 0 : bone.m_animationDuration;
    bone.bringToFront();
    // A frozen bone keeps its angle but is still moved and resized below.
    if (bone.freezed)
        m_wasFreeze = &bone;
    else
        bone.rotateTo(static_cast<float>(angle), duration, 0, ZQVTweenMethod::EaseInOut);
    // The size is that of an upright bone in every case; lying bones get their shape from the
    // rotation.
    bone.fit({static_cast<float>(shortSide()), static_cast<float>(longSide())}, duration > 0);
    bone.moveTo(target.x, target.y, duration, 0, ZQVTweenMethod::EaseInOut);
    if (bone.m_model()->m_cross) bone.highlightedGreen(true);
    if (bone.m_model()->m_lock) {
        bone.highlightedRed(true);
        bone.shadowed(true);
    }
}

/// The value that a bone in that slot must fit.
static std::int32_t openValue(const BoneChain::Bones& bones, std::size_t slot) {
    // After the first bone, the slots go to four branches in turn, so the neighbour towards the
    // start is four slots back: 9 follows 5, which follows 1. Its m_value2 is the open half.
    if (slot > 4 && bones[slot - 4]) return bones[slot - 4]->m_value2;
    if (slot == 1) return bones[0]->m_value1;
    // The branches up and down begin at the spinner, the right one at the first bone.
    const auto spinner =
        std::find_if(bones.begin(), bones.end(), [](const auto& bone) { return bone && bone->m_cross; });
    // With a first bone 3-5 and a spinner 6-6, slot 1 needs 3, slot 3 needs 5, and slots 2 and 4
    // need 6. Without a spinner, 2 and 4 need 5 as well.
    return slot == 3 || spinner == bones.end() ? bones[0]->m_value2 : (*spinner)->m_value2;
}

void ZQVBoneField::placeBones(const std::vector<ZQVBone*>& bones) {
    const std::int32_t length = longSide(), width = shortSide();
    // Both sides are divisors below.
    if (length < 1 || width < 1) return;
    const engine::Vec2 size = glm::trunc(m_view->transform().size());
    BoneChain::Bones models;
    for (ZQVBone* bone : bones) {
        // Bones with an unknown face aren't shown, except for the first one.
        const bool seen = bone && (models.empty() || bone->m_model()->m_id() >= ZQMBone::leastFace);
        if (bone) bone->object().setActive(seen);
        models.push_back(seen ? bone->m_model() : nullptr);
    }
    // The grid's cells are half a short side wide and a quarter of a long side high, so an upright
    // bone covers 2 by 4 of them. A field of 600 by 400 with bones of 40 by 80 has 30 columns and
    // 20 rows.
    const auto columns = static_cast<std::int32_t>(size.x) * 2 / width;
    const auto rows = static_cast<std::int32_t>(size.y) * 4 / length;
    const BoneChain::Spots spots = BoneChain(columns, rows).lay(models);
    ZQVBone* spinner = nullptr;
    for (std::size_t slot = 0; slot < bones.size(); ++slot) {
        if (!spots[slot]) continue;
        ZQVBone& bone = *bones[slot];
        const auto& [at, turn] = *spots[slot];
        std::int32_t angle = turn;
        // If the open value is 5 and the marked bone is 2-5, m_value1 doesn't fit, so an angle of
        // 90 becomes -90.
        if (bone.templated()) {
            bone.setYellow();
            m_availBones.emplace_back(&bone);
            // Turns the half that fits towards the chain.
            if (bone.m_model()->m_value1 != openValue(models, slot))
                angle = angle == 0 ? 180 : angle == 180 ? 0 : -angle;
        }
        const engine::Vec2 middle = spots[slot]->lies() ? engine::Vec2(2, 1) : engine::Vec2(1, 2);
        const engine::Vec2 cell(static_cast<float>(width) / 2, static_cast<float>(length) / 4);
        const engine::Vec2 from = (engine::Vec2(at.x, at.y) + middle) * cell;
        // Moves the origin to the middle of the field and turns the y axis round. In a field of
        // 600 by 400 with cells of 20 by 20, an upright bone at cell 14, 8 has its middle at 300,
        // 200, which becomes 0, 0.
        put(bone, glm::trunc(engine::Vec2(from.x - size.x / 2, size.y / 2 - from.y)), angle);
        if (bone.m_model()->m_cross) spinner = &bone;
    }
    // put brings each bone to the front in turn, so the spinner can be raised only after the loop.
    if (spinner) spinner->object().toFront();
}

}  // namespace ZQ::Game::Common::Bone
