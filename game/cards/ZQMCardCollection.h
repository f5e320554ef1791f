#pragma once
#include "game/cards/ZQMCard.h"
#include "game/table/Pieces.h"

namespace ZQ::Game::Common::Card {

class ZQVCardCollection;
using ZQMCardSetPtr = std::shared_ptr<ZQMCardSet>;

/// Cards in order. Gaps count as entries, not as cards.
class ZQMCardContainer : public ZQMGameObject {
public:
    ZQMCards& cards() { return m_cards; }
    /// The numbers of the cards, joined by commas. fromString() adds the cards of such a text.
    std::string toString() const { return pieces::toString(m_cards); }
    void fromString(const std::string& cards);
    std::int32_t cardCount() const { return static_cast<std::int32_t>(m_cards.size()); }
    std::int32_t cardCountNoGap() const { return pieces::countNoGap(m_cards); }
    // Null for a gap, and outside of the list.
    ZQMCardPtr cardAt(std::int32_t i) const;
    ZQMCardPtr cardFirst() const { return m_cards.empty() ? none("cardFirst") : cardAt(0); }
    ZQMCardPtr cardLast() const { return m_cards.empty() ? none("cardLast") : cardAt(cardCount() - 1); }
    std::int32_t cardPos(const ZQMCardPtr& card) const { return pieces::position(m_cards, card); }
    /// The first card with that number; 0 finds a hidden one.
    ZQMCardPtr cardFind(std::int32_t cid) const { return pieces::find(m_cards, cid); }
    /// cardsFind() returns all the cards of the list or null, cardsAnyFind() those that are there. A number that is
    /// named twice means two cards.
    ZQMCardSetPtr cardsFind(const std::string& cards) const;
    ZQMCardSetPtr cardsAnyFind(const std::string& cards) const;
    virtual void cardAdd(const ZQMCardPtr& card) { m_cards.push_back(card); }
    virtual void cardDel(const ZQMCardPtr& card) { pieces::remove(m_cards, card); }
    /// Replaces what lies at `pos`. A position beyond the end is reached with gaps.
    virtual void cardSet(const ZQMCardPtr& card, std::int32_t pos) { pieces::put(m_cards, card, pos); }

    ZQMCards m_cards;

protected:
    /// The first card with that number that isn't in the set yet.
    ZQMCardPtr next(std::int32_t cid, const ZQMCardSet& set) const;

private:
    ZQMCardPtr none(std::string_view operation) const;
};

/// A pile of cards on a table and its view, which follows every move.
class ZQMCardCollection : public ZQMCardContainer, public std::enable_shared_from_this<ZQMCardCollection> {
public:
    static std::shared_ptr<ZQMCardCollection> collection(const std::string& cards = {});

    void cardAdd(const ZQMCardPtr& card) override;
    void cardSet(const ZQMCardPtr& card, std::int32_t pos) override;
    virtual void sortCards() {}
    /// Empties the pile. The cards fade away; with cleanImmediate() they are gone at once.
    virtual void clean();
    virtual void cleanImmediate();
    // For games that store their piles.
    virtual std::string save() const { return {}; }
    virtual void load(const std::string& data) {}

    ZQMCardPtr cardUse() const { return cardLast(); }
    /// The card of that number. Without one, a hidden card gets the number. Null if there is no hidden card either.
    ZQMCardPtr cardUse(std::int32_t cid);
    ZQMCardSetPtr cardsUse() const { return cardsUseCount(cardCount()); }
    ZQMCardSetPtr cardsUse(const std::string& cards);
    ZQMCardSetPtr cardsUseCount(std::int32_t count) const;

    // Set whether the player may take the cards. With `rest`, the others can't be taken.
    ZQMCardPtr cardPropertyMovable(std::int32_t cid, bool movable, bool rest);
    ZQMCardSetPtr cardsPropertyMovable(const std::string& cards, bool movable, bool rest);
    void cardsPropertyMovable(bool movable);

    engine::WeakRef<ZQVCardCollection> m_view;
    std::string m_name;
    /// Whether cards that come here are hidden again.
    bool m_nullify = false;

protected:
    /// Makes this pile the card's location, and hides the card if `m_nullify` is set.
    void adopt(ZQMCard& card);
    template <class Pile>
    static std::shared_ptr<Pile> makePile(const std::string& cards) {
        auto pile = std::make_shared<Pile>();
        pile->fromString(cards);
        return pile;
    }

private:
    void unlink();
};

/// A player's hand, sorted by suit and rank.
class ZQMCardHand : public ZQMCardCollection {
public:
    enum CardSort { CardSortNone, CardSortRankAndSuit };

    static std::shared_ptr<ZQMCardHand> hand(const std::string& cards = {});

    void sortCards() override;
    virtual void setTrump(ZQCardSuit trump);
    /// Whether `first` must come after `second`. `weights` are by suit.
    static bool compare(const ZQMCard& first, const ZQMCard& second, const std::int32_t (&weights)[5],
                        ZQCardSuit trump);

    CardSort m_sort = CardSortRankAndSuit;
    ZQCardSuit m_trump = ZQCardSuitNone;
    bool m_change = false;
};

/// Discarded cards, which vanish from the table.
class ZQMCardTrash : public ZQMCardCollection {
public:
    static std::shared_ptr<ZQMCardTrash> trash(const std::string& cards = {});
    void clean() override;
};
/// The cards that one player has won.
class ZQMCardTrick : public ZQMCardTrash {
public:
    static std::shared_ptr<ZQMCardTrick> trick();
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQMCardCollection;
using ZQ::Game::Common::Card::ZQMCardContainer;
using ZQ::Game::Common::Card::ZQMCardHand;
using ZQ::Game::Common::Card::ZQMCardTrash;
using ZQ::Game::Common::Card::ZQMCardTrick;
