#pragma once
#include "games/common/ChipRules.h"

namespace ZQ::Game::Roulette::Convention {

/// The rules of a roulette table, which may be for one player. There is no time limit for playing, only for betting.
class ZQMRouletteConvention : public ChipRules {
public:
    explicit ZQMRouletteConvention(std::string name);
    bool loadConvention(const ZQDataPtr& data) override;
};

}  // namespace ZQ::Game::Roulette::Convention

using ZQ::Game::Roulette::Convention::ZQMRouletteConvention;
