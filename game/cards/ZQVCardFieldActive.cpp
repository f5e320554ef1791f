/*
 * Creates the fields that the player can touch, one played by flicks and drags and one by taps.
 * Both factories clone their prefab, apply the properties and hand a touch handler to play(),
 * which settles the field, attaches the handler and then shows the cards the model already has.
 * The two differ in prefab and handler; layout is inherited.
 */
#include "game/cards/ZQVCardFieldActive.h"

#include "engine/Class.h"
#include "game/cards/ZQVCardSpriteStorage.h"

static const auto activeField = engine::Class<ZQVCardFieldActive>("ZQ::Game::Common::Card::ZQVCardFieldActive")
                                    .base<ZQVCardField>()
                                    .field("m_dragging", &ZQVCardFieldActive::m_dragging);
static const auto fieldClick = engine::Class<ZQVCardFieldActiveClick>("ZQ::Game::Common::Card::ZQVCardFieldActiveClick")
                                   .base<ZQVCardFieldActive>();

namespace ZQ::Game::Common::Card {

void ZQVCardFieldActive::play(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game, const std::string& name,
                              std::int32_t resizeType, std::unique_ptr<PieceTouch> touch) {
    // The handler has to be attached before restore(), because the layout that restore() starts
    // ends in placeCards(), which uses touch().
    settleField(model, game, name, resizeType);
    listen(std::move(touch));
    if (!model->m_cards.empty()) restore();
}

ZQVCardFieldActive* ZQVCardFieldActive::fieldA(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game,
                                               const std::string& name, std::int32_t resizeType, const Props& props) {
    auto* field = ZQVCardSpriteStorage::current()->FieldActivePrefab.object()->clone()->get<ZQVCardFieldActive>();
    // Applied before the handler is built, as m_dragging is read for it below.
    field->apply(props);
    field->play(model, game, name, resizeType,
                std::make_unique<PieceTouch>(*field, PieceTouch::Field, field->m_dragging));
    return field;
}

ZQVCardFieldActiveClick* ZQVCardFieldActiveClick::fieldA(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game,
                                                         const std::string& name, std::int32_t resizeType,
                                                         const Props& props) {
    auto* field =
        ZQVCardSpriteStorage::current()->FieldActiveClickPrefab.object()->clone()->get<ZQVCardFieldActiveClick>();
    field->apply(props);
    // PieceTaps gets no dragging setting, so m_dragging has no say in how it is built.
    field->play(model, game, name, resizeType, std::make_unique<PieceTaps>(*field, PieceTouch::Field));
    return field;
}

}  // namespace ZQ::Game::Common::Card
