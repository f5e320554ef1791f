#include "slots/bonus/ZQVSlotGambleHighCard.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/bonus/ZQVSlotCard.h"

namespace ZQ::Slot::Gamble {

using Game = ZQVSlotGambleHighCard;
using Bonus::at, Bonus::Highlight, Common::ZQGameButton, Slots::ZQMSlotUtil;

static const auto description = engine::Class<Game>("ZQ::Slot::Gamble::ZQVSlotGambleHighCard")
                                    .base<SideGame>()
                                    .field("m_cards", &Game::m_cards)
                                    .field("m_txtBet", &Game::m_txtBet)
                                    .field("m_txtWin", &Game::m_txtWin)
                                    .field("m_txtStep", &Game::m_txtStep)
                                    .field("m_panelContinue", &Game::m_panelContinue)
                                    .field("m_btnYes", &Game::m_btnYes)
                                    .field("m_btnNo", &Game::m_btnNo)
                                    .operation("selectCard", &Game::selectCard)
                                    .operation("continueGame", &Game::continueGame)
                                    .operation("exitGame", &Game::exitGame);

Game::ZQVSlotGambleHighCard() {
    m_id = Slots::ZQMSlotModel::GAMBLE_TYPE_HIGH_CARD;
}

void Game::prepare() {
    for (const auto& card : m_cards)
        if (auto* button = card->object().find<ZQGameButton>()) highlight_.buttons.emplace_back(button);
    m_txtStep->setText("");
    flashTime_ = 0.4f;
}

void Game::btnEnable(bool e) {
    for (const auto& button : highlight_.buttons) button->enable(e, false);
}

void Game::outline(std::int32_t pos) {
    const auto* card = at(m_cards, pos);
    const auto* button = card ? card->object().find<ZQGameButton>() : nullptr;
    if (button) Highlight::outline(*button, true);
}

void Game::showBacks() {
    for (const auto& card : m_cards) card->showCard(0);
    highlight_.reset(false);
}

void Game::showStep(std::int32_t step) {
    m_step = step;
    m_txtStep->setText(std::to_string(step));
}

void Game::begin() {
    m_lastWin = m_pos = 0;
    lost_ = false;
    show();
    showBacks();
    btnEnable(false);
    m_panelContinue->setActive(false);
    showStep(1);
    sounds().playDoubleLoop(0.5f);
}

void Game::offered(const ZQData& turn) {
    if (lost_) return;
    m_txtBet->setText(ZQMSlotUtil::points(turn.attrLong("bet"), false));
    // Who can only take it wins no more.
    m_txtWin->setText(m_actions == "exit" ? "" : ZQMSlotUtil::points(2 * turn.attrLong("bet"), false));
    if (m_actions == "select") {
        const auto cards = numbers(turn.attrStr("cards"));
        for (std::size_t i = 0; i < std::min(cards.size(), m_cards.size()); ++i) m_cards[i]->showCard(cards[i]);
        btnEnable(true);
    } else if (offers("deal") || offers("exit")) {
        btnEnable(false);
        if (m_pos > 1) outline(m_pos);
        m_lastWin = turn.attrLong("bet");
        callLater(&Game::showWinContinue, 2);
    }
}

void Game::selectCard(std::int32_t pos) {
    m_pos = pos;
    btnEnable(false);
    send("select", {{"pos", std::to_string(pos)}});
    outline(pos);
    if (auto* card = at(m_cards, pos)) card->flipToFace(true);
}

void Game::made(const ZQData& turn) {
    if (turn.isAttr("pos")) {
        m_pos = turn.attrInt("pos");
        const auto cards = numbers(turn.attrStr("cards"));
        for (std::size_t i = 0; i < std::min(cards.size(), m_cards.size()); ++i) {
            if (static_cast<std::int32_t>(i) + 1 != m_pos && m_cards[i]->m_id == 0) m_cards[i]->flipToFace(false);
            m_cards[i]->showCard(cards[i]);
        }
        m_lastWin = turn.attrLong("win");
        lost_ = m_lastWin == 0;
        if (lost_) {
            m_txtBet->setText("");
            m_txtWin->setText("");
            callLater(&Game::endGame, 3);
            sounds().playDoubleLose();
        } else {
            sounds().playDoubleWin();
        }
    }
    if (turn.attrStr("action") == "deal") showStep(m_step + 1);
}

void Game::showWinContinue() {
    m_panelContinue->setActive(true);
    m_btnYes->setActive(offers("deal"));
    m_btnYes->enable(true);
    m_btnNo->enable(true);
}

void Game::continueGame() {
    m_panelContinue->setActive(false);
    showBacks();
    send("deal");
    sounds().playDoubleContinue();
}

void Game::exitGame() {
    m_panelContinue->setActive(false);
    send("exit");
    sounds().playDoubleExit();
    finish(m_lastWin);
}

}  // namespace ZQ::Slot::Gamble
