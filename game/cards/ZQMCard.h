#pragma once
#include <string>
#include <vector>

#include "engine/Value.h"
#include "engine/WeakRef.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common::Card {

class ZQMCard;
class ZQMCardCollection;
class ZQMCardSet;
class ZQVCard;
using ZQMCardPtr = std::shared_ptr<ZQMCard>;
using ZQMCards = std::vector<ZQMCardPtr>;

enum ZQCardSuit {
    ZQCardSuitNone,
    ZQCardSuitSpades,
    ZQCardSuitClubs,
    ZQCardSuitDiamonds,
    ZQCardSuitHearts,
    ZQCardSuitJoker,
    /// Only as a hand's trump: aces beat every other card.
    ZQCardSuitAce
};
enum ZQCardValue { ZQCardValue2 = 2, ZQCardValueJ = 11, ZQCardValueQ, ZQCardValueK, ZQCardValueA };

/// A playing card, which is one number everywhere: 1 to 13 are the spades from two to ace, then clubs, diamonds and
/// hearts, 53 and 54 the jokers. 0 is a hidden one: the server tells its number when it is turned. A gap keeps a
/// place free and is no card.
class ZQMCard : public ZQMActiveObject, public std::enable_shared_from_this<ZQMCard> {
public:
    static constexpr int piecesInSuit = 13;

    static ZQMCardPtr card(std::int32_t cid = 0);
    static ZQMCardPtr gap();
    /// Cards from numbers joined by commas.
    static ZQMCards cards(const std::string& str);

    std::int32_t m_id() const override { return number_; }
    void m_id(std::int32_t cid) override;
    ZQCardSuit m_suit() const { return suit_; }
    void m_suit(ZQCardSuit suit);
    std::int32_t m_value() const { return value_; }
    virtual void onSetSuit() {}
    /// Hides the card again, and clears its view.
    void clean();
    bool isMovable() const { return !m_unmovable; }
    std::shared_ptr<ZQMCardCollection> location() const { return m_location.lock(); }

    using Pile = std::shared_ptr<ZQMCardCollection>;
    /// As a position, the end of the pile.
    static constexpr int atEnd = -1;
    /// Moves the card at once. The piles' views show that after `delay` seconds.
    void move(const Pile& from, const Pile& to, int position = atEnd, float delay = 0);
    /// Moves the card from the pile that it lies in.
    void move(const Pile& to, int position = atEnd, float delay = 0) { move(location(), to, position, delay); }
    /// Moves the card as one of `set`, which then moves the views.
    void instantMove(const Pile& from, const Pile& to, int position, ZQMCardSet& set);

    /// Set the order in which hands are sorted, joined by commas: suits by their numbers, values also as J, Q, K and A.
    static void setValuesOrder(const std::string& order);
    static void setSuitsOrder(const std::string& order) { g_suitsOrder = order; }
    static inline std::string g_valuesOrder, g_suitsOrder;

    bool m_unmovable = false, m_gap = false;
    /// Free for use by the game.
    engine::Value m_context;
    /// The card on screen. Null while it isn't shown.
    engine::WeakRef<ZQVCard> m_view;
    std::weak_ptr<ZQMCardCollection> m_location;

private:
    std::int32_t number_ = 0, value_ = 0;
    ZQCardSuit suit_ = ZQCardSuitNone;
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQMCard;
using ZQ::Game::Common::Card::ZQMCardPtr;
using ZQ::Game::Common::Card::ZQMCards;
