#pragma once
#include "slots/bonus/BrakingWheel.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Image;
}
namespace ZQ::Slot::Common {
class ZQGameButton;
}

namespace ZQ::Slot::Bonus {

/// Free games on the outer wheel, their multiplier on the inner one. Both prizes are drawn before the player starts the
/// wheels. The player stops the wheels, or they stop by themselves.
class ZQVSlotBonusFreespinAndMultiOnRoulette : public SideGame, public IZQVSlotBonus {
public:
    /// The differences between the wheels of the machines.
    struct Wheels {
        std::int32_t freespins[12], multis[6];
        // Whether the inner wheel turns half a turn further if the outer one rests on one of its last sectors.
        bool leaning;
    };

    ZQVSlotBonusFreespinAndMultiOnRoulette();
    void clickSpin();
    void clickStop();

    engine::WeakRef<engine::Object> m_reel, m_reelMin;
    engine::WeakRef<Common::ZQGameButton> m_btnSpin, m_btnStop;
    engine::WeakRef<engine::Text> m_info;
    engine::WeakRef<engine::Image> m_bgBonus;

    std::int32_t m_winFreespins = 0, m_winMulty = 0;
    /// The number of picks that were sent in this game.
    std::int32_t m_send_step = 0;

protected:
    virtual const Wheels& wheels() const;
    virtual std::string text(const std::string& key) const;
    virtual void startLoop() { sounds().playDoubleLoop(0.4f); }
    virtual void startSpinLoop() {}
    virtual void stopLoop() { sounds().stopDoubleLoop(true); }

    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override;
    void engineUpdate() override;

private:
    void spin();
    void clicks(float seconds);
    void gameEnd();

    BrakingWheel outer_{12}, inner_{6};
    // The wheel's clicks, in thirtieths of a second. Once it brakes, each pause is one longer than the last.
    float thirtieths_ = 0;
    int untilClick_ = 0, pause_ = 0;
    bool stopped_ = false;
};

/// The same game with other prizes, texts and sounds.
class ZQVSlotBonusFreespinAndMultiOnRouletteAsymmetrical : public ZQVSlotBonusFreespinAndMultiOnRoulette {
protected:
    const Wheels& wheels() const override;
    std::string text(const std::string& key) const override { return own(key); }
    void startLoop() override { sounds().playBonusLoop(0.4f); }
    void startSpinLoop() override { sounds().playBonusSuperLoop(0.4f); }
    void stopLoop() override { sounds().stopBonusLoop(); }
};

}  // namespace ZQ::Slot::Bonus
