#pragma once
#include <map>

#include "game/boards/ZQMBoneCollection.h"

namespace ZQ::Game::Common::Bone {

/// Several bones that move as one, once.
class ZQMBoneSet : public ZQMBoneContainer {
public:
    using Pile = ZQMBone::Pile;

    static ZQMBoneSetPtr set(const std::string& bones = {});

    /// With a place of its own where it goes; one for each number.
    void boneSet(const ZQMBonePtr& bone, std::int32_t pos) override;
    void boneDel(const ZQMBonePtr& bone) override;
    /// All of them or none, by their numbers.
    ZQMBoneSetPtr bonesFind(const std::string& bones) const;
    void move(const Pile& to, float delay = 0);
    void move(const Pile& from, const Pile& to, float delay = 0);
    /// Its own place, or the one it has where it lies.
    std::int32_t position(const ZQMBonePtr& bone) const;
    void destroy() override;

    std::map<std::int32_t, std::int32_t> m_destinations;
    /// One of them is on screen.
    bool m_shown = false;

private:
    std::int32_t destination(const ZQMBone& bone) const;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQMBoneSet;
using ZQ::Game::Common::Bone::ZQMBoneSetPtr;
