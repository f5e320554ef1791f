/*
 * Plays the round on screen as chains of delayed calls, each started by a change of the model's
 * state. Entering builds the card views, creates the pieces, lays the dealer's present cards and
 * then signs the events. The game state deals to the boxes and the dealer; the finish turns the
 * hidden card, draws the rest, shows the results in turn and closes with the balance. A new state
 * first cancels what still waits of the old chain. The shuffle runs apart from this, on repeating
 * calls that share the model's `m_deckCurrent`.
 */
#include "games/blackjack/ZQVBlackjack.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "game/cards/ZQMCardSet.h"
#include "game/cards/ZQVCardDeck.h"
#include "games/blackjack/AudioManager.h"
#include "games/blackjack/BlackjackHand.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQVBlackjackPlace.h"

using namespace ZQ::Game::Blackjack;

static const auto declaration = engine::Class<ZQVBlackjack>("ZQ::Game::Blackjack::ZQVBlackjack").base<ZQVGame>();

namespace ZQ::Game::Blackjack {

ZQVGamePlace* ZQVBlackjack::relativePlayerPlacer(std::int32_t pid) {
    // Player numbers start at 1 and the names at 0, so 1 finds "Place0".
    return find<ZQVGamePlace>(fmt::format("Place{}", pid - 1));
}

ZQVGamePlace* ZQVBlackjack::relativePlayerPlacer(std::int32_t pid, const std::vector<ZQVGamePlace*>& places) {
    // A `pid` of 0 gives -1, which turns into a huge unsigned number and fails the range check
    // below.
    const auto at = static_cast<std::size_t>(pid - 1);
    return at < places.size() ? places[at] : nullptr;
}

void ZQVBlackjack::onEnter() {
    m_blackjack = dynamic_cast<ZQMBlackjack*>(m_model().get());
    if (!m_blackjack || !m_window) return;
    // Remembered before the events are signed, so that a repeat of the present state doesn't start
    // its animation again.
    shown_ = m_blackjack->m_state;
    if (auto* layout = m_window->find<ZQVBlackjackPrefabs>(); layout && layout->m_handDealer) {
        // The dealer's cards are dealt anew further down. Cards left in the hand from before would
        // lie there twice.
        m_blackjack->m_handDealer->cleanImmediate();
        m_deck = ZQVCardDeck::deck(m_blackjack->m_deck, *this, "Deck", 39);
        m_trash = ZQVCardTrash::trash(m_blackjack->m_trash, *this, "Trash", true);
        m_handDealer = BlackjackHand::hand(m_blackjack->m_handDealer, *this, *layout->m_handDealer, nullptr);
    }
    // Creates all parts of the table with its model.
    for (auto* piece : m_window->findAll<TablePiece>()) piece->create(m_blackjack);
    // Without a pause, all cards start at once: the player sees the table as it stands, not a
    // deal.
    dealDealer(0);
    if (m_handDealer) m_handDealer->layAnew(true);
    if (!covered_) eventSend(ZQEB::eBalanceGameStart);
    eventSign(ZQEB::eChangeState, &ZQVBlackjack::onChangeState);
    eventSign(ZQEB::eTurnOfferGame, &ZQVBlackjack::onTurnOfferGame);
    eventSign(ZQEB::eDeckShuffle, &ZQVBlackjack::onDeckShuffle);
}

void ZQVBlackjack::onDestroy() {
    // Leaving and destroying both end here. The reference is cleared at the end, so a second call
    // sends and unsigns nothing.
    if (!m_blackjack) return;
    eventSend(ZQEB::eBalanceGameEnd);
    eventUnsign(ZQEB::eChangeState, &ZQVBlackjack::onChangeState);
    eventUnsign(ZQEB::eTurnOfferGame, &ZQVBlackjack::onTurnOfferGame);
    eventUnsign(ZQEB::eDeckShuffle, &ZQVBlackjack::onDeckShuffle);
    cancelCalls();
    m_blackjack = nullptr;
}

void ZQVBlackjack::eachBox(const std::function<void(ZQVBlackjackPlace&)>& step) {
    for (const auto& [id, place] : m_places)
        if (auto* box = dynamic_cast<ZQVBlackjackPlace*>(place.get())) step(*box);
}

void ZQVBlackjack::shadeHands() {
    eachBox([](ZQVBlackjackPlace& box) { box.handShadow(); });
}

void ZQVBlackjack::cancelRound() {
    // A new step of the round belongs in this list, or it would still run after the state has
    // changed. The shuffle's steps aren't in it, so a shuffle goes on through a change of state.
    for (auto step :
         {&ZQVBlackjack::deckFill, &ZQVBlackjack::getDealerCardsFromDeck, &ZQVBlackjack::showDealerCardsOnFinish,
          &ZQVBlackjack::onShowDealerCardsOnFinish, &ZQVBlackjack::showWinOnPlaces, &ZQVBlackjack::showWinEnd})
        cancelCalls(step);
}

void ZQVBlackjack::onChangeState(ZQEvent&) {
    // Without this check a repeated state would cancel the running chain and start it from the
    // beginning.
    if (shown_ == m_blackjack->m_state) return;
    shown_ = m_blackjack->m_state;
    cancelRound();
    if (shown_ == ZQMBlackjack::ZQBlackjackStateGame) {
        modalHideAll("TableWin");
        getCardsFromDeckToPlaces();
    } else if (shown_ == ZQMBlackjack::ZQBlackjackStateBet) {
        m_blackjack->m_handDealer->clean();
        AudioManager::play(&AudioManager::m_clearCards);
    } else if (shown_ == ZQMBlackjack::ZQBlackjackStateFinish) {
        callLater(&ZQVBlackjack::showDealerCardsOnFinish, 0.25f);
        shadeHands();
    }
}

void ZQVBlackjack::onTurnOfferGame(ZQEvent&) {
    if (m_blackjack->m_state == ZQMBlackjack::ZQBlackjackStateGame) shadeHands();
}

// The deal.

void ZQVBlackjack::getCardsFromDeckToPlaces() {
    eachBox([](ZQVBlackjackPlace& box) { box.getCardsFromDeck(); });
    AudioManager::play(&AudioManager::m_placeCards);
    // The shoe is refreshed shortly before the dealer's first card at 0.35 seconds. A second card
    // follows at 0.5, so the last refresh comes after both have started.
    callLater(&ZQVBlackjack::deckFill, 0.3f);
    callLater(&ZQVBlackjack::getDealerCardsFromDeck, 0.35f);
    callLater(&ZQVBlackjack::deckFill, 0.8f);
}

void ZQVBlackjack::deckFill() {
    m_blackjack->deckFill();
}

void ZQVBlackjack::dealToDealer(std::int32_t cid, float delay) {
    m_blackjack->draw(cid)->move(m_blackjack->m_deck, m_blackjack->m_handDealer, ZQMCard::atEnd, delay);
}

void ZQVBlackjack::dealDealer(float pause) {
    if (m_blackjack->m_dealerCards.empty()) return;
    AudioManager::play(&AudioManager::m_placeCards);
    float delay = 0;
    for (const auto& id : ZQCommon::stringToArray(m_blackjack->m_dealerCards, ",")) {
        // With a pause of 0.15 the cards start at 0, 0.15 and 0.3 seconds.
        dealToDealer(ZQCommon::stringToInt(id), delay);
        delay += pause;
    }
}

// The finish.

void ZQVBlackjack::showDealerCardsOnFinish() {
    // These are the numbers of the dealer's whole hand. The first two cards count as dealt, so
    // drawing starts with the third.
    const auto ids = ZQCommon::stringToArray(m_blackjack->m_dealerCards, ",");
    if (ids.empty()) return;
    // If the finish comes right after the deal, the dealer's first two cards still lie in the shoe.
    if (m_blackjack->m_handDealer->m_cards.empty())
        for (std::size_t i = 0; i < std::min<std::size_t>(2, ids.size()); ++i)
            dealToDealer(i ? ZQCommon::stringToInt(ids[i]) : 0, 0);
    // The hidden card gets its number, and turns over when the hand is laid out anew.
    const auto cards = m_blackjack->m_handDealer->cardsUse();
    cards->cardFirst()->m_id(ZQCommon::stringToInt(ids.front()));
    cards->move(m_blackjack->m_handDealer, 0.6f);
    const auto count = static_cast<float>(ids.size());
    // Two cards need no draw, just the time to turn the hidden one.
    if (ids.size() < 3) return callLater(&ZQVBlackjack::onShowDealerCardsOnFinish, 0.8f);
    for (std::size_t i = 2; i < ids.size(); ++i)
        dealToDealer(ZQCommon::stringToInt(ids[i]), 0.8f + 0.2f * static_cast<float>(i - 2));
    AudioManager::play(ids.size() == 3 ? &AudioManager::m_placeCard : &AudioManager::m_placeCards, 1.1f);
    // With three cards the draw starts at 0.8 seconds and the next step comes at 1.4, one
    // `cardFlight` later. With five, the last draw starts at 1.2 and the step comes at 2.0. Each
    // further card adds 0.2 to the draw but 0.3 here, so the last card has landed before the
    // results.
    callLater(&ZQVBlackjack::onShowDealerCardsOnFinish, 0.8f + 0.3f * (count - 1));
}

void ZQVBlackjack::onShowDealerCardsOnFinish() {
    eventSend(ZQEB::eFinishShowDealerEnd);
    callLater(&ZQVBlackjack::showWinOnPlaces, 1.3f);
}

/// Shows the results in the order of the boxes. Hands over 21 without an insurance are skipped. After a split, the
/// second result waits until the first one is read, since they may overlap.
void ZQVBlackjack::showWinOnPlaces() {
    constexpr float read = ZQMBlackjack::resultTime;
    eventSend(ZQEB::eShowWinForPlacesStart);
    // The next bets may begin before all results have been shown. The balance then tells the win.
    m_blackjack->m_payout = {m_blackjack->allWin(), m_blackjack->allBet()};
    float at = 0, end = 0;
    const auto pays = [](std::int32_t stake, const std::string& total, std::int32_t insurance) {
        // A hand over 21 gets no turn for its stake, but an insurance gives it one whatever the
        // total is.
        return (stake > 0 && ZQCommon::stringToInt(total) < 22) || insurance > 0;
    };
    eachBox([&](ZQVBlackjackPlace& view) {
        const auto& box = view.m_blackjackPlace;
        if (!box) return;
        const bool first = pays(box->m_allBet, box->m_weights, box->m_insurance);
        const bool second = pays(box->m_betSplit, box->m_weightsSplit, box->m_insuranceSplit);
        if (!first && !second) return;
        if (first) view.showWinAfterDelay(at);
        if (first && second) at += read;
        if (second) view.showWinSplitAfterDelay(at);
        // A box with two results shows them at 0 and `read`, and the next box starts at `read`
        // plus `m_nextPayment`. The closing step waits until the last result has had its full
        // time. If no box has a result, it stays at 0.
        end = at + read;
        at += m_blackjack->m_nextPayment;
    });
    callLater(&ZQVBlackjack::showWinEnd, end);
}

void ZQVBlackjack::showWinEnd() {
    // Sends nothing once the model has left the finish, even if `cancelRound()` hasn't run for the
    // new state yet.
    if (m_blackjack->m_state != ZQMBlackjack::ZQBlackjackStateFinish) return;
    eventSend(ZQEB::eBalanceGame, -1);
    eventSend(ZQEB::eShowWinEnd);
}

// The shuffle: the shoe swings between full and a part of it, then fills up.

constexpr float swing = 0.1f;

void ZQVBlackjack::onDeckShuffle(ZQEvent&) {
    // A shuffle may start during another one. Its old calls go first, so that two swings don't
    // change the same count.
    for (auto step : {&ZQVBlackjack::deckIncrease, &ZQVBlackjack::deckDecrease, &ZQVBlackjack::deckNormalize})
        cancelCalls(step);
    callRepeatedly(&ZQVBlackjack::deckIncrease, swing, swing);
    // The shoe swings for 5 seconds. After that this call stops the swing and fills the shoe up in
    // small steps.
    callRepeatedly(&ZQVBlackjack::deckNormalize, 5, swing);
}

void ZQVBlackjack::deckIncrease() {
    m_blackjack->m_deckCurrent += 50;
    // The count may pass the full size by part of a step: 300 of 312 becomes 350 before it turns.
    if (m_blackjack->m_deckCurrent > m_blackjack->m_deckLength) {
        cancelCalls(&ZQVBlackjack::deckIncrease);
        AudioManager::play(&AudioManager::m_placeCards);
        // Each swing gets its own lower limit. A random 50 with 312 cards gives 156.
        m_minDeckSize = static_cast<float>(m_blackjack->m_deckLength * ZQCommon::getRnd(30, 80)) / 100;
        callRepeatedly(&ZQVBlackjack::deckDecrease, swing, swing);
    }
    deckFill();
}

void ZQVBlackjack::deckDecrease() {
    m_blackjack->m_deckCurrent -= 50;
    // The turn comes below the limit, not at it: with 156, a count of 162 falls to 112 before the
    // shoe grows again.
    if (m_minDeckSize > static_cast<float>(m_blackjack->m_deckCurrent)) {
        cancelCalls(&ZQVBlackjack::deckDecrease);
        callRepeatedly(&ZQVBlackjack::deckIncrease, swing, swing);
    }
    deckFill();
}

void ZQVBlackjack::deckNormalize() {
    cancelCalls(&ZQVBlackjack::deckIncrease);
    cancelCalls(&ZQVBlackjack::deckDecrease);
    // Also brings a count above the full size back to it, so the comparison below is sure to be
    // met in the end.
    m_blackjack->m_deckCurrent = std::min(m_blackjack->m_deckCurrent + 20, m_blackjack->m_deckLength);
    if (m_blackjack->m_deckCurrent == m_blackjack->m_deckLength) cancelCalls(&ZQVBlackjack::deckNormalize);
    deckFill();
}

}  // namespace ZQ::Game::Blackjack
