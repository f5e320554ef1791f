#pragma once
#include "slots/PayColumns.h"

namespace ZQ::Slot::Common {
class ZQGameButton;
}

namespace ZQ::Slot::Slots {

/// The pay table on one page.
class ZQVSlotPayTable : public PayColumns {
public:
    void onCreate() override;

    engine::WeakRef<engine::Text> m_txtWild, m_txtWildShort, m_txtScatter, m_txtBonus, m_txtBonus1, m_txtBonus2,
        m_txtBonusMoves, m_txtBonusCount, m_txtPaytableBottom, m_txtBonusLine, m_txtScatterFreegame, m_txtDoublewin;
    std::int32_t m_freegame = 10;

private:
    /// Writes how many symbols win how many moves of a match-3 round.
    void writeMoves();
};

/// The pay table on two pages: the pays, then everything else.
class ZQVSlotPayTableTwoPages : public PayColumns {
public:
    void onCreate() override;
    void onNext() { turn(true); }
    void onPrev() { turn(false); }

    engine::WeakRef<engine::Text> m_txt_p2t1, m_txt_p2t2, m_txt_p2t3, m_txt_p2t4;
    engine::WeakRef<Common::ZQGameButton> m_btnNext, m_btnPrev;
    Order m_sortFieldsAscending = Order::Descending;
    engine::WeakRef<engine::Object> m_page1, m_page2;

private:
    void turn(bool second);
};

/// The pay table on three pages, which turn in a circle.
class ZQVSlotPayTableThreePages : public PayColumns {
public:
    void onCreate() override;
    void onNext() { turn(1); }
    void onPrev() { turn(2); }
    void setPage();

    engine::WeakRef<engine::Text> m_txt_p2t1, m_txt_p2t2, m_txt_p2t3, m_txt_p2t4;
    engine::WeakRef<Common::ZQGameButton> m_btnNext, m_btnPrev;
    Order m_sortFieldsAscending = Order::Descending;
    engine::WeakRef<engine::Object> m_page1, m_page2, m_page3;
    std::int32_t m_page_now = 1;

private:
    void turn(std::int32_t pages);
};

/// The pay table of the pirates' machine, on three pages. The reels and their animations are hidden while it is shown.
class ZQVSlotPayTablePirates : public PayColumns {
public:
    void onCreate() override;
    void onRetire() override;
    void onPageNext() { turn(1); }
    void onPagePrev() { turn(-1); }

    engine::WeakRef<engine::Text> m_txtWild, m_txtScatterFreegame, m_txtVariants, m_txtMiddle, m_txtPaytableBottom1,
        m_txtPaytableBottom2, m_txtPaytableBottom3, m_txtLinesLeft, m_txtLinesRight;
    engine::WeakRef<engine::Object> m_anims, m_reels, m_page1, m_page2, m_page3;

private:
    void onPayTableShow(ZQEvent& e);
    void onPayTableHide(ZQEvent& e) { showMachine(true); }
    void showMachine(bool shown);
    void turn(std::ptrdiff_t pages);
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotPayTable;
using ZQ::Slot::Slots::ZQVSlotPayTablePirates;
using ZQ::Slot::Slots::ZQVSlotPayTableThreePages;
using ZQ::Slot::Slots::ZQVSlotPayTableTwoPages;
