#pragma once
#include "game/boards/ZQMBone.h"
#include "game/table/Pieces.h"

namespace ZQ::Game::Common::Bone {

/// Bones in order. Gaps count as entries, not as bones.
class ZQMBoneContainer : public ZQMGameObject {
public:
    static std::shared_ptr<ZQMBoneContainer> container(const std::string& bones = {});

    ZQMBones& bones() { return m_bones; }
    /// The numbers of its bones, joined by commas; and the bones of texts, added.
    std::string toString() const { return pieces::toString(m_bones); }
    void fromString(const std::string& bones);
    virtual std::int32_t boneCount() const { return static_cast<std::int32_t>(m_bones.size()); }
    virtual std::int32_t boneCountNoGap() const { return pieces::countNoGap(m_bones); }
    /// What lies there, be it a gap; none outside of the list.
    virtual ZQMBonePtr boneAt(std::int32_t i) const;
    // None for a gap.
    virtual ZQMBonePtr boneFirst() const { return end(0, "boneFirst"); }
    virtual ZQMBonePtr boneLast() const { return end(m_bones.size() - 1, "boneLast"); }
    virtual std::int32_t bonePos(const ZQMBonePtr& bone) const { return pieces::position(m_bones, bone); }
    /// The first with that number; 0 finds a hidden one.
    ZQMBonePtr boneFind(std::int32_t cid) const { return pieces::find(m_bones, cid); }
    /// Those that are there, by their numbers.
    ZQMBoneSetPtr bonesAnyFind(const std::string& bones) const;
    virtual void boneAdd(const ZQMBonePtr& bone) { m_bones.push_back(bone); }
    virtual void boneDel(const ZQMBonePtr& bone) { pieces::remove(m_bones, bone); }
    /// In place of what lies there; beyond the end after as many gaps as it takes.
    virtual void boneSet(const ZQMBonePtr& bone, std::int32_t pos) { pieces::put(m_bones, bone, pos); }

    ZQMBones m_bones;

protected:
    /// The first with that number which is no part of the set yet.
    ZQMBonePtr next(std::int32_t cid, const ZQMBoneSet& set) const;
    /// One for each number, or none at all.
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
    /// Emptied; the bones fade away, or are gone at once.
    virtual void clean();
    virtual void cleanImmediate();
    // What a game keeps of it.
    virtual std::string save() const { return {}; }
    virtual void load(const std::string& data) {}

    /// All of them or none, by their pips, "35,66".
    ZQMBoneSetPtr bonesFind(const std::string& bones) const;
    ZQMBonePtr boneUse() const { return boneLast(); }
    /// The bone of that number, or a hidden one that turns out to be it.
    ZQMBonePtr boneUse(std::int32_t cid);
    ZQMBoneSetPtr bonesUse() const { return bonesUseCount(boneCount()); }
    /// The same for texts.
    ZQMBoneSetPtr bonesUse(const std::string& bones);
    ZQMBoneSetPtr bonesUseCount(std::int32_t count) const;

    engine::WeakRef<IZQVBoneCollection> m_view;
    std::string m_name;
    /// Whatever comes here is hidden again.
    bool m_nullify = false;

protected:
    /// The bone lies here now.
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

/// A player's bones.
class ZQMBoneHand : public ZQMBoneCollection {
public:
    static std::shared_ptr<ZQMBoneHand> hand(const std::string& bones = {});
    /// Whether the first is worth more.
    static bool compare(const ZQMBone& first, const ZQMBone& second);

    bool m_change = false;
};

/// The chain on the table: the first bone, then one of each of its four branches in turn, left, up, right and down,
/// with gaps where a branch is shorter.
class ZQMBoneField : public ZQMBoneCollection {
public:
    static std::shared_ptr<ZQMBoneField> field(const std::string& bones = {});
    /// Leaves a gap: the others stay in their branches.
    void boneDel(const ZQMBonePtr& bone) override;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQMBoneCollection;
using ZQ::Game::Common::Bone::ZQMBoneContainer;
using ZQ::Game::Common::Bone::ZQMBoneField;
using ZQ::Game::Common::Bone::ZQMBoneHand;
