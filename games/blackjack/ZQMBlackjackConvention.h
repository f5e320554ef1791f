#pragma once
#include "games/common/ChipRules.h"

namespace ZQ::Game::Blackjack::Convention {

/// The rules of a blackjack table: three boxes, and a time to play. The smallest coin is two units.
class ZQMBlackjackConvention : public ChipRules {
public:
    explicit ZQMBlackjackConvention(std::string name) : ChipRules(std::move(name), "blackjack.convention.", 3, 2) {
        m_betsList = {1000, 5000, 25000, 100000, 500000};
        m_timeGameList = {30, 60, 90, 120};
        ChipRules::useDefault();
    }
};

}  // namespace ZQ::Game::Blackjack::Convention

using ZQ::Game::Blackjack::Convention::ZQMBlackjackConvention;
