/*
 * Ties a pile's view to its table and model, empties it, and switches properties of its cards.
 * attachToTable() comes first, as it supplies the owner, the card prefab and the slot that derived
 * views work with. The property methods differ only in the small function that they hand to
 * look(), which passes it on to change() with the chosen cards.
 */
#include "game/cards/ZQVCardCollection.h"

#include "engine/Class.h"
#include "game/cards/ZQMCardSet.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/table/ZQVGame.h"

static const auto declaration = engine::Class<ZQVCardCollection>("ZQ::Game::Common::Card::ZQVCardCollection")
                                    .base<ZQVActiveObject>()
                                    .field("m_immediate", &ZQVCardCollection::m_immediate);

namespace ZQ::Game::Common::Card {

void ZQVCardCollection::attachToTable(ZQVGame& game, const std::string& name,
                                      const std::shared_ptr<ZQMCardCollection>& model) {
    m_owner = &game;
    m_view = &spot(game, name);
    object().setParent(m_view);
    m_cardTemplate = m_view->child("card");
    m_cardPrefab = ZQVCardSpriteStorage::current()->CardPrefab;
    m_model = model;
    // Through this link the model finds its view, so it is set last, when the view is ready to be
    // called.
    model->m_view = this;
}

void ZQVCardCollection::clean() {
    // The list is emptied before the loop, so nothing that fade() sets off can alter it during the
    // iteration. Entries whose view is gone are skipped.
    const Views cards = std::exchange(m_cards, {});
    for (const auto& card : cards)
        if (card) fade(*card);
}

void ZQVCardCollection::cleanImmediate() {
    const Views cards = std::exchange(m_cards, {});
    for (const auto& card : cards)
        if (card) remove(*card);
}

// An empty set isn't the same as null: it selects no card, so with `modify` every card gets the
// opposite.
void ZQVCardCollection::look(Property property, const ZQMCardSetPtr& cards, bool on, bool modify, float delay) {
    change(property, cards ? &cards->m_cards : nullptr, on, modify, delay);
}

void ZQVCardCollection::cardsPropertyActive(const ZQMCardSetPtr& cards, bool on, bool modify, float delay) {
    look([](PieceView& card, bool set) { card.m_active = set; }, cards, on, modify, delay);
}
void ZQVCardCollection::cardsPropertyHighlighted(const ZQMCardSetPtr& cards, bool on, bool modify, float delay) {
    // The cast is unchecked and relies on pieces() listing only ZQVCard views, as it does from
    // m_cards.
    look([](PieceView& card, bool set) { static_cast<ZQVCard&>(card).highlighted(set); }, cards, on, modify, delay);
}
void ZQVCardCollection::cardsPropertyShadowed(const ZQMCardSetPtr& cards, bool on, bool modify, float delay) {
    look([](PieceView& card, bool set) { static_cast<ZQVCard&>(card).shadowed(set); }, cards, on, modify, delay);
}
void ZQVCardCollection::cardsPropertyDisclosed(const ZQMCardSetPtr& cards, bool on, bool modify, float delay) {
    look([](PieceView& card, bool set) { static_cast<ZQVCard&>(card).disclosed(set); }, cards, on, modify, delay);
}
void ZQVCardCollection::cardsPropertyFreezed(const ZQMCardSetPtr& cards, bool on, bool modify, float delay) {
    look([](PieceView& card, bool set) { card.freezed = set; }, cards, on, modify, delay);
}

}  // namespace ZQ::Game::Common::Card
