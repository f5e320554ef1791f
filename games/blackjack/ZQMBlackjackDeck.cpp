/*
 * Fills a new deck's `m_deck` with six runs of card numbers for 312 cards, and with the base
 * class's template for another count.
 */
#include "games/blackjack/ZQMBlackjackDeck.h"

namespace ZQ::Game::Blackjack {

std::shared_ptr<ZQMCardDeck> ZQMBlackjackDeck::deckBlackjack(std::int32_t count) {
    auto deck = std::make_shared<ZQMBlackjackDeck>();
    if (count == 312)
        deck->setDeck312();
    else
        deck->m_deck = ZQMCardDeck::deck(count)->m_deck;
    return deck;
}

void ZQMBlackjackDeck::setDeck312() {
    constexpr std::int32_t decks = 6, cards = 52;
    std::vector<std::int32_t> numbers;
    // Index 51 gives card 52, and index 52 starts over with card 1.
    for (std::int32_t i = 0; i < decks * cards; ++i) numbers.push_back(i % cards + 1);
    m_deck = createDeckWithArray(numbers, decks * cards);
}

}  // namespace ZQ::Game::Blackjack
