#pragma once
#include "engine/Component.h"
#include "engine/Sprite.h"

namespace engine {
class Animator;
class Image;
}  // namespace engine

/// A playing card of the double-ups. It shows its face or its back, or turns from one to the other. It can begin to
/// turn before its face is known, and then waits half-turned.
class ZQVSlotCard : public engine::Component {
public:
    enum CardSuit { CardSuitNone, CardSuitSpades, CardSuitClubs, CardSuitDiamonds, CardSuitHearts, CardSuitJoker };
    enum CardValue {
        CardValueNone,
        CardValue2 = 2,
        CardValue3,
        CardValue4,
        CardValue5,
        CardValue6,
        CardValue7,
        CardValue8,
        CardValue9,
        CardValue10,
        CardValueJ,
        CardValueQ,
        CardValueK,
        CardValueA
    };
    using Sprites = std::vector<engine::SpritePtr>;

    /// 0 is the back, 1 to 13 the spades from 2 to the ace, then clubs, diamonds and hearts; 53 and 54 are jokers.
    void showCard(std::int32_t id);
    void hideCard() { object().setActive(false); }
    void flipToFace(bool waitId);
    // Called by the clip that turns the card.
    void onFlipToFaceMidpoint();
    void onFlipToFaceEnd();

    std::int32_t m_id = 0;
    CardSuit m_suit = CardSuitNone;
    CardValue m_value = CardValueNone;
    engine::WeakRef<engine::Image> m_digitalImage, m_suitImage, m_suitSmallImage, m_picImage, m_figureImage,
        m_backsideImage, m_jokerImage;
    /// Images by rank, from the 2 on. `m_suits` is in the order of CardSuit.
    Sprites m_digitalBlack, m_digitalRed, m_picBlack, m_picRed, m_suits;
    /// Pictures of the jack, queen and king of each suit. These cards show them instead of the large suit symbol.
    Sprites m_figures;
    bool m_waitId = false, m_flip = false;

private:
    engine::Animator* animator() const;
};
