#include "game/boards/BoneChain.h"

#include "game/boards/ZQMBone.h"

namespace ZQ::Game::Common::Bone {

bool BoneChain::taken(Cell cell) const {
    const bool inside = cell.x >= 0 && cell.x < maxX_ && cell.y >= 0 && cell.y < maxY_;
    return !inside || taken_[static_cast<std::size_t>(cell.y * maxX_ + cell.x)];
}

void BoneChain::take(Cell cell) {
    if (!taken(cell)) taken_[static_cast<std::size_t>(cell.y * maxX_ + cell.x)] = true;
}

BoneChain::Cell BoneChain::cell(Dir dir, std::int32_t along, std::int32_t across) {
    return dir == DIR_LEFT || dir == DIR_RIGHT ? Cell{along, across} : Cell{across, along};
}

static bool isForward(BoneChain::Dir dir) {
    return dir == BoneChain::DIR_RIGHT || dir == BoneChain::DIR_DOWN;
}

/// The first bone's cell: the middle of the field, or beside it if long branches of a long chain need the room.
BoneChain::Cell BoneChain::start(const Bones& bones) const {
    const bool twin = bones[0]->isDouble();
    Cell at{maxX_ / 2 - (twin ? 1 : 2), maxY_ / 2 - (twin ? 2 : 1)};
    static constexpr struct {
        // `behind`: the slot that must be taken too if a double lies in `slot`; 0 for none
        std::size_t fromEnd, slot, behind;
        std::int32_t x, y;
    } pressures[] = {{4, 10, 14, 3, 3}, {3, 15, 0, -3, 3}, {2, 12, 16, -3, -3}, {1, 13, 0, 3, -3}};
    if (bones.size() < 53) return at;
    for (const auto& pressure : pressures) {
        if (!bones[bones.size() - pressure.fromEnd] || !bones[pressure.slot]) continue;
        if (pressure.behind && bones[pressure.slot]->isDouble() && !bones[pressure.behind]) continue;
        return {at.x + pressure.x, at.y + pressure.y};
    }
    return at;
}

BoneChain::Spot BoneChain::first(const Bones& bones, Branch (&branches)[4]) {
    const bool twin = bones[0]->isDouble();
    const Cell at = start(bones);
    for (std::int32_t x = 0; x < (twin ? 2 : 4); ++x)
        for (std::int32_t y = 0; y < (twin ? 4 : 2); ++y) take({at.x + x, at.y + y});
    const Cell middle{at.x + (twin ? 0 : 1), at.y + (twin ? 1 : 0)};
    if (bones[0]->m_cross || !cross_) cross_ = middle;
    branches[DIR_LEFT] = {{middle.x - (twin ? 0 : 1), middle.y}, DIR_LEFT};
    branches[DIR_UP] = {{cross_->x, cross_->y - 1}, DIR_UP};
    branches[DIR_RIGHT] = {{middle.x + (twin ? 0 : 1), middle.y}, DIR_RIGHT};
    branches[DIR_DOWN] = {{cross_->x, cross_->y + 1}, DIR_DOWN};
    return {at, twin ? 0 : 90};
}

bool BoneChain::isFree(Way way, Dir dir, std::int32_t along, std::int32_t across) const {
    // The lines of cells across the branch that must be free, as distances from `along`: for each Way towards left or
    // up, then towards right or down. The line at `beyond` counts only if the border is at least `edge` cells away.
    // With fewer than `least` cells up to the border there is no room.
    static constexpr struct {
        std::int32_t near, far, beyond, least, edge;
    } needs[][2] = {{{-2, -4, -7, 5, 7}, {3, 5, 8, 7, 9}},
                    {{-2, -2, -5, 4, 5}, {3, 3, 6, 6, 7}},
                    {{0, -2, -5, 3, 5}, {1, 3, 6, 5, 7}}};
    const bool forward = isForward(dir);
    const auto& need = needs[way][forward ? 1 : 0];
    const Cell size = cell(dir, maxX_, maxY_);
    const std::int32_t room = forward ? size.x - along : along;
    const auto isLineFree = [&](std::int32_t at, std::int32_t from, std::int32_t to) {
        for (std::int32_t i = from; i <= to; ++i)
            if (taken(cell(dir, along + at, across + i))) return false;
        return true;
    };
    const std::int32_t from = way == Across ? -1 : 0, to = way == Across ? 2 : 1;
    if (room < need.least || !isLineFree(need.near, from, to) || !isLineFree(need.far, from, to)) return false;
    return room < need.edge || isLineFree(need.beyond, -1, 2);
}

std::optional<BoneChain::Cell> BoneChain::canMove(Dir dir, bool twin, Cell end, bool turn) const {
    const Cell from = cell(dir, end.x, end.y), size = cell(dir, maxX_, maxY_);
    if (turn) {
        // The branch turns to the side that it doesn't come from.
        const std::int32_t side = from.y + (taken(cell(dir, from.x, from.y + 2)) ? -2 : 2);
        if (side >= 1 && side <= size.y - 3 && isFree(Corner, dir, from.x, side))
            return cell(dir, from.x + (isForward(dir) ? -2 : 2), side);
    }
    if (isFree(twin && !turn ? Across : Straight, dir, from.x, from.y)) return end;
    return std::nullopt;
}

BoneChain::Spot BoneChain::place(Branch& branch, bool across) {
    const Dir dir = branch.dir;
    const bool forward = isForward(dir);
    auto [along, side] = cell(dir, branch.end.x, branch.end.y);
    // After a turn at a double, the next cells still belong to the double.
    const std::int32_t touching = along + (forward ? 2 : -1);
    if (!across && taken(cell(dir, touching, side)) && taken(cell(dir, touching, side + 1))) along += forward ? 1 : -1;
    const std::int32_t length = across ? 2 : 4, begin = along + (forward ? 2 : -length);
    const std::int32_t edge = side - (across ? 1 : 0);
    for (std::int32_t i = 0; i < length; ++i)
        for (std::int32_t j = 0; j < 6 - length; ++j) take(cell(dir, begin + i, edge + j));
    // Keeps other branches away from the bone's corners.
    if (!across)
        for (const std::int32_t corner : {begin, begin + 3})
            for (const std::int32_t beside : {side - 1, side + 2}) take(cell(dir, corner, beside));
    branch.end = cell(dir, along + (forward ? length : -length), side);
    static constexpr std::int32_t angles[][2] = {{-90, 0}, {180, -90}, {90, 0}, {0, -90}};
    return {cell(dir, begin, edge), angles[dir][across ? 1 : 0]};
}

BoneChain::Spot BoneChain::next(Branch& branch, bool twin, bool afterTwin) {
    bool turned = false;
    for (const auto& [turn, corner] : {std::pair(0, false), {2, false}, {1, true}, {3, true}}) {
        const Dir dir = static_cast<Dir>((branch.dir + turn) % 4);
        const auto from = canMove(dir, twin, branch.end, corner && !afterTwin);
        if (!from) continue;
        branch = {*from, dir};
        turned = corner;
        break;
    }
    return place(branch, twin && !turned);
}

BoneChain::Spots BoneChain::lay(const Bones& bones) {
    Spots spots(bones.size());
    if (bones.empty() || !bones[0]) return spots;
    // The branches up and down begin at the spinner, whose cell is known only once it is laid. So all bones are laid a
    // second time, unless the spinner is the first one.
    cross_.reset();
    for (std::optional<Cell> before;; before = cross_) {
        taken_.assign(static_cast<std::size_t>(std::max(0, maxX_) * std::max(0, maxY_)), false);
        Branch branches[4];
        spots[0] = first(bones, branches);
        for (std::size_t slot = 1; slot < bones.size(); ++slot) {
            if (!bones[slot]) continue;
            Branch& branch = branches[(slot - 1) % 4];
            const bool afterTwin = slot >= 9 && bones[slot - 4] && bones[slot - 4]->isDouble();
            spots[slot] = next(branch, bones[slot]->isDouble(), afterTwin);
            if (bones[slot]->m_cross) cross_ = branch.end;
        }
        if (before || bones[0]->m_cross) return spots;
    }
}

}  // namespace ZQ::Game::Common::Bone
