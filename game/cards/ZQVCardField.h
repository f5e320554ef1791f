#pragma once
#include "game/cards/ZQMCardField.h"
#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Card {

/// The cards between the players: columns in the middle of the field. A view without a card, put there by the game,
/// marks a place that a card may go to.
class ZQVCardField : public ZQVCardCollection {
public:
    using Pieces = std::vector<ZQVCard*>;
    /// A `resizeType`: all columns are squeezed into the width. Otherwise those that don't fit lie over the first.
    static constexpr std::int32_t oneGroup = 1;

    /// Creates the field at the table's object called `name`.
    static ZQVCardField* field(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game, const std::string& name,
                               std::int32_t resizeType = 0);

    void restore() override;
    void placeCard(ZQVCard* card, std::int32_t pos) override;
    void removeCard(ZQVCard* card) override;
    void displayCards(float delay) override;
    void destroy() override;
    /// Called when the first card that a layout moves has reached its place.
    virtual void arrange(const Views& cards) {}

    std::int32_t m_rows = 1, m_resizeType = 0;
    /// Whether cards lie straight. Otherwise each is tilted a little.
    bool m_straight = false;
    /// The places that a card may go to.
    Views m_availCards;
    PileView::Pieces places() const override { return plain(m_availCards); }
    void clearPlaces() override { m_availCards.clear(); }
    /// If cards are tilted, free places take the angle of this object.
    engine::WeakRef<engine::Object> m_rotationTemplate;

protected:
    void settleField(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game, const std::string& name,
                     std::int32_t resizeType);
    /// `pieces` are in the field's order, null for a gap.
    virtual void placeCards(const Pieces& pieces);
    void put(ZQVCard& card, engine::Vec2 target);

private:
    void dropPlaces();
    void show(const Views& pieces);

    bool moved_ = false;  // whether this layout has moved a card
};

/// For games in which everybody plays one card a round: it lies in front of the seat that played it.
class ZQVCardFieldRound : public ZQVCardField {
public:
    static ZQVCardFieldRound* field(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game, const std::string& name,
                                    std::int32_t resizeType = 0);
    void setDirection();

    /// The spots "card (1)" to "card (4)" of the template.
    std::vector<engine::WeakRef<engine::Object>> m_placers;
    /// For each seat, the index of its spot in `m_placers`.
    std::vector<std::size_t> m_directionsPlacers;

protected:
    void placeCards(const Pieces& pieces) override;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardField;
using ZQ::Game::Common::Card::ZQVCardFieldRound;
