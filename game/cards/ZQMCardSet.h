#pragma once
#include <map>

#include "game/cards/ZQMCardCollection.h"

namespace ZQ::Game::Common::Card {

/// Several cards that move as one, once.
class ZQMCardSet : public ZQMCardContainer {
public:
    using Pile = ZQMCard::Pile;

    static ZQMCardSetPtr set(const std::string& cards = {});

    /// With a place of its own where it goes; one for each number.
    void cardSet(const ZQMCardPtr& card, std::int32_t pos) override;
    void cardDel(const ZQMCardPtr& card) override;
    void move(const Pile& to, float delay = 0);
    void move(const Pile& from, const Pile& to, float delay = 0);
    /// Its own place, or the one it has where it lies.
    std::int32_t position(const ZQMCardPtr& card) const;
    void destroy() override;

    std::map<std::int32_t, std::int32_t> m_destinations;
    /// One of them is on screen.
    bool m_shown = false;

private:
    std::int32_t destination(const ZQMCard& card) const;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQMCardSet;
using ZQ::Game::Common::Card::ZQMCardSetPtr;
