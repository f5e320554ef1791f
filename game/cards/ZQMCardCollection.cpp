/*
 * Keeps cards in piles, finds them by number and sorts hands. Cards enter through cardAdd() or
 * cardSet(), which also record the pile as the card's location and may hide its number. Lookups
 * for several cards collect their result in a ZQMCardSet, and next() uses that set to avoid taking
 * a card twice. A hidden card has number 0 and can take on a number when one is asked for that no
 * open card has.
 */
#include "game/cards/ZQMCardCollection.h"

#include "core/ZQCommon.h"
#include "game/cards/ZQMCardSet.h"
#include "game/cards/ZQVCard.h"
#include "game/cards/ZQVCardCollection.h"

namespace ZQ::Game::Common::Card {

void ZQMCardContainer::fromString(const std::string& cards) {
    for (const auto& card : ZQMCard::cards(cards)) cardAdd(card);
}

ZQMCardPtr ZQMCardContainer::cardAt(std::int32_t i) const {
    if (i < 0 || i >= cardCount()) {
        logErr(fmt::format("!ERROR! cardAt index out of bounds{} {}", i, cardCount()));
        return nullptr;
    }
    const auto& card = m_cards[static_cast<std::size_t>(i)];
    return card->m_gap ? nullptr : card;
}

ZQMCardPtr ZQMCardContainer::none(std::string_view operation) const {
    logErr(fmt::format("!ERROR! {} index out of bounds", operation));
    return nullptr;
}

// The set is asked for the card itself, not for its number, so a second request for the same
// number goes on to another card.
ZQMCardPtr ZQMCardContainer::next(std::int32_t cid, const ZQMCardSet& set) const {
    for (const auto& card : m_cards)
        if (!card->m_gap && card->m_id() == cid && set.cardPos(card) < 0) return card;
    return nullptr;
}

ZQMCardSetPtr ZQMCardContainer::cardsAnyFind(const std::string& cards) const {
    auto set = ZQMCardSet::set();
    for (const std::string& number : ZQCommon::stringToArray(cards, ","))
        if (const auto card = next(ZQCommon::stringToInt(number), *set)) set->cardAdd(card);
    return set;
}

// Compares how many cards were found with how many were asked for: "5,5" in a pile with a single
// five finds one of two, and the result is null.
ZQMCardSetPtr ZQMCardContainer::cardsFind(const std::string& cards) const {
    auto set = cardsAnyFind(cards);
    const auto asked = ZQCommon::stringToArray(cards, ",").size();
    return set->m_cards.size() == asked ? set : nullptr;
}

std::shared_ptr<ZQMCardCollection> ZQMCardCollection::collection(const std::string& cards) {
    return makePile<ZQMCardCollection>(cards);
}

// The pile must already be owned by a shared pointer, or the location stays empty. That is why
// makePile() fills a pile after creating it, not in a constructor.
void ZQMCardCollection::adopt(ZQMCard& card) {
    card.m_location = weak_from_this();
    if (m_nullify) card.m_id(0);
}

void ZQMCardCollection::cardAdd(const ZQMCardPtr& card) {
    ZQMCardContainer::cardAdd(card);
    adopt(*card);
    // With m_nullify, adopt() has just hidden the card, and hidden cards have no order. cardSet()
    // doesn't sort at all, since that could move the card away from the requested position.
    if (!m_nullify) sortCards();
}

void ZQMCardCollection::cardSet(const ZQMCardPtr& card, std::int32_t pos) {
    ZQMCardContainer::cardSet(card, pos);
    adopt(*card);
}

// Cuts the links between cards and their views in both directions, so that views which are still
// fading don't refer to cards that have left the pile.
void ZQMCardCollection::unlink() {
    for (const auto& card : m_cards) {
        if (card->m_view) card->m_view->m_model = nullptr;
        card->m_view = nullptr;
    }
    m_cards.clear();
}

void ZQMCardCollection::clean() {
    unlink();
    if (m_view) m_view->clean();
}

void ZQMCardCollection::cleanImmediate() {
    unlink();
    if (m_view) m_view->cleanImmediate();
}

// An open card is preferred. In a pile of 0, 0, 7, asking for 7 returns the last card, while
// asking for 9 turns the first hidden card into 9.
ZQMCardPtr ZQMCardCollection::cardUse(std::int32_t cid) {
    if (auto card = cardFind(cid)) return card;
    auto hidden = cardFind(0);
    if (hidden) hidden->m_id(cid);
    return hidden;
}

ZQMCardSetPtr ZQMCardCollection::cardsUse(const std::string& cards) {
    auto set = ZQMCardSet::set();
    for (const std::string& number : ZQCommon::stringToArray(cards, ",")) {
        const std::int32_t cid = ZQCommon::stringToInt(number);
        auto card = next(cid, *set);
        // Looks for a hidden card outside the set, so "9,9" can turn two hidden cards into nines.
        // A number for which no card is left is skipped, and the set is then smaller than the
        // list.
        if (!card && (card = next(0, *set))) card->m_id(cid);
        if (card) set->cardAdd(card);
    }
    return set;
}

ZQMCardSetPtr ZQMCardCollection::cardsUseCount(std::int32_t count) const {
    auto set = ZQMCardSet::set();
    for (const auto& card : m_cards)
        if (!card->m_gap && set->cardCount() < count) set->cardAdd(card);
    return set;
}

ZQMCardPtr ZQMCardCollection::cardPropertyMovable(std::int32_t cid, bool movable, bool rest) {
    const auto set = cardsPropertyMovable(std::to_string(cid), movable, rest);
    return set ? set->cardFirst() : nullptr;
}

// If one of the cards is missing, the result is null and no card is changed. With `rest`, an
// unnamed card of the same number keeps its state: for "7" in a pile with two sevens, the first is
// set, the second is left alone and the others are locked.
ZQMCardSetPtr ZQMCardCollection::cardsPropertyMovable(const std::string& cards, bool movable, bool rest) {
    auto set = cardsFind(cards);
    if (!set) return nullptr;
    for (const auto& card : m_cards) {
        if (card->m_gap) continue;
        if (set->cardPos(card) >= 0)
            card->m_unmovable = !movable;
        else if (rest && !set->cardFind(card->m_id()))
            card->m_unmovable = true;
    }
    return set;
}

void ZQMCardCollection::cardsPropertyMovable(bool movable) {
    for (const auto& card : m_cards) card->m_unmovable = !movable;
}

std::shared_ptr<ZQMCardHand> ZQMCardHand::hand(const std::string& cards) {
    return makePile<ZQMCardHand>(cards);
}

void ZQMCardHand::setTrump(ZQCardSuit trump) {
    m_trump = trump;
    // Sorting in cardAdd() sets this flag too, so it is cleared first. The view is then restored
    // only if the new trump has really changed the order.
    m_change = false;
    if (!m_cards.empty()) sortCards();
    if (m_view && m_change) m_view->restore();
}

bool ZQMCardHand::compare(const ZQMCard& first, const ZQMCard& second, const std::int32_t (&weights)[5],
                          ZQCardSuit trump) {
    if (first.m_id() == 0 || second.m_id() == 0 || first.m_id() == second.m_id()) return false;
    const bool firstAce = first.m_value() == ZQCardValueA, secondAce = second.m_value() == ZQCardValueA;
    // With aces as trump, any ace comes after any other card, whatever the suits.
    if (trump == ZQCardSuitAce && firstAce != secondAce) return firstAce;
    const auto weight = [&](const ZQMCard& card) {
        // Jokers weigh 4, more than the highest suit weight of 3, so they end up behind the suits.
        return card.m_suit() <= ZQCardSuitHearts ? weights[card.m_suit()] : 4;
    };
    if (weight(first) != weight(second)) return weight(first) > weight(second);
    const auto rank = [](const ZQMCard& card) {
        // A value's rank is its index in the configured order; a value that isn't listed keeps its
        // own number. With "A,2,3" the ace ranks 0 and comes before the two.
        const auto values = ZQCommon::stringToArray(ZQMCard::g_valuesOrder, ",");
        const auto found = std::find(values.begin(), values.end(), std::to_string(card.m_value()));
        return found == values.end() ? card.m_value() : static_cast<std::int32_t>(found - values.begin());
    };
    const std::int32_t a = rank(first), b = rank(second);
    return a != b ? a > b : first.m_id() > second.m_id();
}

void ZQMCardHand::sortCards() {
    if (m_sort != CardSortRankAndSuit) return;
    std::int32_t weights[5] = {};
    const auto suits = ZQCommon::stringToArray(ZQMCard::g_suitsOrder, ",");
    // The order counts only if it names exactly four suits: "3,1,2,4" gives diamonds weight 0 and
    // hearts 3. Otherwise the weights stay 0 and, without a trump suit, suits 1 to 4 are sorted by
    // rank alone.
    for (std::size_t i = 0; suits.size() == 4 && i < 4; ++i)
        if (const std::int32_t suit = ZQCommon::stringToInt(suits[i]); suit >= 1 && suit <= 4)
            weights[suit] = static_cast<std::int32_t>(i);
    // The weights of suits 1 to 4 for each suit as trump: the trump weighs most, and black and red suits alternate.
    static constexpr std::int32_t trumps[][4] = {{3, 1, 0, 2}, {1, 3, 2, 0}, {2, 0, 3, 1}, {0, 2, 1, 3}};
    // A trump suit overrides that order. Hearts pick the last row, so the hand runs spades,
    // diamonds, clubs, hearts. Index 0 belongs to cards without a suit, hence the offset of 1.
    if (m_trump >= ZQCardSuitSpades && m_trump <= ZQCardSuitHearts) std::copy_n(trumps[m_trump - 1], 4, weights + 1);
    // Hidden cards stay where they are: compare() is false for them. That is no order for std::sort.
    for (bool moved = true; moved;) {
        moved = false;
        for (std::size_t i = 0; i + 1 < m_cards.size(); ++i) {
            // Only neighbours are compared, so a hidden card divides the hand: in 9, 0, 5 nothing
            // moves.
            if (!compare(*m_cards[i], *m_cards[i + 1], weights, m_trump)) continue;
            std::swap(m_cards[i], m_cards[i + 1]);
            moved = m_change = true;
        }
    }
}

std::shared_ptr<ZQMCardTrash> ZQMCardTrash::trash(const std::string& cards) {
    return makePile<ZQMCardTrash>(cards);
}

std::shared_ptr<ZQMCardTrick> ZQMCardTrick::trick() {
    return std::make_shared<ZQMCardTrick>();
}

// Unlike the base class, this destroys the cards' views itself, after cutting their link to the
// model, and then tells the pile's view to clean up.
void ZQMCardTrash::clean() {
    for (const auto& card : m_cards) {
        if (auto* view = card->m_view.get()) {
            view->m_model = nullptr;
            view->destroy();
        }
        card->m_view = nullptr;
    }
    m_cards.clear();
    if (m_view) m_view->clean();
}

}  // namespace ZQ::Game::Common::Card
