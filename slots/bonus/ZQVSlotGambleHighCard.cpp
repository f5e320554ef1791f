/*
 * Plays a double-up in which the player picks one card of a row against the dealer's. An offer to
 * "select" shows the cards and enables the buttons, selectCard() sends the pick, and made() turns
 * the cards over and notes the win. The next offer brings up the panel, where continueGame() risks
 * the win again and exitGame() leaves with it. m_lastWin carries the amount that finish() gets on
 * either way out, and lost_ blocks further offers until begin() clears it.
 */
#include "slots/bonus/ZQVSlotGambleHighCard.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/bonus/ZQVSlotCard.h"

namespace ZQ::Slot::Gamble {

using HighCard = ZQVSlotGambleHighCard;
using Bonus::at, Bonus::Highlight, Common::ZQGameButton, Slots::ZQMSlotUtil;

static const auto declaration = engine::Class<HighCard>("ZQ::Slot::Gamble::ZQVSlotGambleHighCard")
                                    .base<SideGame>()
                                    .field("m_cards", &HighCard::m_cards)
                                    .field("m_txtBet", &HighCard::m_txtBet)
                                    .field("m_txtWin", &HighCard::m_txtWin)
                                    .field("m_txtStep", &HighCard::m_txtStep)
                                    .field("m_panelContinue", &HighCard::m_panelContinue)
                                    .field("m_btnYes", &HighCard::m_btnYes)
                                    .field("m_btnNo", &HighCard::m_btnNo)
                                    .operation("selectCard", &HighCard::selectCard)
                                    .operation("continueGame", &HighCard::continueGame)
                                    .operation("exitGame", &HighCard::exitGame);

HighCard::ZQVSlotGambleHighCard() {
    m_id = Slots::ZQMSlotModel::GAMBLE_TYPE_HIGH_CARD;
}

void HighCard::prepare() {
    // Cards without a button are skipped, so an index in highlight_.buttons is not a position in
    // m_cards.
    for (const auto& card : m_cards)
        if (auto* button = card->object().find<ZQGameButton>()) highlight_.buttons.emplace_back(button);
    m_txtStep->setText("");
    flashTime_ = 0.4f;
}

void HighCard::btnEnable(bool e) {
    for (const auto& button : highlight_.buttons) button->enable(e, false);
}

void HighCard::outline(std::int32_t pos) {
    const auto* card = at(m_cards, pos);
    const auto* button = card ? card->object().find<ZQGameButton>() : nullptr;
    if (button) Highlight::outline(*button, true);
}

void HighCard::showBacks() {
    for (const auto& card : m_cards) card->showCard(0);
    highlight_.reset(false);
}

void HighCard::showStep(std::int32_t step) {
    m_step = step;
    m_txtStep->setText(std::to_string(step));
}

void HighCard::begin() {
    // A position left from the last game would make offered() outline a card that was not picked
    // in this one.
    m_lastWin = m_pos = 0;
    lost_ = false;
    show();
    showBacks();
    btnEnable(false);
    m_panelContinue->setActive(false);
    showStep(1);
    sounds().playDoubleLoop(0.5f);
}

void HighCard::offered(const ZQData& turn) {
    // After a loss the texts stay empty and no panel opens while endGame() is pending.
    if (lost_) return;
    // A bet of 50 is shown with a possible win of 100.
    m_txtBet->setText(ZQMSlotUtil::points(turn.attrLong("bet"), false));
    // A player who can only take the win has nothing more to win.
    m_txtWin->setText(m_actions == "exit" ? "" : ZQMSlotUtil::points(2 * turn.attrLong("bet"), false));
    if (m_actions == "select") {
        const auto cards = numbers(turn.attrStr("cards"));
        for (std::size_t i = 0; i < std::min(cards.size(), m_cards.size()); ++i) m_cards[i]->showCard(cards[i]);
        btnEnable(true);
    } else if (offers("deal") || offers("exit")) {
        btnEnable(false);
        // Positions count from 1, and 1 is the dealer's card; 0 means that no pick is known.
        if (m_pos > 1) outline(m_pos);
        // Here the bet is the win that stands, so exitGame() has the right amount even if made()
        // has not run before this offer.
        m_lastWin = turn.attrLong("bet");
        callLater(&HighCard::showWinContinue, 2);
    }
}

void HighCard::selectCard(std::int32_t pos) {
    m_pos = pos;
    // Disabled before the pick is sent, so that one offer gives one pick.
    btnEnable(false);
    send("select", {{"pos", std::to_string(pos)}});
    outline(pos);
    // The card starts to turn before its value is known; made() supplies the face.
    if (auto* card = at(m_cards, pos)) card->flipToFace(true);
    sounds().playDoubleOpen();
}

void HighCard::made(const ZQData& turn) {
    if (turn.isAttr("pos")) {
        m_pos = turn.attrInt("pos");
        const auto cards = numbers(turn.attrStr("cards"));
        for (std::size_t i = 0; i < std::min(cards.size(), m_cards.size()); ++i) {
            // The picked card is already turning since selectCard(), and a card with a value other
            // than 0 is already open. With position 3 picked and only the dealer's card open,
            // cards 2, 4 and 5 of five turn here.
            if (static_cast<std::int32_t>(i) + 1 != m_pos && m_cards[i]->m_id == 0) m_cards[i]->flipToFace(false);
            m_cards[i]->showCard(cards[i]);
        }
        m_lastWin = turn.attrLong("win");
        // A win of 0 is how the server's answer tells a loss.
        lost_ = m_lastWin == 0;
        if (lost_) {
            m_txtBet->setText("");
            m_txtWin->setText("");
            callLater(&HighCard::endGame, 3);
            sounds().playDoubleLose();
        } else {
            sounds().playDoubleWin();
        }
    }
    if (turn.attrStr("action") == "deal") showStep(m_step + 1);
}

void HighCard::showWinContinue() {
    m_panelContinue->setActive(true);
    // When only "exit" is offered, the panel opens with the No button alone.
    m_btnYes->setActive(offers("deal"));
    m_btnYes->enable(true);
    m_btnNo->enable(true);
}

void HighCard::continueGame() {
    m_panelContinue->setActive(false);
    showBacks();
    send("deal");
    sounds().playDoubleContinue();
}

void HighCard::exitGame() {
    m_panelContinue->setActive(false);
    send("exit");
    sounds().playDoubleExit();
    // The result goes out at once, without waiting for an answer to "exit".
    finish(m_lastWin);
}

}  // namespace ZQ::Slot::Gamble
