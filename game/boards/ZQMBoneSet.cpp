/*
 * Moves a group of bones from one pile to another, models first and views afterwards. boneSet()
 * can record a target position under a bone's number, which move() hands to instantMove(). Then
 * the views leave the source and enter the target, both piles are laid out, and the set is
 * emptied, so it has to be filled again before another move.
 */
#include "game/boards/ZQMBoneSet.h"

#include "core/ZQCommon.h"

namespace ZQ::Game::Common::Bone {

ZQMBoneSetPtr ZQMBoneSet::set(const std::string& bones) {
    auto set = std::make_shared<ZQMBoneSet>();
    set->fromString(bones);
    return set;
}

void ZQMBoneSet::boneSet(const ZQMBonePtr& bone, std::int32_t pos) {
    boneAdd(bone);
    m_destinations.try_emplace(bone->m_id(), pos);
}

void ZQMBoneSet::boneDel(const ZQMBonePtr& bone) {
    ZQMBoneContainer::boneDel(bone);
    m_destinations.erase(bone->m_id());
}

ZQMBoneSetPtr ZQMBoneSet::bonesFind(const std::string& bones) const {
    return all(ZQCommon::arrayToListInt(ZQCommon::stringToArray(bones, ",")));
}

std::int32_t ZQMBoneSet::destination(const ZQMBone& bone) const {
    const auto own = m_destinations.find(bone.m_id());
    return own == m_destinations.end() ? ZQMBone::atEnd : own->second;
}

std::int32_t ZQMBoneSet::position(const ZQMBonePtr& bone) const {
    // atEnd stands for "no position of its own". A bone that has neither its own position nor a
    // pile gives -1.
    if (const std::int32_t own = destination(*bone); own != ZQMBone::atEnd) return own;
    const auto pile = bone->location();
    return pile ? pile->bonePos(bone) : -1;
}

void ZQMBoneSet::move(const Pile& to, float delay) {
    // The first bone's pile is taken as the source for all of them. An empty set does nothing.
    if (!m_bones.empty()) move(m_bones.front()->location(), to, delay);
}

void ZQMBoneSet::move(const Pile& from, const Pile& to, float delay) {
    IZQVBoneCollection* source = from ? from->m_view.get() : nullptr;
    if (source) source->setDelay(delay);
    for (const auto& bone : m_bones) bone->instantMove(from, to, destination(*bone), *this);
    // The views follow now, so that each pile is laid out only once.
    IZQVBoneCollection* target = m_shown ? to->m_view.get() : nullptr;
    // Null if m_shown is false. The loop then still takes the views out of the source, but places
    // them nowhere.
    if (target) target->setDelay(delay);
    for (const auto& bone : m_bones) {
        if (!bone->m_view) continue;
        if (source) source->removeBone(bone->m_view);
        if (target) target->placeBone(bone->m_view, position(bone));
    }
    if (target) target->displayBones(delay);
    if (source) source->displayBones(delay);
    destroy();
}

void ZQMBoneSet::destroy() {
    m_bones.clear();
    m_destinations.clear();
    m_shown = false;
}

}  // namespace ZQ::Game::Common::Bone
