#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Animator;
class Text;
}  // namespace engine

namespace ZQ::Slot::Slots {

class ZQWSlot;

/// Lets the player's money flash and pulse when it has grown; the new number appears at the height of the pulse. Lies
/// over the machine's balance text, which it borrows.
class ZQVSlotBalance : public ZQVObject {
public:
    void onCreate() override;
    void onRetire() override;

    engine::WeakRef<engine::Animator> m_animator;
    engine::WeakRef<engine::Text> m_txtBalance;
    engine::WeakRef<ZQVObject> m_txtBalanceObj;
    engine::WeakRef<ZQWSlot> m_slot;
    /// In hundredths, as it was last taken for shown.
    std::int64_t m_prevBalance = 0;

private:
    void onBalanceFromServerShow(ZQEvent& e) { balanceUpadate(); }
    void onBalance(ZQEvent& e);
    void balanceUpadate();
    void write();
    void pulse();
    void onDecreaseEnd();
    void onIncreaseEnd1();
    void onIncreaseEnd2();
    void step(float scale, float delay, float alpha, float alphaDelay, void (ZQVSlotBalance::*next)());
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotBalance;
