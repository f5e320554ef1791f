#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Animator;
}

namespace ZQ::Slot::Slots {

class ZQMSlotSpinResult;

/// A character on the machine that reacts to the player's spins.
class ZQVSlotHero : public ZQVObject {};

/// A character that is drawn: it watches the reels, turns back to the player, and is glad or sad. Between spins it does
/// something at random; each clip asks for the next one.
class ZQVSlotTurtle : public ZQVSlotHero {
public:
    void onAwake() override;
    void onCreate() override;

    void playHair() { play(1); }
    void playLook() { play(2); }
    void playBack() { play(3); }
    void playReturn() { play(4); }
    void playLost() { play(5); }
    void playHi() { play(6); }
    void playWin() { play(7); }
    void playIdle() { play(8); }
    // Called by clips, at their end or in the middle.
    void playDefault();
    void checkBack();
    void playAfterReturn();

    engine::WeakRef<engine::Animator> m_animator;
    std::int32_t m_id = 0;
    std::shared_ptr<const ZQMSlotSpinResult> m_result;

private:
    void play(std::int32_t scene);
    void onSpinStart(ZQEvent& e) { playLook(); }
    void onSpinStop(ZQEvent& e);
    void onMatch3InitEnd(ZQEvent& e) { hide(); }
    void onBonusOrGambleEnd(ZQEvent& e) { show(); }
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotHero;
