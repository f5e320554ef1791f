#pragma once
#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Place {
class ZQVGamePlace;
}

namespace ZQ::Game::Common::Card {

/// A hand on the table: mirrors its model's cards, takes new ones in and lays them all out. Derived classes decide how.
class ZQVCardHand : public ZQVCardCollection {
public:
    using Model = std::shared_ptr<ZQMCardHand>;

    void placeCard(ZQVCard* card, std::int32_t pos) override;
    void removeCard(ZQVCard* card) override;
    /// After `delay` seconds, takes in the cards that the hand has now. Cards that are added later have a delay of
    /// their own.
    void displayCards(float delay) override;
    /// Creates the missing views and lays all cards out.
    void restore() override;
    void destroy() override { cleanImmediate(); }
    /// Lays out the cards that have already arrived, after the hand's place has changed; with `atOnce` without an
    /// animation.
    void layAnew(bool atOnce);

    /// The seat of the player who holds the hand. Null for a dealer's hand.
    engine::WeakRef<Place::ZQVGamePlace> m_player;
    /// Whether the cards show their faces.
    bool m_allowsUserInteraction = false;

protected:
    virtual void placeCards(const std::vector<ZQVCard*>& cards) = 0;
    /// Puts the hand into a rectangle of the table, whose child "card" gives the size of a card.
    void settleIn(engine::Object& rectangle, ZQVGame& game, Place::ZQVGamePlace* player, const Model& model);

private:
    void takeIn(const Views& come);
};

/// Base of rows and columns: cards one after the other in lanes, each a little over the one before.
class ZQVCardHandLanes : public ZQVCardHand {
public:
    /// `m_straight`: whether cards lie straight. `m_groupSuits`: whether there is a gap between suits.
    /// `m_avatarTopmost`: whether the player is drawn above their cards.
    bool m_straight = false, m_groupSuits = false, m_avatarTopmost = false;
    /// The middle of the cards in a lane, in units from the lane's beginning. At 0 the cards start at the beginning.
    std::int32_t m_centerOffset = 0;
    /// The widest and the smallest step from card to card, in percent of a card's length along the lane; 0 for the
    /// usual ones. Rows don't use `m_minOffset`.
    std::int32_t m_maxOffset = 0, m_minOffset = 0;

protected:
    struct Lanes {
        std::int32_t cards;         // the number of cards in one lane
        std::int32_t length, room;  // a card's length along the lane; the lane's length without one card
        std::int32_t least, most;   // the smallest and the widest step from card to card
        bool backwards;             // lanes begin at the far end
        float angle;                // of cards that lie straight, in degrees
        std::function<engine::Vec2(std::int32_t lane, std::int32_t along)> at;
    };
    void lay(const std::vector<ZQVCard*>& cards, const Lanes& lanes);
    /// Moves the card to `target`, or puts it there at once, and makes it as large as the table's cards.
    void put(ZQVCard& card, engine::Vec2 target, float angle);
    /// The sides of a card at this table, in whole units.
    std::int32_t longSide() const { return static_cast<std::int32_t>(std::max(pieceSize().x, pieceSize().y)); }
    std::int32_t shortSide() const { return static_cast<std::int32_t>(std::min(pieceSize().x, pieceSize().y)); }

private:
    std::int32_t step(const std::vector<ZQVCard*>& cards, const Lanes& lanes) const;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardHand;
