#pragma once
#include "game/cards/ZQMCardDeck.h"

namespace ZQ::Game::Blackjack {

/// A deck that may be a shoe of six.
class ZQMBlackjackDeck : public ZQMCardDeck {
public:
    /// Empty, with the template for that many: 312, or as any deck.
    static std::shared_ptr<ZQMCardDeck> deckBlackjack(std::int32_t count);
    void setDeck312();
};

}  // namespace ZQ::Game::Blackjack
