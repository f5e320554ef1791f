#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace ZQ::Game::Common::Bone {

class ZQMBone;

/// Where the bones of a chain lie. The field is a grid of cells half a bone wide and a quarter of one high: an upright
/// bone takes 2 × 4, a lying one 4 × 2. From the first bone the chain grows left, up, right and down; up and down from
/// the spinner. A branch that comes to a border turns along it, and so snakes around the field.
class BoneChain {
public:
    enum Dir { DIR_LEFT, DIR_UP, DIR_RIGHT, DIR_DOWN };
    struct Cell {
        std::int32_t x = 0, y = 0;
        friend bool operator==(const Cell&, const Cell&) = default;
    };
    struct Spot {
        /// The upper left cell of the bone.
        Cell at;
        /// In degrees; at 0 the first half is the upper one.
        std::int32_t angle = 0;
        bool lies() const { return angle == 90 || angle == -90; }
    };
    using Spots = std::vector<std::optional<Spot>>;
    /// The first bone, then one of each branch in turn; null where a branch has none.
    using Bones = std::vector<std::shared_ptr<ZQMBone>>;

    /// The size of the field in cells.
    BoneChain(std::int32_t maxX, std::int32_t maxY) : maxX_(maxX), maxY_(maxY) {}
    Spots lay(const Bones& bones);

private:
    /// How a bone goes on from the one before: straight, a double across, or round the corner.
    enum Way { Straight, Across, Corner };
    struct Branch {
        Cell end;
        Dir dir;
    };

    // Cells outside of the field count as taken.
    bool taken(Cell cell) const;
    void take(Cell cell);
    /// Converts x and y to positions along a direction and across it, or back.
    static Cell cell(Dir dir, std::int32_t along, std::int32_t across);
    Cell start(const Bones& bones) const;
    Spot first(const Bones& bones, Branch (&branches)[4]);
    bool isFree(Way way, Dir dir, std::int32_t along, std::int32_t across) const;
    /// The cell from which the branch goes on in that direction, or none if it can't. With `turn` a cell round the
    /// corner is preferred.
    std::optional<Cell> canMove(Dir dir, bool twin, Cell end, bool turn) const;
    Spot place(Branch& branch, bool across);
    Spot next(Branch& branch, bool twin, bool afterTwin);

    const std::int32_t maxX_, maxY_;
    std::vector<bool> taken_;
    /// Where the branches up and down begin.
    std::optional<Cell> cross_;
};

}  // namespace ZQ::Game::Common::Bone
