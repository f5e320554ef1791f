#pragma once
#include <random>
#include <string>
#include <vector>

/// Blackjack as this house plays it, without a table or a message.
///
/// Six decks. The dealer stands from 17. A blackjack pays three to two. A pair of equal value is split once, any first
/// two cards may be doubled. A dealer with a ten looks for his blackjack at once; with an ace all play first, and a
/// blackjack then takes the first bets only.
namespace localserver::blackjack {

/// Cards are numbered from 1 to 52: four suits from the two to the ace.
int worth(int card);  // an ace 11

struct Hand {
    std::vector<int> cards;
    int bet = 0;        // units that lie on it
    int added = 0;      // of them, what came after the deal
    int insurance = 0;  // beside them
    bool split = false;
    bool over = false;  // takes no more cards

    int total() const;
    bool soft() const;  // an ace of it counts 11
    bool isBlackjack() const { return !split && cards.size() == 2 && total() == 21; }
    int backOf(const Hand& dealer) const;  // what the bet brings, itself included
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

/// What one player has before him: a hand, or two of them after a split.
struct Box {
    Hand hands[2];
    int now = 0;  // which one plays

    Hand& hand() { return hands[now]; }
    const Hand& hand() const { return hands[now]; }
    int stake() const;  // all that lies there
    bool isOver() const { return hands[0].over && (!hands[1].split || hands[1].over); }
    void deal(Shoe& shoe);

    /// Whether the hand that plays may do this: hit, stand, double_down, split, insurance. And what it costs.
    bool allows(const std::string& action, const Hand& dealer) const;
    int costOf(const std::string& action) const;
    /// Does it. The card that it drew, or 0.
    int act(const std::string& action, Shoe& shoe);
    /// What a player does who knows the odds and never insures.
    std::string advice(const Hand& dealer) const;

private:
    void rest();  // a hand with 21 is over, and the other one plays
};

/// The dealer has the hidden card first.
Hand dealTo(Shoe& shoe);
/// Whether he looks at it at once, since the open one is a ten.
bool endsAtOnce(const Hand& dealer);
void playDealer(Hand& dealer, Shoe& shoe);

}  // namespace localserver::blackjack
