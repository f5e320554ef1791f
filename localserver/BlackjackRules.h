#pragma once
#include <random>
#include <string>
#include <vector>

/// The rules of blackjack, without tables and messages.
///
/// Six decks. The dealer stands from 17 on. A blackjack pays three to two. Two cards of equal value may be split once,
/// and any first two cards doubled. With a ten the dealer looks for a blackjack at once. With an ace all players play
/// first, and a blackjack then takes only their first bets.
namespace localserver::blackjack {

/// Cards are numbered from 1 to 52: four suits from the two to the ace.
int worth(int card);  // an ace is worth 11

struct Hand {
    std::vector<int> cards;
    int bet = 0;        // units on the hand
    int added = 0;      // the part of `bet` that came after the deal
    int insurance = 0;  // units, not part of `bet`
    bool split = false;
    bool over = false;  // takes no more cards

    int total() const;
    bool soft() const;  // an ace of it counts 11
    bool isBlackjack() const { return !split && cards.size() == 2 && total() == 21; }
    int backOf(const Hand& dealer) const;  // units that are paid back for the bet, itself included
    int insuranceBack(const Hand& dealer) const { return dealer.isBlackjack() ? insurance * 3 : 0; }
};

class Shoe {
public:
    explicit Shoe(std::mt19937& rng) : luck_(&rng) { shuffle(); }
    void shuffle();
    int draw();
    int left() const { return static_cast<int>(cards_.size()); }
    bool isLow() const { return left() <= 78; }
    /// Brings cards of these numbers to the top, the first one first.
    void stack(const std::vector<int>& cards);

private:
    std::mt19937* luck_;
    std::vector<int> cards_;  // the next one last
};

/// The cards of a seat: one hand, or two after a split.
struct Box {
    Hand hands[2];
    int now = 0;  // which one plays

    Hand& hand() { return hands[now]; }
    const Hand& hand() const { return hands[now]; }
    int stake() const;  // all units that lie there
    bool isOver() const { return hands[0].over && (!hands[1].split || hands[1].over); }
    void deal(Shoe& shoe);

    /// Whether the hand that plays may do this (hit, stand, double_down, split, insurance), and its cost in units.
    bool allows(const std::string& action, const Hand& dealer) const;
    int costOf(const std::string& action) const;
    /// Carries out an action. Returns the card that was drawn for "hit" or "double_down", else 0.
    int act(const std::string& action, Shoe& shoe);
    /// The action of a player who knows the odds and never insures.
    std::string advice(const Hand& dealer) const;

private:
    void rest();  // ends a hand with 21 or more, and goes on to the other one
};

/// The dealer's first two cards. The hidden one comes first.
Hand dealTo(Shoe& shoe);
/// Whether the dealer has a blackjack with a ten as the open card.
bool endsAtOnce(const Hand& dealer);
void playDealer(Hand& dealer, Shoe& shoe);

}  // namespace localserver::blackjack
