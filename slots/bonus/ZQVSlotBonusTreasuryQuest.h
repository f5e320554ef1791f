#pragma once
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Animator;
class Image;
class PointerEvent;
}  // namespace engine

namespace ZQ::Slot::Bonus {

/// A cannon, four shots, a row of ships. The cannon follows the pointer. The server decides whether a ship is hit, and
/// what it holds.
class ZQVSlotBonusTreasuryQuest : public SideGame, public IZQVSlotBonus {
public:
    template <class T>
    using List = std::vector<engine::WeakRef<T>>;

    ZQVSlotBonusTreasuryQuest();
    void onBtnPress(std::int32_t pos);
    /// Called when the pointer has moved over the sea.
    void onPointerMove(engine::PointerEvent& event);
    /// The direction in which a cannon at x = `cannon` points to the pointer: 0 is the one farthest right, 6 up, 12
    /// farthest left.
    static std::int32_t direction(engine::Vec2 pointer, float cannon);

    Buttons m_buttons;
    List<engine::Animator> m_buttonsAnim, m_watersAnim;
    List<engine::Text> m_wins;
    List<engine::Object> m_placersShip, m_placersWater, m_placersGun;
    /// One for each direction.
    List<engine::Image> m_guns, m_wicks;
    engine::WeakRef<engine::Animator> m_gunBlock;
    engine::WeakRef<ZQVObject> m_ball;
    engine::WeakRef<engine::Text> m_infoText;
    engine::WeakRef<engine::Image> m_bgBonus;

    std::int32_t m_attempts = 4, m_attemptCurrent = 1, m_mousePos = 6;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override;

private:
    void gunRotate(engine::Vec2 pointer);
    void gunShow();
    void btnEnable(bool on);
    void writeInfoSteps();
    void animCell();
    void onBallEnd();
    /// Replaces a ship by its wreck. `from` is where the sinking animation begins: 0, or its end, 1, for a ship that
    /// sank before the player came back.
    void sink(std::int32_t pos, double from);
    void animWin();
    void afterHit();
    void showWin(std::int32_t pos, std::int32_t win);
    void bonusExit() { finish(); }

    std::int32_t m_pos = 0, m_win = 0;
    bool m_isResolveGunRotate = false, m_isLastHit = false, m_isReplace = false;
};

}  // namespace ZQ::Slot::Bonus
