#pragma once
#include "games/blackjack/ZQVBlackjackPiece.h"

namespace ZQ::Game::Blackjack {

/// One of a box's four stakes as a pile of chips, the large ones below. At the end of a hand it flies to the dealer, or
/// as what was won to the player.
class ZQVBlackjackChipStack : public ZQVBlackjackPiece {
public:
    enum class Stake { Bet, BetSplit, Insurance, InsuranceSplit };
    friend constexpr const char* names(Stake) { return "bet betSplit insurance insuranceSplit"; }

    void onAwake() override;
    void onStart() override;
    void onCreate() override;
    /// So many chips' worth; below 0 what the box has.
    void setValue(std::int64_t value);
    std::int64_t getValue() const { return m_value; }
    void clear();
    void flyToDealer();
    void flyToMe();
    /// Its row has changed. A flight goes on from there.
    void settle();

    Stake m_stake = Stake::Bet;
    std::int64_t m_value = 0;
    std::vector<engine::WeakRef<engine::Object>> m_chips;
    /// Which part of its row is left of it on a table that lies sideways: alone, and with a second hand.
    engine::Vec2 m_sideways{0.5f};

private:
    struct Kind;
    const Kind& kind() const;
    bool isBust(const ZQMBlackjackPlace& box) const;
    float part() const;
    void goHome();
    engine::Vec2 dealer() const;
    void fly(engine::Vec2 to, float delay);
    /// The same, seen: chips that come drop on the pile.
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
    float beside_ = 0;      // where a split leaves room for the second stake
    engine::Vec2 left_{0};  // home, as a flight began
    bool toDealer_ = false;
};

}  // namespace ZQ::Game::Blackjack
