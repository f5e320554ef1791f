/*
 * Keeps the bets, wins, cards and offered actions of one box in step with the elements that the
 * server sends. An update reads the amounts first, then the cards if the table's state asks for
 * them, and the turn last, so that a listener of the offer event finds the rest up to date.
 * Clearing drops the cards and totals, while a reset also wipes bets, wins, flags and pending chip
 * moves.
 */
#include "games/blackjack/ZQMBlackjackPlace.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "games/blackjack/ZQEB.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQMBlackjackConvention.h"

bool ZQMBlackjackPlace::onCreate() {
    // The cast gives null for another kind of game. Then `canBet()` refuses and updates are
    // ignored.
    m_blackjack = dynamic_cast<ZQMBlackjack*>(m_game.get());
    for (auto* hand : {&m_hand, &m_handSplit}) {
        *hand = std::make_shared<ZQMCardHand>();
        (*hand)->m_sort = ZQMCardHand::CardSortNone;
        (*hand)->ZQMObject::m_id(m_id() * 10 + 1);
    }
    return true;
}

void ZQMBlackjackPlace::onClear() {
    for (auto* hand : {&m_hand, &m_handSplit})
        if (*hand) (*hand)->clean();
    for (auto* text : {&m_weights, &m_weightsSplit, &m_cards, &m_cardsSplit}) text->clear();
    m_weightBlackjack = 0;
}

void ZQMBlackjackPlace::reset() {
    onClear();
    for (auto* value : {&m_allBet, &m_bet, &m_betSplit, &m_insurance, &m_insuranceSplit, &m_win, &m_winBet,
                        &m_winBetSplit, &m_winInsurance, &m_winInsuranceSplit})
        *value = 0;
    m_actions.clear();
    m_chips.forget();
    m_isOffered = m_isDealt = m_isTurnGame = m_split = false;
}

/// The player can bet before the server has offered anything for this box, since the offer may still come. A box whose
/// cards they have asked for is closed.
bool ZQMBlackjackPlace::canBet() const {
    if (!m_blackjack || m_blackjack->m_state != ZQMBlackjack::ZQBlackjackStateBet) return false;
    // An own box stays open after an offer as long as the actions contain "bet_add". A box without
    // a user needs no offer, just its place model.
    return m_user ? isMyPlace() && !m_isDealt && (!m_isOffered || isAction("bet_add")) : m_place != nullptr;
}

/// The totals of one hand, as they are shown.
static std::string totals(const ZQDataPtr& cards, const char* name) {
    std::string text = cards->attr(name).value_or("");
    // "5,15" becomes "5/15". The chip piles look for this slash to find the first total.
    std::replace(text.begin(), text.end(), ',', '/');
    return text;
}

void ZQMBlackjackPlace::updatePlaceModelByXmlData(const ZQDataPtr& element, bool fromContext) {
    if (!isOccupy() || !m_blackjack || !m_blackjack->isGameRun()) return;
    const auto state = m_blackjack->m_state;
    const auto read = [](const ZQDataPtr& node, const char* name, std::int32_t& value) {
        // A missing attribute leaves the old value in place.
        if (node->isAttr(name)) value = node->attrInt(name);
    };
    if (const auto game = element->node("game")) {
        read(game, "win", m_win);
        read(game, "all_bet", m_allBet);
        // The stakes stay as they were at the finish, since the table and the chip piles still
        // compare totals and wins with them.
        if (state != ZQMBlackjack::ZQBlackjackStateFinish) {
            read(game, "bet", m_bet);
            // `m_allBet` has to be read before this, as it caps the bet: 200 with a total of 150
            // becomes 150.
            m_bet = std::min(m_bet, m_allBet);
            m_betSplit = game->attrInt("bet_split");
            m_insurance = game->attrInt("insurance");
            m_insuranceSplit = game->attrInt("insurance_split");
        }
    }
    if (const auto win = element->node("win")) {
        m_winBet = win->attrInt("bet");
        m_winBetSplit = win->attrInt("bet_split");
        m_winInsurance = win->attrInt("insurance");
        m_winInsuranceSplit = win->attrInt("insurance_split");
    }
    if (state == ZQMBlackjack::ZQBlackjackStateBet) {
        onClear();
    } else if (state == ZQMBlackjack::ZQBlackjackStateFinish) {
        m_isTurnGame = false;
    } else if (state == ZQMBlackjack::ZQBlackjackStateGame) {
        // Only the box whose turn it is has used some of its time.
        const auto rules = std::dynamic_pointer_cast<ZQMBlackjackConvention>(m_blackjack->m_convention);
        // With 30 seconds to play, a remaining 25 marks the turn and 30 doesn't.
        if (fromContext && rules) m_isTurnGame = element->attrInt("timer.roundtime") < rules->m_timeGame;
    }
    // A player who enters while the boxes are paid hasn't seen the hands yet.
    const bool plays = state == ZQMBlackjack::ZQBlackjackStateGame;
    const bool unseen = fromContext && state == ZQMBlackjack::ZQBlackjackStateFinish;
    if (const auto cards = plays || unseen ? element->node("cards") : nullptr) {
        m_weights = totals(cards, "weights");
        m_weightsSplit = totals(cards, "weights_split");
        m_cards = ZQMBlackjack::cardsOf(cards->attr("deal").value_or(""));
        m_cardsSplit = ZQMBlackjack::cardsOf(cards->attr("deal_split").value_or(""));
        m_weightBlackjack = cards->attrInt("blackjack");
    }
    if (const auto turn = element->node("turn")) {
        m_split = turn->attrInt("split_hit") == 1;
        if (const auto actions = turn->attr("actions")) {
            m_actions = *actions;
            m_isOffered = true;
            // An empty list closes the box for bets, while a missing attribute changes neither the
            // actions nor the flags.
            m_isDealt = actions->empty();
            eventSend(ZQEB::eTurnOfferMy, this);
        }
    }
}
