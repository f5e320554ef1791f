#pragma once
#include "engine/Button.h"
#include "games/roulette/ZQVRoulettePiece.h"

namespace ZQ::Game::Roulette {

/// The buttons that place the last bets again, take all bets back, and end the betting.
class ZQVRouletteButtons : public ZQVRoulettePiece {
public:
    void onCreate() override;
    void engineUpdate() override;
    void repeatBets();
    void clearAllBets();
    void Spin();

    engine::WeakRef<engine::Button> m_repeat, m_clear, m_spin;

private:
    void offerRepeat(bool showWinEndCheck);
    bool isBetting() const;
    void onChips(ZQEvent& e);
    void onTurnOfferMy(ZQEvent& e);
    void onChangeState(ZQEvent& e);
    void onShowWinEnd(ZQEvent& e) { offerRepeat(false); }

    bool spinOffered_ = false;  // whether the server has offered "spin" since the player bet
};

}  // namespace ZQ::Game::Roulette
