/*
 * Defines how hands lie: in rows, in columns or as a fan. The factories clone a prefab, set it up
 * and call settleIn(), which may lay out cards at once. For rows and columns, placeCards() first
 * settles which card covers which through the order of bringToFront() calls, then gives lay() the
 * measures and a function that turns lane and distance into a point. The fan leaves its geometry
 * to fan().
 */
#include "game/cards/ZQVCardHandLine.h"

#include "engine/Class.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/table/ZQVGame.h"
#include "game/table/ZQVGamePlace.h"
#include "ui/ZQVTweens.h"

using ZQ::Game::Common::Card::ZQVCardHandLanes;
static const auto cardLine = engine::Class<ZQVCardHandLine>("ZQ::Game::Common::Card::ZQVCardHandLine")
                                 .base<ZQVCardHandLanes>()
                                 .field("m_nextCardInRowPosition", &ZQVCardHandLine::m_nextCardInRowPosition);
static const auto cardColumn = engine::Class<ZQVCardHandColumn>("ZQ::Game::Common::Card::ZQVCardHandColumn")
                                   .base<ZQVCardHandLanes>()
                                   .field("m_nextCardInColumnPosition", &ZQVCardHandColumn::m_nextCardInColumnPosition)
                                   .field("m_nextColumnPosition", &ZQVCardHandColumn::m_nextColumnPosition)
                                   .field("m_maxCardInColumn", &ZQVCardHandColumn::m_maxCardInColumn)
                                   .field("m_cardAngleInDegrees", &ZQVCardHandColumn::m_cardAngleInDegrees);
static const auto cardFan = engine::Class<ZQVCardHandFan>("ZQ::Game::Common::Card::ZQVCardHandFan").base<ZQVCardHand>();

namespace ZQ::Game::Common::Card {

ZQVCardHandLine* ZQVCardHandLine::hand(const Model& model, ZQVGame& game, engine::Object& rectangle,
                                       Place::ZQVGamePlace* player, bool open, const Props& props) {
    auto* hand = ZQVCardSpriteStorage::current()->HandLinePrefab.object()->clone()->get<ZQVCardHandLine>();
    // Set before settleIn(), as the cards taken in there are turned according to it.
    hand->m_allowsUserInteraction = open;
    hand->apply(props);
    hand->settleIn(rectangle, game, player, model);
    return hand;
}

void ZQVCardHandLine::placeCards(const std::vector<ZQVCard*>& cards) {
    // With more than one row, the first is raised over those after it.
    if (cards.size() > HandMaxCardsInRow)
        for (std::size_t i = 0; i < HandMaxCardsInRow; ++i) cards[i]->bringToFront();
    // Raised from last to first, the first card ends on top. This comes second and so overrules
    // the raising above.
    if (m_nextCardInRowPosition & NEXT_CARD_UNDER)
        for (auto card = cards.rbegin(); card != cards.rend(); ++card) (*card)->bringToFront();
    // Rows overlap: with a long side of 96, each lies 96 / 3 + 5 = 37 further down.
    const std::int32_t length = shortSide(), next = longSide() / 3 + 5;
    // `least` is the smallest integer, so a row has no lower limit and is squeezed as far as its
    // width demands. `most` for cards 60 wide is 106 by default, or 30 if m_maxOffset is 50.
    lay(cards, {.cards = HandMaxCardsInRow,
                .length = length,
                .room = static_cast<std::int32_t>(m_view->transform().width()) - length,
                .least = std::numeric_limits<std::int32_t>::min(),
                .most = m_maxOffset >= 1 ? m_maxOffset * length / 100 : length + 46,
                .backwards = (m_nextCardInRowPosition & NEXT_CARD_LEFT) != 0,
                .angle = 0,
                .at = [next](std::int32_t row, std::int32_t x) { return engine::Vec2(x, -row * next); }});
}

ZQVCardHandColumn* ZQVCardHandColumn::hand(const Model& model, ZQVGame& game, engine::Object& rectangle,
                                           Place::ZQVGamePlace* player, const Props& props) {
    auto* hand = ZQVCardSpriteStorage::current()->HandColumnPrefab.object()->clone()->get<ZQVCardHandColumn>();
    hand->apply(props);
    hand->settleIn(rectangle, game, player, model);
    return hand;
}

// The last bringToFront() wins, so the blocks below run from the general order to the exceptions,
// and changing their sequence changes which cards are covered.
void ZQVCardHandColumn::placeCards(const std::vector<ZQVCard*>& cards) {
    const bool under = (m_nextCardInColumnPosition & NEXT_CARD_UNDER) != 0;
    const auto count = static_cast<std::int32_t>(cards.size()), perColumn = std::max(1, m_maxCardInColumn);
    // Goes backwards, which leaves the card at `first` on top of its range.
    const auto raise = [&](std::int32_t last, std::int32_t first) {
        for (std::int32_t i = last; i >= first; --i) cards[static_cast<std::size_t>(i)]->bringToFront();
    };
    raise(count - 1, 0);
    if (under)
        for (ZQVCard* card : cards) card->bringToFront();
    if (count > perColumn && (m_nextColumnPosition & NEXT_COLUMN_LEFT)) raise(perColumn - 1, 0);
    // Raises the later columns one by one, each over the one before. With 7 cards, 3 to a column,
    // the ranges are 3 to 5 and then 6 alone.
    if (m_nextColumnPosition & NEXT_COLUMN_ABOVE)
        for (std::int32_t next = perColumn; next < count; next += perColumn)
            raise(std::min(next + perColumn, count) - 1, next);
    const std::int32_t length = longSide();
    // Neighbouring columns are half a card apart: with a short side of 60, column 2 lies at 60, or
    // at -60 if columns grow to the left.
    const std::int32_t beside = shortSide() / 2 * (m_nextColumnPosition & NEXT_COLUMN_LEFT ? -1 : 1);
    // By default the step lies between 3 and two thirds of a card plus 3, which is 67 for a length
    // of 96. Offsets of 1 or more replace these limits as percentages of the length.
    lay(cards, {.cards = perColumn,
                .length = length,
                .room = static_cast<std::int32_t>(m_view->transform().height()) - length,
                .least = m_minOffset >= 1 ? m_minOffset * length / 100 : 3,
                .most = m_maxOffset >= 1 ? m_maxOffset * length / 100 : 2 * length / 3 + 3,
                .backwards = (m_nextCardInColumnPosition & NEXT_CARD_DOWN) != 0,
                .angle = m_cardAngleInDegrees,
                .at = [beside](std::int32_t column, std::int32_t y) { return engine::Vec2(column * beside, y); }});
    // takeIn() has turned the cards back before this layout, so the inversion is set anew each
    // time. Frozen cards are left as they are, just as in lay().
    for (ZQVCard* card : cards)
        if (under && !card->freezed) card->setInverted(true);
}

ZQVCardHandFan* ZQVCardHandFan::handFan(const Model& model, ZQVGame& game, Place::ZQVGamePlace& player,
                                        const std::string& fanPlace) {
    auto* hand = ZQVCardSpriteStorage::current()->HandFanPrefab.object()->clone()->get<ZQVCardHandFan>();
    // The seat's parent is its marker, whose child "card" gives the size of a card there.
    engine::Object* rectangle = fanPlace.empty() ? player.object().parent() : &spot(game, fanPlace);
    hand->settleIn(*rectangle, game, &player, model);
    // Needs the hand settled, so it follows settleIn().
    hand->gatherAround(player);
    return hand;
}

// The fan is built around the seat, so unlike rows and columns it takes no measures from m_view
// here.
void ZQVCardHandFan::placeCards(const std::vector<ZQVCard*>& cards) {
    fan({cards.begin(), cards.end()}, m_player, 1.8f);
}

}  // namespace ZQ::Game::Common::Card
