#include "games/blackjack/ZQMBlackjackDeck.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"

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
    for (std::int32_t i = 0; i < decks * cards; ++i) numbers.push_back(i % cards + 1);
    m_deck = createDeckWithArray(numbers, decks * cards);
}

ZQMBlackjackCoin::ZQMBlackjackCoin(const ZQData& data)
    : m_code(data.attr("code").value_or("")),
      m_id(data.attrInt("id")),
      m_price(data.attrInt("price")),
      m_count(data.attrInt("count")) {}

ZQMBlackjackPosition::ZQMBlackjackPosition(const ZQDataPtr& data)
    : m_data(data),
      m_code(data->attr("code").value_or("")),
      m_id(data->attrInt("id")),
      m_cells(ZQCommon::arrayToListInt(ZQCommon::stringToArray(data->attr("cells").value_or(""), ","))),
      m_pay(data->attrInt("pay")),
      m_min(data->attrInt("min")),
      m_max(data->attrInt("max")) {}

}  // namespace ZQ::Game::Blackjack
