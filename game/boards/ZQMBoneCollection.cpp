/*
 * Keeps bones in ordered lists and picks them out by number. The searches gather their finds in a
 * set and skip what it already holds, so a number named twice needs two bones. A bone that enters
 * a ZQMBoneCollection takes it as its location, and loses its face if m_nullify is set.
 */
#include "game/boards/ZQMBoneCollection.h"

#include "core/ZQCommon.h"
#include "game/boards/ZQMBoneSet.h"

namespace ZQ::Game::Common::Bone {

std::shared_ptr<ZQMBoneContainer> ZQMBoneContainer::container(const std::string& bones) {
    auto container = std::make_shared<ZQMBoneContainer>();
    container->fromString(bones);
    return container;
}

void ZQMBoneContainer::fromString(const std::string& bones) {
    for (const auto& bone : ZQMBone::bones(bones)) boneAdd(bone);
}

ZQMBonePtr ZQMBoneContainer::boneAt(std::int32_t i) const {
    if (i >= 0 && i < boneCount()) return m_bones[static_cast<std::size_t>(i)];
    logErr(fmt::format("!ERROR! boneAt index out of bounds{} {}", i, boneCount()));
    return nullptr;
}

ZQMBonePtr ZQMBoneContainer::end(std::size_t at, std::string_view operation) const {
    // In an empty list boneLast() asks for size() - 1, which wraps to the largest number and fails
    // this test.
    if (at < m_bones.size()) return m_bones[at]->m_gap ? nullptr : m_bones[at];
    logErr(fmt::format("!ERROR! {} index out of bounds", operation));
    return nullptr;
}

ZQMBonePtr ZQMBoneContainer::next(std::int32_t cid, const ZQMBoneSet& set) const {
    for (const auto& bone : m_bones)
        if (!bone->m_gap && bone->m_id() == cid && set.bonePos(bone) < 0) return bone;
    return nullptr;
}

ZQMBoneSetPtr ZQMBoneContainer::bonesAnyFind(const std::string& bones) const {
    auto set = ZQMBoneSet::set();
    // The numbers are taken as they are, in the form that toString() writes: "46" is the bone with
    // 3 and 5. bonesFind() wants "35" for it.
    for (const std::int32_t number : ZQCommon::arrayToListInt(ZQCommon::stringToArray(bones, ",")))
        if (const auto bone = next(number, *set)) set->boneAdd(bone);
    return set;
}

ZQMBoneSetPtr ZQMBoneContainer::all(const std::vector<std::int32_t>& numbers) const {
    auto set = ZQMBoneSet::set();
    for (const std::int32_t number : numbers) {
        const auto bone = next(number, *set);
        if (!bone) return nullptr;
        set->boneAdd(bone);
    }
    return set;
}

std::shared_ptr<ZQMBoneCollection> ZQMBoneCollection::collection(const std::string& bones) {
    // makePile() fills the pile only after make_shared(), since adopt() needs weak_from_this(),
    // which is still empty in a constructor.
    return makePile<ZQMBoneCollection>(bones);
}

void ZQMBoneCollection::boneAdd(const ZQMBonePtr& bone) {
    ZQMBoneContainer::boneAdd(bone);
    adopt(*bone);
    // Bones that adopt() has just hidden all have the number 0, which leaves nothing to sort by.
    if (!m_nullify) sortBones();
}

void ZQMBoneCollection::boneSet(const ZQMBonePtr& bone, std::int32_t pos) {
    ZQMBoneContainer::boneSet(bone, pos);
    adopt(*bone);
}

void ZQMBoneCollection::adopt(ZQMBone& bone) {
    bone.m_location = weak_from_this();
    if (m_nullify) bone.m_id(ZQMBone::hidden);
}

void ZQMBoneCollection::release() {
    for (const auto& bone : m_bones) {
        // Both links are cut, since the bone's view may still be fading away when the bone has
        // left the pile.
        if (bone->m_view) bone->m_view->m_model(nullptr);
        bone->m_view = nullptr;
    }
    m_bones.clear();
}

void ZQMBoneCollection::clean() {
    release();
    if (m_view) m_view->clean();
}

void ZQMBoneCollection::cleanImmediate() {
    release();
    if (m_view) m_view->cleanImmediate();
}

ZQMBoneSetPtr ZQMBoneCollection::bonesFind(const std::string& bones) const {
    auto numbers = ZQCommon::arrayToListInt(ZQCommon::stringToArray(bones, ","));
    // "35,66" becomes 46 and 77. Unlike in idOf(), a single "0" becomes 11 here and doesn't name a
    // hidden bone.
    for (std::int32_t& number : numbers) number += ZQMBone::leastFace;
    return numbers.empty() ? nullptr : all(numbers);
}

ZQMBonePtr ZQMBoneCollection::boneUse(std::int32_t cid) {
    if (auto bone = boneFind(cid)) return bone;
    auto hidden = boneFind(ZQMBone::hidden);
    if (hidden) hidden->m_id(cid);
    return hidden;
}

ZQMBoneSetPtr ZQMBoneCollection::bonesUse(const std::string& bones) {
    auto set = ZQMBoneSet::set();
    for (const std::string& text : ZQCommon::stringToArray(bones, ",")) {
        const std::int32_t cid = ZQMBone::idOf(text);
        auto bone = next(cid, *set);
        // With one 46 and one hidden bone, "35,35" takes the 46 first. The second time next()
        // skips it, and the hidden bone becomes a 46, which it stays after the call.
        if (!bone && (bone = next(ZQMBone::hidden, *set))) bone->m_id(cid);
        if (bone) set->boneAdd(bone);
    }
    return set;
}

ZQMBoneSetPtr ZQMBoneCollection::bonesUseCount(std::int32_t count) const {
    auto set = ZQMBoneSet::set();
    for (const auto& bone : m_bones)
        if (!bone->m_gap && set->boneCount() < count) set->boneAdd(bone);
    return set;
}

std::shared_ptr<ZQMBoneHand> ZQMBoneHand::hand(const std::string& bones) {
    return makePile<ZQMBoneHand>(bones);
}

bool ZQMBoneHand::compare(const ZQMBone& first, const ZQMBone& second) {
    if (first.m_id() == 0 || second.m_id() == 0 || first.m_id() == second.m_id()) return false;
    return first.m_value1 > second.m_value1 || first.m_value2 > second.m_value2 ||
           (first.m_value2 == second.m_value2 && first.m_id() > second.m_id());
}

std::shared_ptr<ZQMBoneField> ZQMBoneField::field(const std::string& bones) {
    return makePile<ZQMBoneField>(bones);
}

void ZQMBoneField::boneDel(const ZQMBonePtr& bone) {
    // If entry 2 of 0 to 3 is taken out, a gap fills it and entry 3 keeps its place. Taking out
    // entry 3 then drops both, so that no gap is left at the end.
    std::replace(m_bones.begin(), m_bones.end(), bone, ZQMBone::gap());
    while (!m_bones.empty() && m_bones.back()->m_gap) m_bones.pop_back();
}

}  // namespace ZQ::Game::Common::Bone
