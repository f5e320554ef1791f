#pragma once
#include "core/Names.h"
#include "game/cards/ZQMCardCollection.h"

namespace ZQ::Game::Common::Card {

/// A stock of cards, made from a template of 24, 36, 52 or 54, or simply of hidden ones.
class ZQMCardDeck : public ZQMCardCollection {
public:
    /// Empty, with the template for that many.
    static std::shared_ptr<ZQMCardDeck> deck(std::int32_t count);
    static std::shared_ptr<ZQMCardDeck> deck(std::int32_t count, const std::string& cards);
    static ZQMCards createDeckWithArray(const std::vector<std::int32_t>& array, std::int32_t count);

    /// Hidden cards, or the given ones, in place of all others.
    void fill(std::int32_t size);
    void fillFromArray(const ZQMCards& cards);
    /// The numbers of a shuffled template as a "ShuffleDeck" element: by positions in the template, or at random.
    ZQDataPtr shuffleTry(const std::string& order = {});
    virtual bool shuffleCheck(const ZQDataPtr& data) { return true; }
    /// Refills it from positions in the template, with hidden cards without them. False, and nothing changes, when one
    /// is missing or out of range.
    bool shuffleMake(const ZQDataPtr& order = nullptr);
    /// From numbers; a card without one is hidden.
    void fillFromNode(const ZQData& cards);

    void cardAdd(const ZQMCardPtr& card) override;
    void cardDel(const ZQMCardPtr& card) override;

    /// Being filled: its view hears of it at the end.
    bool m_isShuffle = false;
    ZQMCards m_deck;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQMCardDeck;
