// How hands and fields lie on a table, and how the player takes cards from them by touch.
#include <set>

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Log.h"
#include "game/cards/ZQMCardDeck.h"
#include "game/cards/ZQMCardSet.h"
#include "game/cards/ZQVCardDeck.h"
#include "game/cards/ZQVCardFieldActive.h"
#include "game/cards/ZQVCardHandActive.h"
#include "game/cards/ZQVCardTrump.h"
#include "game/table/ZQVGamePlace.h"
#include "tests/support/PieceTable.h"

namespace {

// Builds hands as plain models. The tests hang views on them, so a test can move cards in the
// model and check what the views do.
struct Cards : PiecesAtTable {
    static std::shared_ptr<ZQMCardHand> hand(int cards, int from = 1) {
        auto hand = std::make_shared<ZQMCardHand>();
        // Sorting is off before the first card is added, so the index of a card follows from its
        // id: hand(14, 20) holds 20 to 33, with 20 at index 0. The tests address cards by index
        // and rely on this.
        hand->m_sort = ZQMCardHand::CardSortNone;
        for (int id = from; id < from + cards; ++id) hand->cardAdd(ZQMCard::card(id));
        return hand;
    }
};

TEST_F(Cards, HandsAndFieldsLieInLanes) {
    const auto row = hand(19);
    auto* line = ZQVCardHandLine::hand(row, *table, rectangle("Hand"), nullptr, true);
    EXPECT_EQ(at(*line, 0), "-270 0");
    const float large = line->pieces().front()->transform().scale().x;
    // The first row takes 18 cards, which makes 17 steps. 540 / 17 is about 31.8, and the expected
    // place is -270 plus the whole part, 31. Index 18 starts the next row at the left edge again.
    EXPECT_EQ(at(*line, 1), "-239 0") << "540 for 17 steps";
    EXPECT_EQ(at(*line, 18), "-270 -35") << "a second row, a third of a card lower";
    // The slot shrinks and then grows, so the cards have a way to go back to the scale kept in
    // `large`. The second layAnew(false) comes 0.5 s after the first. If it began the movement
    // anew, just 0.3 s would be left for it before the check.
    line->slot().transform().setSize({30, 45});
    line->layAnew(true);
    line->slot().transform().setSize({60, 90});
    line->layAnew(false);
    house.run(0.5f);
    line->layAnew(false);
    house.run(0.3f);
    EXPECT_EQ(line->pieces().front()->transform().scale().x, large) << "a second card on the way makes it no later";

    const auto stack = hand(14, 20);
    auto* column = ZQVCardHandColumn::hand(stack, *table, rectangle("Hand"), nullptr);
    EXPECT_EQ(at(*column, 0), "0 -105");
    // 13 cards fill the first column. 210 / 12 is 17.5, of which the whole part counts: -105 + 17
    // = -88. Index 13 opens the second column, 30 to the right and at the height of index 0.
    EXPECT_EQ(at(*column, 1), "0 -88") << "210 for 12 steps";
    EXPECT_EQ(at(*column, 13), "30 -105");

    const auto two = ZQMCardField::field("1,2,3,4,5,6");
    // With two rows the field fills column by column: indexes 0 and 1 share x = -68, 2 and 3
    // follow at 0, 4 and 5 at 68.
    two->m_rows = 2;
    auto* field = ZQVCardField::field(two, *table, "Field");
    EXPECT_EQ(at(*field, 0), "-68 60");
    EXPECT_EQ(at(*field, 1), "-68 -60");
    EXPECT_EQ(at(*field, 4), "68 60");
    // Taking index 1 leaves a gap in the field instead of closing up. That is why index 2 still
    // names the same card at the same place, and why the cards are counted without gaps.
    two->m_cards[1]->move(two, row);
    EXPECT_EQ(two->cardCountNoGap(), 5);
    EXPECT_EQ(at(*field, 2), "0 60") << "the others stay where they are";
}

TEST_F(Cards, APileWithoutAPlaceIsNamedAndPlayed) {
    // The log function set below isn't taken back in this test, so the string it writes to is
    // static and outlives the test body.
    static std::string told;
    engine::setLog([](const std::string& line, bool) { told += line; });
    const auto deck = ZQMCardDeck::deck(52, "5,6");
    const auto open = std::make_shared<ZQMCardHand>();
    // No object has this name. The deck is still played from afterwards: a card moves from it to a
    // visible hand, and a second passes, so a pile without a place has to survive the whole move
    // and not just its creation.
    ZQVCardDeck::deck(deck, *table, "Dekc");
    ZQVCardHandLine::hand(open, *table, rectangle("Hand"), nullptr, true);
    deck->cardLast()->move(open);
    house.run(1);
    EXPECT_THAT(told, testing::HasSubstr("PieceTable: a pile needs the object 'Dekc'"));
}

TEST_F(Cards, ACardThatWasDealtIntoAPileLeavesItWhenItGoesOn) {
    const auto deck = ZQMCardDeck::deck(52, "5,6");
    // Plays the last card to a new hand and expects the deck to be one shorter. The count is taken
    // relative to the moment before the move, so it doesn't matter how many cards fill() or
    // shuffleMake() leave in the deck.
    const auto goOn = [&](const char* how) {
        const auto left = deck->cardCount() - 1;
        const auto to = std::make_shared<ZQMCardHand>();
        deck->cardLast()->move(to);
        EXPECT_EQ(deck->cardCount(), left) << how;
    };
    goOn("from a text");
    deck->fill(3);
    goOn("hidden");
    deck->shuffleMake();
    goOn("shuffled");
}

TEST_F(Cards, TheHandClosesWhenACardGoesBackToTheDeck) {
    const auto deck = ZQMCardDeck::deck(52);
    ZQVCardDeck::deck(deck, *table, "Field");
    const auto cards = hand(5);
    auto* line = ZQVCardHandLine::hand(cards, *table, rectangle("Hand"), nullptr, true);
    EXPECT_EQ(at(*line, 1), "-164 0");
    cards->cardFirst()->move(deck);
    // Index 1 still means the card with id 2, though card 1 has gone: the views keep the index
    // they were dealt with. The remaining cards move up, so this one now lies at the left edge.
    // Further down, index 3 is card 4 for the same reason.
    EXPECT_EQ(at(*line, 1), "-270 0");
    cards->cardsFind("2,3")->move(deck);
    EXPECT_EQ(at(*line, 3), "-270 0") << "nor when several go";
    cards->cardsFind("4,5")->move(std::make_shared<ZQMCardTrash>());
    house.frame();
    // A view that has left shows as an empty entry, so the check asks for entries without a view
    // and not for an empty list.
    EXPECT_TRUE(std::none_of(line->m_cards.begin(), line->m_cards.end(), [](const auto& view) { return view.get(); }))
        << "also to a pile that nobody sees";
}

TEST_F(Cards, ANumberNamedTwiceMeansTwoCards) {
    const auto cards = ZQMCardCollection::collection("7,7,8");
    EXPECT_EQ(cards->cardsFind("7,7")->cardCount(), 2);
    // There is one 8 for the two that are asked for. The search then gives null and not a
    // collection with the part it could find.
    EXPECT_EQ(cards->cardsFind("8,8"), nullptr);
}

TEST_F(Cards, ACardIsFlickedOrDraggedToAPlace) {
    const auto cards = hand(5);
    auto* mine = ZQVCardHandActive::handActive(cards, *table, nullptr, "Hand");
    house.run(1);
    mine->cardsPropertyActive(nullptr, true);
    drag(middle(*mine->m_cards[2]), {0, 200});
    // The table was told the card's id, 3, while the views are addressed by index, 2. This table's
    // game doesn't take the card, so it returns to its place two steps of 106 from the left edge:
    // -270 + 212 = -58.
    EXPECT_EQ(table->told, "places 3; swipe 3 2; ");
    EXPECT_EQ(at(*mine, 2), "-58 0") << "the game left it in the hand";

    mine->destroy();
    table->told.clear();
    // A second view of the same cards, now with dragging switched on. The record was emptied
    // before, so the expected text covers this part alone.
    mine = ZQVCardHandActive::handActive(cards, *table, nullptr, "Hand", {{"m_dragging", 1}});
    house.run(1);
    mine->cardsPropertyActive(nullptr, true);
    // Answers the hand's question for places with a single one, 200 above the dragged card. The
    // place is first put exactly onto the card and then moved, as its x() and y() are known only
    // after that. Its index, 4, is what the table hears as the target.
    table->offer = [&](std::int32_t) {
        auto* place = ZQVCard::card(mine->m_cardPrefab, *table);
        place->fit(mine->pieceSize(), false);
        place->transform().setWorldPosition(mine->m_cards[2]->transform().worldPosition());
        place->m_index = 4;
        place->moveTo(place->x(), place->y() + 200);
        mine->m_availCards = {engine::WeakRef<ZQVCard>(place)};
    };
    // The distance is divided by the scale of the application, so that the finger covers the same
    // 200 units by which the place was moved.
    drag(middle(*mine->m_cards[2]), engine::Vec2(0, 200) / ZQApplication::app()->scale());
    EXPECT_EQ(table->told, "places 3; drag 3 to 4; ");
}

TEST_F(Cards, ATouchFollowsTheCardsOfAColumn) {
    auto* mine = ZQVCardHandColumnActive::handActive(hand(15), *table, nullptr, "Hand");
    house.run(1);
    mine->cardsPropertyActive(nullptr, true);
    const ZQVCard& card = *mine->m_cards[14];  // the last one of the second column
    // One ninetieth of the card's height, as the finger measures it. Distances below are multiples
    // of it, so they compare directly with the steps between the cards.
    const float unit = card.transform().bounds().height / 90 / ZQApplication::app()->scale();
    const engine::Vec2 from = middle(card);
    drag(from, engine::Vec2(0, -20) * unit);
    // 20 down is more than one step of 17 and less than two, so the touch passes from card 15 to
    // card 14 and no further.
    EXPECT_EQ(table->told, "places 15; places 14; ") << "the card before it lies 17 lower";

    // Drawn out of the column, a card is taken anew only if the finger comes back to it: the card is 200 wide.
    table->told.clear();
    table->touchesBegan(from);
    // Each way is measured from the starting point, not from the previous one. A dash closes each
    // move, which shows what a move caused: the first swipes the card out, the second, 120 above,
    // does nothing, and the third, 90 above, takes the card again.
    for (const engine::Vec2 way : {engine::Vec2(110, 0), engine::Vec2(-5, 120), engine::Vec2(-5, 90)}) {
        house.frame();
        table->touchesMoved(from + way * unit);
        table->told += "- ";
    }
    EXPECT_EQ(table->told, "places 15; swipe 15 4; - - places 15; - ");
}

TEST_F(Cards, EachHasAFaceOfItsOwn) {
    auto* card = ZQVCardHandLine::hand(hand(1), *table, rectangle("Hand"), nullptr, true)->m_cards[0].get();
    std::set<std::string> faces, names;
    // One view shows all 52 cards in turn. The sets drop repeated sprite names: each card has its
    // own centre, while 13 ranks in two colours make 26 names, so two suits share each name
    // sprite.
    for (int id = 1; id <= 52; ++id) {
        card->setCard(id);
        faces.insert(card->Center->shownSprite()->name);
        names.insert(card->Name1->shownSprite()->name);
    }
    EXPECT_EQ(faces.size(), 52u);
    EXPECT_EQ(names.size(), 26u) << "of two colours";
}

TEST_F(Cards, ACardShowsItsFaceWhereItHasMovedOnTo) {
    const auto deck = ZQMCardDeck::deck(52, "5,6");
    ZQVCardDeck::deck(deck, *table, "Hand");
    const auto mine = hand(0);
    const auto field = ZQMCardField::field("");
    ZQVCardHandLine::hand(mine, *table, rectangle("Hand"), nullptr, true);
    ZQVCardField::field(field, *table, "Field");
    const auto card = deck->cardFirst();
    // The card is on its way to the hand with a delay of half a second, and the next line moves it
    // on to the field before any time has passed. The view has to catch up with both moves, for
    // which the 2 s are ample.
    card->move(deck, mine, ZQMCard::atEnd, 0.5f);
    card->move(mine, field);
    house.run(2);
    EXPECT_FALSE(card->m_view->disclosed()) << "it was dealt with a delay";
}

TEST_F(Cards, EachCardComesAfterItsOwnDelay) {
    const auto deck = ZQMCardDeck::deck(52, "5,6,7");
    ZQVCardDeck::deck(deck, *table, "Field");
    const auto dealt = hand(0);
    auto* line = ZQVCardHandLine::hand(dealt, *table, rectangle("Hand"), nullptr, true);
    for (const float delay : {0.2f, 0.4f, 0.6f}) deck->cardFirst()->move(deck, dealt, ZQMCard::atEnd, delay);
    // Looks midway between the arrivals: at 0, 0.3, 0.5 and 0.7 s, with cards due at 0.2, 0.4 and
    // 0.6 s. So 0, 1, 2 and 3 cards must lie in the hand.
    for (const std::size_t come : {0, 1, 2, 3}) {
        EXPECT_EQ(line->object().children().size(), come);
        house.run(come ? 0.2f : 0.3f);
    }
}

TEST_F(Cards, ATapPlaysACardToTheFieldInItsSize) {
    const auto cards = hand(3);
    const auto field = ZQMCardField::field("");
    ZQVCardField::field(field, *table, "Field");
    auto* mine = ZQVCardHandActiveClick::handActive(cards, *table, nullptr, "Hand");
    house.run(1);
    mine->cardsPropertyActive(nullptr, true);
    // The size of the field's cards is set before one is played, so that the hand and the field
    // differ in size and the card has to change on the way.
    rectangle("Field").child("card")->transform().setSize({120, 180});
    table->click = [&] { cards->cardFirst()->move(cards, field); };
    // The place is read once, before the first tap, because a chosen card changes its size. The
    // first tap chooses the card and the second plays it.
    const engine::Vec2 at = middle(*mine->m_cards[0]);
    tap(at);
    tap(at);
    ASSERT_EQ(field->cardCount(), 1);
    const auto& played = field->cardFirst()->m_view->transform();
    // Width and scale can each have changed. What the player sees is their product.
    EXPECT_FLOAT_EQ(played.width() * played.scale().x, 120);
}

TEST_F(Cards, TapsChooseACardAndPlayIt) {
    auto* mine = ZQVCardHandActiveClick::handActive(hand(5), *table, nullptr, "Hand");
    house.run(1);
    mine->cardsPropertyActive(nullptr, true);
    tap(middle(*mine->m_cards[0]));
    EXPECT_FLOAT_EQ(mine->m_cards[0]->transform().scale().x, 1.46f);
    // Choosing another card releases the first, which shrinks below its full size again. The
    // second tap on the same card then plays it, and the record shows one click for three taps.
    tap(middle(*mine->m_cards[4]));
    EXPECT_LT(mine->m_cards[0]->transform().scale().x, 1);
    tap(middle(*mine->m_cards[4]));
    EXPECT_EQ(table->told, "places 1; places 5; click 5; ");
}

TEST_F(Cards, TheTrumpShowsItsSuit) {
    const auto model = ZQMCardTrump::trump();
    auto* trump = ZQVCardTrump::trump(model, *table, {.card = "Hand", .suit = "Field"}, true, true);
    EXPECT_FALSE(trump->suitView->active());
    // The suit is set at the view and read back from the model, so the view has to write through
    // to it. Before that there is no suit, and the whole suit view is hidden.
    trump->setSuit(ZQ::Game::Common::Card::ZQCardSuitDiamonds);
    EXPECT_EQ(model->m_id(), 39);
    EXPECT_TRUE(trump->suitView->active() && trump->suit_diamond->active() && !trump->suit_heart->active());
}

}  // namespace
