#pragma once
#include "game/boards/ZQVBoneCollection.h"

namespace ZQ::Game::Common::Bone {

/// The chain between the players. A bone whose view is `templated`, put there by the game, marks a place that a bone
/// may go to. The next layout removes it.
class ZQVBoneField : public ZQVBoneCollection {
public:
    /// Creates the field at the table's object called `name`.
    static ZQVBoneField* field(const std::shared_ptr<ZQMBoneField>& model, ZQVGame& game, const std::string& name);

    void onAwake() override;
    void restore() override;
    void placeBone(IZQVBone* bone, std::int32_t pos) override;
    void removeBone(IZQVBone* bone) override;
    void displayBones(float delay) override;
    void destroy() override;
    // Overridden by games to order the field anew.
    virtual void onArrange(ZQVObject* view) {}
    virtual void arrange(const Views& bones) {}

    /// The places that a bone may go to.
    Views m_availBones;
    /// The last bone that was frozen when the field was laid out.
    engine::WeakRef<ZQVBone> m_wasFreeze;
    engine::WeakRef<engine::Image> m_background;
    // Free for use by the game.
    bool m_allowsUserInteraction = false;
    engine::WeakRef<ZQVObject> m_rotationTemplate;

private:
    void dropPlaces();
    void show(const Views& bones);
    void placeBones(const std::vector<ZQVBone*>& bones);
    void put(ZQVBone& bone, engine::Vec2 target, std::int32_t angle);
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQVBoneField;
