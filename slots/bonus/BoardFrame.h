#pragma once
#include "engine/Component.h"

namespace ZQ::Slot::Bonus {

/// Keeps the board in it, its first child, as large as there is room: boards are drawn at one size, with fixed places
/// on them, and played on every screen.
class BoardFrame : public engine::Component {
public:
    /// The board's size where there is more width than height; 0: the same as elsewhere.
    engine::Vec2 wide{0};

protected:
    void engineEnabled() override { fit(); }
    void engineResized() override { fit(); }

private:
    void fit();

    engine::Vec2 upright_{0};
};

}  // namespace ZQ::Slot::Bonus
