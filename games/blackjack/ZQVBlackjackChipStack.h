#pragma once
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Blackjack {

/// One of a box's four bets as a pile of chips, with the large ones at the bottom. At the end of a hand the pile flies
/// to the dealer, or it shows the win and flies to the player.
class ZQVBlackjackChipStack : public ZQVBlackjackPiece {
public:
    enum class Stake { Bet, BetSplit, Insurance, InsuranceSplit };
    friend constexpr const char* names(Stake) { return "bet betSplit insurance insuranceSplit"; }

    void onStart() override;
    void onCreate() override;
    /// Shows chips worth `value`. Below 0 it shows what the box has.
    void setValue(std::int64_t value);
    std::int64_t getValue() const { return m_value; }
    void clear();
    void flyToDealer();
    void flyToMe();
    /// Puts the pile in its place below the hand, or corrects the flight that is under way. Called when the hand's
    /// place or the window has changed.
    void settle();

    Stake m_stake = Stake::Bet;
    std::int64_t m_value = 0;
    std::vector<engine::WeakRef<engine::Object>> m_chips;

private:
    struct Kind;
    const Kind& kind() const;
    bool isBust(const ZQMBlackjackPlace& box) const;
    engine::Vec2 home() const;
    void goHome();
    void glideHome(float duration);
    // Where the pile flies to, as a position for it.
    engine::Vec2 dealer() const;
    engine::Vec2 player() const;
    void fly(engine::Vec2 to, float delay);
    /// Like setValue(), but with an animation: new chips drop on the pile.
    void change(std::int64_t value = -1);
    void onBetChange(ZQEvent& e);
    void onChips(ZQEvent& e);
    void onChangeState(ZQEvent& e);
    void onHit(ZQEvent& e);
    void onDoubleDown(ZQEvent& e);
    void onInsurance(ZQEvent& e);
    void onShowWins(ZQEvent& e);
    void onShowWin(ZQEvent& e);

    bool toDealer_ = false;
};

}  // namespace ZQ::Game::Blackjack
