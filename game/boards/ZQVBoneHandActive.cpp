/*
 * Builds the player's own domino hand from a prefab and connects it to touch input. Both
 * handActive() factories follow the same order: clone the template, apply the props, then call
 * play(), which installs the touch handler before the hand is settled at its named object. The two
 * variants share play() and differ in the prefab and in the handler that they pass to it.
 */
#include "game/boards/ZQVBoneHandActive.h"

#include "engine/Class.h"
#include "game/boards/ZQVBoneSpriteStorage.h"

static const auto active = engine::Class<ZQVBoneHandActive>("ZQ::Game::Common::Bone::ZQVBoneHandActive")
                               .base<ZQVBoneHandLine>()
                               .field("m_swiping", &ZQVBoneHandActive::m_swiping)
                               .field("m_dragging", &ZQVBoneHandActive::m_dragging);
static const auto click =
    engine::Class<ZQVBoneHandActiveClick>("ZQ::Game::Common::Bone::ZQVBoneHandActiveClick").base<ZQVBoneHandActive>();

namespace ZQ::Game::Common::Bone {

namespace {

/// A bone may be dropped up to half its length from the middle of a place, since bones are narrow.
class BoneTouch : public PieceTouch {
    using PieceTouch::PieceTouch;
    // Measures the distance on each axis and takes the larger one, so the accepted area is a
    // square around the middle. With bounds of 40 by 80 the limit is 40 both ways: a point 35 to
    // the side counts, although the place itself reaches only 20 there.
    bool isOver(const PieceView& place, Point at) const override {
        const engine::Rect bounds = place.transform().bounds();
        const Point away = glm::abs(at - bounds.center());
        return std::max(away.x, away.y) < std::max(bounds.width, bounds.height) / 2;
    }
};

class BoneTaps : public PieceTaps {
    using PieceTaps::PieceTaps;
    void mark(PieceView& piece, bool chosen) const override { static_cast<ZQVBone&>(piece).highlightedBlue(chosen); }
};

}  // namespace

void ZQVBoneHandActive::play(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player, const std::string& name,
                             std::unique_ptr<PieceTouch> touch) {
    m_allowsUserInteraction = true;
    m_owner = &game;
    listen(std::move(touch));
    settleHand(spot(game, name), game, player, model);
}

void ZQVBoneHandActive::placeBones(const Bones& bones) {
    // The touch handler has to forget first, before the base class lays out the new bones.
    touch().forget();
    ZQVBoneHandLine::placeBones(bones);
}

ZQVBoneHandActive* ZQVBoneHandActive::handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                                 const std::string& name, const Props& props) {
    auto* hand = ZQVBoneSpriteStorage::current()->HandActivePrefab.object()->clone()->get<ZQVBoneHandActive>();
    // The props must be applied before play(), because m_dragging is read in the next statement
    // when the handler is built.
    hand->apply(props);
    hand->play(model, game, player, name, std::make_unique<BoneTouch>(*hand, PieceTouch::Row, hand->m_dragging));
    return hand;
}

ZQVBoneHandActiveClick* ZQVBoneHandActiveClick::handActive(const Model& model, ZQVGame& game,
                                                           Place::ZQVGamePlace* player, const std::string& name,
                                                           const Props& props) {
    auto* hand =
        ZQVBoneSpriteStorage::current()->HandActiveClickPrefab.object()->clone()->get<ZQVBoneHandActiveClick>();
    hand->apply(props);
    hand->play(model, game, player, name, std::make_unique<BoneTaps>(*hand, PieceTouch::Row));
    return hand;
}

}  // namespace ZQ::Game::Common::Bone
