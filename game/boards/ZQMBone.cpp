/*
 * Turns texts into numbered bones and moves bones between piles. The piles change first, in
 * pass(), and the views are then moved to match the result.
 */
#include "game/boards/ZQMBone.h"

#include "core/ZQCommon.h"
#include "game/boards/ZQMBoneSet.h"

namespace ZQ::Game::Common::Bone {

std::int32_t ZQMBone::idOf(const std::string& cid) {
    // "35" gives 35 + 11 = 46, while "0" stays 0. The double blank must therefore be written "00",
    // which gives 11.
    const std::int32_t number = ZQCommon::stringToInt(cid);
    return cid.size() == 1 ? number : number + leastFace;
}

ZQMBonePtr ZQMBone::bone(const std::string& cid) {
    auto bone = std::make_shared<ZQMBone>();
    bone->m_id(idOf(cid));
    return bone;
}

ZQMBonePtr ZQMBone::gap() {
    auto gap = bone();
    // The flag must be set after bone(), since m_id() clears it for the number 0. The gap keeps
    // that number, so a search for hidden bones has to check m_gap as well.
    gap->m_gap = true;
    return gap;
}

ZQMBones ZQMBone::bones(const std::string& str) {
    ZQMBones bones;
    for (const std::string& cid : ZQCommon::stringToArray(str, ",")) bones.push_back(bone(cid));
    return bones;
}

void ZQMBone::m_id(std::int32_t id) {
    number_ = id;
    const bool face = id >= leastFace;
    m_value1 = face ? id / 10 : 0;
    m_value2 = face ? id % 10 : 0;
    if (!face) m_gap = id == gapId;
    if (m_view) m_view->disclosed(id == hidden);
}

void ZQMBone::clean() {
    m_id(hidden);
    if (m_view) m_view->clear();
}

void ZQMBone::pass(const Pile& from, const Pile& to, std::int32_t position) {
    // Keeps the bone alive when boneDel() drops the pile's reference.
    const auto self = shared_from_this();
    m_location = to;
    if (from) from->boneDel(self);
    position == atEnd ? to->boneAdd(self) : to->boneSet(self, position);
}

void ZQMBone::move(const Pile& from, const Pile& to, std::int32_t position, float delay) {
    IZQVBoneCollection* source = from ? from->m_view.get() : nullptr;
    if (source) source->setDelay(delay);
    // The piles must change before bonePos() is asked, since sortBones() may put the bone
    // elsewhere than at the end.
    pass(from, to, position);
    // The boneyard makes the view only when the bone is drawn, and removes it when it comes back.
    if (m_view)
        m_view->move(source, to->m_view, position == atEnd ? to->bonePos(shared_from_this()) : position, delay);
    else if (source)
        source->displayBones(delay);
}

void ZQMBone::instantMove(const Pile& from, const Pile& to, std::int32_t position, ZQMBoneSet& set) {
    pass(from, to, position);
    if (m_view) set.m_shown = true;
}

}  // namespace ZQ::Game::Common::Bone
