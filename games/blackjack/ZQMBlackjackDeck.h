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

/// A coin that one bets with, as a server may describe it.
struct ZQMBlackjackCoin {
    explicit ZQMBlackjackCoin(const ZQData& data);
    std::string m_code;
    std::int32_t m_id, m_price, m_count;
};

/// A field that one bets on, the same.
struct ZQMBlackjackPosition {
    explicit ZQMBlackjackPosition(const ZQDataPtr& data);
    ZQDataPtr m_data;
    std::string m_code;
    std::int32_t m_id;
    std::vector<std::int32_t> m_cells;
    std::int32_t m_pay, m_min, m_max;
};

}  // namespace ZQ::Game::Blackjack
