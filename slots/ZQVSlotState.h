#pragma once
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {

/// Where the machine is in its spin. It orders the reels to stop when there is something to stop on and it is time.
class ZQVSlotState : public ZQVObject {
public:
    enum State { None, Spin, Stopping, AnimActive, AnimPassive, WinNone, Gamble, AfterGambleOrBonus };

    /// The open machine's; null without one.
    static ZQVSlotState* state() { return m_this; }
    void onAwake() override { m_this = this; }
    void onCreate() override;
    void clear() { eventUnsignAll(); }

    bool isNone() const { return m_state == None; }
    bool isSpin() const { return m_state == Spin; }
    bool isStopping() const { return m_state == Stopping; }
    bool isAnimActive() const { return m_state == AnimActive; }
    bool isAnimPassive() const { return m_state == AnimPassive; }
    bool isWinNone() const { return m_state == WinNone; }
    bool isGamble() const { return m_state == Gamble; }
    bool isAfterGambleOrBonus() const { return m_state == AfterGambleOrBonus; }
    bool isSpinOrStopping() const { return isSpin() || isStopping(); }

    State m_state = None;
    /// The result of this spin is there, with the offer that follows it; and the reels may stop.
    bool m_isSpinResult = false, m_isStopping = false;

private:
    void onSpinStart(ZQEvent& e);
    void onResultWait(ZQEvent& e);
    void onSpinResult(ZQEvent& e);
    void onTurnOfferEnd(ZQEvent& e);
    void onSpinStop(ZQEvent& e);
    void onAnimPassive(ZQEvent& e) { m_state = AnimPassive; }
    void onGambleStart(ZQEvent& e) { m_state = Gamble; }
    void onGambleEnd(ZQEvent& e) { m_state = AfterGambleOrBonus; }
    void stopWhenReady();
    void stopping();

    bool answered_ = false;  // by a result, not yet by an offer
    static inline engine::WeakRef<ZQVSlotState> m_this;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotState;
