#pragma once
#include "game/cards/ZQMCardCollection.h"
#include "game/table/ZQMGamePlace.h"
#include "games/common/ChipMoves.h"

namespace ZQ::Game::Blackjack {
class ZQMBlackjack;
}

/// A box of the blackjack table: its bets and wins in chips, its one or two hands, and what may be done there now.
class ZQMBlackjackPlace : public ZQMGamePlace {
public:
    using ZQMGamePlace::ZQMGamePlace;

    bool onCreate() override;
    void onClear() override;
    /// Reads the server's element of this box; `fromContext` when the player enters the table.
    void updatePlaceModelByXmlData(const ZQDataPtr& element, bool fromContext);
    /// Clears all bets, wins and cards for the next round.
    void reset();

    /// Whether a touch may still change what lies here.
    bool canBet() const;
    /// The bet on this box, with the moves that the server hasn't confirmed yet.
    std::int64_t chips() const { return m_chips.on(m_id(), m_bet); }
    /// Whether the hand is a blackjack, the best one. Nobody plays on with it.
    bool isBlackjack() const { return m_weightBlackjack == 1; }
    bool isSplit() const { return m_betSplit > 0 || !m_cardsSplit.empty(); }
    /// The text for the first hand's total.
    std::string weight() const { return isBlackjack() ? "BLACKJACK" : m_weights; }
    bool isAction(std::string_view word) const { return m_actions.find(word) != std::string::npos; }

    engine::WeakRef<ZQ::Game::Blackjack::ZQMBlackjack> m_blackjack;
    std::int32_t m_allBet = 0, m_bet = 0, m_betSplit = 0, m_insurance = 0, m_insuranceSplit = 0;
    std::int32_t m_win = 0, m_winBet = 0, m_winBetSplit = 0, m_winInsurance = 0, m_winInsuranceSplit = 0;
    /// The actions that the server offers.
    std::string m_actions;
    /// Whether the server has offered anything since the bets began.
    bool m_isOffered = false;
    /// Whether the player has asked for this box's cards.
    bool m_isDealt = false;
    ChipMoves m_chips;
    bool m_isTurnGame = false;
    /// Totals joined by "/", card numbers by ",".
    std::string m_weights, m_weightsSplit, m_cards, m_cardsSplit;
    std::int32_t m_weightBlackjack = 0;
    /// Whether the second hand is being played.
    bool m_split = false;
    std::shared_ptr<ZQMCardHand> m_hand, m_handSplit;
};
