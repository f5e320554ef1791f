/*
 * Runs a gamble in which the player guesses the colour or the suit of the next card. Each offer
 * lays the past cards out in m_history and sets m_cards_count to their number, so the place after
 * them belongs to the next guess. turn() sends that guess and flips the card there, and drawn()
 * gives it a face at once only if the guess has lost.
 */
#include "slots/bonus/ZQVSlotGambleCardColorSuit.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"
#include "slots/bonus/ZQVSlotCard.h"

namespace ZQ::Slot::Gamble {

using CardColorSuit = ZQVSlotGambleCardColorSuit;
using Bonus::at;

static const auto declaration = engine::Class<CardColorSuit>("ZQ::Slot::Gamble::ZQVSlotGambleCardColorSuit")
                                    .base<CardGamble>()
                                    .field("m_piki", &CardColorSuit::m_piki)
                                    .field("m_trefi", &CardColorSuit::m_trefi)
                                    .field("m_bubni", &CardColorSuit::m_bubni)
                                    .field("m_chervi", &CardColorSuit::m_chervi)
                                    .field("m_history", &CardColorSuit::m_history)
                                    .optional("m_txt_top1", &CardColorSuit::m_txt_top1)
                                    .optional("m_txt_top2", &CardColorSuit::m_txt_top2)
                                    .operation("onRed", &CardColorSuit::onRed)
                                    .operation("onBlack", &CardColorSuit::onBlack)
                                    .operation("onPiki", &CardColorSuit::onPiki)
                                    .operation("onTrefi", &CardColorSuit::onTrefi)
                                    .operation("onBubni", &CardColorSuit::onBubni)
                                    .operation("onChervi", &CardColorSuit::onChervi);

CardColorSuit::ZQVSlotGambleCardColorSuit() {
    m_id = Slots::ZQMSlotModel::GAMBLE_TYPE_COLOR_SUIT;
    m_loseTime = 3;
    m_takeTime = 0;
}

void CardColorSuit::prepare() {
    engine::setText(m_txt_top1, own("gamble_top_text1"));
    engine::setText(m_txt_top2, own("gamble_top_text2"));
}

void CardColorSuit::begin() {
    CardGamble::begin();
    m_cards_count = 0;
    sounds().playDoubleLoop(0.2f);
    for (const auto& card : m_history) {
        // The value goes back to 0 before the card is hidden, so that a card which turn()
        // activates later does not still carry one from the last game.
        card->showCard(0);
        card->hideCard();
    }
}

void CardColorSuit::buttonsEnable(bool guess, bool take) {
    CardGamble::buttonsEnable(guess, take);
    // The suit buttons follow `guess` alone; `take` matters only to the base class.
    for (const auto& suit : {m_piki, m_trefi, m_bubni, m_chervi}) suit->enable(guess);
}

std::string CardColorSuit::question(bool take) const {
    return own(take ? "gamble_choose_or_take" : "gamble_choose");
}

void CardColorSuit::offered(const ZQData& turn) {
    if (const auto history = turn.attrStr("history")) {
        // The newest one comes first.
        const auto cards = numbers(history);
        m_cards_count = static_cast<std::int32_t>(cards.size());
        // Places count from 1 and the list is read backwards: for "5,9,12", place 1 gets 12 and
        // place 3 gets 5, the newest. Cards for which the row has no place are skipped.
        for (std::int32_t i = 1; i <= m_cards_count; ++i)
            if (auto* card = at(m_history, i)) card->showCard(cards[static_cast<std::size_t>(m_cards_count - i)]);
    }
    CardGamble::offered(turn);
}

void CardColorSuit::turn(const char* type, std::int32_t suit) {
    guess(type, suit);
    auto* card = at(m_history, m_cards_count + 1);
    // With a full row the guess has still been sent, but no card turns.
    if (!card) return;
    card->object().setActive(true);
    card->flipToFace(true);
}

/// A card that has won gets its face with the next offer.
void CardColorSuit::drawn(std::int32_t card, bool won) {
    // The count changes only in begin() and offered(), so this is still the card that turn()
    // flipped.
    auto* turned = at(m_history, m_cards_count + 1);
    if (!won && turned) turned->showCard(card);
}

}  // namespace ZQ::Slot::Gamble
