#pragma once
#include <map>

#include "game/boards/ZQMBoneCollection.h"

namespace ZQ::Game::Common::Bone {

/// Several bones that move together. The move empties the set.
class ZQMBoneSet : public ZQMBoneContainer {
public:
    using Pile = ZQMBone::Pile;

    static ZQMBoneSetPtr set(const std::string& bones = {});

    /// Adds a bone with a position of its own in the pile that it goes to. Only the first position for a bone's number
    /// counts.
    void boneSet(const ZQMBonePtr& bone, std::int32_t pos) override;
    void boneDel(const ZQMBonePtr& bone) override;
    /// All the bones that the text names by their numbers, or null if one is missing.
    ZQMBoneSetPtr bonesFind(const std::string& bones) const;
    void move(const Pile& to, float delay = 0);
    void move(const Pile& from, const Pile& to, float delay = 0);
    /// The bone's own position, else the one that it has in its pile.
    std::int32_t position(const ZQMBonePtr& bone) const;
    void destroy() override;

    std::map<std::int32_t, std::int32_t> m_destinations;
    /// Whether one of the bones is on screen.
    bool m_shown = false;

private:
    std::int32_t destination(const ZQMBone& bone) const;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQMBoneSet;
using ZQ::Game::Common::Bone::ZQMBoneSetPtr;
