#pragma once
#include <memory>
#include <vector>

namespace ZQ::Game::Common::Bone {

class IZQVBoneCollection;
class ZQMBone;
class ZQMBoneSet;
using ZQMBonePtr = std::shared_ptr<ZQMBone>;
using ZQMBones = std::vector<ZQMBonePtr>;
using ZQMBoneSetPtr = std::shared_ptr<ZQMBoneSet>;

/// A bone on the table, as its model drives it.
class IZQVBone {
public:
    virtual ~IZQVBone() = default;

    /// True shows the back.
    virtual bool disclosed() const = 0;
    virtual void disclosed(bool back) = 0;
    /// Only a frame, for a free place.
    virtual bool templated() const = 0;
    virtual void templated(bool place) = 0;
    virtual const ZQMBonePtr& m_model() const = 0;
    virtual void m_model(const ZQMBonePtr& model) = 0;
    /// From one pile's view to another's; both may be none.
    virtual void move(IZQVBoneCollection* from, IZQVBoneCollection* to, std::int32_t position, float delay) = 0;
    virtual void clear() = 0;
    virtual void destroy() = 0;
};

/// A pile of them. A move tells the one it leaves and the one it goes to: how long to wait, in seconds, which bone, and
/// to lay out anew.
class IZQVBoneCollection {
public:
    virtual ~IZQVBoneCollection() = default;

    virtual void setDelay(float delay) = 0;
    virtual void placeBone(IZQVBone* bone, std::int32_t pos) = 0;
    virtual void removeBone(IZQVBone* bone) = 0;
    virtual void displayBones(float delay) = 0;
    virtual void onDestroyBone(IZQVBone& bone) = 0;
    virtual std::vector<IZQVBone*> bones() const = 0;
    virtual void restore() = 0;
    virtual void destroy() = 0;
    /// Its bones fade away, or are gone at once.
    virtual void clean() = 0;
    virtual void cleanImmediate() = 0;

    // Of every bone, or of a set's: with `modify` all others get the opposite.
    virtual void bonesPropertyActive(const ZQMBoneSetPtr& bones, bool on, bool modify = false, float delay = 0) = 0;
    virtual void bonesPropertyHighlightedBlue(const ZQMBoneSetPtr& bones, bool on, bool modify = false,
                                              float delay = 0) = 0;
    virtual void bonesPropertyHighlightedRed(const ZQMBoneSetPtr& bones, bool on, bool modify = false,
                                             float delay = 0) = 0;
    virtual void bonesPropertyHighlightedGreen(const ZQMBoneSetPtr& bones, bool on, bool modify = false,
                                               float delay = 0) = 0;
    virtual void bonesPropertyShadowed(const ZQMBoneSetPtr& bones, bool on, bool modify = false, float delay = 0) = 0;
    virtual void bonesPropertyDisclosed(const ZQMBoneSetPtr& bones, bool on, bool modify = false, float delay = 0) = 0;
    virtual void bonesPropertyFreezed(const ZQMBoneSetPtr& bones, bool on, bool modify = false, float delay = 0) = 0;
};

/// The boneyard, which makes and swallows views.
class IZQVBoneDeck {
public:
    virtual ~IZQVBoneDeck() = default;

    virtual void onReturnBone(const ZQMBonePtr& bone) = 0;
    virtual void onDrawBone(const ZQMBonePtr& bone) = 0;
    virtual void onShuffle() = 0;
    virtual void clean() = 0;
    virtual void cleanImmediate() = 0;
};

// For the piles that a game may add: where bones are thrown away, and the one that tells a trump.
class IZQVBoneTrash {
public:
    virtual ~IZQVBoneTrash() = default;
    virtual void clean() = 0;
};
class IZQVBoneTrump {
public:
    virtual ~IZQVBoneTrump() = default;
    virtual bool m_showBone() const = 0;
    virtual void m_showBone(bool shown) = 0;
    virtual bool m_showSuit() const = 0;
    virtual void m_showSuit(bool shown) = 0;
    virtual void update() = 0;
    virtual void showSuit() = 0;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::IZQVBone;
using ZQ::Game::Common::Bone::IZQVBoneCollection;
using ZQ::Game::Common::Bone::IZQVBoneDeck;
