#pragma once
#include "game/table/ZQVGame.h"

namespace ZQ::Game::Common::Card {
class ZQVCardDeck;
class ZQVCardTrash;
}  // namespace ZQ::Game::Common::Card

namespace ZQ::Game::Blackjack {

using ZQ::Game::Common::Place::ZQVGamePlace;
class BlackjackHand;
class ZQMBlackjack;
class ZQVBlackjackPlace;

/// The blackjack table on screen. It creates the parts of its layout when the player enters, and shows the round by
/// delayed calls: the deal, the dealer's last cards, the boxes' wins one after another, and the shuffle.
class ZQVBlackjack : public ZQVGame {
public:
    ZQVGamePlace* relativePlayerPlacer(std::int32_t pid) override;
    ZQVGamePlace* relativePlayerPlacer(std::int32_t pid, const std::vector<ZQVGamePlace*>& places) override;
    void onEnterAsPlayer() override { onEnter(); }
    void onEnterAsWatcher() override { onEnter(); }
    void onLeaveAsWaiter() override { onDestroy(); }
    void onLeaveAsPlayer() override { onDestroy(); }
    void onLeaveAsWatcher() override { onDestroy(); }
    void onDestroy() override;

    /// Seconds between the cards of a hand that is dealt.
    static constexpr float cardPause = 0.15f;
    /// Seconds until a drawn card lies in its hand. Only then the table shows what the card does to the hand.
    static constexpr float cardFlight = 0.6f;

    engine::WeakRef<ZQMBlackjack> m_blackjack;
    engine::WeakRef<ZQ::Game::Common::Card::ZQVCardDeck> m_deck;
    engine::WeakRef<ZQ::Game::Common::Card::ZQVCardTrash> m_trash;
    engine::WeakRef<BlackjackHand> m_handDealer;
    /// The smallest size of the shoe during a shuffle, in cards.
    float m_minDeckSize = 0;

private:
    void onEnter();
    void onChangeState(ZQEvent& e);
    void onTurnOfferGame(ZQEvent& e);
    void onDeckShuffle(ZQEvent& e);
    void eachBox(const std::function<void(ZQVBlackjackPlace&)>& step);
    void shadeHands();
    void getCardsFromDeckToPlaces();
    void getDealerCardsFromDeck() { dealDealer(cardPause); }
    void dealDealer(float pause);
    void dealToDealer(std::int32_t cid, float delay);
    void deckFill();
    void showDealerCardsOnFinish();
    void onShowDealerCardsOnFinish();
    void showWinOnPlaces();
    void showWinEnd();
    void deckIncrease();
    void deckDecrease();
    void deckNormalize();
    void cancelRound();

    /// The state that was shown last: the server may repeat one.
    int shown_ = 0;
};

}  // namespace ZQ::Game::Blackjack

using ZQ::Game::Blackjack::ZQVBlackjack;
