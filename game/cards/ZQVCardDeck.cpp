/*
 * Shows the stock, the discarded cards and the won ones, places where cards drop out of sight. The
 * deck owns a row of backs and shows as many as the model has cards, up to the length of the row;
 * a drawn card gets a new view and loses it on its return. Trash and trick share one placeCard(),
 * which swallows the card or lets it fade. setDelay() must come before a card is placed or drawn,
 * since both read m_delay.
 */
#include "game/cards/ZQVCardDeck.h"

#include "engine/Class.h"
#include "game/cards/ZQMCardDeck.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/table/ZQVGame.h"
#include "ui/ZQVTweens.h"

static const auto deck = engine::Class<ZQVCardDeck>("ZQ::Game::Common::Card::ZQVCardDeck")
                             .base<ZQVCardCollection>()
                             .field("cardsPlace", &ZQVCardDeck::cardsPlace)
                             .field("cardsCount", &ZQVCardDeck::cardsCount);
static const auto trash = engine::Class<ZQVCardTrash>("ZQ::Game::Common::Card::ZQVCardTrash").base<ZQVCardCollection>();
static const auto trick = engine::Class<ZQVCardTrick>("ZQ::Game::Common::Card::ZQVCardTrick").base<ZQVCardTrash>();

namespace ZQ::Game::Common::Card {

ZQVCardDeck* ZQVCardDeck::deck(const std::shared_ptr<ZQMCardDeck>& model, ZQVGame& game, const std::string& name,
                               std::int32_t backs) {
    auto* deck = ZQVCardSpriteStorage::current()->DeckPrefab.object()->clone()->get<ZQVCardDeck>();
    if (backs > 0) deck->cardsCount = backs;
    // makeBacks() needs the prefab that attachToTable() sets and the final cardsCount. setImage()
    // comes last, as it needs the model and the backs.
    deck->attachToTable(game, name, model);
    deck->makeBacks();
    deck->setImage();
    return deck;
}

void ZQVCardDeck::makeBacks() {
    for (std::int32_t i = 0; i < cardsCount; ++i) {
        auto* back = m_cardPrefab.object()->clone(cardsPlace)->get<ZQVCard>();
        back->setCard(0);
        // With a card 100 wide, three backs stand at x = 0, 4 and 8.
        back->transform().setPosition({pieceSize().x / 25 * static_cast<float>(i), 0, 0});
        back->fit(pieceSize(), false);
        // The backs stay out of m_cards, so clean() and the property methods don't touch them.
        m_cardViews.emplace_back(back);
    }
}

void ZQVCardDeck::setImage() {
    const std::int32_t left = m_model ? m_model->cardCount() : 0;
    // With three backs and two cards left, only the third back is hidden; with none left, all are.
    for (std::size_t i = 0; i < m_cardViews.size(); ++i)
        if (m_cardViews[i]) m_cardViews[i]->object().setActive(static_cast<std::int32_t>(i) < left);
}

void ZQVCardDeck::onReturnCard(const ZQMCardPtr& card) {
    if (card->m_view && m_owner) m_owner->removeChild(card->m_view);
    // A card has no view while it lies in the deck; onDrawCard() makes a new one.
    card->m_view = nullptr;
    setImage();
}

void ZQVCardDeck::onDrawCard(const ZQMCardPtr& card) {
    ZQVCard* view = ZQVCard::card(m_cardPrefab, *m_owner, card);
    card->m_view = view;
    const auto lay = [this](ZQVCard& drawn) {
        drawn.bringToFront();
        drawn.fit(pieceSize(), false);
        drawn.transform().setWorldPosition(slot().transform().worldPosition());
    };
    // The delayed step below takes this parent as the sign that the card is still here.
    view->object().setParent(&object());
    lay(*view);
    later(m_delay, [this, lay, drawn = engine::WeakRef<ZQVCard>(view)] {
        // The card may have gone to another pile meanwhile.
        if (drawn && drawn->object().parent() == &object()) {
            drawn->disclosed(true);
            lay(*drawn);
        }
        // This is outside the test, since the stock has shrunk even if the card has already moved
        // on.
        setImage();
    });
}

void ZQVCardDeck::placeCard(ZQVCard* card, std::int32_t) {
    // The card's view may be gone when the delay ends, hence the weak reference and the test.
    later(m_delay, [this, placed = engine::WeakRef<ZQVCard>(card)] {
        if (!placed) return;
        placed->highlighted(false);
        swallow(*placed);
        setImage();
    });
}

void ZQVCardDeck::clean() {
    ZQVCardCollection::clean();
    // The backs follow the model, so they stay if it still holds cards.
    setImage();
}

void ZQVCardDeck::destroy() {
    if (m_owner) m_owner->removeChild(this);
}

ZQVCardTrash* ZQVCardTrash::trash(const std::shared_ptr<ZQMCardTrash>& model, ZQVGame& game, const std::string& name,
                                  bool dissolve) {
    auto* trash = ZQVCardSpriteStorage::current()->TrashPrefab.object()->clone()->get<ZQVCardTrash>();
    trash->attachToTable(game, name, model);
    trash->m_dissolve = dissolve;
    return trash;
}

ZQVCardTrick* ZQVCardTrick::trick(const std::shared_ptr<ZQMCardTrick>& model, ZQVGame& game, engine::Object& seat,
                                  const std::string& name, bool dissolve) {
    auto* trick = ZQVCardSpriteStorage::current()->TrickPrefab.object()->clone()->get<ZQVCardTrick>();
    trick->attachToTable(game, name, model);
    // attachToTable() sets a parent too, so the seat has to come after it. The slot found below
    // the object called `name` is kept.
    trick->object().setParent(&seat);
    trick->m_dissolve = dissolve;
    return trick;
}

void ZQVCardTrash::placeCard(ZQVCard* card, std::int32_t) {
    later(m_delay, [this, placed = engine::WeakRef<ZQVCard>(card)] {
        if (!placed) return;
        placed->highlighted(false);
        if (!m_dissolve) return swallow(*placed);
        placed->object().setParent(&object(), true);
        fade(*placed);
    });
}

void ZQVCardTrash::destroy() {
    if (m_owner) m_owner->removeChild(this);
}

}  // namespace ZQ::Game::Common::Card
