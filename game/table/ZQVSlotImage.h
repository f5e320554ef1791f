#pragma once
#include "engine/Image.h"

namespace ZQ::Game::Common {

/// An image that fades over to its next sprite.
class FadingImage : public engine::Image {
public:
    /// Fades to `sprite`. A sprite that is still fading in is dropped at once.
    void gotoSprite(engine::SpritePtr sprite, float seconds);

protected:
    void engineUpdate() override;

private:
    engine::WeakRef<engine::Image> m_next;  // the next sprite, which fades in over this one
    float m_time = 0;
};

}  // namespace ZQ::Game::Common

namespace ZQ::Game::Blackjack::Common {
class ZQVBlackjackImage : public ZQ::Game::Common::FadingImage {};
}  // namespace ZQ::Game::Blackjack::Common

namespace ZQ::Game::Roulette::Common {
class ZQVRouletteImage : public ZQ::Game::Common::FadingImage {};
}  // namespace ZQ::Game::Roulette::Common

namespace ZQ::Slot::Common {
class ZQVSlotImage : public ZQ::Game::Common::FadingImage {};
}  // namespace ZQ::Slot::Common
