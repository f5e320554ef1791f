/*
 * Plays a round on plain card numbers. Cards leave the Shoe for a Box, which holds the player's
 * hands, and for the dealer's Hand. An action is meant to pass allows() and costOf() before act()
 * carries it out, and rest() then ends a full hand and moves on to the other one of a split. When
 * playDealer() is done, backOf() turns each hand into units.
 */
#include "localserver/BlackjackRules.h"

#include <algorithm>

namespace localserver::blackjack {

namespace {

constexpr int decks = 6;

// Counts an ace as 1. total() adds 10 for one ace while this sum is at most 11: an ace and a seven
// give 8, so 18.
int hardTotal(const Hand& hand) {
    int sum = 0;
    for (const int card : hand.cards) sum += worth(card) == 11 ? 1 : worth(card);
    return sum;
}

bool hasAce(const Hand& hand) {
    return std::any_of(hand.cards.begin(), hand.cards.end(), [](int card) { return worth(card) == 11; });
}

}  // namespace

int worth(int card) {
    const int rank = (card - 1) % 13;  // 0 is the two, 12 the ace
    return rank == 12 ? 11 : std::min(rank + 2, 10);
}

int Hand::total() const {
    return hardTotal(*this) + (soft() ? 10 : 0);
}

bool Hand::soft() const {
    return hasAce(*this) && hardTotal(*this) <= 11;
}

int Hand::backOf(const Hand& dealer) const {
    if (total() > 21) return 0;
    // Of a bet of 10 that was doubled to 20, the 10 in `added` come back. The second hand of a
    // split gets back its whole bet, as all of it came after the deal.
    if (dealer.isBlackjack()) return isBlackjack() ? bet : added;
    // Integer division rounds the win down: a bet of 5 gives 5 + 7 = 12.
    if (isBlackjack()) return bet + bet * 3 / 2;
    if (dealer.total() > 21 || total() > dealer.total()) return bet * 2;
    return total() == dealer.total() ? bet : 0;
}

void Shoe::shuffle() {
    cards_.clear();
    for (int deck = 0; deck < decks; ++deck)
        for (int card = 1; card <= 52; ++card) cards_.push_back(card);
    std::shuffle(cards_.begin(), cards_.end(), *luck_);
}

int Shoe::draw() {
    if (cards_.empty()) shuffle();
    const int card = cards_.back();
    cards_.pop_back();
    return card;
}

void Shoe::stack(const std::vector<int>& cards) {
    auto top = cards_.rbegin();
    // Swapping keeps the shoe's size and contents. A card that isn't left in it is skipped and
    // takes no place at the top.
    for (const int card : cards) {
        const auto found = std::find(top, cards_.rend(), card);
        if (found != cards_.rend()) std::iter_swap(found, top++);
    }
}

int Box::stake() const {
    int sum = 0;
    for (const Hand& hand : hands) sum += hand.bet + hand.insurance;
    return sum;
}

void Box::rest() {
    hand().over = hand().over || hand().total() >= 21;
    // The second hand may have 21 already, so it is checked in the same way. The recursion ends
    // there, as `now` is 1.
    if (hand().over && now == 0 && hands[1].split) {
        now = 1;
        rest();
    }
}

void Box::deal(Shoe& shoe) {
    for (int i = 0; i < 2; ++i) hand().cards.push_back(shoe.draw());
    rest();
}

bool Box::allows(const std::string& action, const Hand& dealer) const {
    const Hand& mine = hand();
    const bool fresh = mine.cards.size() == 2;
    if (isOver()) return false;
    if (action == "hit" || action == "stand") return true;
    if (action == "double_down") return fresh;
    if (action == "split") return fresh && !mine.split && worth(mine.cards[0]) == worth(mine.cards[1]);
    // With a bet of 1, half of it would be rounded down to an insurance of 0.
    if (action == "insurance") return fresh && !mine.insurance && mine.bet > 1 && worth(dealer.cards[1]) == 11;
    return false;
}

int Box::costOf(const std::string& action) const {
    if (action == "double_down" || action == "split") return hand().bet;
    return action == "insurance" ? hand().bet / 2 : 0;
}

int Box::act(const std::string& action, Shoe& shoe) {
    Hand& mine = hand();
    if (action == "insurance") {
        mine.insurance = costOf(action);
        return 0;
    }
    if (action == "split") {
        // The 0 keeps the place of the second card until both hands have drawn, the first hand
        // before the other.
        hands[1].cards = {mine.cards[1], 0};
        hands[1].bet = hands[1].added = mine.bet;
        mine.cards[1] = shoe.draw();
        hands[1].cards[1] = shoe.draw();
        // Must be set before rest(), which goes on to the second hand only if that is marked as
        // split.
        mine.split = hands[1].split = true;
        rest();
        return 0;
    }
    int card = 0;
    if (action == "stand") {
        mine.over = true;
    } else {
        card = shoe.draw();
        mine.cards.push_back(card);
    }
    if (action == "double_down") {
        // Comes before the bet is doubled: with a bet of 10, `added` grows by 10 and the bet
        // becomes 20.
        mine.added += mine.bet;
        mine.bet *= 2;
        mine.over = true;
    }
    rest();
    return card;
}

std::string Box::advice(const Hand& dealer) const {
    const Hand& mine = hand();
    const int total = mine.total();
    const int up = worth(dealer.cards[1]);
    const auto between = [up](int low, int high) { return up >= low && up <= high; };
    if (allows("split", dealer)) {
        const int pair = worth(mine.cards[0]);
        const bool splits = pair == 11 || pair == 8 || (pair == 9 && (between(2, 6) || between(8, 9))) ||
                            (pair == 7 && between(2, 7)) || (pair == 6 && between(2, 6)) ||
                            (pair == 4 && between(5, 6)) || (pair <= 3 && between(2, 7));
        if (splits) return "split";
    }
    bool doubles;
    bool stands;
    if (mine.soft()) {
        // Soft 17 and 18 double against 3 to 6, soft 15 and 16 against 4 to 6, lower ones against
        // 5 and 6. With three cards soft 18 stands there instead, and the others hit.
        doubles = between(total >= 17 ? 3 : total >= 15 ? 4 : 5, 6) && total <= 18;
        stands = total >= 19 || (total == 18 && between(2, 8));
    } else {
        doubles = (total == 11 && up <= 10) || (total == 10 && up <= 9) || (total == 9 && between(3, 6));
        stands = total >= 17 || (total >= 13 && up <= 6) || (total == 12 && between(4, 6));
    }
    if (doubles && allows("double_down", dealer)) return "double_down";
    return stands ? "stand" : "hit";
}

Hand dealTo(Shoe& shoe) {
    Hand dealer;
    for (int i = 0; i < 2; ++i) dealer.cards.push_back(shoe.draw());
    return dealer;
}

bool endsAtOnce(const Hand& dealer) {
    return worth(dealer.cards[1]) == 10 && dealer.isBlackjack();
}

// total() counts an ace and a six as 17, so the dealer stops at a soft 17, too.
void playDealer(Hand& dealer, Shoe& shoe) {
    while (dealer.total() < 17) dealer.cards.push_back(shoe.draw());
}

}  // namespace localserver::blackjack
