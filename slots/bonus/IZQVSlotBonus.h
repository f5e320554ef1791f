#pragma once

namespace ZQ::Slot::Bonus {

/// Marks the view of a game that a spin can win.
class IZQVSlotBonus {
public:
    virtual ~IZQVSlotBonus() = default;
};

}  // namespace ZQ::Slot::Bonus

namespace ZQ::Slot::Gamble {

/// Marks the view of a game for which a win is staked.
class IZQVSlotGamble {
public:
    virtual ~IZQVSlotGamble() = default;
};

}  // namespace ZQ::Slot::Gamble
