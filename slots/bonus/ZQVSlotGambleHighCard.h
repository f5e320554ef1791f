#pragma once
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

class ZQVSlotCard;

namespace ZQ::Slot::Gamble {

using Bonus::SideGame;

/// The dealer's card lies open, and the player picks one of the others, which should be higher. After a win, the player
/// may try again with all of it.
class ZQVSlotGambleHighCard : public SideGame, public IZQVSlotGamble {
public:
    ZQVSlotGambleHighCard();
    void selectCard(std::int32_t pos);
    void continueGame();
    void exitGame();

    /// The first one is the dealer's; the others have a button each.
    std::vector<engine::WeakRef<ZQVSlotCard>> m_cards;
    engine::WeakRef<engine::Text> m_txtBet, m_txtWin, m_txtStep;
    engine::WeakRef<engine::Object> m_panelContinue;
    engine::WeakRef<Common::ZQGameButton> m_btnYes, m_btnNo;
    std::int64_t m_lastWin = 0;
    std::int32_t m_pos = 0, m_step = 1;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override { sounds().stopDoubleLoop(true); }

private:
    void btnEnable(bool e);
    void outline(std::int32_t pos);
    void showBacks();
    void showStep(std::int32_t step);
    void showWinContinue();
    void endGame() { finish(m_lastWin); }

    bool lost_ = false;
};

}  // namespace ZQ::Slot::Gamble
