/*
 * Writes the session's balance into a text when the scene starts, and again at regular intervals,
 * so no event is needed when the balance changes.
 */
#include "games/blackjack/BalanceManager.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "session/ZQSession.h"

static const auto common =
    engine::Class<BalanceManager>("BalanceManager").field("balanceText", &BalanceManager::balanceText);
using OwnBalance = ZQ::Game::Blackjack::BalanceManager;
// Two classes share the short name BalanceManager, so each is registered under its full name.
static const auto ofBlackjack =
    engine::Class<OwnBalance>("ZQ::Game::Blackjack::BalanceManager").field("balanceText", &OwnBalance::balanceText);

template <class Own>
void BalanceLabel<Own>::engineStart() {
    SceneOnly<Own>::engineStart();
    updataBalance();
    this->callRepeatedly(&BalanceLabel::updataBalance, 0.5f, 0.5f);
}

template <class Own>
void BalanceLabel<Own>::updataBalance() {
    balance = ZQApplication::app()->session()->m_balance;
    // A negative balance leaves the text empty.
    balanceText->setText(balance < 0 ? "" : ZQCommon::moneyFormatted3(balance));
}

// The template's members are defined here, so each class that uses them needs its own
// instantiation.
template class BalanceLabel<BalanceManager>;
template class BalanceLabel<OwnBalance>;
