/*
 * Keeps the boneyard of a domino game: a template with each of the 28 bones once, and the bones
 * that lie there now. Refills by size, by element and by texts first build a complete list and
 * then hand it to fillFromArray(), so input that is refused leaves the old bones in place.
 */
#include "game/boards/ZQMBoneDeck.h"

#include "core/ZQData.h"

namespace ZQ::Game::Common::Bone {

std::shared_ptr<ZQMBoneDeck> ZQMBoneDeck::deck(const std::string& bones) {
    auto deck = std::make_shared<ZQMBoneDeck>();
    // The outer loop runs over the higher half, so the rows have 1, 2 … 7 bones, 28 in all.
    // Counted from 0, bone 12 is at position 4, after 00, 01, 11 and 02.
    for (int second = 0; second <= 6; ++second)
        for (int first = 0; first <= second; ++first)
            deck->m_deck.push_back(ZQMBone::bone(fmt::format("{}{}", first, second)));
    deck->fromString(bones);
    return deck;
}

void ZQMBoneDeck::fillFromArray(const ZQMBones& bones) {
    const ZQMBones given = bones;  // `bones` may be m_bones
    m_bones.clear();
    // While this is set, boneAdd() sends the view no onReturnBone(). The view gets a single
    // onShuffle() for the whole fill instead.
    m_isShuffle = true;
    for (const auto& bone : given) bone->move(nullptr, shared_from_this());
    if (auto* view = shown()) view->onShuffle();
    m_isShuffle = false;
}

void ZQMBoneDeck::fill(std::int32_t size) {
    ZQMBones bones;
    while (std::ssize(bones) < size) bones.push_back(ZQMBone::bone());
    fillFromArray(bones);
}

ZQDataPtr ZQMBoneDeck::shuffleTry(const std::string& order) {
    const auto node = pieces::shuffle(pieces::numbers(m_deck), order);
    // A null node ends the test early, so shuffleCheck() and its overrides get a real element.
    return node && shuffleCheck(node) ? node : nullptr;
}

bool ZQMBoneDeck::shuffleMake(const ZQDataPtr& order) {
    if (!order) return fill(static_cast<std::int32_t>(m_deck.size())), true;
    const auto numbers = pieces::deal(pieces::numbers(m_deck), *order);
    if (!numbers) return false;
    ZQMBones bones;
    for (const std::int32_t number : *numbers) {
        bones.push_back(ZQMBone::bone());
        bones.back()->m_id(number);
    }
    fillFromArray(bones);
    return true;
}

bool ZQMBoneDeck::fillFromNode(const ZQDataPtr& texts) {
    const auto entries = texts ? pieces::entries(*texts, m_deck.size()) : std::nullopt;
    if (!entries) return false;
    ZQMBones bones;
    for (const std::string& text : *entries) {
        bones.push_back(ZQMBone::bone(text));
        const std::int32_t id = bones.back()->m_id();
        // Hidden entries skip the lookup in the template. For the others, one unknown number
        // rejects the whole list before m_bones is touched.
        if (id == ZQMBone::hidden || pieces::find(m_deck, id)) continue;
        logErr(fmt::format("the set has no bone \"{}\"", text));
        return false;
    }
    fillFromArray(bones);
    return true;
}

void ZQMBoneDeck::boneAdd(const ZQMBonePtr& bone) {
    ZQMBoneContainer::boneAdd(bone);
    adopt(*bone);
    if (auto* view = shown(); view && !m_isShuffle) view->onReturnBone(bone);
}

void ZQMBoneDeck::boneDel(const ZQMBonePtr& bone) {
    ZQMBoneContainer::boneDel(bone);
    if (auto* view = shown()) view->onDrawBone(bone);
}

}  // namespace ZQ::Game::Common::Bone
