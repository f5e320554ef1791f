/*
 * Runs two timed shows. For an expanding symbol, showSymbolExpandingLines starts expandLine, which
 * calls itself again until expandedLines_ has passed the last line. A freeze goes from onFreeze
 * through freezeOther to freezeEnd, 4.5 seconds in all, with events that tell other views how far
 * it has come.
 */
#include "slots/ZQVSlotAnims.h"
#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Parts.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotSpinResult.h"
#include "slots/ZQVSlotLines.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/ZQWSlot.h"

namespace ZQ::Slot::Slots {

void ZQVSlotAnims::showSymbolShadow() {
    animOff(false);
    if (m_result->symbolExpanding()) eventSend(ZQES::eShowShadow, m_result->symbolExpanding());
}

void ZQVSlotAnims::showSymbolExpanding(std::int32_t reel) {
    eventSend(ZQES::eShowExpanding, reel);
}

// Cancels a pending expandLine first, since a second chain would advance the same expandedLines_
// and rush through the lines.
void ZQVSlotAnims::showSymbolExpandingLines() {
    cancelCalls(&ZQVSlotAnims::expandLine);
    expandedLines_ = 0;
    celebrate(m_result->winPaid());
    expandLine();
}

/// Shows the win of the expanding symbol in equal parts, one line after the other.
void ZQVSlotAnims::expandLine() {
    const std::vector<std::int32_t>& lines = m_result->lines();
    if (expandedLines_ >= std::ssize(lines)) return;
    const std::int64_t start = m_listWin.empty() ? 0 : m_listWin.back(), all = m_result->winExpanding();
    if (m_lines) {
        m_lines->deleteLinesActive();
        m_lines->showLineActive(lines[static_cast<std::size_t>(expandedLines_)]);
    }
    m_slot->m_sounds->playLineWin();
    // Multiplying before dividing makes the last step exact: with 100 won before, 50 for the
    // symbol and 4 lines, the text runs 112, 125, 137, 150. After the last line one more call
    // comes and returns at the check above.
    sayResult(start + all * ++expandedLines_ / std::ssize(lines));
    if (expandedLines_ == std::ssize(lines)) land(start + all);
    callLater(&ZQVSlotAnims::expandLine, 0.2f);
}

void ZQVSlotAnims::onFreeze(ZQEvent&) {
    animOff(true);
    m_result = m_model->result();
    // Position 0 stands for no doubled cell, and animDouble is then skipped.
    const std::int32_t position = m_result && m_result->isDouble() ? m_result->posDouble(0) : 0;
    const engine::Animator* cell = in(m_animators, position);
    if (m_lightning && cell) {
        const engine::Transform& from = cell->transform();
        engine::Transform& to = m_lightning->transform();
        to.setAnchors(from.anchorMin(), from.anchorMax());
        to.setOffsets(from.offsetMin(), from.offsetMax());
        m_lightning->object().setActive(true);
    }
    if (position) animDouble(position);
    callLater(&ZQVSlotAnims::freezeOther, 2);
}

void ZQVSlotAnims::freezeOther() {
    eventSend(ZQES::eFreezeOther);
    callLater(&ZQVSlotAnims::freezeEnd, 2.5f);
}

void ZQVSlotAnims::freezeEnd() {
    for (const auto& shown : {m_animatorDouble, m_lightning}) {
        if (!shown) continue;
        shown->stop();
        shown->object().setActive(false);
    }
    eventSend(ZQES::eFreezeEnd);
}

}  // namespace ZQ::Slot::Slots
