#pragma once
#include "engine/Component.h"

/// Makes the board in it, its first child, as large as there is room. Boards are drawn at one size, with fixed
/// positions on them, and played on every screen.
class BoardFrame : public engine::Component {
public:
    /// Further sizes of a board that lays itself out, for landscape screens and for pads. The size at which the board
    /// comes out largest is used.
    engine::Vec2 wide{0}, pad{0};
    /// Whether the board is drawn up to its upper left corner. It then keeps clear of the window's object "backButton"
    /// there, and stands below or beside it.
    bool corner = false;

protected:
    void engineEnabled() override { fit(); }
    void engineResized() override { fit(); }

private:
    void fit();
    engine::Vec2 taken() const;

    engine::Vec2 upright_{0};
};
