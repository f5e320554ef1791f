/*
 * Lets one symbol on a reel stand two rows high, and shows the others as shadows while some symbol
 * fills whole reels. As the cells turn, the overridden hooks keep m_double on the two-row cell and
 * hand ordinary cells to the base reel. The freeze events then change the look of the resting
 * reel: the first stores the expanding picture and tints the cells, the second gives each visible
 * cell its final look and later darkens the hidden ones.
 */
#include "slots/ZQVSlotReelCorners.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "game/table/ZQVSlotImage.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQWSlot.h"

namespace ZQ::Slot::Slots {

static const auto declaration =
    engine::Class<ZQVSlotReelCorners>("ZQ::Slot::Slots::ZQVSlotReelCorners").base<ZQVSlotReel>();

void ZQVSlotReelCorners::onCreate() {
    ZQVSlotReel::onCreate();
    eventSign(ZQES::eFreeze, &ZQVSlotReelCorners::onFreeze);
    eventSign(ZQES::eFreezeOther, &ZQVSlotReelCorners::onFreezeOther);
}

engine::SpritePtr ZQVSlotReelCorners::shadowed(std::int32_t symbol, bool small) {
    // Drawn before the comparison below, so that a random symbol also becomes a shadow unless it
    // happens to be the expanding one.
    if (symbol < 1) symbol = randomSymbol();
    const std::int32_t expanding = m_model->symbolExpanding();
    if (expanding > 0 && symbol != expanding)
        if (const auto shadow = m_slot->symbolShadow(symbol)) return shadow;
    return picture(symbol, small);
}

engine::SpritePtr ZQVSlotReelCorners::spriteDoubleCreate(std::int32_t symbol) const {
    const auto picture = m_slot->symbolDouble(symbol);
    // The two-row picture of symbol 2 serves for a symbol that has none of its own.
    return picture ? picture : m_slot->symbolDouble(2);
}

bool ZQVSlotReelCorners::isDoubleRow(std::int32_t row) const {
    const auto result = m_model->result();
    return m_slot->isSymbolsDouble() && result && result->isDouble() &&
           result->isPosDouble(m_model->pairToPos(m_id, row));
}

/// Shows a piece of the strip, with its symbols in their order.
void ZQVSlotReelCorners::firstPictures() {
    const auto* strip = m_model->reel(m_id);
    // A strip of 8 symbols is the shortest that keeps the upper bound below at 1 or more.
    if (m_model->result() || !strip || strip->symbolCount() < 8) return ZQVSlotReel::firstPictures();
    const std::int32_t from = ZQCommon::getRnd(1, strip->symbolCount() - 7);
    for (std::size_t k = 0; k < rows(); ++k) {
        const auto picture = spriteCreate(strip->symbol(from + static_cast<std::int32_t>(k)));
        m_slots[k]->setSprite(picture);
        m_slots[k]->setOverrideSprite(picture);
    }
}

void ZQVSlotReelCorners::wrap(std::size_t cell) {
    if (!isDouble(cell)) return ZQVSlotReel::wrap(cell);
    // From here rowsOf() counts the cell as one row again. Both of its sprites are replaced,
    // because fill() and settled() put the two-row picture into them.
    m_double = nullptr;
    m_slots[cell]->setSprite(spriteSmallCreate(-1));
    m_slots[cell]->setOverrideSprite(spriteSmallCreate(-1));
}

void ZQVSlotReelCorners::fill(std::size_t cell, std::int32_t symbol, std::int32_t row) {
    if (isDouble(cell)) m_double = nullptr;
    if (!isDoubleRow(row)) return ZQVSlotReel::fill(cell, symbol, row);
    m_double = m_slots[cell];
    // In front of its neighbours, or the cell below could be drawn over its lower half. Only the
    // override sprite changes here; settled() sets the other one when the reel rests.
    m_double->object().toFront();
    m_double->setOverrideSprite(spriteDoubleCreate(symbol));
}

void ZQVSlotReelCorners::settled(std::size_t cell, std::int32_t symbol, std::int32_t row) {
    if (isDouble(cell))
        m_slots[cell]->setSprite(spriteDoubleCreate(symbol));
    else
        ZQVSlotReel::settled(cell, symbol, row);
}

void ZQVSlotReelCorners::prepareNext(std::size_t cell, std::int32_t symbol) {
    // The base must not prepare a cell that still shows the two-row picture.
    if (!isDouble(cell)) ZQVSlotReel::prepareNext(cell, symbol);
}

void ZQVSlotReelCorners::fade(std::size_t cell) {
    if (auto* image = dynamic_cast<Common::ZQVSlotImage*>(m_slots[cell].get()))
        image->gotoSprite(spriteExpanding(), 1.2f);
    else
        m_slots[cell]->setOverrideSprite(spriteExpanding());
}

/// Tints all cells but two: the upper cell of the double symbol, on reel 4, and the cell on reel 1, a row lower, whose
/// symbol will fill its reels.
void ZQVSlotReelCorners::onFreeze(ZQEvent& e) {
    m_spriteExpanding = m_slot->symbolExpanding(static_cast<std::int32_t>(e.m_data.as<std::int64_t>(0)));
    const auto result = m_model->result();
    const auto* upper = result && result->isDouble() ? m_model->windowToPair(result->posDouble(0)) : nullptr;
    showAll(tinted());
    if (!upper) return;
    // y counts from 1 and cells from 0. With y = 2, reel 1 uses cell 2, its third row, while reel
    // 4 uses cell 1, its second row. If y equals rows(), the cell on reel 1 would be a hidden one
    // and is passed over.
    const auto row = static_cast<std::size_t>(upper->y);
    if (m_id == 1 && row < rows()) {
        showCell(row, normal());
        fade(row);
    }
    if (m_id == 4) showCell(row - 1, normal());
}

void ZQVSlotReelCorners::onFreezeOther(ZQEvent&) {
    const auto result = m_model->result();
    const auto* upper = result && result->isDouble() ? m_model->windowToPair(result->posDouble(0)) : nullptr;
    // The same cell of reel 1 that onFreeze() picks: row y + 1 counted from 1 is cell y counted
    // from 0. Without a double symbol, the model names the symbol.
    const std::int32_t frozen =
        upper ? result->symbol(m_model->pairToPos(1, upper->y + 1)) : m_model->symbolExpanding();
    const auto& shown = column();
    for (std::size_t k = 0; k < std::min(rows(), shown.size()); ++k) {
        const auto shadow = m_slot->symbolShadow(shown[k]);
        if (shown[k] == frozen) {
            showCell(k, normal());
            if (m_id != 1) fade(k);
        } else if (isDouble(k)) {
            showCell(k, normal());
        } else {
            // A symbol without a shadow keeps its picture and is tinted instead.
            showCell(k, shadow ? normal() : tinted());
            if (!shadow) continue;
            m_slots[k]->setSprite(shadow);
            m_slots[k]->setOverrideSprite(shadow);
        }
    }
    callLater(&ZQVSlotReelCorners::toShadowHideSlots, 0.8f);
}

void ZQVSlotReelCorners::toShadowHideSlots() {
    // Cells from rows() on lie outside the window, but the next spin brings them into view.
    for (std::size_t spare = rows(); spare < m_slots.size(); ++spare) {
        const auto shadow = m_slot->symbolShadow(randomSymbol());
        m_slots[spare]->setSprite(shadow);
        m_slots[spare]->setOverrideSprite(shadow);
    }
}

}  // namespace ZQ::Slot::Slots
