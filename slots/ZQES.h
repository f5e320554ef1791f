#pragma once
#include <string_view>

namespace ZQ::Slot::Slots {

/// The events that the parts of a machine send each other. The comment beside an event names its data.
struct ZQES {
    // The machine, the bet and the balance.
    static constexpr const char* eBetChange = "/event/slot/bet/Change";
    static constexpr const char* ePayTableShow = "/event/slot/paytable/show";
    static constexpr const char* ePayTableHide = "/event/slot/paytable/hide";
    static constexpr const char* eBalanceLessBet = "/event/slot/balance/less/bet";  // the balance in whole chips
    static constexpr const char* eBalanceLessWin = "/event/slot/balance/less/win";  // none: too few chips to double
    static constexpr const char* eBalanceFromServerShow = "/event/balance/server/show";
    static constexpr const char* eBalanceMinusBet = "/event/balance/minus/bet";  // the rest, in hundredths of a chip
    static constexpr const char* eLinesChange = "/event/slot/eLinesChange";
    static constexpr const char* eModelInitEnd = "/event/slot/model/init/end";

    // A spin, in this order.
    static constexpr const char* eSpinStart = "/event/slot/spin/Start";
    static constexpr const char* ePlayReelSpin = "/event/slot/play/reel/spin";  // the number of its sound
    static constexpr const char* eSpin = "/event/slot/spin/";
    static constexpr const char* eSpinResult = "/event/slot/spin/rResult";  // ZQMSlotSpinResult
    static constexpr const char* eSpinBetMinus = "/event/slot/spin/bet/minus";
    static constexpr const char* eSpinWinPlus = "/event/slot/spin/win/plus";
    static constexpr const char* eSpinResultWait = "/event/slot/spin/result/wait";
    static constexpr const char* eStoppingDelay = "/event/slot/stopping/delay";
    static constexpr const char* eStopping = "/event/slot/stopping";   // true to stop quickly
    static constexpr const char* eReelStop = "/event/slot/reel/stop";  // the reel's id
    static constexpr const char* eSpinStop = "/event/slot/spin/Stop";  // ZQMSlotSpinResult

    // The wins of a spin.
    static constexpr const char* eAnimActive = "/event/slot/anim/active";
    static constexpr const char* eAnimStart = "/event/slot/anim/start";  // the cell
    static constexpr const char* eAnimStartBubble = eAnimStart;
    static constexpr const char* eAnimStop = "/event/slot/anim/stop";  // the cell
    static constexpr const char* eAnimPassive = "/event/slot/anim/passive";
    static constexpr const char* eGreatWinEnd = "/event/slot/great/win/end";
    static constexpr const char* eShowShadow = "/event/slot/anim/shadow";           // the symbol
    static constexpr const char* eShowExpanding = "/event/slot/anim/expanding";     // the reel's id
    static constexpr const char* eBoosterAddAnim = "/event/slot/booster/add/anim";  // ZQMSlotSpinResultComb

    // Free games.
    static constexpr const char* eFreespinFirst = "/event/slot/freespin/first";
    static constexpr const char* eFreespinResult = "/event/slot/freespin/result";
    static constexpr const char* ePopupFreespinResult = "/event/slot/popup/feature/win";

    // Bonus games and double-ups.
    static constexpr const char* eBonusStart = "/event/slot/bonus/start";
    static constexpr const char* eGambleStart = "/event/slot/gamble/start";
    static constexpr const char* eBonusOrGambleInit = "/event/slot/bonus/gamble/init";  // the game's type id
    static constexpr const char* eBonusTurnSend = "/event/slot/bonus/turn/send";
    static constexpr const char* eBonusTurnOffer = "/event/slot/bonus/turn/offer";  // the "bonus" element
    static constexpr const char* eBonusTurnMake = "/event/slot/bonus/turn/make";    // the "bonus" element
    static constexpr const char* eTurnOfferEnd = "/event/slot/turn/offer/end";      // the "place" element
    static constexpr const char* eBonusReplaceAttempt = "/event/slot/bonus/replace/attempt";
    static constexpr const char* eFreeze = "/event/slot/bonus/freeze";  // the symbol
    static constexpr const char* eFreezeOther = "/event/slot/bonus/freeze/other";
    static constexpr const char* eFreezeEnd = "/event/slot/bonus/freeze/end";
    static constexpr const char* eBonusEnd = "/event/slot/bonus/end";    // ZQMSlotBonusOrGambleResult
    static constexpr const char* eGambleEnd = "/event/slot/gamble/end";  // ZQMSlotBonusOrGambleResult

    // The match-3 round.
    /// No data, or the numbers with which a round begins (IMatch3Round): "7,7,5,20,10,10".
    static constexpr const char* eMatch3BonusStart = "/event/slot/match3/bonus/start";
    static constexpr const char* eMatch3InitEnd = "/event/match3/match3/init";
    static constexpr const char* eMatch3GambleResult = "/event/slot/match3/gamble/result";  // its points
    static constexpr const char* eMatch3BonusResult = "/event/slot/match3/bonus/result";    // its points

    /// Writes the platform and the kind of build to the log.
    static void LogTest();
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQES;
