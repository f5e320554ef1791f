#pragma once
#include "core/Names.h"
#include "game/cards/ZQMCardCollection.h"

namespace ZQ::Game::Common::Card {

/// A stock of cards, made from a template of 24, 36, 52 or 54, or simply of hidden ones.
class ZQMCardDeck : public ZQMCardCollection {
public:
    /// An empty deck, with the template of `count` cards.
    static std::shared_ptr<ZQMCardDeck> deck(std::int32_t count);
    static std::shared_ptr<ZQMCardDeck> deck(std::int32_t count, const std::string& cards);
    static ZQMCards createDeckWithArray(const std::vector<std::int32_t>& array, std::int32_t count);

    /// Replace all cards by `size` hidden ones, or by the given ones.
    void fill(std::int32_t size);
    void fillFromArray(const ZQMCards& cards);
    /// Returns the template's numbers as a "ShuffleDeck" element, in the `order` of these positions or, if it is empty,
    /// at random. Null if a position isn't in the template, or if shuffleCheck() refuses the result.
    ZQDataPtr shuffleTry(const std::string& order = {});
    virtual bool shuffleCheck(const ZQDataPtr& data) { return true; }
    /// Refills the deck from positions in the template, or with hidden cards if `order` is null. If a position is
    /// missing or out of range, returns false and changes nothing.
    bool shuffleMake(const ZQDataPtr& order = nullptr);
    /// Refills the deck from numbers. Cards without a number are hidden.
    void fillFromNode(const ZQData& cards);

    void cardAdd(const ZQMCardPtr& card) override;
    void cardDel(const ZQMCardPtr& card) override;

    /// Whether the deck is being filled. Its view is notified once that is done.
    bool m_isShuffle = false;
    ZQMCards m_deck;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQMCardDeck;
