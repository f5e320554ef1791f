/*
 * Plays two card games by themselves, as endless coroutines that drive the card models. onStart()
 * creates the deck's view, lets the subclass lay its table and then starts play(), which shuffles,
 * deals, plays the rounds and clears the piles before it begins again. layTable() ties each model
 * pile to a view, so during play a move on the model is enough to bring the screen along. The
 * piles are created once with the object and reused for each deal, which is why they must be
 * emptied at the end of a pass.
 */
#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "game/cards/ZQMCardDeck.h"
#include "game/cards/ZQMCardSet.h"
#include "game/cards/ZQVCardDeck.h"
#include "game/cards/ZQVCardField.h"
#include "game/cards/ZQVCardHandActive.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/cards/ZQVCardTrump.h"
#include "game/table/ZQVGame.h"
#include "game/table/ZQVGamePlace.h"

namespace ZQ::Game::Common::Card {

/// Base of card games that play themselves in the gallery. Without a server nothing is hidden from them: the deck knows
/// its cards.
class CardShow : public ZQVGame {
public:
    void onStart() override {
        ZQVGame::onStart();
        // This has to come before any card view is made. If no storage is current, the component
        // on the template itself is used, not a clone of it.
        if (!ZQVCardSpriteStorage::current())
            ZQVCardSpriteStorage::m_current =
                engine::templates::find("ZQVCardSpriteStorage")->get<ZQVCardSpriteStorage>();
        ZQVCardDeck::deck(deck_, *this, "Deck");
        layTable();
        // play() starts last because it uses the views that layTable() stores, such as trump_ and
        // field_.
        run(play());
    }

protected:
    virtual void layTable() = 0;
    virtual engine::Routine play() = 0;
    /// The template's object of that name, created if there is none.
    engine::Object& spot(const std::string& name) {
        engine::Object* found = object().find(name);
        return found ? *found : *engine::Object::make(name, &object());
    }
    void shuffle() { deck_->fillFromNode(*deck_->shuffleTry()); }
    // Takes from the back of the deck, so the front card is the last to be drawn. With an empty
    // deck nothing happens, and the rounds at the end of a deal can go on calling it.
    void draw(const ZQMCard::Pile& to) {
        if (!deck_->m_cards.empty()) deck_->m_cards.back()->move(to);
    }

    const std::shared_ptr<ZQMCardDeck> deck_ = ZQMCardDeck::deck(36);
};

/// A game of tricks for four. The player's own hand is played by taps, the other hands are fans around their players.
/// The cards of a round go to its winner's seat.
class TrickShow : public CardShow {
    static constexpr std::size_t players = 4;

    void layTable() override {
        trump_ = ZQVCardTrump::trump(trumpCard_, *this, {.card = "Trump", .suit = "TrumpSuit"}, true, true);
        ZQVCardFieldRound::field(round_, *this, "Field")->m_directionsPlacers = {0, 1, 2, 3};
        mine_ = ZQVCardHandActiveClick::handActive(hands_[0], *this, nullptr, "Mine", {{"m_centerOffset", 430}});
        static constexpr const char* aligns[players] = {"MY", "UL", "UC", "UR"};
        for (std::size_t i = 0; i < players; ++i) {
            auto* seat = spot(fmt::format("Seat{}", i)).add<ZQVGamePlace>();
            seat->m_align(aligns[i]);
            // Seat 0 gets no fan, since mine_ already shows hands_[0].
            if (i > 0) ZQVCardHandFan::handFan(hands_[i], *this, *seat);
            ZQVCardTrick::trick(tricks_[i], *this, seat->object(), "Field", false);
        }
    }

    /// A card that follows the suit, else a random one.
    ZQMCardPtr choose(const ZQMCardHand& hand, const ZQMCardPtr& led) const {
        // Without a led card the loop finds nothing and the choice is random. The hand must hold
        // at least one card, as the upper bound of the random index is its count minus one.
        for (const auto& card : hand.m_cards)
            if (led && card->m_suit() == led->m_suit()) return card;
        return hand.m_cards[static_cast<std::size_t>(ZQCommon::getRnd(0, hand.cardCount() - 1))];
    }
    // Within one suit the higher value wins; across suits only a trump does. With hearts as trump,
    // the six of hearts beats the ace of spades, but the ace of clubs doesn't beat the six of
    // spades.
    bool beats(const ZQMCard& card, const ZQMCard& best) const {
        return card.m_suit() == best.m_suit() ? card.m_value() > best.m_value() : card.m_suit() == trumpCard_->m_suit();
    }

    engine::Routine play() override {
        for (;;) {
            shuffle();
            trump_->m_showCard = true;
            // The front card will be drawn last, so its number can be shown as the trump from the
            // start. Only the number is copied; the card itself stays in the deck.
            trumpCard_->m_id(deck_->m_cards.front()->m_id());
            // The trump is set while the hands are still empty, so each dealt card is sorted by it
            // on arrival.
            for (const auto& hand : hands_) hand->setTrump(trumpCard_->m_suit());
            for (std::size_t i = 0; i < 6 * players; ++i) {
                draw(hands_[i % players]);
                co_await engine::seconds(0.08);
            }
            // Testing the leader's hand is enough because the hands stay equal in size. Of 36
            // cards 24 are dealt, and the other 12 refill the hands for three rounds; six more
            // rounds use them up, nine in all.
            for (std::size_t leader = 0; !hands_[leader]->m_cards.empty();) {
                ZQMCardPtr led, best;
                std::size_t winner = leader;
                // The index runs past the last player and is wrapped below: leader 2 gives the
                // order 2, 3, 0, 1.
                for (std::size_t i = leader; i < leader + players; ++i) {
                    const std::size_t player = i % players;
                    const auto card = choose(*hands_[player], led);
                    co_await engine::seconds(0.6);
                    if (player == 0) {
                        // The chosen card is highlighted for a moment before it moves, then the
                        // highlight is taken away again.
                        mine_->cardsPropertyHighlighted(hands_[0]->cardsFind(std::to_string(card->m_id())), true);
                        co_await engine::seconds(0.6);
                        mine_->cardsPropertyHighlighted(nullptr, false);
                    }
                    card->move(round_, static_cast<std::int32_t>(player));
                    if (!led) led = card;
                    // The first card of a round becomes the best one without a comparison. A card
                    // that doesn't beat the best leaves the winner as it is.
                    if (best && !beats(*card, *best)) continue;
                    best = card;
                    winner = player;
                }
                co_await engine::seconds(1.6);
                round_->cardsUse()->move(tricks_[winner]);
                leader = winner;
                // The winner draws first and the others follow in turn, one card each.
                for (std::size_t i = 0; i < players; ++i) draw(hands_[(leader + i) % players]);
                // Once the deck is empty, the trump card has been drawn too.
                trump_->m_showCard = !deck_->m_cards.empty();
                trump_->update();
            }
            for (const auto& trick : tricks_) trick->clean();
            co_await engine::seconds(2);
        }
    }

    const std::shared_ptr<ZQMCardHand> hands_[players] = {ZQMCardHand::hand(), ZQMCardHand::hand(), ZQMCardHand::hand(),
                                                          ZQMCardHand::hand()};
    const std::shared_ptr<ZQMCardTrick> tricks_[players] = {ZQMCardTrick::trick(), ZQMCardTrick::trick(),
                                                            ZQMCardTrick::trick(), ZQMCardTrick::trick()};
    const std::shared_ptr<ZQMCardField> round_ = ZQMCardField::field();
    const std::shared_ptr<ZQMCardTrump> trumpCard_ = ZQMCardTrump::trump();
    engine::WeakRef<ZQVCardTrump> trump_;
    engine::WeakRef<ZQVCardHandActiveClick> mine_;
};
static const auto tricks = engine::Class<TrickShow>("TrickShow").base<ZQVGame>();

/// Patience: columns that run up or down, a row of drawn cards, and a field that offers the next free place.
class PatienceShow : public CardShow {
    void layTable() override {
        field_ = ZQVCardField::field(laid_, *this, "Field");
        ZQVCardHandLine::hand(row_, *this, spot("Row"), nullptr, true);
        for (std::size_t i = 0; i < std::size(columns_); ++i) {
            using Column = ZQVCardHandColumn;
            const std::int32_t next = i < 2 ? Column::NEXT_CARD_UP | Column::NEXT_CARD_UNDER : Column::NEXT_CARD_UP;
            auto* column = Column::hand(columns_[i], *this, spot(fmt::format("Column{}", i)), nullptr,
                                        {{"m_nextCardInColumnPosition", next}});
            column->m_allowsUserInteraction = true;
        }
    }

    engine::Routine play() override {
        for (;;) {
            shuffle();
            for (int i = 0; i < 31; ++i) {
                // The first 25 cards give each of the five columns five, and the last six go to
                // the row.
                draw(i < 25 ? columns_[i % std::size(columns_)] : row_);
                co_await engine::seconds(0.05);
            }
            for (std::int32_t place = 0; place < 16; ++place) {
                co_await engine::seconds(1);
                // A new card view marks the place for a second before the real card moves there.
                field_->placeCard(ZQVCard::card(field_->m_cardPrefab, *this), place);
                field_->displayCards(0);
                co_await engine::seconds(1);
                // Places 3, 7, 11 and 15 are filled from the row, which holds six cards. The other
                // twelve come from the columns in turn, at most three from one column of five, so
                // back() finds a card each time.
                const auto& from = place % 4 == 3 && !row_->m_cards.empty()
                                       ? row_
                                       : columns_[static_cast<std::size_t>(place) % std::size(columns_)];
                from->m_cards.back()->move(laid_, place);
            }
            co_await engine::seconds(2);
            laid_->clean();
            row_->clean();
            for (const auto& column : columns_) column->clean();
            co_await engine::seconds(1);
        }
    }

    static std::shared_ptr<ZQMCardHand> pile() {
        auto pile = ZQMCardHand::hand();
        // Sorting is off so that the cards keep the order in which they were dealt, and the back
        // of the list stays the card added last.
        pile->m_sort = ZQMCardHand::CardSortNone;
        return pile;
    }
    const std::shared_ptr<ZQMCardHand> row_ = pile(), columns_[5] = {pile(), pile(), pile(), pile(), pile()};
    const std::shared_ptr<ZQMCardField> laid_ = ZQMCardField::field({}, 2);
    engine::WeakRef<ZQVCardField> field_;
};
static const auto patience = engine::Class<PatienceShow>("PatienceShow").base<ZQVGame>();

}  // namespace ZQ::Game::Common::Card
