#pragma once
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {

/// The state of the machine's spin. It lets the reels stop once the result is there and the window has asked for the
/// stop.
class ZQVSlotState : public ZQVObject {
public:
    enum State { None, Spin, Stopping, AnimActive, AnimPassive, WinNone, Gamble, AfterGambleOrBonus };

    /// The state of the open machine; null without one.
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
    /// `m_isSpinResult`: whether this spin's result has come, and the offer that follows it. `m_isStopping`: whether
    /// the reels may stop.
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

    bool answered_ = false;  // whether the result has come, perhaps without its offer
    static inline engine::WeakRef<ZQVSlotState> m_this;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotState;
