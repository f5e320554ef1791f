#include "slots/bonus/ZQVSlotGambleCardColorSuit.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"
#include "slots/bonus/ZQVSlotCard.h"

namespace ZQ::Slot::Gamble {

using Game = ZQVSlotGambleCardColorSuit;
using Bonus::at;

static const auto description = engine::Class<Game>("ZQ::Slot::Gamble::ZQVSlotGambleCardColorSuit")
                                    .base<CardGamble>()
                                    .field("m_piki", &Game::m_piki)
                                    .field("m_trefi", &Game::m_trefi)
                                    .field("m_bubni", &Game::m_bubni)
                                    .field("m_chervi", &Game::m_chervi)
                                    .field("m_history", &Game::m_history)
                                    .maybe("m_txt_top1", &Game::m_txt_top1)
                                    .maybe("m_txt_top2", &Game::m_txt_top2)
                                    .operation("onRed", &Game::onRed)
                                    .operation("onBlack", &Game::onBlack)
                                    .operation("onPiki", &Game::onPiki)
                                    .operation("onTrefi", &Game::onTrefi)
                                    .operation("onBubni", &Game::onBubni)
                                    .operation("onChervi", &Game::onChervi);

Game::ZQVSlotGambleCardColorSuit() {
    m_id = Slots::ZQMSlotModel::GAMBLE_TYPE_COLOR_SUIT;
    m_loseTime = 3;
    m_takeTime = 0;
}

void Game::prepare() {
    engine::write(m_txt_top1, own("gamble_top_text1"));
    engine::write(m_txt_top2, own("gamble_top_text2"));
}

void Game::begin() {
    CardGamble::begin();
    m_cards_count = 0;
    sounds().playDoubleLoop(0.2f);
    for (const auto& card : m_history) {
        card->showCard(0);
        card->hideCard();
    }
}

void Game::buttonsEnable(bool guess, bool take) {
    CardGamble::buttonsEnable(guess, take);
    for (const auto& suit : {m_piki, m_trefi, m_bubni, m_chervi}) suit->enable(guess);
}

std::string Game::question(bool take) const {
    return own(take ? "gamble_choose_or_take" : "gamble_choose");
}

void Game::offered(const ZQData& turn) {
    if (const auto history = turn.attrStr("history")) {
        // The newest one comes first.
        const auto cards = numbers(history);
        m_cards_count = static_cast<std::int32_t>(cards.size());
        for (std::int32_t i = 1; i <= m_cards_count; ++i)
            if (auto* card = at(m_history, i)) card->showCard(cards[static_cast<std::size_t>(m_cards_count - i)]);
    }
    CardGamble::offered(turn);
}

void Game::turn(const char* type, std::int32_t suit) {
    guess(type, suit);
    auto* card = at(m_history, m_cards_count + 1);
    if (!card) return;
    card->object().setActive(true);
    card->flipToFace(true);
}

/// A card that has won gets its face with the next offer.
void Game::drawn(std::int32_t card, bool won) {
    auto* turned = at(m_history, m_cards_count + 1);
    if (!won && turned) turned->showCard(card);
}

}  // namespace ZQ::Slot::Gamble
