#include "games/blackjack/ZQVBlackjackControls.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQMGameUser.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQVBlackjack.h"

using namespace ZQ::Game::Blackjack;

static const auto buttons = engine::Class<ZQVBlackjackButtons>("ZQ::Game::Blackjack::ZQVBlackjackButtons")
                                .base<ZQVBlackjackPiece>()
                                .field("m_repeat", &ZQVBlackjackButtons::m_repeat)
                                .field("m_clear", &ZQVBlackjackButtons::m_clear)
                                .field("m_deal", &ZQVBlackjackButtons::m_deal)
                                .field("m_hit", &ZQVBlackjackButtons::m_hit)
                                .field("m_stand", &ZQVBlackjackButtons::m_stand)
                                .field("m_double", &ZQVBlackjackButtons::m_double)
                                .field("m_insurance", &ZQVBlackjackButtons::m_insurance)
                                .field("m_newGame", &ZQVBlackjackButtons::m_newGame)
                                .field("m_split", &ZQVBlackjackButtons::m_split)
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
                             .field("m_btn", &ZQVBlackjackPlaceButton::m_btn)
                             .field("m_image", &ZQVBlackjackPlaceButton::m_image)
                             .field("m_shine", &ZQVBlackjackPlaceButton::m_shine)
                             .operation("click", &ZQVBlackjackPlaceButton::click);

namespace ZQ::Game::Blackjack {

using State = ZQMBlackjack;

/// A move of a box, ready for the table's server.
static ZQDataPtr turn(const char* action, std::int32_t box, std::int32_t coins = -1) {
    auto data = zqData("turn");
    data->attrAdd("place", box);
    if (coins >= 0) data->attrAdd("coins", coins);
    data->attrAdd("action", action);
    return data;
}

static ZQDataPtr wholeBox(std::int32_t box) {
    auto data = zqData("place");
    data->attrAdd("id", box);
    return data;
}

// The buttons.

void ZQVBlackjackButtons::onCreate() {
    ZQVBlackjackPiece::onCreate();
    for (const auto* button :
         {&m_repeat, &m_clear, &m_deal, &m_hit, &m_stand, &m_double, &m_insurance, &m_split, &m_newGame})
        engine::activate(button->get(), false);
    eventSign(ZQEB::eTurnOfferMy, &ZQVBlackjackButtons::onTurnOfferMy);
    eventSign(ZQEB::eErrorTurn, &ZQVBlackjackButtons::onErrorTurn);
    eventSign(ZQEB::eChangeState, &ZQVBlackjackButtons::onChangeState);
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
        engine::activate(button, shown);
        if (button && offers) button->setInteractable(usable);
    };
    const bool bets = state == State::ZQBlackjackStateBet, plays = state == State::ZQBlackjackStateGame;
    set(m_repeat, bets, m_model->m_prevAllBets > 0);
    set(m_clear, bets, m_model->isAction("clear_bet"));
    set(m_deal, bets, m_model->isAction("deal"));
    // An offer brings them; until then a new round has none.
    const bool playing = plays && (offers || (m_hit && m_hit->object().active()));
    const std::pair<engine::Button*, const char*> moves[] = {
        {m_hit, "hit"}, {m_stand, "stand"}, {m_double, "double_down"}, {m_insurance, "insurance"}, {m_split, "split"}};
    for (const auto& [button, word] : moves) set(button, playing, offers && offers(word));
    if (state != State::ZQBlackjackStateFinish || offers)
        set(m_newGame, state == State::ZQBlackjackStateFinish, m_model->isAction("new_game"));
}

void ZQVBlackjackButtons::onTurnOfferMy(ZQEvent& e) {
    if (const auto* box = e.m_data.as<ZQMBlackjackPlace>())
        show([box](std::string_view word) { return box->isAction(word); });
}

void ZQVBlackjackButtons::onErrorTurn(ZQEvent&) {
    if (m_model->m_state != State::ZQBlackjackStateFinish)
        show([this](std::string_view word) { return m_model->isAction(word); });
}

void ZQVBlackjackButtons::act(const char* action, bool all) {
    for (const auto& box : m_model->boxes()) {
        if (!box->isAction(action)) continue;
        disableButtons();
        eventSend(ZQEB::eTurnSend, turn(action, box->m_id()));
        if (!all) return;
    }
}

void ZQVBlackjackButtons::clearBet(const ZQMBlackjackPlace& box) {
    if (!box.isMyPlace() || !box.isAction("clear_bet")) return;
    disableButtons();
    eventSend(ZQEB::eTurnSend, turn("clear_bet", box.m_id()));
}

void ZQVBlackjackButtons::clearBets() {
    for (const auto& box : m_model->boxes()) clearBet(*box);
}

void ZQVBlackjackButtons::repeatBets() {
    if (m_model->m_prevAllBets <= 0) return;
    disableButtons();
    for (const auto& box : m_model->boxes()) {
        if (!box->isMyPlace() || !box->isAction("bet_add")) continue;
        if (box->m_allBet > 0) clearBet(*box);
        eventSend(ZQEB::eTurnSend, turn("bet_add", box->m_id(), m_model->m_prevBets[box->m_id() - 1]));
    }
}

/// A box without a bet is given back.
void ZQVBlackjackButtons::deal() {
    for (const auto& box : m_model->boxes()) {
        if (!box->isMyPlace()) continue;
        disableButtons();
        if (box->m_allBet != 0)
            eventSend(ZQEB::eTurnSend, turn("deal", box->m_id()));
        else
            eventSend(ZQEB::ePlaceLeaveSend, wholeBox(box->m_id()));
    }
}

// The boxes.

void ZQVBlackjackPlaceButton::onCreate() {
    ZQVBlackjackPiece::onCreate();
    const auto box = this->box();
    const bool bets = m_model->m_state == State::ZQBlackjackStateBet,
               plays = m_model->m_state == State::ZQBlackjackStateGame;
    light(!plays || (box && box->m_isTurnGame) ? 1 : 0.5f);
    touchable(bets && box && (!box->m_user || box->isAction("bet_add")));
    for (const char* bets : {ZQEB::eBetAdd, ZQEB::eBetDel, ZQEB::eBetClear})
        eventSign(bets, &ZQVBlackjackPlaceButton::onBetChange);
    eventSign(ZQEB::ePlaceLeave, &ZQVBlackjackPlaceButton::onPlaceLeave);
    eventSign(ZQEB::eTurnOfferMy, &ZQVBlackjackPlaceButton::onTurnOfferMy);
    eventSign(ZQEB::eErrorTurn, &ZQVBlackjackPlaceButton::onErrorTurn);
    eventSign(ZQEB::eTurnOfferBet, &ZQVBlackjackPlaceButton::onTurnOfferBet);
    eventSign(ZQEB::eTurnOfferGame, &ZQVBlackjackPlaceButton::onTurnOfferGame);
    eventSign(ZQEB::eChangeState, &ZQVBlackjackPlaceButton::onChangeState);
    eventSign(ZQEB::eShowWinForPlace, &ZQVBlackjackPlaceButton::onShowWinForPlace);
    eventSign(ZQEB::eShowWinForPlaceSplit, &ZQVBlackjackPlaceButton::onShowWinForPlace);
    eventSign(ZQEB::eShowWinEnd, &ZQVBlackjackPlaceButton::onShowWinEnd);
}

void ZQVBlackjackPlaceButton::light(float alpha) {
    if (m_image) m_image->setAlpha(alpha);
}
void ZQVBlackjackPlaceButton::touchable(bool on) {
    if (m_btn) m_btn->setInteractable(on);
}

void ZQVBlackjackPlaceButton::click() {
    const auto box = this->box();
    if (!box) return;
    if (m_model->m_isDelPosition && box->isAction("bet_del"))
        betDel();
    else if (box->isAction("bet_add"))
        betAdd();
    else if (!box->m_user)
        placeJoin();
}

void ZQVBlackjackPlaceButton::ask(const char* event, const ZQDataPtr& what) {
    touchable(false);
    engine::activate(m_shine.get(), true);
    eventSend(event, what);
}

void ZQVBlackjackPlaceButton::answered() {
    joins_ = false;
    engine::activate(m_shine.get(), false);
}

void ZQVBlackjackPlaceButton::betAdd() {
    const auto box = this->box();
    if (!box || m_model->m_coins.empty()) return;
    const std::int32_t most = m_model->m_coins.back();
    std::int32_t coins = m_model->coinsCurrent();
    if (box->m_allBet + coins > most) {
        say(localizable("blackjack.game.limit_max") + " " + money(most));
        if (box->m_allBet >= most) return;
        coins = most - box->m_allBet;
    }
    ask(ZQEB::eTurnSend, turn("bet_add", m_placeId, coins));
}

/// The smallest chip of those that lie there.
void ZQVBlackjackPlaceButton::betDel() {
    const auto box = this->box();
    if (!box || box->m_allBet == 0 || m_model->m_coins.empty()) return;
    std::int32_t rest = box->m_allBet, taken = m_model->m_coins.front();
    for (auto coin = m_model->m_coins.rbegin(); coin != m_model->m_coins.rend(); ++coin) {
        if (*coin <= 0 || *coin > rest) continue;
        rest %= *coin;
        if (rest != 0) continue;
        taken = *coin;
        break;
    }
    ask(ZQEB::eTurnSend, turn("bet_del", m_placeId, taken));
}

void ZQVBlackjackPlaceButton::placeJoin() {
    if (!m_model->m_convention || !m_model->m_convention->checkBalance())
        return say(localizable("blackjack.game.nomoney"));
    ZQVBlackjack* game = table();
    const auto* adapter = game ? game->m_adapterHelper() : nullptr;
    // Who only watches sits down first.
    if (adapter && adapter->m_joinType == ZQ::Game::ZQAGame::watcherType)
        return game->gamePlayerEnterToPlace(m_placeId);
    joins_ = true;
    ask(ZQEB::ePlaceJoinSend, wholeBox(m_placeId));
}

void ZQVBlackjackPlaceButton::onBetChange(ZQEvent& e) {
    if (boxOf(e)) answered();
}

void ZQVBlackjackPlaceButton::onPlaceLeave(ZQEvent& e) {
    const auto box = boxOf(e);
    if (box && !box->m_user && m_model->m_state == State::ZQBlackjackStateBet) touchable(true);
}

void ZQVBlackjackPlaceButton::onTurnOfferMy(ZQEvent& e) {
    const auto* box = e.m_data.as<ZQMBlackjackPlace>();
    if (!box || box->m_id() != m_placeId || m_model->m_state != State::ZQBlackjackStateBet || !box->isAction("bet_add"))
        return;
    touchable(true);
    if (std::exchange(joins_, false) && box->isMyPlace()) betAdd();
}

void ZQVBlackjackPlaceButton::onErrorTurn(ZQEvent&) {
    answered();
    const auto box = this->box();
    if (box && m_model->m_state == State::ZQBlackjackStateBet && (!box->m_user || box->isAction("bet_add")))
        touchable(true);
}

void ZQVBlackjackPlaceButton::onTurnOfferBet(ZQEvent& e) {
    if (const auto box = boxOf(e); box && !box->isMyPlace()) touchable(false);
}

void ZQVBlackjackPlaceButton::onTurnOfferGame(ZQEvent& e) {
    light(boxOf(e) ? 1 : 0.4f);
}

void ZQVBlackjackPlaceButton::onChangeState(ZQEvent&) {
    const auto box = this->box();
    const bool bets = m_model->m_state == State::ZQBlackjackStateBet;
    answered();
    if (bets) light(1);
    if (bets || m_model->m_state == State::ZQBlackjackStateGame) touchable(bets && box && !box->m_user);
}

void ZQVBlackjackPlaceButton::onShowWinForPlace(ZQEvent& e) {
    if (m_model->m_state == State::ZQBlackjackStateFinish) light(boxOf(e) ? 1 : 0.3f);
}

}  // namespace ZQ::Game::Blackjack
