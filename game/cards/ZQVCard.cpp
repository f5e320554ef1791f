/*
 * Draws one card with the parts of a cloned prefab and links it to its model. disclosed() decides
 * between back and face and passes a number to setCard(), which picks the sprites, while
 * showMarks() chooses the upright or the inverted corner marks. Frames and the shadow are switched
 * separately, each behind a flag that skips repeated calls. move() leaves the layout to the views
 * of the two piles.
 */
#include "game/cards/ZQVCard.h"

#include <algorithm>

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/cards/ZQVCardCollection.h"
#include "game/cards/ZQVCardSpriteStorage.h"
#include "game/table/ZQVGame.h"
#include "services/ZQVSpriteStorage.h"

// Parts declared optional may be missing from a prefab, so setCard() tests the images of the
// corner marks before it sets their sprites.
static const auto declaration = engine::Class<ZQVCard>("ZQ::Game::Common::Card::ZQVCard")
                                    .base<ZQVActiveObject>()
                                    .field("Shine", &ZQVCard::Shine)
                                    .field("ShineY", &ZQVCard::ShineY)
                                    .field("ShineW", &ZQVCard::ShineW)
                                    .field("Shade", &ZQVCard::Shade)
                                    .field("MainView", &ZQVCard::MainView)
                                    .field("Center", &ZQVCard::Center)
                                    .field("Name1", &ZQVCard::Name1)
                                    .optional("Name2", &ZQVCard::Name2)
                                    .optional("Name1Inverted", &ZQVCard::Name1Inverted)
                                    .optional("Name2Inverted", &ZQVCard::Name2Inverted)
                                    .field("Suit1", &ZQVCard::Suit1)
                                    .optional("Suit2", &ZQVCard::Suit2)
                                    .optional("Suit1Inverted", &ZQVCard::Suit1Inverted)
                                    .optional("Suit2Inverted", &ZQVCard::Suit2Inverted)
                                    .field("Art", &ZQVCard::Art)
                                    .optional("ArtColor", &ZQVCard::ArtColor)
                                    .field("Disable", &ZQVCard::Disable);

namespace ZQ::Game::Common::Card {

ZQVCard* ZQVCard::card(const Prefab& prefab, ZQVGame& game) {
    engine::Object* copy = prefab.object()->clone();
    copy->setParent(&game.object());
    auto* card = copy->get<ZQVCard>();
    card->m_owner = &game;
    card->disclosed(true);
    card->setInverted(false);
    return card;
}

// The link goes one way here: the caller has to set the model's m_view, as
// ZQVCardDeck::onDrawCard() does. The back stays up until disclosed(false) is called.
ZQVCard* ZQVCard::card(const Prefab& prefab, ZQVGame& game, const ZQMCardPtr& model) {
    ZQVCard* view = card(prefab, game);
    view->m_model = model;
    return view;
}

void ZQVCard::onStart() {
    ZQVActiveObject::onStart();
    if (!m_state.empty()) stateChange(m_state);
}

// Without a model the back is shown even for false, as there is no number to draw.
void ZQVCard::disclosed(bool back) {
    m_disclosed = back;
    setCard(back || !m_model ? 0 : m_model->m_id());
}

void ZQVCard::setCard(std::int32_t index) {
    engine::setActive(MainView.get(), true);
    engine::setActive(Art.get(), index == 0);
    engine::setActive(ArtColor.get(), index == 0);
    engine::setActive(Center.get(), index != 0);
    showMarks(index != 0);
    if (index == 0) return;
    // Jokers have neither a suit nor a colour.
    static constexpr struct {
        const char *name, *color;
    } suits[] = {{"", ""}, {"spades", "black"}, {"clubs", "black"}, {"diamonds", "red"}, {"hearts", "red"}};
    // A negative index gives place -1 and so value 1. The clamp also keeps the subtraction from
    // overflowing at the lowest integer.
    const std::int32_t place = std::max(index, 0) - 1;  // a faulty server may send any number
    // With 13 cards in a suit, index 25 gives place 24, number 2 and value 13, the king of clubs.
    // Index 53 gives number 5, which selects the entry without a suit.
    const std::int32_t number = place / ZQMCard::piecesInSuit + 1;
    const std::int32_t value = place % ZQMCard::piecesInSuit + 2;
    const auto& [suit, color] = suits[number >= 1 && number <= 4 ? number : 0];
    const std::string name = value < ZQCardValueJ ? std::to_string(value) : figures_[value - ZQCardValueJ];
    // The string_view makes this compare text; two char pointers would compare addresses. Indexes
    // 5 and 18 qualify, and their corner marks remain those of a six.
    const bool joker = g_prefix == "joker" && value == 6 && color == std::string_view("black");
    // A name without a sprite falls back to cardBG, so a number outside the deck still draws
    // something.
    const auto sprite = [](const char* collection, const std::string& name) {
        auto found = ZQVSpriteStorage::getSprite(collection, "deck_54_card_" + name);
        return found ? found : ZQVCardSpriteStorage::current()->cardBG;
    };
    Center->setOverrideSprite(sprite("cardCenters", joker ? "jokers_B" : fmt::format("{}_{}", suit, name)));
    for (auto* image : {Suit1.get(), Suit2.get(), Suit1Inverted.get(), Suit2Inverted.get()})
        if (image) image->setOverrideSprite(sprite("cardSuits", fmt::format("suit_{}", suit)));
    for (auto* image : {Name1.get(), Name2.get(), Name1Inverted.get(), Name2Inverted.get()})
        if (image) image->setOverrideSprite(sprite("cardNames", fmt::format("{}_{}", color, name)));
}

void ZQVCard::showMarks(bool face) {
    for (auto* image : {Name1.get(), Name2.get(), Suit1.get(), Suit2.get()})
        engine::setActive(image, face && !inverted);
    for (auto* image : {Name1Inverted.get(), Name2Inverted.get(), Suit1Inverted.get(), Suit2Inverted.get()})
        engine::setActive(image, face && inverted);
}

void ZQVCard::setInverted(bool on) {
    inverted = on;
    showMarks(!m_disclosed);
}

// With `on` false no image passes the test, so all three frames go out and Shade comes back.
void ZQVCard::frame(bool& state, bool on, engine::Image* shown) {
    if (state == on) return;
    state = on;
    for (auto* image : {Shine.get(), ShineY.get(), ShineW.get()}) engine::setActive(image, on && image == shown);
    engine::setActive(Shade.get(), !on);
}

void ZQVCard::shadowed(bool on) {
    if (m_shadowed == on) return;
    m_shadowed = on;
    engine::setActive(Disable.get(), on);
}

// Shade isn't listed because frame() hides it when the frame goes on. A later setCard() switches
// MainView on again.
void ZQVCard::onlyFrame() {
    engine::setActive(MainView.get(), false);
    for (auto* image : {Center.get(), Art.get(), ArtColor.get(), Disable.get()}) engine::setActive(image, false);
    showMarks(false);
}

void ZQVCard::setYellow() {
    highlightedY(true);
    onlyFrame();
}
void ZQVCard::setWhite() {
    highlightedW(true);
    onlyFrame();
}

void ZQVCard::move(ZQVCardCollection* from, ZQVCardCollection* to, std::int32_t position, float delay) {
    if (from) {
        from->setDelay(delay);
        from->removeCard(this);
        from->displayCards(delay);
    }
    if (to) {
        // The delay applies to the target's layout only. A deck or trash would otherwise wait that
        // long before it takes the card in.
        to->setDelay(0);
        to->placeCard(this, position);
        to->displayCards(delay);
    }
}

std::shared_ptr<ZQMGameObject> ZQVCard::pile() const {
    return m_model ? m_model->location() : nullptr;
}

void ZQVCard::unlink() {
    // The model may have a newer view by now, and that link has to survive.
    if (m_model && m_model->m_view.get() == this) m_model->m_view = nullptr;
    m_model = nullptr;
}

}  // namespace ZQ::Game::Common::Card
