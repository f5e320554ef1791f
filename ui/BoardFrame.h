#pragma once
#include "engine/Component.h"

/// Keeps the board in it, its first child, as large as there is room: boards are drawn at one size, with fixed places
/// on them, and played on every screen.
class BoardFrame : public engine::Component {
public:
    /// Further sizes of a board that lays itself out, for screens held sideways and for pads: the one that comes out
    /// largest is taken.
    engine::Vec2 wide{0}, pad{0};
    /// The board is drawn up to its upper left corner: it leaves the way out free that its window has there, an object
    /// "backButton", and stands below or beside it.
    bool corner = false;

protected:
    void engineEnabled() override { fit(); }
    void engineResized() override { fit(); }

private:
    void fit();
    engine::Vec2 taken() const;

    engine::Vec2 upright_{0};
};
