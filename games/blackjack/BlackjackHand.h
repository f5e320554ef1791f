#pragma once
#include "game/cards/ZQVCardHandLine.h"

namespace ZQ::Game::Blackjack {

/// A hand at a blackjack table. Its cards are as large as its rectangle allows, and lie at the rectangle's lower edge:
/// in a row, or in a narrow rectangle like stairs that lead down to the right.
class BlackjackHand : public ZQVCardHandLine {
public:
    /// Creates the hand in `rectangle`, whose child "card" it makes as large as one of its cards. `player` is null for
    /// the dealer's hand.
    static BlackjackHand* hand(const Model& model, ZQ::Game::Common::ZQVGame& game, engine::Object& rectangle,
                               ZQ::Game::Common::Place::ZQVGamePlace* player);
    /// The width of each card if `count` of them lie in a rectangle of this size.
    static float cardWidth(engine::Vec2 room, std::size_t count);

protected:
    void placeCards(const std::vector<ZQVCard*>& cards) override;
    void engineResized() override;

private:
    engine::Vec2 laid_{0};  // the rectangle's size when the cards were laid out
};

}  // namespace ZQ::Game::Blackjack
