#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Animator;
class Text;
}  // namespace engine

namespace ZQ::Slot::Slots {

class ZQWSlot;

/// Lets the player's balance flash and pulse when it has grown. The new number appears in the middle of the pulse. Lies
/// over the machine's balance text, and writes to it.
class ZQVSlotBalance : public ZQVObject {
public:
    void onCreate() override;
    void onRetire() override;

    engine::WeakRef<engine::Animator> m_animator;
    engine::WeakRef<engine::Text> m_txtBalance;
    engine::WeakRef<ZQVObject> m_txtBalanceObj;
    engine::WeakRef<ZQWSlot> m_slot;
    /// The balance that was shown last, in hundredths of a chip.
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
