/*
 * Shows the trump of a card game as a card, as a suit's icon, or as both. trump() clones the view
 * from the storage, finds its places below a table or seat, and links it with its model. From then
 * on a change of the model's suit reaches update(), which hides both parts and shows again those
 * that are wanted and have a place.
 */
#include "game/cards/ZQVCardTrump.h"

#include "engine/Class.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/table/ZQVGame.h"
#include "game/table/ZQVGamePlace.h"

static const auto declaration = engine::Class<ZQVCardTrump>("ZQ::Game::Common::Card::ZQVCardTrump")
                                    .base<ZQVCard>()
                                    .field("cardView", &ZQVCardTrump::cardView)
                                    .field("suitView", &ZQVCardTrump::suitView)
                                    .field("suit_spade", &ZQVCardTrump::suit_spade)
                                    .field("suit_club", &ZQVCardTrump::suit_club)
                                    .field("suit_diamond", &ZQVCardTrump::suit_diamond)
                                    .field("suit_heart", &ZQVCardTrump::suit_heart)
                                    .field("suit_ace", &ZQVCardTrump::suit_ace);

namespace ZQ::Game::Common::Card {

std::shared_ptr<ZQMCardTrump> ZQMCardTrump::trump(std::int32_t cid) {
    auto trump = std::make_shared<ZQMCardTrump>();
    trump->m_id(cid);
    return trump;
}

// A model without a view, or with a view of another class, is left alone. The suit can therefore
// be set before ZQVCardTrump::trump() has linked the two.
void ZQMCardTrump::onSetSuit() {
    if (auto* view = dynamic_cast<ZQVCardTrump*>(m_view.get())) view->update();
}

ZQVCardTrump* ZQVCardTrump::trump(const std::shared_ptr<ZQMCardTrump>& model, ZQVGameObject& parent,
                                  const Places& places, bool showCard, bool showSuit, bool rotated) {
    auto* trump = ZQVCardSpriteStorage::current()->CardTrumpPrefab.object()->clone()->get<ZQVCardTrump>();
    const auto* seat = dynamic_cast<Place::ZQVGamePlace*>(&parent);
    // A seat is asked for its game, and any other parent is taken as the table itself. If it is
    // neither, the cast of null leaves the owner null.
    trump->m_owner = dynamic_cast<ZQVGame*>(seat ? seat->m_game() : dynamic_cast<IZQVGame*>(&parent));
    if (!places.card.empty()) trump->m_templateCard = parent.object().find(places.card);
    if (!places.suit.empty()) trump->m_templateSuit = parent.object().find(places.suit);
    // The card's place goes first, then the suit's, then the parent itself. showSuit() relies on
    // this order when it positions the icon.
    engine::Object* place = trump->m_templateCard ? trump->m_templateCard.get() : trump->m_templateSuit.get();
    trump->object().setParent(place ? place : &parent.object());
    trump->m_showCard = showCard;
    trump->m_showSuit = showSuit;
    trump->m_rotated = rotated;
    trump->m_model = model;
    // The link and the flags above must be set before update(), which does nothing without a model
    // and reads the flags to choose the parts.
    model->m_view = trump;
    trump->update();
    return trump;
}

void ZQVCardTrump::onStart() {
    ZQVCard::onStart();
    update();
}

// Stores a card's id, from which showIcon() gets the suit back through m_suit(). Nothing is
// redrawn here: that is left to the model's onSetSuit().
void ZQVCardTrump::setSuit(ZQCardSuit suit) {
    m_model->m_id(suit * ZQMCard::piecesInSuit);
}

namespace {
/// Scales the part to the size of its place.
void fill(engine::Object& part, const engine::Object& place) {
    // A part of 60 by 90 in a place of 120 by 180 gets the scale 2 by 2. The lower limit of 1
    // prevents a division by zero for a part without size.
    part.transform().setScale(
        engine::Vec3(place.transform().size() / glm::max(part.transform().size(), engine::Vec2(1)), 1));
}
}  // namespace

void ZQVCardTrump::update() {
    if (!m_model) return;
    // Hidden first, because showCard() and showSuit() return early without a place and would leave
    // an old picture in view.
    cardView->setActive(false);
    suitView->setActive(false);
    if (m_showCard) showCard();
    if (m_showSuit) showSuit();
}

void ZQVCardTrump::showCard() {
    if (!m_templateCard) return;
    // An id of 0 stands for no card, so the card's picture stays hidden.
    cardView->setActive(m_model->m_id() > 0);
    fill(*cardView, *m_templateCard);
    if (m_rotated && !m_showSuit) rotateTo(90);
    disclosed(false);
}

void ZQVCardTrump::showSuit() {
    if (!m_templateSuit) return;
    fill(*suitView, *m_templateSuit);
    // With two different places this object lies in the card's, so the icon is moved to the suit's
    // position. Otherwise it lies in the suit's place already and the icon stays at its origin.
    const bool apart = m_templateCard && m_templateCard.get() != m_templateSuit.get();
    suitView->transform().setPosition(apart ? m_templateSuit->transform().position() : engine::Vec3(0));
    if (!m_showCard) suitView->transform().setRotation(m_templateSuit->transform().rotation());
    showIcon();
}

void ZQVCardTrump::showSuit2() {
    cardView->setActive(false);
    showIcon();
}

void ZQVCardTrump::showIcon() {
    const ZQCardSuit suit = m_model->m_suit();
    // The suit is the index. Slot 0 has no icon, hence the null test in the loop.
    engine::Object* const icons[] = {nullptr, suit_spade, suit_club, suit_diamond, suit_heart, suit_ace};
    for (engine::Object* icon : icons)
        if (icon) icon->setActive(false);
    suitView->setActive(suit != ZQCardSuitNone);
    // Values above ZQCardSuitJoker are cut down to its slot and share its icon, which keeps the
    // index inside the array.
    if (suit >= ZQCardSuitSpades && suit <= ZQCardSuitAce) icons[std::min<int>(suit, ZQCardSuitJoker)]->setActive(true);
}

}  // namespace ZQ::Game::Common::Card
