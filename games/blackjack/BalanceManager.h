#pragma once
#include "games/common/SceneOnly.h"

namespace engine {
class Text;
}

/// Shows the player's chips as the session knows them, whatever a game makes of them meanwhile.
template <class Own>
class BalanceLabel : public SceneOnly<Own> {
public:
    void updataBalance();

    std::int64_t balance = 0;  // hundredths
    engine::WeakRef<engine::Text> balanceText;

protected:
    void engineStart() override;
};

class BalanceManager : public BalanceLabel<BalanceManager> {};

namespace ZQ::Game::Blackjack {
class BalanceManager : public BalanceLabel<BalanceManager> {};
}  // namespace ZQ::Game::Blackjack
