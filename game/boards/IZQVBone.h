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

/// A bone on the table, as its model uses it.
class IZQVBone {
public:
    virtual ~IZQVBone() = default;

    /// Whether the bone shows its back.
    virtual bool disclosed() const = 0;
    virtual void disclosed(bool back) = 0;
    /// Whether only a frame is shown, for a free place.
    virtual bool templated() const = 0;
    virtual void templated(bool place) = 0;
    virtual const ZQMBonePtr& m_model() const = 0;
    virtual void m_model(const ZQMBonePtr& model) = 0;
    /// Moves the bone from one pile's view to another's. Both may be null.
    virtual void move(IZQVBoneCollection* from, IZQVBoneCollection* to, std::int32_t position, float delay) = 0;
    virtual void clear() = 0;
    virtual void destroy() = 0;
};

/// A pile of bones. When a bone moves, the pile that it leaves and the one that it goes to are called: setDelay()
/// passes the delay in seconds, removeBone() or placeBone() the bone, and displayBones() asks to lay the pile out anew.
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
    /// The bones fade away; with cleanImmediate() they are gone at once.
    virtual void clean() = 0;
    virtual void cleanImmediate() = 0;

    // Switch a property of the given bones, or of all if `bones` is null. With `modify` all other bones get the
    // opposite.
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

/// The boneyard. Bones get their views when they are drawn, and lose them when they return.
class IZQVBoneDeck {
public:
    virtual ~IZQVBoneDeck() = default;

    virtual void onReturnBone(const ZQMBonePtr& bone) = 0;
    virtual void onDrawBone(const ZQMBonePtr& bone) = 0;
    virtual void onShuffle() = 0;
    virtual void clean() = 0;
    virtual void cleanImmediate() = 0;
};

// The view of discarded bones, for games that have such a pile.
class IZQVBoneTrash {
public:
    virtual ~IZQVBoneTrash() = default;
    virtual void clean() = 0;
};
// The view of the bone that shows the trump, for games that have one.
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
