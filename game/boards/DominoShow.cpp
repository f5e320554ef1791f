/*
 * Plays endless rounds of dominoes on a repeating turn event. A round starts with deal(), which
 * shuffles the numbers and hands them out through draw(). Each event then lets onTurn() make one
 * step for one player: find() picks a bone and play() lays it, or the player draws or passes. The
 * numbers in heap_ and known_ must change together with the bones in the piles.
 */
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "game/boards/ZQMBoneDeck.h"
#include "game/boards/ZQVBoneDeck.h"
#include "game/boards/ZQVBoneField.h"
#include "game/boards/ZQVBoneHand.h"
#include "game/boards/ZQVBoneSpriteStorage.h"
#include "game/table/ZQVGame.h"

namespace ZQ::Game::Common::Bone {

/// Dominoes for two that play themselves in the gallery, as at a table with a server: the piles don't know the bones in
/// the boneyard and in the other hand until these are played.
class DominoShow : public ZQVGame {
public:
    void onStart() override {
        ZQVGame::onStart();
        if (!ZQVBoneSpriteStorage::current())
            ZQVBoneSpriteStorage::m_current =
                engine::templates::find("ZQVBoneSpriteStorage")->get<ZQVBoneSpriteStorage>();
        ZQVBoneDeck::deck(yard_, *this, "Yard");
        ZQVBoneField::field(chain_, *this, "Chain");
        ZQVBoneHandLine::hand(hands_[0], *this, nullptr, "Mine", {{"m_straight", 1}})->m_allowsUserInteraction = true;
        ZQVBoneHandLine::hand(hands_[1], *this, nullptr, "Other", {{"m_straight", 1}});
        deal();
        const std::string turn = uniqueEvent("turn");
        eventSign(turn, &DominoShow::onTurn);
        // The deal must come first, since onTurn() takes an empty hand for the end of a round.
        eventSchedule(turn, 0, 900, 2000);
    }

private:
    struct Branch {
        std::int32_t value = 0, bones = 0;
    };
    struct Move {
        std::size_t bone;
        std::int32_t branch;
    };

    void deal() {
        heap_ = pieces::numbers(yard_->m_deck);
        for (std::size_t i = heap_.size(); i > 1; --i)
            std::swap(heap_[i - 1],
                      heap_[static_cast<std::size_t>(ZQCommon::getRnd(0, static_cast<std::int32_t>(i) - 1))]);
        yard_->fill(static_cast<std::int32_t>(heap_.size()));
        for (auto& known : known_) known.clear();
        for (Branch& branch : branches_) branch = {};
        // Seven bones for each player, in turn.
        for (int i = 0; i < 14; ++i) draw(i % 2);
        turn_ = rests_ = 0;
    }

    void draw(std::size_t player) {
        known_[player].push_back(heap_.back());
        heap_.pop_back();
        const auto bone = yard_->boneLast();
        bone->move(yard_, hands_[player], ZQMBone::atEnd, 0.1f);
        // Only the first player's bones get their numbers here; the second player's stay in known_
        // until play().
        if (player == 0) bone->m_id(known_[0].back());
    }

    /// The bone turned so that its fitting half comes first; 0 if none fits.
    static std::int32_t fitting(std::int32_t id, std::int32_t value) {
        // With value 6, bone 36 becomes 63, bone 63 stays as it is, and bone 35 gives 0.
        return id / 10 == value ? id : id % 10 == value ? id % 10 * 10 + id / 10 : 0;
    }

    // Among fitting bones, one for the branch with the fewest bones wins, and the earliest on a
    // tie. On an empty chain only a double can open, as 33 % 11 is 0; without one the result is
    // empty.
    std::optional<Move> find(const pieces::Numbers& bones) const {
        std::optional<Move> best;
        for (std::size_t i = 0; i < bones.size(); ++i) {
            if (chain_->m_bones.empty() && bones[i] % 11 == 0) return Move{i, -1};
            for (std::int32_t branch = 0; branch < 4; ++branch)
                if (branches_[branch].value && fitting(bones[i], branches_[branch].value) &&
                    (!best || branches_[branch].bones < branches_[best->branch].bones))
                    best = {i, branch};
        }
        return best;
    }

    void play(std::size_t player, const Move& move) {
        auto& known = known_[player];
        const std::int32_t id = known[move.bone];
        const auto bone = hands_[player]->boneUse(id);
        known.erase(known.begin() + static_cast<std::ptrdiff_t>(move.bone));
        if (move.branch < 0) {
            bone->m_cross = true;
            for (Branch& branch : branches_) branch.value = id / 10;
            return bone->move(hands_[player], chain_, 0);
        }
        Branch& branch = branches_[move.branch];
        // The number is turned before m_value2 is read, so that the branch goes on with the outer
        // half.
        bone->m_id(fitting(id, branch.value));
        branch.value = bone->m_value2;
        // Slot 0 holds the first bone, and each branch takes every fourth slot after it: the
        // second bone of branch 2 goes to 1 + 2 + 4 * 1 = 7.
        bone->move(hands_[player], chain_, 1 + move.branch + 4 * branch.bones++);
    }

    void onTurn(ZQEvent&) {
        const std::size_t player = turn_ % 2;
        const bool over = known_[0].empty() || known_[1].empty() || rests_ > 1;
        // A round also ends when both players pass in a row. The finished table stays for four
        // events, and the fifth deals anew.
        if (over && ++pause_ < 5) return;
        if (over) {
            for (const auto& hand : hands_) hand->clean();
            chain_->clean();
            pause_ = 0;
            return deal();
        }
        if (const auto move = find(known_[player])) {
            play(player, *move);
            rests_ = 0;
        } else if (!heap_.empty()) {
            // The turn doesn't pass on, so the same player tries again at the next event.
            return draw(player);
        } else {
            ++rests_;
        }
        ++turn_;
    }

    const std::shared_ptr<ZQMBoneDeck> yard_ = ZQMBoneDeck::deck();
    const std::shared_ptr<ZQMBoneField> chain_ = ZQMBoneField::field();
    const std::shared_ptr<ZQMBoneHand> hands_[2] = {ZQMBoneHand::hand(), ZQMBoneHand::hand()};
    /// Facts that only a server would know: the numbers of the bones in the boneyard and in both hands.
    pieces::Numbers heap_, known_[2];
    // A value of 0 means that the branch isn't open yet.
    Branch branches_[4];
    std::size_t turn_ = 0;
    int rests_ = 0, pause_ = 0;
};

static const auto declaration = engine::Class<DominoShow>("DominoShow").base<ZQVGame>();

}  // namespace ZQ::Game::Common::Bone
