#pragma once
#include "game/boards/ZQVBoneHand.h"
#include "game/table/PieceTouch.h"

namespace ZQ::Game::Common::Bone {

/// The player's own hand: its bones are flicked, slid over, or dragged to a place.
class ZQVBoneHandActive : public TouchPile<ZQVBoneHandLine> {
public:
    /// Creates the hand at the table's object called `name`.
    static ZQVBoneHandActive* handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                         const std::string& name, const Props& props = {});

    Pieces places() const override { return plain(m_availBones); }
    void clearPlaces() override { m_availBones.clear(); }

    /// Free for use by the game.
    bool m_swiping = true;
    /// The places that a bone may go to now. The game fills the list in setAvailablePlaces() and gives each place its
    /// `m_index`.
    Views m_availBones;

protected:
    void placeBones(const Bones& bones) override;
    void play(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player, const std::string& name,
              std::unique_ptr<PieceTouch> touch);
};

/// A hand that is played by taps: the first one chooses a bone, the next one its place.
class ZQVBoneHandActiveClick : public ZQVBoneHandActive {
public:
    static ZQVBoneHandActiveClick* handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                              const std::string& name, const Props& props = {});
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBoneHandActive;
using ZQ::Game::Common::Bone::ZQVBoneHandActiveClick;
