/*
 * Lays out the cards in the middle of a table, in rows and columns or, in the round variant, on
 * one spot per seat. m_cards mirrors the model by index: a null entry is a gap, and a view without
 * a model marks a free place. placeCard() and removeCard() just change that list; displayCards()
 * takes a snapshot of it, show() checks the snapshot after the delay, placeCards() works out
 * targets and put() starts the movement. settleField() has to come first, because the layout
 * divides by the row count and reads the model and the rectangle.
 */
#include "game/cards/ZQVCardField.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQVGame.h"
#include "game/table/ZQVGamePlace.h"
#include "ui/ZQVTweens.h"

// The rotation template is optional because put() falls back to angle 0 without it.
static const auto field = engine::Class<ZQVCardField>("ZQ::Game::Common::Card::ZQVCardField")
                              .base<ZQVCardCollection>()
                              .field("m_straight", &ZQVCardField::m_straight)
                              .optional("m_rotationTemplate", &ZQVCardField::m_rotationTemplate);
static const auto round_ =
    engine::Class<ZQVCardFieldRound>("ZQ::Game::Common::Card::ZQVCardFieldRound").base<ZQVCardField>();

namespace ZQ::Game::Common::Card {

void ZQVCardField::settleField(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game, const std::string& name,
                               std::int32_t resizeType) {
    attachToTable(game, name, model);
    m_resizeType = resizeType;
    // At least 1, since displayCards() and placeCards() divide by it.
    m_rows = std::max(1, model->m_rows);
    game.m_fieldObjects.emplace_back(this);
}

ZQVCardField* ZQVCardField::field(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game, const std::string& name,
                                  std::int32_t resizeType) {
    auto* field = ZQVCardSpriteStorage::current()->FieldPrefab.object()->clone()->get<ZQVCardField>();
    field->settleField(model, game, name, resizeType);
    if (!model->m_cards.empty()) field->restore();
    return field;
}

void ZQVCardField::destroy() {
    // Undoes the registration made in settleField(); without an owner there is none to undo.
    if (m_owner) std::erase_if(m_owner->m_fieldObjects, [this](const auto& field) { return field.get() == this; });
}

// Grows the list with null gaps up to `pos`: with 3 entries and `pos` 5 the size becomes 6, and 3
// and 4 stay empty. A negative `pos` counts as 0, and the slot's former entry is overwritten.
void ZQVCardField::placeCard(ZQVCard* card, std::int32_t pos) {
    card->object().setParent(&object(), true);
    const auto at = static_cast<std::size_t>(std::max(0, pos));
    if (at >= m_cards.size()) m_cards.resize(at + 1);
    m_cards[at] = card;
}

void ZQVCardField::removeCard(ZQVCard* card) {
    // The slot is emptied rather than erased, because erasing would shift every later card to
    // another row or column.
    for (auto& view : m_cards)
        if (view.get() == card) view = nullptr;
    if (std::none_of(m_cards.begin(), m_cards.end(), [](const auto& view) { return view && view->m_model; }))
        m_cards.clear();
}

void ZQVCardField::dropPlaces() {
    // The list is emptied before the views are removed, so the loop works on a copy of its own.
    const Views places = std::exchange(m_availCards, {});
    for (const auto& place : places)
        if (place) remove(*place);
}

// Places last for one layout: the old ones are removed here, and views without a model now in
// m_cards become the new ones. Entries beyond the model's count are skipped unless they are
// places.
void ZQVCardField::displayCards(float delay) {
    dropPlaces();
    Views pieces;
    const auto count = static_cast<std::size_t>(m_model->cardCount());
    for (std::size_t i = 0; i < std::max(count, m_cards.size()); ++i) {
        ZQVCard* view = i < m_cards.size() ? m_cards[i].get() : nullptr;
        if (view && view->object().destroying()) view = nullptr;
        const bool place = view && !view->m_model;
        if (i >= count && !place) continue;
        if (place) {
            m_availCards.emplace_back(view);
            // Row 0 is white and the other rows yellow: with 2 rows, index 4 is white and index 5
            // yellow.
            i % static_cast<std::size_t>(m_rows) ? view->setYellow() : view->setWhite();
        }
        // With 2 rows and 4 cards in the model, a place at index 4 becomes piece 4, and the list
        // is padded to 6, so the place has column 2 to itself.
        pieces.emplace_back(view);
        // A free place behind the cards gets a column of its own.
        if (i >= count) pieces.resize(pieces.size() + static_cast<std::size_t>(m_rows) - 1);
    }
    later(delay, [this, pieces] { show(pieces); });
}

void ZQVCardField::show(const Views& pieces) {
    Pieces shown;
    for (const auto& piece : pieces) {
        // Pieces that have gone elsewhere meanwhile belong to another pile.
        const bool here = piece && !piece->object().destroying() &&
                          std::any_of(m_cards.begin(), m_cards.end(), [&](auto& v) { return v.get() == piece.get(); });
        // A card that has left becomes null instead of being dropped, which keeps the others in
        // their columns.
        shown.push_back(here ? piece.get() : nullptr);
        if (!here || !piece->m_model) continue;
        piece->disclosed(false);
        piece->setInverted(false);
        piece->bringToFront();
        if (ZQVRectTransformAlphaExtension::getAlpha(*piece) == 0) piece->alphaTo(1, 1, 0);
    }
    // Reset before the layout, so that the first put() of this one hooks onMoveEnd again.
    moved_ = false;
    placeCards(shown);
}

void ZQVCardField::restore() {
    if (!m_model) return;
    clean();
    for (const auto& card : m_model->m_cards) {
        // A gap still takes an entry, because the index decides the row and column.
        if (card->m_gap) {
            m_cards.emplace_back();
            continue;
        }
        ZQVCard* view = ZQVCard::card(m_cardPrefab, *m_owner, card);
        card->m_view = view;
        lodge(*view);
        m_cards.emplace_back(view);
    }
    displayCards(0);
}

void ZQVCardField::put(ZQVCard& card, engine::Vec2 target) {
    const bool place = !card.m_model, tilted = !m_straight;
    card.placed = true;
    // A tilted card that already lies there is left alone; otherwise each layout would give it a
    // new random angle. It doesn't count as moved either.
    if (tilted && card.liesAt(target)) return;
    // The first card to get this far reports for the whole layout. The weak reference covers a
    // field that is gone before the movement ends, and arrange() gets the cards as they are at
    // that moment.
    if (!std::exchange(moved_, true))
        card.onMoveEnd = [self = engine::WeakRef<ZQVCardField>(this)](ZQVObject&) {
            if (self) self->arrange(self->m_cards);
        };
    const float duration = m_immediate || (tilted && place) ? 0 : card.m_animationDuration;
    float angle = tilted ? static_cast<float>(ZQCommon::getRnd(0, 10) - 5) : 0;
    if (tilted && place) angle = m_rotationTemplate ? m_rotationTemplate->transform().angles().z : 0;
    const engine::Vec2 size = pieceSize();
    card.rotateTo(angle, duration, 0, ZQVTweenMethod::EaseInOut);
    // The shorter side is always the width, so a piece size of 96.7 by 64.2 gives 64 by 96.
    card.fit({std::floor(std::min(size.x, size.y)), std::floor(std::max(size.x, size.y))}, duration > 0);
    card.moveTo(target.x, target.y, duration, 0, ZQVTweenMethod::EaseInOut);
    card.alphaTo(1, duration, 0);
    if (tilted) card.bringToFront();
}

void ZQVCardField::placeCards(const Pieces& pieces) {
    // Counts full columns, which keeps the index column * m_rows + row within `pieces`.
    const auto columns = static_cast<std::int32_t>(pieces.size()) / m_rows;
    if (columns < 1) return;
    // In whole units, like everything that lies on a table.
    const engine::Vec2 size = pieceSize();
    const auto longSide = static_cast<std::int32_t>(std::max(size.x, size.y)),
               shortSide = static_cast<std::int32_t>(std::min(size.x, size.y)),
               room = static_cast<std::int32_t>(m_view->transform().width()) - shortSide;
    // `step` is first the smallest distance allowed between columns, and `group` is how many
    // columns fit side by side at it. With a width of 460 and a short side of 60, `room` is 400.
    // Ten columns need 9 * 60 = 540, so a group holds 400 / 60 + 1 = 7, and the step widens to
    // min(400 / 6, 68) = 66. With oneGroup all ten stay together at a step of 44.
    std::int32_t step = m_resizeType == oneGroup ? 1 : std::max(1, shortSide), group = columns;
    if (step * (columns - 1) > room) group = std::max(1, room / step + 1);
    if (group >= 2) step = std::min(room / (group - 1), shortSide + 8);
    // A single row would divide by zero. Three rows of cards 100 long in a height of 400 get 300 /
    // 2 = 150, limited to 120, and lie at 120, 0 and -120.
    const std::int32_t down =
        m_rows < 2
            ? 0
            : std::clamp((static_cast<std::int32_t>(m_view->transform().height()) - longSide) / (m_rows - 1), 15, 120);
    for (std::int32_t column = 0; column < columns; ++column) {
        // Each group is centred by its own size: of ten columns in groups of 7, the last three lie
        // at -66, 0 and 66 if the step is 66.
        const std::int32_t in = column % group, beside = std::min(group, columns - (column - in));
        const std::int32_t x = -((beside - 1) * step / 2) + in * step;
        for (std::int32_t row = 0; row < m_rows; ++row) {
            ZQVCard* card = pieces[static_cast<std::size_t>(column * m_rows + row)];
            if (card) put(*card, engine::Vec2(x, (m_rows - 1) * down / 2 - row * down));
        }
    }
}

ZQVCardFieldRound* ZQVCardFieldRound::field(const std::shared_ptr<ZQMCardField>& model, ZQVGame& game,
                                            const std::string& name, std::int32_t resizeType) {
    auto* field = ZQVCardSpriteStorage::current()->FieldRoundPrefab.object()->clone()->get<ZQVCardFieldRound>();
    field->settleField(model, game, name, resizeType);
    for (int spot = 1; spot <= 4; ++spot)
        if (engine::Object* found = field->m_view->child(fmt::format("card ({})", spot)))
            field->m_placers.emplace_back(found);
    // Has to precede restore(), as placeCards() lays nothing while the seats have no spots.
    field->setDirection();
    if (!model->m_cards.empty()) field->restore();
    return field;
}

void ZQVCardFieldRound::setDirection() {
    m_directionsPlacers.clear();
    const auto& game = m_owner->m_model();
    for (std::int32_t seat = 0; game && seat < game->placeCount(); ++seat) {
        const auto* view =
            dynamic_cast<const Place::ZQVGamePlace*>(game->m_places[static_cast<std::size_t>(seat)]->m_view());
        const std::string align = view ? view->m_align() : "";
        // Any other alignment, and a seat without a view, gets spot 0.
        m_directionsPlacers.push_back(align == "UL" ? 1 : align == "UR" ? 2 : align == "DR" ? 3 : 0);
    }
}

void ZQVCardFieldRound::placeCards(const Pieces& pieces) {
    if (m_directionsPlacers.empty()) return;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        // The piece's index stands for the seat and wraps around: with 4 seats, piece 5 goes to
        // the spot of seat 1. Null pieces are skipped but still use up their index.
        const std::size_t spot = m_directionsPlacers[i % m_directionsPlacers.size()];
        if (!pieces[i] || spot >= m_placers.size()) continue;
        put(*pieces[i], glm::trunc(engine::Vec2(m_placers[spot]->transform().position())));
    }
}

}  // namespace ZQ::Game::Common::Card
