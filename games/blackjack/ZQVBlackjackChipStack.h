#pragma once
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Blackjack {

/// One of a box's four bets as a pile of chips, with the large ones at the bottom. At the end of a hand the pile flies
/// to the dealer, or it shows the win and flies to the player.
class ZQVBlackjackChipStack : public ZQVBlackjackPiece {
public:
    enum class Stake { Bet, BetSplit, Insurance, InsuranceSplit };
    friend constexpr const char* names(Stake) { return "bet betSplit insurance insuranceSplit"; }

    void onAwake() override;
    void onStart() override;
    void onCreate() override;
    /// Shows chips worth `value`. Below 0 it shows what the box has.
    void setValue(std::int64_t value);
    std::int64_t getValue() const { return m_value; }
    void clear();
    void flyToDealer();
    void flyToMe();
    /// Called when the row around the pile has changed. Also corrects a flight that is under way.
    void settle();

    Stake m_stake = Stake::Bet;
    std::int64_t m_value = 0;
    std::vector<engine::WeakRef<engine::Object>> m_chips;
    /// The pile's position in its row on a landscape table, from 0 to 1: with one hand, and with two.
    engine::Vec2 m_sideways{0.5f};

private:
    struct Kind;
    const Kind& kind() const;
    bool isBust(const ZQMBlackjackPlace& box) const;
    float part() const;
    void goHome();
    engine::Vec2 dealer() const;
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

    engine::Vec2 home_{0};
    float beside_ = 0;      // position in the row that leaves room for the second bet after a split
    engine::Vec2 left_{0};  // where the pile belonged when the flight began
    bool toDealer_ = false;
};

}  // namespace ZQ::Game::Blackjack
