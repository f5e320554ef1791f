#pragma once
#include "game/table/ZQMGameConvention.h"

namespace ZQ::Game::Match3 {

/// The table's rules. There is one seat, and nothing to choose.
class ZQMMatch3Convention : public ZQMGameConvention {
public:
    explicit ZQMMatch3Convention(std::string name);
    ZQDataPtr saveConvention() const override;
    /// Empty, since the bet is chosen for each game.
    std::string betToString() const override { return {}; }
};

}  // namespace ZQ::Game::Match3
