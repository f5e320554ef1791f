#pragma once
#include "games/common/SceneOnly.h"

namespace engine {
class Text;
}

/// Shows the player's balance as the session knows it, even if the game shows another one meanwhile.
template <class Own>
class BalanceLabel : public SceneOnly<Own> {
public:
    void updataBalance();

    std::int64_t balance = 0;  // in hundredths of a chip
    engine::WeakRef<engine::Text> balanceText;

protected:
    void engineStart() override;
};

class BalanceManager : public BalanceLabel<BalanceManager> {};

namespace ZQ::Game::Blackjack {
class BalanceManager : public BalanceLabel<BalanceManager> {};
}  // namespace ZQ::Game::Blackjack
