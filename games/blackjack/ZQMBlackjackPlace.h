#pragma once
#include "game/cards/ZQMCardCollection.h"
#include "game/table/ZQMGamePlace.h"
#include "games/common/ChipMoves.h"

namespace ZQ::Game::Blackjack {
class ZQMBlackjack;
}

/// A box of the blackjack table: its stakes and wins in chips, its one or two hands, and what may be done there now.
class ZQMBlackjackPlace : public ZQMGamePlace {
public:
    using ZQMGamePlace::ZQMGamePlace;

    bool onCreate() override;
    void onClear() override;
    /// From the server's element of this box; `fromContext` when the table is entered.
    void updatePlaceModelByXmlData(const ZQDataPtr& element, bool fromContext);
    /// For the next bets: nobody's stakes, wins and cards are left.
    void reset();

    /// Whether a touch may still change what lies here.
    bool canBet() const;
    /// The stake, and during the bets as the player wants it.
    std::int64_t chips() const { return m_chips.on(m_id(), m_bet); }
    /// The best hand of the game, which nobody plays on.
    bool isBlackjack() const { return m_weightBlackjack == 1; }
    bool isSplit() const { return m_betSplit > 0 || !m_cardsSplit.empty(); }
    /// What is shown as the first hand's total.
    std::string weight() const { return isBlackjack() ? "BLACKJACK" : m_weights; }
    bool isAction(std::string_view word) const { return m_actions.find(word) != std::string::npos; }

    engine::WeakRef<ZQ::Game::Blackjack::ZQMBlackjack> m_blackjack;
    std::int32_t m_allBet = 0, m_bet = 0, m_betSplit = 0, m_insurance = 0, m_insuranceSplit = 0;
    std::int32_t m_win = 0, m_winBet = 0, m_winBetSplit = 0, m_winInsurance = 0, m_winInsuranceSplit = 0;
    /// The words of what the server offers, and whether it has offered anything since the bets began.
    std::string m_actions;
    bool m_isOffered = false;
    /// The player has asked for his cards.
    bool m_isDealt = false;
    ChipMoves m_chips;
    bool m_isTurnGame = false;
    /// Totals joined by "/", card numbers by ",".
    std::string m_weights, m_weightsSplit, m_cards, m_cardsSplit;
    std::int32_t m_weightBlackjack = 0;
    /// The second hand is being played.
    bool m_split = false;
    std::shared_ptr<ZQMCardHand> m_hand, m_handSplit;
};
