#pragma once
#include "game/cards/ZQVCardHand.h"

namespace ZQ::Game::Blackjack {

/// A hand at a blackjack table. Its cards are as large as its rectangle allows, and lie at the rectangle's lower edge:
/// in a row, or in more rows if there are many. In a narrow rectangle they lie like stairs that lead down to the right.
class BlackjackHand : public ZQ::Game::Common::Card::ZQVCardHandLanes {
public:
    /// Creates the hand in `rectangle`, whose child "card" it makes as large as one of its cards. `player` is null for
    /// the dealer's hand.
    static BlackjackHand* hand(const Model& model, ZQ::Game::Common::ZQVGame& game, engine::Object& rectangle,
                               ZQ::Game::Common::Place::ZQVGamePlace* player);
    /// The width of each card if `count` of them lie in a rectangle of this size.
    static float cardWidth(engine::Vec2 room, std::int32_t count) { return rows(room, count).width; }

protected:
    void placeCards(const std::vector<ZQVCard*>& cards) override;
    void engineResized() override;

private:
    struct Rows {
        std::int32_t count, cards;  // `cards` are those of a full row
        float width;                // of each card
    };
    static Rows rows(engine::Vec2 room, std::int32_t count);

    engine::Vec2 laid_{0};  // the rectangle's size when the cards were laid out
};

}  // namespace ZQ::Game::Blackjack
