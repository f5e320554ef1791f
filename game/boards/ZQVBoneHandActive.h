#pragma once
#include "game/boards/ZQVBoneHand.h"
#include "game/table/PieceTouch.h"

namespace ZQ::Game::Common::Bone {

/// The player's own hand: its bones are flicked, slid over, or dragged to a place.
class ZQVBoneHandActive : public TouchPile<ZQVBoneHandLine> {
public:
    /// Where the table has an object of that name.
    static ZQVBoneHandActive* handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                         const std::string& name, const Props& props = {});

    Pieces places() const override { return plain(m_availBones); }
    void clearPlaces() override { m_availBones.clear(); }

    /// The game's own.
    bool m_swiping = true;
    /// Where a bone may go now; the game fills it when it is asked for places, and gives each its m_index.
    Views m_availBones;

protected:
    void placeBones(const Bones& bones) override;
    void play(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player, const std::string& name,
              std::unique_ptr<PieceTouch> touch);
};

/// Played by taps: one chooses a bone, the next one its place.
class ZQVBoneHandActiveClick : public ZQVBoneHandActive {
public:
    static ZQVBoneHandActiveClick* handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                              const std::string& name, const Props& props = {});
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBoneHandActive;
using ZQ::Game::Common::Bone::ZQVBoneHandActiveClick;
