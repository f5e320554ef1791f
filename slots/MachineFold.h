#pragma once
#include "engine/Layout.h"

namespace ZQ::Slot::Slots {

/// A machine's reels and its controls, one above the other or side by side. Where the screen is not much wider than
/// high, as on pads, the controls make themselves narrow, so that the reels can grow.
class MachineFold : public engine::FoldLayout {
public:
    void arrange(int axis) override;

    /// What the reels' board is drawn on.
    engine::Vec2 board{1144, 980};
    float wide = 880, narrow = 560;
};

}  // namespace ZQ::Slot::Slots
