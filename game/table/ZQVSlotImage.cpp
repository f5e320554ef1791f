/*
 * Fades an image over to another sprite by laying a second image on top and raising its alpha.
 * gotoSprite builds that helper, and engineUpdate drives it and finally hands its sprite to this
 * image. The old sprite's alpha isn't changed meanwhile.
 */
#include "game/table/ZQVSlotImage.h"

#include "engine/Class.h"
#include "engine/World.h"

namespace ZQ::Game::Common {

static const auto declaration = engine::Class<FadingImage>("ZQ::Game::Common::FadingImage").base<engine::Image>();
static const auto imageOfBlackjack =
    engine::Class<Blackjack::Common::ZQVBlackjackImage>("ZQ::Game::Blackjack::Common::ZQVBlackjackImage")
        .base<FadingImage>();
static const auto imageOfRoulette =
    engine::Class<Roulette::Common::ZQVRouletteImage>("ZQ::Game::Roulette::Common::ZQVRouletteImage")
        .base<FadingImage>();
static const auto imageOfSlots =
    engine::Class<ZQ::Slot::Common::ZQVSlotImage>("ZQ::Slot::Common::ZQVSlotImage").base<FadingImage>();

void FadingImage::gotoSprite(engine::SpritePtr sprite, float seconds) {
    if (m_next) m_next->object().destroy();
    auto* next = engine::Object::make(object().name() + "_next", object().parent());
    next->transform().copy(transform());
    // Directly after this image among its siblings, so the helper covers it but not the siblings
    // that follow.
    next->setSiblingIndex(object().siblingIndex() + 1);
    m_next = next->add<engine::Image>();
    m_next->mode = mode;
    m_next->keepAspect = keepAspect;
    // The helper lies over this image and must not take its touches.
    m_next->touchable = false;
    m_next->setSprite(std::move(sprite));
    m_next->setAlpha(0);
    m_time = seconds;
}

void FadingImage::engineUpdate() {
    if (!m_next) return;
    // With 0.5 seconds and frames of 0.1, alpha grows by 0.2 a frame. A time of 0 or less ends the
    // fade at the next update.
    const float alpha = m_next->color().a + (m_time > 0 ? engine::world().gameDelta() / m_time : 1);
    m_next->setAlpha(std::min(alpha, 1.f));
    if (alpha < 1) return;
    // This image takes the sprite before the helper goes, so the old one doesn't show again.
    setSprite(m_next->sprite());
    setOverrideSprite(nullptr);
    m_next->object().destroy();
    m_next = nullptr;
}

}  // namespace ZQ::Game::Common
