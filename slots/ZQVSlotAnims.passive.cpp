/*
 * Keeps the wins of the last spin on show while the machine waits. showWinPassive resets lines and
 * cells, then animates all combinations together or, on a machine without lines, lets
 * showWinLineIfLinesAll take them in turn. The handlers for eAnimStart look up which combinations
 * hold the starting cell and play their sounds. ZQVSlotAnimRepeat lets one cell's image follow
 * another's.
 */
#include "slots/ZQVSlotAnims.h"
#include "core/ZQEvent.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotSpinResult.h"
#include "slots/ZQMSlotUtil.h"
#include "slots/ZQVSlotLines.h"
#include "slots/ZQVSlotSounds.h"
#include "slots/ZQVSlotState.h"
#include "slots/ZQWSlot.h"

namespace ZQ::Slot::Slots {

static const auto cell = engine::Class<ZQVSlotAnimCell>("ZQ::Slot::Slots::ZQVSlotAnimCell")
                             .base<ZQVObject>()
                             .field("m_coord", &ZQVSlotAnimCell::m_coord)
                             .operation("animStartBubble", &ZQVSlotAnimCell::animStartBubble);
static const auto repeat = engine::Class<ZQVSlotAnimRepeat>("ZQ::Slot::Slots::ZQVSlotAnimRepeat");

void ZQVSlotAnims::showWinPassive() {
    if (m_slot->m_state->isGamble()) return animOff(true);
    if (m_lines) m_lines->clear();
    stopCells();
    m_rCombLast = nullptr;
    eventSend(ZQES::eAnimPassive);
    if (ZQWSlot::m_isAutoplay || m_model->isActionRound() || !m_result) return;
    eventSign(ZQES::eAnimStart, &ZQVSlotAnims::onAnimStartBubbleRepeat);
    // The handler for sounds that play once is signed half a second after the repeating one, so
    // the cells that start at once don't use it up.
    callLater(&ZQVSlotAnims::signAnimStartBubbleOnce, 0.5f);
    if (!m_model->isLinesAll()) {
        for (std::int32_t i = 0; i < m_result->combinationCount(); ++i) {
            const Comb comb = m_result->combination(i);
            if (m_lines) m_lines->showLinePassive(comb->position());
            animCells(*comb, donor(*comb, false), "");
        }
    } else if (m_result->combinationCount() > 0) {
        m_indexPassive = 0;
        if (m_result->combinationCount() == 1)
            showWinLineIfLinesAll();
        else
            callRepeatedly(&ZQVSlotAnims::showWinLineIfLinesAll, 0.5f, 1.5f);
    }
}

// Needs at least one combination, because the index wraps by a remainder: with three wins it runs
// 0, 1, 2, 0. If the next win covers the same cells as the last, their animation runs on
// undisturbed.
void ZQVSlotAnims::showWinLineIfLinesAll() {
    const Comb comb = m_result->combination(m_indexPassive);
    m_indexPassive = (m_indexPassive + 1) % m_result->combinationCount();
    if (m_rCombLast) {
        if (m_rCombLast->cells() == comb->cells()) return;
        stopLast();
    }
    animCells(*comb, donor(*comb, true), "c");
    // Writes the win on the middle cell, index 2 of five, and empties the text of the others. A
    // win of 50 and a multiplicator of 3 give 150, computed in 64 bits so that a large product
    // doesn't overflow.
    for (std::int32_t i = 0; i < comb->cellCount(); ++i)
        if (const engine::Animator* cell = in(m_animators, comb->cell(i)))
            engine::setText(cell->object().find<engine::Text>(),
                            i == comb->cellCount() / 2
                                ? ZQMSlotUtil::moneyShort(std::int64_t(comb->win()) * m_result->multiplicator())
                                : "");
    m_rCombLast = comb;
}

void ZQVSlotAnims::signAnimStartBubbleOnce() {
    eventSign(ZQES::eAnimStart, &ZQVSlotAnims::onAnimStartBubbleOnce);
}

void ZQVSlotAnims::onAnimStartBubbleRepeat(ZQEvent& e) {
    auto& sounds = *m_slot->m_sounds;
    const auto position = static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0));
    if (!m_result || !sounds.isCombinationsRepeat()) return;
    for (std::int32_t i = 0; i < m_result->combinationCount(); ++i) {
        const Comb comb = m_result->combination(i);
        if (comb->isCell(position)) sounds.playCombinationRepeat(comb->id());
    }
}

// Stays signed until a cell with such a sound starts. The loop still runs to its end after signing
// off, so two combinations that share the cell both get their sound.
void ZQVSlotAnims::onAnimStartBubbleOnce(ZQEvent& e) {
    auto& sounds = *m_slot->m_sounds;
    const auto position = static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0));
    if (!m_result || !sounds.isCombinationsOnce()) return;
    for (std::int32_t i = 0; i < m_result->combinationCount(); ++i) {
        const Comb comb = m_result->combination(i);
        if (!comb->isCell(position) || !sounds.isCombinationSoundOnce(comb->id())) continue;
        sounds.playCombinationOnce(comb->id());
        eventUnsign(ZQES::eAnimStart, &ZQVSlotAnims::onAnimStartBubbleOnce);
    }
}

void ZQVSlotAnimCell::animStartBubble() {
    eventSend(ZQES::eAnimStartBubble, m_coord);
}

void ZQVSlotAnimRepeat::engineAwake() {
    m_image = get<engine::Image>();
    m_animator = get<engine::Animator>();
}

// The animator is stopped so that the cell's own clip doesn't compete with the copied sprites. A
// null donor turns copying off, but stops the animator too.
void ZQVSlotAnimRepeat::donorSet(engine::Image* donor) {
    m_donor = donor;
    m_isDonor = donor;
    if (m_animator) m_animator->stop();
}

void ZQVSlotAnimRepeat::donorUnset() {
    m_donor = nullptr;
    m_isDonor = false;
}

void ZQVSlotAnimRepeat::engineUpdate() {
    if (m_isDonor && m_donor && m_image) m_image->setSprite(m_donor->shownSprite());
}

}  // namespace ZQ::Slot::Slots
