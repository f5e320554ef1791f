#pragma once
#include "core/Names.h"
#include "game/boards/ZQMBoneCollection.h"

namespace ZQ::Game::Common::Bone {

/// The boneyard, made from the full set of 28 bones or simply of hidden ones.
class ZQMBoneDeck : public ZQMBoneCollection {
public:
    /// A boneyard with those bones, and the template 00, 01, 11, 02 … 66.
    static std::shared_ptr<ZQMBoneDeck> deck(const std::string& bones = {});

    /// Replace all bones by `size` hidden ones, or by the given ones.
    void fill(std::int32_t size);
    void fillFromArray(const ZQMBones& bones);
    /// Returns the template's numbers as a "ShuffleDeck" element, in the `order` of these positions or, if it is empty,
    /// at random. Null if a position isn't in the template, or if shuffleCheck() refuses the result.
    ZQDataPtr shuffleTry(const std::string& order = {});
    virtual bool shuffleCheck(const ZQDataPtr& data) { return true; }
    // Refill the boneyard from an element. If an entry is missing or outside of the template, they log it, return false
    // and change nothing.
    /// The entries are positions in the template. Without an element all bones are hidden.
    bool shuffleMake(const ZQDataPtr& order = nullptr);
    /// The entries name bones by texts.
    bool fillFromNode(const ZQDataPtr& bones);

    void boneAdd(const ZQMBonePtr& bone) override;
    void boneDel(const ZQMBonePtr& bone) override;

    /// Whether the boneyard is being filled. Its view is notified once that is done.
    bool m_isShuffle = false;
    ZQMBones m_deck;

private:
    IZQVBoneDeck* shown() const { return dynamic_cast<IZQVBoneDeck*>(m_view.get()); }
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQMBoneDeck;
