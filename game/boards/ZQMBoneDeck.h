#pragma once
#include "core/Names.h"
#include "game/boards/ZQMBoneCollection.h"

namespace ZQ::Game::Common::Bone {

/// The boneyard, made from the full set of 28 bones or simply of hidden ones.
class ZQMBoneDeck : public ZQMBoneCollection {
public:
    /// With those bones, and the template 00, 01, 11, 02 … 66.
    static std::shared_ptr<ZQMBoneDeck> deck(const std::string& bones = {});

    /// Hidden bones, or the given ones, in place of all others.
    void fill(std::int32_t size);
    void fillFromArray(const ZQMBones& bones);
    /// The numbers of the shuffled template as a "ShuffleDeck" element: by positions in the template, or at random.
    ZQDataPtr shuffleTry(const std::string& order = {});
    virtual bool shuffleCheck(const ZQDataPtr& data) { return true; }
    // These elements hold something else each. When an entry is missing or outside of the template, the log says so,
    // the answer is false, and nothing changes.
    /// From positions in the template; with hidden bones without them.
    bool shuffleMake(const ZQDataPtr& order = nullptr);
    /// From texts.
    bool fillFromNode(const ZQDataPtr& bones);

    void boneAdd(const ZQMBonePtr& bone) override;
    void boneDel(const ZQMBonePtr& bone) override;

    /// Being filled: its view hears of it at the end.
    bool m_isShuffle = false;
    ZQMBones m_deck;

private:
    IZQVBoneDeck* shown() const { return dynamic_cast<IZQVBoneDeck*>(m_view.get()); }
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQMBoneDeck;
