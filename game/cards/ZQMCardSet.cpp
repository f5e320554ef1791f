/*
 * Moves several cards as one step: the models first, then their views, after which the set is
 * empty. m_destinations maps a card's number to the position wanted for it; a card without an
 * entry goes to the end of the pile.
 */
#include "game/cards/ZQMCardSet.h"

#include "game/cards/ZQVCard.h"
#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Card {

ZQMCardSetPtr ZQMCardSet::set(const std::string& cards) {
    auto set = std::make_shared<ZQMCardSet>();
    set->fromString(cards);
    return set;
}

void ZQMCardSet::cardSet(const ZQMCardPtr& card, std::int32_t pos) {
    cardAdd(card);
    m_destinations.try_emplace(card->m_id(), pos);
}

void ZQMCardSet::cardDel(const ZQMCardPtr& card) {
    ZQMCardContainer::cardDel(card);
    m_destinations.erase(card->m_id());
}

std::int32_t ZQMCardSet::destination(const ZQMCard& card) const {
    const auto own = m_destinations.find(card.m_id());
    return own == m_destinations.end() ? ZQMCard::atEnd : own->second;
}

std::int32_t ZQMCardSet::position(const ZQMCardPtr& card) const {
    if (const std::int32_t own = destination(*card); own != ZQMCard::atEnd) return own;
    const auto pile = card->location();
    return pile ? pile->cardPos(card) : -1;
}

void ZQMCardSet::move(const Pile& to, float delay) {
    if (!m_cards.empty()) move(m_cards.front()->location(), to, delay);
}

void ZQMCardSet::move(const Pile& from, const Pile& to, float delay) {
    auto* source = from ? from->m_view.get() : nullptr;
    // The delay is set before the models move, because a deck's view uses it as soon as a drawn
    // card is reported to it.
    if (source) source->setDelay(delay);
    // position() looks up a card without a destination in its new pile, so all models have to be
    // there before the views are placed.
    for (const auto& card : m_cards) card->instantMove(from, to, destination(*card), *this);
    // The views follow now, so that each pile is laid out only once.
    auto* target = m_shown ? to->m_view.get() : nullptr;
    if (target) target->setDelay(delay);
    for (const auto& card : m_cards) {
        if (!card->m_view) continue;
        if (source) source->removeCard(card->m_view);
        if (target) target->placeCard(card->m_view, position(card));
    }
    if (target) target->displayCards(delay);
    if (source) source->displayCards(delay);
    destroy();
}

void ZQMCardSet::destroy() {
    m_cards.clear();
    m_destinations.clear();
    m_shown = false;
}

}  // namespace ZQ::Game::Common::Card
