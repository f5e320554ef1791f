#pragma once
#include "engine/Layout.h"

namespace ZQ::Game::Common {

/// A board and its controls, the last one, which stand below it or beside it. Beside it they are as wide as the board
/// leaves room for when it fills the height: narrow on pads, wide on phones.
class BoardFold : public engine::FoldLayout {
public:
    void arrange(int axis) override;

    /// What the board is drawn on.
    engine::Vec2 board{1};
    float wide = 880, narrow = 560;
    /// So wide the controls need fewer lines: where little is missing, the board leaves it to them.
    float fewer = 0;
};

}  // namespace ZQ::Game::Common
