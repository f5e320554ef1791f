/*
 * Creates the player's own hands: a row or a column that is flicked and dragged, and a row played
 * by taps. Each factory clones a prefab, applies the properties, builds the matching touch handler
 * and calls play(), which opens the cards, attaches the handler and settles the hand at the named
 * table object. Settling comes last because it may start a layout, and that already uses the
 * handler.
 */
#include "game/cards/ZQVCardHandActive.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "game/cards/ZQVCardSpriteStorage.h"

static const auto row = engine::Class<ZQVCardHandActive>("ZQ::Game::Common::Card::ZQVCardHandActive")
                            .base<ZQVCardHandLine>()
                            .field("m_dragging", &ZQVCardHandActive::m_dragging);
static const auto handColumn = engine::Class<ZQVCardHandColumnActive>("ZQ::Game::Common::Card::ZQVCardHandColumnActive")
                                   .base<ZQVCardHandColumn>()
                                   .field("m_dragging", &ZQVCardHandColumnActive::m_dragging);
static const auto columnClick =
    engine::Class<ZQVCardHandColumnActiveClick>("ZQ::Game::Common::Card::ZQVCardHandColumnActiveClick")
        .base<ZQVCardHandColumnActive>();
static const auto handClick =
    engine::Class<ZQVCardHandActiveClick>("ZQ::Game::Common::Card::ZQVCardHandActiveClick").base<ZQVCardHandActive>();

namespace ZQ::Game::Common::Card {

ZQVCardHandActive* ZQVCardHandActive::handActive(const Model& model, ZQVGame& game, Place::ZQVGamePlace* player,
                                                 const std::string& name, const Props& props) {
    auto* hand = ZQVCardSpriteStorage::current()->HandActivePrefab.object()->clone()->get<ZQVCardHandActive>();
    // Must come before the handler is built, which takes m_dragging from the hand.
    hand->apply(props);
    hand->play(model, game, name, player, std::make_unique<PieceTouch>(*hand, PieceTouch::Row, hand->m_dragging));
    return hand;
}

ZQVCardHandColumnActive* ZQVCardHandColumnActive::handActive(const Model& model, ZQVGame& game,
                                                             Place::ZQVGamePlace* player, const std::string& name,
                                                             const Props& props) {
    auto* hand =
        ZQVCardSpriteStorage::current()->HandColumnActivePrefab.object()->clone()->get<ZQVCardHandColumnActive>();
    hand->apply(props);
    auto touch = std::make_unique<PieceTouch>(*hand, PieceTouch::Column, hand->m_dragging);
    // The same limit as in ZQVCardHandColumn::placeCards(), including the minimum of 1, so that
    // touch and layout agree on where a column ends. With a maximum of 5, card 5 is the first of
    // the second column for both.
    touch->m_inLane = static_cast<std::size_t>(std::max(1, hand->m_maxCardInColumn));
    hand->play(model, game, name, player, std::move(touch));
    return hand;
}

ZQVCardHandActiveClick* ZQVCardHandActiveClick::handActive(const Model& model, ZQVGame& game,
                                                           Place::ZQVGamePlace* player, const std::string& name,
                                                           const Props& props) {
    auto* hand =
        ZQVCardSpriteStorage::current()->HandActiveClickPrefab.object()->clone()->get<ZQVCardHandActiveClick>();
    hand->apply(props);
    hand->play(model, game, name, player, std::make_unique<PieceTaps>(*hand, PieceTouch::Row));
    // Signed up after play(), so that a screen event finds a hand with its model and rectangle in
    // place. onScreen() then goes through displayCards(0), which lays the cards out for the new
    // size.
    hand->eventSign(ZQApplication::eventScreen, &ZQVCardHandActiveClick::onScreen);
    return hand;
}

}  // namespace ZQ::Game::Common::Card
