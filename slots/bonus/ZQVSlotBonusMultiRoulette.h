#pragma once
#include "slots/bonus/BrakingWheel.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Button;
class Image;
}  // namespace engine

namespace ZQ::Slot::Bonus {

/// Two wheels, one in the other, turn three times. Each time wins points × multiplier × bet. The player starts them
/// once.
class ZQVSlotBonusMultiRoulette : public SideGame, public IZQVSlotBonus {
public:
    static constexpr std::int32_t m_symbols[] = {0, 1, 2, 5, 0, 2, 5, 10, 0, 5, 10, 50};
    static constexpr std::int32_t m_symbols_in[] = {1, 2, 4, 1, 2, 4};

    ZQVSlotBonusMultiRoulette();
    void clickSpin();

    engine::WeakRef<engine::Object> m_reel, m_reelMin;
    engine::WeakRef<engine::Button> m_btnSpin;
    engine::WeakRef<engine::Text> m_info, m_bet, m_win;
    engine::WeakRef<engine::Image> m_bgBonus;
    std::int32_t m_attempts = 3;

    std::int64_t m_betCurrent = 0, m_winSize = 0;
    std::int32_t m_currentPoints = 0, m_currentMulti = 0, m_attemptCurrent = 0;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void first(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override;
    void engineUpdate() override;

private:
    void add(std::int32_t points, std::int32_t multi);
    void spin();
    void callNextSpin();
    void gameEnd() { finish(); }
    std::string spinLine() const;

    BrakingWheel outer_{12}, inner_{6};
    std::int32_t made_ = 0;  // spins that the server has reported
};

}  // namespace ZQ::Slot::Bonus
