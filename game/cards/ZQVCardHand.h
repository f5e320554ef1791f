#pragma once
#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Place {
class ZQVGamePlace;
}

namespace ZQ::Game::Common::Card {

/// A hand on the table: mirrors its model's cards, takes new ones in and lays them all out. How, is for derived ones.
class ZQVCardHand : public ZQVCardCollection {
public:
    using Model = std::shared_ptr<ZQMCardHand>;

    void placeCard(ZQVCard* card, std::int32_t pos) override;
    void removeCard(ZQVCard* card) override;
    void displayCards(float delay) override;
    /// Makes the views that are missing and lays them out.
    void restore() override;
    void destroy() override { cleanImmediate(); }
    /// Its place has changed: the cards that have come go where they belong now, or lie there at once.
    void layAnew(bool atOnce);

    /// Whose hand it is; none for a dealer's.
    engine::WeakRef<Place::ZQVGamePlace> m_player;
    /// Its cards show their faces.
    bool m_allowsUserInteraction = false;

protected:
    virtual void placeCards(const std::vector<ZQVCard*>& cards) = 0;
    /// In a rectangle of the table, whose child "card" gives the size of one.
    void settleIn(engine::Object& rectangle, ZQVGame& game, Place::ZQVGamePlace* player, const Model& model);

private:
    void takeIn();
};

/// Cards one after the other in lanes, each a little over the one before: what rows and columns have in common.
class ZQVCardHandLanes : public ZQVCardHand {
public:
    /// No card is tilted; suits stand apart; the player is seen above his cards.
    bool m_straight = false, m_groupSuits = false, m_avatarTopmost = false;
    /// Where lanes have their middle, in units from their beginning.
    std::int32_t m_centerOffset = 0;
    /// The widest and the smallest step, in percent of a card; 0 for the usual ones.
    std::int32_t m_maxOffset = 0, m_minOffset = 0;
    /// How much of a card in a row stays in sight below the next one, in percent: where there is no room for that, all
    /// of them are smaller. 0: they keep their size.
    std::int32_t inSight = 0;

protected:
    struct Lanes {
        std::int32_t cards;         // in one
        std::int32_t length, room;  // of a card along a lane, and what is left beside one
        std::int32_t least, most;   // of a step
        bool backwards;             // from the far end
        float angle;                // of a straight card
        std::function<engine::Vec2(std::int32_t lane, std::int32_t along)> at;
    };
    void lay(const std::vector<ZQVCard*>& cards, const Lanes& lanes);
    /// A card of the table, in whole units.
    std::int32_t longSide() const { return static_cast<std::int32_t>(scale_ * std::max(pieceSize().x, pieceSize().y)); }
    std::int32_t shortSide() const {
        return static_cast<std::int32_t>(scale_ * std::min(pieceSize().x, pieceSize().y));
    }

    float scale_ = 1;  // of its cards

private:
    std::int32_t step(const std::vector<ZQVCard*>& cards, const Lanes& lanes) const;
    void put(ZQVCard& card, engine::Vec2 target, float angle);
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardHand;
