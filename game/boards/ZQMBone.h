#pragma once
#include <string>

#include "core/Names.h"
#include "engine/Value.h"
#include "game/boards/IZQVBone.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common::Bone {

class ZQMBoneCollection;

/// A domino bone, which is one number everywhere: ten times the first half's pips plus one, and the second half's plus
/// one, so that 3 and 5 make 46. 0 is a bone whose face is hidden. A gap keeps a place free and is no bone.
///
/// Games name bones by texts: two digits are the pips, "35"; a single character is the number itself, "0".
class ZQMBone : public ZQMActiveObject, public std::enable_shared_from_this<ZQMBone> {
public:
    static constexpr std::int32_t hidden = 0, gapId = 1, leastFace = 11;

    static ZQMBonePtr bone(const std::string& cid = "0");
    static ZQMBonePtr gap();
    /// Bones from texts joined by commas.
    static ZQMBones bones(const std::string& str);
    /// The number that a text names.
    static std::int32_t idOf(const std::string& cid);

    std::int32_t m_id() const override { return number_; }
    void m_id(std::int32_t id) override;
    bool isDouble() const { return m_value1 == m_value2; }
    /// Hides the bone again, and clears its view.
    void clean();
    std::shared_ptr<ZQMBoneCollection> location() const { return m_location.lock(); }

    using Pile = std::shared_ptr<ZQMBoneCollection>;
    /// As a position, the end of the pile.
    static constexpr std::int32_t atEnd = -1;
    /// Moves the bone at once. The piles' views show that after `delay` seconds.
    void move(const Pile& from, const Pile& to, std::int32_t position = atEnd, float delay = 0);
    /// Moves the bone from the pile that it lies in.
    void move(const Pile& to, std::int32_t position = atEnd, float delay = 0) { move(location(), to, position, delay); }
    /// Moves the bone as one of `set`, which then moves the views.
    void instantMove(const Pile& from, const Pile& to, std::int32_t position, ZQMBoneSet& set);

    /// The halves' pips plus one; 0 when no face is known.
    std::int32_t m_value1 = 0, m_value2 = 0;
    // Free for use by the game.
    std::int32_t m_possibleMoves = 0;
    engine::Value m_context;
    /// The bone on screen. Null while it isn't shown.
    engine::WeakRef<IZQVBone> m_view;
    bool m_gap = false;
    /// The spinner, from which a chain grows in four directions.
    bool m_cross = false;
    bool m_lock = false;
    std::weak_ptr<ZQMBoneCollection> m_location;

private:
    void pass(const Pile& from, const Pile& to, std::int32_t position);

    std::int32_t number_ = hidden;
};

}  // namespace ZQ::Game::Common::Bone

using ZQ::Game::Common::Bone::ZQMBone;
using ZQ::Game::Common::Bone::ZQMBonePtr;
using ZQ::Game::Common::Bone::ZQMBones;
