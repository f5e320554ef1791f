#pragma once
#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Card {

class ZQMCardDeck;

/// A stock of cards: a fan of backs as large as what is left, from which drawn cards fly off.
class ZQVCardDeck : public ZQVCardCollection {
public:
    /// At the table, where the object of that name lies, with so many backs at most; 0 leaves that to the template.
    static ZQVCardDeck* deck(const std::shared_ptr<ZQMCardDeck>& model, ZQVGame& game, const std::string& name,
                             std::int32_t backs = 0);

    void setDelay(float delay) override { m_delay = delay; }
    /// A card comes back and vanishes here.
    void placeCard(ZQVCard* card, std::int32_t pos) override;
    void clean() override;
    void destroy() override;
    void onReturnCard(const ZQMCardPtr& card);
    void onDrawCard(const ZQMCardPtr& card);
    void onShuffle() { setImage(); }
    void setImage();

    engine::WeakRef<engine::Object> cardsPlace;
    std::int32_t cardsCount = 3;
    Views m_cardViews;
    float m_delay = 0;

private:
    void makeBacks();
};

/// Where cards are thrown: they vanish there, or on their way.
class ZQVCardTrash : public ZQVCardCollection {
public:
    static ZQVCardTrash* trash(const std::shared_ptr<ZQMCardTrash>& model, ZQVGame& game, const std::string& name,
                               bool dissolve);

    void setDelay(float delay) override { m_delay = delay; }
    void placeCard(ZQVCard* card, std::int32_t pos) override;
    void destroy() override;

    float m_delay = 0;
    /// Cards fade where they are.
    bool m_dissolve = false;
};

/// What a player has won lies at his seat.
class ZQVCardTrick : public ZQVCardTrash {
public:
    /// `name`: the table's object that gives the place of a card.
    static ZQVCardTrick* trick(const std::shared_ptr<ZQMCardTrick>& model, ZQVGame& game, engine::Object& seat,
                               const std::string& name, bool dissolve);
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCardDeck;
using ZQ::Game::Common::Card::ZQVCardTrash;
using ZQ::Game::Common::Card::ZQVCardTrick;
