/*
 * Fills the texts of a slot machine's pay table once, when it is created, and then turns its
 * pages. Four layouts share the same path: the base is set up, the model is taken, the texts are
 * written by key, and writePays() writes the pays. If no model can be taken, a layout stops there
 * and leaves its texts alone. The layouts differ in how they turn: one has a single page, one goes
 * back and forth between two, and two go round in a circle. The last of them also hides parts of
 * the machine while the table is open.
 */
#include "slots/ZQVSlotPayTable.h"

#include "core/FilledText.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQVSlotState.h"

namespace ZQ::Slot::Slots {

static const auto onePage = engine::Class<ZQVSlotPayTable>("ZQ::Slot::Slots::ZQVSlotPayTable")
                                .base<PayColumns>()
                                .optional("m_txtWild", &ZQVSlotPayTable::m_txtWild)
                                .optional("m_txtWildShort", &ZQVSlotPayTable::m_txtWildShort)
                                .optional("m_txtScatter", &ZQVSlotPayTable::m_txtScatter)
                                .optional("m_txtBonus", &ZQVSlotPayTable::m_txtBonus)
                                .optional("m_txtBonus1", &ZQVSlotPayTable::m_txtBonus1)
                                .optional("m_txtBonus2", &ZQVSlotPayTable::m_txtBonus2)
                                .optional("m_txtBonusMoves", &ZQVSlotPayTable::m_txtBonusMoves)
                                .optional("m_txtBonusCount", &ZQVSlotPayTable::m_txtBonusCount)
                                .optional("m_txtPaytableBottom", &ZQVSlotPayTable::m_txtPaytableBottom)
                                .optional("m_txtBonusLine", &ZQVSlotPayTable::m_txtBonusLine)
                                .optional("m_txtScatterFreegame", &ZQVSlotPayTable::m_txtScatterFreegame)
                                .optional("m_txtDoublewin", &ZQVSlotPayTable::m_txtDoublewin);

// The order of the pays is a registered field here and in the layout with three pages, so a
// template can change it. The other two layouts have it fixed as descending.
static const auto twoPages = engine::Class<ZQVSlotPayTableTwoPages>("ZQ::Slot::Slots::ZQVSlotPayTableTwoPages")
                                 .base<PayColumns>()
                                 .optional("m_txt_p2t1", &ZQVSlotPayTableTwoPages::m_txt_p2t1)
                                 .optional("m_txt_p2t2", &ZQVSlotPayTableTwoPages::m_txt_p2t2)
                                 .optional("m_txt_p2t3", &ZQVSlotPayTableTwoPages::m_txt_p2t3)
                                 .optional("m_txt_p2t4", &ZQVSlotPayTableTwoPages::m_txt_p2t4)
                                 .inSomeTemplate("m_btnNext", &ZQVSlotPayTableTwoPages::m_btnNext)
                                 .inSomeTemplate("m_btnPrev", &ZQVSlotPayTableTwoPages::m_btnPrev)
                                 .field("m_sortFieldsAscending", &ZQVSlotPayTableTwoPages::m_sortFieldsAscending)
                                 .inSomeTemplate("m_page1", &ZQVSlotPayTableTwoPages::m_page1)
                                 .inSomeTemplate("m_page2", &ZQVSlotPayTableTwoPages::m_page2)
                                 .operation("onNext", &ZQVSlotPayTableTwoPages::onNext)
                                 .operation("onPrev", &ZQVSlotPayTableTwoPages::onPrev);

static const auto threePages = engine::Class<ZQVSlotPayTableThreePages>("ZQ::Slot::Slots::ZQVSlotPayTableThreePages")
                                   .base<PayColumns>()
                                   .optional("m_txt_p2t1", &ZQVSlotPayTableThreePages::m_txt_p2t1)
                                   .optional("m_txt_p2t2", &ZQVSlotPayTableThreePages::m_txt_p2t2)
                                   .optional("m_txt_p2t3", &ZQVSlotPayTableThreePages::m_txt_p2t3)
                                   .optional("m_txt_p2t4", &ZQVSlotPayTableThreePages::m_txt_p2t4)
                                   .optional("m_btnNext", &ZQVSlotPayTableThreePages::m_btnNext)
                                   .optional("m_btnPrev", &ZQVSlotPayTableThreePages::m_btnPrev)
                                   .field("m_sortFieldsAscending", &ZQVSlotPayTableThreePages::m_sortFieldsAscending)
                                   .inSomeTemplate("m_page1", &ZQVSlotPayTableThreePages::m_page1)
                                   .inSomeTemplate("m_page2", &ZQVSlotPayTableThreePages::m_page2)
                                   .inSomeTemplate("m_page3", &ZQVSlotPayTableThreePages::m_page3)
                                   .operation("onNext", &ZQVSlotPayTableThreePages::onNext)
                                   .operation("onPrev", &ZQVSlotPayTableThreePages::onPrev);

static const auto pirates = engine::Class<ZQVSlotPayTablePirates>("ZQ::Slot::Slots::ZQVSlotPayTablePirates")
                                .base<PayColumns>()
                                .optional("m_txtWild", &ZQVSlotPayTablePirates::m_txtWild)
                                .optional("m_txtScatterFreegame", &ZQVSlotPayTablePirates::m_txtScatterFreegame)
                                .optional("m_txtVariants", &ZQVSlotPayTablePirates::m_txtVariants)
                                .optional("m_txtMiddle", &ZQVSlotPayTablePirates::m_txtMiddle)
                                .optional("m_txtPaytableBottom1", &ZQVSlotPayTablePirates::m_txtPaytableBottom1)
                                .optional("m_txtPaytableBottom2", &ZQVSlotPayTablePirates::m_txtPaytableBottom2)
                                .optional("m_txtPaytableBottom3", &ZQVSlotPayTablePirates::m_txtPaytableBottom3)
                                .optional("m_txtLinesLeft", &ZQVSlotPayTablePirates::m_txtLinesLeft)
                                .optional("m_txtLinesRight", &ZQVSlotPayTablePirates::m_txtLinesRight)
                                .optional("m_anims", &ZQVSlotPayTablePirates::m_anims)
                                .optional("m_reels", &ZQVSlotPayTablePirates::m_reels)
                                .inSomeTemplate("m_page1", &ZQVSlotPayTablePirates::m_page1)
                                .inSomeTemplate("m_page2", &ZQVSlotPayTablePirates::m_page2)
                                .inSomeTemplate("m_page3", &ZQVSlotPayTablePirates::m_page3)
                                .operation("onPageNext", &ZQVSlotPayTablePirates::onPageNext)
                                .operation("onPagePrev", &ZQVSlotPayTablePirates::onPagePrev);

void ZQVSlotPayTable::onCreate() {
    PayColumns::onCreate();
    // The model is needed from here on, for the machine's handle and its bonus parameters.
    if (!takeModel()) return;
    // Must come before the scatter text below, which prints this number. Other machines keep the
    // 10 from the declaration.
    if (m_model->handle() == "slots_mroute") m_freegame = 15;
    write(m_txtWild, "wild");
    write(m_txtWildShort, "wild_short");
    write(m_txtScatter, "scatter");
    write(m_txtBonus, "bonus");
    write(m_txtBonusLine, "bonus_line");
    if (m_txtScatterFreegame) {
        // A machine's own text goes before the general one. For slots_mroute the key is
        // slots.slots_mroute.scatter_freegame. An empty result counts as no text of its own, and
        // only then is the general sentence filled with m_freegame.
        const std::string own = localizable("slots." + m_model->handle() + ".scatter_freegame");
        m_txtScatterFreegame->setText(
            own.empty() ? filledText("slots.scatter_freegame", {{"#freegame#", ZQMSlotUtil::points(m_freegame, true)}})
                        : own);
    }
    write(m_txtDoublewin, "doublewin");
    write(m_txtPaytableBottom, "paytable_bottom");
    write(m_txtBonus1, "bonus1");
    write(m_txtBonus2, "bonus2");
    // The two texts are read side by side, so they are written only if the template has both.
    if (m_txtBonusMoves && m_txtBonusCount) writeMoves();
    writePays(Order::Descending, false);
}

// Builds two columns of lines. A match-3 parameter with 10 steps, whose first combination needs 3
// symbols, adds "3-" to the counts and "10" with the localized word for moves to the other column.
// Only the first combination of a parameter is looked at.
void ZQVSlotPayTable::writeMoves() {
    std::string counts, moves;
    for (const auto& param : m_model->bonusParams()) {
        // Parameters of other bonus types don't belong in this list. One without combinations must
        // be skipped as well, because front() needs at least one element.
        if (param->id() != ZQMSlotModel::BONUS_TYPE_MATCH3 || param->combs().empty()) continue;
        if (const auto comb = m_model->comb(param->combs().front()))
            counts += std::to_string(comb->symbolCount()) + "-\n";
        moves += std::to_string(param->steps()) + " " + localizable("slots.bonus_moves") + "\n";
    }
    // Both texts are replaced as a whole, so what the template held in them is lost, also when no
    // parameter fits and the columns are empty.
    m_txtBonusMoves->setText(moves);
    m_txtBonusCount->setText(counts);
}

void ZQVSlotPayTableTwoPages::onCreate() {
    PayColumns::onCreate();
    if (!takeModel()) return;
    int number = 0;
    // The number goes up for a text the template lacks too. So m_txt_p2t3 gets page2text3 even if
    // m_txt_p2t2 is missing, and the keys don't shift.
    for (engine::Text* text : {m_txt_p2t1.get(), m_txt_p2t2.get(), m_txt_p2t3.get(), m_txt_p2t4.get()})
        write(text, "page2text" + std::to_string(++number));
    writePays(m_sortFieldsAscending, true);
    // Opens the first page and sets both buttons, whichever page the template was saved with.
    turn(false);
}

// Sets both pages and both buttons from one flag, so they can't disagree. Only the button that
// leads to the other page is enabled, and these pages don't turn in a circle. A repeated call for
// the same page changes nothing.
void ZQVSlotPayTableTwoPages::turn(bool second) {
    engine::setActive(m_page1, !second);
    engine::setActive(m_page2, second);
    if (m_btnNext) m_btnNext->enable(!second);
    if (m_btnPrev) m_btnPrev->enable(second);
}

void ZQVSlotPayTableThreePages::onCreate() {
    PayColumns::onCreate();
    if (!takeModel()) return;
    int number = 0;
    for (engine::Text* text : {m_txt_p2t1.get(), m_txt_p2t2.get(), m_txt_p2t3.get(), m_txt_p2t4.get()})
        write(text, "page2text" + std::to_string(++number));
    writePays(m_sortFieldsAscending, true);
    // Set before setPage(), which reads it. The table begins on page 1 even if the template had
    // another page active.
    m_page_now = 1;
    setPage();
}

// The page number runs from 1 to 3, so it is brought to 0 to 2 for the remainder and back. One
// page back is passed as 2 forward, which avoids a negative remainder: from page 1 it gives (0 +
// 2) % 3 + 1 = 3. One forward from page 3 gives (2 + 1) % 3 + 1 = 1.
void ZQVSlotPayTableThreePages::turn(std::int32_t pages) {
    const engine::Object* const all[] = {m_page1, m_page2, m_page3};
    // Skips pages the template lacks: without m_page3, next on page 2 passes 3 and lands on 1.
    // Page 1 ends the search even if it is missing itself, so the loop always comes to an end.
    do m_page_now = (m_page_now - 1 + pages) % 3 + 1;
    while (m_page_now != 1 && !all[m_page_now - 1]);
    setPage();
}

// Switches all three pages by m_page_now alone. Code that changes the number has to call this
// afterwards, or the old page stays on screen.
void ZQVSlotPayTableThreePages::setPage() {
    engine::setActive(m_page1, m_page_now == 1);
    engine::setActive(m_page2, m_page_now == 2);
    engine::setActive(m_page3, m_page_now == 3);
}

void ZQVSlotPayTablePirates::onCreate() {
    PayColumns::onCreate();
    if (!takeModel()) return;
    write(m_txtWild, "paytable_wild");
    write(m_txtScatterFreegame, "paytable_scatter_freegame");
    // The three bottom texts all get the same words.
    for (engine::Text* bottom : {m_txtPaytableBottom1.get(), m_txtPaytableBottom2.get(), m_txtPaytableBottom3.get()})
        write(bottom, "paytable_bottom");
    write(m_txtVariants, "paytable_variants");
    write(m_txtMiddle, "paytable_middle");
    writePays(Order::Descending, false);
    // Signed last, so a table without a model never hides the machine.
    eventSign(ZQES::ePayTableShow, &ZQVSlotPayTablePirates::onPayTableShow);
    eventSign(ZQES::ePayTableHide, &ZQVSlotPayTablePirates::onPayTableHide);
}

// The handlers go before the base class retires the table, so that a later event can't switch the
// reels through a table that is no longer in use.
void ZQVSlotPayTablePirates::onRetire() {
    eventUnsign(ZQES::ePayTableShow, &ZQVSlotPayTablePirates::onPayTableShow);
    eventUnsign(ZQES::ePayTableHide, &ZQVSlotPayTablePirates::onPayTableHide);
    ZQVObject::onRetire();
}

void ZQVSlotPayTablePirates::onPayTableShow(ZQEvent&) {
    const auto* state = ZQVSlotState::state();
    // The reels stay visible if the table opens during a spin. Without a state object the machine
    // counts as resting. Hiding the table switches everything on again in both cases.
    if (!state || !state->isSpinOrStopping()) showMachine(false);
}

// The texts at both sides are switched together with the reels and animations, or they would be
// left standing alone beside the table.
void ZQVSlotPayTablePirates::showMachine(bool shown) {
    engine::setActive(m_anims, shown);
    engine::setActive(m_reels, shown);
    engine::setActive(m_txtLinesLeft, shown);
    engine::setActive(m_txtLinesRight, shown);
}

// This layout keeps no page number: the current page is the first active one, so the template
// decides where the table begins. Missing pages are left out of the list and so out of the circle.
void ZQVSlotPayTablePirates::turn(std::ptrdiff_t pages) {
    std::vector<engine::Object*> all;
    for (engine::Object* page : {m_page1.get(), m_page2.get(), m_page3.get()})
        if (page) all.push_back(page);
    const auto now = std::find_if(all.begin(), all.end(), [](const engine::Object* page) { return page->active(); });
    // This also covers an empty list, which would otherwise make the remainder below divide by
    // zero.
    if (now == all.end()) return;
    // The size is added so that a step back stays positive: with three pages, one back from the
    // first gives (0 + 3 - 1) % 3 = 2, the last. A single page stays where it is.
    const std::ptrdiff_t next = (now - all.begin() + std::ssize(all) + pages) % std::ssize(all);
    // Every page is set, not just the old and the new one, so exactly one is active afterwards.
    for (std::ptrdiff_t i = 0; i < std::ssize(all); ++i) all[static_cast<std::size_t>(i)]->setActive(i == next);
}

}  // namespace ZQ::Slot::Slots
