#pragma once
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Animator;
}

namespace ZQ::Slot::Bonus {

/// A box with free games in it, then a tile with their multiplier.
class ZQVSlotBonusFreespinAndMulti : public SideGame, public IZQVSlotBonus {
public:
    ZQVSlotBonusFreespinAndMulti();
    void selectBox(std::int32_t pos);
    void selectMulty(std::int32_t pos);
    /// Called when the tiles have come in.
    void multyShow();

    engine::WeakRef<engine::Text> m_headText;
    Buttons m_boxes, m_multipliers;
    std::vector<engine::WeakRef<engine::Animator>> m_multipliersAnimators;
    engine::WeakRef<engine::Object> m_multipliersPreviousBlockAnim;
    std::int32_t m_winFreespins = 0, m_winMulty = 0;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void first(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override;

private:
    void enable(const Buttons& buttons, bool on);
    void animBox(std::int32_t pos);
    void introMulty();
    void animMulty(std::int32_t pos);
    void gameEnd();
};

/// Lets the animation of the tiles' entrance call the game.
class ZQVSlotBonusConnector : public engine::Component {
public:
    void multyShow() {
        if (m_bonusFreespinAndMulti) m_bonusFreespinAndMulti->multyShow();
    }

    engine::WeakRef<ZQVSlotBonusFreespinAndMulti> m_bonusFreespinAndMulti;

protected:
    void engineAwake() override {
        if (!m_bonusFreespinAndMulti) m_bonusFreespinAndMulti = object().findAbove<ZQVSlotBonusFreespinAndMulti>();
    }
};

}  // namespace ZQ::Slot::Bonus
