/*
 * Keeps the other cards in place when one leaves, by putting a gap where it was. Adding or setting
 * a card pads the last position with gaps until it is complete.
 */
#include "game/cards/ZQMCardField.h"

#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Card {

std::shared_ptr<ZQMCardField> ZQMCardField::field(const std::string& cards, std::int32_t rows) {
    auto field = std::make_shared<ZQMCardField>();
    field->m_rows = rows;
    field->fromString(cards);
    return field;
}

void ZQMCardField::fill(std::int32_t size) {
    m_cards.clear();
    for (std::int32_t i = 0; i < size; ++i) m_cards.push_back(ZQMCard::gap());
    if (m_view) m_view->restore();
}

// With two rows and three entries, one gap is added. rows() is at least 1, so the remainder never
// divides by zero.
void ZQMCardField::fillUp() {
    while (cardCount() % rows()) m_cards.push_back(ZQMCard::gap());
}

void ZQMCardField::cardAdd(const ZQMCardPtr& card) {
    ZQMCardCollection::cardAdd(card);
    fillUp();
}

void ZQMCardField::cardSet(const ZQMCardPtr& card, std::int32_t pos) {
    ZQMCardCollection::cardSet(card, pos);
    fillUp();
}

void ZQMCardField::cardDel(const ZQMCardPtr& card) {
    std::replace(m_cards.begin(), m_cards.end(), card, ZQMCard::gap());
    // Gaps alone hold no place worth keeping.
    if (cardCountNoGap() == 0) m_cards.clear();
}

}  // namespace ZQ::Game::Common::Card
