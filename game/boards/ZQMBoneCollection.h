#pragma once
#include "game/boards/ZQMBone.h"
#include "game/table/Pieces.h"

namespace ZQ::Game::Common::Bone {

/// Bones in order. Gaps count as entries, not as bones.
class ZQMBoneContainer : public ZQMGameObject {
public:
    static std::shared_ptr<ZQMBoneContainer> container(const std::string& bones = {});

    ZQMBones& bones() { return m_bones; }
    /// The numbers of the bones, joined by commas. fromString() adds the bones that a text names.
    std::string toString() const { return pieces::toString(m_bones); }
    void fromString(const std::string& bones);
    virtual std::int32_t boneCount() const { return static_cast<std::int32_t>(m_bones.size()); }
    virtual std::int32_t boneCountNoGap() const { return pieces::countNoGap(m_bones); }
    /// The entry at that position, which may be a gap. Null outside of the list.
    virtual ZQMBonePtr boneAt(std::int32_t i) const;
    // Null for a gap.
    virtual ZQMBonePtr boneFirst() const { return end(0, "boneFirst"); }
    virtual ZQMBonePtr boneLast() const { return end(m_bones.size() - 1, "boneLast"); }
    virtual std::int32_t bonePos(const ZQMBonePtr& bone) const { return pieces::position(m_bones, bone); }
    /// The first bone with that number; 0 finds a hidden one.
    ZQMBonePtr boneFind(std::int32_t cid) const { return pieces::find(m_bones, cid); }
    /// The bones of these numbers, as far as they are there.
    ZQMBoneSetPtr bonesAnyFind(const std::string& bones) const;
    virtual void boneAdd(const ZQMBonePtr& bone) { m_bones.push_back(bone); }
    virtual void boneDel(const ZQMBonePtr& bone) { pieces::remove(m_bones, bone); }
    /// Replaces what lies at `pos`. A position beyond the end is reached with gaps.
    virtual void boneSet(const ZQMBonePtr& bone, std::int32_t pos) { pieces::put(m_bones, bone, pos); }

    ZQMBones m_bones;

protected:
    /// The first bone with that number that isn't in the set yet.
    ZQMBonePtr next(std::int32_t cid, const ZQMBoneSet& set) const;
    /// A bone for each number, or null if one is missing.
    ZQMBoneSetPtr all(const std::vector<std::int32_t>& numbers) const;

private:
    ZQMBonePtr end(std::size_t at, std::string_view operation) const;
};

/// A pile of bones on a table and its view, which follows every move.
class ZQMBoneCollection : public ZQMBoneContainer, public std::enable_shared_from_this<ZQMBoneCollection> {
public:
    static std::shared_ptr<ZQMBoneCollection> collection(const std::string& bones = {});

    void boneAdd(const ZQMBonePtr& bone) override;
    void boneSet(const ZQMBonePtr& bone, std::int32_t pos) override;
    virtual void sortBones() {}
    /// Empties the pile. The bones fade away; with cleanImmediate() they are gone at once.
    virtual void clean();
    virtual void cleanImmediate();
    // For games that store their piles.
    virtual std::string save() const { return {}; }
    virtual void load(const std::string& data) {}

    /// All the bones that the text names by their pips, "35,66", or null if one is missing.
    ZQMBoneSetPtr bonesFind(const std::string& bones) const;
    ZQMBonePtr boneUse() const { return boneLast(); }
    /// The bone of that number. Without one, a hidden bone gets the number. Null if there is no hidden bone either.
    ZQMBonePtr boneUse(std::int32_t cid);
    ZQMBoneSetPtr bonesUse() const { return bonesUseCount(boneCount()); }
    /// The bones that a text names. If one is missing, a hidden bone gets its number; without a hidden one it is left
    /// out.
    ZQMBoneSetPtr bonesUse(const std::string& bones);
    ZQMBoneSetPtr bonesUseCount(std::int32_t count) const;

    engine::WeakRef<IZQVBoneCollection> m_view;
    std::string m_name;
    /// Whether bones that come here are hidden again.
    bool m_nullify = false;

protected:
    /// Makes this pile the bone's location, and hides the bone if `m_nullify` is set.
    void adopt(ZQMBone& bone);
    template <class Pile>
    static std::shared_ptr<Pile> makePile(const std::string& bones) {
        auto pile = std::make_shared<Pile>();
        pile->fromString(bones);
        return pile;
    }

private:
    void release();
};

class ZQMBoneHand : public ZQMBoneCollection {
public:
    static std::shared_ptr<ZQMBoneHand> hand(const std::string& bones = {});
    /// Whether `first` is worth more than `second`.
    static bool compare(const ZQMBone& first, const ZQMBone& second);

    bool m_change = false;
};

/// The chain on the table: the first bone, then one of each of its four branches in turn, left, up, right and down,
/// with gaps where a branch is shorter.
class ZQMBoneField : public ZQMBoneCollection {
public:
    static std::shared_ptr<ZQMBoneField> field(const std::string& bones = {});
    /// Leaves a gap, so that the other bones stay in their branches.
    void boneDel(const ZQMBonePtr& bone) override;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQMBoneCollection;
using ZQ::Game::Common::Bone::ZQMBoneContainer;
using ZQ::Game::Common::Bone::ZQMBoneField;
using ZQ::Game::Common::Bone::ZQMBoneHand;
