/*
 * Runs a double-up in which the player guesses the colour of the next card or takes the win, in a
 * plain and a classic style. The base class talks to the server: offered shows the stake and opens
 * the buttons, a guess closes them and is sent, and made reads the card and the win and calls the
 * drawn hook. The colour game shows the card there, and nextStep clears it 2 seconds later.
 * m_lastWin carries the result to these delayed calls and to finish.
 */
#include "slots/bonus/ZQVSlotGambleCardColor.h"

#include <utility>

#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "ui/EntranceAnimation.h"

namespace ZQ::Slot::Gamble {

using Slots::ZQMSlotUtil;
using CardColor = ZQVSlotGambleCardColor;
using Classic = ZQVSlotGambleCardColorClassic;

static const auto common = engine::Class<CardGamble>("ZQ::Slot::Gamble::CardGamble")
                               .base<SideGame>()
                               .field("m_red", &CardGamble::m_red)
                               .field("m_black", &CardGamble::m_black)
                               .field("m_take", &CardGamble::m_take)
                               .optional("m_txt_bet", &CardGamble::m_txt_bet)
                               .optional("m_txt_win", &CardGamble::m_txt_win)
                               .inSomeTemplate("m_txt_info", &CardGamble::m_txt_info)
                               .operation("onTake", &CardGamble::onTake);
static const auto declaration = engine::Class<CardColor>("ZQ::Slot::Gamble::ZQVSlotGambleCardColor")
                                    .base<CardGamble>()
                                    .field("m_cards", &CardColor::m_cards)
                                    .field("m_history", &CardColor::m_history)
                                    .field("m_card", &CardColor::m_card)
                                    .field("m_animator", &CardColor::m_animator)
                                    .operation("onRed", &CardColor::onRed)
                                    .operation("onBlack", &CardColor::onBlack);
static const auto classic = engine::Class<Classic>("ZQ::Slot::Gamble::ZQVSlotGambleCardColorClassic")
                                .base<CardColor>()
                                .field("m_suits", &Classic::m_suits)
                                .field("m_buttons", &Classic::m_buttons)
                                .field("m_black_big", &Classic::m_black_big)
                                .field("m_red_big", &Classic::m_red_big);

void CardGamble::buttonsEnable(bool guess, bool take) {
    m_red->enable(guess);
    m_black->enable(guess);
    m_take->enable(take);
}

void CardGamble::begin() {
    m_lastWin = staked_ = 0;
    lost_ = false;
    buttonsEnable(false, false);
    engine::setText(m_txt_info, "");
    show();
}

void CardGamble::offered(const ZQData& turn) {
    // After a lost guess the game only waits for its exit, so a late offer must not open the
    // buttons again.
    if (lost_) return;
    // The previous stake is 0 at the first offer, so nothing pops in then. A stake of 200 after
    // one of 100 means a guess was right.
    const std::int64_t bet = turn.attrLong("bet"), before = std::exchange(staked_, bet);
    // A player who may leave now would take the stake itself, and gambleExit passes m_lastWin to
    // finish.
    if (offers("exit")) m_lastWin = bet;
    engine::setText(m_txt_bet, ZQMSlotUtil::points(bet, false));
    engine::setText(m_txt_win, offers("deal") ? ZQMSlotUtil::points(2 * bet, false) : "");
    if (m_txt_bet && before && bet > before)
        EntranceAnimation::popIn(m_txt_bet->object(), 1.9f, 1);  // the player has guessed right
    if (offers("exit"))
        callLater(&CardGamble::turnOfferShow, 0.5f);
    else if (offers("deal"))
        turnOfferShow();
}

void CardGamble::turnOfferShow() {
    const bool take = offers("exit");
    const bool guess = offers("deal");
    engine::setText(m_txt_info, guess ? question(take) : localizable("slots.game_only_take"));
    buttonsEnable(guess, take);
}

void CardGamble::guess(const char* type, std::int32_t suit) {
    buttonsEnable(false, false);
    send("deal", {{"type", type}, {"suit", std::to_string(suit)}});
    sounds().playDoubleClick();
}

// Schedules the exit itself and does not wait for the reply, which is why made ignores the "exit"
// action.
void CardGamble::onTake() {
    buttonsEnable(false, false);
    taken();
    send("exit");
    callLater(&CardGamble::gambleExit, m_takeTime);
}

void CardGamble::made(const ZQData& turn) {
    if (turn.attrStr("action") == "exit" || !turn.isAttr("card")) return;
    // Set before drawn is called, because nextStep later reads it to tell a win from a loss. A win
    // of 0 is a lost guess.
    m_lastWin = turn.attrLong("win");
    buttonsEnable(false, false);
    drawn(turn.attrInt("card"), m_lastWin > 0);
    if (m_lastWin > 0) return sounds().continueDoubleLoop(sounds().playDoubleWin());
    lost_ = true;
    sounds().playDoubleLose();
    sounds().stopDoubleLoop(false);
    engine::setText(m_txt_bet, "");
    engine::setText(m_txt_win, "");
    engine::setText(m_txt_info, "");
    callLater(&CardGamble::gambleExit, m_loseTime);
}

CardColor::ZQVSlotGambleCardColor() {
    m_id = Slots::ZQMSlotModel::GAMBLE_TYPE_COLOR_SUIT;
}

void CardColor::show(engine::Image& image, const Sprites& pictures, SUIT suit) {
    if (suit < std::ssize(pictures)) image.setSprite(pictures[suit]);
}

void CardColor::fillHistory(const Sprites& pictures) {
    for (const auto& image : m_history)
        if (image) show(*image, pictures, BACK);
}

void CardColor::addHistory(const Sprites& pictures, SUIT suit) {
    // Runs from the last image to the second, so that each picture is copied before it is
    // overwritten. With three images, 1 goes to 2, then 0 to 1, and the new one takes place 0.
    for (std::size_t i = m_history.size(); i-- > 1;) m_history[i]->setSprite(m_history[i - 1]->sprite());
    if (!m_history.empty()) show(*m_history.front(), pictures, suit);
}

void CardColor::begin() {
    CardGamble::begin();
    sounds().playDoubleLoop(0.5f);
    m_card->object().setActive(false);
    fillHistory(m_cards);
    m_animator->play("black");
}

void CardColor::taken() {
    m_animator->play(m_isTurnBlack ? "black" : "red");
}

std::string CardColor::question(bool take) const {
    return localizable(take ? "slots.game_guess_or_take" : "slots.game_guess_ace");
}

void CardColor::choose(bool black) {
    if (isCallPending(&CardColor::nextStep)) {
        // A quick player doesn't have to wait until the last card has gone.
        cancelCalls(&CardColor::nextStep);
        // Runs before the new colour is shown, since after a win it starts a clip that would
        // replace the one for the choice. Its timer is cancelled so that the card does not enter
        // the history twice.
        nextStep();
    }
    m_isTurnBlack = black;
    m_animator->play(black ? "black" : "red");
    // Suits are numbered from 1 here, black ones first, so each colour is sent as the first of its
    // two suits.
    guess("color", black ? 1 : 3);
}

// Cards 1 to 52 come in blocks of 13 for each suit: 13 gives 25 / 13 = 1, and 14 gives 26 / 13 =
// 2. One is then subtracted, as SUIT starts at 0.
void CardColor::drawn(std::int32_t card, bool) {
    // A joker is a card of the colour that was not chosen.
    const std::int32_t suit = card > 52 ? (m_isTurnBlack ? 3 : 1) : std::clamp((card + 12) / 13, 1, 4);
    m_suit = static_cast<SUIT>(suit - 1);
    m_card->object().setActive(true);
    show(*m_card, m_cards, m_suit);
    // nextStep is virtual, so the classic game gets its own version through this call. After a
    // loss it still runs, as the default m_loseTime of 2.5 seconds is longer.
    callLater(&CardColor::nextStep, 2);
}

void CardColor::nextStep() {
    m_card->object().setActive(false);
    addHistory(m_cards, m_suit);
    if (m_lastWin > 0) m_animator->play("anim");
}

void Classic::prepare() {
    highlight_.buttons = m_buttons;
    flashTime_ = 0.3f;
}

void Classic::lamps(bool red, bool black) {
    m_red_big->object().setActive(red);
    m_black_big->object().setActive(black);
}

// The base call comes first because it fills the history with card images and plays "black". Both
// are then replaced by the classic look.
void Classic::begin() {
    CardColor::begin();
    lamps(false, false);
    fillHistory(m_suits);
    m_animator->play("card_color");
}

void Classic::choose(bool black) {
    CardColor::choose(black);
    // The lamps come on last, because the base call may run a pending nextStep, which turns them
    // off.
    lamps(!black, black);
}

void Classic::drawn(std::int32_t card, bool won) {
    CardColor::drawn(card, won);
    // The suit sign appears together with the card and not when the card goes.
    addHistory(m_suits, m_suit);
}

// Does not call the base version, which would add the card to the history a second time, with a
// card image instead of a suit sign.
void Classic::nextStep() {
    m_card->object().setActive(false);
    if (m_lastWin > 0) m_animator->play("card_color");
    lamps(false, false);
}

}  // namespace ZQ::Slot::Gamble
