/*
 * Derives a card's suit and value from its number and carries the card between piles. The models
 * change at once and the views are told afterwards: move() does that itself, while instantMove()
 * leaves it to the set.
 */
#include "game/cards/ZQMCard.h"

#include "core/ZQCommon.h"
#include "game/cards/ZQMCardSet.h"
#include "game/cards/ZQVCard.h"
#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Card {

ZQMCardPtr ZQMCard::card(std::int32_t cid) {
    auto card = std::make_shared<ZQMCard>();
    card->m_id(cid);
    return card;
}

ZQMCardPtr ZQMCard::gap() {
    auto gap = card();
    gap->m_gap = true;
    return gap;
}

ZQMCards ZQMCard::cards(const std::string& str) {
    ZQMCards cards;
    for (const std::string& number : ZQCommon::stringToArray(str, ","))
        cards.push_back(card(ZQCommon::stringToInt(number)));
    return cards;
}

// Number 14 gives suit 13 / 13 + 1 = 2, clubs, and value 13 % 13 + 2 = 2; number 52 gives hearts
// and 14, the ace. The jokers 53 and 54 come out as suit 5 with values 2 and 3. onSetSuit() runs
// before the new value is stored.
void ZQMCard::m_id(std::int32_t cid) {
    number_ = cid;
    suit_ = static_cast<ZQCardSuit>(cid <= 0 ? 0 : (cid - 1) / piecesInSuit + 1);
    onSetSuit();
    value_ = cid <= 0 ? 0 : (cid - 1) % piecesInSuit + 2;
    if (m_view) m_view->disclosed(cid == 0);
}

void ZQMCard::m_suit(ZQCardSuit suit) {
    suit_ = suit;
    onSetSuit();
}

void ZQMCard::clean() {
    m_id(0);
    if (m_view) m_view->clear();
}

void ZQMCard::setValuesOrder(const std::string& order) {
    g_valuesOrder.clear();
    for (std::string value : ZQCommon::stringToArray(order, ",")) {
        // Each letter stands twice in the text, so half its index is the step from the jack: "q"
        // at index 3 gives 11 + 1 = 12.
        const std::size_t figure = value.size() == 1 ? std::string_view("JjQqKkAa").find(value[0]) : std::string::npos;
        if (figure != std::string::npos) value = std::to_string(ZQCardValueJ + static_cast<int>(figure) / 2);
        g_valuesOrder += (g_valuesOrder.empty() ? "" : ",") + value;
    }
}

void ZQMCard::move(const Pile& from, const Pile& to, int position, float delay) {
    // Keeps the card alive while the old pile lets go of it.
    const auto self = shared_from_this();
    m_location = to;
    if (from) {
        if (from->m_view) from->m_view->setDelay(delay);
        from->cardDel(self);
    }
    // Adding may sort the pile, so the card's final position is looked up only afterwards.
    position == atEnd ? to->cardAdd(self) : to->cardSet(self, position);
    // A deck makes the view only when the card is drawn, and removes it when it comes back.
    if (m_view)
        m_view->move(from ? from->m_view.get() : nullptr, to->m_view, position == atEnd ? to->cardPos(self) : position,
                     delay);
    else if (from && from->m_view)
        from->m_view->displayCards(delay);
}

void ZQMCard::instantMove(const Pile& from, const Pile& to, int position, ZQMCardSet& set) {
    const auto self = shared_from_this();
    m_location = to;
    if (from) from->cardDel(self);
    position == atEnd ? to->cardAdd(self) : to->cardSet(self, position);
    if (m_view) set.m_shown = true;
}

}  // namespace ZQ::Game::Common::Card
