#pragma once
#include "game/boards/ZQVBoneCollection.h"

namespace ZQ::Game::Common::Bone {

class ZQMBoneDeck;

/// The boneyard: a heap as large as what is left, from which drawn bones come and to which others go back.
class ZQVBoneDeck : public ZQVBoneCollection, public IZQVBoneDeck {
public:
    /// At the table, where the object of that name lies.
    static ZQVBoneDeck* deck(const std::shared_ptr<ZQMBoneDeck>& model, ZQVGame& game, const std::string& name);

    void onStart() override;
    void setDelay(float delay) override { m_delay = delay; }
    /// A bone comes back and vanishes here.
    void placeBone(IZQVBone* bone, std::int32_t pos) override;
    void clean() override;
    void cleanImmediate() override { ZQVBoneCollection::cleanImmediate(); }
    void destroy() override;
    void onReturnBone(const ZQMBonePtr& bone) override;
    void onDrawBone(const ZQMBonePtr& bone) override;
    void onShuffle() override { setImage(); }
    void setImage();

    /// Backs that a game may add to the heap: as many are seen as there are bones left.
    Views m_boneViews;
    float m_delay = 0;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBoneDeck;
