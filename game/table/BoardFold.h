#pragma once
#include "engine/Layout.h"

namespace ZQ::Game::Common {

/// Lays out a board and its controls, which are the last child and stand below the board or beside it. Beside it they
/// are as wide as the board leaves room for when it fills the height, from `narrow` to `wide`.
class BoardFold : public engine::FoldLayout {
public:
    void arrange(int axis) override;

    /// The width and height that the board is drawn for. Only their ratio counts.
    engine::Vec2 board{1};
    float wide = 880, narrow = 560;
    /// At this width the controls need fewer lines. If less than a tenth of it is missing, they get it at the board's
    /// expense.
    float fewer = 0;
};

}  // namespace ZQ::Game::Common
