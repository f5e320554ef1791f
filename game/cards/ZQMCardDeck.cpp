/*
 * Keeps a stock in two lists: m_deck, the template made by deck(count), and m_cards, the cards now
 * in the stock. Hidden cards, template positions and plain numbers are first turned into cards and
 * then handed to fillFromArray(), so a refill reaches the view as one event. Otherwise cardAdd()
 * and cardDel() tell the view about each card that comes or goes.
 */
#include "game/cards/ZQMCardDeck.h"

#include "core/ZQData.h"
#include "game/cards/ZQVCard.h"
#include "game/cards/ZQVCardDeck.h"

namespace ZQ::Game::Common::Card {

std::shared_ptr<ZQMCardDeck> ZQMCardDeck::deck(std::int32_t count) {
    // The lowest value of each suit. Only 54 cards include the jokers.
    const std::int32_t lowest = count == 24 ? 9 : count == 36 ? 6 : 2;
    std::vector<std::int32_t> numbers;
    // With 13 cards in a suit, cid 8 has value 7 % 13 + 2 = 9, the first one kept for 24 cards:
    // six values in four suits. A count other than 24, 36 or 54 gives 52 numbers.
    for (std::int32_t cid = 1; cid <= (count == 54 ? 54 : 52); ++cid)
        if (cid > 52 || (cid - 1) % ZQMCard::piecesInSuit + 2 >= lowest) numbers.push_back(cid);
    auto deck = std::make_shared<ZQMCardDeck>();
    deck->m_deck = createDeckWithArray(numbers, static_cast<std::int32_t>(numbers.size()));
    return deck;
}

std::shared_ptr<ZQMCardDeck> ZQMCardDeck::deck(std::int32_t count, const std::string& cards) {
    auto filled = deck(count);
    filled->fromString(cards);
    return filled;
}

ZQMCards ZQMCardDeck::createDeckWithArray(const std::vector<std::int32_t>& array, std::int32_t count) {
    ZQMCards cards;
    for (std::int32_t i = 0; i < count && i < static_cast<std::int32_t>(array.size()); ++i)
        cards.push_back(ZQMCard::card(array[static_cast<std::size_t>(i)]));
    return cards;
}

void ZQMCardDeck::fillFromArray(const ZQMCards& cards) {
    const ZQMCards given = cards;  // `cards` may be m_cards
    // clear() goes past cardDel(), so no views are made for cards that are merely replaced.
    m_cards.clear();
    m_isShuffle = true;
    // shared_from_this() needs a deck that is owned by a shared_ptr, as deck() makes it.
    for (const auto& card : given) card->move(nullptr, shared_from_this());
    if (auto* view = dynamic_cast<ZQVCardDeck*>(m_view.get())) view->onShuffle();
    m_isShuffle = false;
}

void ZQMCardDeck::fill(std::int32_t size) {
    ZQMCards cards;
    while (static_cast<std::int32_t>(cards.size()) < size) cards.push_back(ZQMCard::card());
    fillFromArray(cards);
}

ZQDataPtr ZQMCardDeck::shuffleTry(const std::string& order) {
    const auto node = pieces::shuffle(pieces::numbers(m_deck), order);
    return node && shuffleCheck(node) ? node : nullptr;
}

bool ZQMCardDeck::shuffleMake(const ZQDataPtr& order) {
    const auto size = static_cast<std::int32_t>(m_deck.size());
    if (!order) return fill(size), true;
    const auto numbers = pieces::deal(pieces::numbers(m_deck), *order);
    if (numbers) fillFromArray(createDeckWithArray(*numbers, size));
    return numbers.has_value();
}

void ZQMCardDeck::fillFromNode(const ZQData& cards) {
    ZQMCards dealt;
    for (std::size_t i = 0; i < m_deck.size(); ++i)
        dealt.push_back(ZQMCard::card(cards.attrInt(fmt::format("c{}", i))));
    fillFromArray(dealt);
}

void ZQMCardDeck::cardAdd(const ZQMCardPtr& card) {
    // The card is counted before the view hears of it, because onReturnCard() reads the card count
    // to choose the backs.
    ZQMCardContainer::cardAdd(card);
    adopt(*card);
    if (auto* view = dynamic_cast<ZQVCardDeck*>(m_view.get()); view && !m_isShuffle) view->onReturnCard(card);
}

void ZQMCardDeck::cardDel(const ZQMCardPtr& card) {
    ZQMCardContainer::cardDel(card);
    if (auto* view = dynamic_cast<ZQVCardDeck*>(m_view.get())) view->onDrawCard(card);
}

}  // namespace ZQ::Game::Common::Card
