#pragma once
#include "game/cards/ZQMCardCollection.h"
#include "game/cards/ZQVCard.h"

namespace ZQ::Game::Common::Card {

class ZQMCardSet;

/// Base of all views of piles of cards: lists their cards' views, and switches properties of all or some of them, also
/// after a delay. Derived classes lay the cards out.
class ZQVCardCollection : public PileView {
public:
    using Views = std::vector<engine::WeakRef<ZQVCard>>;

    // When a card moves, the pile that it leaves and the one that it goes to are called: setDelay() passes the delay in
    // seconds, removeCard() or placeCard() the card, and displayCards() asks to lay the pile out anew.
    virtual void setDelay(float delay) {}
    virtual void placeCard(ZQVCard* card, std::int32_t pos) {}
    virtual void removeCard(ZQVCard* card) {}
    virtual void displayCards(float delay) {}

    virtual void destroy() {}
    /// The cards fade away; with cleanImmediate() they are gone at once.
    virtual void clean();
    virtual void cleanImmediate();
    Pieces pieces() const override { return plain(m_cards); }
    engine::Object& slot() const override { return m_cardTemplate ? *m_cardTemplate : object(); }

    // Switch a property of the given cards, or of all if `cards` is null. With `modify` all other cards get the
    // opposite.
    void cardsPropertyActive(const ZQMCardSetPtr& cards, bool on, bool modify = false, float delay = 0);
    virtual void cardsPropertyHighlighted(const ZQMCardSetPtr& cards, bool on, bool modify = false, float delay = 0);
    void cardsPropertyShadowed(const ZQMCardSetPtr& cards, bool on, bool modify = false, float delay = 0);
    void cardsPropertyDisclosed(const ZQMCardSetPtr& cards, bool on, bool modify = false, float delay = 0);
    void cardsPropertyFreezed(const ZQMCardSetPtr& cards, bool on, bool modify = false, float delay = 0);

    ZQVCard::Prefab m_cardPrefab;
    engine::WeakRef<engine::Object> m_cardTemplate;
    std::shared_ptr<ZQMCardCollection> m_model;
    Views m_cards;

protected:
    /// Puts the pile below the table's object called `name`, whose child "card" is the place of one card.
    void attachToTable(ZQVGame& game, const std::string& name, const std::shared_ptr<ZQMCardCollection>& model);

private:
    void look(Property property, const ZQMCardSetPtr& cards, bool on, bool modify, float delay);
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardCollection;
