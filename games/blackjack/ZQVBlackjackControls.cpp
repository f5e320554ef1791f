/*
 * Turns the player's presses at a blackjack table into calls on the shared model or into turn
 * events, and redraws the buttons and the boxes from that model when events arrive. The moves run
 * in a cycle: an offer enables those that a box or the model names, a press disables all buttons
 * and sends the turn, and the next offer or an error enables them again. A touch on a box's felt
 * is sorted by the model's state into betting, taking off or sitting down. Both classes sign for
 * their events only after the base onCreate, which fetches the model that the handlers read.
 */
#include "games/blackjack/ZQVBlackjackControls.h"

#include "core/FilledText.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "engine/Toggle.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQMGameUser.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQVBlackjack.h"
#include "models/ZQMUser.h"

using namespace ZQ::Game::Blackjack;

static const auto buttons = engine::Class<ZQVBlackjackButtons>("ZQ::Game::Blackjack::ZQVBlackjackButtons")
                                .base<ZQVBlackjackPiece>()
                                .inSomeTemplate("m_repeat", &ZQVBlackjackButtons::m_repeat)
                                .inSomeTemplate("m_clear", &ZQVBlackjackButtons::m_clear)
                                .inSomeTemplate("m_deal", &ZQVBlackjackButtons::m_deal)
                                .inSomeTemplate("m_hit", &ZQVBlackjackButtons::m_hit)
                                .inSomeTemplate("m_stand", &ZQVBlackjackButtons::m_stand)
                                .inSomeTemplate("m_double", &ZQVBlackjackButtons::m_double)
                                .inSomeTemplate("m_insurance", &ZQVBlackjackButtons::m_insurance)
                                .inSomeTemplate("m_newGame", &ZQVBlackjackButtons::m_newGame)
                                .inSomeTemplate("m_split", &ZQVBlackjackButtons::m_split)
                                .operation("repeatBets", &ZQVBlackjackButtons::repeatBets)
                                .operation("clearBets", &ZQVBlackjackButtons::clearBets)
                                .operation("deal", &ZQVBlackjackButtons::deal)
                                .operation("hit", &ZQVBlackjackButtons::hit)
                                .operation("stand", &ZQVBlackjackButtons::stand)
                                .operation("doubleDown", &ZQVBlackjackButtons::doubleDown)
                                .operation("insurance", &ZQVBlackjackButtons::insurance)
                                .operation("split", &ZQVBlackjackButtons::split)
                                .operation("newGame", &ZQVBlackjackButtons::newGame);
static const auto felt = engine::Class<ZQVBlackjackPlaceButton>("ZQ::Game::Blackjack::ZQVBlackjackPlaceButton")
                             .base<ZQVBlackjackPiece>()
                             .inSomeTemplate("m_btn", &ZQVBlackjackPlaceButton::m_btn)
                             .inSomeTemplate("m_image", &ZQVBlackjackPlaceButton::m_image)
                             .inSomeTemplate("m_shine", &ZQVBlackjackPlaceButton::m_shine)
                             .operation("click", &ZQVBlackjackPlaceButton::click);

namespace ZQ::Game::Blackjack {

using State = ZQMBlackjack;

// The buttons.

void ZQVBlackjackButtons::onCreate() {
    ZQVBlackjackPiece::onCreate();
    // All nine start hidden. The show() at the end turns on those of the current state, and
    // returns early while there is no state, so then they stay hidden.
    for (const auto* button :
         {&m_repeat, &m_clear, &m_deal, &m_hit, &m_stand, &m_double, &m_insurance, &m_split, &m_newGame})
        engine::setActive(button->get(), false);
    eventSign(ZQEB::eChips, &ZQVBlackjackButtons::onChips);
    eventSign(ZQEB::eTurnOfferMy, &ZQVBlackjackButtons::onTurnOfferMy);
    eventSign(ZQEB::eTurnOfferGame, &ZQVBlackjackButtons::onTurnOfferGame);
    eventSign(ZQEB::eErrorTurn, &ZQVBlackjackButtons::onErrorTurn);
    for (const char* card : {ZQEB::eHit, ZQEB::eDoubleDown, ZQEB::eSplit})
        eventSign(card, &ZQVBlackjackButtons::onCard);
    eventSign(ZQEB::eChangeState, &ZQVBlackjackButtons::onChangeState);
    // The buttons are in view from the start. An offer enables them.
    disableButtons();
    // Without offers this sets only what is visible, so the buttons stay disabled as the line
    // before left them.
    show(nullptr);
}

/// The space bar never takes a card: a player who presses it once more still means "Deal".
void ZQVBlackjackButtons::engineUpdate() {
    if (m_deal && engine::input().wentDown(engine::Key::Space)) engine::input().tap(m_deal->object());
}

void ZQVBlackjackButtons::disableButtons() {
    for (const auto* button :
         {&m_repeat, &m_clear, &m_deal, &m_hit, &m_stand, &m_double, &m_insurance, &m_split, &m_newGame})
        if (*button) (*button)->setInteractable(false);
}

void ZQVBlackjackButtons::show(const Offers& offers) {
    const auto state = m_model->m_state;
    if (state == State::ZQBlackjackStateNone) return;
    const auto set = [&](engine::Button* button, bool shown, bool usable) {
        engine::setActive(button, shown);
        // Without offers a button keeps its earlier setting, so a mere change of state neither
        // enables nor disables it.
        if (button && offers) button->setInteractable(usable);
    };
    // Example: 50 in chips lie there unconfirmed, so settled is false and chips is true. Clear is
    // usable at once, and so is deal unless a deal is already under way, but repeat is not. Once
    // settled, the model's actions decide instead.
    const bool bets = state == State::ZQBlackjackStateBet, plays = state == State::ZQBlackjackStateGame;
    // Until the server has confirmed the chips, a press waits for that.
    const bool settled = m_model->isSettled(), chips = m_model->chips() > 0;
    set(m_repeat, bets, settled && m_model->canRepeat());
    set(m_clear, bets, settled ? m_model->isAction("clear_bet") : chips);
    set(m_deal, bets, !m_model->isDealing() && (settled ? m_model->isAction("deal") : chips));
    // These buttons appear with an offer. In a new round there has been none yet.
    const bool playing = plays && (offers || (m_hit && m_hit->object().active()));
    // From onCard() until the card has landed, an offer shows the moves but keeps them disabled.
    // landed() then calls show() again.
    const bool lies = !isCallPending(&ZQVBlackjackButtons::landed);
    // The same buttons play one hand after the other. They change to the next one once its last card lies there.
    if (playing && lies && hand_) object().setContentId(hand_);
    const std::pair<engine::Button*, const char*> moves[] = {
        {m_hit, "hit"}, {m_stand, "stand"}, {m_double, "double_down"}, {m_insurance, "insurance"}, {m_split, "split"}};
    // Testing offers first keeps an empty function from being called, which would throw.
    for (const auto& [button, word] : moves) set(button, playing, lies && offers && offers(word));
    // In the finish state this button waits for a call with offers, so the change of state alone
    // doesn't bring it up. In the other states it is hidden. Whether it can be pressed comes from
    // the model, not from the offers passed in.
    if (state != State::ZQBlackjackStateFinish || offers)
        set(m_newGame, state == State::ZQBlackjackStateFinish, m_model->isAction("new_game"));
}

/// The buttons wait until the card lies there, so that the player sees it before they press again.
void ZQVBlackjackButtons::onCard(ZQEvent& e) {
    const auto box = boxIn(e);
    if (!box || !box->isMyPlace()) return;
    // A second card during the flight restarts the wait, so landed() runs once, counted from the
    // latest card.
    cancelCalls(&ZQVBlackjackButtons::landed);
    callLater(&ZQVBlackjackButtons::landed, ZQVBlackjack::cardFlight);
}

void ZQVBlackjackButtons::landed() {
    // The round may have moved on during the flight, so the state is tested again, and the actions
    // are those that the model has now.
    if (m_model->m_state == State::ZQBlackjackStateGame)
        show([this](std::string_view word) { return m_model->isAction(word); });
}

/// Also handles a chip that was taken back before it was sent: everything is settled again then.
void ZQVBlackjackButtons::onChips(ZQEvent&) {
    // Passes a function that refuses every word rather than nullptr, because show() updates what
    // can be pressed only with one. Repeat, clear and deal don't ask it, since they go by the
    // model.
    if (!m_model->isSettled() || m_model->m_state == State::ZQBlackjackStateBet)
        show([](std::string_view) { return false; });
}

static bool isReached(const engine::Button& button) {
    const auto* there = engine::input().at(button.transform().bounds().center());
    // The button counts as reached if the object at its center is its own or one below it. Nothing
    // there, or something else in front, means no.
    return there && (there == &button.object() || there->isBelow(&button.object()));
}

void ZQVBlackjackButtons::onTurnOfferMy(ZQEvent& e) {
    // A player who has opened something over the table no longer waits for their cards.
    if (m_model->isDealing() && !isReached(*m_deal)) m_model->forgetDeal();
    const auto* box = e.m_data.as<ZQMBlackjackPlace>();
    if (!box) return;
    // Gives each hand its own number: box 3 yields 3 * 2 = 6, or 7 with m_split set. It is only
    // stored here. show() passes it on as the content id once no card is in flight, and skips the
    // initial 0.
    if (m_model->m_state == State::ZQBlackjackStateGame && !box->m_actions.empty())
        hand_ = static_cast<std::uint64_t>(box->m_id()) * 2 + (box->m_split ? 1 : 0);
    // show() calls the function at once and doesn't keep it, so the plain pointer isn't used after
    // the event.
    show([box](std::string_view word) { return box->isAction(word); });
}

/// It is another player's turn, perhaps because the player's own time has run out.
void ZQVBlackjackButtons::onTurnOfferGame(ZQEvent&) {
    const auto boxes = m_model->boxes();
    // One box with an action left is enough to keep the buttons as they are. With no boxes at all
    // the test is true, so they are disabled.
    if (std::all_of(boxes.begin(), boxes.end(), [](const auto& box) { return box->m_actions.empty(); }))
        disableButtons();
}

void ZQVBlackjackButtons::onErrorTurn(ZQEvent&) {
    // If act() had disabled the buttons for the failed turn, the model's current actions enable
    // them again.
    if (m_model->m_state != State::ZQBlackjackStateFinish)
        show([this](std::string_view word) { return m_model->isAction(word); });
}

// Example: boxes 3 and 5 both offer the action. "stand" is sent for box 3 only, "hit" for both. If
// no box offers it, nothing is sent and the buttons stay usable.
void ZQVBlackjackButtons::act(const char* action, bool all) {
    for (const auto& box : m_model->boxes()) {
        if (!box->isAction(action)) continue;
        disableButtons();
        eventSend(ZQEB::eTurnSend, ZQMBlackjack::turn(action, box->m_id()));
        if (!all) return;
    }
}

void ZQVBlackjackButtons::clearBets() {
    m_model->chipsClear();
}

void ZQVBlackjackButtons::repeatBets() {
    if (!m_model->chipsRepeat()) say(localizable("blackjack.game.nomoney"));
}

void ZQVBlackjackButtons::deal() {
    m_model->deal();
}

// The boxes.

void ZQVBlackjackPlaceButton::onCreate() {
    ZQVBlackjackPiece::onCreate();
    const auto box = this->box();
    // A felt created during play is dim unless it is its box's turn. For the bets, refresh() at
    // the end sets the light anew.
    light(m_model->m_state != State::ZQBlackjackStateGame || (box && box->m_isTurnGame) ? 1 : 0.4f);
    for (const char* change : {ZQEB::eChips, ZQEB::ePlaceLeave, ZQEB::eTurnOfferBet, ZQEB::eErrorTurn})
        eventSign(change, &ZQVBlackjackPlaceButton::onChange);
    eventSign(ZQEB::eTurnOfferGame, &ZQVBlackjackPlaceButton::onTurnOfferGame);
    eventSign(ZQEB::eChangeState, &ZQVBlackjackPlaceButton::onChangeState);
    eventSign(ZQEB::eShowWinForPlace, &ZQVBlackjackPlaceButton::onShowWinForPlace);
    eventSign(ZQEB::eShowWinForPlaceSplit, &ZQVBlackjackPlaceButton::onShowWinForPlace);
    eventSign(ZQEB::eShowWinEnd, &ZQVBlackjackPlaceButton::onShowWinEnd);
    refresh();
}

void ZQVBlackjackPlaceButton::light(float alpha) {
    if (m_image) m_image->setAlpha(alpha);
}

/// During the bets the player's boxes are lit, or the boxes that they can take while they have none.
void ZQVBlackjackPlaceButton::refresh() {
    const auto box = this->box();
    // A box that another player has stays pressable too, because click() answers that touch with a
    // text.
    if (m_btn) m_btn->setInteractable(box && (box->canBet() || isTaken()));
    // Outside the bets the light is left as the turn and win handlers set it.
    if (m_model->m_state == State::ZQBlackjackStateBet)
        light(box && (m_model->placeMy() ? box->isMyPlace() : box->canBet()) ? 1 : 0.4f);
    engine::setActive(m_shine.get(), box && box->m_chips.isBusy());
}

bool ZQVBlackjackPlaceButton::isTaken() const {
    const auto box = this->box();
    // click() reads the nickname without tests of its own, so this may be true only if the box,
    // its user and that user's own m_user are all set.
    return m_model->m_state == State::ZQBlackjackStateBet && m_model->placeMy() && box && box->m_user &&
           box->m_user->m_user && !box->isMyPlace();
}

void ZQVBlackjackPlaceButton::click() {
    const auto box = this->box();
    if (isTaken()) return say(filledText("blackjack.game.taken", {{"#name#", box->m_user->m_user->m_nick()}}));
    if (!box || !box->canBet()) return;
    // A box whose first chip is still unconfirmed is not free, so a second touch goes to betAdd()
    // and not to placeJoin().
    const bool free = !box->m_user && !box->m_chips.isBusy();
    // Must come before the next test: lightCoin() clears m_isDelPosition, so this same touch
    // already bets instead of taking off.
    if (m_model->isDelLeft()) lightCoin();
    if (m_model->m_isDelPosition && !watches())
        betDel();
    else if (free)
        placeJoin();
    else
        betAdd();
}

void ZQVBlackjackPlaceButton::lightCoin() {
    m_model->m_isDelPosition = false;
    for (const auto* coin : table()->finds<TableCoin>())
        if (coin->m_id == m_model->coinId()) coin->get<engine::Toggle>()->setOn(true);
}

void ZQVBlackjackPlaceButton::betAdd() {
    const auto box = this->box();
    if (!box || m_model->m_coins.empty()) return;
    const std::int64_t most = m_model->m_coins.back(), lies = box->chips();
    std::int64_t coins = m_model->coinsCurrent();
    // The last coin is also the box's limit, so m_coins must run from smallest to largest.
    // Example: the largest coin is 100, 90 lie there and the player adds 50. 140 is too much, so
    // the text appears and only 10 are added. With 100 there, nothing is.
    if (lies + coins > most) {
        say(localizable("blackjack.game.limit_max") + " " + money(most));
        if (lies >= most) return;
        coins = most - lies;
    }
    m_model->chipsAdd(*box, coins);
}

/// Takes off the smallest chip that lies there.
void ZQVBlackjackPlaceButton::betDel() {
    const auto box = this->box();
    if (!box || box->chips() == 0 || m_model->m_coins.empty()) return;
    // Splits the amount from the largest coin down; the coin that brings the rest to zero is the
    // smallest chip. With coins 10, 50 and 100, an amount of 150 leaves 50 after the 100, and then
    // the 50 is taken. If no coin gets it to zero, the smallest coin is used.
    std::int64_t rest = box->chips(), taken = m_model->m_coins.front();
    for (auto coin = m_model->m_coins.rbegin(); coin != m_model->m_coins.rend(); ++coin) {
        // A coin of 0 would divide by zero below.
        if (*coin <= 0 || *coin > rest) continue;
        rest %= *coin;
        if (rest != 0) continue;
        taken = *coin;
        break;
    }
    m_model->chipsDel(*box, taken);
}

void ZQVBlackjackPlaceButton::placeJoin() {
    if (!m_model->m_convention || !m_model->m_convention->checkBalance())
        return say(localizable("blackjack.game.nomoney"));
    // Someone who watches only takes the place here; no coin is added by this call. A seated
    // player bets at once.
    watches() ? table()->gamePlayerEnterToPlace(m_placeId) : betAdd();
}

/// Whether the player only watches. They have no chips here yet, and sit down with the first touch.
bool ZQVBlackjackPlaceButton::watches() const {
    const ZQVBlackjack* game = table();
    const auto* adapter = game ? game->m_adapterHelper() : nullptr;
    // Without a table or an adapter the player counts as seated.
    return adapter && adapter->m_joinType != ZQ::Game::ZQAGame::playerType;
}

void ZQVBlackjackPlaceButton::onTurnOfferGame(ZQEvent& e) {
    light(boxOf(e) ? 1 : 0.4f);
}

void ZQVBlackjackPlaceButton::onChangeState(ZQEvent&) {
    refresh();
}

void ZQVBlackjackPlaceButton::onShowWinForPlace(ZQEvent& e) {
    // Once the next bets have begun, a late event must not dim boxes that refresh() has lit.
    if (m_model->m_state == State::ZQBlackjackStateFinish) light(boxOf(e) ? 1 : 0.3f);
}

}  // namespace ZQ::Game::Blackjack
