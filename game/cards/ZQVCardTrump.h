#pragma once
#include "game/cards/ZQVCard.h"

namespace ZQ::Game::Common::Card {

/// The card beside the deck that shows the trump. Its view is updated when the suit changes.
class ZQMCardTrump : public ZQMCard {
public:
    static std::shared_ptr<ZQMCardTrump> trump(std::int32_t cid = 0);
    void onSetSuit() override;
};

/// Shows the trump's card, the suit's icon, or both, as large as the places for them.
class ZQVCardTrump : public ZQVCard {
public:
    struct Places {
        /// Names of objects below the parent; empty for none.
        std::string card, suit;
    };
    /// `parent` is a table or a seat.
    static ZQVCardTrump* trump(const std::shared_ptr<ZQMCardTrump>& model, ZQVGameObject& parent, const Places& places,
                               bool showCard, bool showSuit, bool rotated = true);

    void onStart() override;
    void clear() override { update(); }
    void update();
    void showSuit();
    /// Shows the icon alone, and leaves its place and size as they are.
    void showSuit2();
    void setSuit(ZQCardSuit suit);

    engine::WeakRef<engine::Object> cardView, suitView;
    engine::WeakRef<engine::Object> suit_spade, suit_club, suit_diamond, suit_heart, suit_ace;
    engine::WeakRef<engine::Object> m_templateCard, m_templateSuit;
    bool m_showCard = false, m_showSuit = false;
    /// Whether the card lies across if it is shown without the icon.
    bool m_rotated = true;

private:
    void showCard();
    void showIcon();
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQMCardTrump;
using ZQ::Game::Common::Card::ZQVCardTrump;
