#pragma once
#include "engine/Button.h"
#include "games/roulette/ZQVRoulettePiece.h"

namespace ZQ::Game::Roulette {

/// Bets the last stakes again, takes all back, and says that one is done betting.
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

    bool spinOffered_ = false;  // last time that the server said anything about it
};

}  // namespace ZQ::Game::Roulette
