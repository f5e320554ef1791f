#pragma once
#include "game/cards/ZQMCardDeck.h"

namespace ZQ::Game::Blackjack {

/// A deck that may be a shoe of six decks.
class ZQMBlackjackDeck : public ZQMCardDeck {
public:
    /// An empty deck with the template of `count` cards: 312 for a shoe, or as for ZQMCardDeck.
    static std::shared_ptr<ZQMCardDeck> deckBlackjack(std::int32_t count);
    void setDeck312();
};

}  // namespace ZQ::Game::Blackjack
