#pragma once
#include "game/boards/ZQVBoneCollection.h"

namespace ZQ::Game::Common::Bone {

class ZQMBoneDeck;

/// The boneyard: a heap that gets smaller with the bones left. Drawn bones appear here, and returned ones vanish here.
class ZQVBoneDeck : public ZQVBoneCollection, public IZQVBoneDeck {
public:
    /// Creates the boneyard at the table's object called `name`.
    static ZQVBoneDeck* deck(const std::shared_ptr<ZQMBoneDeck>& model, ZQVGame& game, const std::string& name);

    void onStart() override;
    void setDelay(float delay) override { m_delay = delay; }
    /// Called when a bone returns: it vanishes here.
    void placeBone(IZQVBone* bone, std::int32_t pos) override;
    void clean() override;
    void cleanImmediate() override { ZQVBoneCollection::cleanImmediate(); }
    void destroy() override;
    void onReturnBone(const ZQMBonePtr& bone) override;
    void onDrawBone(const ZQMBonePtr& bone) override;
    void onShuffle() override { setImage(); }
    void setImage();

    /// Backs that a game may add to the heap. As many are shown as there are bones left.
    Views m_boneViews;
    float m_delay = 0;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBoneDeck;
