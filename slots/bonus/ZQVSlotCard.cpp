/*
 * Shows a playing card for a numeric id and turns it face up, even if the id arrives after the
 * turn has begun. flipToFace starts the clip, and showCard sets the images and ends the wait for
 * the id. m_flip is true from the start of the clip until the clip reports its end, and m_waitId
 * until showCard gets a valid id.
 */
#include "slots/bonus/ZQVSlotCard.h"

#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"

static const auto declaration = engine::Class<ZQVSlotCard>("ZQVSlotCard")
                                    .field("m_digitalImage", &ZQVSlotCard::m_digitalImage)
                                    .field("m_suitImage", &ZQVSlotCard::m_suitImage)
                                    .field("m_suitSmallImage", &ZQVSlotCard::m_suitSmallImage)
                                    .field("m_picImage", &ZQVSlotCard::m_picImage)
                                    .field("m_figureImage", &ZQVSlotCard::m_figureImage)
                                    .field("m_backsideImage", &ZQVSlotCard::m_backsideImage)
                                    .field("m_jokerImage", &ZQVSlotCard::m_jokerImage)
                                    .field("m_digitalBlack", &ZQVSlotCard::m_digitalBlack)
                                    .field("m_digitalRed", &ZQVSlotCard::m_digitalRed)
                                    .field("m_picBlack", &ZQVSlotCard::m_picBlack)
                                    .field("m_picRed", &ZQVSlotCard::m_picRed)
                                    .field("m_suits", &ZQVSlotCard::m_suits)
                                    .field("m_figures", &ZQVSlotCard::m_figures)
                                    .operation("onFlipToFaceMidpoint", &ZQVSlotCard::onFlipToFaceMidpoint)
                                    .operation("onFlipToFaceEnd", &ZQVSlotCard::onFlipToFaceEnd);

static constexpr const char* turn = "card_back_to_face";

// Leaves the image as it is if the index is out of range. A joker, for example, has the suit index
// 4, which lies past a list of four suits.
static void show(engine::Image& image, const ZQVSlotCard::Sprites& sprites, std::int32_t index) {
    if (index >= 0 && index < std::ssize(sprites)) image.setSprite(sprites[static_cast<std::size_t>(index)]);
}

engine::Animator* ZQVSlotCard::animator() const {
    return get<engine::Animator>();
}

// Ids outside 0 to 54 change nothing. From 1 on, each suit takes 13 ids: 37 gives the suit 36 / 13
// + 1 = 3, diamonds, and the value 36 % 13 + 2 = 12, the queen.
void ZQVSlotCard::showCard(std::int32_t id) {
    if (id < 0 || id > 54) return;
    object().setActive(true);
    // A card that is not turning stops its animator. One that turns without waiting for its id
    // keeps turning while the images change.
    if (auto* anim = animator(); anim && !m_flip)
        anim->stop();
    else if (anim && m_waitId)
        // Skips the rest of the first half, as the result of the guess is shown at the same time.
        anim->play(turn, 0.5);
    m_waitId = false;
    m_id = id;
    m_suit = id ? static_cast<CardSuit>((id - 1) / 13 + 1) : CardSuitNone;
    m_value = id ? static_cast<CardValue>((id - 1) % 13 + 2) : CardValueNone;
    m_backsideImage->object().setActive(id == 0);
    m_jokerImage->object().setActive(m_suit == CardSuitJoker);
    if (id == 0) return;
    const bool black = id < 27;
    show(*m_digitalImage, black ? m_digitalBlack : m_digitalRed, m_value - 2);
    show(*m_picImage, black ? m_picBlack : m_picRed, m_value - 2);
    show(*m_suitImage, m_suits, m_suit - 1);
    show(*m_suitSmallImage, m_suits, m_suit - 1);
    const bool figure = m_value >= CardValueJ && m_value <= CardValueK;
    m_figureImage->object().setActive(figure);
    m_suitImage->object().setActive(!figure);
    // Each suit has three pictures in a row, so the queen of diamonds is at (3 - 1) * 3 + 12 - 11
    // = 7.
    if (figure) show(*m_figureImage, m_figures, (m_suit - 1) * 3 + m_value - CardValueJ);
}

void ZQVSlotCard::flipToFace(bool waitId) {
    m_waitId = waitId;
    m_flip = true;
    if (auto* anim = animator()) anim->play(turn);
}

// As long as the id is awaited, this sets the clip back to its middle, which keeps the card
// half-turned. After showCard has cleared m_waitId, the clip runs on to its end.
void ZQVSlotCard::onFlipToFaceMidpoint() {
    if (auto* anim = animator(); anim && m_waitId) anim->play(turn, 0.5);
}

void ZQVSlotCard::onFlipToFaceEnd() {
    m_flip = false;
    if (auto* anim = animator()) anim->stop();
}
