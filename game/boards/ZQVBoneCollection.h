#pragma once
#include "game/boards/ZQMBoneCollection.h"
#include "game/boards/ZQVBone.h"

namespace ZQ::Game::Common::Bone {

/// Base of all views of piles of bones: lists their views, and switches the looks of all or some of them, also after a
/// delay. Derived classes lay the bones out.
class ZQVBoneCollection : public PileView, public IZQVBoneCollection {
public:
    using Views = std::vector<engine::WeakRef<ZQVBone>>;

    void setDelay(float delay) override {}
    void placeBone(IZQVBone* bone, std::int32_t pos) override {}
    void removeBone(IZQVBone* bone) override {}
    void displayBones(float delay) override {}
    // For games that show the two piles of a move separately; these games call them themselves.
    virtual void displayBonesFrom(float delay) {}
    virtual void displayBonesTo(float delay) {}

    void onDestroyBone(IZQVBone& bone) override;
    std::vector<IZQVBone*> bones() const override { return {m_bones.begin(), m_bones.end()}; }
    void restore() override {}
    void destroy() override {}
    void clean() override;
    void cleanImmediate() override;

    void bonesPropertyActive(const ZQMBoneSetPtr& bones, bool on, bool modify = false, float delay = 0) override;
    void bonesPropertyHighlightedBlue(const ZQMBoneSetPtr& bones, bool on, bool modify = false,
                                      float delay = 0) override;
    void bonesPropertyHighlightedRed(const ZQMBoneSetPtr& bones, bool on, bool modify = false,
                                     float delay = 0) override;
    void bonesPropertyHighlightedGreen(const ZQMBoneSetPtr& bones, bool on, bool modify = false,
                                       float delay = 0) override;
    void bonesPropertyShadowed(const ZQMBoneSetPtr& bones, bool on, bool modify = false, float delay = 0) override;
    void bonesPropertyDisclosed(const ZQMBoneSetPtr& bones, bool on, bool modify = false, float delay = 0) override;
    void bonesPropertyFreezed(const ZQMBoneSetPtr& bones, bool on, bool modify = false, float delay = 0) override;

    Pieces pieces() const override { return plain(m_bones); }
    engine::Object& slot() const override { return *m_boneTemplate; }

    ZQVBone::Prefab m_bonePrefab;
    /// An object of the size of one bone.
    engine::WeakRef<engine::Object> m_boneTemplate;
    std::shared_ptr<ZQMBoneCollection> m_model;
    Views m_bones;

protected:
    /// Puts the pile into a rectangle of the table, whose child "card" is the place of one bone.
    void attachToTable(engine::Object& rectangle, ZQVGame& game, const std::shared_ptr<ZQMBoneCollection>& model);
    /// Creates a view for a bone that has none, at this pile's slot.
    ZQVBone* make(const ZQMBonePtr& bone);
    /// The view of a bone in the model, null if it has none.
    static ZQVBone* viewOf(const ZQMBone& bone) { return dynamic_cast<ZQVBone*>(bone.m_view.get()); }
    /// The sides of a bone at this table, in whole units.
    std::int32_t longSide() const { return static_cast<std::int32_t>(std::max(pieceSize().x, pieceSize().y)); }
    std::int32_t shortSide() const { return static_cast<std::int32_t>(std::min(pieceSize().x, pieceSize().y)); }

private:
    void look(Property property, const ZQMBoneSetPtr& bones, bool on, bool modify, float delay);
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBoneCollection;
