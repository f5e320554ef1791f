#pragma once
#include "slots/bonus/BrakingWheel.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Animator;
class Button;
class Image;
}  // namespace engine

namespace ZQ::Slot::Bonus {

/// Three coffins with a value each. Lights change their colours until the player stops them, and once more if the
/// player likes. Then a wheel draws a colour and a multiplier. The coffin of that colour stays open.
class ZQVSlotBonusRGB : public SideGame, public IZQVSlotBonus {
public:
    using Images = std::vector<engine::WeakRef<engine::Image>>;
    static constexpr const char* m_light_combinations[] = {"1,2,3", "2,3,1", "3,2,1", "1,3,2", "2,1,3", "3,1,2"};
    static constexpr std::int32_t m_colors[] = {2, 3, 2, 3, 1, 3, 2, 3, 2, 3, 1, 3};
    static constexpr std::int32_t m_symbols[] = {3, 4, 3, 2, 7, 2, 4, 2, 3, 2, 9, 2};

    ZQVSlotBonusRGB();
    void beginFlash();
    void stopFlash();
    void onSpin();
    void clickCollect() { gameEnd(); }

    engine::WeakRef<engine::Image> m_bgBonus;
    engine::WeakRef<engine::Object> m_reel, m_roulettePlacer;
    engine::WeakRef<engine::Button> m_btnSpin, m_btnStop, m_btnChColors, m_btnCollect;
    engine::WeakRef<engine::Text> m_info, m_bet1, m_bet2, m_bet3;
    std::vector<engine::WeakRef<engine::Animator>> m_tombsAnim;
    Images m_Lights, m_LightRounds, m_Projectors, m_light_variants;
    engine::WeakRef<ZQVObject> m_rouletteBlockFloat, m_rouletteBlock;

    std::int32_t m_LightSelect = 0;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void first(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override;
    void engineUpdate() override;

private:
    void ProcessStep1();
    void ProcessStep2();
    void changeLights();
    void moveDownRoulette();
    void clickStop();
    void showResult();
    void gameEnd();
    void buttons(std::initializer_list<engine::Button*> shown);
    void showLights(bool shown);
    void showValues(bool shown);

    BrakingWheel wheel_{12};
    std::string color_, win_;
    std::vector<std::string> order_;
    float untilChange_ = 0;
    bool lights_ = false, stoppedOnce_ = false, valued_ = false, over_ = false;
};

}  // namespace ZQ::Slot::Bonus
