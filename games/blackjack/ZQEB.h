/*
 * Names the events by which the blackjack table's parts talk without calling each other.
 * ZQMBlackjack sends most of them, and the strings are the whole contract between sender and
 * listener.
 */
#pragma once

namespace ZQ::Game::Blackjack {

/// The events between the table's model, its views and the game object. The data of most is a box's number.
struct ZQEB {
    /// The player has touched their chips, or the server has answered.
    static constexpr const char* eChips = "/event/Blackjack/chips";
    // Carries the turn as data with its action and box, not a bare box number.
    static constexpr const char* eTurnSend = "/event/Blackjack/turn/send";
    // Carries data whose "id" is the box. The chips meant for that box wait until the join is
    // confirmed.
    static constexpr const char* ePlaceJoinSend = "/event/Blackjack/place/join/send";
    static constexpr const char* ePlaceLeaveSend = "/event/Blackjack/place/leave/send";
    // Sent in every state, while the box itself is reset only during the bets.
    static constexpr const char* ePlaceLeave = "/event/Blackjack/place/leave";
    static constexpr const char* eTurnOfferMy = "/event/Blackjack/turn/offer/my";
    // Carries the model, after the state, the dealer and the boxes have been updated.
    static constexpr const char* eChangeState = "/event/Blackjack/change/state";
    static constexpr const char* eErrorTurn = "/event/Blackjack/error/turn";
    static constexpr const char* eBetAdd = "/event/Blackjack/bet/add";
    static constexpr const char* eBetDel = "/event/Blackjack/bet/del";
    static constexpr const char* eBetClear = "/event/Blackjack/bet/clear";
    static constexpr const char* eHit = "/event/Blackjack/hit";
    static constexpr const char* eStand = "/event/Blackjack/stand";
    static constexpr const char* eDoubleDown = "/event/Blackjack/double_down";
    static constexpr const char* eInsurance = "/event/Blackjack/insurance";
    static constexpr const char* eSplit = "/event/Blackjack/split";
    // Sent once for each offered box, after its turn flag and actions are set.
    static constexpr const char* eTurnOfferGame = "/event/Blackjack/turn/offer/game";
    static constexpr const char* eTurnOfferBet = "/event/Blackjack/turn/offer/bet";
    static constexpr const char* eFinishShowDealerEnd = "/event/Blackjack/Finish/show/dealer/end";
    static constexpr const char* eShowWinForPlacesStart = "/event/Blackjack/show/win/places/start";
    static constexpr const char* eShowWinForPlace = "/event/Blackjack/show/win/place";
    static constexpr const char* eShowWinForPlaceSplit = "/event/Blackjack/show/win/place/split";
    static constexpr const char* eShowWinEnd = "/event/Blackjack/show/win/end";
    // Sent when a change of state has "redeal" equal to 1.
    static constexpr const char* eDeckShuffle = "/event/Blackjack/deck/shuffle";
    static constexpr const char* eBalanceGameStart = "ZQ_EVENT_BALANCE_GAME_START";
    static constexpr const char* eBalanceGameEnd = "ZQ_EVENT_BALANCE_GAME_END";
    // The model sends it with -1, which is no box's number.
    static constexpr const char* eBalanceGame = "ZQ_EVENT_BALANCE_GAME";
};

}  // namespace ZQ::Game::Blackjack

using ZQ::Game::Blackjack::ZQEB;
