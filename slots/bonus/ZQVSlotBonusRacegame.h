/*
 * Declares the dice race on a track whose cells count from 1. The public fields up to m_gameover
 * are bound by name in the class declaration, and those after it hold the state of the running
 * game.
 */
#pragma once
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Animator;
class Button;
}  // namespace engine
namespace ZQ::Slot::Common {
class ZQVAnimHandler;
}

namespace ZQ::Slot::Bonus {

/// A ship sails along a track, as far as the dice say; each place it reaches has its prize.
class ZQVSlotBonusRacegame : public SideGame, public IZQVSlotBonus {
public:
    ZQVSlotBonusRacegame();
    void dice();

    std::int32_t m_count = 0, m_attempts = 0;
    std::vector<engine::WeakRef<engine::Object>> m_points;
    std::vector<engine::WeakRef<engine::Animator>> m_wayAnimator;
    engine::WeakRef<engine::Animator> m_chip, m_diceAnimator;
    // m_scaleChip is the ship's size in both directions, and m_speed the distance it covers per
    // second.
    float m_scaleChip = 1, m_speed = 300;
    engine::WeakRef<engine::Text> m_score, m_txtAttempts, m_txtWin, m_txtAttemptsTitle, m_txtWinTitle;
    engine::WeakRef<engine::Object> m_gameover;

    // The ship is at m_chipCurrent and, while m_isMove is set, on its way to m_chipEnd.
    std::int32_t m_attemptsCurrent = 0, m_chipCurrent = 1, m_chipEnd = 1;
    // Both come from the server's answer: m_curCellWin is shown at the ship after a throw, m_win
    // in m_txtWin and at the end.
    std::int64_t m_curCellWin = 0, m_win = 0;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void first(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void engineUpdate() override;

private:
    void showAttempts(std::int32_t left);
    void offerThrow();
    void showChip();
    void stepChip(std::int32_t num);
    void diceAnim(std::int32_t num);
    void wayAnim(std::int32_t plus) { way(plus, true); }
    void wayStop(std::int32_t plus) { way(plus, false); }
    void way(std::int32_t plus, bool on);
    void driveChip(std::int32_t plus);
    void scoreAnim();
    void buttonAnim();
    void gameOver();
    void gameEnd();

    engine::WeakRef<engine::Button> m_btn;
    engine::WeakRef<Common::ZQVAnimHandler> m_animHandler;
    bool m_isMove = false;
};

}  // namespace ZQ::Slot::Bonus
