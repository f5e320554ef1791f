#pragma once
#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Card {

class ZQMCardDeck;

/// A stock of cards: a fan of as many backs as there are cards left, up to a limit. Drawn cards fly off from here.
class ZQVCardDeck : public ZQVCardCollection {
public:
    /// Creates the deck at the table's object called `name`. `backs` is the largest number of backs shown; 0 leaves it
    /// to the template.
    static ZQVCardDeck* deck(const std::shared_ptr<ZQMCardDeck>& model, ZQVGame& game, const std::string& name,
                             std::int32_t backs = 0);

    void setDelay(float delay) override { m_delay = delay; }
    /// Called when a card returns: it vanishes here.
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

/// The place for discarded cards. They vanish there, or on their way.
class ZQVCardTrash : public ZQVCardCollection {
public:
    static ZQVCardTrash* trash(const std::shared_ptr<ZQMCardTrash>& model, ZQVGame& game, const std::string& name,
                               bool dissolve);

    void setDelay(float delay) override { m_delay = delay; }
    void placeCard(ZQVCard* card, std::int32_t pos) override;
    void destroy() override;

    float m_delay = 0;
    /// Whether cards fade where they are.
    bool m_dissolve = false;
};

/// The cards that a player has won, which lie at their seat.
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
