/*
 * Keeps a hand's views in the order of its model and lays them out. placeBone and restore rebuild
 * m_bones from the model; displayBones waits and then calls takeIn, which gathers the living
 * views, turns them to face or back and passes them to the derived class's placeBones. In the line
 * hand, step finds the distance between bones, placeBones forms the rows and put moves each bone.
 */
#include "game/boards/ZQVBoneHand.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "game/boards/ZQVBoneSpriteStorage.h"
#include "game/table/ZQVGame.h"
#include "game/table/ZQVGamePlace.h"
#include "ui/ZQVTweens.h"

static const auto hand = engine::Class<ZQVBoneHand>("ZQ::Game::Common::Bone::ZQVBoneHand")
                             .base<ZQVBoneCollection>()
                             .field("m_allowsUserInteraction", &ZQVBoneHand::m_allowsUserInteraction);
static const auto fan = engine::Class<ZQVBoneHandFan>("ZQ::Game::Common::Bone::ZQVBoneHandFan").base<ZQVBoneHand>();
static const auto line = engine::Class<ZQVBoneHandLine>("ZQ::Game::Common::Bone::ZQVBoneHandLine")
                             .base<ZQVBoneHand>()
                             .field("m_straight", &ZQVBoneHandLine::m_straight)
                             .field("m_avatarTopmost", &ZQVBoneHandLine::m_avatarTopmost)
                             .field("m_centerOffset", &ZQVBoneHandLine::m_centerOffset)
                             .field("m_maxOffset", &ZQVBoneHandLine::m_maxOffset)
                             .field("m_minOffset", &ZQVBoneHandLine::m_minOffset)
                             .field("m_nextBoneInRowPosition", &ZQVBoneHandLine::m_nextBoneInRowPosition);

namespace ZQ::Game::Common::Bone {

void ZQVBoneHand::settleHand(engine::Object& rectangle, ZQVGame& game, Place::ZQVGamePlace* player,
                             const Model& model) {
    // Set before restore starts a layout, since the layouts use the player.
    m_player = player;
    attachToTable(rectangle, game, model);
    if (!model->m_bones.empty()) restore();
}

void ZQVBoneHand::placeBone(IZQVBone*, std::int32_t) {
    // Both arguments are ignored and the list is built anew, so the model must already hold the
    // bone in its right position.
    m_bones.clear();
    for (const auto& bone : m_model->m_bones) m_bones.emplace_back(viewOf(*bone));
}

void ZQVBoneHand::removeBone(IZQVBone* bone) {
    // Unlike in the field, the entry goes completely, and the remaining bones close up.
    std::erase_if(m_bones, [&](const auto& view) { return view.get() == bone; });
}

void ZQVBoneHand::restore() {
    if (!m_model) return;
    m_bones.clear();
    for (const auto& bone : m_model->m_bones)
        m_bones.emplace_back(bone->m_gap || bone->m_view ? viewOf(*bone) : make(bone));
    displayBones(0);
}

void ZQVBoneHand::displayBones(float delay) {
    // The list is read when the delay is over, so changes made until then are included.
    later(delay, [this] { takeIn(); });
}

void ZQVBoneHand::takeIn() {
    Bones bones;
    for (const auto& bone : m_bones) {
        if (!bone || bone->object().destroying()) continue;
        bones.push_back(bone);
        bone->object().setParent(&object(), true);
        // Done in the order of the list, so later bones lie above earlier ones.
        bone->bringToFront();
        bone->disclosed(!m_allowsUserInteraction);
    }
    // Layouts can count on at least one bone.
    if (!bones.empty()) placeBones(bones);
}

ZQVBoneHandFan* ZQVBoneHandFan::handFan(const Model& model, ZQVGame& game, Place::ZQVGamePlace& player,
                                        const std::string& fanPlace) {
    auto* hand = ZQVBoneSpriteStorage::current()->HandFanPrefab.object()->clone()->get<ZQVBoneHandFan>();
    // The seat's parent is its marker, whose child "card" gives the size of a bone there.
    engine::Object* rectangle = fanPlace.empty() ? player.object().parent() : &spot(game, fanPlace);
    hand->settleHand(*rectangle, game, &player, model);
    hand->gatherAround(player);
    return hand;
}

ZQVBoneHandLine* ZQVBoneHandLine::hand(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                       const std::string& name, const Props& props) {
    auto* hand = ZQVBoneSpriteStorage::current()->HandLinePrefab.object()->clone()->get<ZQVBoneHandLine>();
    // Must precede settleHand, which may start a layout that reads these settings.
    hand->apply(props);
    // The places of several seats may have the same name.
    engine::Object* own = player ? player->object().parent()->find(name) : nullptr;
    hand->settleHand(own ? *own : spot(game, name), game, player, model);
    return hand;
}

std::int32_t ZQVBoneHandLine::step(std::int32_t inRow) const {
    // A single bone needs no step, and the division below would be by zero.
    if (inRow < 2) return 0;
    const std::int32_t width = shortSide(), room = static_cast<std::int32_t>(m_view->transform().width()) - width;
    // The bones share the room, up to the widest step. With a width of 500, bones of 40 and 11 in
    // the row, 460 / 10 gives 46, less than the usual 40 + 25. An m_maxOffset of 50 would limit it
    // to 20.
    const std::int32_t step = std::min(room / (inRow - 1), m_maxOffset >= 1 ? m_maxOffset * width / 100 : width + 25);
    return m_nextBoneInRowPosition & NEXT_CARD_LEFT ? -step : step;
}

void ZQVBoneHandLine::put(ZQVBone& bone, engine::Vec2 target) {
    const float duration = m_immediate ? 0 : bone.m_animationDuration;
    // A bone that is already in place isn't turned again, or its random tilt would change with
    // every layout.
    if (!bone.liesAt(target)) {
        bone.rotateTo(m_straight ? 0 : static_cast<float>(ZQCommon::getRnd(0, 5)), bone.m_animationDuration, 0,
                      ZQVTweenMethod::EaseInOut);
        bone.moveTo(target.x, target.y, duration, 0, ZQVTweenMethod::EaseInOut);
    }
    bone.fit({static_cast<float>(shortSide()), static_cast<float>(longSide())}, !m_immediate);
    bone.alphaTo(1, duration, 0);
    bone.placed = true;
}

void ZQVBoneHandLine::placeBones(const Bones& bones) {
    const auto count = static_cast<std::int32_t>(bones.size());
    // Puts the first row above the following ones, which overlap it.
    if (count > HandMaxBonesInRow)
        for (std::size_t i = 0; i < HandMaxBonesInRow; ++i) bones[i]->bringToFront();
    // Going backwards leaves the first bone on top and each next one under its predecessor.
    if (m_nextBoneInRowPosition & NEXT_CARD_UNDER)
        for (auto bone = bones.rbegin(); bone != bones.rend(); ++bone) (*bone)->bringToFront();
    // Taken from the fullest row, so a shorter last row has the same spacing. 20 bones make rows
    // of 18 and 2, both with the step for 18.
    const std::int32_t step = this->step(std::min(HandMaxBonesInRow, count)), width = shortSide();
    const std::int32_t farEnd =
        m_nextBoneInRowPosition & NEXT_CARD_LEFT ? static_cast<std::int32_t>(m_view->transform().width()) - width : 0;
    for (std::int32_t first = 0, y = 0; first < count; first += HandMaxBonesInRow, y -= longSide() / 3 + 5) {
        const std::int32_t inRow = std::min(HandMaxBonesInRow, count - first), span = (inRow - 1) * step;
        // Without an offset the row is centred on 0: 4 bones with a step of 46 span 138 and start
        // at -69. With an offset of 200 and bones of 40, a rightward row starts at 200 - 178 / 2 =
        // 111, and never before 0.
        std::int32_t x = m_centerOffset < 1 ? -span / 2 : farEnd + std::max(0, m_centerOffset - (width + span) / 2);
        // A frozen bone isn't moved, but x still advances, so its place in the row stays free.
        for (std::int32_t i = first; i < first + inRow; ++i, x += step)
            if (ZQVBone& bone = *bones[static_cast<std::size_t>(i)]; !bone.freezed) put(bone, engine::Vec2(x, y));
    }
    // Has to come last, as the bones have been brought to the front before.
    if (m_avatarTopmost && m_player && m_player->object().parent()) m_player->object().parent()->toFront();
}

}  // namespace ZQ::Game::Common::Bone
