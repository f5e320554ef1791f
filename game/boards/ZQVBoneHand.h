#pragma once
#include "game/boards/ZQVBoneCollection.h"

namespace ZQ::Game::Common::Bone {

/// A hand on the table: mirrors its model's bones, takes new ones in and lays them all out. Derived classes decide how.
class ZQVBoneHand : public ZQVBoneCollection {
public:
    using Model = std::shared_ptr<ZQMBoneHand>;
    using Bones = std::vector<ZQVBone*>;

    void placeBone(IZQVBone* bone, std::int32_t pos) override;
    void removeBone(IZQVBone* bone) override;
    void displayBones(float delay) override;
    /// Creates the missing views and lays all bones out.
    void restore() override;
    void destroy() override { cleanImmediate(); }

    /// The seat of the player who holds the hand.
    engine::WeakRef<Place::ZQVGamePlace> m_player;
    /// Whether the bones show their faces.
    bool m_allowsUserInteraction = false;

protected:
    virtual void placeBones(const Bones& bones) = 0;
    void settleHand(engine::Object& rectangle, ZQVGame& game, Place::ZQVGamePlace* player, const Model& model);

private:
    void takeIn();
};

/// Bones fanned around their player's picture.
class ZQVBoneHandFan : public ZQVBoneHand {
public:
    /// Creates the fan at the seat, or at the table's object called `fanPlace`.
    static ZQVBoneHandFan* handFan(const Model& model, ZQVGame& game, Place::ZQVGamePlace& player,
                                   const std::string& fanPlace = {});

protected:
    void placeBones(const Bones& bones) override { fan({bones.begin(), bones.end()}, m_player, 2.2f); }
};

/// Upright bones in rows, each in the middle of the hand.
class ZQVBoneHandLine : public ZQVBoneHand {
public:
    static constexpr std::int32_t HandMaxBonesInRow = 18;
    enum Next { NEXT_CARD_LEFT = 1, NEXT_CARD_RIGHT = 2, NEXT_CARD_ABOVE = 4, NEXT_CARD_UNDER = 8 };

    /// Creates the hand at the object called `name`: at the one beside the player's seat, or at the table's if there is
    /// none.
    static ZQVBoneHandLine* hand(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                 const std::string& name, const Props& props = {});

    /// `m_straight`: whether bones lie straight. `m_avatarTopmost`: whether the player is drawn above their bones.
    bool m_straight = false, m_avatarTopmost = false;
    /// The middle of the bones in a row, in units from the row's beginning; 0 for the middle of the hand.
    std::int32_t m_centerOffset = 0;
    /// The widest step from bone to bone, in percent of a bone's short side; 0 for the usual one. `m_minOffset` isn't
    /// used.
    std::int32_t m_maxOffset = 0, m_minOffset = 0;
    std::int32_t m_nextBoneInRowPosition = NEXT_CARD_RIGHT | NEXT_CARD_ABOVE;

protected:
    void placeBones(const Bones& bones) override;

private:
    std::int32_t step(std::int32_t inRow) const;
    void put(ZQVBone& bone, engine::Vec2 target);
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBoneHand;
using ZQ::Game::Common::Bone::ZQVBoneHandFan;
using ZQ::Game::Common::Bone::ZQVBoneHandLine;
