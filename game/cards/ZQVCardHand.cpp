/*
 * Keeps a hand's views in step with its model and lays them out in lanes. settleIn() ties hand,
 * model and table together; after that displayCards() remembers the present cards, takeIn() adopts
 * them once the delay is over, and layAnew() passes those that have arrived to the derived class's
 * placeCards(). Rows and columns describe their geometry in a Lanes value, from which lay()
 * computes every target. A card counts as arrived when its parent is the hand's object.
 */
#include "game/cards/ZQVCardHand.h"

#include <set>

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/table/ZQVGame.h"
#include "game/table/ZQVGamePlace.h"
#include "ui/ZQVTweens.h"

static const auto cardHand = engine::Class<ZQVCardHand>("ZQ::Game::Common::Card::ZQVCardHand")
                                 .base<ZQVCardCollection>()
                                 .field("m_allowsUserInteraction", &ZQVCardHand::m_allowsUserInteraction);
using ZQ::Game::Common::Card::ZQVCardHandLanes;
static const auto cardLanes = engine::Class<ZQVCardHandLanes>("ZQ::Game::Common::Card::ZQVCardHandLanes")
                                  .base<ZQVCardHand>()
                                  .field("m_straight", &ZQVCardHandLanes::m_straight)
                                  .field("m_groupSuits", &ZQVCardHandLanes::m_groupSuits)
                                  .field("m_avatarTopmost", &ZQVCardHandLanes::m_avatarTopmost)
                                  .field("m_centerOffset", &ZQVCardHandLanes::m_centerOffset)
                                  .field("m_maxOffset", &ZQVCardHandLanes::m_maxOffset)
                                  .field("m_minOffset", &ZQVCardHandLanes::m_minOffset);

namespace ZQ::Game::Common::Card {

// Derived hands must set their properties and m_allowsUserInteraction before calling this, because
// restore() at the end may already lay out cards with them.
void ZQVCardHand::settleIn(engine::Object& rectangle, ZQVGame& game, Place::ZQVGamePlace* player, const Model& model) {
    object().setParent(&rectangle);
    m_owner = &game;
    m_player = player;
    m_view = &rectangle;
    m_cardTemplate = rectangle.child("card");
    m_cardPrefab = ZQVCardSpriteStorage::current()->CardPrefab;
    m_model = model;
    model->m_view = this;
    if (!model->m_cards.empty()) restore();
}

// Ignores its arguments and copies the order from the model, so the model must hold the card, and
// the card its view, before this is called.
void ZQVCardHand::placeCard(ZQVCard*, std::int32_t) {
    m_cards.clear();
    for (const auto& card : m_model->m_cards) m_cards.push_back(card->m_view);
}

void ZQVCardHand::removeCard(ZQVCard* card) {
    std::erase_if(m_cards, [&](const auto& view) { return view.get() == card; });
}

void ZQVCardHand::restore() {
    if (!m_model) return;
    m_cards.clear();
    for (const auto& card : m_model->m_cards) {
        // Views that exist are kept, so calling this again creates no second view for a card.
        if (!card->m_gap && !card->m_view) {
            ZQVCard* view = ZQVCard::card(m_cardPrefab, *m_owner, card);
            card->m_view = view;
            lodge(*view);
        }
        m_cards.push_back(card->m_view);
    }
    displayCards(0);
}

void ZQVCardHand::displayCards(float delay) {
    // The list is copied now. If the hand holds A and B, and B is replaced by C during the delay,
    // takeIn() adopts just A; C waits for its own call.
    later(delay, [this, cards = m_cards] { takeIn(cards); });
}

void ZQVCardHand::takeIn(const Views& come) {
    for (const auto& card : m_cards) {
        if (!card || std::find(come.begin(), come.end(), card) == come.end()) continue;
        card->object().setParent(&object(), true);
        card->bringToFront();
        // Despite the name, `false` is what a hand with visible faces passes, as the field does
        // for its open cards.
        card->disclosed(!m_allowsUserInteraction);
        card->setInverted(false);  // cards in a column may be inverted
    }
    layAnew(false);
}

// placeCards() thus gets neither null pointers nor an empty list, and cards still on their way are
// left out.
void ZQVCardHand::layAnew(bool atOnce) {
    std::vector<ZQVCard*> cards;
    for (const auto& card : m_cards)
        if (card && !card->object().destroying() && card->object().parent() == &object()) cards.push_back(card);
    // `atOnce` can switch the immediate mode on but not off, and the former value is put back
    // after the layout.
    const bool before = std::exchange(m_immediate, atOnce || m_immediate);
    if (!cards.empty()) placeCards(cards);
    m_immediate = before;
}

static ZQCardSuit suitOf(const ZQVCard& card) {
    return card.m_model ? card.m_model->m_suit() : ZQCardSuitNone;
}

// Divides the room by the steps in the fullest lane. The result is at most `most`, but `least`
// wins if the two conflict.
std::int32_t ZQVCardHandLanes::step(const std::vector<ZQVCard*>& cards, const Lanes& lanes) const {
    const auto count = std::min(lanes.cards, static_cast<std::int32_t>(cards.size()));
    if (count < 2) return 0;
    std::int32_t steps = count - 1;
    if (m_groupSuits) {
        std::set<ZQCardSuit> suits;
        for (const auto* card : cards)
            if (suitOf(*card) >= ZQCardSuitSpades && suitOf(*card) <= ZQCardSuitHearts) suits.insert(suitOf(*card));
        // Each change of suit takes one step more: 8 cards of 3 suits need 7 + 2 = 9 steps, so a
        // room of 360 gives 40. Two cards without a known suit give 0 steps, hence the check
        // before the division.
        steps = count - 2 + static_cast<std::int32_t>(suits.size());
    }
    const std::int32_t step = std::max(std::min(steps > 0 ? lanes.room / steps : 0, lanes.most), lanes.least);
    return lanes.backwards ? -step : step;
}

void ZQVCardHandLanes::put(ZQVCard& card, engine::Vec2 target, float angle) {
    const float duration = m_immediate ? 0 : card.m_animationDuration;
    if (!card.liesAt(target)) {
        card.rotateTo(m_straight ? angle : static_cast<float>(ZQCommon::getRnd(0, 5)), card.m_animationDuration, 0,
                      ZQVTweenMethod::EaseInOut);
        card.moveTo(target.x, target.y, duration, 0, ZQVTweenMethod::EaseInOut);
    }
    // Done even for a card that stays where it is, since the size of the table's cards may have
    // changed.
    card.fit({static_cast<float>(shortSide()), static_cast<float>(longSide())}, !m_immediate);
    card.alphaTo(1, duration, 0);
    card.placed = true;
}

void ZQVCardHandLanes::lay(const std::vector<ZQVCard*>& cards, const Lanes& lanes) {
    const auto count = static_cast<std::int32_t>(cards.size());
    // In whole units, like everything that lies on a table.
    const std::int32_t begin = -lanes.room / 2 + (lanes.backwards ? lanes.room : 0), step = this->step(cards, lanes);
    for (std::int32_t first = 0; first < count; first += lanes.cards) {
        const std::int32_t end = std::min(count, first + lanes.cards);
        // Centres the lane on m_centerOffset without starting before its beginning. Five cards of
        // length 100 at a step of 40 cover 260, so a centre of 200 starts them at 70.
        std::int32_t along =
            m_centerOffset < 1 ? 0 : std::max(0, m_centerOffset - (lanes.length + step * (end - first - 1)) / 2);
        for (std::int32_t i = first; i < end; ++i, along += step) {
            ZQVCard& card = *cards[static_cast<std::size_t>(i)];
            // With a step of 40, two spades and a heart lie at 0, 40 and 120.
            if (m_groupSuits && i > 0 && suitOf(card) != suitOf(*cards[static_cast<std::size_t>(i - 1)])) along += step;
            // A frozen card isn't moved, but `along` still advances, so its slot stays free.
            if (!card.freezed) put(card, lanes.at(first / lanes.cards, begin + along), lanes.angle);
        }
    }
    if (m_avatarTopmost && m_player && m_player->object().parent()) m_player->object().parent()->toFront();
}

}  // namespace ZQ::Game::Common::Card
