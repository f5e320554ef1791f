#pragma once
#include "core/ZQObject.h"
#include "slots/bonus/BrakingWheel.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Animator;
class Image;
}  // namespace engine
namespace ZQ::Slot::Common {
class ZQGameButton;
}

namespace ZQ::Slot::Bonus {

/// Chooses the symbol that will fill whole reels in the coming free games. Base of the game's different looks.
class Expanding : public SideGame, public IZQVSlotBonus {
public:
    Expanding();

    std::int32_t m_symbolExpanding = 0;

protected:
    void offered(const ZQData& turn) override;
    void ended() override { m_symbolExpanding = 0; }
    void sendEnd();
};

/// A wheel of symbols; a ring opens on the one where it rests.
class ZQVSlotBonusExpandingRoulette : public Expanding {
public:
    static constexpr std::int32_t m_symbols[] = {4, 8, 3, 10, 9, 2, 7, 10, 5, 6};
    void spin();

    engine::WeakRef<engine::Animator> m_animRing;
    engine::WeakRef<engine::Object> m_reel;
    engine::WeakRef<Common::ZQGameButton> m_btnSpin;
    engine::WeakRef<engine::Image> m_imageSymbol, m_infoBack;
    engine::WeakRef<engine::Text> m_info;

protected:
    void prepare() override { wheel_.wheel = m_reel; }
    void begin() override;
    void offered(const ZQData& turn) override;
    void ended() override;
    void engineUpdate() override;

private:
    void openRing();
    void playFreespinIn() { sounds().playFreespinIn(); }

    BrakingWheel wheel_{10};
};

/// A door that opens on the symbol. Its clip calls symbolShow() before the symbol is seen, and symbolResize() to let it
/// grow.
class ZQVSlotBonusExpandingAnim : public Expanding {
public:
    void symbolShow();
    void symbolResize();
    void playFreespinIn() { sounds().playFreespinIn(); }

    engine::WeakRef<engine::Image> m_imageSymbol;
    engine::WeakRef<engine::Animator> m_animator;
    /// Images by the symbols' numbers. Image 0 stands behind the door until symbolShow() replaces it.
    std::vector<engine::SpritePtr> m_symbols;

protected:
    void begin() override;
    void offered(const ZQData& turn) override;

private:
    void showPicture(std::int32_t symbol);
};

/// Lets an animation of the door's own object call its game.
class ZQVSlotBonusExpandingAnimChangeSymbol : public engine::Component {
public:
    void SymbolShow() {
        if (m_bonus) m_bonus->symbolShow();
    }
    void symbolResize() {
        if (m_bonus) m_bonus->symbolResize();
    }
    void playFreespinIn() {
        if (m_bonus) m_bonus->playFreespinIn();
    }

    engine::WeakRef<ZQVSlotBonusExpandingAnim> m_bonus;

protected:
    void engineAwake() override {
        if (!m_bonus) m_bonus = object().findAbove<ZQVSlotBonusExpandingAnim>();
    }
};

/// The same game without a view. The machine itself freezes the symbol.
class ZQMSlotBonusExpandingFreezing : public ZQObject {
public:
    ZQMSlotBonusExpandingFreezing();
    void clear();
    /// To be called when the machine can show the freezing.
    void onWindowCreated();

    std::int32_t m_id = 0, m_symbolExpanding = 0;

private:
    void onBonusTurnOffer(ZQEvent& e);
    void onTurnOffer(ZQEvent& e);
    void onFreezeEnd(ZQEvent& e);
    void freeze();

    bool ready_ = false, waits_ = false, playing_ = false;
};

}  // namespace ZQ::Slot::Bonus
