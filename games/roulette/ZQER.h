#pragma once

namespace ZQ::Game::Roulette {

/// The events between the table's model, its wheel, its views and the game object.
struct ZQER {
    static constexpr const char* eTurnSend = "/event/roulette/turn/send";
    /// The player has touched their chips, the server has answered, or the bets have closed.
    static constexpr const char* eChips = "/event/roulette/chips";
    /// The bets ended before the server took the player's last moves. The data say whether they put down more than they
    /// took off.
    static constexpr const char* eTooLate = "/event/roulette/chips/late";
    static constexpr const char* eTurnOfferMy = "/event/roulette/turn/offer/my";
    static constexpr const char* eChangeState = "/event/roulette/change/state";
    static constexpr const char* eStakeAddMy = "/event/roulette/stake/add/my";
    static constexpr const char* eStakeAddOther = "/event/roulette/stake/add/other";
    static constexpr const char* eStakesDelAll = "/event/roulette/stakes/update";
    static constexpr const char* eStakeDel = "/event/roulette/stake/del";
    static constexpr const char* eUpdateTimerSpin = "/event/roulette/update/timer/spin";
    static constexpr const char* eWheelSpin = "/event/roulette/wheel/spin";
    static constexpr const char* eWheelStop = "/event/roulette/wheel/stop";
    static constexpr const char* eShowWinEnd = "/event/roulette/show/win/end";
    static constexpr const char* eBalanceGameStart = "ZQ_EVENT_BALANCE_GAME_START";
    static constexpr const char* eBalanceGameEnd = "ZQ_EVENT_BALANCE_GAME_END";
    static constexpr const char* eBalanceGame = "ZQ_EVENT_BALANCE_GAME";
    static constexpr const char* eTurnMakeSpin = "/event/roulette/turn_make/spin";
};

}  // namespace ZQ::Game::Roulette

using ZQ::Game::Roulette::ZQER;
