#pragma once
#include <map>

#include "game/cards/ZQMCardCollection.h"

namespace ZQ::Game::Common::Card {

/// Several cards that move together. The move empties the set.
class ZQMCardSet : public ZQMCardContainer {
public:
    using Pile = ZQMCard::Pile;

    static ZQMCardSetPtr set(const std::string& cards = {});

    /// Adds a card with a position of its own in the pile that it goes to. Only the first position for a card's number
    /// counts.
    void cardSet(const ZQMCardPtr& card, std::int32_t pos) override;
    void cardDel(const ZQMCardPtr& card) override;
    void move(const Pile& to, float delay = 0);
    void move(const Pile& from, const Pile& to, float delay = 0);
    /// The card's own position, else the one that it has in its pile.
    std::int32_t position(const ZQMCardPtr& card) const;
    void destroy() override;

    std::map<std::int32_t, std::int32_t> m_destinations;
    /// Whether one of the cards is on screen.
    bool m_shown = false;

private:
    std::int32_t destination(const ZQMCard& card) const;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQMCardSet;
using ZQ::Game::Common::Card::ZQMCardSetPtr;
