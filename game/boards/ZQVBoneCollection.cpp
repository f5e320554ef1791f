/*
 * Ties a pile of bones to its rectangle on the table and keeps their views in m_bones.
 * attachToTable has to come first, since make needs the prefab and the table that it stores. The
 * bonesProperty methods share one path: each wraps a setter of the view and hands it to look,
 * which passes it on to change together with the bones it is meant for.
 */
#include "game/boards/ZQVBoneCollection.h"

#include "engine/Class.h"
#include "game/boards/ZQMBoneSet.h"
#include "game/boards/ZQVBoneSpriteStorage.h"
#include "game/table/ZQVGame.h"

static const auto declaration = engine::Class<ZQVBoneCollection>("ZQ::Game::Common::Bone::ZQVBoneCollection")
                                    .base<ZQVActiveObject>()
                                    .field("m_immediate", &ZQVBoneCollection::m_immediate);

namespace ZQ::Game::Common::Bone {

void ZQVBoneCollection::attachToTable(engine::Object& rectangle, ZQVGame& game,
                                      const std::shared_ptr<ZQMBoneCollection>& model) {
    object().setParent(&rectangle);
    m_owner = &game;
    m_view = &rectangle;
    // slot() dereferences this, so the rectangle needs that child before a slot is asked for.
    m_boneTemplate = rectangle.child("card");
    m_bonePrefab = ZQVBoneSpriteStorage::current()->BonePrefab;
    m_model = model;
    // Links the model back to this pile. The pile's own m_view is something else, the rectangle.
    model->m_view = this;
}

ZQVBone* ZQVBoneCollection::make(const ZQMBonePtr& bone) {
    ZQVBone* view = ZQVBone::bone(m_bonePrefab, *m_owner, bone);
    // Also runs when no view was created; the model's bone then has a null view.
    bone->m_view = view;
    if (view) lodge(*view);
    return view;
}

void ZQVBoneCollection::onDestroyBone(IZQVBone& bone) {
    if (auto* view = dynamic_cast<ZQVBone*>(&bone)) remove(*view);
}

void ZQVBoneCollection::clean() {
    // The list is emptied first and the loop walks over its own copy, so a call back into this
    // pile can't disturb it.
    const Views bones = std::exchange(m_bones, {});
    for (const auto& bone : bones)
        if (bone) fade(*bone);
}

void ZQVBoneCollection::cleanImmediate() {
    const Views bones = std::exchange(m_bones, {});
    for (const auto& bone : bones)
        if (bone) remove(*bone);
}

void ZQVBoneCollection::look(Property property, const ZQMBoneSetPtr& bones, bool on, bool modify, float delay) {
    // No set is passed on as a null pointer, which stays distinct from a set without bones.
    change(property, bones ? &bones->m_bones : nullptr, on, modify, delay);
}

void ZQVBoneCollection::bonesPropertyActive(const ZQMBoneSetPtr& bones, bool on, bool modify, float delay) {
    look([](PieceView& bone, bool set) { bone.m_active = set; }, bones, on, modify, delay);
}
void ZQVBoneCollection::bonesPropertyFreezed(const ZQMBoneSetPtr& bones, bool on, bool modify, float delay) {
    look([](PieceView& bone, bool set) { bone.freezed = set; }, bones, on, modify, delay);
}

// Gives a method of ZQVBone the same form as the setters above. The cast isn't checked, so the
// piece must be a ZQVBone, as the elements of m_bones are.
template <void (ZQVBone::*operation)(bool)>
static void call(PieceView& bone, bool set) {
    (static_cast<ZQVBone&>(bone).*operation)(set);
}
void ZQVBoneCollection::bonesPropertyHighlightedBlue(const ZQMBoneSetPtr& bones, bool on, bool modify, float delay) {
    look(call<&ZQVBone::highlightedBlue>, bones, on, modify, delay);
}
void ZQVBoneCollection::bonesPropertyHighlightedRed(const ZQMBoneSetPtr& bones, bool on, bool modify, float delay) {
    look(call<&ZQVBone::highlightedRed>, bones, on, modify, delay);
}
void ZQVBoneCollection::bonesPropertyHighlightedGreen(const ZQMBoneSetPtr& bones, bool on, bool modify, float delay) {
    look(call<&ZQVBone::highlightedGreen>, bones, on, modify, delay);
}
void ZQVBoneCollection::bonesPropertyShadowed(const ZQMBoneSetPtr& bones, bool on, bool modify, float delay) {
    look(call<&ZQVBone::shadowed>, bones, on, modify, delay);
}
void ZQVBoneCollection::bonesPropertyDisclosed(const ZQMBoneSetPtr& bones, bool on, bool modify, float delay) {
    // The getter has the same name; the template's parameter type picks the setter, for which true
    // means the back.
    look(call<&ZQVBone::disclosed>, bones, on, modify, delay);
}

}  // namespace ZQ::Game::Common::Bone
