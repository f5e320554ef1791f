/*
 * Connects the balance and the coins on a table with the game's state in ChipGame. Pieces take
 * that game from their context in onCreate(), which therefore runs first in the derived classes.
 * The balance then follows events and holds updates back until the payout is shown, while the
 * coins pass the player's choice to the game.
 */
#include "games/common/TablePiece.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Toggle.h"
#include "game/table/TableTip.h"
#include "game/table/WinWeight.h"
#include "game/table/ZQVGame.h"
#include "games/common/ChipGame.h"
#include "session/ZQSession.h"
#include "ui/EntranceAnimation.h"

static const auto balance =
    engine::Class<TableBalance>("TableBalance").base<ZQVObject>().field("m_txtBalance", &TableBalance::m_txtBalance);
static const auto coin = engine::Class<TableCoin>("TableCoin")
                             .base<ZQVObject>()
                             .inSomeTemplate("m_txt", &TableCoin::m_txt)
                             .field("m_id", &TableCoin::m_id)
                             .operation("onChangeCoin", &TableCoin::onChangeCoin);

void TablePiece::onCreate() {
    m_chips = context().as<ChipGame>();
}

std::string TablePiece::money(std::int64_t units) const {
    return ZQCommon::moneyFormattedPokerShort(m_chips->money(units) / 100);
}

void TablePiece::say(const std::string& text) {
    // A piece that isn't below a ZQVGame has nowhere to show a tip, so the text is dropped.
    if (auto* table = object().findAbove<ZQVGame>()) TableTip::showText(*table, text);
}

void TableBalance::onCreate() {
    TablePiece::onCreate();
    eventSign("ZQ_EVENT_BALANCE_GAME", &TableBalance::onBalanceGame);
    // requested by the bank, which may be open over the table
    eventSign(ZQSession::eventBalanceLoad, &TableBalance::onBalanceGame);
    eventSign(ZQSession::eventBalanceUpdate, &TableBalance::onBalanceUpdate);
    eventSign("ZQ_EVENT_ROUND_ASK", &TableBalance::onRoundAsked);
    ZQEvent entered;
    // Shows the balance at once instead of waiting for the first event; the handler doesn't read
    // the event it gets.
    onBalanceGame(entered);
}

void TableBalance::onBalanceGame(ZQEvent&) {
    const auto* session = ZQApplication::app()->session();
    const std::int64_t has = session ? session->m_balance : -1;
    const bool more = EntranceAnimation::countUp(m_txtBalance, has);
    if (!m_chips) return;
    // Taking the payout out of the game makes sure that one win isn't announced again by the next
    // balance event, even if it is too small to be announced now.
    const auto paid = std::exchange(m_chips->m_payout, {});
    const std::int64_t win = m_chips->money(paid.win);
    auto* table = object().findAbove<ZQVGame>();
    // The win is weighed against its bet and the balance without it: with 1500 now and a win of
    // 500, that is 1000.
    if (more && table && winWeight::of(win, m_chips->money(paid.bet), has - win) >= winWeight::Great)
        TableWin::showText(*table, win);
}

/// The balance may change at any time, but the server pays a win before the table shows it.
void TableBalance::onBalanceUpdate(ZQEvent& e) {
    if (m_chips && m_chips->isPayoutShown()) onBalanceGame(e);
}

/// Answers ZQSession::isRoundShown(): an error means yes. Below a modal the table goes on, behind another scene it
/// stands still and would never end the show.
void TableBalance::onRoundAsked(ZQEvent& e) {
    // The error is only ever set and not cleared, so a yes from another listener stays.
    if (m_chips && object().activeInTree() && !m_chips->isPayoutShown()) e.m_error = 1;
}

void TableCoin::onCreate() {
    TablePiece::onCreate();
    // Number 0 is no coin and has no value to write.
    if (m_id > 0) engine::setText(m_txt, money(m_chips->coinUnits(m_id)));
    if (auto* toggle = get<engine::Toggle>(); toggle && m_id == m_chips->coinId()) toggle->setOn(true);
}

void TableCoin::pointerExit(engine::PointerEvent& event) {
    // Only a press that began on this coin counts, so a pointer that merely passes over it chooses
    // nothing.
    if (m_id > 0 && event.pressed == &object()) get<engine::Toggle>()->setOn(true);
}

void TableCoin::onChangeCoin() {
    const auto* toggle = get<engine::Toggle>();
    // A coin that is being switched off must not store its number, or it could replace the newly
    // chosen one.
    if (m_chips && toggle && toggle->on()) m_chips->coinIdSet(m_id);
}
