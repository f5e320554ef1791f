/*
 * Registers the parts a seat is put together from and defines how the glow and the clock draw
 * themselves. The seat clones these parts and then drives them: it picks a colour and a look for
 * each glow, and gives the clock its full and remaining time. The score and base parts only hold
 * widgets, which the seat reads and changes directly.
 */
#include "game/table/ZQVGamePlaceParts.h"

#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "game/table/ZQVGameUser.h"

// A colour has two sprites, a Shine one and a Lamp one, and show() takes them as a pair. A new
// colour needs both.
static const auto shine = engine::Class<ZQVGamePlaceShine>("ZQVGamePlaceShine")
                              .base<ZQVObject>()
                              .field("m_shine", &ZQVGamePlaceShine::m_shine)
                              .field("m_shineActive", &ZQVGamePlaceShine::m_shineActive)
                              .field("m_active", &ZQVGamePlaceShine::m_active)
                              .field("m_activeActive", &ZQVGamePlaceShine::m_activeActive)
                              .field("m_lamp", &ZQVGamePlaceShine::m_lamp)
                              .field("ShineGreen", &ZQVGamePlaceShine::ShineGreen)
                              .field("ShineRed", &ZQVGamePlaceShine::ShineRed)
                              .field("ShineYellow", &ZQVGamePlaceShine::ShineYellow)
                              .field("ShineBlue", &ZQVGamePlaceShine::ShineBlue)
                              .field("ShineWhite", &ZQVGamePlaceShine::ShineWhite)
                              .field("LampGreen", &ZQVGamePlaceShine::LampGreen)
                              .field("LampRed", &ZQVGamePlaceShine::LampRed)
                              .field("LampYellow", &ZQVGamePlaceShine::LampYellow)
                              .field("LampBlue", &ZQVGamePlaceShine::LampBlue)
                              .field("LampWhite", &ZQVGamePlaceShine::LampWhite);
// m_colorImage is optional because updateView() has two ways to draw the bar: it fills this image
// if there is one, and otherwise resizes m_color within m_back.
static const auto timer = engine::Class<ZQVGamePlaceTimer>("ZQVGamePlaceTimer")
                              .base<ZQVObject>()
                              .field("m_back", &ZQVGamePlaceTimer::m_back)
                              .field("m_color", &ZQVGamePlaceTimer::m_color)
                              .optional("m_colorImage", &ZQVGamePlaceTimer::m_colorImage)
                              .inSomeTemplate("m_label", &ZQVGamePlaceTimer::m_label);
// The labels are told apart by number only: ZQVGamePlace::onAwake takes the first for the game
// score, the second for the round score and the third for the order. Swapping them here swaps what
// the player reads.
static const auto score = engine::Class<ZQVGamePlaceScore>("ZQVGamePlaceScore")
                              .base<ZQVObject>()
                              .field("m_back", &ZQVGamePlaceScore::m_back)
                              .field("m_color1", &ZQVGamePlaceScore::m_color1)
                              .field("m_color2", &ZQVGamePlaceScore::m_color2)
                              .field("m_color3", &ZQVGamePlaceScore::m_color3)
                              .inSomeTemplate("m_label1", &ZQVGamePlaceScore::m_label1)
                              .inSomeTemplate("m_label2", &ZQVGamePlaceScore::m_label2)
                              .inSomeTemplate("m_label3", &ZQVGamePlaceScore::m_label3);
static const auto casino = engine::Class<ZQVCasinoGamePlace>("ZQVCasinoGamePlace");
// Without m_own the seat is not marked as the player's own, and the nick keeps its colour too.
static const auto base = engine::Class<ZQVGamePlaceBase>("ZQ::Game::Common::Place::ZQVGamePlaceBase")
                             .field("m_user", &ZQVGamePlaceBase::m_user)
                             .field("m_joinButton", &ZQVGamePlaceBase::m_joinButton)
                             .field("m_joinNoButton", &ZQVGamePlaceBase::m_joinNoButton)
                             .field("m_avatarFrame", &ZQVGamePlaceBase::m_avatarFrame)
                             .optional("m_own", &ZQVGamePlaceBase::m_own);
// m_buttonEmpty decides whether the part counts at all: without it the seat ignores the other
// buttons as well. The colour buttons are optional, and each is connected only if present.
static const auto baseMy = engine::Class<ZQVGamePlaceBaseMy>("ZQ::Game::Common::Place::ZQVGamePlaceBaseMy")
                               .base<ZQVGamePlaceBase>()
                               .inSomeTemplate("m_buttonEmpty", &ZQVGamePlaceBaseMy::m_buttonEmpty)
                               .optional("m_buttonRocket", &ZQVGamePlaceBaseMy::m_buttonRocket)
                               .optional("m_buttonWhite", &ZQVGamePlaceBaseMy::m_buttonWhite)
                               .optional("m_buttonRed", &ZQVGamePlaceBaseMy::m_buttonRed)
                               .optional("m_buttonYellow", &ZQVGamePlaceBaseMy::m_buttonYellow)
                               .optional("m_buttonGreen", &ZQVGamePlaceBaseMy::m_buttonGreen)
                               .optional("m_buttonBlue", &ZQVGamePlaceBaseMy::m_buttonBlue)
                               .inSomeTemplate("m_buttonBack", &ZQVGamePlaceBaseMy::m_buttonBack)
                               .inSomeTemplate("m_buttonEmptyLabel", &ZQVGamePlaceBaseMy::m_buttonEmptyLabel)
                               .optional("m_buttonRocketLabel", &ZQVGamePlaceBaseMy::m_buttonRocketLabel)
                               .optional("m_buttonWhiteLabel", &ZQVGamePlaceBaseMy::m_buttonWhiteLabel)
                               .optional("m_buttonRedLabel", &ZQVGamePlaceBaseMy::m_buttonRedLabel)
                               .optional("m_buttonYellowLabel", &ZQVGamePlaceBaseMy::m_buttonYellowLabel)
                               .optional("m_buttonGreenLabel", &ZQVGamePlaceBaseMy::m_buttonGreenLabel)
                               .optional("m_buttonBlueLabel", &ZQVGamePlaceBaseMy::m_buttonBlueLabel);

// The two glow images take the first sprite; the two active images and the lamp share the second.
// Images that are not set are skipped.
void ZQVGamePlaceShine::show(const engine::SpritePtr& shine, const engine::SpritePtr& lamp) {
    for (auto* image : {m_shine.get(), m_shineActive.get()})
        if (image) image->setOverrideSprite(shine);
    for (auto* image : {m_active.get(), m_activeActive.get(), m_lamp.get()})
        if (image) image->setOverrideSprite(lamp);
}

// The plain pair and the Active pair switch separately: true and false show the plain glow, false
// and true the active one, and two false values hide both. m_lamp is not touched and stays as it
// was.
void ZQVGamePlaceShine::setState(bool shine, bool active) {
    for (auto* image : {m_shine.get(), m_active.get()}) engine::setActive(image, shine);
    for (auto* image : {m_shineActive.get(), m_activeActive.get()}) engine::setActive(image, active);
}

void ZQVGamePlaceTimer::updateView() {
    // Guards the division below. Without a full time the bar keeps its last length, and only the
    // text and visibility change.
    if (m_initialTime > 0) {
        // Both values are cast because whole-number division would turn 30 of 60 into 0 instead of
        // 0.5.
        const float left = static_cast<float>(m_currentTime) / static_cast<float>(m_initialTime);
        if (m_colorImage) {
            m_colorImage->setFillAmount(left);
        } else if (m_color && m_back) {
            auto& bar = m_color->transform();
            // Moves the right edge in by the share of time used up: with a back 200 wide and half
            // the time left, the offset is 200 * (0.5 - 1) = -100. At full time it is 0.
            bar.setOffsets(bar.offsetMin(), {m_back->transform().width() * (left - 1), 0});
        }
    }
    // Minutes are not split into hours: 125 gives 02:05, and 3725 gives 62:05.
    engine::setText(m_label, fmt::format("{:02}:{:02}", m_currentTime / 60, m_currentTime % 60));
    // At zero or below, the bar and the text disappear while m_back stays, so a negative time is
    // never seen.
    engine::setActive(m_color.get(), m_currentTime > 0);
    engine::setActive(m_label.get(), m_currentTime > 0);
}

// Redraws at once on each call, also for a clock that is hidden at the moment, so it is up to date
// when it appears.
void ZQVGamePlaceTimer::setCurrentTime(std::int32_t time) {
    m_currentTime = time;
    updateView();
}
