#pragma once
#include "slots/ZQVSlotReel.h"

namespace ZQ::Slot::Slots {

/// A reel on which one symbol can cover two rows, and which can freeze: while the machine has a symbol that fills whole
/// reels, the others are shown as shadows, except the one that covers two rows.
class ZQVSlotReelCorners : public ZQVSlotReel {
public:
    void onCreate() override;

protected:
    engine::SpritePtr spriteCreate(std::int32_t symbol) override { return shadowed(symbol, false); }
    engine::SpritePtr spriteSmallCreate(std::int32_t symbol) override { return shadowed(symbol, true); }
    void firstPictures() override;
    void wrap(std::size_t cell) override;
    void fill(std::size_t cell, std::int32_t symbol, std::int32_t row) override;
    void settled(std::size_t cell, std::int32_t symbol, std::int32_t row) override;
    void prepareNext(std::size_t cell, std::int32_t symbol) override;
    std::size_t rowsOf(std::size_t cell) const override { return isDouble(cell) ? 2 : 1; }

private:
    engine::SpritePtr shadowed(std::int32_t symbol, bool small);
    engine::SpritePtr spriteDoubleCreate(std::int32_t symbol) const;
    bool isDoubleRow(std::int32_t row) const;
    bool isDouble(std::size_t cell) const { return m_double && m_slots[cell].get() == m_double.get(); }
    void onFreeze(ZQEvent& e);
    void onFreezeOther(ZQEvent& e);
    void toShadowHideSlots();
    /// Changes to the image of the expanding symbol, fading if the cell can.
    void fade(std::size_t cell);

    /// The cell that covers the one below it too.
    engine::WeakRef<engine::Image> m_double;
};

}  // namespace ZQ::Slot::Slots
